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

/// A fixture that plays music and records the audio output to a file.
struct SoundTest : TemplateFiles {
    static constexpr float musicLevel = 0.1f, soundLevel = 0.3f;

    SoundTest() {
        setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
        Write("Sound/Music.wav", CreateConstantWav(musicLevel));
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
    /// Waits until the output stays at this level for about 50 ms. Fails on timeout.
    testing::AssertionResult WaitForLevel(float level, double frame = 0.1) {
        constexpr std::size_t sampleCount = 4096;
        const auto isLevelSteady = [&] {
            const auto recentSamples = ReadRecording(sampleCount);
            return recentSamples.size() == sampleCount &&
                   std::ranges::all_of(recentSamples, [&](float sample) {
                       return std::abs(sample - level) < 0.01f;
                   });
        };
        if (RunUntil(isLevelSteady, frame)) return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << "the last level is " << testing::PrintToString(ReadRecording(1));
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

TEST_F(SoundTest, SimultaneousSoundsAddUpWithoutClipping) {
    const ScopedAudioDriver diskDriver("disk", ScopedAudioDriver::realTime);
    const Mixer mixer;
    for (const char* name : {"A", "B", "C", "D", "E"}) {
        Write("Sound/" + std::string(name) + ".wav", CreateConstantWav(soundLevel, 4));
    }
    ASSERT_TRUE(WaitForLevel(musicLevel));

    for (int i = 0; i < 3; ++i) Service<AudioPlayer>().Play("Sound/A");
    EXPECT_TRUE(WaitForLevel(musicLevel + soundLevel)) << "a sound is played only once in a frame";
    Service<AudioPlayer>().Play("Sound/A");
    EXPECT_TRUE(WaitForLevel(musicLevel + soundLevel + soundLevel));

    // These sounds exceed the maximum level even if the others have ended.
    for (const char* name : {"B", "C", "D", "E"}) {
        Service<AudioPlayer>().Play("Sound/" + std::string(name));
    }
    EXPECT_TRUE(WaitForLevel(Limiter::maxLevel));
}

TEST_F(SoundTest, DownloadedSoundsArePlayed) {
    const ScopedAudioDriver diskDriver("disk", ScopedAudioDriver::realTime);
    const Mixer mixer;
    constexpr float songLevel = 0.2f;
    const auto sourceFolder = folder / "packed";
    WriteFile(sourceFolder / "Sound/Ping.wav", CreateConstantWav(soundLevel, 4));
    WriteFile(sourceFolder / "Sound/Song.wav", CreateConstantWav(songLevel, 4));
    WriteFile(folder / "art", PackBundle(sourceFolder).bytes);
    std::filesystem::remove_all(sourceFolder);
    Service<Assets>().Add(folder / "art");
    ASSERT_TRUE(WaitForLevel(musicLevel));

    Service<AudioPlayer>().Play("Sound/Ping");
    EXPECT_TRUE(WaitForLevel(musicLevel + soundLevel));
    Service<AudioPlayer>().PlayMusic("Sound/Song");
    EXPECT_TRUE(WaitForLevel(songLevel))
        << "the ping must end, and the song must replace the music";
}

TEST_F(SoundTest, LongSoundDucksBackgroundMusic) {
    const ScopedAudioDriver diskDriver("disk");
    const Mixer mixer;
    Write("Sound/Tune.wav", CreateConstantWav(soundLevel, 10));
    constexpr float duckedMusicLevel = 0.35f * musicLevel;
    ASSERT_TRUE(WaitForLevel(musicLevel));
    Service<AudioPlayer>().Play("Sound/Tune");
    EXPECT_TRUE(WaitForLevel(soundLevel + duckedMusicLevel));

    // Mutes the effects long before the tune ends. The music then recovers within two seconds.
    constexpr double frozenTime = 0;
    Service<AudioPlayer>().SetSoundVolume(0);
    app.AdvanceFrame(2);
    EXPECT_TRUE(WaitForLevel(musicLevel, frozenTime));
    Service<AudioPlayer>().SetSoundVolume(1);
    EXPECT_TRUE(WaitForLevel(soundLevel + duckedMusicLevel));

    EXPECT_TRUE(WaitForLevel(musicLevel)) << "the music must recover after the tune";
}

TEST_F(SoundTest, MutingAndDeviceChangesCauseNoClicks) {
    const ScopedAudioDriver diskDriver("disk");
    Mixer mixer;
    const auto getMaxStep = [&] {
        float maxStep = 0;
        float previousSample = 0;
        for (const float sample : ReadRecording())
            maxStep = std::max(maxStep, std::abs(sample - std::exchange(previousSample, sample)));
        return maxStep;
    };
    constexpr float audibleStep = 0.03f;
    ASSERT_TRUE(WaitForLevel(musicLevel));

    mixer.SetMuted(true);
    EXPECT_TRUE(WaitForLevel(0));
    mixer.SetMuted(false);
    EXPECT_TRUE(WaitForLevel(musicLevel));
    EXPECT_LT(getMaxStep(), audibleStep);

    // Simulates the loss of the audio device, after which a new recording starts.
    std::filesystem::remove(record);
    SDL_Event removalEvent{.type = SDL_AUDIODEVICEREMOVED};
    constexpr Uint32 usedDevice = 2;
    removalEvent.adevice.which = usedDevice;
    SDL_PushEvent(&removalEvent);
    EXPECT_TRUE(RunUntil([&] { return std::filesystem::exists(record); }));
    EXPECT_TRUE(WaitForLevel(musicLevel));
    EXPECT_LT(getMaxStep(), audibleStep);
}

TEST(LimiterTest, AttenuatesOnlyPeaks) {
    constexpr float quiet = 0.25f;
    constexpr std::ptrdiff_t loudPosition = 5000;
    std::vector<float> samples(100000, quiet);
    samples[loudPosition] = 20;

    Limiter().Apply(samples);

    const auto peak = std::ranges::max_element(samples);
    EXPECT_LE(*peak, Limiter::maxLevel);
    EXPECT_GT(*peak, 0.6f);
    constexpr std::ptrdiff_t tenMilliseconds = 882;
    EXPECT_LT(peak - samples.begin() - loudPosition, tenMilliseconds) << "the delay is audible";
    EXPECT_EQ(*(peak - 2000), quiet) << "the sound must still be unchanged shortly before the peak";
    EXPECT_EQ(samples.back(), quiet);
}

/// A fixture for problems that are logged, but never as errors.
struct SoundProblems : SoundTest {
    void TearDown() override {
        for (const Log::Entry& entry : log.Entries())
            EXPECT_NE(entry.level, Log::Level::Error) << entry.text;
    }

    const Log::Capture log;
};

TEST_F(SoundProblems, MusicStartsOnceDeviceIsAvailable) {
    std::optional<ScopedAudioDriver> driver("none");
    const Mixer mixer;
    EXPECT_TRUE(RunUntil([&] { return log.Count("Sound isn't available: ") > 0; }));
    Service<AudioPlayer>().Play("Sound/UI_Button");

    driver.emplace("disk");
    EXPECT_TRUE(WaitForLevel(musicLevel));
    EXPECT_EQ(log.Count("Sound isn't available: "), 1);
}

TEST_F(SoundProblems, UnplayableSoundsAreLoggedOnce) {
    const ScopedAudioDriver diskDriver("disk");
    const Mixer mixer;
    ASSERT_TRUE(WaitForLevel(musicLevel));

    Write("Sound/Broken.wav", "This is no sound.");
    Service<AudioPlayer>().Play("Sound/Broken");
    Service<AudioPlayer>().Play("Sound/Broken");
    EXPECT_EQ(log.Count("Can't play the sound"), 1);
    Service<AudioPlayer>().Play("Sound/Missing");
    EXPECT_EQ(log.Count("Can't find the sound \"Sound/Missing\""), 1);
}

}  // namespace
}  // namespace ruvo::host
