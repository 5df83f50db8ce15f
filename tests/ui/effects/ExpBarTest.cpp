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

/// A fixture in which each level requires 100 experience points. An empty bar takes half a second
/// to fill, followed by a pause of the same length.
struct ExpBars : host::UiTest {
    struct SoundCounter : host::AudioOutput {
        void Play(const std::filesystem::path&) override { ++count; }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        int count = 0;
    };

    ExpBars() {
        LoadTables(R"({
            "exp1": [0, 100, 200, 300],
            "soundData": [{}, {}, {}, {}, {}, {}, {}, {}, {"id": 8, "fileName": "UI_Button"}]
        })");
        Service<host::AudioPlayer>().SetOutput(&soundCounter);
    }

    static void LoadTables(const char* tables) {
        Service<StaticDataContainer>().Replace(ParseJson(tables, "test"));
    }
    ExpBar& CreateBar() {
        RegisterComponents();
        return *host::CreateFromTemplate("Pieces/expBar", &canvas).Get<ExpBar>();
    }
    /// Starts an animation between two points, such as 2.4 for 40% of the third level. Records when
    /// the bar fills up, and when the animation ends.
    void Animate(double fromLevel, double toLevel) {
        const double start = Service<host::Clock>().Time();
        const auto onReachEnd = [=, this](bool isAnimationEnd) {
            const double seconds = Service<host::Clock>().Time() - start;
            events.push_back(
                Format("{0} after {1:0.0} s", isAnimationEnd ? "end" : "full", seconds));
        };
        bar.SetData(static_cast<int32_t>(std::lround(100 * fromLevel)),
                    static_cast<int32_t>(std::lround(100 * toLevel)), Def::ExpType::Ruvo1, {},
                    onReachEnd);
        bar.PlayAnimation();
    }
    void FinishAnimation() { app.RunFor(3); }
    bool IsEffectVisible() { return bar.GetNode().Find("Effect")->IsActive(); }
    float GetFill() { return bar.GetNode().Find("Image")->Get<host::Image>()->FillAmount(); }

    static constexpr double fillTime = 0.5, pause = 0.5;
    ExpBar& bar = CreateBar();
    std::vector<std::string> events;
    SoundCounter soundCounter;
};

TEST_F(ExpBars, ShowProgressWithinLevel) {
    LoadTables(R"({ "exp1": [0, 100, 300, 600] })");
    const struct {
        int exp;
        float fill;
    } cases[] = {{0, 0}, {150, 0.25f}, {600, 1}, {999, 1}};
    for (const auto& [exp, fill] : cases) {
        bar.SetData(exp, exp, Def::ExpType::Ruvo1);
        EXPECT_EQ(GetFill(), fill) << "with " << exp << " experience points";
    }
}

TEST_F(ExpBars, AllianceSkillsHaveOwnLevels) {
    LoadTables(R"({ "allianceSkillData": [{}, {"type": 1, "xp": [0, 200, 400]}] })");
    bar.SetData(150, 150, Def::ExpType::AllianceSkill, Def::AllianceSkillType::Exp);
    EXPECT_EQ(GetFill(), 150.0f / 200);
}

TEST_F(ExpBars, AreFullAtHighestLevelOfAllianceSkill) {
    LoadTables(R"({ "allianceSkillData": [{}, {"type": 1, "xp": [0, 200, 400]}] })");
    bar.SetData(400, 400, Def::ExpType::AllianceSkill, Def::AllianceSkillType::Exp);
    EXPECT_EQ(GetFill(), 1);
}

TEST_F(ExpBars, FillOncePerLevel) {
    Animate(0, 2.4);
    FinishAnimation();
    // The bar takes half a second to fill, and pauses for half a second at the end of each level.
    EXPECT_THAT(events, ElementsAre("full after 0.5 s", "full after 1.5 s", "end after 2.2 s"));
    EXPECT_EQ(GetFill(), 0.4f);
}

TEST_F(ExpBars, TakeLessTimeForSmallGains) {
    // Fills 20% of the bar, which takes 20% of half a second.
    Animate(0.6, 0.8);
    FinishAnimation();
    EXPECT_THAT(events, ElementsAre("end after 0.1 s"));
}

TEST_F(ExpBars, EndImmediatelyWithoutGain) {
    Animate(0.5, 0.5);
    EXPECT_THAT(events, ElementsAre("end after 0.0 s"));
    EXPECT_FALSE(bar.IsAnimating());
}

TEST_F(ExpBars, TickWhileFilling) {
    Animate(0, 0.9);
    constexpr double timeBetweenTicks = 0.1;
    app.RunFor(2.5 * timeBetweenTicks);
    EXPECT_EQ(soundCounter.count, 3) << "after 0, 0.1 and 0.2 seconds";
}

TEST_F(ExpBars, AreSilentWithoutGain) {
    Animate(0.5, 0.5);
    FinishAnimation();
    EXPECT_EQ(soundCounter.count, 0);
}

TEST_F(ExpBars, ReportTheirFillAmount) {
    float reportedFill = 0;
    bar.OnBarUpdate = [&](float fill) { reportedFill = fill; };
    Animate(0, 0.9);
    app.RunFor(fillTime / 2);
    EXPECT_GT(reportedFill, 0);
    EXPECT_EQ(reportedFill, GetFill());
}

TEST_F(ExpBars, ShowEffectDuringPause) {
    Animate(0, 2);
    EXPECT_FALSE(IsEffectVisible());
    app.RunFor(fillTime + pause / 2);
    EXPECT_TRUE(IsEffectVisible());
    app.RunFor(pause);
    EXPECT_FALSE(IsEffectVisible());
}

TEST_F(ExpBars, NewDataStopsAnimation) {
    Animate(0, 2);
    app.RunFor(fillTime + pause / 2);
    EXPECT_TRUE(IsEffectVisible());

    // Shows 30 of the 100 points of the first level. `finalExp` only matters for a new animation.
    constexpr int32_t currentExp = 30, finalExp = 200;
    bar.SetData(currentExp, finalExp, Def::ExpType::Ruvo1);
    EXPECT_FALSE(IsEffectVisible());
    FinishAnimation();
    EXPECT_EQ(GetFill(), 0.3f);
}

TEST_F(ExpBars, PlayOnceIfStartedTwice) {
    Animate(0, 0.4);
    bar.PlayAnimation();
    FinishAnimation();
    EXPECT_THAT(events, ElementsAre("end after 0.2 s"));
}

TEST_F(ExpBars, CanSkipToEnd) {
    Animate(0, 2.4);
    app.RunFor(0.7);
    bar.SkipToEnd();
    FinishAnimation();
    EXPECT_THAT(events, ElementsAre("full after 0.5 s", "end after 0.7 s"));
    EXPECT_EQ(GetFill(), 0.4f);
}

}  // namespace
}  // namespace ruvo
