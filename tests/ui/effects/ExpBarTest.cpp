#include "base/Json.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/AudioPlayer.h"
#include "host/time/Clock.h"
#include "tests/ui/Game.h"
#include "ui/effects/ExpBar.h"

namespace ruvo {
namespace {

struct ExpBars : Game {
    struct SoundCounter : host::AudioOutput {
        void Play(const std::filesystem::path&) override { ++count; }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        int count = 0;
    };

    ExpBars() {
        Service<StaticDataContainer>().Load(ParseJson(R"({
            "exp1": [0, 100, 300, 600],
            "allianceSkillData": [{}, {"type": 1, "xp": [0, 100, 300, 600]}],
            "soundData": [{}, {}, {}, {}, {}, {}, {}, {}, {"id": 8, "fileName": "UI_Button"}]
        })",
                                                      "test"));
        Service<host::AudioPlayer>().SetOutput(&soundCounter);
        bar.OnBarUpdate = [this](float value) { fill = value; };
    }

    void SetExperience(int from, int to, Def::ExpType type = Def::ExpType::Ruvo1) {
        events = "";
        bar.SetData(from, to, type, Def::AllianceSkillType::Exp, [this](bool isEnd) {
            const double seconds = Service<host::Clock>().Time() - start;
            events += Format("{0} {1:0.0} ", isEnd ? "end" : "full", seconds);
        });
        start = Service<host::Clock>().Time();
    }
    bool IsPartVisible(const char* partName) { return bar.GetNode().Find(partName)->IsActive(); }
    float GetFill() { return bar.GetNode().Find("Image")->Get<host::Image>()->FillAmount(); }

    ExpBar& bar = *host::CreateFromTemplate("Pieces/expBar", &canvas).Get<ExpBar>();
    std::string events;
    double start = 0;
    float fill = -1;
    SoundCounter soundCounter;
};

TEST_F(ExpBars, FillOncePerLevel) {
    SetExperience(50, 450);
    EXPECT_EQ(GetFill(), 0.5f);
    bar.PlayAnimation();
    app.RunFor(0.3);
    EXPECT_TRUE(IsPartVisible("Effect"));
    app.RunFor(0.5);
    EXPECT_FALSE(IsPartVisible("Effect"));
    app.RunFor(1.5);
    EXPECT_EQ(events, "full 0.3 full 1.3 end 2.0 ");
    EXPECT_EQ(GetFill(), 0.5f);
    EXPECT_EQ(fill, 0.5f);
    EXPECT_FALSE(bar.IsAnimating());
    EXPECT_EQ(soundCounter.count, 5);
}

TEST_F(ExpBars, ShowProgressWithinTheLevel) {
    using enum Def::ExpType;
    const struct {
        int exp;
        Def::ExpType type;
        float fill;
    } cases[] = {{0, Ruvo1, 0},   {150, Ruvo1, 0.25f},         {600, Ruvo1, 1},
                 {999, Ruvo1, 1}, {150, AllianceSkill, 0.25f}, {600, AllianceSkill, 1}};
    for (const auto& [exp, type, expected] : cases) {
        SetExperience(exp, exp, type);
        EXPECT_EQ(GetFill(), expected) << exp;
        bar.PlayAnimation();
        EXPECT_EQ(events, "end 0.0 ");
    }
    EXPECT_EQ(soundCounter.count, 0);
}

TEST_F(ExpBars, RestartingOrSkippingEndsPreviousAnimation) {
    SetExperience(50, 450);
    bar.PlayAnimation();
    app.RunFor(0.4);
    SetExperience(0, 50);
    EXPECT_FALSE(IsPartVisible("Effect"));
    bar.PlayAnimation();
    bar.PlayAnimation();
    app.RunFor(3);
    EXPECT_EQ(events, "end 0.3 ");

    SetExperience(50, 600);
    bar.PlayAnimation();
    app.RunFor(0.4);
    bar.SkipToEnd();
    app.RunFor(3);
    EXPECT_EQ(events, "full 0.3 end 0.4 ");
    EXPECT_EQ(GetFill(), 1);
}

}  // namespace
}  // namespace ruvo
