#include "host/Application.h"

#include <atomic>
#include <stdexcept>

#include "base/Log.h"
#include "host/objects/Lifecycle.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"
#include "host/time/CoroutineScheduler.h"

namespace ruvo::host {

namespace {
std::atomic<Application*> current = nullptr;
std::atomic<bool> isShuttingDown = false;
}  // namespace

Application::Application(Options initialOptions)
    : options(std::move(initialOptions)), dataFolderLock(options.dataFolder) {
    if (dataFolderLock.IsHeldByOtherProcess()) {
        throw std::runtime_error(
            "Another window of the game is already using the folder " +
            options.dataFolder.string() +
            ".\nTo play as another player, choose a different folder with --data FOLDER.");
    }
    current = this;
    // Services are destroyed in reverse order of creation. The scenes are created last, because
    // they use the other services while closing.
    services.Get<Clock>();
    services.Get<CoroutineScheduler>();
    services.Get<Lifecycle>();
    services.Get<Scenes>();
}

Application::~Application() {
    isShuttingDown = true;
    BroadcastHook("OnQuit", [](Component& component) { component.OnQuit(); });
    services.Get<Scenes>().CloseAll();
    services.Get<Lifecycle>().DestroyPendingObjects();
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
    auto& coroutines = services.Get<CoroutineScheduler>();
    auto& scenes = services.Get<Scenes>();

    clock.BeginFrame();
    RunPhase(FramePhase::Input);
    RunPhase(FramePhase::UiEvents);
    while (clock.TryBeginFixedStep()) {
        lifecycle.RunFixedFrameHooks();
        RunPhase(FramePhase::FixedStep);
    }
    lifecycle.RunStartHooks();
    lifecycle.RunFrameHooks();
    RunPhase(FramePhase::Tweens);
    const bool isSceneLoading = scenes.HasPendingLoads();
    scenes.OpenPendingScenes();
    coroutines.ResumeDue();
    RunPhase(FramePhase::Animators);
    RunPhase(FramePhase::Particles);
    RunPhase(FramePhase::LateAnimators);
    RunPhase(FramePhase::Layout);
    // A newly opened scene has missed the earlier phases, so it is first drawn in the next frame.
    // Until then, the previous image stays on the screen.
    if (!isSceneLoading) RunPhase(FramePhase::Drawing);
    coroutines.ResumeAtEndOfFrame();
    lifecycle.DestroyPendingObjects();
}

Subscription Application::Subscribe(FramePhase phase, std::function<void()> callback) {
    return phaseEvents[static_cast<std::size_t>(phase)].Subscribe(std::move(callback));
}

void Application::RunPhase(FramePhase phase) {
    try {
        phaseEvents[static_cast<std::size_t>(phase)]();
    } catch (...) {
        Log::CurrentException("A frame callback failed");
    }
}

void Application::SetPaused(bool paused) {
    BroadcastHook("OnPaused", [&](Component& component) { component.OnPaused(paused); });
}

void Application::BroadcastHook(const char* hookName,
                                const std::function<void(Component&)>& callHook) {
    const auto activeComponents = services.Get<Scenes>().FindComponents<Component>();
    // Holds weak references, since a hook may destroy other components immediately.
    for (const auto& component :
         std::vector<Ref<Component>>(activeComponents.begin(), activeComponents.end())) {
        if (!component) continue;
        try {
            callHook(*component);
        } catch (...) {
            Log::CurrentException(component->Type().name + "::" + hookName + " failed");
        }
    }
}

}  // namespace ruvo::host
