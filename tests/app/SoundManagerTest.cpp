#include "app/model/LocalDataMgr.h"
#include "base/Json.h"
#include "base/Log.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/Sounds.h"
#include "tests/ui/Game.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {
namespace {

struct Heard : Game, host::Loudspeaker {
    Heard() {
        LocalDataMgr::Instance().BgmVolume = 0.5f;
        for (const char* name : {"A", "B", "C"}) {
            Write("Sound/" + std::string(name) + ".wav", "");
        }
        Service<host::Sounds>().Connect(this);
    }
    ~Heard() override { Service<host::Sounds>().Connect(nullptr); }

    void Play(const std::filesystem::path& file) override { heard += file.stem().string() + " "; }
    void PlayMusic(const std::filesystem::path& file) override {
        heard += "~" + file.stem().string() + " ";
    }
    void StopMusic() override { heard += "stop "; }
    void SetVolumes(float, float music) override { volume = music; }

    std::string heard;
    float volume = 0;
};

TEST_F(Heard, EffectsAreFoundByTheirRows) {
    Service<StaticDataContainer>().Load(ParseJson(
        R"({"soundData": [{}, {"id": 1, "fileName": "B"}, {"id": 2, "fileName": "A"}]})", "test"));
    auto& sounds = SoundManager::Instance();
    sounds.PlaySoundEffect(2, 0.5f);
    // The click does not need the table.
    sounds.PlaySoundEffect(Def::SoundID::DefaultClickID);
    sounds.PlaySoundEffect(77);
    app.PlayFor(0.6);
    EXPECT_EQ(heard, "UI_Button A ");
}

TEST_F(Heard, OneMusicFadesIntoTheNext) {
    auto& sounds = SoundManager::Instance();
    sounds.PlayBgm("A");
    EXPECT_EQ(volume, 0);
    app.PlayFor(2.1);
    EXPECT_EQ(volume, 0.5f);
    sounds.PlayBgm("A");
    sounds.PlayBgm("B");
    app.PlayFor(1);
    EXPECT_EQ(heard, "~A ");
    EXPECT_LT(volume, 0.4f);
    // Another wish in the middle of the change.
    sounds.PlayBgm("C");
    app.PlayFor(2.1);
    EXPECT_EQ(heard, "~A ~C ");
    app.PlayFor(2.1);
    EXPECT_EQ(volume, 0.5f);
    // A missing one leaves the music as it is.
    const Log::Capture log;
    sounds.PlayBgm("D");
    app.PlayFor(4.2);
    EXPECT_EQ(heard, "~A ~C ");
    EXPECT_EQ(volume, 0.5f);
    EXPECT_EQ(log.Count("There is no sound"), 1);
    // What is stopped takes the music with it that was about to begin.
    sounds.PlayBgm("B");
    sounds.StopBgm();
    app.PlayFor(4.2);
    EXPECT_EQ(heard, "~A ~C stop ");
}

}  // namespace
}  // namespace ruvo
