#include <gmock/gmock.h>

#include <ranges>

#include "base/Log.h"
#include "host/device/Input.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"
#include "ui/touch/TouchInputReceiver.h"
#include "ui/touch/waiting/MultiTouchHandleBlocker.h"
#include "ui/touch/waiting/RaycastBlocker.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Describes the state of a touch: "start", "down", "end" or "up", followed by its flags. For
/// example, "down still" is a resting finger, and "end over UI" a touch that was moved to a panel.
std::string Describe(TouchState state) {
    using enum TouchState;
    static const std::map<TouchState, std::string> names = {
        {StartTouch, "start"}, {Touching, "down"}, {EndTouch, "end"}, {NotTouching, "up"}};
    std::string description = names.at(NormalState(state));
    if ((state & Stationary) != Nope) description += " still";
    if ((state & Modified) != Nope) description += " over UI";
    return description;
}

/// Records the touches that it receives, such as "0 start" for the finger with the ID 0.
struct TouchRecorder : host::Object, ITouchHandler {
    void HandleTouch(Vector2, int32_t touchId, TouchState state) override {
        events.push_back(std::to_string(touchId) + " " + Describe(state));
        if (onTouch) onTouch();
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    std::vector<std::string> events;
    std::function<void()> onTouch;
};

struct Touches : host::UiTest {
    /// Simulates a touch event and runs one frame. The first finger has the touch ID 0.
    void Press(Vector2 point, int finger = first) { Play(&host::Input::Press, point, finger); }
    void Move(Vector2 point, int finger = first) { Play(&host::Input::Move, point, finger); }
    void Release(Vector2 point, int finger = first) { Play(&host::Input::Release, point, finger); }

    static constexpr int first = 1, second = 2;
    TouchRecorder recorder;

private:
    void Play(void (host::Input::*inputMethod)(Vector2, int64_t), Vector2 point, int finger) {
        (Service<host::Input>().*inputMethod)(point, finger);
        app.AdvanceFrame();
    }
};

TEST_F(Touches, EachTouchIsReportedOncePerFrame) {
    TouchInputReceiver::Register(recorder);
    Press({10, 10}, first);
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 start"));
    Press({20, 20}, second);
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 down still", "1 start"));
    Move({11, 10}, first);
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 down", "1 down still"));
    Release({11, 10}, first);
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 end", "1 down still"));
    Service<host::Input>().Cancel(second);
    app.AdvanceFrame();
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("1 end"));
}

TEST_F(Touches, HandlerIsOnlyRegisteredOnce) {
    TouchInputReceiver::Register(recorder);
    TouchInputReceiver::Register(recorder);
    Press({10, 10});
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 start"));
}

TEST_F(Touches, MouseActsAsFingerWithoutTouchscreen) {
    TouchInputReceiver::Register(recorder);
    Service<host::Input>().SetTouchEnabled(false);
    Press({10, 10}, host::Input::mouseSource);
    app.AdvanceFrame();
    Release({10, 10}, host::Input::mouseSource);
    app.AdvanceFrame();
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("-1 start", "-1 down", "-1 end"));
}

TEST_F(Touches, ReceiverRunsOnlyWhileItHasHandlers) {
    TouchInputReceiver::Unregister(recorder);
    EXPECT_EQ(TouchInputReceiver::TryGetInstance(), nullptr);
    TouchInputReceiver::Register(recorder);
    TouchInputReceiver::Unregister(recorder);
    EXPECT_FALSE(TouchInputReceiver::Instance().IsEnabled());
    TouchInputReceiver::Register(recorder);
    Press({10, 10});
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 start"));
}

TEST_F(Touches, FailingHandlerDoesNotBlockOthers) {
    const Log::Capture log;
    TouchRecorder last;
    auto destroyedHandler = std::make_unique<TouchRecorder>();
    recorder.onTouch = [&] {
        destroyedHandler.reset();
        throw std::runtime_error("a bad day");
    };
    for (TouchRecorder* handler : {&recorder, destroyedHandler.get(), &last})
        TouchInputReceiver::Register(*handler);
    const auto subscription = TouchInputReceiver::OnPreHandleTouch().Subscribe(
        [] { throw std::runtime_error("a bad start"); });

    Press({10, 10});

    EXPECT_THAT(last.TakeEvents(), ElementsAre("0 start"));
    EXPECT_EQ(log.Count("a bad start"), 1);
    EXPECT_EQ(log.Count("a bad day"), 1);
}

/// A fixture with a panel, and a middleware that prevents touches from passing through.
struct InterfaceTouches : Touches {
    InterfaceTouches() {
        MakeNode<host::Image>("Panel", &canvas, {200, 200});
        middleware.Register();
    }
    /// Moves a finger along a path, and returns the touches that pass the middleware.
    std::vector<std::string> Drag(const std::vector<Vector2>& path) {
        Press(path.front());
        for (const Vector2 point : path | std::views::drop(1)) Move(point);
        Release(path.back());
        return recorder.TakeEvents();
    }

    static constexpr Vector2 onPanel{352, 627}, stillOnPanel{353, 628}, besidePanel{10, 10};
    EventSystemMiddleware middleware{&recorder};
};

TEST_F(InterfaceTouches, StartWhenFingerLeavesInterface) {
    EXPECT_THAT(Drag({onPanel, stillOnPanel, besidePanel}),
                ElementsAre("0 up over UI", "0 up over UI", "0 start over UI", "0 end over UI"));
}

TEST_F(InterfaceTouches, EndWhenFingerReachesInterface) {
    EXPECT_THAT(Drag({besidePanel, onPanel, stillOnPanel}),
                ElementsAre("0 start", "0 end over UI", "0 up over UI", "0 up over UI"));
}

TEST_F(InterfaceTouches, DoNotAffectTheNextTouch) {
    Drag({onPanel});
    EXPECT_THAT(Drag({besidePanel}), ElementsAre("0 start", "0 end"));
}

TEST_F(InterfaceTouches, CanBeHiddenOrPassedThrough) {
    middleware.SetNonTouchEventsBlocked(true);
    EXPECT_THAT(Drag({onPanel}), IsEmpty());
    middleware.SetBlockingCheckEnabled(false);
    EXPECT_THAT(Drag({onPanel}), ElementsAre("0 start", "0 end"));
}

TEST_F(Touches, SecondFingerWaitsForTheFirst) {
    SingleTouchMiddleware middleware{&recorder};
    middleware.Register();
    Press({10, 10}, first);
    Press({20, 20}, second);
    Release({10, 10}, first);
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 start", "0 down still", "0 end"));
    app.AdvanceFrame();
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("1 start still"));
}

TEST_F(Touches, NumberOfHandledTouchesIsLimitedPerFrame) {
    TouchInputReceiver::Register(recorder);
    constexpr int32_t maxTouches = 1;
    MultiTouchHandleBlocker blocker(maxTouches);
    EXPECT_TRUE(blocker.ReportHandled());
    EXPECT_FALSE(blocker.ReportHandled());
    app.AdvanceFrame();
    EXPECT_TRUE(blocker.ReportHandled());
}

TEST_F(Touches, MiddlewareIsRegisteredWithItsChain) {
    TouchFixMiddleware back{&recorder};
    TouchFixMiddleware front{&back};
    back.Register();
    EXPECT_TRUE(front.Registered());
    EXPECT_EQ(&back.Root(), &front);
    Press({10, 10});
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 start"));
}

TEST_F(Touches, MiddlewareOutlivesTheFrontOfItsChain) {
    TouchFixMiddleware back{&recorder};
    auto front = std::make_unique<TouchFixMiddleware>(&back);
    back.Register();
    Press({10, 10});
    front.reset();
    EXPECT_FALSE(back.Registered());

    back.Register();
    Move({11, 10});
    EXPECT_THAT(recorder.TakeEvents(), ElementsAre("0 start", "0 down")) << "the touch continues";
}

TEST_F(Touches, ExtendingMiddlewareChainUnregistersIt) {
    TouchFixMiddleware back{&recorder};
    back.Register();
    const TouchFixMiddleware front{&back};
    EXPECT_FALSE(back.Registered());
    Press({10, 10});
    EXPECT_THAT(recorder.TakeEvents(), IsEmpty());
}

TEST_F(Touches, MiddlewareWithoutTargetUnregistersItself) {
    TouchFixMiddleware back{&recorder};
    TouchFixMiddleware front{&back};
    front.Register();
    back.Chain(nullptr);
    Press({10, 10});
    EXPECT_THAT(recorder.TakeEvents(), IsEmpty());
    EXPECT_FALSE(front.Registered());
}

/// A fixture whose camera sends touches to colliders. All colliders are at the same point of the
/// screen, at different distances from the camera.
struct RaycastTouches : Touches {
    RaycastTouches() {
        host::Node& cameraNode = host::CreateNode("Eye");
        cameraNode.tag = "MainCamera";
        auto& cameraComponent = cameraNode.Add<host::Camera>();
        cameraComponent.isOrthographic = true;
        cameraComponent.size = 627;
        cameraNode.transform.SetPosition({352, 627, -10});
        camera = &cameraNode.Add<RaycastColliderCamera>();
    }

    template <class Collider>
    Collider& CreateCollider(std::string name, float depth = 0) {
        host::Node& node = host::CreateNode(std::move(name));
        node.transform.SetPosition({onColliders, depth});
        node.transform.SetScale(Vector3(50));
        return node.Add<Collider>();
    }
    /// Creates a 3D collider that records its touches and drags, and responds with `result`.
    host::BoxCollider& AddBox(const std::string& name, float depth, TouchHandledState result,
                              int priority = 0) {
        return AddTarget(CreateCollider<host::BoxCollider>(name, depth), result, priority);
    }
    /// Creates a 2D collider that does the same.
    void AddBall(const std::string& name, TouchHandledState result) {
        AddTarget(CreateCollider<host::CircleCollider2D>(name), result);
    }
    /// Taps the colliders, and returns the names of those that received the touch.
    std::vector<std::string> Tap() {
        touchedNames.clear();
        Press(onColliders);
        const std::vector<std::string> pressedNames = touchedNames;
        Release(onColliders);
        return pressedNames;
    }

    static constexpr Vector2 onColliders{100, 100}, besideColliders{600, 600};
    RaycastColliderCamera* camera;
    std::vector<std::string> touchedNames, dragEvents;

private:
    template <class Collider>
    Collider& AddTarget(Collider& collider, TouchHandledState result, int priority = 0) {
        const std::string name = collider.GetNode().Name();
        camera->RegisterTarget(
            collider, collider,
            [=, this](const auto&, int32_t, TouchState) {
                touchedNames.push_back(name);
                return result;
            },
            [=, this](Vector2, const Ray&, int32_t, TouchState state) {
                dragEvents.push_back(name + " " + Describe(state));
            },
            priority);
        return collider;
    }
};

using enum TouchHandledState;

TEST_F(RaycastTouches, TouchesPassCollidersUntilHandled) {
    AddBox("far", 400, NonBlocked);
    AddBox("near", 50, NonBlocked);
    AddBox("wall", 200, Handled);
    // 2D colliders receive touches independently of 3D ones.
    AddBall("ball", Blocked);
    EXPECT_THAT(Tap(), ElementsAre("near", "wall", "ball"));
}

TEST_F(RaycastTouches, DragsContinueBesideTheirColliders) {
    AddBox("box", 50, Handled);
    AddBox("behind box", 100, Handled);
    AddBall("ball", Blocked);
    Press(onColliders);
    Move(besideColliders);
    Release(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("box start", "ball start", "box down", "ball down",
                                        "box end", "ball end"));
    EXPECT_EQ(camera->TouchHandled(), NonBlocked) << "the last event didn't hit a collider";
}

TEST_F(RaycastTouches, PriorityTakesPrecedenceOverDistance) {
    AddBox("far", 400, NonBlocked);
    AddBox("near", 50, NonBlocked);
    AddBox("important", 600, NonBlocked, 5);
    EXPECT_THAT(Tap(), ElementsAre("near", "far", "important"));
    camera->SetPriorityEnabled(true);
    EXPECT_THAT(Tap(), ElementsAre("important", "near", "far"));
}

TEST_F(RaycastTouches, DisabledCameraIgnoresTouches) {
    AddBox("box", 50, Handled);
    camera->SetEnabled(false);
    EXPECT_THAT(Tap(), IsEmpty());
    camera->SetEnabled(true);
    EXPECT_THAT(Tap(), ElementsAre("box"));
}

TEST_F(RaycastTouches, ClearedTargetsAreNoLongerTouched) {
    AddBox("box", 50, Handled);
    AddBall("ball", Handled);
    camera->ClearTargets();
    EXPECT_THAT(Tap(), IsEmpty());
}

TEST_F(RaycastTouches, ColliderCanBeUnregisteredOnce) {
    const auto& box = AddBox("box", 50, Handled);
    EXPECT_THAT(camera->GetColliders(), ElementsAre(&box));
    EXPECT_TRUE(camera->UnregisterTarget(box));
    EXPECT_FALSE(camera->UnregisterTarget(box));
    EXPECT_THAT(camera->GetColliders(), IsEmpty());
}

TEST_F(RaycastTouches, DragOutlivesRegistrationButNotCollider) {
    const auto& unregistered = AddBox("unregistered", 50, NonBlocked);
    auto& destroyed = AddBox("destroyed", 100, NonBlocked);
    Press(onColliders);
    camera->UnregisterTarget(unregistered);
    destroyed.GetNode().DestroyImmediate();
    dragEvents.clear();
    Move(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("unregistered down"));
}

TEST_F(RaycastTouches, DragEndsOverInterface) {
    AddBox("door", 50, NonBlocked);
    MakeNode<host::Image>("Panel", &canvas, {200, 200});
    constexpr Vector2 overPanel{352, 627};
    Press(onColliders);
    Move(overPanel);
    Release(overPanel);
    // The next touch of the same finger isn't part of the drag.
    Press(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("door start", "door end over UI"));
}

TEST_F(RaycastTouches, CoveredObjectIsNotTapped) {
    auto& door = CreateCollider<host::BoxCollider>("door", 50);
    int tapCount = 0;
    camera->RegisterTarget(door, door, [&](const auto&, int32_t, TouchState state) {
        if (NormalState(state) == TouchState::EndTouch) ++tapCount;
        return Handled;
    });
    Press(onColliders);
    Release(onColliders);
    EXPECT_EQ(tapCount, 1);

    Press(onColliders);
    MakeNode<host::Image>("popup", &canvas, {704, 1254});
    app.AdvanceFrame();
    Release(onColliders);
    EXPECT_EQ(tapCount, 1) << "the popup appeared during the second tap";
}

TEST_F(RaycastTouches, MissedReleaseEndsTheDrag) {
    AddBox("door", 50, NonBlocked);
    Press(onColliders);
    camera->SetEnabled(false);
    Release(onColliders);
    camera->SetEnabled(true);
    dragEvents.clear();
    Press(besideColliders);
    EXPECT_THAT(dragEvents, IsEmpty());
}

TEST_F(RaycastTouches, BlockerStopsTouchesBehindIt) {
    AddBox("door", 100, Handled);
    auto& blocker =
        CreateCollider<host::BoxCollider>("curtain", 50).GetNode().Add<RaycastBlocker>();
    app.AdvanceFrame();
    EXPECT_THAT(Tap(), IsEmpty());
    blocker.SetEnabled(false);
    EXPECT_THAT(Tap(), ElementsAre("door"));
    blocker.SetEnabled(true);
    blocker.DestroyImmediate();
    EXPECT_THAT(Tap(), ElementsAre("door"));
}

}  // namespace
}  // namespace ruvo
