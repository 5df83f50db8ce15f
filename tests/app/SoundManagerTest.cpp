#include <gmock/gmock.h>

#include "app/model/LocalDataMgr.h"
#include "base/Json.h"
#include "base/Log.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/AudioPlayer.h"
#include "tests/ui/Game.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

struct SoundManagerTest : Game, host::AudioOutput {
    SoundManagerTest() {
        LocalDataMgr::Instance().BgmVolume = selectedVolume;
        for (const char* name : {"A", "B", "C"}) {
            Write("Sound/" + std::string(name) + ".wav", "");
        }
        Service<StaticDataContainer>().Load(ParseJson(
            R"({"soundData": [{}, {"id": 1, "fileName": "B"}, {"id": 2, "fileName": "A"}]})",
            "test"));
        Service<host::AudioPlayer>().SetOutput(this);
    }
    ~SoundManagerTest() override { Service<host::AudioPlayer>().SetOutput(nullptr); }

    void Play(const std::filesystem::path& file) override {
        events.push_back("sound " + file.stem().string());
    }
    void PlayMusic(const std::filesystem::path& file) override {
        events.push_back("music " + file.stem().string());
    }
    void StopMusic() override { events.push_back("stop"); }
    void SetVolumes(float, float music) override { musicVolume = music; }

    void FadeInTrackA() {
        sounds.PlayBgm("A");
        app.RunFor(fadeTime);
    }

    /// Slightly longer than a fade, in seconds.
    static constexpr double fadeTime = 2.1;
    /// The ID of the sound "A".
    static constexpr int32_t soundA = 2;
    std::vector<std::string> events;
    static constexpr float selectedVolume = 0.5f;
    float musicVolume = 0;
    SoundManager& sounds = SoundManager::Instance();
};

TEST_F(SoundManagerTest, FindsSoundEffectsInTable) {
    sounds.PlaySoundEffect(soundA);
    EXPECT_THAT(events, ElementsAre("sound A"));
}

TEST_F(SoundManagerTest, UnknownSoundEffectIsSilent) {
    constexpr int32_t unknownSound = 77;
    sounds.PlaySoundEffect(unknownSound);
    EXPECT_THAT(events, testing::IsEmpty());
}

TEST_F(SoundManagerTest, ClickSoundIsIndependentOfTable) {
    // In the table, this ID refers to another sound.
    sounds.PlaySoundEffect(Def::SoundID::DefaultClickID);
    EXPECT_THAT(events, ElementsAre("sound UI_Button"));
}

TEST_F(SoundManagerTest, SoundEffectCanBeDelayed) {
    constexpr float delay = 0.5f;
    sounds.PlaySoundEffect(soundA, delay);
    app.RunFor(0.4);
    EXPECT_THAT(events, testing::IsEmpty());
    app.RunFor(0.2);
    EXPECT_THAT(events, ElementsAre("sound A"));
}

TEST_F(SoundManagerTest, FirstTrackFadesIn) {
    sounds.PlayBgm("A");
    EXPECT_EQ(musicVolume, 0);
    app.RunFor(fadeTime);
    EXPECT_EQ(musicVolume, selectedVolume);
}

TEST_F(SoundManagerTest, CurrentTrackDoesNotRestart) {
    FadeInTrackA();
    sounds.PlayBgm("A");
    app.RunFor(2 * fadeTime);
    EXPECT_THAT(events, ElementsAre("music A"));
}

TEST_F(SoundManagerTest, NextTrackStartsAfterFadeOut) {
    FadeInTrackA();
    sounds.PlayBgm("B");
    app.RunFor(fadeTime / 2);
    EXPECT_LT(musicVolume, selectedVolume);
    EXPECT_THAT(events, ElementsAre("music A"));

    app.RunFor(fadeTime / 2);
    EXPECT_THAT(events, ElementsAre("music A", "music B"));
    app.RunFor(fadeTime);
    EXPECT_EQ(musicVolume, selectedVolume);
}

TEST_F(SoundManagerTest, LatestRequestReplacesNextTrack) {
    FadeInTrackA();
    sounds.PlayBgm("B");
    app.RunFor(fadeTime / 2);
    sounds.PlayBgm("C");
    app.RunFor(fadeTime);
    EXPECT_THAT(events, ElementsAre("music A", "music C"));
}

TEST_F(SoundManagerTest, CurrentTrackContinuesIfNextOneIsMissing) {
    const Log::Capture log;
    FadeInTrackA();
    sounds.PlayBgm("missing");
    app.RunFor(2 * fadeTime);
    EXPECT_THAT(events, ElementsAre("music A"));
    EXPECT_EQ(musicVolume, selectedVolume);
    EXPECT_EQ(log.Count("Can't find the sound"), 1);
}

TEST_F(SoundManagerTest, StopCancelsNextTrack) {
    FadeInTrackA();
    sounds.PlayBgm("B");
    sounds.StopBgm();
    app.RunFor(2 * fadeTime);
    EXPECT_THAT(events, ElementsAre("music A", "stop"));
}

}  // namespace
}  // namespace ruvo
