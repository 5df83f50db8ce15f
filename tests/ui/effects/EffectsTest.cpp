#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "host/ui/Image.h"
#include "host/ui/Tweens.h"
#include "tests/ui/Game.h"
#include "ui/effects/AnimateEventManager.h"
#include "ui/effects/AutoEffects.h"
#include "ui/effects/CurveScaler.h"
#include "ui/effects/TapParticleMgr.h"
#include "ui/effects/UIAutoMoveLoop.h"
#include "ui/effects/UIMoveInOut.h"
#include "ui/effects/waiting/AutoEffects.h"

namespace ruvo {
namespace {

using host::Node;
using host::RectTransform;
using testing::ElementsAre;
using testing::IsEmpty;

/// Returns the x positions of the active children, from left to right.
std::vector<int> GetChildPositions(const Node& parent) {
    std::vector<int> positions;
    for (int i = 0; i < parent.ChildCount(); ++i) {
        const Node& child = parent.Child(i);
        if (!child.IsActive()) continue;
        positions.push_back(
            static_cast<int>(std::lround(RectTransform::Of(&child)->AnchoredPosition().x)));
    }
    std::ranges::sort(positions);
    return positions;
}

struct Effects : host::TemplateFiles {
    Effects() { RegisterComponents(); }

    /// Arguments for `UIMoveInOut::Play`.
    static constexpr bool toEnd = true, toStart = false;
};

/// A fixture with an image that fades from black to white and back.
struct Flashes : Effects {
    float GetBrightness() const { return node.Get<host::Image>()->GetColor().r; }

    const Node& node = Load(R"({
        "Image": {}, "AutoFlash": { "startColor": "#000000", "endColor": "#ffffff", "duration": 2 }
    })");
    AutoFlash& flash = *node.Get<AutoFlash>();
    /// The square of `duration`.
    static constexpr double fadeTime = 4;
    static constexpr double tolerance = 0.02;
};

TEST_F(Flashes, FadeFromBlackToWhiteAndBack) {
    app.RunFor(0);
    EXPECT_EQ(GetBrightness(), 0);
    app.RunFor(fadeTime / 4);
    EXPECT_NEAR(GetBrightness(), 0.25, tolerance);
    app.RunFor(fadeTime * 3 / 4);
    EXPECT_NEAR(GetBrightness(), 1, tolerance);
    app.RunFor(fadeTime / 4);
    EXPECT_NEAR(GetBrightness(), 0.75, tolerance);
}

TEST_F(Flashes, ResetRestartsFromBlack) {
    constexpr double whileFadingBack = fadeTime * 5 / 4;
    app.RunFor(whileFadingBack);
    flash.Reset();
    EXPECT_EQ(GetBrightness(), 0);
    app.RunFor(fadeTime / 4);
    EXPECT_NEAR(GetBrightness(), 0.25, tolerance);
}

TEST_F(Flashes, StopWhenDurationIsSetToZero) {
    app.RunFor(fadeTime / 4);
    flash.duration = 0;
    app.RunFor(fadeTime / 4);
    EXPECT_NEAR(GetBrightness(), 0.25, tolerance);
}

TEST_F(Effects, AutoScaleGrowsAndShrinks) {
    RegisterWaitingComponents();
    const Node& node = Load(R"({ "AutoScale": { "Duration": 2, "MaxScale": [3, 3, 1] } })");
    app.RunFor(2);
    EXPECT_NEAR(node.transform.Scale().x, 3, 0.05);
    app.RunFor(2);
    EXPECT_NEAR(node.transform.Scale().x, 1, 0.05);
}

TEST_F(Effects, AutoRotateTurnsOnlyWhilePlaying) {
    const Node& node = Load(R"({ "AutoRotate": { "speed": [0, 0, 90] } })");
    app.RunFor(2);
    EXPECT_EQ(node.transform.EulerAngles().z, 0);
    node.Get<AutoRotate>()->play = true;
    app.RunFor(2);
    EXPECT_NEAR(node.transform.EulerAngles().z, 180, 0.1);
}

TEST_F(Effects, PanelsSlideToTheirEndPositionsAndBack) {
    const Node& node = Load(R"({
        "/Left": { "x": -10 }, "/Right": { "x": 20 },
        "UIMoveInOut": { "moveTime": 0.5, "moveList": [
            { "rectObj": "Left", "StartPos": [-10, 0], "EndPos": [-100, 0] },
            { "rectObj": "Right", "StartPos": [20, 0], "EndPos": [200, 0] }
        ] }
    })");
    auto& panels = *node.Get<UIMoveInOut>();
    panels.Play(toEnd);
    app.RunFor(0.5);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-100, 200));
    panels.Play(toStart);
    app.RunFor(0.5);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-10, 20));
}

TEST_F(Effects, SlidingPanelsReportTheirArrivalLast) {
    auto& panels = *Load(R"({ "UIMoveInOut": { "moveTime": 0.5 } })").Get<UIMoveInOut>();
    std::vector<std::string> events;
    const auto moveSubscription = panels.OnMovingCallback.Subscribe(
        [&](float progress) { events.push_back(Format("at {0:0}%", 100 * progress)); });
    const auto endSubscription =
        panels.OnMoveEndCallback.Subscribe([&] { events.push_back("arrived"); });
    panels.Play(toEnd);
    app.AdvanceFrame(0.5);
    panels.Play(toStart);
    app.AdvanceFrame(0.5);
    EXPECT_THAT(events, ElementsAre("at 100%", "arrived", "at 0%", "arrived"));
}

TEST_F(Effects, CurveScalerAnimatesSeveralPropertiesWithOneValue) {
    // While the value grows from 0 to 2, the sign's height grows from 1 to 3, and it turns by 90°.
    const Node& sign = Load(R"({
        "CurveScaler": { "value": 1, "scaleElements": [
            { "target": ".", "scale": { "y": [[[0, 1], [2, 3]]] } },
            { "target": ".", "rotation": { "z": [[[0, 0], [2, 90]]] } }
        ] }
    })");
    EXPECT_EQ(sign.transform.Scale(), Vector3(1, 2, 1));
    EXPECT_NEAR(sign.transform.EulerAngles().z, 45, 1e-3);

    sign.Get<CurveScaler>()->UpdateValues(2);
    EXPECT_EQ(sign.transform.Scale(), Vector3(1, 3, 1));
    EXPECT_NEAR(sign.transform.EulerAngles().z, 90, 1e-3);
}

/// A fixture with a sign that was three times as high because of its `CurveScaler`, until other
/// code changed its scale to 4.
struct RescaledSign : Effects {
    RescaledSign() {
        EXPECT_EQ(sign.transform.Scale(), Vector3(1, 3, 1));
        sign.transform.SetScale(Vector3(4));
    }

    static constexpr float value = 2;
    Node& sign = Load(R"({ "CurveScaler": { "value": 2, "scaleElements": [
        { "target": ".", "scale": { "y": [[[0, 1], [2, 3]]] } }
    ] } })");
    CurveScaler& scaler = *sign.Get<CurveScaler>();
};

TEST_F(RescaledSign, KeepsItsScaleIfValueIsUnchanged) {
    scaler.UpdateValues(value);
    EXPECT_EQ(sign.transform.Scale(), Vector3(4));
}

TEST_F(RescaledSign, IsScaledAgainWhenScalerIsReenabled) {
    scaler.SetEnabled(false);
    scaler.SetEnabled(true);
    EXPECT_EQ(sign.transform.Scale(), Vector3(4, 3, 4));
}

/// A fixture with a ticker that is 150 units wide and moves to the left. Each cell takes 100 units,
/// including a gap of 10 units on its left.
struct Ticker : Effects {
    /// Starts the ticker, and scrolls the first cell to its left edge.
    void Start() {
        ticker.Play();
        Scroll(0);
        Scroll(10);
    }
    /// Runs a single frame in which the cells move by the given distance.
    void Scroll(float distance) { app.AdvanceFrame(distance / speed); }

    /// In units per second.
    static constexpr float speed = 100;
    Node& node = Load(R"({
        "size": [150, 40], "UIAutoMoveLoop": { "speed": [-100, 0], "space": [10, 0] },
        "/*": { "repeat": 4, "size": [90, 40] }
    })");
    UIAutoMoveLoop& ticker = *node.Get<UIAutoMoveLoop>();
};

TEST_F(Ticker, LinesUpAllCellsBeforeTheyMove) {
    ticker.Play();
    Scroll(0);
    // Each cell is 90 units wide, with a gap of 10 on its left.
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10, 110, 210, 310));
}

TEST_F(Ticker, ShowsOnlyCellsWithinItsWidth) {
    // The ticker is 150 units wide, and each cell 90, with a gap of 10 on its left.
    Start();
    EXPECT_THAT(GetChildPositions(node), ElementsAre(0, 100));
    Scroll(50);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-50, 50, 150))
        << "the third gap should be visible";
    Scroll(40);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10, 110)) << "the first cell should have left";
}

TEST_F(Ticker, LoopsEndlessly) {
    Start();
    EXPECT_THAT(GetChildPositions(node), ElementsAre(0, 100));

    constexpr float tenAndQuarterCells = 10.25f * 100;
    app.RunFor(tenAndQuarterCells / speed);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-25, 75));
}

TEST_F(Ticker, MovesWhileGameIsPaused) {
    Start();
    EXPECT_THAT(GetChildPositions(node), ElementsAre(0, 100));

    Service<host::Clock>().SetTimeScale(0);
    Scroll(20);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-20, 80));
}

TEST_F(Ticker, RestartsIfAllCellsHaveLeftAtOnce) {
    Start();
    Scroll(1000);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10));
    Scroll(0);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10, 110));
}

TEST_F(Ticker, StopLeavesCellsInPlace) {
    Start();
    Scroll(20);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-20, 80));

    ticker.Stop();
    Scroll(20);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-20, 80));
}

TEST_F(Ticker, CanBeStoppedBeforeItsFirstFrame) {
    const std::vector<int> initialPositions = GetChildPositions(node);
    ticker.Play();
    ticker.Stop();
    // A playing ticker lines up its cells in the first frame, and moves them in the second.
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(GetChildPositions(node), initialPositions);
}

struct TapEffects : Game {
    /// Taps the screen at a horizontal distance from its centre.
    static void Tap(float x) { host::Finger().Tap(screenCenter + Vector2(x, 0)); }
    void FinishEffects() { app.RunFor(1.5); }

    Node& root = Load(R"({ "margin": 0, "TapParticleMgr": { "canvas": "." } })");
};

TEST_F(TapEffects, AppearAtEveryTap) {
    Tap(0);
    Tap(10);
    EXPECT_THAT(GetChildPositions(root), ElementsAre(0, 10));
}

TEST_F(TapEffects, DisappearWhenFinished) {
    Tap(0);
    EXPECT_THAT(GetChildPositions(root), ElementsAre(0));
    FinishEffects();
    EXPECT_THAT(GetChildPositions(root), IsEmpty());
}

TEST_F(TapEffects, AreReused) {
    Tap(0);
    const host::Ref<Node> effect = &root.Child(0);
    FinishEffects();
    Tap(50);
    EXPECT_THAT(GetChildPositions(root), ElementsAre(50));
    EXPECT_EQ(effect.Get(), &root.Child(0)) << "the first effect must be shown again";
}

TEST_F(TapEffects, CanBeSwitchedOff) {
    Tap(0);
    TapParticleMgr::Instance()->SetActive(false);
    Tap(50);
    EXPECT_THAT(GetChildPositions(root), ElementsAre(0)) << "only the first tap has an effect";
}

TEST_F(TapEffects, DestroyThemselvesWithoutManager) {
    const host::Ref<Node> effect =
        &host::CreateFromTemplate("Prefab/effect/StaticEffect/TapParticleUI", &canvas);
    app.AdvanceFrame();
    EXPECT_TRUE(effect);
    FinishEffects();
    EXPECT_FALSE(effect);
}

TEST_F(TapEffects, DestroyedManagerIsNoLongerAvailable) {
    EXPECT_NE(TapParticleMgr::Instance(), nullptr);
    root.DestroyImmediate();
    EXPECT_EQ(TapParticleMgr::Instance(), nullptr);
}

/// Records animation events.
struct AnimationListener : host::Component, IAnimateEventCallback {
    void OnStartCallback(Node& node) override { events.push_back("start " + node.Name()); }
    void OnTriggerCallback(Node&, const std::string& name) override { events.push_back(name); }
    void OnCompleteCallback(Node&) override {
        events.push_back("complete");
        if (onComplete) onComplete();
    }
    std::vector<std::string> events;
    std::function<void()> onComplete;
};

/// A fixture with an egg that sends animation events, and a listener.
struct AnimationEvents : Effects {
    AnimationEvents() { manager.RegisterEventCallback(listener); }
    void Send(std::string value) { egg.Send("SetValue", std::move(value)); }
    static AnimationListener& CreateListener() {
        return host::CreateNode("Listener").Add<AnimationListener>();
    }

    AnimateEventManager& manager = Service<AnimateEventManager>();
    Node& egg = host::CreateNode<AnimateEventCallback>("Egg");
    AnimationListener& listener = CreateListener();
};

TEST_F(AnimationEvents, ReachTheListener) {
    Send("start");
    Send("trigger:crack");
    Send("complete");
    EXPECT_THAT(listener.events, ElementsAre("start Egg", "crack", "complete"));
}

TEST_F(AnimationEvents, TriggerNameEndsAtSecondColon) {
    Send("trigger:crack:loud");
    EXPECT_THAT(listener.events, ElementsAre("crack"));
}

TEST_F(AnimationEvents, TriggerWithoutNameIsIgnored) {
    Send("trigger");
    Send("trigger:crack");
    EXPECT_THAT(listener.events, ElementsAre("crack"));
}

TEST_F(AnimationEvents, UnknownEventsAreIgnored) {
    Send("");
    Send("Complete");
    Send("complete");
    EXPECT_THAT(listener.events, ElementsAre("complete"));
}

TEST_F(AnimationEvents, ReachListenerOnceIfRegisteredTwice) {
    AnimationListener& newListener = CreateListener();
    manager.RegisterEventCallback(newListener);
    manager.RegisterEventCallback(newListener);
    Send("complete");
    EXPECT_THAT(newListener.events, ElementsAre("complete"));
}

TEST_F(AnimationEvents, ReachListenerThatIsRegisteredByAnotherListener) {
    AnimationListener& newListener = CreateListener();
    listener.onComplete = [&] { manager.RegisterEventCallback(newListener); };
    Send("complete");
    EXPECT_THAT(newListener.events, ElementsAre("complete"));
}

TEST_F(AnimationEvents, ReachOthersAfterListenerIsDestroyed) {
    AnimationListener& lastListener = CreateListener();
    manager.RegisterEventCallback(lastListener);
    listener.GetNode().DestroyImmediate();
    Send("complete");
    EXPECT_THAT(lastListener.events, ElementsAre("complete"));
}

TEST_F(AnimationEvents, DoNotReachUnregisteredListener) {
    Send("trigger:crack");
    manager.UnRegisterEventCallback(listener);
    Send("complete");
    EXPECT_THAT(listener.events, ElementsAre("crack"));
}

}  // namespace
}  // namespace ruvo
