#include <gmock/gmock.h>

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
using enum TouchHandledState;

std::string Describe(TouchState state) {
    const bool isResting = (state & TouchState::Stationary) != TouchState::Nope;
    const std::map<TouchState, std::string> names = {
        {TouchState::StartTouch, "start"},
        {TouchState::Touching, isResting ? "resting" : "moving"},
        {TouchState::EndTouch, "end"},
        {TouchState::NotTouching, "no touch"},
    };
    return names.at(NormalState(state));
}

struct TouchRecorder : host::Object, ITouchHandler {
    void HandleTouch(Vector2, int32_t touchId, TouchState state) override {
        events[touchId].push_back(Describe(state));
        overUiFlags.push_back((state & TouchState::Modified) != TouchState::Nope);
        if (onTouch) onTouch();
    }
    /// The touch events of each finger.
    std::map<int64_t, std::vector<std::string>> events;
    /// For each event, whether the finger had been over the interface.
    std::vector<bool> overUiFlags;
    std::function<void()> onTouch;
};

struct Touches : host::UiTest {
    // Each of these functions simulates an input event and runs one frame.
    void Press(Vector2 point, int64_t finger = firstFinger) {
        Service<host::Input>().Press(point, finger);
        app.AdvanceFrame();
    }
    void Move(Vector2 point, int64_t finger = firstFinger) {
        Service<host::Input>().Move(point, finger);
        app.AdvanceFrame();
    }
    void Release(Vector2 point, int64_t finger = firstFinger) {
        Service<host::Input>().Release(point, finger);
        app.AdvanceFrame();
    }

    static constexpr int64_t firstFinger = 0, secondFinger = 1, mouse = host::Input::mouseSource;
    static constexpr Vector2 here{10, 10}, there{20, 20};
    TouchRecorder recorder;
};

TEST_F(Touches, EveryFingerIsReportedOncePerFrame) {
    TouchInputReceiver::Register(recorder);
    // Each action takes one frame.
    Press(here, firstFinger);
    Press(here, secondFinger);
    Move(there, firstFinger);
    Release(there, firstFinger);
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start", "resting", "moving", "end"));
    EXPECT_THAT(recorder.events[secondFinger], ElementsAre("start", "resting", "resting"));
}

TEST_F(Touches, CancelledTouchEnds) {
    TouchInputReceiver::Register(recorder);
    Press(here);
    Service<host::Input>().Cancel(firstFinger);
    app.AdvanceFrame();
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start", "end"));
}

TEST_F(Touches, MouseActsAsFingerWithoutTouchscreen) {
    TouchInputReceiver::Register(recorder);
    Service<host::Input>().SetTouchEnabled(false);
    Press(here, mouse);
    Move(there, mouse);
    Release(there, mouse);
    EXPECT_THAT(recorder.events[mouse], ElementsAre("start", "moving", "end"));
}

TEST_F(Touches, MouseIsReportedOnlyWhilePressed) {
    TouchInputReceiver::Register(recorder);
    Service<host::Input>().SetTouchEnabled(false);
    Move(here, mouse);
    Press(here, mouse);
    Release(here, mouse);
    Move(there, mouse);
    EXPECT_THAT(recorder.events[mouse], ElementsAre("start", "end"));
}

TEST_F(Touches, HandlerRegisteredTwiceIsCalledOnce) {
    TouchInputReceiver::Register(recorder);
    TouchInputReceiver::Register(recorder);
    Press(here);
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start"));
}

TEST_F(Touches, ReceiverIsDisabledWithoutHandlers) {
    TouchInputReceiver::Register(recorder);
    EXPECT_TRUE(TouchInputReceiver::Instance().IsEnabled());
    TouchInputReceiver::Unregister(recorder);
    EXPECT_FALSE(TouchInputReceiver::Instance().IsEnabled());
    TouchInputReceiver::Register(recorder);
    EXPECT_TRUE(TouchInputReceiver::Instance().IsEnabled());
}

TEST_F(Touches, UnregisteringDoesNotCreateReceiver) {
    TouchInputReceiver::Unregister(recorder);
    EXPECT_EQ(TouchInputReceiver::TryGetInstance(), nullptr);
}

TEST_F(Touches, FailingHandlerDoesNotBlockNextOne) {
    const Log::Capture log;
    TouchRecorder nextHandler;
    recorder.onTouch = [] { throw std::runtime_error("a bad touch"); };
    TouchInputReceiver::Register(recorder);
    TouchInputReceiver::Register(nextHandler);
    Press(here);
    EXPECT_EQ(log.Count("a bad touch"), 1);
    EXPECT_THAT(nextHandler.events[firstFinger], ElementsAre("start"));
}

TEST_F(Touches, HandlerCanDestroyNextOne) {
    auto nextHandler = std::make_unique<TouchRecorder>();
    TouchRecorder destroyer;
    destroyer.onTouch = [&] { nextHandler.reset(); };
    TouchInputReceiver::Register(destroyer);
    TouchInputReceiver::Register(*nextHandler);
    TouchInputReceiver::Register(recorder);
    // Crashes if the destroyed handler is called.
    Press(here);
    EXPECT_EQ(nextHandler, nullptr);
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start"));
}

TEST_F(Touches, FailingFrameListenerDoesNotBlockHandlers) {
    const Log::Capture log;
    const auto subscription = TouchInputReceiver::OnPreHandleTouch().Subscribe(
        [] { throw std::runtime_error("a bad frame"); });
    TouchInputReceiver::Register(recorder);
    Press(here);
    EXPECT_EQ(log.Count("a bad frame"), 1);
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start"));
}

/// A fixture with a panel, and a middleware that prevents touches from passing through.
struct InterfaceTouches : Touches {
    InterfaceTouches() {
        MakeNode<host::Image>("Panel", &canvas, {200, 200});
        middleware.Register();
    }

    static constexpr Vector2 onPanel = screenCenter, stillOnPanel = onPanel + 1.0f,
                             besidePanel = here;
    EventSystemMiddleware middleware{&recorder};
    const std::vector<std::string>& events = recorder.events[firstFinger];
};

TEST_F(InterfaceTouches, StartWhenFingerLeavesInterface) {
    Press(onPanel);
    Move(stillOnPanel);
    Move(besidePanel);
    Release(besidePanel);
    EXPECT_THAT(events, ElementsAre("no touch", "no touch", "start", "end"));
}

TEST_F(InterfaceTouches, EndWhenFingerReachesInterface) {
    Press(besidePanel);
    Move(onPanel);
    Move(stillOnPanel);
    Release(stillOnPanel);
    EXPECT_THAT(events, ElementsAre("start", "end", "no touch", "no touch"));
}

TEST_F(InterfaceTouches, AreFlaggedUntilNextTouch) {
    Press(besidePanel);
    Move(onPanel);
    Move(besidePanel);
    Release(besidePanel);
    Press(besidePanel);
    EXPECT_THAT(recorder.overUiFlags, ElementsAre(false, true, true, true, false));
}

TEST_F(InterfaceTouches, DoNotAffectTheNextTouch) {
    Press(onPanel);
    Release(onPanel);
    Press(besidePanel);
    Release(besidePanel);
    EXPECT_THAT(events, ElementsAre("no touch", "no touch", "start", "end"));
}

TEST_F(InterfaceTouches, CanBeDropped) {
    middleware.SetNonTouchEventsBlocked(true);
    Press(onPanel);
    EXPECT_THAT(events, IsEmpty());
    Move(besidePanel);
    EXPECT_THAT(events, ElementsAre("start"));
}

TEST_F(InterfaceTouches, PassThroughWithoutBlockingCheck) {
    middleware.SetBlockingCheckEnabled(false);
    Press(onPanel);
    Release(onPanel);
    EXPECT_THAT(events, ElementsAre("start", "end"));
}

TEST_F(Touches, SecondFingerWaitsForTheFirst) {
    SingleTouchMiddleware middleware{&recorder};
    middleware.Register();
    Press(here, firstFinger);
    Press(here, secondFinger);
    Release(here, firstFinger);
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start", "resting", "end"));
    EXPECT_THAT(recorder.events[secondFinger], IsEmpty());

    app.AdvanceFrame();
    EXPECT_THAT(recorder.events[secondFinger], ElementsAre("start"));
}

TEST_F(Touches, BlockerLimitsHandledTouchesPerFrame) {
    // New frames are only reported while there is a handler.
    TouchInputReceiver::Register(recorder);
    constexpr int32_t maxTouches = 2;
    MultiTouchHandleBlocker blocker(maxTouches);
    EXPECT_TRUE(blocker.ReportHandled());
    EXPECT_TRUE(blocker.ReportHandled());
    EXPECT_FALSE(blocker.ReportHandled());

    app.AdvanceFrame();
    EXPECT_TRUE(blocker.ReportHandled());
}

TEST_F(Touches, RegisteringMiddlewareRegistersItsChain) {
    TouchFixMiddleware last{&recorder};
    const TouchFixMiddleware root{&last};
    last.Register();
    EXPECT_TRUE(root.Registered());
    Press(here);
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start"));
}

TEST_F(Touches, ExtendingMiddlewareChainUnregistersIt) {
    TouchFixMiddleware last{&recorder};
    last.Register();
    EXPECT_TRUE(last.Registered());

    const TouchFixMiddleware root{&last};
    EXPECT_FALSE(last.Registered());
    Press(here);
    EXPECT_THAT(recorder.events[firstFinger], IsEmpty());
}

TEST_F(Touches, MiddlewareCanBeRegisteredAgainWithoutItsRoot) {
    TouchFixMiddleware last{&recorder};
    auto root = std::make_unique<TouchFixMiddleware>(&last);
    root->Register();
    EXPECT_TRUE(last.Registered());
    root.reset();
    EXPECT_FALSE(last.Registered());

    last.Register();
    Press(here);
    EXPECT_THAT(recorder.events[firstFinger], ElementsAre("start"));
}

TEST_F(Touches, MiddlewareWithoutTargetUnregistersItselfAtNextTouch) {
    TouchFixMiddleware target{&recorder};
    TouchFixMiddleware middleware{&target};
    middleware.Register();
    // Detaches the target from the middleware.
    target.Chain(nullptr);
    EXPECT_TRUE(middleware.Registered());

    Press(here);
    EXPECT_FALSE(middleware.Registered());
    EXPECT_THAT(recorder.events[firstFinger], IsEmpty());
}

struct TargetOptions {
    /// The distance from the camera.
    float distance = 100;
    TouchHandledState result = NonBlocked;
    int priority = 0;
};

/// A fixture whose camera sends touches to colliders. All colliders are at the same point of the
/// screen.
struct RaycastTouches : Touches {
    RaycastTouches() {
        host::Node& cameraNode = host::CreateNode("Eye");
        cameraNode.tag = "MainCamera";
        auto& cameraComponent = cameraNode.Add<host::Camera>();
        cameraComponent.isOrthographic = true;
        cameraComponent.size = screenCenter.y;
        cameraNode.transform.SetPosition({screenCenter, 0});
        camera = &cameraNode.Add<RaycastColliderCamera>();
    }

    template <class Collider>
    static Collider& CreateCollider(std::string name, float distance) {
        host::Node& node = host::CreateNode(std::move(name));
        node.transform.SetPosition({onColliders, distance});
        node.transform.SetScale(Vector3(50));
        return node.Add<Collider>();
    }
    /// Creates a 3D collider that records its touches and drags.
    host::BoxCollider& AddBox(const std::string& name, const TargetOptions& options = {}) {
        return AddTarget<host::BoxCollider>(name, options);
    }
    /// Creates a 2D collider that does the same.
    void AddDisc(const std::string& name) { AddTarget<host::CircleCollider2D>(name, {}); }
    /// Taps all colliders. `tappedNames` then lists those that received the tap.
    void Tap() {
        tappedNames.clear();
        Press(onColliders);
        Release(onColliders);
    }
    void ReleaseWhileCameraIsDisabled() {
        camera->SetEnabled(false);
        Release(onColliders);
        camera->SetEnabled(true);
    }
    /// Moves the finger from a box to a panel of the interface, without releasing it.
    void DragBoxOntoPanel() {
        AddBox("box");
        MakeNode<host::Image>("Panel", &canvas, {200, 200});
        Press(onColliders);
        Move(onPanel);
    }
    /// Covers the screen with a popup, which receives touches from its second frame on.
    void OpenPopup() {
        MakeNode<host::Image>("popup", &canvas, 2.0f * screenCenter);
        app.AdvanceFrame();
    }

    static constexpr Vector2 onColliders{100, 100}, besideColliders{600, 600},
        onPanel = screenCenter;
    RaycastColliderCamera* camera;
    std::vector<std::string> tappedNames, dragEvents;

private:
    template <class Collider>
    Collider& AddTarget(const std::string& name, const TargetOptions& options) {
        auto& collider = CreateCollider<Collider>(name, options.distance);
        camera->RegisterTarget(
            collider, collider,
            [=, this](const auto&, int32_t, TouchState state) {
                if (NormalState(state) == TouchState::EndTouch) tappedNames.push_back(name);
                return options.result;
            },
            [=, this](Vector2, const Ray&, int32_t, TouchState state) {
                dragEvents.push_back(name + ": " + Describe(state));
            },
            options.priority);
        return collider;
    }
};

TEST_F(RaycastTouches, PassCollidersUntilHandled) {
    AddBox("far", {.distance = 300});
    AddBox("near", {.distance = 100});
    AddBox("wall", {.distance = 200, .result = Handled});
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("near", "wall"));
}

TEST_F(RaycastTouches, Reach2DCollidersDespite3DWall) {
    AddBox("wall", {.distance = 100, .result = Handled});
    AddDisc("disc");
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("wall", "disc"));
}

TEST_F(RaycastTouches, ReachCollidersWithHighPriorityFirst) {
    AddBox("far", {.distance = 300});
    AddBox("near", {.distance = 100});
    AddBox("important", {.distance = 400, .priority = 1});
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("near", "far", "important"))
        << "priorities are ignored by default";

    camera->SetPriorityEnabled(true);
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("important", "near", "far"));
}

TEST_F(RaycastTouches, AreIgnoredByDisabledCamera) {
    AddBox("box");
    camera->SetEnabled(false);
    Tap();
    EXPECT_THAT(tappedNames, IsEmpty());

    camera->SetEnabled(true);
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("box"));
}

TEST_F(RaycastTouches, DoNotReachClearedTargets) {
    AddBox("box");
    AddDisc("disc");
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("box", "disc"));

    camera->ClearTargets();
    Tap();
    EXPECT_THAT(tappedNames, IsEmpty());
}

TEST_F(RaycastTouches, ColliderCanBeUnregisteredOnce) {
    const auto& box = AddBox("box");
    EXPECT_THAT(camera->GetColliders(), ElementsAre(&box));
    EXPECT_TRUE(camera->UnregisterTarget(box));
    EXPECT_FALSE(camera->UnregisterTarget(box));
    EXPECT_THAT(camera->GetColliders(), IsEmpty());
}

TEST_F(RaycastTouches, CameraReportsHowLastTouchWasHandled) {
    AddBox("box", {.result = Handled});
    Press(onColliders);
    EXPECT_EQ(camera->TouchHandled(), Handled);
    Move(besideColliders);
    EXPECT_EQ(camera->TouchHandled(), NonBlocked);
}

TEST_F(RaycastTouches, PopupThatOpensDuringTapPreventsIt) {
    AddBox("door");
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("door"));

    tappedNames.clear();
    Press(onColliders);
    OpenPopup();
    Release(onColliders);
    EXPECT_THAT(tappedNames, IsEmpty());
}

TEST_F(RaycastTouches, DragsContinueBesideTheirColliders) {
    AddBox("box");
    AddDisc("disc");
    Press(onColliders);
    Move(besideColliders);
    Release(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("box: start", "disc: start", "box: moving", "disc: moving",
                                        "box: end", "disc: end"));
}

TEST_F(RaycastTouches, ColliderBehindWallIsNotDragged) {
    AddBox("wall", {.distance = 100, .result = Handled});
    AddBox("door", {.distance = 200});
    Press(onColliders);
    EXPECT_THAT(dragEvents, ElementsAre("wall: start"));
}

TEST_F(RaycastTouches, DragContinuesAfterColliderIsUnregistered) {
    const auto& box = AddBox("box");
    Press(onColliders);
    camera->UnregisterTarget(box);
    Move(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("box: start", "box: moving"));
}

TEST_F(RaycastTouches, DragStopsWhenColliderIsDestroyed) {
    auto& box = AddBox("box");
    Press(onColliders);
    box.GetNode().DestroyImmediate();
    Move(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("box: start"));
}

TEST_F(RaycastTouches, DragEndsWhenFingerReachesInterface) {
    DragBoxOntoPanel();
    EXPECT_THAT(dragEvents, ElementsAre("box: start", "box: end"));
}

TEST_F(RaycastTouches, NextTouchDoesNotResumeDragThatEndedOnInterface) {
    DragBoxOntoPanel();
    Release(onPanel);
    Press(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("box: start", "box: end"));
}

TEST_F(RaycastTouches, NextTouchDoesNotContinueDragWithMissedRelease) {
    AddBox("box");
    Press(onColliders);
    ReleaseWhileCameraIsDisabled();
    Press(besideColliders);
    Release(besideColliders);
    EXPECT_THAT(dragEvents, ElementsAre("box: start"));
}

TEST_F(RaycastTouches, ColliderCanBeDraggedAgainAfterMissedRelease) {
    AddBox("box");
    Press(onColliders);
    ReleaseWhileCameraIsDisabled();
    Press(onColliders);
    EXPECT_THAT(dragEvents, ElementsAre("box: start", "box: start"));
}

/// A fixture with a blocker in front of a door.
struct TouchBlockers : RaycastTouches {
    TouchBlockers() {
        AddBox("door", {.distance = 200});
        // Blockers register themselves in their first frame.
        app.AdvanceFrame();
    }
    RaycastBlocker& blocker =
        CreateCollider<host::BoxCollider>("blocker", 100).GetNode().Add<RaycastBlocker>();
};

TEST_F(TouchBlockers, BlockOnlyWhileEnabled) {
    Tap();
    EXPECT_THAT(tappedNames, IsEmpty());
    blocker.SetEnabled(false);
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("door"));
}

TEST_F(TouchBlockers, NoLongerBlockAfterDestruction) {
    Tap();
    EXPECT_THAT(tappedNames, IsEmpty());
    blocker.DestroyImmediate();
    Tap();
    EXPECT_THAT(tappedNames, ElementsAre("door"));
}

}  // namespace
}  // namespace ruvo
