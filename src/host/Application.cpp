#include "host/Application.h"

#include <atomic>
#include <stdexcept>

#include "base/Log.h"
#include "host/objects/Lifecycle.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"
#include "host/time/Routines.h"

namespace ruvo::host {

namespace {
std::atomic<Application*> current = nullptr;
std::atomic<bool> isShuttingDown = false;
}  // namespace

Application::Application(Options given) : options(std::move(given)), dataLock(options.dataFolder) {
    if (dataLock.IsHeldByOther()) {
        throw std::runtime_error(
            "Another window of the game is already using the folder " +
            options.dataFolder.string() +
            ".\nTo play as another player, choose a different folder with --data FOLDER.");
    }
    current = this;
    // Services are destroyed in reverse order of creation. The scenes are created last, because
    // they use the other services while closing.
    services.Get<Clock>();
    services.Get<Routines>();
    services.Get<Lifecycle>();
    services.Get<Scenes>();
}

Application::~Application() {
    isShuttingDown = true;
    CallOnActive("OnQuit", [](Component& component) { component.OnQuit(); });
    services.Get<Scenes>().CloseAll();
    services.Get<Lifecycle>().DestroyMarked();
    services.Close();
    current = nullptr;
    isShuttingDown = false;
}

Application& Application::Current() {
    Application* const application = current;
    if (!application) throw std::logic_error("No application is running.");
    return *application;
}

bool Application::IsRunning() {
    return current && !isShuttingDown;
}

bool Application::IsMainThread() {
    const Application* const application = current;
    return application && application->mainThread == std::this_thread::get_id();
}

void Application::AdvanceFrame(double seconds) {
    services.Get<Clock>().Advance(seconds);
    RunFrame();
}

void Application::RunFor(double seconds) {
    constexpr double step = 1.0 / 60;
    for (; seconds > step; seconds -= step) AdvanceFrame(step);
    AdvanceFrame(seconds);
}

void Application::RunFrame() {
    auto& clock = services.Get<Clock>();
    auto& lifecycle = services.Get<Lifecycle>();
    auto& routines = services.Get<Routines>();
    auto& scenes = services.Get<Scenes>();

    clock.BeginFrame();
    RunPhase(FramePhase::Input);
    RunPhase(FramePhase::UiEvents);
    while (clock.TakeFixedStep()) {
        lifecycle.RunFixedFrameHooks();
        RunPhase(FramePhase::FixedStep);
    }
    lifecycle.RunStartHooks();
    lifecycle.RunFrameHooks();
    RunPhase(FramePhase::Tweens);
    const bool isOpening = scenes.IsLoading();
    scenes.OpenPendingScenes();
    routines.RunDue();
    RunPhase(FramePhase::Animators);
    RunPhase(FramePhase::Particles);
    RunPhase(FramePhase::NewAnimators);
    RunPhase(FramePhase::Layout);
    // A newly opened scene has missed the earlier phases, so it is first drawn in the next frame.
    // Until then, the previous image stays on the screen.
    if (!isOpening) RunPhase(FramePhase::Drawing);
    routines.RunEndOfFrame();
    lifecycle.DestroyMarked();
}

Subscription Application::Subscribe(FramePhase phase, std::function<void()> callback) {
    return phases[static_cast<std::size_t>(phase)].Subscribe(std::move(callback));
}

void Application::RunPhase(FramePhase phase) {
    try {
        phases[static_cast<std::size_t>(phase)]();
    } catch (...) {
        Log::CurrentException("A frame callback failed");
    }
}

void Application::SetPaused(bool paused) {
    CallOnActive("OnPaused", [&](Component& component) { component.OnPaused(paused); });
}

void Application::CallOnActive(const char* hook, const std::function<void(Component&)>& call) {
    const auto present = services.Get<Scenes>().FindComponents<Component>();
    // Holds weak references, since a hook may destroy other components immediately.
    for (const auto& component : std::vector<Ref<Component>>(present.begin(), present.end())) {
        if (!component) continue;
        try {
            call(*component);
        } catch (...) {
            Log::CurrentException(component->Type().name + "::" + hook + " failed");
        }
    }
}

}  // namespace ruvo::host
