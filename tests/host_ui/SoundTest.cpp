#include <SDL2/SDL.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <optional>
#include <thread>

#include "base/Log.h"
#include "host/device/Bundle.h"
#include "host/device/Sounds.h"
#include "host/window/Mixer.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// Selects the audio driver for the next `Mixer`. If `isQuick` is true, files are written faster
/// than real time.
struct Loudspeaker {
    explicit Loudspeaker(const char* driver, bool isQuick = true) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        setenv("SDL_DISKAUDIODELAY", isQuick ? "6" : "23", 1);
    }
    ~Loudspeaker() { unsetenv("SDL_AUDIODRIVER"); }
};

/// Returns a WAV file in which every sample has the given value, so that simultaneous sounds simply
/// add up.
std::string EvenSound(float value, uint32_t seconds = 3) {
    constexpr uint32_t rate = 44100;
    const uint32_t samples = seconds * rate, bytes = samples * sizeof(int16_t);
    const auto number = [](auto part) {
        return std::string(reinterpret_cast<const char*>(&part), sizeof part);
    };
    std::string file = "RIFF" + number(36 + bytes) + "WAVEfmt " + number(16u) +
                       number(uint16_t{1}) + number(uint16_t{1}) + number(rate) + number(rate * 2) +
                       number(uint16_t{2}) + number(uint16_t{16}) + "data" + number(bytes);
    for (uint32_t i = 0; i < samples; ++i) file += number(static_cast<int16_t>(value * 32767));
    return file;
}

/// A fixture that records the audio output in a file.
struct SoundTest : TemplateFiles {
    SoundTest() {
        setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
        Write("Sound/Music.wav", EvenSound(0.1f));
        Service<Sounds>().PlayMusic("Sound/Music");
    }

    /// Returns up to `most` of the last recorded samples, with both channels interleaved.
    std::vector<float> Heard(std::size_t most = 10'000'000) const {
        std::ifstream file(record, std::ios::binary | std::ios::ate);
        const auto length = file ? static_cast<std::size_t>(file.tellg()) / sizeof(float) : 0;
        std::vector<float> samples(std::min(length, most));
        file.seekg(static_cast<std::streamoff>((length - samples.size()) * sizeof(float)));
        file.read(reinterpret_cast<char*>(samples.data()),
                  static_cast<std::streamsize>(samples.size() * sizeof(float)));
        return samples;
    }
    /// Waits until the output stays at this level for a moment. Returns false if it never does.
    bool IsHeard(float level, double frame = 0.1) {
        constexpr std::size_t moment = 4096;
        const auto isSo = [&] {
            const auto heard = Heard(moment);
            return heard.size() == moment && std::ranges::all_of(heard, [&](float now) {
                       return std::abs(now - level) < 0.01f;
                   });
        };
        return RunUntil(isSo, frame);
    }
    /// Runs frames until the condition holds, with pauses for the audio thread.
    bool RunUntil(const std::function<bool()>& isSo, double frame = 0.1) {
        for (int i = 0; i < 1000; ++i) {
            // Checked before the pause, since the condition may only hold briefly.
            if (isSo()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            app.AdvanceFrame(frame);
        }
        return false;
    }

    const std::filesystem::path record = folder / "heard.raw";
};

TEST_F(SoundTest, SimultaneousSoundsNeverClip) {
    const Loudspeaker disk("disk", false);
    const Mixer mixer;
    for (const char* name : {"A", "B", "C", "D", "E"}) {
        Write("Sound/" + std::string(name) + ".wav", EvenSound(0.3f, 4));
    }
    ASSERT_TRUE(IsHeard(0.1f));
    for (int i = 0; i < 3; ++i) Service<Sounds>().Play("Sound/A");
    EXPECT_TRUE(IsHeard(0.4f)) << "a sound is played only once in a frame";
    Service<Sounds>().Play("Sound/A");
    EXPECT_TRUE(IsHeard(0.7f));
    // These sounds exceed the maximum level even if the others have ended.
    for (const char* name : {"B", "C", "D", "E"}) {
        Service<Sounds>().Play("Sound/" + std::string(name));
    }
    EXPECT_TRUE(IsHeard(Limiter::maxLevel));
}

TEST_F(SoundTest, DownloadedSoundsArePlayed) {
    const Loudspeaker disk("disk", false);
    const Mixer mixer;
    const auto packed = folder / "packed";
    WriteFile(packed / "Sound/Ping.wav", EvenSound(0.3f, 4));
    WriteFile(packed / "Sound/Song.wav", EvenSound(0.2f, 4));
    WriteFile(folder / "art", PackBundle(packed).bytes);
    std::filesystem::remove_all(packed);
    Service<Assets>().Add(folder / "art");
    ASSERT_TRUE(IsHeard(0.1f));
    Service<Sounds>().Play("Sound/Ping");
    EXPECT_TRUE(IsHeard(0.4f));
    Service<Sounds>().PlayMusic("Sound/Song");
    EXPECT_TRUE(IsHeard(0.2f));
}

TEST_F(SoundTest, TuneLowersTheMusicVolume) {
    const Loudspeaker disk("disk");
    const Mixer mixer;
    Write("Sound/Tune.wav", EvenSound(0.3f, 10));
    ASSERT_TRUE(IsHeard(0.1f));
    Service<Sounds>().Play("Sound/Tune");
    EXPECT_TRUE(IsHeard(0.335f));
    // Briefly mutes the effects, long before the tune ends.
    constexpr double still = 0;
    Service<Sounds>().SetVolume(0);
    app.AdvanceFrame(2);
    EXPECT_TRUE(IsHeard(0.1f, still));
    Service<Sounds>().SetVolume(1);
    EXPECT_TRUE(IsHeard(0.335f));
    EXPECT_TRUE(IsHeard(0.1f));
}

TEST_F(SoundTest, MutingAndDeviceChangesCauseNoClicks) {
    const Loudspeaker disk("disk");
    Mixer mixer;
    const auto sharpest = [&] {
        float most = 0, before = 0;
        for (const float now : Heard())
            most = std::max(most, std::abs(now - std::exchange(before, now)));
        return most;
    };
    ASSERT_TRUE(IsHeard(0.1f));
    mixer.SetMuted(true);
    EXPECT_TRUE(IsHeard(0));
    mixer.SetMuted(false);
    EXPECT_TRUE(IsHeard(0.1f));
    EXPECT_LT(sharpest(), 0.03f);
    // Simulates the loss of the audio device, after which a new recording starts.
    std::filesystem::remove(record);
    SDL_Event loss{.type = SDL_AUDIODEVICEREMOVED};
    loss.adevice.which = 2;
    SDL_PushEvent(&loss);
    EXPECT_TRUE(RunUntil([&] { return std::filesystem::exists(record); }));
    EXPECT_TRUE(IsHeard(0.1f));
    EXPECT_LT(sharpest(), 0.03f);
}

TEST(LimiterTest, ReducesOnlyPeaks) {
    Limiter limiter;
    // Quiet, except for one loud sample.
    std::vector<float> samples(100000, 0.25f);
    samples[5000] = 20;
    limiter.Apply(samples);
    const auto loudest = std::ranges::max_element(samples);
    EXPECT_LE(*loudest, Limiter::maxLevel);
    EXPECT_GT(*loudest, 0.6f);
    const auto delay = loudest - samples.begin() - 5000;
    EXPECT_LT(delay, 882) << "more than ten milliseconds";
    EXPECT_EQ(samples[static_cast<std::size_t>(delay) + 3000], 0.25f);
    EXPECT_EQ(samples.back(), 0.25f);
}

TEST_F(SoundTest, StaysSilentUntilDeviceIsAvailable) {
    const Log::Capture log;
    std::optional<Loudspeaker> loudspeaker("none");
    const Mixer mixer;
    EXPECT_TRUE(RunUntil([&] { return log.Count("Sound isn't available: ") > 0; }));
    Service<Sounds>().Play("Sound/UI_Button");
    loudspeaker.emplace("disk");
    EXPECT_TRUE(IsHeard(0.1f));
    EXPECT_EQ(log.Count("Sound isn't available: "), 1);
    Write("Sound/Broken.wav", "This is no sound.");
    Service<Sounds>().Play("Sound/Broken");
    Service<Sounds>().Play("Sound/Broken");
    EXPECT_EQ(log.Count("Can't play the sound"), 1);
    Service<Sounds>().Play("Sound/Missing");
    EXPECT_EQ(log.Count("Can't find the sound \"Sound/Missing\""), 1);
    for (const auto& entry : log.Entries()) EXPECT_NE(entry.level, Log::Level::Error);
}

}  // namespace
}  // namespace ruvo::host
