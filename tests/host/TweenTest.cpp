#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "host/Application.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"
#include "host/time/Curve.h"
#include "host/time/Tween.h"

namespace ruvo::host {
namespace {

struct Tweening : testing::Test {
    Tween Move(float end, float seconds) {
        return Change(
            node, [this] { return value; }, [this](float newValue) { value = newValue; }, end,
            seconds);
    }
    Application app;
    Node& node = CreateNode();
    float value = 0;
    std::string eventLog;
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
    const Curve curve({{1, 10}, {2, 20}, {4, 0, 0, {}}});
    const std::pair<float, float> cases[] = {{0, 10}, {1, 10},   {1.5f, 15},
                                             {2, 20}, {3, 7.5f}, {9, 0}};
    for (const auto& [time, value] : cases) EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << time;
    EXPECT_EQ(Curve().Evaluate(1), 0);
}

TEST_F(Tweening, SequenceReadsStartValuesLazily) {
    const TweenHandle handle =
        Play(Move(10, 0.2f).Then([&] { value = 100; }),
             Move(0, 0.2f).Ease(Ease::Linear).OnStart([&] { eventLog += "start "; }).Then([&] {
                 eventLog += "end";
             }));
    app.AdvanceFrame(0.1);
    EXPECT_FLOAT_EQ(value, 7.5f);
    app.AdvanceFrame(0.15);
    EXPECT_FLOAT_EQ(value, 75);
    EXPECT_NEAR(handle.Elapsed(), 0.05, 1e-6);
    app.AdvanceFrame(0.2);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(eventLog, "start end");
    EXPECT_FALSE(handle.IsRunning());
}

TEST_F(Tweening, ZeroLengthTweenEndsInNextFrame) {
    Play(Move(1, 0).Then([&] {
        eventLog += "a";
        Play(Move(2, 0).Then([&] { eventLog += "b"; }));
        EXPECT_EQ(eventLog, "a");
    }));
    EXPECT_EQ(value, 0);
    app.AdvanceFrame();
    EXPECT_EQ(eventLog, "a");
    app.AdvanceFrame();
    EXPECT_EQ(eventLog, "ab");
}

TEST_F(Tweening, DestroyedTargetEndsTweenWithoutCallback) {
    Node& other = CreateNode("other");
    const auto setValue = [&](float newValue) { value = newValue; };
    Play(Change(
             other, [] { return 0.0f; }, setValue, 1.0f, 1)
             .Then([&] { eventLog += "never"; }),
         Move(5, 0).Then([&] { eventLog += "after"; }));
    node.SetActive(false);
    app.AdvanceFrame(0.5);
    EXPECT_FLOAT_EQ(value, 0.75f);
    other.Destroy();
    app.RunFor(0.1);
    EXPECT_EQ(eventLog, "after");
}

TEST_F(Tweening, StoppedTweenKeepsCurrentValue) {
    Play(Move(1, 1).Then([&] { eventLog += "never"; }));
    app.AdvanceFrame(0.5);
    StopTweens(node);
    app.AdvanceFrame(1);
    EXPECT_FLOAT_EQ(value, 0.75f);
    int cycleCount = 0;
    TweenHandle endless = PlayForever({Move(0, 0.1f), Move(1, 0.1f).Then([&] {
                                           if (++cycleCount == 3) endless.Stop();
                                       })});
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
    float realTimeValue = 0;
    Play(Move(1, 0.1f));
    Play(Change(
             node, [&] { return realTimeValue; }, [&](float newValue) { realTimeValue = newValue; },
             1.0f, 0.1f)
             .InRealTime());
    app.RunFor(0.2);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(realTimeValue, 1);
}

TEST_F(Tweening, ShakeStaysInRangeAndReturns) {
    node.transform.SetPosition({5, 6, 7});
    Play(ShakePosition(node, 2, 1, ShakeFade::None));
    float maxDistance = 0;
    for (int i = 0; i < 65; ++i) {
        app.AdvanceFrame();
        const float distance = glm::distance(node.transform.Position(), Vector3(5, 6, 7));
        EXPECT_LE(distance, 2.001f);
        maxDistance = std::max(maxDistance, distance);
    }
    EXPECT_GT(maxDistance, 1.5f);
    EXPECT_EQ(node.transform.Position(), Vector3(5, 6, 7));
}

}  // namespace
}  // namespace ruvo::host
