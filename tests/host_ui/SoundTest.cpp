#include <algorithm>
#include <chrono>
#include <cstdlib>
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

TEST_F(TemplateFiles, SoundsAreHeard) {
    const auto record = folder / "heard.raw";
    setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
    const Loudspeaker disk("disk");
    const Mixer mixer;
    Service<Sounds>().Play("Sound/UI_Button");
    const auto isHeard = [&] {
        const std::string samples = ReadFile(record).value_or("");
        return std::ranges::any_of(samples, [](char byte) { return byte != 0; });
    };
    // The sound plays on a thread of its own, in real time.
    for (int i = 0; i < 500 && !isHeard(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_TRUE(isHeard());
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
