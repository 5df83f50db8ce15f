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
#include "host/window/TextComposition.h"
#include "host/window/UiRenderer.h"
#include "host/window/WindowVisibility.h"
#include "host/window/WorldRenderer.h"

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

[[noreturn]] void ThrowSdlError(const std::string& message) {
    throw std::runtime_error(message + ": " + SDL_GetError());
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
        if (SDL_Init(SDL_INIT_VIDEO)) ThrowSdlError("Can't use the display");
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
    constexpr SDL_Point phoneSize{540, 960};
    const auto area = FindUsableArea(display);
    if (!area) return phoneSize;
    // Leaves some room for the title bar.
    const float scale = 0.9f * std::min(float(area->w) / phoneSize.x, float(area->h) / phoneSize.y);
    return {static_cast<int>(phoneSize.x * scale), static_cast<int>(phoneSize.y * scale)};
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
char GetShortcutLetter(const SDL_Keysym& keysym) {
    const bool isInsert = keysym.sym == SDLK_INSERT;
    if (isInsert && keysym.mod & KMOD_SHIFT) return 'v';
    if (!(keysym.mod & (KMOD_CTRL | KMOD_GUI))) return 0;
    if (isInsert) return 'c';
    if (keysym.sym >= SDLK_a && keysym.sym <= SDLK_z) return static_cast<char>(keysym.sym);
    const bool isOfOtherScript = keysym.sym > 0xff && !(keysym.sym & SDLK_SCANCODE_MASK);
    const int index = keysym.scancode - SDL_SCANCODE_A;
    const bool isLetter = index >= 0 && keysym.scancode <= SDL_SCANCODE_Z;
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
        if (!window) ThrowSdlError("Can't open the window");
        SetMinSize(size);
        Center();
        SetIcon();
        context = SDL_GL_CreateContext(window);
        if (!context) ThrowSdlError("Can't use OpenGL ES 3");
        SDL_GL_SetSwapInterval(1);
        visibility.emplace(window, [this, options] { return FitToDisplay(options); });
        uiRenderer.emplace();
        worldRenderer.emplace(uiRenderer->Textures(), options.forceFullDetail);
        if (!IsOffscreen()) mixer.emplace();
        UpdateSize();
        float density = 0;
        if (!SDL_GetDisplayDPI(0, &density, nullptr, nullptr)) {
            SDL_version version;
            SDL_GetVersion(&version);
            // SDL versions before 2.30 report the density in desktop units per inch.
            const bool isInPixels = version.minor >= 30;
            Service<Screen>().SetPixelDensity(isInPixels ? density : density * PixelsPerUnit().x);
        }
        Service<Clipboard>().SetAccessors(
            ReadClipboard, [](const std::string& text) { SDL_SetClipboardText(text.c_str()); });
        Service<Links>().SetUrlOpener(
            [](const std::string& address) { SDL_OpenURL(address.c_str()); });
        Service<Cameras>().SetScreenReader(
            [] { return UiRenderer::ReadScreen(Service<Screen>().Size()); });
        drawingSubscription =
            Application::Current().Subscribe(FramePhase::Drawing, [this] { Draw(); });
        orientationSubscription =
            Service<Screen>().OrientationChanged.Subscribe([this] { OnRotated(); });
    }
    ~Data() {
        if (Application::IsRunning()) {
            Service<Clipboard>().SetAccessors({}, {});
            Service<Links>().SetUrlOpener({});
            Service<Cameras>().SetScreenReader({});
        }
        visibility.reset();
        worldRenderer.reset();
        uiRenderer.reset();
        SDL_GL_DeleteContext(context);
        SDL_DestroyWindow(window);
    }

    void UpdateSize() {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(window, &width, &height);
        if (width > 0 && height > 0) Service<Screen>().Resize({width, height});
    }

    void SetMinSize(SDL_Point initialSize) {
        SDL_SetWindowMinimumSize(window, std::min(360, initialSize.x),
                                 std::min(640, initialSize.y));
    }

    /// Resizes the window if a Wayland desktop has opened it on a different display than expected.
    /// Returns false until the display is known.
    bool FitToDisplay(const Options& options) {
        const int display = SDL_GetWindowDisplayIndex(window);
        SDL_Rect area{};
        SDL_Point position{};
        SDL_GetDisplayBounds(display, &area);
        SDL_GetWindowPosition(window, &position.x, &position.y);
        // On Wayland, SDL doesn't know the window's position. Once the display is known, it returns
        // the display's corner instead.
        if (position.x != area.x || position.y != area.y) return false;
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

    void SetIcon() {
        const auto file = Service<Assets>().Find("Pictures/Face.png");
        SDL_Surface* const icon = IMG_Load(file.c_str());
        if (!icon)
            return Log::Warning(std::string("Can't load the window's icon: ") + IMG_GetError());
        SDL_SetWindowIcon(window, icon);
        SDL_FreeSurface(icon);
    }

    void OnRotated() {
        SDL_Point size{}, minSize{};
        SDL_GetWindowSize(window, &size.x, &size.y);
        SDL_GetWindowMinimumSize(window, &minSize.x, &minSize.y);
        SDL_SetWindowMinimumSize(window, 1, 1);
        SDL_SetWindowSize(window, size.y, size.x);
        SDL_SetWindowMinimumSize(window, minSize.y, minSize.x);
        // The desktop may have rejected the new size.
        UpdateSize();
    }

    /// True if nothing in the world moves, because game time is paused.
    static bool IsWorldPaused() { return Service<Clock>().DeltaTime() == 0; }

    /// True if the display is up to date and nothing needs to be drawn.
    bool IsDisplayUpToDate(const DrawList& uiDrawList) const {
        const auto isRunning = [](const Camera* camera) { return camera->IsRunning(); };
        const auto hasChanged = [](const DrawList::DrawCall& step) {
            return step.texture->HasPendingChanges();
        };
        return displayedVersion == uiDrawList.version && !isCapturingFrames &&
               (IsWorldPaused() ||
                std::ranges::none_of(Service<Cameras>().InDrawOrder(), isRunning)) &&
               std::ranges::none_of(uiDrawList.steps, hasChanged);
    }

    void Draw() {
        if (!isDrawing || isPaused) return Service<Cameras>().Render([](const Camera&) {});
        const DrawList& uiDrawList = Service<Canvases>().UpdateDrawList();
        if (IsDisplayUpToDate(uiDrawList) && !visibility->NeedsFrame()) return;
        displayedVersion = uiDrawList.version;
        const Vector2 size = Service<Screen>().Size();
        uiRenderer->Clear({{0, 0}, size}, {0, 0, 0, 1});
        Service<Cameras>().Render([&](const Camera& camera) {
            if (!IsWorldPaused()) displayedVersion.reset();
            if (camera.background && !camera.renderTarget) {
                uiRenderer->Clear(camera.PixelViewport(), *camera.background);
            }
            worldRenderer->Draw(camera);
            uiRenderer->Draw(uiDrawList, &camera, size);
        });
        uiRenderer->Draw(uiDrawList, nullptr, size);
        if (isCapturingFrames) lastFrame = UiRenderer::ReadScreen(size);
        visibility->RequestFrameCallback();
        SDL_GL_SwapWindow(window);
    }

    /// Returns the minimum duration of a frame in milliseconds. It limits the frame rate if the
    /// display doesn't.
    uint64_t MinFrameMilliseconds() const {
        const int32_t quality = Service<Screen>().QualityLevel();
        SDL_DisplayMode displayMode{};
        if (quality > 1) SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &displayMode);
        const uint64_t maxTicks = quality > 0 ? 11 : 16;
        if (displayMode.refresh_rate <= 0) return maxTicks;
        return std::min(maxTicks, 1000 / static_cast<uint64_t>(displayMode.refresh_rate));
    }

    /// Returns the number of pixels per desktop unit.
    Vector2 PixelsPerUnit() const {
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
            return Vector2(0, size.y) + Vector2(event.x, -event.y) * PixelsPerUnit();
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
                EndComposition();
                return input.Press(mouse(event.button));
            case SDL_MOUSEMOTION:
                return input.Move(mouse(event.motion));
            case SDL_MOUSEWHEEL:
                // Keeps a reversed scroll direction, since the player has chosen it in the
                // desktop's settings.
                return input.Scroll({event.wheel.preciseX, event.wheel.preciseY});
            case SDL_FINGERDOWN:
                EndComposition();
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
                if (std::exchange(wasShortcut, false)) return;
                return composition.InsertText(event.text.text);
            case SDL_KEYDOWN:
                return HandleKey(event.key);
            default:
                return;
        }
    }

    void HandleWindowEvent(uint8_t event) {
        // Forces a redraw, since the window may have been uncovered.
        displayedVersion.reset();
        switch (event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                return UpdateSize();
            case SDL_WINDOWEVENT_FOCUS_LOST:
                if (composition.Commit()) RestartInputMethod();
                // Cancels all touches, since their release events may go to another window or not
                // be sent at all.
                return Service<Input>().CancelAllTouches();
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
        displayedVersion.reset();
        value ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();
        Application::Current().SetPaused(value);
        if (mixer) mixer->SetMuted(value);
    }

    void HandleKey(const SDL_KeyboardEvent& event) {
        auto& input = Service<Input>();
        const SDL_Keysym& keysym = event.keysym;
        const char command = GetShortcutLetter(keysym);
        wasShortcut = command != 0;
        if (wasShortcut) {
            EndComposition();
            input.Type(KeyboardEvent{.text = {}, .command = command});
        } else if (const auto key = ToKey(keysym.sym)) {
            EndComposition();
            input.Type(KeyboardEvent{.text = {},
                                     .key = *key,
                                     .isRepeat = event.repeat != 0,
                                     .isShiftHeld = (keysym.mod & KMOD_SHIFT) != 0,
                                     .isControlHeld = (keysym.mod & (KMOD_CTRL | KMOD_GUI)) != 0});
        } else if (input.IsTextInputActive()) {
            composition.OnKeyPress();
        }
    }

    void EndComposition() {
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
            EndComposition();
            input.IsTextInputActive() ? SDL_StartTextInput() : SDL_StopTextInput();
        }
        if (textArea == input.TextInputArea()) return;
        textArea = input.TextInputArea();
        const Vector2 corner(textArea.min.x, Service<Screen>().Height() - textArea.max.y);
        const glm::ivec2 start(corner / PixelsPerUnit());
        const glm::ivec2 size(glm::ceil(textArea.Size() / PixelsPerUnit()) + 1.0f);
        const SDL_Rect place{start.x, start.y, size.x, size.y};
        SDL_SetTextInputRect(&place);
    }

    Video video;
    std::optional<Mixer> mixer;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::optional<UiRenderer> uiRenderer;
    std::optional<WorldRenderer> worldRenderer;
    std::optional<WindowVisibility> visibility;
    /// The version of the draw list on the display, or `std::nullopt` if it must be drawn again.
    std::optional<uint64_t> displayedVersion;
    Subscription drawingSubscription, orientationSubscription;
    bool isDrawing = true;
    /// Whether the desktop has reported the window as hidden, and whether the game is paused.
    bool isHidden = false, isPaused = false;
    bool isCapturingFrames = false;
    /// True if the last key was a shortcut. On non-Latin keyboards, X11 also sends its letter as
    /// text, which is then ignored.
    bool wasShortcut = false;
    Bitmap lastFrame;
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
    data->wasShortcut = false;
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
        const uint64_t elapsedMilliseconds = SDL_GetTicks64() - start,
                       minMilliseconds = data->MinFrameMilliseconds();
        if (elapsedMilliseconds < minMilliseconds)
            SDL_Delay(static_cast<uint32_t>(minMilliseconds - elapsedMilliseconds));
    }
    // Phones also move a program to the background before closing it.
    data->SetHidden(true);
}

const Bitmap& Window::LastFrame() const {
    return data->lastFrame;
}

void Window::SetDrawingEnabled(bool value) {
    data->isDrawing = value;
}

void Window::SetFrameCaptureEnabled(bool value) {
    data->isCapturingFrames = value;
}

void ShowErrorBox(const std::string& text) {
    const char* const driver = SDL_getenv("SDL_VIDEODRIVER");
    const bool isOffscreen = driver && driver == std::string_view("offscreen");
    if (isOffscreen || ::isatty(STDOUT_FILENO)) return;
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Ruvo", text.c_str(), nullptr);
}

void SaveImage(const Bitmap& pixels, const std::filesystem::path& file) {
    auto* const data = const_cast<uint32_t*>(pixels.data.data());
    SDL_Surface* const surface = SDL_CreateRGBSurfaceWithFormatFrom(
        data, pixels.width, pixels.height, 32, pixels.width * 4, SDL_PIXELFORMAT_RGBA32);
    const bool isSaved = surface && IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!isSaved) ThrowSdlError("Can't save the image " + file.string());
}

}  // namespace ruvo::host
