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
    /// Sends events to the window, and runs a frame.
    void Process(std::vector<SDL_Event> events) {
        for (SDL_Event& event : events) SDL_PushEvent(&event);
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
    /// Creates a canvas on which one unit equals one pixel of the window.
    static Node& CreatePixelCanvas() {
        Node& canvas = CreateNode<Canvas>("Canvas");
        canvas.Get<Canvas>()->SetReferenceSize(Service<Screen>().Size());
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
    static void TypeName(const char* name) {
        Finger().Tap("Gallery/Screen/Pages/Controls/Content/Name");
        Service<Input>().Type(name);
    }
    static void SelectLastCharacters(int count) {
        const KeyboardEvent shiftLeft{.text = {}, .key = Key::Left, .isShiftHeld = true};
        for (int i = 0; i < count; ++i) Service<Input>().Type(shiftLeft);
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
    TypeName("Mochi và bạn 小明");
    SelectLastCharacters(3);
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
    void SendWindowEvent(SDL_WindowEventID type) {
        SDL_Event event{};
        event.window.type = SDL_WINDOWEVENT;
        event.window.event = static_cast<uint8_t>(type);
        Process({event});
    }

    const std::vector<std::string>& events = CreateNode("Sleeper").Add<Recorder>().events;
};

TEST_F(WindowPauses, GameIsPausedWhileWindowIsMinimised) {
    SendWindowEvent(SDL_WINDOWEVENT_MINIMIZED);
    SendWindowEvent(SDL_WINDOWEVENT_HIDDEN);
    EXPECT_THAT(events, ElementsAre("paused")) << "two events may report the same change";

    SendWindowEvent(SDL_WINDOWEVENT_SHOWN);
    SendWindowEvent(SDL_WINDOWEVENT_RESTORED);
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
    void SetUp() override {
        if (IsSdl3()) GTEST_SKIP() << "SDL3 doesn't accept text events from programs";
        Service<EventSystem>().SetFocus(field);
        app.AdvanceFrame();
    }
    void MoveFocusToNextField() {
        Service<EventSystem>().ReleaseFocus(field);
        app.AdvanceFrame();
        window.ProcessEvents();
        Service<EventSystem>().SetFocus(CreateNode("next field"));
        app.AdvanceFrame();
    }
    void Compose(std::string_view word) {
        SDL_Event event{};
        event.type = SDL_TEXTEDITING;
        word.copy(event.edit.text, word.size());
        Receive(event);
    }
    void Insert(std::string_view word) { Receive(MakeTextInput(word)); }
    /// Ends the composition. The field keeps the composed word.
    void PressEnter() { Receive(MakeKeyPress(SDLK_RETURN)); }

    std::vector<std::string> receivedInput;
    Node& field = CreateNode("field");

private:
    void Receive(const SDL_Event& event) {
        Process({event});
        for (const KeyboardEvent& input : Service<Input>().KeyEvents()) {
            receivedInput.push_back(input.isComposing    ? "composing " + input.text
                                    : input.text.empty() ? "pressed a key"
                                                         : "typed " + input.text);
        }
    }
};

TEST_F(InputMethods, ShowWordsBeforeInsertingThem) {
    Compose("chao");
    Compose("chào");
    Insert("chào");
    EXPECT_THAT(receivedInput, ElementsAre("composing chao", "composing chào", "typed chào"));
}

TEST_F(InputMethods, DoNotInsertWordAgainAfterEnter) {
    Compose("chào");
    PressEnter();
    // Some input methods then send the word again, when another field already has focus.
    MoveFocusToNextField();
    Compose("");
    Insert("chào");
    EXPECT_THAT(receivedInput, ElementsAre("composing chào", "pressed a key"));
}

TEST_F(InputMethods, InsertWordThatIsTypedAgainAfterEnter) {
    Compose("chào");
    PressEnter();
    Compose("chào");
    Insert("chào");
    EXPECT_THAT(receivedInput,
                ElementsAre("composing chào", "pressed a key", "composing chào", "typed chào"));
}

/// A fixture with a focused text field and a Cyrillic keyboard, whose key V types "м".
struct CyrillicKeyboard : Windows {
    CyrillicKeyboard() {
        paste.key.keysym.scancode = SDL_SCANCODE_V;
        paste.key.keysym.mod = KMOD_LCTRL;
        Service<EventSystem>().SetFocus(CreateNode("field"));
        app.AdvanceFrame();
    }
    static std::string GetTypedText() {
        std::string text;
        for (const KeyboardEvent& event : Service<Input>().KeyEvents()) text += event.text;
        return text;
    }
    SDL_Event paste = MakeKeyPress(U'м');
};

TEST_F(CyrillicKeyboard, ShortcutsHaveLettersOfLatinKeyboard) {
    Process({paste});
    ASSERT_EQ(Service<Input>().KeyEvents().size(), 1u);
    EXPECT_EQ(Service<Input>().KeyEvents()[0].command, 'v');
}

TEST_F(CyrillicKeyboard, ShortcutDoesNotTypeItsLetter) {
    if (IsSdl3()) GTEST_SKIP() << "SDL3 doesn't accept text events from programs";
    const SDL_Event letterOfShortcut = MakeTextInput("м"), nextLetter = MakeTextInput("а");
    Process({paste, letterOfShortcut, nextLetter});
    EXPECT_EQ(GetTypedText(), "а");
}

TEST_F(Windows, HeldKeyCountsAsPressedOnlyOnce) {
    SDL_Event escape = MakeKeyPress(SDLK_ESCAPE);
    Process({escape});
    EXPECT_TRUE(Service<Input>().WasKeyPressed(Key::Back));

    escape.key.repeat = 1;
    Process({escape});
    EXPECT_FALSE(Service<Input>().WasKeyPressed(Key::Back));
}

/// A fixture with a white image on a black background. A mask limits it to the pixels from (20, 30)
/// to (80, 70).
struct RoundedMasks : Pictures {
    void Draw(float cornerRadius) {
        OpenWithCapture(100, 100);
        Node& mask = CreateNode<Mask>("Mask", &CreatePixelCanvas());
        RectTransform::Of(&mask)->SetSizeDelta({60, 40});
        mask.Get<Mask>()->SetCornerRadius(cornerRadius);
        RectTransform::Of(&CreateNode<Image>("Portrait", &mask))->SetSizeDelta({90, 90});
        app.AdvanceFrame();
    }
    const std::string white = "#ffffffff", black = "#000000ff";
};

TEST_F(RoundedMasks, CutOffCorners) {
    Draw(10);
    EXPECT_EQ(GetPixel(50, 31), white) << "at the upper edge";
    EXPECT_EQ(GetPixel(21, 50), white) << "at the left edge";
    EXPECT_EQ(GetPixel(21, 31), black) << "in the upper left corner";
    EXPECT_EQ(GetPixel(78, 68), black) << "in the lower right corner";
    EXPECT_EQ(GetPixel(50, 28), black) << "above the mask";
}

TEST_F(RoundedMasks, ReachTheirEdgesEvenIfRadiusIsTooLarge) {
    constexpr float largerThanMask = 100;
    Draw(largerThanMask);
    EXPECT_EQ(GetPixel(50, 31), white) << "at the upper edge";
    EXPECT_EQ(GetPixel(21, 50), white) << "at the left edge";
    EXPECT_EQ(GetPixel(21, 31), black) << "in the upper left corner";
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

/// A fixture with a rotated image. It is translucent, so that overlapping parts would be visible as
/// a seam.
struct RotatedImages : Pictures {
    RotatedImages() {
        RectTransform::Of(&node)->SetSizeDelta({90, 60});
        node.transform.SetEulerAngles({0, 0, 10});
        image.SetColor({1, 1, 1, 0.5f});
    }
    void ExpectSmoothEdges() {
        app.AdvanceFrame();
        EXPECT_NE(GetPixel(50, 50), "#000000ff") << "the image must be visible";
        // At a jagged edge or a seam, the brightness changes by 64 or more.
        EXPECT_LT(FindMaxStep(window.LastFrame()), 50);
    }

    const Window& window = OpenWithCapture(100, 100);
    Node& node = CreateNode<Image>("Image", &CreatePixelCanvas());
    Image& image = *node.Get<Image>();
};

TEST_F(RotatedImages, HaveSmoothEdges) {
    ExpectSmoothEdges();
}

TEST_F(RotatedImages, HaveSmoothEdgesWithSprite) {
    image.SetSprite(FindSprite("Frames/Pill"));
    ExpectSmoothEdges();
}

/// A fixture with a camera that shows a green box on a blue background. A red box of the interface
/// covers the green one.
struct ScreenCaptures : Pictures {
    ScreenCaptures() {
        OpenWithCapture(200, 100);
        camera.background = ParseColor(blue);
        scene = &CreatePixelCanvas();
        scene->Get<Canvas>()->SetCamera(&camera);
        AddBox(*scene, green);
        cover = &AddBox(CreatePixelCanvas(), red);
    }
    static Image& AddBox(Node& canvas, std::string_view color) {
        auto& box = CreateNode("Box", &canvas).Add<Image>();
        box.GetRectTransform().SetSizeDelta({40, 40});
        box.SetColor(*ParseColor(color));
        return box;
    }
    /// Runs a frame, and captures what the camera shows.
    SpritePtr CaptureScene() {
        const auto texture = std::make_shared<Texture>(Bitmap(1, 1));
        const auto subscription =
            camera.Rendered.Subscribe([&] { texture->Replace(Service<Cameras>().ReadScreen()); });
        app.AdvanceFrame();
        return std::make_shared<Sprite>("Capture", texture);
    }
    /// Fills the window with a sprite.
    void ShowOnly(const SpritePtr& sprite) {
        scene->SetActive(false);
        camera.background = Color{0, 0, 0, 1};
        cover->SetColor(white);
        cover->SetSprite(sprite);
        cover->GetRectTransform().SetSizeDelta({200, 100});
        app.AdvanceFrame();
    }

    std::string GetColorOfBox() { return GetPixel(100, 50); }
    std::string GetColorBesideBox() { return GetPixel(20, 50); }

    const std::string red = "#ff0000ff", green = "#00ff00ff", blue = "#0000ffff";
    Camera& camera = CreateNode("Eye").Add<Camera>();
    Node* scene;
    Image* cover;
};

TEST_F(ScreenCaptures, ShowSceneWithoutInterface) {
    const SpritePtr capture = CaptureScene();
    EXPECT_EQ(GetColorOfBox(), red) << "the interface must cover the scene's green box";
    EXPECT_EQ(GetColorBesideBox(), blue);

    ShowOnly(capture);
    EXPECT_EQ(GetColorOfBox(), green);
    EXPECT_EQ(GetColorBesideBox(), blue);
}

TEST_F(ScreenCaptures, AreAsLargeAsTheWindow) {
    const SpritePtr capture = CaptureScene();
    EXPECT_EQ(capture->Width(), 200);
    EXPECT_EQ(capture->Height(), 100);
}

/// A fixture with a camera that shows a red ball in the centre of the window. A blue ball is behind
/// it, on a layer that this camera doesn't show.
struct CameraPictures : Pictures {
    CameraPictures() {
        OpenWithCapture(100, 200);
        AddBall({0, 0, 5}, red);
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
    /// Displays the camera's image in the centre of the window.
    static void ShowOnInterface(Camera& camera, Vector2 size) {
        camera.renderTarget = std::make_shared<Texture>(Bitmap(64, 64));
        Node& image = CreateNode<RawImage>("image", &CreatePixelCanvas());
        image.Get<RawImage>()->SetTexture(camera.renderTarget);
        RectTransform::Of(&image)->SetSize(size);
    }
    /// Draws two frames, since the renderer may reuse images of the previous frame.
    void Draw() {
        app.AdvanceFrame();
        app.AdvanceFrame();
    }
    /// Returns a pixel's colour without its opacity, such as "#ff0000" for red.
    std::string GetColor(int x, int y) { return GetPixel(x, y).substr(0, 7); }
    std::string GetCentreColor() { return GetColor(50, 100); }

    static constexpr auto red = "#ff0000", green = "#00ff00", blue = "#0000ff",
                          background = "#102030";
    static constexpr Vector3 inFrontOfRedBall{0, 0, 3}, behindRedBall{0, 0, 8};
    Node& blueBall = AddBall({0, 0, 9}, blue);
};

TEST_F(CameraPictures, NearObjectsCoverFarOnes) {
    Node& greenBall = AddBall(behindRedBall, green);
    Draw();
    EXPECT_EQ(GetCentreColor(), red);

    greenBall.transform.SetPosition(inFrontOfRedBall);
    Draw();
    EXPECT_EQ(GetCentreColor(), green);
}

TEST_F(CameraPictures, SecondCameraDrawsOverTheFirst) {
    AddSecondCamera();
    Draw();
    EXPECT_EQ(GetCentreColor(), blue) << "the first camera's depth must be ignored";
    EXPECT_EQ(GetColor(5, 5), background) << "in the corner of the window";
}

TEST_F(CameraPictures, CameraCanFillPartOfTheWindow) {
    constexpr Rect upperHalf{{0, 0.5f}, {1, 1}};
    AddSecondCamera().viewport = upperHalf;
    Draw();
    EXPECT_EQ(GetCentreColor(), red);
    EXPECT_EQ(GetColor(50, 50), blue) << "in the centre of the upper half";
}

TEST_F(CameraPictures, InterfaceCanShowCameraImage) {
    Camera& camera = AddSecondCamera();
    ShowOnInterface(camera, {100, 100});
    // The image shows 10 × 10 units, so that each unit takes 10 pixels.
    camera.isOrthographic = true;
    camera.size = 10 / 2;
    blueBall.transform.SetPosition({0, 3, 9});
    Draw();
    EXPECT_EQ(GetColor(50, 100 - 3 * 10), blue);
    EXPECT_EQ(GetCentreColor(), red) << "the image must be transparent beside the blue ball";
}

}  // namespace
}  // namespace ruvo::host
