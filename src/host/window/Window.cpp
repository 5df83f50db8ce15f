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
#include "host/window/Composing.h"
#include "host/window/Mixer.h"
#include "host/window/Renderer.h"
#include "host/window/Sight.h"
#include "host/window/WorldPainter.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>

/// Graphics drivers keep some memory when they are unloaded. By then they have no name any more.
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
        // SDL3 takes a pen for the mouse and a finger at once, so that each tap would count twice.
        SDL_SetHint("SDL_PEN_TOUCH_EVENTS", "0");
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
        // The click that brings the window to the front is a tap, as on Wayland.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
        // Left alone it takes X11 on both kinds of desktops, which is blurred on sharp displays.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "wayland,x11,offscreen");
        if (SDL_Init(SDL_INIT_VIDEO)) Fail("The display cannot be used");
    }
    ~Video() { SDL_Quit(); }
};

constexpr int firstDisplay = 0;

bool IsOffscreen() {
    return SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
}

/// What the desktop leaves free, or none.
std::optional<SDL_Rect> FindRoom(int display) {
    SDL_Rect room;
    if (IsOffscreen() || SDL_GetDisplayUsableBounds(display, &room)) return std::nullopt;
    return room;
}

SDL_Point FirstSize(const Window::Options& options, int display) {
    if (options.width > 0) return {options.width, options.height};
    constexpr SDL_Point phone{540, 960};
    const auto room = FindRoom(display);
    if (!room) return phone;
    // Some is left for the title bar.
    const float scale = 0.9f * std::min(float(room->w) / phone.x, float(room->h) / phone.y);
    return {static_cast<int>(phone.x * scale), static_cast<int>(phone.y * scale)};
}

std::optional<Key> KeyOf(SDL_Keycode code) {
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
        case SDLK_APPLICATION:  // It may compose letters.
        case SDLK_q:
            if (!SDL_IsTextInputActive()) return Key::Back;
            return std::nullopt;
        default:
            return std::nullopt;
    }
}

/// The letter of a command such as Ctrl+V, or 0. Keyboards of other scripts have it at the same
/// place, and older hands use the key Insert.
char CommandOf(const SDL_Keysym& pressed) {
    const bool isInsert = pressed.sym == SDLK_INSERT;
    if (isInsert && pressed.mod & KMOD_SHIFT) return 'v';
    if (!(pressed.mod & (KMOD_CTRL | KMOD_GUI))) return 0;
    if (isInsert) return 'c';
    if (pressed.sym >= SDLK_a && pressed.sym <= SDLK_z) return static_cast<char>(pressed.sym);
    const bool isOfOtherScript = pressed.sym > 0xff && !(pressed.sym & SDLK_SCANCODE_MASK);
    const int place = pressed.scancode - SDL_SCANCODE_A;
    const bool isLetter = place >= 0 && pressed.scancode <= SDL_SCANCODE_Z;
    return isLetter && isOfOtherScript ? static_cast<char>('a' + place) : 0;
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
        const SDL_Point size = FirstSize(options, firstDisplay);
        window = SDL_CreateWindow(
            options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        if (!window) Fail("The window cannot be opened");
        SetLeastSize(size);
        Center();
        ShowIcon();
        context = SDL_GL_CreateContext(window);
        if (!context) Fail("OpenGL ES 3 cannot be used");
        SDL_GL_SetSwapInterval(1);
        sight.emplace(window, [this, options] { return FitChosenDisplay(options); });
        renderer.emplace();
        world.emplace(renderer->Textures(), options.thorough);
        if (!IsOffscreen()) mixer.emplace();
        TakeSize();
        float density = 0;
        if (!SDL_GetDisplayDPI(0, &density, nullptr, nullptr)) {
            SDL_version version;
            SDL_GetVersion(&version);
            // Earlier versions count the desktop's own units.
            const bool isInPixels = version.minor >= 30;
            Service<Screen>().SetDensity(isInPixels ? density : density * UnitSize().x);
        }
        Service<Clipboard>().Connect(
            ReadClipboard, [](const std::string& text) { SDL_SetClipboardText(text.c_str()); });
        Service<Links>().Connect([](const std::string& address) { SDL_OpenURL(address.c_str()); });
        Service<Cameras>().Connect([] { return Renderer::ReadScreen(Service<Screen>().Size()); });
        drawing = Application::Current().During(FramePhase::Drawing, [this] { Draw(); });
        turning = Service<Screen>().Turned.Subscribe([this] { Turn(); });
    }
    ~Data() {
        if (Application::IsRunning()) {
            Service<Clipboard>().Connect({}, {});
            Service<Links>().Connect({});
            Service<Cameras>().Connect({});
        }
        sight.reset();
        world.reset();
        renderer.reset();
        SDL_GL_DeleteContext(context);
        SDL_DestroyWindow(window);
    }

    void TakeSize() {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(window, &width, &height);
        if (width > 0 && height > 0) Service<Screen>().Resize({width, height});
    }

    void SetLeastSize(SDL_Point first) {
        SDL_SetWindowMinimumSize(window, std::min(360, first.x), std::min(640, first.y));
    }

    /// A Wayland desktop may have opened the window on another display than it was measured for.
    /// False as long as that isn't known.
    bool FitChosenDisplay(const Options& options) {
        const int display = SDL_GetWindowDisplayIndex(window);
        SDL_Rect area{};
        SDL_Point place{};
        SDL_GetDisplayBounds(display, &area);
        SDL_GetWindowPosition(window, &place.x, &place.y);
        // Places are not told there, so SDL puts a window into the corner of its display.
        if (place.x != area.x || place.y != area.y) return false;
        if (display == firstDisplay) return true;
        const SDL_Point size = FirstSize(options, display);
        SetLeastSize(size);
        // The desktop chose its place for the first size, and does so again when it is shown anew.
        SDL_HideWindow(window);
        SDL_SetWindowSize(window, size.x, size.y);
        SDL_ShowWindow(window);
        return true;
    }

    /// Together with the frame, which is known only once the window is there.
    void Center() {
        const auto room = FindRoom(firstDisplay);
        if (!room) return;
        SDL_Point size{};
        int top = 0, left = 0, bottom = 0, right = 0;
        SDL_PumpEvents();
        SDL_GetWindowSize(window, &size.x, &size.y);
        SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
        const int x = (room->w - size.x - left - right) / 2;
        const int y = (room->h - size.y - top - bottom) / 2;
        SDL_SetWindowPosition(window, room->x + std::max(0, x) + left,
                              room->y + std::max(0, y) + top);
    }

    void ShowIcon() {
        const auto file = Service<Assets>().Find("Pictures/Face.png");
        SDL_Surface* const face = IMG_Load(file.c_str());
        if (!face) return Log::Warning(std::string("The window has no icon: ") + IMG_GetError());
        SDL_SetWindowIcon(window, face);
        SDL_FreeSurface(face);
    }

    void Turn() {
        SDL_Point size{}, least{};
        SDL_GetWindowSize(window, &size.x, &size.y);
        SDL_GetWindowMinimumSize(window, &least.x, &least.y);
        SDL_SetWindowMinimumSize(window, 1, 1);
        SDL_SetWindowSize(window, size.y, size.x);
        SDL_SetWindowMinimumSize(window, least.y, least.x);
        // The desktop may refuse it.
        TakeSize();
    }

    /// While game time stands still, so does the world.
    static bool IsStill() { return Service<Clock>().DeltaTime() == 0; }

    /// Whether the display already shows what would be drawn.
    bool IsShown(const DrawList& interface) const {
        const auto isRunning = [](const Camera* camera) { return camera->IsRunning(); };
        const auto hasChanged = [](const DrawList::Step& step) {
            return step.texture->HasChanged();
        };
        return shown == interface.version && !keepsPictures &&
               (IsStill() || std::ranges::none_of(Service<Cameras>().InOrder(), isRunning)) &&
               std::ranges::none_of(interface.steps, hasChanged);
    }

    void Draw() {
        if (!isDrawing || isPaused) return Service<Cameras>().Render([](const Camera&) {});
        const DrawList& interface = Service<Canvases>().Paint();
        if (IsShown(interface) && !sight->WantsPicture()) return;
        shown = interface.version;
        const Vector2 size = Service<Screen>().Size();
        renderer->Clear({{0, 0}, size}, {0, 0, 0, 1});
        Service<Cameras>().Render([&](const Camera& camera) {
            if (!IsStill()) shown.reset();
            if (camera.background && !camera.picture) {
                renderer->Clear(camera.ScreenPart(), *camera.background);
            }
            world->Draw(camera);
            renderer->Draw(interface, &camera, size);
        });
        renderer->Draw(interface, nullptr, size);
        if (keepsPictures) picture = Renderer::ReadScreen(size);
        sight->Ask();
        SDL_GL_SwapWindow(window);
    }

    /// In milliseconds. Not every display makes the program wait for it.
    uint64_t ShortestFrame() const {
        const int32_t quality = Service<Screen>().Quality();
        SDL_DisplayMode shown{};
        if (quality > 1) SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &shown);
        const uint64_t longest = quality > 0 ? 11 : 16;
        if (shown.refresh_rate <= 0) return longest;
        return std::min(longest, 1000 / static_cast<uint64_t>(shown.refresh_rate));
    }

    /// How many pixels one of the desktop's units has.
    Vector2 UnitSize() const {
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        return Service<Screen>().Size() / Vector2(width, height);
    }

    void Take(const SDL_Event& event) {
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
                return TakeWindowEvent(event.window.event);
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
                // Whoever has flipped its direction on the desktop wants that here, too.
                return input.Turn({event.wheel.preciseX, event.wheel.preciseY});
            case SDL_FINGERDOWN:
                EndComposing();
                return input.Press(finger(), event.tfinger.fingerId);
            case SDL_FINGERMOTION:
                return input.Move(finger(), event.tfinger.fingerId);
            case SDL_FINGERUP:
                return input.Release(finger(), event.tfinger.fingerId);
            case SDL_TEXTEDITING:
                return composing.Show(event.edit.text);
            case SDL_TEXTEDITING_EXT:
                composing.Show(event.editExt.text);
                return SDL_free(event.editExt.text);
            case SDL_TEXTINPUT:
                if (std::exchange(wasCommand, false)) return;
                return composing.Write(event.text.text);
            case SDL_KEYDOWN:
                return TakeKey(event.key);
            default:
                return;
        }
    }

    void TakeWindowEvent(uint8_t event) {
        // It may have been uncovered.
        shown.reset();
        switch (event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                return TakeSize();
            case SDL_WINDOWEVENT_FOCUS_LOST:
                if (composing.LeaveUnheard()) RestartInputMethod();
                // Another window may hear of their release, and some desktops tell nobody.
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

    /// Desktops tell the same in several ways.
    void SetHidden(bool value) {
        isHidden = value;
        FollowSight();
    }

    void FollowSight() {
        const bool value = isHidden || !sight->IsSeen();
        if (std::exchange(isPaused, value) == value) return;
        shown.reset();
        value ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();
        Application::Current().SetPaused(value);
        if (mixer) mixer->SetSilent(value);
    }

    void TakeKey(const SDL_KeyboardEvent& event) {
        auto& input = Service<Input>();
        const SDL_Keysym& pressed = event.keysym;
        const char command = CommandOf(pressed);
        wasCommand = command != 0;
        if (wasCommand) {
            EndComposing();
            input.Type(Typing{.text = {}, .command = command});
        } else if (const auto key = KeyOf(pressed.sym)) {
            EndComposing();
            input.Type(Typing{.text = {},
                              .key = *key,
                              .isHeld = event.repeat != 0,
                              .shift = (pressed.mod & KMOD_SHIFT) != 0,
                              .control = (pressed.mod & (KMOD_CTRL | KMOD_GUI)) != 0});
        } else if (input.WantsText()) {
            composing.ExpectNew();
        }
    }

    void EndComposing() {
        if (composing.Leave()) RestartInputMethod();
    }

    /// It forgets the word that it had begun.
    static void RestartInputMethod() {
        SDL_StopTextInput();
        SDL_StartTextInput();
    }

    void FollowText() {
        const auto& input = Service<Input>();
        if (bool(SDL_IsTextInputActive()) != input.WantsText()) {
            EndComposing();
            input.WantsText() ? SDL_StartTextInput() : SDL_StopTextInput();
        }
        if (textPlace == input.TextPlace()) return;
        textPlace = input.TextPlace();
        const Vector2 corner(textPlace.min.x, Service<Screen>().Height() - textPlace.max.y);
        const glm::ivec2 start(corner / UnitSize());
        const glm::ivec2 size(glm::ceil(textPlace.Size() / UnitSize()) + 1.0f);
        const SDL_Rect place{start.x, start.y, size.x, size.y};
        SDL_SetTextInputRect(&place);
    }

    Video video;
    std::optional<Mixer> mixer;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::optional<Renderer> renderer;
    std::optional<WorldPainter> world;
    std::optional<Sight> sight;
    /// The interface that the display shows, when nothing moves behind it.
    std::optional<uint64_t> shown;
    Subscription drawing, turning;
    bool isDrawing = true;
    /// What the desktop says, and what follows for the game.
    bool isHidden = false, isPaused = false;
    bool keepsPictures = false;
    /// The last key was one. X11 sends a letter of another script as text, too.
    bool wasCommand = false;
    Pixels picture;
    Composing composing;
    Rect textPlace;
};

void Window::Options::SetSize(const std::string& text) {
    std::size_t end = 0;
    const int read = std::sscanf(text.c_str(), "%dx%d%zn", &width, &height, &end);
    if (read == 2 && end == text.size() && width > 0 && height > 0) return;
    throw std::invalid_argument("The window's size is a width and a height, such as 540x960.");
}

Window::Window(const Options& options) {
    try {
        data = std::make_unique<Data>(options);
    } catch (const std::exception& problem) {
        // Older graphics chips know no OpenGL ES 3, and some remote desktops no GLX. The processor
        // needs neither.
        Log::Exception("The graphics chip can't draw the game", problem);
        SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", true);
        SDL_setenv("SDL_VIDEO_X11_FORCE_EGL", "1", true);
        data = std::make_unique<Data>(options);
    }
}
Window::~Window() = default;

void Window::TakeEvents() {
    data->FollowText();
    SDL_Event event;
    while (SDL_PollEvent(&event)) data->Take(event);
    // Its letter comes with the key, if at all.
    data->wasCommand = false;
    data->FollowSight();
}

void Window::Run() {
    // SDL draws out of sight where it finds no display.
    if (!SDL_getenv("SDL_VIDEODRIVER") && IsOffscreen()) {
        throw std::runtime_error("There is no display to open the window on.");
    }
    auto& application = Application::Current();
    Service<Clock>().RunByItself();
    while (!application.IsQuitting()) {
        const auto start = SDL_GetTicks64();
        TakeEvents();
        application.RunFrame();
        const uint64_t taken = SDL_GetTicks64() - start, frame = data->ShortestFrame();
        if (taken < frame) SDL_Delay(static_cast<uint32_t>(frame - taken));
    }
    // What a phone does before it ends a program.
    data->SetHidden(true);
}

const Pixels& Window::Picture() const {
    return data->picture;
}

void Window::SetDrawing(bool value) {
    data->isDrawing = value;
}

void Window::KeepPictures(bool value) {
    data->keepsPictures = value;
}

void ShowProblem(const std::string& text) {
    const char* const driver = SDL_getenv("SDL_VIDEODRIVER");
    const bool isOffscreen = driver && driver == std::string_view("offscreen");
    if (isOffscreen || ::isatty(STDOUT_FILENO)) return;
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Ruvo", text.c_str(), nullptr);
}

void SavePicture(const Pixels& pixels, const std::filesystem::path& file) {
    auto* const data = const_cast<uint32_t*>(pixels.data.data());
    SDL_Surface* const surface = SDL_CreateRGBSurfaceWithFormatFrom(
        data, pixels.width, pixels.height, 32, pixels.width * 4, SDL_PIXELFORMAT_RGBA32);
    const bool isSaved = surface && IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!isSaved) Fail("The picture " + file.string() + " cannot be saved");
}

}  // namespace ruvo::host
