#include <SDL2/SDL.h>
#include <gmock/gmock.h>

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

using testing::ElementsAre;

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

struct Windows : Offscreen {
    /// Sends an event to the window, and runs a frame.
    void Process(SDL_Event event) {
        SDL_PushEvent(&event);
        window.ProcessEvents();
        app.AdvanceFrame();
    }
    static SDL_Event MakeKeyPress(SDL_Keycode key) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = key;
        return event;
    }
    static SDL_Event MakeTextInput(std::string_view text) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        text.copy(event.text.text, text.size());
        return event;
    }

    Window& window = Open(100, 100);
};

struct Pictures : Offscreen {
    Window& OpenWithCapture(int width, int height) {
        Window& window = Open(width, height);
        window.SetFrameCaptureEnabled(true);
        return window;
    }
    /// Returns the colour of a pixel in the last frame, such as "#ff0000ff" for opaque red.
    std::string GetPixel(int x, int y) {
        const uint32_t pixel = currentWindow->LastFrame().Row(y)[x];
        char text[10];
        std::snprintf(text, sizeof text, "#%02x%02x%02x%02x", pixel & 0xff, pixel >> 8 & 0xff,
                      pixel >> 16 & 0xff, pixel >> 24);
        return text;
    }
    /// Creates a canvas on which one unit equals one pixel of a 100 × 100 window.
    static Node& CreateSmallCanvas() {
        Node& canvas = CreateNode<Canvas>("Canvas");
        canvas.Get<Canvas>()->SetReferenceSize({100, 100});
        return canvas;
    }
};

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

/// Compares a frame with a reference image. If they differ, saves the frame.
void ExpectReferenceImage(const Bitmap& frame, const std::string& name) {
    constexpr double maxDifference = 0.002;
    const std::string referencePath = "tests/ui/pictures/" + name + ".png";
    const auto outputPath = std::filesystem::temp_directory_path() / (name + ".png");
    const bool hasReference = std::filesystem::exists(referencePath);
    const double difference =
        hasReference ? GetDifferenceRatio(frame, LoadBitmap(referencePath)) : 1;
    if (difference > maxDifference) SaveImage(frame, outputPath);
    EXPECT_LE(difference, maxDifference)
        << "If the new image " << outputPath << " is correct, copy it to " << referencePath;
}

/// A fixture with the gallery, which shows one page at a time.
struct GalleryPictures : Pictures {
    GalleryPictures() {
        RegisterComponents();
        RegisterWaitingComponents();
        MainApplication::Instance();
        Service<Assets>().Add("tools/gallery/assets");
        OpenWithCapture(352, 627);
        screen = CreateFromTemplate("Gallery").Find("Screen");
    }
    void ShowPage(const std::string& name) {
        Node& pages = *screen->Find("Pages");
        while (pages.ChildCount() > 0) pages.Child(0).DestroyImmediate();
        CreateFromTemplate("Gallery/" + name, &pages);
        screen->Find("Tabs/" + name)->Get<Toggle>()->SetIsOn(true);
        FinishAnimation();
    }
    void FinishAnimation() { app.RunFor(0.2); }

    Node* screen;
};

TEST_F(GalleryPictures, PagesMatchReferenceImages) {
    for (const std::string page : {"Texts", "Lists", "Controls"}) {
        ShowPage(page);
        ExpectReferenceImage(currentWindow->LastFrame(), page);
    }
}

TEST_F(GalleryPictures, SelectedTextMatchesReferenceImage) {
    ShowPage("Controls");
    Finger().Tap("Gallery/Screen/Pages/Controls/Content/Name");
    auto& input = Service<Input>();
    input.Type("Mochi và bạn 小明");
    const KeyboardEvent selectPreviousCharacter{.text = {}, .key = Key::Left, .isShiftHeld = true};
    for (int i = 0; i < 3; ++i) input.Type(selectPreviousCharacter);
    FinishAnimation();
    ExpectReferenceImage(currentWindow->LastFrame(), "Typing");
}

/// A fixture that records when the game is paused and resumed.
struct WindowPauses : Windows {
    struct Recorder : Component {
        void OnPaused(bool isPaused) override {
            events.emplace_back(isPaused ? "paused" : "resumed");
        }
        std::vector<std::string> events;
    };
    const std::vector<std::string>& events = CreateNode("Sleeper").Add<Recorder>().events;
};

TEST_F(WindowPauses, GameIsPausedWhileWindowIsMinimised) {
    // Several events report the same change.
    for (const int type : {SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_HIDDEN, SDL_WINDOWEVENT_SHOWN,
                           SDL_WINDOWEVENT_RESTORED}) {
        SDL_Event event{};
        event.window.type = SDL_WINDOWEVENT;
        event.window.event = static_cast<uint8_t>(type);
        SDL_PushEvent(&event);
    }
    window.ProcessEvents();
    EXPECT_THAT(events, ElementsAre("paused", "resumed"));
}

TEST_F(WindowPauses, GameIsPausedBeforeWindowCloses) {
    SDL_Event quit{};
    quit.type = SDL_QUIT;
    SDL_PushEvent(&quit);
    window.Run();
    EXPECT_THAT(events, ElementsAre("paused"));
}

/// A fixture with an input method, which composes words before it inserts them.
struct InputMethods : Windows {
    void Compose(std::string_view word) {
        SDL_Event event{};
        event.type = SDL_TEXTEDITING;
        word.copy(event.edit.text, word.size());
        Receive(event);
    }
    void Insert(std::string_view word) { Receive(MakeTextInput(word)); }
    void PressEnter() { Receive(MakeKeyPress(SDLK_RETURN)); }
    void MoveFocus(const Node& from, Node& to) {
        auto& events = Service<EventSystem>();
        events.ReleaseFocus(from);
        app.AdvanceFrame();
        window.ProcessEvents();
        events.SetFocus(to);
        app.AdvanceFrame();
    }
    std::vector<std::string> TakeInput() { return std::exchange(receivedInput, {}); }

private:
    void Receive(const SDL_Event& event) {
        Process(event);
        for (const KeyboardEvent& typing : Service<Input>().KeyEvents()) {
            receivedInput.push_back(typing.isComposing    ? typing.text + "…"
                                    : typing.text.empty() ? "key"
                                                          : typing.text);
        }
    }

    /// The inserted words, "word…" for a word that is being composed, and "key" for other keys.
    std::vector<std::string> receivedInput;
};

TEST_F(InputMethods, LateTextIsNotInsertedTwice) {
    if (IsSdl3()) GTEST_SKIP() << "SDL3 doesn't accept text events from programs";
    Node& firstField = CreateNode("first");
    Node& secondField = CreateNode("second");
    Service<EventSystem>().SetFocus(firstField);
    app.AdvanceFrame();

    // The player presses Enter before the input method has finished the word.
    Compose("chao");
    Compose("chào");
    PressEnter();
    EXPECT_THAT(TakeInput(), ElementsAre("chao…", "chào…", "key"));

    // The input method sends the finished word only after the next field has keyboard focus.
    MoveFocus(firstField, secondField);
    Compose("");
    Insert("chào");
    EXPECT_THAT(TakeInput(), testing::IsEmpty());

    // The player types the same word again.
    Compose("chào");
    Insert("chào");
    EXPECT_THAT(TakeInput(), ElementsAre("chào…", "chào"));
}

TEST_F(Windows, ShortcutsWorkWithNonLatinKeyboards) {
    if (IsSdl3()) GTEST_SKIP() << "SDL3 doesn't accept text events from programs";
    Service<EventSystem>().SetFocus(CreateNode("field"));
    app.AdvanceFrame();
    // On a Cyrillic keyboard, the key V types "м".
    SDL_Event paste = MakeKeyPress(U'м');
    paste.key.keysym.scancode = SDL_SCANCODE_V;
    paste.key.keysym.mod = KMOD_LCTRL;
    const SDL_Event letter = MakeTextInput("м");
    for (SDL_Event event : {paste, letter, letter}) SDL_PushEvent(&event);
    window.ProcessEvents();
    app.AdvanceFrame();

    const auto& keyEvents = Service<Input>().KeyEvents();
    ASSERT_EQ(keyEvents.size(), 2) << "the first letter belongs to the shortcut";
    EXPECT_EQ(keyEvents[0].command, 'v');
    EXPECT_EQ(keyEvents[1].text, "м");
}

TEST_F(Windows, HeldKeyCountsAsPressedOnlyOnce) {
    SDL_Event escape = MakeKeyPress(SDLK_ESCAPE);
    Process(escape);
    EXPECT_TRUE(Service<Input>().WasKeyPressed(Key::Back));

    escape.key.repeat = 1;
    Process(escape);
    EXPECT_FALSE(Service<Input>().WasKeyPressed(Key::Back));
}

TEST_F(Pictures, MasksCanHaveRoundedCorners) {
    OpenWithCapture(100, 100);
    // The mask covers the pixels from (20, 30) to (80, 70).
    Node& mask = CreateNode<Mask>("Mask", &CreateSmallCanvas());
    RectTransform::Of(&mask)->SetSizeDelta({60, 40});
    mask.Get<Mask>()->SetCornerRadius(100);
    RectTransform::Of(&CreateNode<Image>("Portrait", &mask))->SetSizeDelta({90, 90});
    app.AdvanceFrame();
    const std::string white = "#ffffffff", black = "#000000ff";
    EXPECT_EQ(GetPixel(50, 31), white) << "at the edge";
    EXPECT_EQ(GetPixel(21, 50), white) << "at the edge";
    EXPECT_EQ(GetPixel(21, 31), black) << "in a corner";
    EXPECT_EQ(GetPixel(78, 68), black) << "in a corner";
    EXPECT_EQ(GetPixel(50, 28), black) << "outside";
}

/// Returns the largest difference in brightness between two neighbouring pixels of a row. Ignores
/// the left and the right third of the image.
int FindMaxStep(const Bitmap& frame) {
    int maxStep = 0;
    for (int y = 0; y < frame.height; ++y) {
        const uint32_t* const row = frame.Row(y);
        for (int x = 35; x < 65; ++x) {
            maxStep = std::max(maxStep, std::abs(int(row[x] & 0xff) - int(row[x + 1] & 0xff)));
        }
    }
    return maxStep;
}

TEST_F(Pictures, RotatedImagesHaveSmoothEdges) {
    const Window& window = OpenWithCapture(100, 100);
    Node& node = CreateNode<Image>("Image", &CreateSmallCanvas());
    RectTransform::Of(&node)->SetSizeDelta({90, 60});
    node.transform.SetEulerAngles({0, 0, 10});
    auto& image = *node.Get<Image>();
    image.SetColor({1, 1, 1, 0.5f});
    // At a jagged edge or a seam, the brightness changes by 64 or more.
    constexpr int maxStep = 50;

    app.AdvanceFrame();
    EXPECT_LT(FindMaxStep(window.LastFrame()), maxStep) << "plain colour";

    image.SetSprite(FindSprite("Frames/Pill"));
    app.AdvanceFrame();
    EXPECT_LT(FindMaxStep(window.LastFrame()), maxStep) << "a frame";
}

TEST_F(Pictures, InterfaceCanShowCapturedScreen) {
    OpenWithCapture(200, 100);
    const std::string red = "#ff0000ff";
    const std::string green = "#00ff00ff";
    const std::string blue = "#0000ffff";
    const auto addBox = [](Node& canvas, std::string_view color) -> Image& {
        Node& node = CreateNode<Image>("Box", &canvas);
        RectTransform::Of(&node)->SetSizeDelta(Vector2(400));
        node.Get<Image>()->SetColor(*ParseColor(color));
        return *node.Get<Image>();
    };
    // The camera shows a green box on a blue background. The interface covers it with a red box of
    // the same size.
    auto& camera = CreateNode("Eye").Add<Camera>();
    camera.background = ParseColor(blue);
    Node& scene = CreateNode<Canvas>("Scene");
    scene.Get<Canvas>()->SetCamera(&camera);
    addBox(scene, green);
    Image& cover = addBox(CreateNode<Canvas>("Interface"), red);

    const auto texture = std::make_shared<Texture>(Bitmap(1, 1));
    const auto capturedScreen = std::make_shared<Sprite>("Screen", texture);
    {
        const auto subscription =
            camera.Rendered.Subscribe([&] { texture->Replace(Service<Cameras>().ReadScreen()); });
        app.AdvanceFrame();
    }
    EXPECT_EQ(capturedScreen->Width(), 200);
    EXPECT_EQ(GetPixel(100, 50), red) << "in the box";
    EXPECT_EQ(GetPixel(20, 50), blue) << "beside the box";

    // The interface's box now shows the captured screen, which doesn't include the interface.
    cover.SetColor(white);
    cover.SetSprite(capturedScreen);
    scene.SetActive(false);
    app.AdvanceFrame();
    EXPECT_EQ(GetPixel(100, 50), green) << "in the captured box";
    EXPECT_EQ(GetPixel(86, 50), blue) << "beside the captured box";
}

/// A fixture with a camera that shows a red ball in front of a green one. A blue ball is behind
/// them, on a layer that this camera doesn't show.
struct CameraPictures : Pictures {
    CameraPictures() {
        OpenWithCapture(100, 200);
        AddBall({0, 0, 5}, red);
        AddBall({0.2f, 0, 8}, green);
        blueBall.layer = "Above";
        auto& camera = CreateNode("first").Add<Camera>();
        camera.background = ParseColor(background);
        camera.layers = {"Default"};
    }
    static Node& AddBall(Vector3 position, std::string_view color) {
        ModelDescription ball;
        ball.colors["own"] = *ParseColor(color);
        Shape& shape = ball.pieces.emplace_back();
        shape.color = "own";
        shape.size = Vector3(0.5f);
        shape.glow = 1;
        Node& node = CreateNode<ModelRenderer>("ball");
        node.Get<ModelRenderer>()->SetModel(std::make_shared<Model>(ball));
        node.transform.SetPosition(position);
        return node;
    }
    /// Adds a camera that shows only the blue ball, and draws after the first one.
    static Camera& AddSecondCamera() {
        auto& camera = CreateNode("second").Add<Camera>();
        camera.layers = {"Above"};
        camera.sortingOrder = 1;
        return camera;
    }
    /// Draws two frames, since the renderer may reuse images of the previous frame.
    void Draw() {
        app.AdvanceFrame();
        app.AdvanceFrame();
    }
    /// Returns a pixel's colour without its opacity, such as "#ff0000" for red.
    std::string GetColor(int x, int y) { return GetPixel(x, y).substr(0, 7); }

    static constexpr auto red = "#ff0000", green = "#00ff00", blue = "#0000ff",
                          background = "#102030";
    Node& blueBall = AddBall({0, 0, 9}, blue);
};

TEST_F(CameraPictures, NearObjectsCoverFarOnes) {
    Draw();
    EXPECT_EQ(GetColor(50, 100), red);
    EXPECT_EQ(GetColor(5, 5), background);
}

TEST_F(CameraPictures, SecondCameraDrawsOverTheFirst) {
    AddSecondCamera();
    Draw();
    EXPECT_EQ(GetColor(50, 100), blue) << "the first camera's depth must be ignored";
    EXPECT_EQ(GetColor(5, 5), background);
}

TEST_F(CameraPictures, CameraCanFillPartOfTheWindow) {
    constexpr Rect upperHalf{{0, 0.5f}, {1, 1}};
    AddSecondCamera().viewport = upperHalf;
    Draw();
    EXPECT_EQ(GetColor(50, 100), red);
    EXPECT_EQ(GetColor(50, 50), blue);
}

TEST_F(CameraPictures, InterfaceCanShowCameraImage) {
    const auto texture = std::make_shared<Texture>(Bitmap(64, 64));
    AddSecondCamera().renderTarget = texture;
    Node& image = CreateNode<RawImage>("image", &CreateNode<Canvas>("canvas"));
    image.Get<RawImage>()->SetTexture(texture);
    RectTransform::Of(&image)->SetSize({627, 627});
    blueBall.transform.SetPosition({0, 2.5f, 9});
    Draw();
    EXPECT_EQ(GetColor(50, 100), red) << "the image is transparent beside the blue ball";
    EXPECT_EQ(GetColor(50, 78), blue);
}

}  // namespace
}  // namespace ruvo::host
