#include <SDL2/SDL.h>
#include <gmock/gmock.h>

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

using testing::IsEmpty;
using testing::SizeIs;

/// Selects the audio driver for the next `Mixer`.
struct ScopedAudioDriver {
    // How many milliseconds the disk driver takes to write 23 ms of audio.
    static constexpr const char* fast = "6";
    static constexpr const char* realTime = "23";

    explicit ScopedAudioDriver(const char* driver, const char* diskDelay = fast) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        setenv("SDL_DISKAUDIODELAY", diskDelay, 1);
    }
    ~ScopedAudioDriver() { unsetenv("SDL_AUDIODRIVER"); }
};

/// Returns a WAV file in which every sample has the given value, so that the levels of simultaneous
/// sounds add up.
std::string CreateConstantWav(float value, uint32_t seconds = 3) {
    constexpr uint32_t rate = 44100;
    const std::vector samples(seconds * rate, static_cast<int16_t>(value * 32767));
    const auto bytes = static_cast<uint32_t>(samples.size() * sizeof(int16_t));
    const auto number = [](auto integer) {
        return std::string(reinterpret_cast<const char*>(&integer), sizeof integer);
    };
    return "RIFF" + number(36 + bytes) + "WAVEfmt " + number(16u) + number(uint16_t{1}) +
           number(uint16_t{1}) + number(rate) + number(rate * 2) + number(uint16_t{2}) +
           number(uint16_t{16}) + "data" + number(bytes) +
           std::string(reinterpret_cast<const char*>(samples.data()), bytes);
}

/// A fixture that plays music and records the audio output to a file.
struct SoundTest : TemplateFiles {
    static constexpr float musicLevel = 0.1f, soundLevel = 0.3f;

    SoundTest() {
        setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
        Write("Sound/Music.wav", CreateConstantWav(musicLevel));
        Service<AudioPlayer>().PlayMusic("Sound/Music");
    }

    /// Starts the mixer, and waits until it plays the music.
    void StartMixer(const char* diskDelay = ScopedAudioDriver::fast) {
        driver.emplace("disk", diskDelay);
        mixer.emplace();
        EXPECT_TRUE(WaitForLevel(musicLevel));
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
    /// Waits until the output stays at this level for about 50 ms. Fails on timeout.
    testing::AssertionResult WaitForLevel(float level) {
        constexpr std::size_t sampleCount = 4096;
        const auto isLevelSteady = [&] {
            const auto recentSamples = ReadRecording(sampleCount);
            return recentSamples.size() == sampleCount &&
                   std::ranges::all_of(recentSamples, [&](float sample) {
                       return std::abs(sample - level) < 0.01f;
                   });
        };
        if (RunUntil(isLevelSteady)) return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << "the last level is " << testing::PrintToString(ReadRecording(1));
    }
    /// Advances frames until the condition holds, with pauses for the audio thread. Returns false
    /// on timeout.
    bool RunUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 1000; ++i) {
            // Checked before the pause, since the condition may only hold briefly.
            if (condition()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            app.AdvanceFrame(0.05);
        }
        return false;
    }

    /// Returns the largest difference between successive samples in the recording.
    float GetMaxStep() const {
        float maxStep = 0, previousSample = 0;
        for (const float sample : ReadRecording())
            maxStep = std::max(maxStep, std::abs(sample - std::exchange(previousSample, sample)));
        return maxStep;
    }

    /// Larger steps between samples are audible as a click.
    static constexpr float maxInaudibleStep = 0.03f;
    const std::filesystem::path record = folder / "heard.raw";
    std::optional<ScopedAudioDriver> driver;
    std::optional<Mixer> mixer;
};

TEST_F(SoundTest, SoundIsPlayedOnlyOncePerFrame) {
    Write("Sound/Ping.wav", CreateConstantWav(soundLevel, 4));
    StartMixer(ScopedAudioDriver::realTime);
    for (int i = 0; i < 3; ++i) Service<AudioPlayer>().Play("Sound/Ping");
    EXPECT_TRUE(WaitForLevel(musicLevel + soundLevel));
    Service<AudioPlayer>().Play("Sound/Ping");
    EXPECT_TRUE(WaitForLevel(musicLevel + soundLevel + soundLevel));
}

TEST_F(SoundTest, SumOfLoudSoundsIsLimited) {
    constexpr float loud = 0.8f;
    Write("Sound/Bang.wav", CreateConstantWav(loud, 4));
    Write("Sound/Crash.wav", CreateConstantWav(loud, 4));
    StartMixer(ScopedAudioDriver::realTime);
    Service<AudioPlayer>().Play("Sound/Bang");
    EXPECT_TRUE(WaitForLevel(musicLevel + loud));
    Service<AudioPlayer>().Play("Sound/Crash");
    EXPECT_TRUE(WaitForLevel(Limiter::maxLevel));
}

/// A fixture with a downloaded bundle that contains a sound and music.
struct DownloadedSounds : SoundTest {
    DownloadedSounds() {
        const auto sourceFolder = folder / "packed";
        WriteFile(sourceFolder / "Sound/Ping.wav", CreateConstantWav(soundLevel, 4));
        WriteFile(sourceFolder / "Sound/Song.wav", CreateConstantWav(songLevel, 4));
        WriteFile(folder / "art", PackBundle(sourceFolder).bytes);
        std::filesystem::remove_all(sourceFolder);
        Service<Assets>().Add(folder / "art");
    }

    static constexpr float songLevel = 0.2f;
};

TEST_F(DownloadedSounds, AddToMusic) {
    StartMixer(ScopedAudioDriver::realTime);
    Service<AudioPlayer>().Play("Sound/Ping");
    EXPECT_TRUE(WaitForLevel(musicLevel + soundLevel));
}

TEST_F(DownloadedSounds, CanReplaceMusic) {
    StartMixer();
    Service<AudioPlayer>().PlayMusic("Sound/Song");
    EXPECT_TRUE(WaitForLevel(songLevel));
}

/// A fixture with a tune that is long enough to duck the background music.
struct LongSound : SoundTest {
    LongSound() { Write("Sound/Tune.wav", CreateConstantWav(soundLevel, 10)); }

    static constexpr float duckedMusicLevel = 0.35f * musicLevel;
};

TEST_F(LongSound, DucksMusicUntilItEnds) {
    StartMixer();
    Service<AudioPlayer>().Play("Sound/Tune");
    EXPECT_TRUE(WaitForLevel(soundLevel + duckedMusicLevel));
    EXPECT_TRUE(WaitForLevel(musicLevel));
}

TEST_F(LongSound, DoesNotDuckMusicWhileMuted) {
    StartMixer();
    Service<AudioPlayer>().Play("Sound/Tune");
    ASSERT_TRUE(WaitForLevel(soundLevel + duckedMusicLevel));

    Service<AudioPlayer>().SetSoundVolume(0);
    EXPECT_TRUE(WaitForLevel(musicLevel));
    Service<AudioPlayer>().SetSoundVolume(1);
    EXPECT_TRUE(WaitForLevel(soundLevel + duckedMusicLevel)) << "the tune should still be playing";
}

TEST_F(SoundTest, MutingCausesNoClicks) {
    StartMixer();
    mixer->SetMuted(true);
    EXPECT_TRUE(WaitForLevel(0));
    mixer->SetMuted(false);
    EXPECT_TRUE(WaitForLevel(musicLevel));
    EXPECT_LT(GetMaxStep(), maxInaudibleStep);
}

/// Simulates that the audio device is unplugged.
void RemoveAudioDevice() {
    SDL_Event event{.type = SDL_AUDIODEVICEREMOVED};
    constexpr Uint32 usedDevice = 2;
    event.adevice.which = usedDevice;
    SDL_PushEvent(&event);
}

TEST_F(SoundTest, MusicFadesInAfterDeviceIsLost) {
    StartMixer();
    std::filesystem::remove(record);
    RemoveAudioDevice();
    // The mixer opens the device again, which starts a new recording.
    EXPECT_TRUE(RunUntil([&] { return std::filesystem::exists(record); }));
    EXPECT_TRUE(WaitForLevel(musicLevel));
    EXPECT_LT(GetMaxStep(), maxInaudibleStep);
}

/// A fixture in which the limiter has processed a quiet sound with a single loud sample.
struct LimitedPeak : testing::Test {
    LimitedPeak() {
        samples[loudPosition] = 20;
        Limiter().Apply(samples);
    }

    static constexpr float quiet = 0.25f;
    static constexpr std::size_t loudPosition = 5000;
    static constexpr std::size_t samplesPerMillisecond = 2 * 44100 / 1000;
    std::vector<float> samples = std::vector(100'000, quiet);
};

TEST_F(LimitedPeak, IsStillLoud) {
    const float peak = std::ranges::max(samples);
    EXPECT_LE(peak, Limiter::maxLevel);
    EXPECT_GT(peak, 0.6f);
}

TEST_F(LimitedPeak, IsNotAudiblyDelayed) {
    const auto peakPosition = std::ranges::max_element(samples) - samples.begin();
    EXPECT_LT(peakPosition, loudPosition + 10 * samplesPerMillisecond);
}

TEST_F(LimitedPeak, DoesNotAffectDistantSamples) {
    EXPECT_EQ(samples[loudPosition - 15 * samplesPerMillisecond], quiet);
    EXPECT_EQ(samples.back(), quiet);
}

/// A fixture for problems that are logged, but not as errors.
struct SoundProblems : SoundTest {
    std::vector<std::string> GetErrors() const {
        std::vector<std::string> errors;
        for (const Log::Entry& entry : log.Entries())
            if (entry.level == Log::Level::Error) errors.push_back(entry.text);
        return errors;
    }

    const Log::Capture log;
};

/// A fixture without an audio device. The mixer has already tried to open one.
struct MissingDevice : SoundProblems {
    MissingDevice() {
        driver.emplace("none");
        mixer.emplace();
        EXPECT_TRUE(RunUntil([this] { return log.Count(warning) > 0; }));
    }

    static constexpr const char* warning = "Sound isn't available: ";
};

TEST_F(MissingDevice, DelaysMusicUntilItIsAvailable) {
    driver.emplace("disk");
    EXPECT_TRUE(WaitForLevel(musicLevel));
    EXPECT_EQ(log.Count(warning), 1);
    EXPECT_THAT(GetErrors(), IsEmpty());
}

TEST_F(MissingDevice, IgnoresSounds) {
    Service<AudioPlayer>().Play("Sound/UI_Button");
    EXPECT_THAT(log.Entries(), SizeIs(1)) << "only the warning about the device";
}

TEST_F(SoundProblems, UnplayableSoundIsLoggedOnce) {
    StartMixer();
    Write("Sound/Broken.wav", "This is no sound.");
    for (int i = 0; i < 2; ++i) Service<AudioPlayer>().Play("Sound/Broken");
    EXPECT_EQ(log.Count("Can't play the sound"), 1);
    EXPECT_THAT(GetErrors(), IsEmpty());
}

TEST_F(SoundProblems, MissingSoundIsLoggedOnce) {
    for (int i = 0; i < 2; ++i) Service<AudioPlayer>().Play("Sound/Missing");
    EXPECT_EQ(log.Count("Can't find the sound \"Sound/Missing\""), 1);
    EXPECT_THAT(GetErrors(), IsEmpty());
}

}  // namespace
}  // namespace ruvo::host
