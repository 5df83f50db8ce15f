#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <thread>

#include "base/Log.h"
#include "host/device/Sounds.h"
#include "host/window/Mixer.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// What the next mixer plays on.
struct Loudspeaker {
    explicit Loudspeaker(const char* driver) { setenv("SDL_AUDIODRIVER", driver, 1); }
    ~Loudspeaker() { unsetenv("SDL_AUDIODRIVER"); }
};

/// Five seconds that are all the time as loud as their value, so that sounds add up whenever they
/// begin.
std::string EvenSound(float value) {
    constexpr uint32_t rate = 44100, samples = 5 * rate, bytes = samples * sizeof(int16_t);
    const auto number = [](auto part) {
        return std::string(reinterpret_cast<const char*>(&part), sizeof part);
    };
    std::string file = "RIFF" + number(36 + bytes) + "WAVEfmt " + number(16u) +
                       number(uint16_t{1}) + number(uint16_t{1}) + number(rate) + number(rate * 2) +
                       number(uint16_t{2}) + number(uint16_t{16}) + "data" + number(bytes);
    for (uint32_t i = 0; i < samples; ++i) file += number(static_cast<int16_t>(value * 32767));
    return file;
}

TEST_F(TemplateFiles, WhatSoundsTogetherNeverClips) {
    const auto record = folder / "heard.raw";
    setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
    const Loudspeaker disk("disk");
    const Mixer mixer;
    // They play on a thread of their own, in real time.
    const auto listen = [&] {
        constexpr std::size_t few = 8192;
        std::string samples;
        const std::size_t before = ReadFile(record).value_or("").size();
        for (int i = 0; i < 500 && samples.size() < before + few * sizeof(float); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            samples = ReadFile(record).value_or("");
        }
        std::array<float, few / 4> last{};
        if (samples.size() < sizeof last) return 0.0f;
        const std::size_t whole = samples.size() / sizeof(float) * sizeof(float);
        std::memcpy(last.data(), samples.data() + whole - sizeof last, sizeof last);
        return std::ranges::max(last);
    };
    for (const char* name : {"A", "B", "C", "D"}) {
        Write("Sound/" + std::string(name) + ".wav", EvenSound(0.3f));
    }
    for (int i = 0; i < 3; ++i) Service<Sounds>().Play("Sound/A");
    const float one = listen();
    EXPECT_GT(one, 0.2f);
    EXPECT_LT(one, 0.31f) << "the same sound began more than once in a frame";
    app.Frame();
    Service<Sounds>().Play("Sound/A");
    EXPECT_NEAR(listen(), 2 * one, 0.01f);
    for (const char* name : {"B", "C", "D"}) Service<Sounds>().Play("Sound/" + std::string(name));
    EXPECT_NEAR(listen(), Limiter::loudest, 0.01f);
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

TEST_F(TemplateFiles, WithoutLoudspeakersItIsSilent) {
    const Log::Capture log;
    Service<Sounds>().Play("Sound/UI_Button");
    {
        const Loudspeaker none("none");
        const Mixer mixer;
        Service<Sounds>().Play("Sound/UI_Button");
        EXPECT_EQ(log.Count("There is no sound: "), 1);
    }
    const Loudspeaker dummy("dummy");
    const Mixer mixer;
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
