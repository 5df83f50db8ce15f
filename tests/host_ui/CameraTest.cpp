#include <glm/geometric.hpp>

#include "host/render/Cameras.h"
#include "host/ui/EventSystem.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

struct CameraTest : Interface {
    CameraTest() { Service<Screen>().Resize({1000, 2000}); }
    Camera& camera = CreateNode("eye").Add<Camera>();
};

TEST_F(CameraTest, RaysAndScreenPositionsMatch) {
    camera.GetNode().transform.SetPosition({0, 0, -10});
    ExpectNear(camera.RayThrough({500, 1000}).origin, {0, 0, -9.7f});
    ExpectNear(camera.RayThrough({500, 1000}).direction, {0, 0, 1});
    camera.fieldOfView = 90;
    ExpectNear(camera.RayThrough({500, 2000}).direction, glm::normalize(Vector3(0, 1, 1)));
    ExpectNear(camera.RayThrough({1000, 1000}).direction, glm::normalize(Vector3(0.5f, 0, 1)));
    ExpectNear(camera.ToScreen({5, 10, 0}), {1000, 2000, 10});

    // The camera's image always fills the window.
    Service<Screen>().Resize({2000, 1000});
    ExpectNear(camera.ToScreen({20, 10, 0}), {2000, 1000, 10});

    camera.orthographic = true;
    camera.size = 4;
    const Ray corner = camera.RayThrough({0, 0});
    ExpectNear(corner.origin, {-8, -4, -9.7f});
    EXPECT_EQ(corner.direction, Vector3(0, 0, 1));
    camera.GetNode().transform.SetEulerAngles({0, 90, 0});
    ExpectNear(camera.RayThrough({2000, 500}).direction, {1, 0, 0});
    ExpectNear(camera.ToScreen({3, 0, -18}), {2000, 500, 3});
}

TEST_F(CameraTest, ViewportCanBePartOfScreen) {
    camera.viewport = {{0, 0.5f}, {1, 1}};
    ExpectNear(camera.ToScreen({0, 0, 9}), {500, 1500, 9});
    ExpectNear(camera.ToViewport({0, 0, 9}), {0.5f, 0.5f, 9});
    ExpectNear(camera.RayThrough({500, 1500}).direction, {0, 0, 1});
    camera.GetNode().transform.SetPosition({5, 1, 3});
    camera.GetNode().transform.SetEulerAngles({20, 130, 5});
    for (const bool isOrthographic : {false, true}) {
        camera.orthographic = isOrthographic;
        const Vector3 place = camera.FromScreen({200, 1100, 7});
        ExpectNear(camera.ToScreen(place), {200, 1100, 7});
        ExpectNear(camera.FromViewport(camera.ToViewport(place)), place);
        const Vector4 seen = camera.ViewProjection() * Vector4(place, 1);
        ExpectNear(Vector3(Vector2(seen) / seen.w, 0), {-0.6f, -0.8f, 0});
    }
}

TEST_F(CameraTest, HeadroomShrinksTheFramedArea) {
    const Vector3 place = camera.FromScreen({300, 500, 7});
    camera.headroom = 0.25f;
    ExpectNear(camera.ToScreen(place), {350, 375, 7});
    ExpectNear(camera.FromScreen({350, 375, 7}), place);
    ExpectNear(camera.RayThrough({500, 750}).direction, {0, 0, 1});
    const Vector4 seen = camera.ViewProjection() * Vector4(place, 1);
    ExpectNear(Vector3(Vector2(seen) / seen.w, 0), {-0.3f, -0.625f, 0});
    EXPECT_TRUE(camera.IsInView(camera.FromScreen({500, 1990, 7}), 0.01f));
}

TEST_F(CameraTest, CamerasRenderByDepthAndRaiseEvent) {
    auto& cameras = Service<Cameras>();
    EXPECT_EQ(cameras.Main(), nullptr);
    camera.GetNode().tag = "MainCamera";
    EXPECT_EQ(cameras.Main(), &camera);
    camera.depth = 2;
    auto& below = CreateNode("below").Add<Camera>();
    std::string diary;
    const auto first = below.Rendered.Subscribe([&] {
        diary += "below ";
        throw std::runtime_error("This is logged.");
    });
    const auto second = camera.Rendered.Subscribe([&] { diary += "above "; });
    app.AdvanceFrame();
    EXPECT_EQ(diary, "below above ");
    camera.SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_EQ(diary, "below above below ");
    EXPECT_EQ(cameras.Main(), nullptr);
}

TEST_F(CameraTest, CameraCanvasIsPlacedInWorld) {
    // On such a tall screen, the width determines the size of a canvas unit.
    Service<Screen>().Resize({1000, 2400});
    auto& own = *canvas.Get<Canvas>();
    Node& box = Make<Image>("box", &canvas, {100, 40}, {200, 300});
    const RectTransform& rect = *RectTransform::Of(&box);
    const Vector2 place = rect.ToScreen({50, 20});

    own.SetCamera(&camera);
    own.SetPlaneDistance(2);
    Transform& eye = camera.GetNode().transform;
    eye.SetPosition({5, 1, 3});
    eye.SetEulerAngles({20, 130, 5});
    for (const bool isOrthographic : {false, true}) {
        camera.orthographic = isOrthographic;
        ExpectNear(Vector3(rect.ToScreen({50, 20}), 0), Vector3(place, 0));
        ExpectNear(Vector3(rect.FromScreen(place), 0), {50, 20, 0});
        ExpectNear(Vector3(rect.FromScreen(place, &camera), 0), {50, 20, 0});
        ExpectNear(canvas.transform.WorldPosition(), Vector3(5, 1, 3) + eye.Forward() * 2.0f);
        ExpectNear(camera.ToScreen(box.transform.WorldPosition()), Vector3(rect.ToScreen(), 2));
    }
}

TEST_F(CameraTest, CameraMovementDoesNotRepaintCanvas) {
    auto& canvases = Service<Canvases>();
    canvas.Get<Canvas>()->SetCamera(&camera);
    Node& box = Make<Image>("box", &canvas, {100, 100});
    const uint64_t before = canvases.Paint().version;
    camera.GetNode().transform.SetPosition({1, 2, 3});
    EXPECT_EQ(canvases.Paint().version, before);
    box.transform.SetEulerAngles({0, 0, 10});
    EXPECT_NE(canvases.Paint().version, before);
}

TEST_F(CameraTest, MovementOutsideScreenDoesNotRepaint) {
    auto& canvases = Service<Canvases>();
    RectTransform& box = *RectTransform::Of(&Make<Image>("box", &canvas, {100, 100}));
    box.SetAnchoredPosition({5000, 0});
    const uint64_t before = canvases.Paint().version;
    box.SetAnchoredPosition({5010, 0});
    EXPECT_EQ(canvases.Paint().version, before);
    box.SetAnchoredPosition({10, 0});
    EXPECT_NE(canvases.Paint().version, before);
}

TEST_F(CameraTest, CameraCanvasReceivesTouches) {
    struct Listener : Component, PointerDownHandler {
        void OnPointerDown(const PointerPtr& now) override { pointer = now; }
        PointerPtr pointer;
    };
    auto& heard = *Make<Image, Listener>("seen", &canvas, {100, 100}).Get<Listener>();
    Node& over = CreateNode<Canvas>("over");
    Node& cover = Make<Image, Listener>("cover", &over, {50, 50});
    canvas.Get<Canvas>()->SetCamera(&camera);
    canvas.Get<Canvas>()->SetSortingOrder(100);

    Finger finger;
    finger.Tap(cover);
    EXPECT_FALSE(heard.pointer);
    EXPECT_FALSE(cover.Get<Listener>()->pointer->pressCamera);

    // An object scaled to zero covers nothing.
    cover.transform.SetScale(Vector3(0));
    app.RunFor(0.5);
    finger.Press("Canvas/seen");
    ASSERT_TRUE(heard.pointer);
    EXPECT_EQ(heard.pointer->pressCamera, &camera);
    cover.transform.SetScale(Vector3(1));
    app.AdvanceFrame();
    EXPECT_EQ(heard.pointer->pressCamera, &camera);
    EXPECT_EQ(heard.pointer->enterCamera, nullptr);
    finger.Release();

    heard.pointer = nullptr;
    over.SetActive(false);
    camera.SetEnabled(false);
    finger.Tap(heard.GetNode());
    EXPECT_FALSE(heard.pointer);
}

TEST_F(CameraTest, EventSystemCanBeReplaced) {
    Node& box = Make<Image>("box", &canvas, {100, 100});
    auto& own = EventSystem::Current();
    Finger finger;
    finger.Press(Finger::GetCenter(box));
    EXPECT_TRUE(own.IsOverUi(0));
    {
        EventSystem other;
        EventSystem::SetCurrent(&other);
        EXPECT_EQ(&EventSystem::Current(), &other);
        finger.Release();
        finger.Press(Finger::GetCenter(box));
        EXPECT_TRUE(other.IsOverUi(0));
        EXPECT_FALSE(own.IsOverUi(0));
    }
    EXPECT_EQ(&EventSystem::Current(), &own);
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
    const Transform& sign = stage.Find("Screen/Sign")->transform;
    EXPECT_NEAR(sign.EulerAngles().z, 30, 1e-3);
    EXPECT_EQ(sign.Scale(), Vector3(2, 2, 1));

    auto& templates = Service<Templates>();
    EXPECT_EQ(templates.Find<Camera>("Stage"), nullptr);
    EXPECT_EQ(templates.Find<Camera>("Nothing"), nullptr);
    Write("Eye.json", R"({ "Camera": { "size": 7 } })");
    EXPECT_EQ(Clone(*templates.Find<Camera>("Eye")).size, 7);
}

}  // namespace
}  // namespace ruvo::host
