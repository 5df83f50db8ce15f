#include <gmock/gmock.h>

#include <glm/geometric.hpp>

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
    ExpectNear(camera.ScreenToRay({500, 2000}).direction, glm::normalize(Vector3(0, 1, 1)));
    ExpectNear(camera.ScreenToRay({1000, 1000}).direction, glm::normalize(Vector3(0.5f, 0, 1)));
    ExpectNear(camera.WorldToScreen({5, 10, 10}), {1000, 2000, 10});

    // On a wide screen, it sees twice as far to each side as ahead.
    Service<Screen>().Resize({2000, 1000});
    ExpectNear(camera.WorldToScreen({20, 10, 10}), {2000, 1000, 10});
}

TEST_F(CameraTest, OrthographicRaysAreParallel) {
    // The camera sees 4 units up and 8 units to each side.
    Service<Screen>().Resize({2000, 1000});
    camera.isOrthographic = true;
    camera.size = 4;
    cameraTransform.SetPosition({0, 0, -10});
    const Ray cornerRay = camera.ScreenToRay({0, 0});
    ExpectNear(cornerRay.origin, {-8, -4, -10 + nearPlane});
    EXPECT_EQ(cornerRay.direction, Vector3(0, 0, 1));

    // Turns the camera to the right, so that it looks along the x axis.
    cameraTransform.SetEulerAngles({0, 90, 0});
    ExpectNear(camera.ScreenToRay({2000, 500}).direction, {1, 0, 0});
    ExpectNear(camera.WorldToScreen({3, 0, -10 - 8}), {2000, 500, 3});
}

/// A fixture with a camera that only fills the upper half of the screen.
struct UpperHalfCamera : CameraTest {
    UpperHalfCamera() { camera.viewport = {{0, 0.5f}, {1, 1}}; }
};

TEST_F(UpperHalfCamera, LooksAtCenterOfItsViewport) {
    const Vector2 viewportCenter(500, 1500);
    ExpectNear(camera.ScreenToRay(viewportCenter).direction, {0, 0, 1});
    ExpectNear(camera.WorldToScreen({0, 0, 9}), Vector3(viewportCenter, 9));
    ExpectNear(camera.WorldToViewport({0, 0, 9}), {0.5f, 0.5f, 9});
}

TEST_F(UpperHalfCamera, ConversionsMatchRenderedPosition) {
    cameraTransform.SetPosition({5, 1, 3});
    cameraTransform.SetEulerAngles({20, 130, 5});
    // The point is 20% from the viewport's left edge and 10% from its bottom edge.
    const Vector3 screenPosition(200, 1100, 7);
    for (const bool isOrthographic : {false, true}) {
        SCOPED_TRACE(isOrthographic ? "orthographic" : "perspective");
        camera.isOrthographic = isOrthographic;
        const Vector3 worldPosition = camera.ScreenToWorld(screenPosition);
        ExpectNear(camera.WorldToScreen(worldPosition), screenPosition);
        ExpectNear(camera.ViewportToWorld(camera.WorldToViewport(worldPosition)), worldPosition);
        ExpectNear(GetClipPosition(worldPosition), {-0.6f, -0.8f});
    }
}

TEST_F(CameraTest, TopInsetShrinksVisibleArea) {
    const Vector3 worldPosition = camera.ScreenToWorld({500 - 200, 1000 - 400, 7});

    camera.topInset = 0.25f;

    // The view shrinks to three quarters. Its centre is now at a height of 750 pixels.
    ExpectNear(camera.ScreenToRay({500, 750}).direction, {0, 0, 1});
    const Vector3 screenPosition(500 - 150, 750 - 300, 7);
    ExpectNear(camera.WorldToScreen(worldPosition), screenPosition);
    ExpectNear(camera.ScreenToWorld(screenPosition), worldPosition);
    ExpectNear(GetClipPosition(worldPosition), {-0.3f, -0.55f});
    EXPECT_TRUE(camera.IsSphereInView(camera.ScreenToWorld({500, 1990, 7}), 0.01f))
        << "objects behind the inset are still rendered";
}

TEST_F(CameraTest, MainCameraIsEnabledAndHasTag) {
    const auto& cameras = Service<Cameras>();
    EXPECT_EQ(cameras.Main(), nullptr);
    camera.GetNode().tag = "MainCamera";
    EXPECT_EQ(cameras.Main(), &camera);
    camera.SetEnabled(false);
    EXPECT_EQ(cameras.Main(), nullptr);
}

TEST_F(CameraTest, EnabledCamerasRenderInSortingOrder) {
    auto& lowerCamera = CreateNode("Lower camera").Add<Camera>();
    camera.sortingOrder = 2;
    std::vector<std::string> renderedCameras;
    const auto lowerSubscription = lowerCamera.Rendered.Subscribe([&] {
        renderedCameras.push_back("lower");
        throw std::runtime_error("This must not affect the other camera.");
    });
    const auto upperSubscription =
        camera.Rendered.Subscribe([&] { renderedCameras.push_back("upper"); });
    app.AdvanceFrame();
    EXPECT_THAT(renderedCameras, ElementsAre("lower", "upper"));

    camera.SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_THAT(renderedCameras, ElementsAre("lower", "upper", "lower"));
}

TEST_F(CameraTest, CameraCanvasLooksLikeOverlayAtPlaneDistance) {
    // On such a tall screen, the width determines the size of a canvas unit.
    Service<Screen>().Resize({1000, 2400});
    Node& box = MakeNode<Image>("box", &canvas, {100, 40}, {200, 300});
    const RectTransform& rect = *RectTransform::Of(&box);
    const Vector2 corner(50, 20);
    const Vector2 overlayPosition = rect.LocalToScreen(corner);

    constexpr float planeDistance = 2;
    canvas.Get<Canvas>()->SetCamera(&camera);
    canvas.Get<Canvas>()->SetPlaneDistance(planeDistance);
    cameraTransform.SetPosition({5, 1, 3});
    cameraTransform.SetEulerAngles({20, 130, 5});
    for (const bool isOrthographic : {false, true}) {
        SCOPED_TRACE(isOrthographic ? "orthographic" : "perspective");
        camera.isOrthographic = isOrthographic;
        // The canvas is in front of the camera.
        ExpectNear(canvas.transform.WorldPosition(),
                   cameraTransform.Position() + cameraTransform.Forward() * planeDistance);
        ExpectNear(camera.WorldToScreen(box.transform.WorldPosition()),
                   Vector3(rect.LocalToScreen(), planeDistance));
        // On the screen, it looks the same as without a camera.
        ExpectNear(rect.LocalToScreen(corner), overlayPosition, 0.01f);
        ExpectNear(rect.ScreenToLocal(overlayPosition), corner, 0.01f);
        ExpectNear(rect.ScreenToLocal(overlayPosition, &camera), corner, 0.01f);
    }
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
    RectTransform& box = *RectTransform::Of(&MakeNode<Image>("box", &canvas, {100, 100}));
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
    // An object scaled to zero covers nothing.
    cover.GetNode().transform.SetScale(Vector3(0));
    finger.Press("Canvas/Image");
    ASSERT_TRUE(image.press);
    EXPECT_EQ(image.press->pressCamera, &camera);

    cover.GetNode().transform.SetScale(Vector3(1));
    app.AdvanceFrame();
    EXPECT_EQ(image.press->pressCamera, &camera);
    EXPECT_EQ(image.press->hoverCamera, nullptr) << "the finger is now over the overlay";
}

TEST_F(CoveredCameraCanvas, DisabledCameraReceivesNoTouches) {
    overlay.SetActive(false);
    camera.SetEnabled(false);
    finger.Tap(image.GetNode());
    EXPECT_FALSE(image.press);
}

TEST_F(CameraTest, EventSystemCanBeReplaced) {
    MakeNode<Image>("box", &canvas, {100, 100});
    auto& eventSystem = EventSystem::Current();
    Finger finger;
    finger.Press("Canvas/box");
    EXPECT_TRUE(eventSystem.IsPointerOverUi(0));
    {
        EventSystem replacement;
        EventSystem::SetCurrent(&replacement);
        EXPECT_EQ(&EventSystem::Current(), &replacement);
        finger.Release();
        finger.Press("Canvas/box");
        EXPECT_TRUE(replacement.IsPointerOverUi(0));
        EXPECT_FALSE(eventSystem.IsPointerOverUi(0));
    }
    EXPECT_EQ(&EventSystem::Current(), &eventSystem) << "the replacement has been destroyed";
}

TEST_F(TemplateFiles, CreateCamerasAndWorldObjects) {
    Write("Stage.json", R"({
        "/Eye": { "position": [0, 2, -5], "rotation": [10, 0, 0], "Camera": {
            "orthographic": true, "size": 3, "background": "#203040" } },
        "/Screen": { "Canvas": { "camera": "Eye", "planeDistance": 1 },
            "/Sign": { "width": 100, "rotation": [0, 0, 30], "scale": [2, 2, 1] } }
    })");
    Node& stage = CreateFromTemplate("Stage");
    const auto& camera = *stage.GetInChildren<Camera>();
    EXPECT_EQ(camera.GetNode().transform.Position(), Vector3(0, 2, -5));
    EXPECT_EQ(stage.GetInChildren<Canvas>()->GetCamera(), &camera);
    const Transform& signTransform = stage.Find("Screen/Sign")->transform;
    EXPECT_NEAR(signTransform.EulerAngles().z, 30, 1e-3);
    EXPECT_EQ(signTransform.Scale(), Vector3(2, 2, 1));
}

TEST_F(TemplateFiles, FindIgnoresComponentsOfChildren) {
    Write("Eye.json", R"({ "Camera": { "size": 7 } })");
    Write("Stage.json", R"({ "/Eye": { "Camera": {} } })");
    auto& templates = Service<Templates>();
    EXPECT_EQ(Clone(*templates.Find<Camera>("Eye")).size, 7);
    EXPECT_EQ(templates.Find<Camera>("Stage"), nullptr);
    EXPECT_EQ(templates.Find<Camera>("Nothing"), nullptr) << "this template doesn't exist";
}

}  // namespace
}  // namespace ruvo::host
