#include <SDL2/SDL.h>

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "app/waiting/Components.h"
#include "host/device/Input.h"
#include "host/render/Cameras.h"
#include "host/render/ModelRenderer.h"
#include "host/ui/Selectable.h"
#include "host/window/Sdl3.h"
#include "host/window/Window.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// A fixture that opens windows off-screen.
struct Offscreen : testing::Test {
    Offscreen() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        StartUi();
    }
    Window& Open(int width, int height) {
        return currentWindow.emplace(Window::Options{.width = width, .height = height});
    }

    Application app;
    std::optional<Window> currentWindow;
};
using Pictures = Offscreen;
using Windows = Offscreen;

/// Returns the fraction of pixels that differ clearly. Drivers may round colours differently.
double GetDifferenceRatio(const Bitmap& a, const Bitmap& b) {
    if (a.width != b.width || a.height != b.height) return 1;
    constexpr int tolerance = 24;
    std::size_t different = 0;
    for (std::size_t i = 0; i < a.data.size(); ++i) {
        int maxDifference = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            const int firstChannel = a.data[i] >> shift & 0xff, other = b.data[i] >> shift & 0xff;
            maxDifference = std::max(maxDifference, std::abs(firstChannel - other));
        }
        different += maxDifference > tolerance ? 1 : 0;
    }
    return static_cast<double>(different) / static_cast<double>(a.data.size());
}

/// Renders pages of the gallery and compares them with reference images.
TEST_F(Pictures, MatchReferenceImages) {
    RegisterComponents();
    RegisterWaitingComponents();
    MainApplication::Instance();
    Service<Assets>().Add("tools/gallery/assets");
    Window& window = Open(352, 627);
    window.SetFrameCaptureEnabled(true);
    const auto compare = [&](const std::string& name) {
        app.RunFor(0.2);
        const std::string referencePath = "tests/ui/pictures/" + name + ".png";
        const auto outputPath = std::filesystem::temp_directory_path() / (name + ".png");
        const bool hasReference = std::filesystem::exists(referencePath);
        const double difference =
            hasReference ? GetDifferenceRatio(window.LastFrame(), LoadBitmap(referencePath)) : 1;
        if (difference > 0.002) SaveImage(window.LastFrame(), outputPath);
        EXPECT_LE(difference, 0.002)
            << "If the new image " << outputPath << " is correct, copy it to " << referencePath;
    };

    const Node& screen = *CreateFromTemplate("Gallery").Find("Screen");
    Node& pages = *screen.Find("Pages");
    for (const std::string name : {"Texts", "Lists", "Controls"}) {
        while (pages.ChildCount() > 0) pages.Child(0).DestroyImmediate();
        CreateFromTemplate("Gallery/" + name, &pages);
        screen.Find("Tabs/" + name)->Get<Toggle>()->SetIsOn(true);
        compare(name);
    }
    auto& input = Service<Input>();
    Finger().Tap("Gallery/Screen/Pages/Controls/Content/Name");
    input.Type("Mochi và bạn 小明");
    for (int i = 0; i < 3; ++i)
        input.Type(KeyboardEvent{.text = {}, .key = Key::Left, .isShiftHeld = true});
    compare("Typing");
}

TEST_F(Windows, ArePausedWhenMinimisedOrClosed) {
    struct PauseRecorder : Component {
        void OnPaused(bool isPaused) override { pauseEvents += isPaused ? 'p' : 'r'; }
        std::string pauseEvents;
    };
    Window& window = Open(100, 100);
    const auto& recorder = CreateNode("Sleeper").Add<PauseRecorder>();
    window.ProcessEvents();
    for (const int event : {SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_HIDDEN,
                            SDL_WINDOWEVENT_SHOWN, SDL_WINDOWEVENT_RESTORED}) {
        SDL_Event sdlEvent{};
        sdlEvent.window.type = SDL_WINDOWEVENT;
        sdlEvent.window.event = static_cast<uint8_t>(event);
        SDL_PushEvent(&sdlEvent);
    }
    window.ProcessEvents();
    EXPECT_EQ(recorder.pauseEvents, "pr");
    SDL_Event quitEvent{};
    quitEvent.type = SDL_QUIT;
    SDL_PushEvent(&quitEvent);
    window.Run();
    EXPECT_EQ(recorder.pauseEvents, "prp");
}

TEST_F(Windows, LateInputMethodTextArrivesOnce) {
    if (IsSdl3()) GTEST_SKIP() << "SDL3 doesn't accept text events from programs";
    Window& window = Open(100, 100);
    auto& input = Service<Input>();
    std::string receivedInput;
    const auto processEvent = [&](SDL_Event event) {
        SDL_PushEvent(&event);
        window.ProcessEvents();
        app.AdvanceFrame();
        for (const KeyboardEvent& typing : input.KeyEvents()) {
            receivedInput += typing.text + (typing.isComposing    ? "… "
                                            : typing.text.empty() ? "key "
                                                                  : " ");
        }
    };
    const auto text = [&](SDL_EventType type, std::string_view word) {
        SDL_Event event{};
        event.type = type;
        word.copy(type == SDL_TEXTINPUT ? event.text.text : event.edit.text, word.size());
        processEvent(event);
    };
    SDL_Event enter{};
    enter.type = SDL_KEYDOWN;
    enter.key.keysym.sym = SDLK_RETURN;

    auto& events = Service<EventSystem>();
    Node& firstNode = CreateNode("first");
    Node& second = CreateNode("second");
    events.SetFocus(firstNode);
    app.AdvanceFrame();
    text(SDL_TEXTEDITING, "chao");
    text(SDL_TEXTEDITING, "chào");
    processEvent(enter);
    // This also works if the next field already has keyboard focus.
    events.ReleaseFocus(firstNode);
    app.AdvanceFrame();
    window.ProcessEvents();
    events.SetFocus(second);
    app.AdvanceFrame();
    text(SDL_TEXTEDITING, "");
    text(SDL_TEXTINPUT, "chào");
    text(SDL_TEXTEDITING, "chào");
    text(SDL_TEXTINPUT, "chào");
    EXPECT_EQ(receivedInput, "chao… chào… key chào… chào ");
}

TEST_F(Windows, ShortcutsWorkWithNonLatinKeyboards) {
    if (IsSdl3()) GTEST_SKIP() << "SDL3 doesn't accept text events from programs";
    Window& window = Open(100, 100);
    Service<EventSystem>().SetFocus(CreateNode("field"));
    app.AdvanceFrame();
    SDL_Event paste{};
    paste.type = SDL_KEYDOWN;
    paste.key.keysym.scancode = SDL_SCANCODE_V;
    paste.key.keysym.sym = 0x43c;
    paste.key.keysym.mod = KMOD_LCTRL;
    SDL_Event textEvent{};
    textEvent.type = SDL_TEXTINPUT;
    std::string_view("м").copy(textEvent.text.text, 2);
    for (SDL_Event* const event : {&paste, &textEvent, &textEvent}) SDL_PushEvent(event);
    window.ProcessEvents();
    app.AdvanceFrame();
    const auto& keyEvents = Service<Input>().KeyEvents();
    ASSERT_EQ(keyEvents.size(), 2);
    EXPECT_EQ(keyEvents[0].command, 'v');
    EXPECT_EQ(keyEvents[1].text, "м") << "the second letter is normal text";
}

TEST_F(Windows, DistinguishHeldFromPressedKeys) {
    Window& window = Open(100, 100);
    for (const bool isHeld : {false, true}) {
        SDL_Event escape{};
        escape.type = SDL_KEYDOWN;
        escape.key.keysym.sym = SDLK_ESCAPE;
        escape.key.repeat = isHeld;
        SDL_PushEvent(&escape);
        window.ProcessEvents();
        app.AdvanceFrame();
        EXPECT_NE(Service<Input>().WasKeyPressed(Key::Back), isHeld);
    }
}

TEST_F(Pictures, MasksCanHaveRoundedCorners) {
    Window& window = Open(100, 100);
    window.SetFrameCaptureEnabled(true);
    Node& canvas = CreateNode<Canvas>("Canvas");
    canvas.Get<Canvas>()->SetReferenceSize({100, 100});
    Node& mask = CreateNode<Mask>("Mask", &canvas);
    RectTransform::Of(&mask)->SetSizeDelta({60, 40});
    mask.Get<Mask>()->SetCornerRadius(100);
    RectTransform::Of(&CreateNode<Image>("Portrait", &mask))->SetSizeDelta({90, 90});
    app.AdvanceFrame();
    const auto getPixel = [&](int x, int y) { return window.LastFrame().Row(y)[x]; };
    constexpr uint32_t white = 0xffffffff, black = 0xff000000;
    EXPECT_EQ(getPixel(50, 31), white);
    EXPECT_EQ(getPixel(21, 50), white);
    EXPECT_EQ(getPixel(21, 31), black);
    EXPECT_EQ(getPixel(78, 68), black);
    EXPECT_EQ(getPixel(50, 28), black);
}

TEST_F(Pictures, RotatedImagesHaveSmoothEdges) {
    Window& window = Open(100, 100);
    window.SetFrameCaptureEnabled(true);
    Node& canvas = CreateNode<Canvas>("Canvas");
    canvas.Get<Canvas>()->SetReferenceSize({100, 100});
    Node& node = CreateNode<Image>("Image", &canvas);
    RectTransform::Of(&node)->SetSizeDelta({90, 60});
    node.transform.SetEulerAngles({0, 0, 10});
    auto& image = *node.Get<Image>();
    image.SetColor({1, 1, 1, 0.5f});
    for (const SpritePtr& sprite : {SpritePtr(), FindSprite("Frames/Pill")}) {
        image.SetSprite(sprite);
        app.AdvanceFrame();
        int maxStep = 0;
        for (int y = 0; y < 100; ++y) {
            const uint32_t* const row = window.LastFrame().Row(y);
            for (int x = 35; x < 65; ++x) {
                maxStep = std::max(maxStep, std::abs(int(row[x] & 0xff) - int(row[x + 1] & 0xff)));
            }
        }
        // A jagged edge or a seam would differ by 64 or more.
        EXPECT_LT(maxStep, 50) << (sprite ? "a frame" : "plain colour");
    }
}

TEST_F(Pictures, InterfaceCanShowCapturedScreen) {
    Window& window = Open(200, 100);
    window.SetFrameCaptureEnabled(true);
    const auto addBox = [](Node& canvas, Color color, Vector2 position) -> Image& {
        Node& node = CreateNode<Image>("Box", &canvas);
        RectTransform::Of(&node)->SetAnchoredPosition(position);
        RectTransform::Of(&node)->SetSizeDelta(Vector2(400));
        node.Get<Image>()->SetColor(color);
        return *node.Get<Image>();
    };
    auto& camera = CreateNode("Eye").Add<Camera>();
    camera.background = Color{0, 0, 1, 1};
    Node& scene = CreateNode<Canvas>("Scene");
    scene.Get<Canvas>()->SetCamera(&camera);
    addBox(scene, {0, 1, 0, 1}, {0, 0});
    Node& interface = CreateNode<Canvas>("Interface");
    Image& coverImage = addBox(interface, {1, 0, 0, 1}, {0, 0});

    const auto texture = std::make_shared<Texture>(Bitmap(1, 1));
    const auto sprite = std::make_shared<Sprite>("Screen", texture);
    {
        const auto grab =
            camera.Rendered.Subscribe([&] { texture->Replace(Service<Cameras>().ReadScreen()); });
        app.AdvanceFrame();
    }
    const auto getPixel = [&](int x, int y) { return window.LastFrame().Row(y)[x]; };
    constexpr uint32_t red = 0xff0000ff, green = 0xff00ff00, blue = 0xffff0000;
    EXPECT_EQ(getPixel(100, 50), red);
    EXPECT_EQ(getPixel(20, 50), blue);

    // Shows the copied screen in place of the red cover.
    EXPECT_EQ(sprite->Width(), 200);
    coverImage.SetColor(white);
    coverImage.SetSprite(sprite);
    scene.SetActive(false);
    app.AdvanceFrame();
    EXPECT_EQ(getPixel(100, 50), green);
    EXPECT_EQ(getPixel(86, 50), blue);
}

TEST_F(Pictures, CamerasRenderToScreenAndTextures) {
    Window& window = Open(100, 200);
    window.SetFrameCaptureEnabled(true);
    const auto makeBall = [](std::string name, Vector3 position, const char* color) {
        Node& node = CreateNode<ModelRenderer>(std::move(name));
        ModelDescription ball;
        ball.colors["own"] = *ParseColor(color);
        Shape& shape = ball.pieces.emplace_back();
        shape.color = "own";
        shape.size = Vector3(0.5f);
        shape.glow = 1;
        node.Get<ModelRenderer>()->SetModel(std::make_shared<Model>(ball));
        node.transform.SetPosition(position);
        return &node;
    };
    makeBall("near", {0, 0, 5}, "#ff0000");
    makeBall("far", {0.2f, 0, 8}, "#00ff00");
    Node& blueBall = *makeBall("above", {0, 1.5f, 9}, "#0000ff");
    blueBall.layer = "Above";
    auto& firstCamera = CreateNode("first").Add<Camera>();
    firstCamera.background = *ParseColor("#102030");
    firstCamera.layers = {"Default"};
    const auto pixel = [&](int x, int y) { return window.LastFrame().Row(y)[x] & 0xffffff; };
    app.AdvanceFrame();
    EXPECT_EQ(pixel(50, 100), 0x0000ffu);
    EXPECT_EQ(pixel(5, 5), 0x302010u);

    // The second camera draws over the first one's image, but ignores its depth.
    auto& second = CreateNode("second").Add<Camera>();
    second.layers = {"Above"};
    second.sortingOrder = 1;
    blueBall.transform.SetPosition({0, 0, 9});
    app.AdvanceFrame();
    EXPECT_EQ(pixel(50, 100), 0xff0000u);
    EXPECT_EQ(pixel(5, 5), 0x302010u);

    second.viewport = {{0, 0.5f}, {1, 1}};
    app.AdvanceFrame();
    EXPECT_EQ(pixel(50, 100), 0x0000ffu);
    EXPECT_EQ(pixel(50, 50), 0xff0000u);

    // Shows the second camera's image in the interface.
    second.viewport = {{0, 0}, {1, 1}};
    second.renderTarget = std::make_shared<Texture>(Bitmap(64, 64));
    blueBall.transform.SetPosition({0, 2.5f, 9});
    Node& canvas = CreateNode<Canvas>("canvas");
    Node& image = CreateNode<RawImage>("image", &canvas);
    image.Get<RawImage>()->SetTexture(second.renderTarget);
    RectTransform::Of(&image)->SetSize({627, 627});
    app.AdvanceFrame();
    EXPECT_EQ(pixel(50, 100), 0x0000ffu);
    EXPECT_EQ(pixel(50, 78), 0xff0000u);
}

}  // namespace
}  // namespace ruvo::host
