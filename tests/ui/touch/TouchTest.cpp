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
struct Recorder : host::Object, ITouchHandler {
    void HandleTouch(Vector2, int32_t touchId, TouchState state) override {
        heard += std::to_string(touchId) + ":" + std::to_string(static_cast<int32_t>(state)) + " ";
        if (onTouch) onTouch();
    }
    std::string Take() { return std::exchange(heard, ""); }

    std::string heard;
    std::function<void()> onTouch;
};

struct Touches : host::Interface {
    /// Each of these simulates a touch event and runs one frame.
    void Press(Vector2 point, int finger = 1) { Play(&host::Input::Press, point, finger); }
    void Move(Vector2 point, int finger = 1) { Play(&host::Input::Move, point, finger); }
    void Release(Vector2 point, int finger = 1) { Play(&host::Input::Release, point, finger); }

    Recorder recorder;

private:
    void Play(void (host::Input::*what)(Vector2, int64_t), Vector2 point, int finger) {
        (Service<host::Input>().*what)(point, finger);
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
    EXPECT_EQ(recorder.Take(), "0:6 0:10 1:6 0:2 1:10 0:5 1:10 1:5 ");

    Service<host::Input>().SetTouchSupported(false);
    Press({10, 10}, host::Input::mouseSource);
    app.AdvanceFrame();
    Release({10, 10}, host::Input::mouseSource);
    app.AdvanceFrame();
    EXPECT_EQ(recorder.Take(), "-1:6 -1:2 -1:5 ");

    TouchInputReceiver::Unregister(recorder);
    EXPECT_FALSE(TouchInputReceiver::Instance().IsEnabled());
    TouchInputReceiver::Register(recorder);
    Press({10, 10}, host::Input::mouseSource);
    EXPECT_EQ(recorder.Take(), "-1:6 ");
}

TEST_F(Touches, FailingHandlerDoesNotBlockOthers) {
    const Log::Capture log;
    auto gone = std::make_unique<Recorder>();
    recorder.onTouch = [&] {
        gone.reset();
        throw std::runtime_error("a bad day");
    };
    Recorder last;
    for (Recorder* handler : {&recorder, gone.get(), &last}) TouchInputReceiver::Register(*handler);
    const auto preparing = TouchInputReceiver::OnPreHandleTouch().Subscribe(
        [] { throw std::runtime_error("a bad start"); });
    Press({10, 10});
    EXPECT_EQ(last.Take(), "0:6 ");
    EXPECT_EQ(log.Count("a bad start"), 1);
    EXPECT_EQ(log.Count("a bad day"), 1);
}

TEST_F(Touches, TouchesOverInterfaceDoNotPassThrough) {
    Make<host::Image>("Panel", &canvas, {200, 200});
    const Vector2 over{352, 627}, beside{10, 10};
    EventSystemMiddleware middleware{&recorder};
    middleware.Register();
    const auto play = [&](std::initializer_list<Vector2> way) {
        Press(*way.begin());
        for (const Vector2 point : std::span(way).subspan(1)) Move(point);
        Release(std::data(way)[way.size() - 1]);
        return recorder.Take();
    };
    EXPECT_EQ(play({over, over + Vector2(1), beside}),
              "0:1073741825 0:1073741825 0:1073741830 0:1073741829 ");
    EXPECT_EQ(play({beside, over, over + Vector2(1)}),
              "0:6 0:1073741829 0:1073741825 0:1073741825 ");
    EXPECT_EQ(play({beside}), "0:6 0:5 ");
    middleware.SetBlockNotTouchingEvents(true);
    EXPECT_EQ(play({over}), "");
    middleware.SetBlockingCheck(false);
    EXPECT_EQ(play({over}), "0:6 0:5 ");
}

TEST_F(Touches, MiddlewareLimitsTheNumberOfTouches) {
    SingleTouchMiddleware single{&recorder};
    single.Register();
    Press({10, 10}, 1);
    Press({20, 20}, 2);
    Release({10, 10}, 1);
    app.AdvanceFrame();
    EXPECT_EQ(recorder.Take(), "0:6 0:10 0:5 1:14 ");

    MultiTouchHandleBlocker blocker(1);
    EXPECT_TRUE(blocker.ReportHandled());
    EXPECT_FALSE(blocker.ReportHandled());
    app.AdvanceFrame();
    EXPECT_TRUE(blocker.ReportHandled());
}

TEST_F(Touches, MiddlewareChainIsRegisteredAsAWhole) {
    TouchFixMiddleware back{&recorder};
    {
        TouchFixMiddleware front{&back};
        back.Register();
        EXPECT_TRUE(front.Registered());
        EXPECT_EQ(&back.Root(), &front);
        Press({10, 10});
        EXPECT_EQ(recorder.Take(), "0:6 ");
    }
    EXPECT_FALSE(back.Registered());
    back.Register();
    Move({11, 10});
    EXPECT_EQ(recorder.Take(), "0:2 ");

    // Putting another middleware in front unregisters the chain until its owner registers it again.
    TouchFixMiddleware front{&back};
    EXPECT_FALSE(back.Registered());
    front.Register();
    back.Chain(nullptr);
    Move({12, 10});
    EXPECT_EQ(recorder.Take(), "");
    EXPECT_FALSE(front.Registered());
}

struct Rays : Touches {
    Rays() {
        host::Node& eye = host::CreateNode("Eye");
        eye.tag = "MainCamera";
        auto& seeing = eye.Add<host::Camera>();
        seeing.orthographic = true;
        seeing.size = 627;
        eye.transform.SetPosition({352, 627, -10});
        camera = &eye.Add<RaycastColliderCamera>();
    }

    template <class Collider>
    Collider& Put(std::string name, float depth = 0) {
        host::Node& node = host::CreateNode(std::move(name));
        node.transform.SetPosition({100, 100, depth});
        node.transform.SetScale(Vector3(50));
        return node.Add<Collider>();
    }
    template <class Collider>
    Collider& Add(std::string name, float depth, TouchHandledState result, int priority = 0) {
        auto& collider = Put<Collider>(name, depth);
        camera->RegisterTarget(
            collider, collider,
            [=, this](const auto&, int32_t, TouchState) {
                heard += name + " ";
                return result;
            },
            [=, this](Vector2, const Ray&, int32_t, TouchState state) {
                dragged += name + std::to_string(static_cast<int32_t>(state)) + " ";
            },
            priority);
        return collider;
    }
    std::string Tap() {
        heard = dragged = "";
        Press({100, 100});
        std::string atPress = heard;
        Move({600, 600});
        Release({600, 600});
        return atPress;
    }

    RaycastColliderCamera* camera;
    std::string heard, dragged;
};

using enum TouchHandledState;

TEST_F(Rays, TouchesPassCollidersUntilHandled) {
    Add<host::BoxCollider>("far", 400, NonBlocked);
    Add<host::BoxCollider>("near", 50, NonBlocked);
    Add<host::BoxCollider>("wall", 200, Handled);
    Add<host::CircleCollider2D>("ball", 0, Blocked);
    EXPECT_EQ(Tap(), "near wall ball ");
    EXPECT_EQ(dragged, "near6 wall6 ball6 near2 wall2 ball2 near5 wall5 ball5 ");
    EXPECT_EQ(camera->TouchHandled(), NonBlocked);

    Add<host::BoxCollider>("first", 600, NonBlocked, 5);
    camera->SetEnablePriority(true);
    EXPECT_EQ(Tap(), "first near wall ball ");

    camera->SetEnabled(false);
    EXPECT_EQ(Tap(), "");
    camera->SetEnabled(true);
    camera->ClearTargets();
    EXPECT_EQ(Tap(), "");
}

TEST_F(Rays, DragEndsWithItsTouchOrOwner) {
    auto& first = Add<host::BoxCollider>("first", 50, NonBlocked);
    auto& second = Add<host::BoxCollider>("second", 100, NonBlocked);
    Make<host::Image>("Panel", &canvas, {200, 200});
    Press({100, 100});
    EXPECT_EQ(camera->Targets(), (std::vector<host::Component*>{&first, &second}));
    EXPECT_TRUE(camera->UnregisterTarget(first));
    EXPECT_FALSE(camera->UnregisterTarget(first));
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

TEST_F(Rays, CoveredObjectIsNotTapped) {
    auto& door = Put<host::BoxCollider>("door", 50);
    int taps = 0;
    camera->RegisterTarget(door, door, [&](const auto&, int32_t, TouchState state) {
        taps += NormalState(state) == TouchState::EndTouch;
        return Handled;
    });
    Press({100, 100});
    Release({100, 100});
    EXPECT_EQ(taps, 1);
    Press({100, 100});
    Make<host::Image>("popup", &canvas, {704, 1254});
    app.AdvanceFrame();
    Release({100, 100});
    EXPECT_EQ(taps, 1);
}

TEST_F(Rays, MissedReleaseEndsTheDrag) {
    Add<host::BoxCollider>("door", 50, NonBlocked);
    Press({100, 100});
    camera->SetEnabled(false);
    Release({100, 100});
    camera->SetEnabled(true);
    dragged = "";
    Press({600, 600});
    EXPECT_EQ(dragged, "");
}

TEST_F(Rays, BlockerStopsTouchesBehindIt) {
    Add<host::BoxCollider>("door", 100, Handled);
    auto& blocker = Put<host::BoxCollider>("curtain", 50).GetNode().Add<RaycastBlocker>();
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
