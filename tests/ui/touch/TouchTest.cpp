#include "base/Log.h"
#include "host/device/Input.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"
#include "ui/touch/TouchInputReceiver.h"
#include "ui/touch/waiting/MultiTouchHandleBlocker.h"
#include "ui/touch/waiting/RaycastBlocker.h"

namespace ruvo {
namespace {

using host::Finger;

/// Records the touches that it receives.
struct TouchRecorder : host::Object, ITouchHandler {
    void HandleTouch(Vector2, int32_t touchId, TouchState state) override {
        events += std::to_string(touchId) + ":" + std::to_string(static_cast<int32_t>(state)) + " ";
        if (onTouch) onTouch();
    }
    std::string TakeEvents() { return std::exchange(events, ""); }

    std::string events;
    std::function<void()> onTouch;
};

struct Touches : host::UiTest {
    /// Simulates a touch event and runs one frame.
    void Press(Vector2 point, int finger = 1) { Play(&host::Input::Press, point, finger); }
    void Move(Vector2 point, int finger = 1) { Play(&host::Input::Move, point, finger); }
    void Release(Vector2 point, int finger = 1) { Play(&host::Input::Release, point, finger); }

    TouchRecorder recorder;

private:
    void Play(void (host::Input::*inputMethod)(Vector2, int64_t), Vector2 point, int finger) {
        (Service<host::Input>().*inputMethod)(point, finger);
        app.AdvanceFrame();
    }
};

TEST_F(Touches, EachTouchIsReportedOncePerFrame) {
    TouchInputReceiver::Unregister(recorder);
    EXPECT_EQ(TouchInputReceiver::TryGetInstance(), nullptr);
    TouchInputReceiver::Register(recorder);
    TouchInputReceiver::Register(recorder);
    Press({10, 10}, 1);
    Press({20, 20}, 2);
    Move({11, 10}, 1);
    Release({11, 10}, 1);
    Service<host::Input>().Cancel(2);
    app.AdvanceFrame();
    EXPECT_EQ(recorder.TakeEvents(), "0:6 0:10 1:6 0:2 1:10 0:5 1:10 1:5 ");

    Service<host::Input>().SetTouchSupported(false);
    Press({10, 10}, host::Input::mouseSource);
    app.AdvanceFrame();
    Release({10, 10}, host::Input::mouseSource);
    app.AdvanceFrame();
    EXPECT_EQ(recorder.TakeEvents(), "-1:6 -1:2 -1:5 ");

    TouchInputReceiver::Unregister(recorder);
    EXPECT_FALSE(TouchInputReceiver::Instance().IsEnabled());
    TouchInputReceiver::Register(recorder);
    Press({10, 10}, host::Input::mouseSource);
    EXPECT_EQ(recorder.TakeEvents(), "-1:6 ");
}

TEST_F(Touches, FailingHandlerDoesNotBlockOthers) {
    const Log::Capture log;
    auto gone = std::make_unique<TouchRecorder>();
    recorder.onTouch = [&] {
        gone.reset();
        throw std::runtime_error("a bad day");
    };
    TouchRecorder last;
    for (TouchRecorder* handler : {&recorder, gone.get(), &last})
        TouchInputReceiver::Register(*handler);
    const auto subscription = TouchInputReceiver::OnPreHandleTouch().Subscribe(
        [] { throw std::runtime_error("a bad start"); });
    Press({10, 10});
    EXPECT_EQ(last.TakeEvents(), "0:6 ");
    EXPECT_EQ(log.Count("a bad start"), 1);
    EXPECT_EQ(log.Count("a bad day"), 1);
}

TEST_F(Touches, TouchesOverInterfaceDoNotPassThrough) {
    MakeNode<host::Image>("Panel", &canvas, {200, 200});
    const Vector2 overPanel{352, 627}, besidePanel{10, 10};
    EventSystemMiddleware middleware{&recorder};
    middleware.Register();
    const auto play = [&](std::initializer_list<Vector2> path) {
        Press(*path.begin());
        for (const Vector2 point : std::span(path).subspan(1)) Move(point);
        Release(std::data(path)[path.size() - 1]);
        return recorder.TakeEvents();
    };
    EXPECT_EQ(play({overPanel, overPanel + Vector2(1), besidePanel}),
              "0:1073741825 0:1073741825 0:1073741830 0:1073741829 ");
    EXPECT_EQ(play({besidePanel, overPanel, overPanel + Vector2(1)}),
              "0:6 0:1073741829 0:1073741825 0:1073741825 ");
    EXPECT_EQ(play({besidePanel}), "0:6 0:5 ");
    middleware.SetNonTouchEventsBlocked(true);
    EXPECT_EQ(play({overPanel}), "");
    middleware.SetBlockingCheckEnabled(false);
    EXPECT_EQ(play({overPanel}), "0:6 0:5 ");
}

TEST_F(Touches, MiddlewareLimitsTheNumberOfTouches) {
    SingleTouchMiddleware middleware{&recorder};
    middleware.Register();
    Press({10, 10}, 1);
    Press({20, 20}, 2);
    Release({10, 10}, 1);
    app.AdvanceFrame();
    EXPECT_EQ(recorder.TakeEvents(), "0:6 0:10 0:5 1:14 ");

    MultiTouchHandleBlocker blocker(1);
    EXPECT_TRUE(blocker.ReportHandled());
    EXPECT_FALSE(blocker.ReportHandled());
    app.AdvanceFrame();
    EXPECT_TRUE(blocker.ReportHandled());
}

TEST_F(Touches, MiddlewareChainIsRegisteredTogether) {
    TouchFixMiddleware back{&recorder};
    {
        TouchFixMiddleware frontMiddleware{&back};
        back.Register();
        EXPECT_TRUE(frontMiddleware.Registered());
        EXPECT_EQ(&back.Root(), &frontMiddleware);
        Press({10, 10});
        EXPECT_EQ(recorder.TakeEvents(), "0:6 ");
    }
    EXPECT_FALSE(back.Registered());
    back.Register();
    Move({11, 10});
    EXPECT_EQ(recorder.TakeEvents(), "0:2 ");

    // Putting another middleware in front unregisters the chain until its owner registers it again.
    TouchFixMiddleware frontMiddleware{&back};
    EXPECT_FALSE(back.Registered());
    frontMiddleware.Register();
    back.Chain(nullptr);
    Move({12, 10});
    EXPECT_EQ(recorder.TakeEvents(), "");
    EXPECT_FALSE(frontMiddleware.Registered());
}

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
        node.transform.SetPosition({100, 100, depth});
        node.transform.SetScale(Vector3(50));
        return node.Add<Collider>();
    }
    template <class Collider>
    Collider& AddTarget(std::string name, float depth, TouchHandledState result, int priority = 0) {
        auto& collider = CreateCollider<Collider>(name, depth);
        camera->RegisterTarget(
            collider, collider,
            [=, this](const auto&, int32_t, TouchState) {
                touchedNames += name + " ";
                return result;
            },
            [=, this](Vector2, const Ray&, int32_t, TouchState state) {
                dragged += name + std::to_string(static_cast<int32_t>(state)) + " ";
            },
            priority);
        return collider;
    }
    std::string Tap() {
        touchedNames = dragged = "";
        Press({100, 100});
        std::string pressedNames = touchedNames;
        Move({600, 600});
        Release({600, 600});
        return pressedNames;
    }

    RaycastColliderCamera* camera;
    std::string touchedNames, dragged;
};

using enum TouchHandledState;

TEST_F(RaycastTouches, TouchesPassCollidersUntilHandled) {
    AddTarget<host::BoxCollider>("far", 400, NonBlocked);
    AddTarget<host::BoxCollider>("near", 50, NonBlocked);
    AddTarget<host::BoxCollider>("wall", 200, Handled);
    AddTarget<host::CircleCollider2D>("ball", 0, Blocked);
    EXPECT_EQ(Tap(), "near wall ball ");
    EXPECT_EQ(dragged, "near6 wall6 ball6 near2 wall2 ball2 near5 wall5 ball5 ");
    EXPECT_EQ(camera->TouchHandled(), NonBlocked);

    AddTarget<host::BoxCollider>("first", 600, NonBlocked, 5);
    camera->SetPriorityEnabled(true);
    EXPECT_EQ(Tap(), "first near wall ball ");

    camera->SetEnabled(false);
    EXPECT_EQ(Tap(), "");
    camera->SetEnabled(true);
    camera->ClearTargets();
    EXPECT_EQ(Tap(), "");
}

TEST_F(RaycastTouches, DragEndsWithItsTouchOrOwner) {
    auto& firstCollider = AddTarget<host::BoxCollider>("first", 50, NonBlocked);
    auto& second = AddTarget<host::BoxCollider>("second", 100, NonBlocked);
    MakeNode<host::Image>("Panel", &canvas, {200, 200});
    Press({100, 100});
    EXPECT_EQ(camera->GetColliders(), (std::vector<host::Component*>{&firstCollider, &second}));
    EXPECT_TRUE(camera->UnregisterTarget(firstCollider));
    EXPECT_FALSE(camera->UnregisterTarget(firstCollider));
    second.GetNode().DestroyImmediate();
    dragged = "";
    Move({600, 600});
    Move({352, 627});
    EXPECT_EQ(dragged, "first2 first1073741829 ");
    // The next touch of the same finger isn't part of the drag.
    Release({352, 627});
    Press({100, 100});
    EXPECT_EQ(dragged, "first2 first1073741829 ");
}

TEST_F(RaycastTouches, CoveredObjectIsNotTapped) {
    auto& door = CreateCollider<host::BoxCollider>("door", 50);
    int tapCount = 0;
    camera->RegisterTarget(door, door, [&](const auto&, int32_t, TouchState state) {
        tapCount += NormalState(state) == TouchState::EndTouch;
        return Handled;
    });
    Press({100, 100});
    Release({100, 100});
    EXPECT_EQ(tapCount, 1);
    Press({100, 100});
    MakeNode<host::Image>("popup", &canvas, {704, 1254});
    app.AdvanceFrame();
    Release({100, 100});
    EXPECT_EQ(tapCount, 1);
}

TEST_F(RaycastTouches, MissedReleaseEndsTheDrag) {
    AddTarget<host::BoxCollider>("door", 50, NonBlocked);
    Press({100, 100});
    camera->SetEnabled(false);
    Release({100, 100});
    camera->SetEnabled(true);
    dragged = "";
    Press({600, 600});
    EXPECT_EQ(dragged, "");
}

TEST_F(RaycastTouches, BlockerStopsTouchesBehindIt) {
    AddTarget<host::BoxCollider>("door", 100, Handled);
    auto& blocker =
        CreateCollider<host::BoxCollider>("curtain", 50).GetNode().Add<RaycastBlocker>();
    app.AdvanceFrame();
    EXPECT_EQ(Tap(), "");
    blocker.SetEnabled(false);
    EXPECT_EQ(Tap(), "door ");
    blocker.SetEnabled(true);
    blocker.DestroyImmediate();
    EXPECT_EQ(Tap(), "door ");
}

}  // namespace
}  // namespace ruvo
