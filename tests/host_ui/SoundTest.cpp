#include <SDL2/SDL.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <optional>
#include <thread>

#include "base/Log.h"
#include "host/device/AudioPlayer.h"
#include "host/device/Bundle.h"
#include "host/window/Mixer.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// Selects the audio driver for the next `Mixer`. By default, the disk driver writes its file
/// faster than real time.
struct ScopedAudioDriver {
    explicit ScopedAudioDriver(const char* driver, bool isFasterThanRealTime = true) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        setenv("SDL_DISKAUDIODELAY", isFasterThanRealTime ? "6" : "23", 1);
    }
    ~ScopedAudioDriver() { unsetenv("SDL_AUDIODRIVER"); }
};

/// Returns a WAV file in which every sample has the given value, so that the levels of simultaneous
/// sounds add up.
std::string CreateConstantWav(float value, uint32_t seconds = 3) {
    constexpr uint32_t rate = 44100;
    const uint32_t samples = seconds * rate, bytes = samples * sizeof(int16_t);
    const auto number = [](auto integer) {
        return std::string(reinterpret_cast<const char*>(&integer), sizeof integer);
    };
    std::string file = "RIFF" + number(36 + bytes) + "WAVEfmt " + number(16u) +
                       number(uint16_t{1}) + number(uint16_t{1}) + number(rate) + number(rate * 2) +
                       number(uint16_t{2}) + number(uint16_t{16}) + "data" + number(bytes);
    for (uint32_t i = 0; i < samples; ++i) file += number(static_cast<int16_t>(value * 32767));
    return file;
}

/// A fixture that records the audio output to a file.
struct SoundTest : TemplateFiles {
    SoundTest() {
        setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
        Write("Sound/Music.wav", CreateConstantWav(0.1f));
        Service<AudioPlayer>().PlayMusic("Sound/Music");
    }

    /// Returns the last recorded samples, up to `maxSamples`, with both channels interleaved.
    std::vector<float> ReadRecording(std::size_t maxSamples = 10'000'000) const {
        std::ifstream file(record, std::ios::binary | std::ios::ate);
        const auto length = file ? static_cast<std::size_t>(file.tellg()) / sizeof(float) : 0;
        std::vector<float> samples(std::min(length, maxSamples));
        file.seekg(static_cast<std::streamoff>((length - samples.size()) * sizeof(float)));
        file.read(reinterpret_cast<char*>(samples.data()),
                  static_cast<std::streamsize>(samples.size() * sizeof(float)));
        return samples;
    }
    /// Waits until the output stays at this level for about 50 ms. Returns false on timeout.
    bool WaitForLevel(float level, double frame = 0.1) {
        constexpr std::size_t sampleCount = 4096;
        const auto isLevelSteady = [&] {
            const auto recentSamples = ReadRecording(sampleCount);
            return recentSamples.size() == sampleCount &&
                   std::ranges::all_of(recentSamples, [&](float sample) {
                       return std::abs(sample - level) < 0.01f;
                   });
        };
        return RunUntil(isLevelSteady, frame);
    }
    /// Advances frames until the condition holds, with pauses for the audio thread. Returns false
    /// on timeout.
    bool RunUntil(const std::function<bool()>& condition, double frame = 0.1) {
        for (int i = 0; i < 1000; ++i) {
            // Checked before the pause, since the condition may only hold briefly.
            if (condition()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            app.AdvanceFrame(frame);
        }
        return false;
    }

    const std::filesystem::path record = folder / "heard.raw";
};

TEST_F(SoundTest, SimultaneousSoundsNeverClip) {
    const ScopedAudioDriver diskDriver("disk", false);
    const Mixer mixer;
    for (const char* name : {"A", "B", "C", "D", "E"}) {
        Write("Sound/" + std::string(name) + ".wav", CreateConstantWav(0.3f, 4));
    }
    ASSERT_TRUE(WaitForLevel(0.1f));
    for (int i = 0; i < 3; ++i) Service<AudioPlayer>().Play("Sound/A");
    EXPECT_TRUE(WaitForLevel(0.4f)) << "a sound is played only once in a frame";
    Service<AudioPlayer>().Play("Sound/A");
    EXPECT_TRUE(WaitForLevel(0.7f));
    // These sounds exceed the maximum level even if the others have ended.
    for (const char* name : {"B", "C", "D", "E"}) {
        Service<AudioPlayer>().Play("Sound/" + std::string(name));
    }
    EXPECT_TRUE(WaitForLevel(Limiter::maxLevel));
}

TEST_F(SoundTest, DownloadedSoundsArePlayed) {
    const ScopedAudioDriver diskDriver("disk", false);
    const Mixer mixer;
    const auto sourceFolder = folder / "packed";
    WriteFile(sourceFolder / "Sound/Ping.wav", CreateConstantWav(0.3f, 4));
    WriteFile(sourceFolder / "Sound/Song.wav", CreateConstantWav(0.2f, 4));
    WriteFile(folder / "art", PackBundle(sourceFolder).bytes);
    std::filesystem::remove_all(sourceFolder);
    Service<Assets>().Add(folder / "art");
    ASSERT_TRUE(WaitForLevel(0.1f));
    Service<AudioPlayer>().Play("Sound/Ping");
    EXPECT_TRUE(WaitForLevel(0.4f));
    Service<AudioPlayer>().PlayMusic("Sound/Song");
    EXPECT_TRUE(WaitForLevel(0.2f));
}

TEST_F(SoundTest, LongSoundDucksBackgroundMusic) {
    const ScopedAudioDriver diskDriver("disk");
    const Mixer mixer;
    Write("Sound/Tune.wav", CreateConstantWav(0.3f, 10));
    ASSERT_TRUE(WaitForLevel(0.1f));
    Service<AudioPlayer>().Play("Sound/Tune");
    EXPECT_TRUE(WaitForLevel(0.335f));
    // Briefly mutes the effects, long before the tune ends.
    constexpr double frozenTime = 0;
    Service<AudioPlayer>().SetSoundVolume(0);
    app.AdvanceFrame(2);
    EXPECT_TRUE(WaitForLevel(0.1f, frozenTime));
    Service<AudioPlayer>().SetSoundVolume(1);
    EXPECT_TRUE(WaitForLevel(0.335f));
    EXPECT_TRUE(WaitForLevel(0.1f));
}

TEST_F(SoundTest, MutingAndDeviceChangesCauseNoClicks) {
    const ScopedAudioDriver diskDriver("disk");
    Mixer mixer;
    const auto getMaxStep = [&] {
        float maxStep = 0, previousSample = 0;
        for (const float sample : ReadRecording())
            maxStep = std::max(maxStep, std::abs(sample - std::exchange(previousSample, sample)));
        return maxStep;
    };
    ASSERT_TRUE(WaitForLevel(0.1f));
    mixer.SetMuted(true);
    EXPECT_TRUE(WaitForLevel(0));
    mixer.SetMuted(false);
    EXPECT_TRUE(WaitForLevel(0.1f));
    EXPECT_LT(getMaxStep(), 0.03f);
    // Simulates the loss of the audio device, after which a new recording starts.
    std::filesystem::remove(record);
    SDL_Event removalEvent{.type = SDL_AUDIODEVICEREMOVED};
    removalEvent.adevice.which = 2;
    SDL_PushEvent(&removalEvent);
    EXPECT_TRUE(RunUntil([&] { return std::filesystem::exists(record); }));
    EXPECT_TRUE(WaitForLevel(0.1f));
    EXPECT_LT(getMaxStep(), 0.03f);
}

TEST(LimiterTest, AttenuatesOnlyPeaks) {
    Limiter limiter;
    // Quiet, except for one loud sample.
    std::vector<float> samples(100000, 0.25f);
    samples[5000] = 20;
    limiter.Apply(samples);
    const auto peak = std::ranges::max_element(samples);
    EXPECT_LE(*peak, Limiter::maxLevel);
    EXPECT_GT(*peak, 0.6f);
    const auto delay = peak - samples.begin() - 5000;
    EXPECT_LT(delay, 882) << "more than ten milliseconds";
    EXPECT_EQ(samples[static_cast<std::size_t>(delay) + 3000], 0.25f);
    EXPECT_EQ(samples.back(), 0.25f);
}

TEST_F(SoundTest, StaysSilentUntilDeviceIsAvailable) {
    const Log::Capture log;
    std::optional<ScopedAudioDriver> driver("none");
    const Mixer mixer;
    EXPECT_TRUE(RunUntil([&] { return log.Count("Sound isn't available: ") > 0; }));
    Service<AudioPlayer>().Play("Sound/UI_Button");
    driver.emplace("disk");
    EXPECT_TRUE(WaitForLevel(0.1f));
    EXPECT_EQ(log.Count("Sound isn't available: "), 1);
    Write("Sound/Broken.wav", "This is no sound.");
    Service<AudioPlayer>().Play("Sound/Broken");
    Service<AudioPlayer>().Play("Sound/Broken");
    EXPECT_EQ(log.Count("Can't play the sound"), 1);
    Service<AudioPlayer>().Play("Sound/Missing");
    EXPECT_EQ(log.Count("Can't find the sound \"Sound/Missing\""), 1);
    for (const auto& entry : log.Entries()) EXPECT_NE(entry.level, Log::Level::Error);
}

}  // namespace
}  // namespace ruvo::host
