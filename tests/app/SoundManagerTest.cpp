#include "app/model/LocalDataMgr.h"
#include "base/Json.h"
#include "base/Log.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/AudioPlayer.h"
#include "tests/ui/Game.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {
namespace {

struct SoundManagerTest : Game, host::AudioOutput {
    SoundManagerTest() {
        LocalDataMgr::Instance().BgmVolume = 0.5f;
        for (const char* name : {"A", "B", "C"}) {
            Write("Sound/" + std::string(name) + ".wav", "");
        }
        Service<host::AudioPlayer>().SetOutput(this);
    }
    ~SoundManagerTest() override { Service<host::AudioPlayer>().SetOutput(nullptr); }

    void Play(const std::filesystem::path& file) override {
        outputLog += file.stem().string() + " ";
    }
    void PlayMusic(const std::filesystem::path& file) override {
        outputLog += "~" + file.stem().string() + " ";
    }
    void StopMusic() override { outputLog += "stop "; }
    void SetVolumes(float, float music) override { musicVolume = music; }

    std::string outputLog;
    float musicVolume = 0;
};

TEST_F(SoundManagerTest, PlaysSoundEffectsByTableId) {
    Service<StaticDataContainer>().Load(ParseJson(
        R"({"soundData": [{}, {"id": 1, "fileName": "B"}, {"id": 2, "fileName": "A"}]})", "test"));
    auto& sounds = SoundManager::Instance();
    sounds.PlaySoundEffect(2, 0.5f);
    // The click sound doesn't depend on the table.
    sounds.PlaySoundEffect(Def::SoundID::DefaultClickID);
    sounds.PlaySoundEffect(77);
    app.RunFor(0.6);
    EXPECT_EQ(outputLog, "UI_Button A ");
}

TEST_F(SoundManagerTest, MusicFadesBetweenTracks) {
    auto& sounds = SoundManager::Instance();
    sounds.PlayBgm("A");
    EXPECT_EQ(musicVolume, 0);
    app.RunFor(2.1);
    EXPECT_EQ(musicVolume, 0.5f);
    sounds.PlayBgm("A");
    sounds.PlayBgm("B");
    app.RunFor(1);
    EXPECT_EQ(outputLog, "~A ");
    EXPECT_LT(musicVolume, 0.4f);
    // Requests another track during the transition.
    sounds.PlayBgm("C");
    app.RunFor(2.1);
    EXPECT_EQ(outputLog, "~A ~C ");
    app.RunFor(2.1);
    EXPECT_EQ(musicVolume, 0.5f);
    // A missing track doesn't interrupt the music.
    const Log::Capture log;
    sounds.PlayBgm("D");
    app.RunFor(4.2);
    EXPECT_EQ(outputLog, "~A ~C ");
    EXPECT_EQ(musicVolume, 0.5f);
    EXPECT_EQ(log.Count("Can't find the sound"), 1);
    // `StopBgm` also cancels the track that is about to start.
    sounds.PlayBgm("B");
    sounds.StopBgm();
    app.RunFor(4.2);
    EXPECT_EQ(outputLog, "~A ~C stop ");
}

}  // namespace
}  // namespace ruvo
