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

/// What the next mixer plays on. Files can be played on quicker than they sound.
struct Loudspeaker {
    explicit Loudspeaker(const char* driver, bool isQuick = true) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        setenv("SDL_DISKAUDIODELAY", isQuick ? "6" : "23", 1);
    }
    ~Loudspeaker() { unsetenv("SDL_AUDIODRIVER"); }
};

/// It is all the time as loud as its value, so that sounds add up whenever they begin.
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

/// Everything that is heard is written into a file.
struct SoundTest : TemplateFiles {
    SoundTest() {
        setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
        Write("Sound/Music.wav", EvenSound(0.1f));
        Service<Sounds>().PlayMusic("Sound/Music");
    }

    /// The last of it, of both sides in turn.
    std::vector<float> Heard(std::size_t most = 10'000'000) const {
        std::ifstream file(record, std::ios::binary | std::ios::ate);
        const auto length = file ? static_cast<std::size_t>(file.tellg()) / sizeof(float) : 0;
        std::vector<float> samples(std::min(length, most));
        file.seekg(static_cast<std::streamoff>((length - samples.size()) * sizeof(float)));
        file.read(reinterpret_cast<char*>(samples.data()),
                  static_cast<std::streamsize>(samples.size() * sizeof(float)));
        return samples;
    }
    /// Waits until all is so loud for a moment.
    bool IsHeard(float level, double frame = 0.1) {
        constexpr std::size_t moment = 4096;
        const auto isSo = [&] {
            const auto heard = Heard(moment);
            return heard.size() == moment && std::ranges::all_of(heard, [&](float now) {
                       return std::abs(now - level) < 0.01f;
                   });
        };
        return PlayUntil(isSo, frame);
    }
    /// Loudspeakers play on a thread of their own.
    bool PlayUntil(const std::function<bool()>& isSo, double frame = 0.1) {
        for (int i = 0; i < 1000; ++i) {
            // What is so now may have passed in a moment.
            if (isSo()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            app.Frame(frame);
        }
        return false;
    }

    const std::filesystem::path record = folder / "heard.raw";
};

TEST_F(SoundTest, WhatSoundsTogetherNeverClips) {
    const Loudspeaker disk("disk", false);
    const Mixer mixer;
    for (const char* name : {"A", "B", "C", "D", "E"}) {
        Write("Sound/" + std::string(name) + ".wav", EvenSound(0.3f, 4));
    }
    ASSERT_TRUE(IsHeard(0.1f));
    for (int i = 0; i < 3; ++i) Service<Sounds>().Play("Sound/A");
    EXPECT_TRUE(IsHeard(0.4f)) << "the same sound began more than once in a frame";
    Service<Sounds>().Play("Sound/A");
    EXPECT_TRUE(IsHeard(0.7f));
    // They are too loud by themselves, should the others have ended.
    for (const char* name : {"B", "C", "D", "E"}) {
        Service<Sounds>().Play("Sound/" + std::string(name));
    }
    EXPECT_TRUE(IsHeard(Limiter::loudest));
}

TEST_F(SoundTest, WhatWasDownloadedIsHeard) {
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

TEST_F(SoundTest, MusicStepsBackForATuneThatIsHeard) {
    const Loudspeaker disk("disk");
    const Mixer mixer;
    Write("Sound/Tune.wav", EvenSound(0.3f, 10));
    ASSERT_TRUE(IsHeard(0.1f));
    Service<Sounds>().Play("Sound/Tune");
    EXPECT_TRUE(IsHeard(0.335f));
    // The player turns the effects off for a moment, long before the tune ends.
    constexpr double still = 0;
    Service<Sounds>().SetVolume(0);
    app.Frame(2);
    EXPECT_TRUE(IsHeard(0.1f, still));
    Service<Sounds>().SetVolume(1);
    EXPECT_TRUE(IsHeard(0.335f));
    EXPECT_TRUE(IsHeard(0.1f));
}

TEST_F(SoundTest, ItFallsSilentAndComesBackWithoutAClick) {
    const Loudspeaker disk("disk");
    Mixer mixer;
    const auto sharpest = [&] {
        float most = 0, before = 0;
        for (const float now : Heard())
            most = std::max(most, std::abs(now - std::exchange(before, now)));
        return most;
    };
    ASSERT_TRUE(IsHeard(0.1f));
    mixer.SetSilent(true);
    EXPECT_TRUE(IsHeard(0));
    mixer.SetSilent(false);
    EXPECT_TRUE(IsHeard(0.1f));
    EXPECT_LT(sharpest(), 0.03f);
    // The sound server has ended, or the headphones are gone. Another record begins.
    std::filesystem::remove(record);
    SDL_Event loss{.type = SDL_AUDIODEVICEREMOVED};
    loss.adevice.which = 2;
    SDL_PushEvent(&loss);
    EXPECT_TRUE(PlayUntil([&] { return std::filesystem::exists(record); }));
    EXPECT_TRUE(IsHeard(0.1f));
    EXPECT_LT(sharpest(), 0.03f);
}

TEST(LimiterTest, OnlyWhatIsTooLoudIsTurnedDown) {
    Limiter limiter;
    // It is quiet, has a loud moment of a single sample, and is quiet again for a second.
    std::vector<float> samples(100000, 0.25f);
    samples[5000] = 20;
    limiter.Apply(samples);
    const auto loudest = std::ranges::max_element(samples);
    EXPECT_LE(*loudest, Limiter::loudest);
    EXPECT_GT(*loudest, 0.6f);
    const auto delay = loudest - samples.begin() - 5000;
    EXPECT_LT(delay, 882) << "more than ten milliseconds";
    EXPECT_EQ(samples[static_cast<std::size_t>(delay) + 3000], 0.25f);
    EXPECT_EQ(samples.back(), 0.25f);
}

TEST_F(SoundTest, WithoutLoudspeakersItIsSilentUntilThereAreSome) {
    const Log::Capture log;
    std::optional<Loudspeaker> loudspeaker("none");
    const Mixer mixer;
    EXPECT_TRUE(PlayUntil([&] { return log.Count("There is no sound: ") > 0; }));
    Service<Sounds>().Play("Sound/UI_Button");
    loudspeaker.emplace("disk");
    EXPECT_TRUE(IsHeard(0.1f));
    EXPECT_EQ(log.Count("There is no sound: "), 1);
    Write("Sound/Broken.wav", "This is no sound.");
    Service<Sounds>().Play("Sound/Broken");
    Service<Sounds>().Play("Sound/Broken");
    EXPECT_EQ(log.Count("Broken.wav cannot be played"), 1);
    Service<Sounds>().Play("Sound/Missing");
    EXPECT_EQ(log.Count("There is no sound \"Sound/Missing\""), 1);
    for (const auto& entry : log.Entries()) EXPECT_NE(entry.level, Log::Level::Error);
}

}  // namespace
}  // namespace ruvo::host
