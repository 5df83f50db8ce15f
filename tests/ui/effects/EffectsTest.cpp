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

struct Effects : Game {
    Effects() { Write("Pieces/Look.json", *host::ReadFile("assets/builtin/Pieces/Look.json")); }

    /// Returns the x positions of the active children, from left to right.
    static std::vector<int> GetChildPositions(const Node& parent) {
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
};

/// A fixture with an image that fades from black to white in 4 seconds, the square of `duration`.
struct Flashes : Effects {
    float GetRed() const { return node.Get<host::Image>()->GetColor().r; }

    const Node& node = Load(R"({
        "Image": {}, "AutoFlash": { "startColor": "#000000", "endColor": "#ffffff", "duration": 2 }
    })");
    AutoFlash& flash = *node.Get<AutoFlash>();
    static constexpr double tolerance = 0.02;
};

TEST_F(Flashes, FadeBetweenTwoColours) {
    app.AdvanceFrame(0);
    EXPECT_EQ(GetRed(), 0);
    app.RunFor(2);
    EXPECT_NEAR(GetRed(), 0.5, tolerance);
    app.RunFor(2);
    EXPECT_NEAR(GetRed(), 1, tolerance);
}

TEST_F(Flashes, CanBeRestarted) {
    constexpr double whileFadingBack = 5;
    app.RunFor(whileFadingBack);
    flash.Reset();
    EXPECT_EQ(GetRed(), 0);
    app.RunFor(1);
    EXPECT_NEAR(GetRed(), 0.25, tolerance);
}

TEST_F(Flashes, KeepTheirColourWithoutDuration) {
    app.RunFor(1);
    flash.duration = 0;
    app.RunFor(1);
    EXPECT_NEAR(GetRed(), 0.25, tolerance);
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

TEST_F(Effects, PanelsSlideTogether) {
    const Node& node = Load(R"({
        "/Left": { "x": 0 }, "/Right": { "x": 10 },
        "UIMoveInOut": { "moveTime": 0.5, "moveList": [
            { "rectObj": "Left", "EndPos": [-100, 0] },
            { "rectObj": "Right", "StartPos": [10, 0], "EndPos": [110, 0] }
        ] }
    })");
    auto& panels = *node.Get<UIMoveInOut>();
    std::vector<std::string> events;
    const auto moveSubscription = panels.OnMovingCallback.Subscribe([&](float progress) {
        if (progress == 0) events.push_back("at start");
        if (progress == 1) events.push_back("at end");
    });
    const auto endSubscription =
        panels.OnMoveEndCallback.Subscribe([&] { events.push_back("done"); });

    const auto slide = [&](bool forward) {
        panels.Play(forward);
        app.RunFor(0.6);
        return GetChildPositions(node);
    };
    constexpr bool toEnd = true;
    constexpr bool toStart = false;
    EXPECT_THAT(slide(toEnd), ElementsAre(-100, 110));
    EXPECT_THAT(slide(toStart), ElementsAre(0, 10));
    EXPECT_THAT(events, ElementsAre("at end", "done", "at start", "done"));
}

/// A fixture with a sign. While the scaler's value grows from 0 to 2, the sign's height grows from
/// 1 to 3, and it turns by 90°.
struct CurveScalers : Effects {
    const Node& node = Load(R"({
        "/Sign": { "scale": [1, 5, 1] },
        "CurveScaler": { "value": 1, "scaleElements": [
            { "target": "Sign", "scale": { "y": [[[0, 1], [2, 3]]] } },
            { "target": "Sign", "rotation": { "z": [[[0, 0], [2, 90]]] } }
        ] }
    })");
    host::Transform& sign = node.Find("Sign")->transform;
    CurveScaler& scaler = *node.Get<CurveScaler>();
};

TEST_F(CurveScalers, AnimateSeveralPropertiesWithOneValue) {
    EXPECT_EQ(sign.Scale(), Vector3(1, 2, 1));
    scaler.UpdateValues(2);
    EXPECT_EQ(sign.Scale(), Vector3(1, 3, 1));
    EXPECT_NEAR(sign.EulerAngles().z, 90, 1e-3);
}

TEST_F(CurveScalers, KeepChangesByOtherCodeUntilEnabledAgain) {
    scaler.UpdateValues(2);
    sign.SetScale({4, 4, 4});
    scaler.UpdateValues(2);
    EXPECT_EQ(sign.Scale(), Vector3(4));
    scaler.SetEnabled(false);
    scaler.SetEnabled(true);
    EXPECT_EQ(sign.Scale(), Vector3(4, 3, 4));
}

/// A fixture with a ticker that shows 100 units of its contents. The cells are 50 units wide and 10
/// units apart, and move to the left by 50 units per second.
struct Ticker : Effects {
    void Start() {
        ticker.Play();
        app.AdvanceFrame(0);
    }
    Node& node = Load(R"({
        "size": [100, 40], "UIAutoMoveLoop": { "speed": [-50, 0], "space": [10, 0] },
        "/*": { "repeat": 4, "size": [50, 40] }
    })");
    UIAutoMoveLoop& ticker = *node.Get<UIAutoMoveLoop>();
};

TEST_F(Ticker, LoopsEndlessly) {
    Start();
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10, 70, 130, 190));
    app.AdvanceFrame(0.2);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(0, 60)) << "the others aren't needed yet";
    app.AdvanceFrame(0.4);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-20, 40, 100));
    app.AdvanceFrame(0.6);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10, 70));
}

TEST_F(Ticker, MovesWhileGameIsPaused) {
    Start();
    app.AdvanceFrame(0.2);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(0, 60));
    Service<host::Clock>().SetTimeScale(0);
    app.AdvanceFrame(0.4);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(-20, 40, 100));
}

TEST_F(Ticker, RestartsIfAllCellsHaveLeftAtOnce) {
    Start();
    app.AdvanceFrame(10);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10));
    app.AdvanceFrame(0);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10, 70));
}

TEST_F(Ticker, StopsImmediately) {
    Start();
    ticker.Stop();
    app.AdvanceFrame(1);
    EXPECT_THAT(GetChildPositions(node), ElementsAre(10, 70, 130, 190));
}

TEST_F(Ticker, CanBeStoppedBeforeItHasStarted) {
    const std::vector<int> initialPositions = GetChildPositions(node);
    ticker.Play();
    ticker.Stop();
    app.AdvanceFrame(1);
    app.AdvanceFrame(1);
    EXPECT_EQ(GetChildPositions(node), initialPositions);
}

struct TapEffects : Effects {
    static void TapAt(float x) { host::Finger().Tap({x, 627}); }
    void FinishEffects() { app.RunFor(1.5); }

    static constexpr float screenCenter = 352;
    Node& root = Load(R"({ "margin": 0, "TapParticleMgr": { "canvas": "." } })");
};

TEST_F(TapEffects, AppearAtEveryTap) {
    TapAt(screenCenter);
    TapAt(screenCenter + 10);
    EXPECT_THAT(GetChildPositions(root), ElementsAre(0, 10));
    FinishEffects();
    EXPECT_THAT(GetChildPositions(root), IsEmpty());
}

TEST_F(TapEffects, AreReused) {
    TapAt(screenCenter);
    FinishEffects();
    TapAt(screenCenter + 50);
    EXPECT_THAT(GetChildPositions(root), ElementsAre(50));
    EXPECT_EQ(root.ChildCount(), 1);
}

TEST_F(TapEffects, CanBeSwitchedOff) {
    TapAt(screenCenter);
    TapParticleMgr::Instance()->SetActive(false);
    TapAt(screenCenter + 50);
    EXPECT_THAT(GetChildPositions(root), ElementsAre(0)) << "only the first tap has an effect";
}

TEST_F(TapEffects, DestroyThemselvesUnlessManagerCreatedThem) {
    const host::Ref<Node> effect =
        &host::CreateFromTemplate("Prefab/effect/StaticEffect/TapParticleUI", &canvas);
    FinishEffects();
    EXPECT_FALSE(effect);
}

TEST_F(TapEffects, DestroyedManagerIsNoLongerAvailable) {
    root.DestroyImmediate();
    EXPECT_EQ(TapParticleMgr::Instance(), nullptr);
}

/// Records animation events.
struct AnimationListener : host::Component, IAnimateEventCallback {
    void OnStartCallback(Node& node) override { events.push_back("start " + node.Name()); }
    void OnTriggerCallback(Node&, const std::string& value) override { events.push_back(value); }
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

    AnimateEventManager& manager = Service<AnimateEventManager>();
    Node& egg = host::CreateNode<AnimateEventCallback>("Egg");
    AnimationListener& listener = host::CreateNode("Listener").Add<AnimationListener>();
};

TEST_F(AnimationEvents, ReachEachListenerOnce) {
    manager.RegisterEventCallback(listener);
    for (const char* value : {"start", "trigger:crack:loud", "complete"}) Send(value);
    EXPECT_THAT(listener.events, ElementsAre("start Egg", "crack", "complete"));
}

TEST_F(AnimationEvents, InvalidOnesAreIgnored) {
    for (const char* value : {"trigger", "Start", ""}) Send(value);
    EXPECT_THAT(listener.events, IsEmpty());
}

TEST_F(AnimationEvents, ReachListenerThatIsRegisteredMeanwhile) {
    auto& newListener = host::CreateNode("New listener").Add<AnimationListener>();
    listener.onComplete = [&] { manager.RegisterEventCallback(newListener); };
    Send("complete");
    EXPECT_THAT(newListener.events, ElementsAre("complete"));
}

TEST_F(AnimationEvents, DestroyedListenerDoesNotBlockOthers) {
    auto& lastListener = host::CreateNode("Last listener").Add<AnimationListener>();
    manager.RegisterEventCallback(lastListener);
    listener.GetNode().DestroyImmediate();
    Send("complete");
    EXPECT_THAT(lastListener.events, ElementsAre("complete"));
}

TEST_F(AnimationEvents, DoNotReachFormerListeners) {
    manager.UnRegisterEventCallback(listener);
    Send("start");
    EXPECT_THAT(listener.events, IsEmpty());
}

}  // namespace
}  // namespace ruvo
