#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "host/Application.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"
#include "host/time/Curve.h"
#include "host/time/Tween.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;

struct Tweening : testing::Test {
    Tween Move(float end, float seconds) { return Move(node, end, seconds); }
    Tween Move(Node& target, float end, float seconds) {
        return Change(
            target, [this] { return value; }, [this](float newValue) { value = newValue; }, end,
            seconds);
    }
    /// The progress of the default easing, `Ease::OutQuad`, after half of the time.
    static constexpr float progressAtHalfTime = 0.75f;

    Application app;
    Node& node = CreateNode();
    float value = 0;
    std::vector<std::string> events;
};

TEST(Ease, MatchesReferenceValues) {
    const struct {
        Ease ease;
        float progress, expected;
    } cases[] = {
        {Ease::OutBack, 0.25f, 0.817410f},  {Ease::OutBack, 0.5f, 1.087697f},
        {Ease::OutBack, 0.75f, 1.064137f},  {Ease::OutQuad, 0.5f, 0.75f},
        {Ease::InSine, 0.5f, 0.292893f},    {Ease::OutSine, 0.5f, 0.707107f},
        {Ease::InOutQuad, 0.75f, 0.875f},   {Ease::InExpo, 0.5f, 0.03125f},
        {Ease::OutCirc, 0.5f, 0.866025f},   {Ease::InBack, 0.5f, -0.087697f},
        {Ease::OutBounce, 0.5f, 0.765625f}, {Ease::OutBounce, 0.95f, 0.984531f},
    };
    for (const auto& [ease, progress, expected] : cases) {
        EXPECT_NEAR(Evaluate(ease, progress), expected, 1e-5) << int(ease) << " at " << progress;
    }
    for (int i = 0; i <= static_cast<int>(Ease::OutBounce); ++i) {
        EXPECT_NEAR(Evaluate(static_cast<Ease>(i), 0), 0, 1e-5) << i;
        EXPECT_NEAR(Evaluate(static_cast<Ease>(i), 1), 1, 1e-5) << i;
    }
}

TEST(Curve, InterpolatesPointsAndClampsAtEnds) {
    // The curve levels off at its end. At 3, it is therefore below the straight line.
    const Curve curve({{.time = 1, .value = 10},
                       {.time = 2, .value = 20},
                       {.time = 4, .value = 0, .inSlope = 0}});
    const std::pair<float, float> cases[] = {{0, 10}, {1, 10},   {1.5f, 15},
                                             {2, 20}, {3, 7.5f}, {9, 0}};
    for (const auto& [time, value] : cases) EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << time;
    EXPECT_EQ(Curve().Evaluate(1), 0);
}

TEST_F(Tweening, SequencePlaysTweensWithoutGap) {
    const Tween first = Move(10, 0.2f).Then([&] { value = 100; });
    const Tween second = Move(0, 0.2f)
                             .Ease(Ease::Linear)
                             .OnStart([&] { events.push_back("second started"); })
                             .Then([&] { events.push_back("second ended"); });
    const TweenHandle handle = Play(first, second);
    app.AdvanceFrame(0.1);
    EXPECT_FLOAT_EQ(value, 10 * progressAtHalfTime);

    // The second tween starts during this frame.
    app.AdvanceFrame(0.15);
    EXPECT_THAT(events, ElementsAre("second started"));
    EXPECT_NEAR(handle.Elapsed(), 0.05, 1e-6);
    EXPECT_FLOAT_EQ(value, 75) << "after a quarter of the way from 100 to 0";

    app.AdvanceFrame(0.2);
    EXPECT_EQ(value, 0);
    EXPECT_THAT(events, ElementsAre("second started", "second ended"));
    EXPECT_FALSE(handle.IsRunning());
}

TEST_F(Tweening, ZeroLengthTweenEndsInNextFrame) {
    Play(Move(1, 0).Then([&] {
        events.push_back("first ended");
        Play(Move(2, 0).Then([&] { events.push_back("second ended"); }));
    }));
    EXPECT_EQ(value, 0);
    app.AdvanceFrame();
    EXPECT_THAT(events, ElementsAre("first ended"));
    app.AdvanceFrame();
    EXPECT_THAT(events, ElementsAre("first ended", "second ended"));
}

TEST_F(Tweening, DestroyedTargetEndsTweenWithoutCallback) {
    Node& other = CreateNode("other");
    Play(Move(other, 1, 1).Then([&] { events.push_back("tween of destroyed object ended"); }),
         Move(node, 5, 0).Then([&] { events.push_back("next tween ended"); }));
    app.AdvanceFrame(0.5);
    EXPECT_FLOAT_EQ(value, progressAtHalfTime);

    // Tweens also run on inactive objects.
    node.SetActive(false);
    other.Destroy();
    app.RunFor(0.1);
    EXPECT_THAT(events, ElementsAre("next tween ended"));
}

TEST_F(Tweening, StoppedTweenKeepsCurrentValue) {
    Play(Move(1, 1).Then([] { ADD_FAILURE() << "a stopped tween ended"; }));
    app.AdvanceFrame(0.5);
    StopTweens(node);
    app.AdvanceFrame(1);
    EXPECT_FLOAT_EQ(value, progressAtHalfTime);
}

TEST_F(Tweening, EndlessSequenceRepeatsUntilStopped) {
    int cycleCount = 0;
    TweenHandle endless;
    const auto countCycle = [&] {
        if (++cycleCount == 3) endless.Stop();
    };
    endless = PlayForever({Move(0, 0.1f), Move(1, 0.1f).Then(countCycle)});
    app.RunFor(2);
    EXPECT_EQ(cycleCount, 3);
    EXPECT_EQ(value, 1);
}

TEST_F(Tweening, StoppingNodeStopsComponentTweens) {
    struct Part : Component {};
    auto& component = node.Add<Part>();
    auto& other = CreateNode("other").Add<Part>();
    const TweenHandle ownTween = Play(Pause(component, 1)), otherTween = Play(Pause(other, 1));
    StopTweens(node);
    EXPECT_FALSE(ownTween.IsRunning());
    EXPECT_TRUE(otherTween.IsRunning());
    StopTweens(other);
    EXPECT_FALSE(otherTween.IsRunning());
}

TEST_F(Tweening, OnlyRealTimeTweensRunWhilePaused) {
    Service<Clock>().SetTimeScale(0);
    Play(Pause(node, 0.1f).Then([&] { events.push_back("game time has passed"); }));
    Play(Pause(node, 0.1f).InRealTime().Then([&] { events.push_back("real time has passed"); }));
    app.RunFor(0.2);
    EXPECT_THAT(events, ElementsAre("real time has passed"));
}

TEST_F(Tweening, ShakeStaysInRangeAndReturns) {
    const Vector3 start(5, 6, 7);
    constexpr float strength = 2, seconds = 1;
    node.transform.SetPosition(start);
    Play(ShakePosition(node, strength, seconds, ShakeFade::None));

    std::vector<float> distances;
    constexpr int frames = 65;  // a little more than a second
    for (int i = 0; i < frames; ++i) {
        app.AdvanceFrame();
        distances.push_back(glm::distance(node.transform.Position(), start));
    }
    EXPECT_THAT(distances, testing::Each(testing::Le(strength + 0.001f)));
    EXPECT_THAT(distances, testing::Contains(testing::Gt(1.5f)));
    EXPECT_EQ(node.transform.Position(), start);
}

}  // namespace
}  // namespace ruvo::host
