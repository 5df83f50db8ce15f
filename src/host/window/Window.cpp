#include "host/window/Window.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <optional>
#include <stdexcept>
#include <utility>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Assets.h"
#include "host/device/Clipboard.h"
#include "host/device/Input.h"
#include "host/device/Links.h"
#include "host/device/Screen.h"
#include "host/render/Cameras.h"
#include "host/time/Clock.h"
#include "host/window/Mixer.h"
#include "host/window/Renderer.h"
#include "host/window/TextComposition.h"
#include "host/window/WindowVisibility.h"
#include "host/window/WorldPainter.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>

/// Ignores memory leaks in graphics drivers. They are reported for an unknown module, because the
/// drivers have already been unloaded.
const char* __lsan_default_suppressions() {
    return "leak:<unknown module>";
}
const char* __lsan_default_options() {
    return "print_suppressions=0";
}
#endif

namespace ruvo::host {

namespace {

[[noreturn]] void Fail(const std::string& what) {
    throw std::runtime_error(what + ": " + SDL_GetError());
}

struct Video {
    Video() {
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        // By default, SDL3 reports a pen as both mouse and touch, so each tap would count twice.
        SDL_SetHint("SDL_PEN_TOUCH_EVENTS", "0");
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
        // The click that activates the window also counts as a tap, as on Wayland.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
        // By default, SDL uses X11 even on Wayland desktops. The window would then be blurry on
        // high-DPI displays.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "wayland,x11,offscreen");
        if (SDL_Init(SDL_INIT_VIDEO)) Fail("Can't use the display");
    }
    ~Video() { SDL_Quit(); }
};

constexpr int firstDisplay = 0;

bool IsOffscreen() {
    return SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
}

/// Returns the usable area of a display, or `std::nullopt` if it is unknown.
std::optional<SDL_Rect> FindUsableArea(int display) {
    SDL_Rect area;
    if (IsOffscreen() || SDL_GetDisplayUsableBounds(display, &area)) return std::nullopt;
    return area;
}

SDL_Point InitialSize(const Window::Options& options, int display) {
    if (options.width > 0) return {options.width, options.height};
    constexpr SDL_Point phone{540, 960};
    const auto area = FindUsableArea(display);
    if (!area) return phone;
    // Leaves some room for the title bar.
    const float scale = 0.9f * std::min(float(area->w) / phone.x, float(area->h) / phone.y);
    return {static_cast<int>(phone.x * scale), static_cast<int>(phone.y * scale)};
}

std::optional<Key> ToKey(SDL_Keycode code) {
    switch (code) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
        case SDLK_MENU:
            return Key::Back;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_BACKSPACE:
            return Key::Backspace;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_TAB:
            return Key::Tab;
        case SDLK_APPLICATION:  // May be the compose key.
        case SDLK_q:
            if (!SDL_IsTextInputActive()) return Key::Back;
            return std::nullopt;
        default:
            return std::nullopt;
    }
}

/// Returns the letter of a keyboard shortcut such as Ctrl+V, or 0 for other keys. On non-Latin
/// keyboards, the letter is determined by the key's position. Shift+Insert counts as "v", and
/// Ctrl+Insert as "c".
char GetShortcutLetter(const SDL_Keysym& pressed) {
    const bool isInsert = pressed.sym == SDLK_INSERT;
    if (isInsert && pressed.mod & KMOD_SHIFT) return 'v';
    if (!(pressed.mod & (KMOD_CTRL | KMOD_GUI))) return 0;
    if (isInsert) return 'c';
    if (pressed.sym >= SDLK_a && pressed.sym <= SDLK_z) return static_cast<char>(pressed.sym);
    const bool isOfOtherScript = pressed.sym > 0xff && !(pressed.sym & SDLK_SCANCODE_MASK);
    const int index = pressed.scancode - SDL_SCANCODE_A;
    const bool isLetter = index >= 0 && pressed.scancode <= SDL_SCANCODE_Z;
    return isLetter && isOfOtherScript ? static_cast<char>('a' + index) : 0;
}

std::string ReadClipboard() {
    char* const text = SDL_GetClipboardText();
    const std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

}  // namespace

struct Window::Data {
    explicit Data(const Options& options) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);
        const SDL_Point size = InitialSize(options, firstDisplay);
        window = SDL_CreateWindow(
            options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        if (!window) Fail("Can't open the window");
        SetMinSize(size);
        Center();
        ShowIcon();
        context = SDL_GL_CreateContext(window);
        if (!context) Fail("Can't use OpenGL ES 3");
        SDL_GL_SetSwapInterval(1);
        visibility.emplace(window, [this, options] { return FitChosenDisplay(options); });
        renderer.emplace();
        world.emplace(renderer->Textures(), options.fullDetail);
        if (!IsOffscreen()) mixer.emplace();
        UpdateSize();
        float density = 0;
        if (!SDL_GetDisplayDPI(0, &density, nullptr, nullptr)) {
            SDL_version version;
            SDL_GetVersion(&version);
            // SDL versions before 2.30 report the density in desktop units per inch.
            const bool isInPixels = version.minor >= 30;
            Service<Screen>().SetDensity(isInPixels ? density : density * UnitSize().x);
        }
        Service<Clipboard>().SetAccessors(
            ReadClipboard, [](const std::string& text) { SDL_SetClipboardText(text.c_str()); });
        Service<Links>().SetOpener(
            [](const std::string& address) { SDL_OpenURL(address.c_str()); });
        Service<Cameras>().SetScreenReader(
            [] { return Renderer::ReadScreen(Service<Screen>().Size()); });
        drawing = Application::Current().Subscribe(FramePhase::Drawing, [this] { Draw(); });
        turning = Service<Screen>().OrientationChanged.Subscribe([this] { OnRotated(); });
    }
    ~Data() {
        if (Application::IsRunning()) {
            Service<Clipboard>().SetAccessors({}, {});
            Service<Links>().SetOpener({});
            Service<Cameras>().SetScreenReader({});
        }
        visibility.reset();
        world.reset();
        renderer.reset();
        SDL_GL_DeleteContext(context);
        SDL_DestroyWindow(window);
    }

    void UpdateSize() {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(window, &width, &height);
        if (width > 0 && height > 0) Service<Screen>().Resize({width, height});
    }

    void SetMinSize(SDL_Point first) {
        SDL_SetWindowMinimumSize(window, std::min(360, first.x), std::min(640, first.y));
    }

    /// Resizes the window if a Wayland desktop has opened it on a different display than expected.
    /// Returns false until the display is known.
    bool FitChosenDisplay(const Options& options) {
        const int display = SDL_GetWindowDisplayIndex(window);
        SDL_Rect area{};
        SDL_Point place{};
        SDL_GetDisplayBounds(display, &area);
        SDL_GetWindowPosition(window, &place.x, &place.y);
        // On Wayland, SDL doesn't know the window's position. Once the display is known, it returns
        // the display's corner instead.
        if (place.x != area.x || place.y != area.y) return false;
        if (display == firstDisplay) return true;
        const SDL_Point size = InitialSize(options, display);
        SetMinSize(size);
        // The desktop has chosen a position for the old size. Hiding and showing the window makes
        // the desktop choose again.
        SDL_HideWindow(window);
        SDL_SetWindowSize(window, size.x, size.y);
        SDL_ShowWindow(window);
        return true;
    }

    /// Centres the window including its borders. Their size is only known once the window is open.
    void Center() {
        const auto area = FindUsableArea(firstDisplay);
        if (!area) return;
        SDL_Point size{};
        int top = 0, left = 0, bottom = 0, right = 0;
        SDL_PumpEvents();
        SDL_GetWindowSize(window, &size.x, &size.y);
        SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
        const int x = (area->w - size.x - left - right) / 2;
        const int y = (area->h - size.y - top - bottom) / 2;
        SDL_SetWindowPosition(window, area->x + std::max(0, x) + left,
                              area->y + std::max(0, y) + top);
    }

    void ShowIcon() {
        const auto file = Service<Assets>().Find("Pictures/Face.png");
        SDL_Surface* const face = IMG_Load(file.c_str());
        if (!face)
            return Log::Warning(std::string("Can't load the window's icon: ") + IMG_GetError());
        SDL_SetWindowIcon(window, face);
        SDL_FreeSurface(face);
    }

    void OnRotated() {
        SDL_Point size{}, least{};
        SDL_GetWindowSize(window, &size.x, &size.y);
        SDL_GetWindowMinimumSize(window, &least.x, &least.y);
        SDL_SetWindowMinimumSize(window, 1, 1);
        SDL_SetWindowSize(window, size.y, size.x);
        SDL_SetWindowMinimumSize(window, least.y, least.x);
        // The desktop may have rejected the new size.
        UpdateSize();
    }

    /// True if nothing in the world moves, because game time is paused.
    static bool IsStill() { return Service<Clock>().DeltaTime() == 0; }

    /// True if the display is up to date and nothing needs to be drawn.
    bool IsShown(const DrawList& interface) const {
        const auto isRunning = [](const Camera* camera) { return camera->IsRunning(); };
        const auto hasChanged = [](const DrawList::Step& step) {
            return step.texture->HasChanged();
        };
        return shown == interface.version && !keepsFrames &&
               (IsStill() ||
                std::ranges::none_of(Service<Cameras>().InDrawingOrder(), isRunning)) &&
               std::ranges::none_of(interface.steps, hasChanged);
    }

    void Draw() {
        if (!isDrawing || isPaused) return Service<Cameras>().Render([](const Camera&) {});
        const DrawList& interface = Service<Canvases>().Paint();
        if (IsShown(interface) && !visibility->NeedsFrame()) return;
        shown = interface.version;
        const Vector2 size = Service<Screen>().Size();
        renderer->Clear({{0, 0}, size}, {0, 0, 0, 1});
        Service<Cameras>().Render([&](const Camera& camera) {
            if (!IsStill()) shown.reset();
            if (camera.background && !camera.renderTarget) {
                renderer->Clear(camera.PixelViewport(), *camera.background);
            }
            world->Draw(camera);
            renderer->Draw(interface, &camera, size);
        });
        renderer->Draw(interface, nullptr, size);
        if (keepsFrames) lastFrame = Renderer::ReadScreen(size);
        visibility->RequestFrameCallback();
        SDL_GL_SwapWindow(window);
    }

    /// Returns the minimum duration of a frame in milliseconds. It limits the frame rate if the
    /// display doesn't.
    uint64_t MinFrameTicks() const {
        const int32_t quality = Service<Screen>().Quality();
        SDL_DisplayMode shown{};
        if (quality > 1) SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &shown);
        const uint64_t longest = quality > 0 ? 11 : 16;
        if (shown.refresh_rate <= 0) return longest;
        return std::min(longest, 1000 / static_cast<uint64_t>(shown.refresh_rate));
    }

    /// Returns the number of pixels per desktop unit.
    Vector2 UnitSize() const {
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        return Service<Screen>().Size() / Vector2(width, height);
    }

    void HandleEvent(const SDL_Event& event) {
        auto& input = Service<Input>();
        const Vector2 size = Service<Screen>().Size();
        const auto finger = [&] {
            return Vector2(event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y);
        };
        const auto mouse = [&](const auto& event) {
            return Vector2(0, size.y) + Vector2(event.x, -event.y) * UnitSize();
        };
        switch (event.type) {
            case SDL_QUIT:
                return Application::Current().Quit();
            case SDL_WINDOWEVENT:
                return HandleWindowEvent(event.window.event);
            case SDL_APP_DIDENTERBACKGROUND:
                return SetHidden(true);
            case SDL_APP_WILLENTERFOREGROUND:
                return SetHidden(false);
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                if (event.button.button != SDL_BUTTON_LEFT) return;
                if (event.type == SDL_MOUSEBUTTONUP) return input.Release(mouse(event.button));
                EndComposing();
                return input.Press(mouse(event.button));
            case SDL_MOUSEMOTION:
                return input.Move(mouse(event.motion));
            case SDL_MOUSEWHEEL:
                // Keeps a reversed scroll direction, since the player has chosen it in the
                // desktop's settings.
                return input.Scroll({event.wheel.preciseX, event.wheel.preciseY});
            case SDL_FINGERDOWN:
                EndComposing();
                return input.Press(finger(), event.tfinger.fingerId);
            case SDL_FINGERMOTION:
                return input.Move(finger(), event.tfinger.fingerId);
            case SDL_FINGERUP:
                return input.Release(finger(), event.tfinger.fingerId);
            case SDL_TEXTEDITING:
                return composition.Show(event.edit.text);
            case SDL_TEXTEDITING_EXT:
                composition.Show(event.editExt.text);
                return SDL_free(event.editExt.text);
            case SDL_TEXTINPUT:
                if (std::exchange(wasCommand, false)) return;
                return composition.EnterText(event.text.text);
            case SDL_KEYDOWN:
                return HandleKey(event.key);
            default:
                return;
        }
    }

    void HandleWindowEvent(uint8_t event) {
        // Forces a redraw, since the window may have been uncovered.
        shown.reset();
        switch (event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                return UpdateSize();
            case SDL_WINDOWEVENT_FOCUS_LOST:
                if (composition.Commit()) RestartInputMethod();
                // Cancels all touches, since their release events may go to another window or not
                // be sent at all.
                return Service<Input>().CancelAll();
            case SDL_WINDOWEVENT_MINIMIZED:
            case SDL_WINDOWEVENT_HIDDEN:
                return SetHidden(true);
            case SDL_WINDOWEVENT_RESTORED:
            case SDL_WINDOWEVENT_MAXIMIZED:
            case SDL_WINDOWEVENT_SHOWN:
                return SetHidden(false);
            default:
                return;
        }
    }

    /// May be called repeatedly with the same value, since several events report the same change.
    void SetHidden(bool value) {
        isHidden = value;
        UpdatePaused();
    }

    void UpdatePaused() {
        const bool value = isHidden || !visibility->IsVisible();
        if (std::exchange(isPaused, value) == value) return;
        shown.reset();
        value ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();
        Application::Current().SetPaused(value);
        if (mixer) mixer->SetMuted(value);
    }

    void HandleKey(const SDL_KeyboardEvent& event) {
        auto& input = Service<Input>();
        const SDL_Keysym& pressed = event.keysym;
        const char command = GetShortcutLetter(pressed);
        wasCommand = command != 0;
        if (wasCommand) {
            EndComposing();
            input.Type(KeyboardEvent{.text = {}, .command = command});
        } else if (const auto key = ToKey(pressed.sym)) {
            EndComposing();
            input.Type(KeyboardEvent{.text = {},
                                     .key = *key,
                                     .isRepeat = event.repeat != 0,
                                     .shift = (pressed.mod & KMOD_SHIFT) != 0,
                                     .control = (pressed.mod & (KMOD_CTRL | KMOD_GUI)) != 0});
        } else if (input.IsTextInputActive()) {
            composition.OnKeyPress();
        }
    }

    void EndComposing() {
        if (composition.Finish()) RestartInputMethod();
    }

    /// Makes the input method discard the word that is being composed.
    static void RestartInputMethod() {
        SDL_StopTextInput();
        SDL_StartTextInput();
    }

    void UpdateTextInput() {
        const auto& input = Service<Input>();
        if (bool(SDL_IsTextInputActive()) != input.IsTextInputActive()) {
            EndComposing();
            input.IsTextInputActive() ? SDL_StartTextInput() : SDL_StopTextInput();
        }
        if (textArea == input.TextArea()) return;
        textArea = input.TextArea();
        const Vector2 corner(textArea.min.x, Service<Screen>().Height() - textArea.max.y);
        const glm::ivec2 start(corner / UnitSize());
        const glm::ivec2 size(glm::ceil(textArea.Size() / UnitSize()) + 1.0f);
        const SDL_Rect place{start.x, start.y, size.x, size.y};
        SDL_SetTextInputRect(&place);
    }

    Video video;
    std::optional<Mixer> mixer;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::optional<Renderer> renderer;
    std::optional<WorldPainter> world;
    std::optional<WindowVisibility> visibility;
    /// The version of the draw list on the display, or `std::nullopt` if it must be drawn again.
    std::optional<uint64_t> shown;
    Subscription drawing, turning;
    bool isDrawing = true;
    /// Whether the desktop has reported the window as hidden, and whether the game is paused.
    bool isHidden = false, isPaused = false;
    bool keepsFrames = false;
    /// True if the last key was a shortcut. On non-Latin keyboards, X11 also sends its letter as
    /// text, which is then ignored.
    bool wasCommand = false;
    Pixels lastFrame;
    TextComposition composition;
    Rect textArea;
};

void Window::Options::SetSize(const std::string& text) {
    std::size_t end = 0;
    const int read = std::sscanf(text.c_str(), "%dx%d%zn", &width, &height, &end);
    if (read == 2 && end == text.size() && width > 0 && height > 0) return;
    throw std::invalid_argument(
        "Invalid window size. Enter a width and a height, for example 540x960.");
}

Window::Window(const Options& options) {
    try {
        data = std::make_unique<Data>(options);
    } catch (const std::exception& problem) {
        // Falls back to software rendering. Older GPUs don't support OpenGL ES 3, and some remote
        // desktops don't support GLX.
        Log::Exception("Switching to software rendering", problem);
        SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", true);
        SDL_setenv("SDL_VIDEO_X11_FORCE_EGL", "1", true);
        data = std::make_unique<Data>(options);
    }
}
Window::~Window() = default;

void Window::ProcessEvents() {
    data->UpdateTextInput();
    SDL_Event event;
    while (SDL_PollEvent(&event)) data->HandleEvent(event);
    // If a shortcut's letter is also sent as text, it arrives together with the key.
    data->wasCommand = false;
    data->UpdatePaused();
}

void Window::Run() {
    // SDL falls back to offscreen rendering if it finds no display.
    if (!SDL_getenv("SDL_VIDEODRIVER") && IsOffscreen()) {
        throw std::runtime_error("Can't open a window, because there is no display");
    }
    auto& application = Application::Current();
    Service<Clock>().FollowSystemClock();
    while (!application.IsQuitting()) {
        const auto start = SDL_GetTicks64();
        ProcessEvents();
        application.RunFrame();
        const uint64_t taken = SDL_GetTicks64() - start, frame = data->MinFrameTicks();
        if (taken < frame) SDL_Delay(static_cast<uint32_t>(frame - taken));
    }
    // Phones also move a program to the background before closing it.
    data->SetHidden(true);
}

const Pixels& Window::LastFrame() const {
    return data->lastFrame;
}

void Window::SetDrawingEnabled(bool value) {
    data->isDrawing = value;
}

void Window::SetKeepsFrames(bool value) {
    data->keepsFrames = value;
}

void ShowErrorBox(const std::string& text) {
    const char* const driver = SDL_getenv("SDL_VIDEODRIVER");
    const bool isOffscreen = driver && driver == std::string_view("offscreen");
    if (isOffscreen || ::isatty(STDOUT_FILENO)) return;
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Ruvo", text.c_str(), nullptr);
}

void SaveImage(const Pixels& pixels, const std::filesystem::path& file) {
    auto* const data = const_cast<uint32_t*>(pixels.data.data());
    SDL_Surface* const surface = SDL_CreateRGBSurfaceWithFormatFrom(
        data, pixels.width, pixels.height, 32, pixels.width * 4, SDL_PIXELFORMAT_RGBA32);
    const bool isSaved = surface && IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!isSaved) Fail("Can't save the image " + file.string());
}

}  // namespace ruvo::host
