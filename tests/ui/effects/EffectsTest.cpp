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

struct Effects : Game {
    Effects() { Write("Pieces/Look.json", *host::ReadFile("assets/builtin/Pieces/Look.json")); }

    /// Returns the x positions of the active children, from left to right.
    static std::string GetChildPositions(const Node& parent) {
        std::vector<int> positions;
        for (int i = 0; i < parent.ChildCount(); ++i) {
            const Node& child = parent.Child(i);
            if (!child.IsActive()) continue;
            positions.push_back(
                static_cast<int>(std::lround(RectTransform::Of(&child)->AnchoredPosition().x)));
        }
        std::ranges::sort(positions);
        std::string text;
        for (const int position : positions) text += std::to_string(position) + " ";
        return text;
    }
};

TEST_F(Effects, AutomaticEffectsRunContinuously) {
    RegisterWaitingComponents();
    Node& node = Load(R"({
        "Image": {}, "AutoRotate": { "speed": [0, 0, 90] },
        "AutoScale": { "Duration": 2, "MaxScale": [3, 3, 1] },
        "AutoFlash": { "startColor": "#000000", "endColor": "#ffffff", "duration": 2 }
    })");
    const auto red = [&] { return node.Get<host::Image>()->GetColor().r; };
    app.AdvanceFrame(0);
    EXPECT_EQ(red(), 0);
    app.RunFor(2);
    EXPECT_NEAR(red(), 0.5, 0.02);
    EXPECT_EQ(node.transform.EulerAngles().z, 0);
    EXPECT_NEAR(node.transform.Scale().x, 3, 0.05);

    node.Get<AutoRotate>()->play = true;
    app.RunFor(2);
    EXPECT_NEAR(red(), 1, 0.02);
    EXPECT_NEAR(node.transform.EulerAngles().z, 180, 0.1);
    EXPECT_NEAR(node.transform.Scale().x, 1, 0.05);
    node.Get<AutoFlash>()->Reset();
    EXPECT_EQ(red(), 0);
    app.RunFor(1);
    EXPECT_NEAR(red(), 0.25, 0.02);

    node.Get<AutoFlash>()->duration = node.Get<AutoScale>()->Duration = 0;
    app.RunFor(1);
    EXPECT_NEAR(red(), 0.25, 0.02);
}

TEST_F(Effects, PanelsSlideTogether) {
    Node& node = Load(R"({
        "/Left": { "x": 0 }, "/Right": { "x": 10 },
        "UIMoveInOut": { "moveTime": 0.5, "moveList": [
            { "rectObj": "Left", "EndPos": [-100, 0] },
            { "rectObj": "Right", "StartPos": [10, 0], "EndPos": [110, 0] }
        ] }
    })");
    auto& panels = *node.Get<UIMoveInOut>();
    std::string moveEvents;
    const auto moving = panels.OnMovingCallback.Subscribe([&](float progress) {
        if (progress == 0 || progress == 1) moveEvents += progress == 0 ? "start " : "end ";
    });
    const auto endSubscription = panels.OnMoveEndCallback.Subscribe([&] { moveEvents += "done "; });
    panels.Play(true);
    app.RunFor(0.6);
    EXPECT_EQ(GetChildPositions(node), "-100 110 ");
    panels.Play(false);
    app.RunFor(0.6);
    EXPECT_EQ(GetChildPositions(node), "0 10 ");
    EXPECT_EQ(moveEvents, "end done start done ");
}

TEST_F(Effects, OneValueAnimatesSeveralProperties) {
    Node& node = Load(R"({
        "/Sign": { "scale": [1, 5, 1] },
        "CurveScaler": { "value": 1, "scaleElements": [
            { "target": "Sign", "scale": { "y": [[[0, 1], [2, 3]]] } },
            { "target": "Sign", "rotation": { "z": [[[0, 0], [2, 90]]] } }
        ] }
    })");
    const auto& sign = node.Find("Sign")->transform;
    auto& scaler = *node.Get<CurveScaler>();
    EXPECT_EQ(sign.Scale(), Vector3(1, 2, 1));
    scaler.UpdateValues(2);
    EXPECT_EQ(sign.Scale(), Vector3(1, 3, 1));
    EXPECT_NEAR(sign.EulerAngles().z, 90, 1e-3);

    node.Find("Sign")->transform.SetScale({4, 4, 4});
    scaler.UpdateValues(2);
    EXPECT_EQ(sign.Scale(), Vector3(4));
    scaler.SetEnabled(false);
    scaler.SetEnabled(true);
    EXPECT_EQ(sign.Scale(), Vector3(4, 3, 4));
}

TEST_F(Effects, TickerLoopsEndlessly) {
    Node& node = Load(R"({
        "size": [100, 40], "UIAutoMoveLoop": { "speed": [-50, 0], "space": [10, 0] },
        "/*": { "repeat": 4, "size": [50, 40] }
    })");
    auto& ticker = *node.Get<UIAutoMoveLoop>();
    ticker.Play();
    app.AdvanceFrame(0);
    EXPECT_EQ(GetChildPositions(node), "10 70 130 190 ");
    app.AdvanceFrame(0.2);
    EXPECT_EQ(GetChildPositions(node), "0 60 ");
    app.AdvanceFrame(0.4);
    EXPECT_EQ(GetChildPositions(node), "-20 40 100 ");
    Service<host::Clock>().SetTimeScale(0);
    app.AdvanceFrame(0.6);
    EXPECT_EQ(GetChildPositions(node), "10 70 ");

    // The ticker restarts if all rectangles have left the view at once.
    app.AdvanceFrame(10);
    EXPECT_EQ(GetChildPositions(node), "10 ");
    app.AdvanceFrame(0);
    EXPECT_EQ(GetChildPositions(node), "10 70 ");
    ticker.Stop();
    app.AdvanceFrame(1);
    EXPECT_EQ(GetChildPositions(node), "10 70 ");
    ticker.Play();
    ticker.Stop();
    app.AdvanceFrame(1);
    app.AdvanceFrame(1);
    EXPECT_EQ(GetChildPositions(node), "10 70 ");
}

TEST_F(Effects, EveryTapShowsAnEffect) {
    Node& root = Load(R"({ "margin": 0, "TapParticleMgr": { "canvas": "." } })");
    auto& manager = *TapParticleMgr::Instance();
    const auto tap = [&](Vector2 point) { host::Finger().Tap(point); };
    tap({352, 627});
    tap({362, 627});
    EXPECT_EQ(GetChildPositions(root), "0 10 ");
    app.RunFor(1.5);
    EXPECT_EQ(GetChildPositions(root), "");
    tap({400, 700});
    EXPECT_EQ(GetChildPositions(root), "48 ");
    EXPECT_EQ(root.ChildCount(), 2);
    manager.SetActive(false);
    tap({10, 10});
    EXPECT_EQ(GetChildPositions(root), "48 ");

    const host::Ref<Node> effect =
        &host::CreateFromTemplate("Prefab/effect/StaticEffect/TapParticleUI", &canvas);
    app.RunFor(1.5);
    EXPECT_FALSE(effect);
    root.DestroyImmediate();
    EXPECT_EQ(TapParticleMgr::Instance(), nullptr);
}

struct SceneListener : host::Component, IAnimateEventCallback {
    void OnStartCallback(Node& node) override { events += "start " + node.Name() + " "; }
    void OnTriggerCallback(Node&, const std::string& value) override { events += value + " "; }
    void OnCompleteCallback(Node&) override {
        events += "complete ";
        if (next) Service<AnimateEventManager>().RegisterEventCallback(*next);
    }
    std::string events;
    SceneListener* next = nullptr;
};

TEST_F(Effects, AnimationEventsReachAllListeners) {
    auto& manager = Service<AnimateEventManager>();
    auto& first = host::CreateNode("First").Add<SceneListener>();
    auto& second = host::CreateNode("Second").Add<SceneListener>();
    auto& destroyedListener = host::CreateNode("Gone").Add<SceneListener>();
    for (auto* listener : {&destroyedListener, &first, &first})
        manager.RegisterEventCallback(*listener);
    destroyedListener.GetNode().DestroyImmediate();
    first.next = &second;
    Node& egg = host::CreateNode<AnimateEventCallback>("Egg");
    for (const char* value : {"start", "trigger:crack:loud", "trigger", "Start", "", "complete"}) {
        egg.Send("SetValue", std::string(value));
    }
    EXPECT_EQ(first.events, "start Egg crack complete ");
    EXPECT_EQ(second.events, "complete ");
    manager.UnRegisterEventCallback(first);
    egg.Send("SetValue", std::string("start"));
    EXPECT_EQ(first.events, "start Egg crack complete ");
}

}  // namespace
}  // namespace ruvo
