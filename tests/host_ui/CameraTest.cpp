#include <glm/geometric.hpp>

#include "host/render/Cameras.h"
#include "host/ui/EventSystem.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

struct CameraTest : UiTest {
    CameraTest() { Service<Screen>().Resize({1000, 2000}); }
    Camera& camera = CreateNode("eye").Add<Camera>();
};

TEST_F(CameraTest, RaysAndScreenPositionsMatch) {
    camera.GetNode().transform.SetPosition({0, 0, -10});
    ExpectNear(camera.ScreenToRay({500, 1000}).origin, {0, 0, -9.7f});
    ExpectNear(camera.ScreenToRay({500, 1000}).direction, {0, 0, 1});
    camera.fieldOfView = 90;
    ExpectNear(camera.ScreenToRay({500, 2000}).direction, glm::normalize(Vector3(0, 1, 1)));
    ExpectNear(camera.ScreenToRay({1000, 1000}).direction, glm::normalize(Vector3(0.5f, 0, 1)));
    ExpectNear(camera.WorldToScreen({5, 10, 0}), {1000, 2000, 10});

    // The camera's image always fills the window.
    Service<Screen>().Resize({2000, 1000});
    ExpectNear(camera.WorldToScreen({20, 10, 0}), {2000, 1000, 10});

    camera.isOrthographic = true;
    camera.size = 4;
    const Ray cornerRay = camera.ScreenToRay({0, 0});
    ExpectNear(cornerRay.origin, {-8, -4, -9.7f});
    EXPECT_EQ(cornerRay.direction, Vector3(0, 0, 1));
    camera.GetNode().transform.SetEulerAngles({0, 90, 0});
    ExpectNear(camera.ScreenToRay({2000, 500}).direction, {1, 0, 0});
    ExpectNear(camera.WorldToScreen({3, 0, -18}), {2000, 500, 3});
}

TEST_F(CameraTest, ViewportCanBePartOfScreen) {
    camera.viewport = {{0, 0.5f}, {1, 1}};
    ExpectNear(camera.WorldToScreen({0, 0, 9}), {500, 1500, 9});
    ExpectNear(camera.WorldToViewport({0, 0, 9}), {0.5f, 0.5f, 9});
    ExpectNear(camera.ScreenToRay({500, 1500}).direction, {0, 0, 1});
    camera.GetNode().transform.SetPosition({5, 1, 3});
    camera.GetNode().transform.SetEulerAngles({20, 130, 5});
    for (const bool isOrthographic : {false, true}) {
        camera.isOrthographic = isOrthographic;
        const Vector3 worldPosition = camera.ScreenToWorld({200, 1100, 7});
        ExpectNear(camera.WorldToScreen(worldPosition), {200, 1100, 7});
        ExpectNear(camera.ViewportToWorld(camera.WorldToViewport(worldPosition)), worldPosition);
        const Vector4 clipPosition = camera.ViewProjection() * Vector4(worldPosition, 1);
        ExpectNear(Vector3(Vector2(clipPosition) / clipPosition.w, 0), {-0.6f, -0.8f, 0});
    }
}

TEST_F(CameraTest, TopInsetShrinksVisibleArea) {
    const Vector3 worldPosition = camera.ScreenToWorld({300, 500, 7});
    camera.topInset = 0.25f;
    ExpectNear(camera.WorldToScreen(worldPosition), {350, 375, 7});
    ExpectNear(camera.ScreenToWorld({350, 375, 7}), worldPosition);
    ExpectNear(camera.ScreenToRay({500, 750}).direction, {0, 0, 1});
    const Vector4 clipPosition = camera.ViewProjection() * Vector4(worldPosition, 1);
    ExpectNear(Vector3(Vector2(clipPosition) / clipPosition.w, 0), {-0.3f, -0.625f, 0});
    EXPECT_TRUE(camera.IsSphereInView(camera.ScreenToWorld({500, 1990, 7}), 0.01f));
}

TEST_F(CameraTest, CamerasRenderInDepthOrderAndRaiseEvents) {
    auto& cameras = Service<Cameras>();
    EXPECT_EQ(cameras.Main(), nullptr);
    camera.GetNode().tag = "MainCamera";
    EXPECT_EQ(cameras.Main(), &camera);
    camera.sortingOrder = 2;
    auto& lowerCamera = CreateNode("below").Add<Camera>();
    std::string renderOrder;
    const auto lowerSubscription = lowerCamera.Rendered.Subscribe([&] {
        renderOrder += "below ";
        throw std::runtime_error("This is logged.");
    });
    const auto second = camera.Rendered.Subscribe([&] { renderOrder += "above "; });
    app.AdvanceFrame();
    EXPECT_EQ(renderOrder, "below above ");
    camera.SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_EQ(renderOrder, "below above below ");
    EXPECT_EQ(cameras.Main(), nullptr);
}

TEST_F(CameraTest, CameraCanvasIsPositionedInWorldSpace) {
    // On such a tall screen, the width determines the size of a canvas unit.
    Service<Screen>().Resize({1000, 2400});
    auto& canvasComponent = *canvas.Get<Canvas>();
    Node& box = MakeNode<Image>("box", &canvas, {100, 40}, {200, 300});
    const RectTransform& rect = *RectTransform::Of(&box);
    const Vector2 screenPosition = rect.LocalToScreen({50, 20});

    canvasComponent.SetCamera(&camera);
    canvasComponent.SetPlaneDistance(2);
    Transform& cameraTransform = camera.GetNode().transform;
    cameraTransform.SetPosition({5, 1, 3});
    cameraTransform.SetEulerAngles({20, 130, 5});
    for (const bool isOrthographic : {false, true}) {
        camera.isOrthographic = isOrthographic;
        ExpectNear(Vector3(rect.LocalToScreen({50, 20}), 0), Vector3(screenPosition, 0));
        ExpectNear(Vector3(rect.ScreenToLocal(screenPosition), 0), {50, 20, 0});
        ExpectNear(Vector3(rect.ScreenToLocal(screenPosition, &camera), 0), {50, 20, 0});
        ExpectNear(canvas.transform.WorldPosition(),
                   Vector3(5, 1, 3) + cameraTransform.Forward() * 2.0f);
        ExpectNear(camera.WorldToScreen(box.transform.WorldPosition()),
                   Vector3(rect.LocalToScreen(), 2));
    }
}

TEST_F(CameraTest, CameraMovementDoesNotRebuildDrawList) {
    auto& canvases = Service<Canvases>();
    canvas.Get<Canvas>()->SetCamera(&camera);
    Node& box = MakeNode<Image>("box", &canvas, {100, 100});
    const uint64_t initialVersion = canvases.UpdateDrawList().version;
    camera.GetNode().transform.SetPosition({1, 2, 3});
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

TEST_F(CameraTest, CameraCanvasReceivesTouches) {
    struct Listener : Component, PointerDownHandler {
        void OnPointerDown(const PointerPtr& newPointer) override { pointer = newPointer; }
        PointerPtr pointer;
    };
    auto& listener = *MakeNode<Image, Listener>("seen", &canvas, {100, 100}).Get<Listener>();
    Node& overlay = CreateNode<Canvas>("over");
    Node& overlayImage = MakeNode<Image, Listener>("cover", &overlay, {50, 50});
    canvas.Get<Canvas>()->SetCamera(&camera);
    canvas.Get<Canvas>()->SetSortingOrder(100);

    Finger finger;
    finger.Tap(overlayImage);
    EXPECT_FALSE(listener.pointer);
    EXPECT_FALSE(overlayImage.Get<Listener>()->pointer->pressCamera);

    // An object scaled to zero covers nothing.
    overlayImage.transform.SetScale(Vector3(0));
    app.RunFor(0.5);
    finger.Press("Canvas/seen");
    ASSERT_TRUE(listener.pointer);
    EXPECT_EQ(listener.pointer->pressCamera, &camera);
    overlayImage.transform.SetScale(Vector3(1));
    app.AdvanceFrame();
    EXPECT_EQ(listener.pointer->pressCamera, &camera);
    EXPECT_EQ(listener.pointer->hoverCamera, nullptr);
    finger.Release();

    listener.pointer = nullptr;
    overlay.SetActive(false);
    camera.SetEnabled(false);
    finger.Tap(listener.GetNode());
    EXPECT_FALSE(listener.pointer);
}

TEST_F(CameraTest, EventSystemCanBeReplaced) {
    Node& box = MakeNode<Image>("box", &canvas, {100, 100});
    auto& eventSystem = EventSystem::Current();
    Finger finger;
    finger.Press(Finger::GetCenter(box));
    EXPECT_TRUE(eventSystem.IsPointerOverUi(0));
    {
        EventSystem other;
        EventSystem::SetCurrent(&other);
        EXPECT_EQ(&EventSystem::Current(), &other);
        finger.Release();
        finger.Press(Finger::GetCenter(box));
        EXPECT_TRUE(other.IsPointerOverUi(0));
        EXPECT_FALSE(eventSystem.IsPointerOverUi(0));
    }
    EXPECT_EQ(&EventSystem::Current(), &eventSystem);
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

    auto& templates = Service<Templates>();
    EXPECT_EQ(templates.Find<Camera>("Stage"), nullptr);
    EXPECT_EQ(templates.Find<Camera>("Nothing"), nullptr);
    Write("Eye.json", R"({ "Camera": { "size": 7 } })");
    EXPECT_EQ(Clone(*templates.Find<Camera>("Eye")).size, 7);
}

}  // namespace
}  // namespace ruvo::host
