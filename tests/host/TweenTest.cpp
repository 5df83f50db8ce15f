#include <gmock/gmock.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "host/Application.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"
#include "host/time/Curve.h"
#include "host/time/Tween.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Ease, FollowsItsCurveFromZeroToOne) {
    constexpr float sqrtOfHalf = 0.707107f;
    constexpr float sqrtOfThreeQuarters = 0.866025f;
    const struct {
        const char* name;
        Ease ease;
        float time, progress;
    } cases[] = {
        {"Linear", Ease::Linear, 0.25f, 0.25f},
        {"InSine", Ease::InSine, 0.5f, 1 - sqrtOfHalf},
        {"OutSine", Ease::OutSine, 0.5f, sqrtOfHalf},
        {"InOutSine", Ease::InOutSine, 0.25f, (1 - sqrtOfHalf) / 2},
        {"OutQuad", Ease::OutQuad, 0.5f, 0.75f},
        {"InOutQuad, first half", Ease::InOutQuad, 0.25f, 0.125f},
        {"InOutQuad, second half", Ease::InOutQuad, 0.75f, 0.875f},
        {"InExpo", Ease::InExpo, 0.5f, 1 / 32.0f},
        {"OutCirc", Ease::OutCirc, 0.5f, sqrtOfThreeQuarters},
        {"InBack, below 0", Ease::InBack, 0.5f, -0.087697f},
        {"OutBack, before 1", Ease::OutBack, 0.25f, 0.817410f},
        {"OutBack, above 1", Ease::OutBack, 0.5f, 1.087697f},
        {"OutBack, returning to 1", Ease::OutBack, 0.75f, 1.064137f},
        {"OutBounce, first bounce", Ease::OutBounce, 0.5f, 0.765625f},
        {"OutBounce, last bounce", Ease::OutBounce, 0.95f, 0.984531f},
    };
    for (const auto& [name, ease, time, progress] : cases) {
        SCOPED_TRACE(name);
        EXPECT_NEAR(Evaluate(ease, 0), 0, 1e-5);
        EXPECT_NEAR(Evaluate(ease, time), progress, 1e-5);
        EXPECT_NEAR(Evaluate(ease, 1), 1, 1e-5);
    }
}

TEST(Curve, ConnectsKeyframesWithLines) {
    const Curve curve(
        {{.time = 1, .value = 10}, {.time = 2, .value = 20}, {.time = 4, .value = 0}});
    EXPECT_FLOAT_EQ(curve.Evaluate(1.5f), 15);
    EXPECT_FLOAT_EQ(curve.Evaluate(2), 20);
    EXPECT_FLOAT_EQ(curve.Evaluate(3), 10);
}

TEST(Curve, IsConstantBeforeFirstAndAfterLastKeyframe) {
    const Curve curve({{.time = 1, .value = 10}, {.time = 2, .value = 20}});
    EXPECT_EQ(curve.Evaluate(0), 10);
    EXPECT_EQ(curve.Evaluate(9), 20);
}

TEST(Curve, CanLevelOffAtKeyframe) {
    const Curve curve({{.time = 0, .value = 0}, {.time = 1, .value = 8, .inSlope = 0}});
    EXPECT_FLOAT_EQ(curve.Evaluate(0.5f), 5) << "a straight line would be at 4";
}

TEST(Curve, IsZeroWithoutKeyframes) {
    EXPECT_EQ(Curve().Evaluate(1), 0);
}

/// A fixture with a number for tweens.
struct Tweening : testing::Test {
    /// Creates a tween that changes the number. It ends early if `target` is destroyed.
    Tween ChangeNumber(Node& target, float end, float seconds) {
        return Change(
            target, [this] { return number; }, [this](float value) { number = value; }, end,
            seconds);
    }
    Tween ChangeNumber(float end, float seconds) { return ChangeNumber(node, end, seconds); }
    /// Creates a callback that records an event.
    std::function<void()> Record(const char* event) {
        return [this, event] { events.push_back(event); };
    }

    Application app;
    Node& node = CreateNode();
    float number = 0;
    std::vector<std::string> events;
};

TEST_F(Tweening, UsesOutQuadByDefault) {
    Play(ChangeNumber(100, 1));
    app.AdvanceFrame(0.5);
    EXPECT_FLOAT_EQ(number, 100 * Evaluate(Ease::OutQuad, 0.5f));
}

TEST_F(Tweening, SequencePlaysTweensWithoutGap) {
    const TweenHandle sequence = Play(ChangeNumber(100, 1), ChangeNumber(0, 1).Ease(Ease::Linear));
    // The first tween ends during this frame, and the second has already run for 0.25 s.
    app.AdvanceFrame(1.25);
    EXPECT_FLOAT_EQ(number, 75);
    EXPECT_FLOAT_EQ(sequence.Elapsed(), 0.25f);
}

TEST_F(Tweening, SequenceRunsUntilLastTweenHasEnded) {
    const TweenHandle sequence = Play(ChangeNumber(100, 1), ChangeNumber(0, 1));
    app.AdvanceFrame(1.9);
    EXPECT_TRUE(sequence.IsRunning());
    app.AdvanceFrame(0.1);
    EXPECT_FALSE(sequence.IsRunning());
    EXPECT_EQ(number, 0);
}

TEST_F(Tweening, InitialValueIsReadWhenTweenStarts) {
    Play(Pause(node, 1).Then([this] { number = 50; }), ChangeNumber(100, 1).Ease(Ease::Linear));
    app.AdvanceFrame(1);
    EXPECT_EQ(number, 50);
    app.AdvanceFrame(0.5);
    EXPECT_FLOAT_EQ(number, 75);
}

TEST_F(Tweening, CallbacksReportStartAndEndOfEachTween) {
    Play(Pause(node, 1).Then(Record("first ended")),
         Pause(node, 1).OnStart(Record("second started")).Then(Record("second ended")));
    app.AdvanceFrame(1.5);
    EXPECT_THAT(events, ElementsAre("first ended", "second started"));
    app.AdvanceFrame(0.5);
    EXPECT_THAT(events, ElementsAre("first ended", "second started", "second ended"));
}

TEST_F(Tweening, ZeroLengthTweenEndsInNextFrame) {
    Play(ChangeNumber(100, 0).Then(Record("ended")));
    EXPECT_EQ(number, 0);
    app.AdvanceFrame();
    EXPECT_EQ(number, 100);
    EXPECT_THAT(events, ElementsAre("ended"));
}

TEST_F(Tweening, TweenPlayedByCallbackStartsInNextFrame) {
    Play(Pause(node, 0).Then([this] { Play(ChangeNumber(100, 0)); }));
    app.AdvanceFrame();
    EXPECT_EQ(number, 0);
    app.AdvanceFrame();
    EXPECT_EQ(number, 100);
}

TEST_F(Tweening, SequenceSkipsTweenOfDestroyedTarget) {
    Node& other = CreateNode("other");
    Play(ChangeNumber(other, 100, 60).Then(Record("skipped tween ended")),
         Pause(node, 0).Then(Record("next tween ended")));
    app.AdvanceFrame();
    other.DestroyImmediate();
    app.AdvanceFrame();
    EXPECT_THAT(events, ElementsAre("next tween ended"));
}

TEST_F(Tweening, InactiveTargetDoesNotEndTween) {
    node.SetActive(false);
    Play(ChangeNumber(100, 1));
    app.AdvanceFrame(1);
    EXPECT_EQ(number, 100);
}

TEST_F(Tweening, StoppedTweenKeepsCurrentValue) {
    Play(ChangeNumber(100, 1).Ease(Ease::Linear).Then(Record("ended")));
    app.AdvanceFrame(0.5);
    StopTweens(node);
    app.AdvanceFrame(1);
    EXPECT_FLOAT_EQ(number, 50);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Tweening, EndlessSequenceRepeatsUntilStopped) {
    TweenHandle endless;
    int cycleCount = 0;
    const auto stopAfterThreeCycles = [&] {
        if (++cycleCount == 3) endless.Stop();
    };
    endless = PlayForever({Pause(node, 0.1f), Pause(node, 0.1f).Then(stopAfterThreeCycles)});
    app.RunFor(2);
    EXPECT_EQ(cycleCount, 3);
}

/// A fixture with two objects, each of which has a component with a tween.
struct ComponentTweens : Tweening {
    struct Part : Component {};

    Node& other = CreateNode("other");
    Part& otherPart = other.Add<Part>();
    const TweenHandle tween = Play(Pause(node.Add<Part>(), 1));
    const TweenHandle otherTween = Play(Pause(otherPart, 1));
};

TEST_F(ComponentTweens, StopWithTheirObject) {
    StopTweens(node);
    EXPECT_FALSE(tween.IsRunning());
    EXPECT_TRUE(otherTween.IsRunning());
}

TEST_F(ComponentTweens, StopWithTheirComponent) {
    StopTweens(otherPart);
    EXPECT_TRUE(tween.IsRunning());
    EXPECT_FALSE(otherTween.IsRunning());
}

TEST_F(Tweening, OnlyRealTimeTweensRunWhilePaused) {
    Service<Clock>().SetTimeScale(0);
    Play(Pause(node, 1).Then(Record("game time has passed")));
    Play(Pause(node, 1).InRealTime().Then(Record("real time has passed")));
    app.AdvanceFrame(1);
    EXPECT_THAT(events, ElementsAre("real time has passed"));
}

/// A fixture with an object that is shaken for a second.
struct ShakenObject : Tweening {
    ShakenObject() {
        node.transform.SetPosition(start);
        Play(ShakePosition(node, strength, 1, ShakeFade::None));
    }
    float AdvanceAndGetDistance(double seconds) {
        app.AdvanceFrame(seconds);
        return glm::distance(node.transform.Position(), start);
    }

    static constexpr float strength = 2;
    static constexpr Vector3 start{5, 6, 7};
};

TEST_F(ShakenObject, MovesAsFarAsStrengthAllows) {
    float maxDistance = 0;
    for (int frame = 0; frame < 50; ++frame)
        maxDistance = std::max(maxDistance, AdvanceAndGetDistance(0.02));
    EXPECT_LE(maxDistance, strength + 0.001f);
    EXPECT_GT(maxDistance, 0.75f * strength) << "most of the range must be used";
}

TEST_F(ShakenObject, ReturnsToItsStart) {
    EXPECT_GT(AdvanceAndGetDistance(0.5), 0);
    EXPECT_EQ(AdvanceAndGetDistance(0.5), 0);
}

}  // namespace
}  // namespace ruvo::host
