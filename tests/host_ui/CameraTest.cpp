#include <gmock/gmock.h>

#include <functional>
#include <glm/geometric.hpp>

#include "base/Log.h"
#include "host/render/Cameras.h"
#include "host/ui/EventSystem.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;

/// A fixture with a camera that looks along the z axis, and a screen measuring 1000 × 2000 pixels.
struct CameraTest : UiTest {
    CameraTest() { Service<Screen>().Resize({1000, 2000}); }

    /// Returns the position at which the camera renders a point, from -1 to 1 on each axis.
    Vector2 GetClipPosition(Vector3 point) const {
        const Vector4 position = camera.ViewProjection() * Vector4(point, 1);
        return Vector2(position) / position.w;
    }

    /// Runs the same checks with both kinds of projection.
    void ForEachProjection(const std::function<void()>& check) {
        for (const bool isOrthographic : {false, true}) {
            SCOPED_TRACE(isOrthographic ? "orthographic" : "perspective");
            camera.isOrthographic = isOrthographic;
            check();
        }
    }

    static constexpr Vector2 screenCenter{500, 1000};
    static constexpr float nearPlane = 0.3f;
    Camera& camera = CreateNode("Camera").Add<Camera>();
    Transform& cameraTransform = camera.GetNode().transform;
};

TEST_F(CameraTest, RaysStartAtNearPlane) {
    cameraTransform.SetPosition({0, 0, -10});
    const Ray ray = camera.ScreenToRay(screenCenter);
    ExpectNear(ray.origin, {0, 0, -10 + nearPlane});
    ExpectNear(ray.direction, {0, 0, 1});
}

TEST_F(CameraTest, FieldOfViewIsVertical) {
    // The camera sees as far up as ahead, and half as far to each side.
    camera.fieldOfView = 90;
    ExpectNear(camera.WorldToScreen({5, 10, 10}), {1000, 2000, 10});

    // On a wide screen, it sees twice as far to each side as ahead.
    Service<Screen>().Resize({2000, 1000});
    ExpectNear(camera.WorldToScreen({20, 10, 10}), {2000, 1000, 10});
}

TEST_F(CameraTest, RaysAtEdgesFollowFieldOfView) {
    camera.fieldOfView = 90;
    const Vector2 topCenter(500, 2000), rightCenter(1000, 1000);
    ExpectNear(camera.ScreenToRay(topCenter).direction, glm::normalize(Vector3(0, 1, 1)));
    ExpectNear(camera.ScreenToRay(rightCenter).direction, glm::normalize(Vector3(0.5f, 0, 1)));
}

/// A fixture with an orthographic camera that sees 4 units up, and 2 units to each side.
struct OrthographicCamera : CameraTest {
    OrthographicCamera() {
        camera.isOrthographic = true;
        camera.size = 4;
    }
};

TEST_F(OrthographicCamera, HasParallelRays) {
    const Ray cornerRay = camera.ScreenToRay({0, 0});
    ExpectNear(cornerRay.origin, {-2, -4, nearPlane});
    EXPECT_EQ(cornerRay.direction, Vector3(0, 0, 1));
}

TEST_F(OrthographicCamera, CanBeTurned) {
    const Vector3 right(0, 90, 0);
    cameraTransform.SetEulerAngles(right);
    ExpectNear(camera.ScreenToRay(screenCenter).direction, {1, 0, 0});
    constexpr float depth = 3;
    ExpectNear(camera.WorldToScreen({depth, 0, -2}), {1000, 1000, depth});
}

/// A fixture with a camera that only fills the upper half of the screen.
struct UpperHalfCamera : CameraTest {
    UpperHalfCamera() { camera.viewport = {{0, 0.5f}, {1, 1}}; }
    /// Moves the camera and turns it about all axes.
    void Turn() {
        cameraTransform.SetPosition({5, 1, 3});
        cameraTransform.SetEulerAngles({20, 130, 5});
    }

    /// In pixels.
    static constexpr Vector2 viewportOrigin{0, 1000}, viewportSize{1000, 1000};
};

TEST_F(UpperHalfCamera, LooksAtCenterOfItsViewport) {
    const Vector2 viewportCenter(500, 1500);
    ExpectNear(camera.ScreenToRay(viewportCenter).direction, {0, 0, 1});
    ExpectNear(camera.WorldToScreen({0, 0, 9}), Vector3(viewportCenter, 9));
    ExpectNear(camera.WorldToViewport({0, 0, 9}), {0.5f, 0.5f, 9});
}

TEST_F(UpperHalfCamera, ConversionsAreReversible) {
    Turn();
    const Vector3 screenPosition(200, 1100, 7);
    ForEachProjection([&] {
        const Vector3 worldPosition = camera.ScreenToWorld(screenPosition);
        ExpectNear(camera.WorldToScreen(worldPosition), screenPosition);
        ExpectNear(camera.ViewportToWorld(camera.WorldToViewport(worldPosition)), worldPosition);
    });
}

TEST_F(UpperHalfCamera, ConversionsMatchRendering) {
    Turn();
    const Vector2 viewportPosition(0.2f, 0.1f);
    const Vector2 screenPosition = viewportOrigin + viewportPosition * viewportSize;
    const Vector2 clipPosition = viewportPosition * 2.0f - 1.0f;
    ForEachProjection([&] {
        ExpectNear(GetClipPosition(camera.ScreenToWorld({screenPosition, 7})), clipPosition);
        ExpectNear(GetClipPosition(camera.ViewportToWorld({viewportPosition, 7})), clipPosition);
    });
}

TEST_F(CameraTest, TopInsetShrinksView) {
    const Vector2 insetCenter(500, 750), offset(-200, -400);
    const Vector3 worldPosition = camera.ScreenToWorld(Vector3(screenCenter + offset, 7));
    camera.topInset = 0.25f;
    const Vector3 screenPosition(insetCenter + 0.75f * offset, 7);
    ExpectNear(camera.WorldToScreen(worldPosition), screenPosition);
    ExpectNear(camera.ScreenToWorld(screenPosition), worldPosition);
}

TEST_F(CameraTest, TopInsetMovesCenterOfView) {
    camera.topInset = 0.25f;
    const Vector2 insetCenter(500, 750);
    ExpectNear(camera.ScreenToRay(insetCenter).direction, {0, 0, 1});
}

TEST_F(CameraTest, RenderingMatchesScreenPositionsWithTopInset) {
    camera.topInset = 0.25f;
    const Vector3 quarterFromBottomLeft(250, 500, 7);
    ExpectNear(GetClipPosition(camera.ScreenToWorld(quarterFromBottomLeft)), {-0.5f, -0.5f});
}

TEST_F(CameraTest, ObjectsBehindTopInsetAreStillRendered) {
    camera.topInset = 0.25f;
    const Vector3 atTopOfScreen = camera.ScreenToWorld({500, 1990, 7});
    EXPECT_TRUE(camera.IsSphereInView(atTopOfScreen, 0.01f));
}

TEST_F(CameraTest, MainCameraIsEnabledCameraWithTag) {
    const auto& cameras = Service<Cameras>();
    EXPECT_EQ(cameras.Main(), nullptr);
    camera.GetNode().tag = "MainCamera";
    EXPECT_EQ(cameras.Main(), &camera);
    camera.SetEnabled(false);
    EXPECT_EQ(cameras.Main(), nullptr);
}

/// A fixture with another camera, which is drawn below the first one.
struct TwoCameras : CameraTest {
    TwoCameras() { camera.sortingOrder = 2; }

    Camera& lowerCamera = CreateNode("Lower camera").Add<Camera>();
    std::vector<std::string> rendered;
    const Subscription upperSubscription =
        camera.Rendered.Subscribe([this] { rendered.push_back("upper"); });
    Subscription lowerSubscription =
        lowerCamera.Rendered.Subscribe([this] { rendered.push_back("lower"); });
};

TEST_F(TwoCameras, RenderInSortingOrder) {
    app.AdvanceFrame();
    EXPECT_THAT(rendered, ElementsAre("lower", "upper"));
}

TEST_F(TwoCameras, RenderOnlyWhileEnabled) {
    camera.SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_THAT(rendered, ElementsAre("lower"));
}

TEST_F(TwoCameras, AreNotAffectedByFailingListener) {
    const Log::Capture log;
    lowerSubscription = lowerCamera.Rendered.Subscribe([] { throw std::runtime_error("broken"); });
    app.AdvanceFrame();
    EXPECT_THAT(rendered, ElementsAre("upper"));
    EXPECT_EQ(log.Count("broken"), 1);
}

/// A fixture with a box on the canvas of a camera, which isn't at the origin.
struct CameraCanvas : CameraTest {
    CameraCanvas() {
        // On such a tall screen, the width determines the size of a canvas unit.
        Service<Screen>().Resize({1000, 2400});
        cameraTransform.SetPosition({5, 1, 3});
        cameraTransform.SetEulerAngles({20, 130, 5});
        canvas.Get<Canvas>()->SetPlaneDistance(planeDistance);
    }

    static constexpr float planeDistance = 2;
    Node& box = MakeNode<Image>("box", &canvas, {100, 40}, {200, 300});
    const RectTransform& boxRect = *RectTransform::Of(&box);
};

TEST_F(CameraCanvas, IsAtPlaneDistance) {
    canvas.Get<Canvas>()->SetCamera(&camera);
    ForEachProjection([&] {
        ExpectNear(canvas.transform.WorldPosition(),
                   cameraTransform.Position() + cameraTransform.Forward() * planeDistance);
    });
}

TEST_F(CameraCanvas, ContentIsRenderedAtItsScreenPosition) {
    canvas.Get<Canvas>()->SetCamera(&camera);
    ForEachProjection([&] {
        ExpectNear(camera.WorldToScreen(box.transform.WorldPosition()),
                   Vector3(boxRect.LocalToScreen(), planeDistance));
    });
}

TEST_F(CameraCanvas, LooksLikeOverlay) {
    const Vector2 corner(50, 20);
    const Vector2 overlayPosition = boxRect.LocalToScreen(corner);
    canvas.Get<Canvas>()->SetCamera(&camera);
    ForEachProjection([&] {
        ExpectNear(boxRect.LocalToScreen(corner), overlayPosition, 0.01f);
        ExpectNear(boxRect.ScreenToLocal(overlayPosition), corner, 0.01f);
        ExpectNear(boxRect.ScreenToLocal(overlayPosition, &camera), corner, 0.01f);
    });
}

TEST_F(CameraTest, CameraMovementDoesNotRebuildDrawList) {
    auto& canvases = Service<Canvases>();
    canvas.Get<Canvas>()->SetCamera(&camera);
    Node& box = MakeNode<Image>("box", &canvas, {100, 100});
    const uint64_t initialVersion = canvases.UpdateDrawList().version;
    cameraTransform.SetPosition({1, 2, 3});
    EXPECT_EQ(canvases.UpdateDrawList().version, initialVersion);
    box.transform.SetEulerAngles({0, 0, 10});
    EXPECT_NE(canvases.UpdateDrawList().version, initialVersion);
}

TEST_F(CameraTest, OffscreenMovementDoesNotRebuildDrawList) {
    auto& canvases = Service<Canvases>();
    RectTransform& box = MakeRect<Image>("box", &canvas, {100, 100});
    box.SetAnchoredPosition({5000, 0});
    const uint64_t initialVersion = canvases.UpdateDrawList().version;
    box.SetAnchoredPosition({5010, 0});
    EXPECT_EQ(canvases.UpdateDrawList().version, initialVersion);
    box.SetAnchoredPosition({10, 0});
    EXPECT_NE(canvases.UpdateDrawList().version, initialVersion);
}

/// A fixture with an image on the camera's canvas, and a smaller one in front of it on an overlay.
struct CoveredCameraCanvas : CameraTest {
    struct PressRecorder : Component, PointerDownHandler {
        void OnPointerDown(const PointerPtr& pointer) override { press = pointer; }
        PointerPtr press;
    };

    CoveredCameraCanvas() {
        canvas.Get<Canvas>()->SetCamera(&camera);
        // An overlay is in front of a camera's canvas, whatever their sorting orders.
        canvas.Get<Canvas>()->SetSortingOrder(100);
    }

    PressRecorder& image =
        *MakeNode<Image, PressRecorder>("Image", &canvas, {100, 100}).Get<PressRecorder>();
    Node& overlay = CreateNode<Canvas>("Overlay");
    PressRecorder& cover =
        *MakeNode<Image, PressRecorder>("Cover", &overlay, {50, 50}).Get<PressRecorder>();
    Finger finger;
};

TEST_F(CoveredCameraCanvas, OverlayReceivesTouches) {
    finger.Tap(cover.GetNode());
    EXPECT_FALSE(image.press);
    ASSERT_TRUE(cover.press);
    EXPECT_FALSE(cover.press->pressCamera);
}

TEST_F(CoveredCameraCanvas, PressKeepsItsCameraWhileOverlayAppears) {
    overlay.SetActive(false);
    finger.Press("Canvas/Image");
    ASSERT_TRUE(image.press);
    EXPECT_EQ(image.press->pressCamera, &camera);

    overlay.SetActive(true);
    app.AdvanceFrame();
    EXPECT_EQ(image.press->pressCamera, &camera);
    EXPECT_EQ(image.press->hoverCamera, nullptr) << "the finger is now over the overlay";
}

TEST_F(CoveredCameraCanvas, ObjectScaledToZeroCoversNothing) {
    cover.GetNode().transform.SetScale(Vector3(0));
    finger.Tap(image.GetNode());
    EXPECT_TRUE(image.press);
}

TEST_F(CoveredCameraCanvas, ReceivesTouchesOnlyWhileCameraIsEnabled) {
    overlay.SetActive(false);
    camera.SetEnabled(false);
    finger.Tap(image.GetNode());
    EXPECT_FALSE(image.press);
    camera.SetEnabled(true);
    finger.Tap(image.GetNode());
    EXPECT_TRUE(image.press);
}

TEST_F(OwnTemplates, CanvasCanReferToCamera) {
    const Node& stage = Load(R"({
        "/Eye": {"Camera": {}},
        "/Screen": {"Canvas": {"camera": "Eye"}}
    })");
    EXPECT_EQ(stage.Find("Screen")->Get<Canvas>()->GetCamera(), stage.Find("Eye")->Get<Camera>());
}

TEST_F(OwnTemplates, SpecifyTransforms) {
    Write("Stage.json", R"({
        "/Eye": {"position": [0, 2, -5], "Camera": {}},
        "/Screen": {"Canvas": {}, "/Sign": {"rotation": [0, 0, 30], "scale": [2, 2, 1]}}
    })");
    const Node& stage = CreateFromTemplate("Stage");
    EXPECT_EQ(stage.Find("Eye")->transform.Position(), Vector3(0, 2, -5));
    const Transform& signTransform = stage.Find("Screen/Sign")->transform;
    EXPECT_NEAR(signTransform.EulerAngles().z, 30, 1e-3);
    EXPECT_EQ(signTransform.Scale(), Vector3(2, 2, 1));
}

TEST_F(OwnTemplates, FindReturnsOnlyComponentsOfRootObject) {
    Write("Eye.json", R"({"Camera": {"size": 7}})");
    Write("Stage.json", R"({"/Eye": {"Camera": {}}})");
    const auto* const camera = Service<Templates>().Find<Camera>("Eye");
    ASSERT_NE(camera, nullptr);
    EXPECT_EQ(camera->size, 7);
    EXPECT_EQ(Service<Templates>().Find<Camera>("Stage"), nullptr);
}

TEST_F(OwnTemplates, FindReturnsNullForUnknownTemplate) {
    EXPECT_EQ(Service<Templates>().Find<Camera>("Nothing"), nullptr);
}

}  // namespace
}  // namespace ruvo::host
