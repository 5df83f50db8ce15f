#include <gmock/gmock.h>

#include "base/Json.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/AudioPlayer.h"
#include "host/time/Clock.h"
#include "tests/ui/Game.h"
#include "ui/effects/ExpBar.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

/// A fixture in which a new level starts at 100, 300 and 600 experience points. Each level takes
/// half a second to fill, followed by a pause of the same length.
struct ExpBars : Game {
    struct SoundCounter : host::AudioOutput {
        void Play(const std::filesystem::path&) override { ++count; }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        int count = 0;
    };

    ExpBars() {
        constexpr auto tables = R"({
            "exp1": [0, 100, 300, 600],
            "allianceSkillData": [{}, {"type": 1, "xp": [0, 100, 300, 600]}],
            "soundData": [{}, {}, {}, {}, {}, {}, {}, {}, {"id": 8, "fileName": "UI_Button"}]
        })";
        Service<StaticDataContainer>().Load(ParseJson(tables, "test"));
        Service<host::AudioPlayer>().SetOutput(&soundCounter);
        bar.OnBarUpdate = [this](float value) { reportedFill = value; };
    }

    /// Sets the bar's range, and records when it fills up and when the animation ends.
    void SetExperience(int from, int to, Def::ExpType type = Def::ExpType::Ruvo1) {
        events.clear();
        bar.SetData(from, to, type, Def::AllianceSkillType::Exp, [this](bool isEnd) {
            const double seconds = Service<host::Clock>().Time() - start;
            events.push_back(Format("{0} after {1:0.0} s", isEnd ? "end" : "full", seconds));
        });
        start = Service<host::Clock>().Time();
    }
    void FinishAnimation() { app.RunFor(3); }
    bool IsEffectVisible() { return bar.GetNode().Find("Effect")->IsActive(); }
    float GetFill() { return bar.GetNode().Find("Image")->Get<host::Image>()->FillAmount(); }

    /// A time at which a bar that was half full waits before the next level.
    static constexpr double firstPause = 0.4;
    ExpBar& bar = *host::CreateFromTemplate("Pieces/expBar", &canvas).Get<ExpBar>();
    std::vector<std::string> events;
    double start = 0;
    float reportedFill = -1;
    SoundCounter soundCounter;
};

TEST_F(ExpBars, FillOncePerLevel) {
    SetExperience(50, 450);
    EXPECT_EQ(GetFill(), 0.5f);
    bar.PlayAnimation();
    FinishAnimation();
    EXPECT_THAT(events, ElementsAre("full after 0.3 s", "full after 1.3 s", "end after 2.0 s"));
    EXPECT_EQ(GetFill(), 0.5f);
    EXPECT_EQ(reportedFill, 0.5f);
    EXPECT_FALSE(bar.IsAnimating());
    EXPECT_EQ(soundCounter.count, 5) << "it ticks while it fills up";
}

TEST_F(ExpBars, ShowEffectOnlyWhileFull) {
    SetExperience(50, 450);
    bar.PlayAnimation();
    app.RunFor(firstPause);
    EXPECT_TRUE(IsEffectVisible());
    constexpr double secondLevel = 0.8;
    app.RunFor(secondLevel - firstPause);
    EXPECT_FALSE(IsEffectVisible());
}

TEST_F(ExpBars, ShowProgressWithinTheLevel) {
    using enum Def::ExpType;
    const struct {
        int exp;
        Def::ExpType type;
        float fill;
    } cases[] = {
        {0, Ruvo1, 0},   {150, Ruvo1, 0.25f},         {600, Ruvo1, 1},
        {999, Ruvo1, 1}, {150, AllianceSkill, 0.25f}, {600, AllianceSkill, 1},
    };
    for (const auto& [exp, type, fill] : cases) {
        SetExperience(exp, exp, type);
        EXPECT_EQ(GetFill(), fill) << exp << " experience points";
        bar.PlayAnimation();
        EXPECT_THAT(events, ElementsAre("end after 0.0 s")) << "there is nothing to animate";
    }
    EXPECT_EQ(soundCounter.count, 0);
}

TEST_F(ExpBars, RestartingEndsPreviousAnimation) {
    SetExperience(50, 450);
    bar.PlayAnimation();
    app.RunFor(firstPause);
    SetExperience(0, 50);
    EXPECT_FALSE(IsEffectVisible());

    bar.PlayAnimation();
    bar.PlayAnimation();
    FinishAnimation();
    EXPECT_THAT(events, ElementsAre("end after 0.3 s"));
}

TEST_F(ExpBars, SkippingOmitsRemainingLevels) {
    SetExperience(50, 600);
    bar.PlayAnimation();
    app.RunFor(firstPause);
    bar.SkipToEnd();
    FinishAnimation();
    EXPECT_THAT(events, ElementsAre("full after 0.3 s", "end after 0.4 s"));
    EXPECT_EQ(GetFill(), 1);
}

}  // namespace
}  // namespace ruvo
