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
std::atomic<bool> closing = false;
}  // namespace

Application::Application(Options given) : options(std::move(given)), dataLock(options.dataFolder) {
    if (dataLock.IsTaken()) {
        throw std::runtime_error(
            "Somebody plays in " + options.dataFolder.string() +
            " already.\nTo play as another player, name another folder: --data FOLDER");
    }
    current = this;
    // What the scenes need while they close is made before them.
    services.Get<Clock>();
    services.Get<Routines>();
    services.Get<Lifecycle>();
    services.Get<Scenes>();
}

Application::~Application() {
    closing = true;
    TellActive("OnQuit", [](Component& component) { component.OnQuit(); });
    services.Get<Scenes>().CloseAll();
    services.Get<Lifecycle>().DestroyMarked();
    services.Close();
    current = nullptr;
    closing = false;
}

Application& Application::Current() {
    Application* const application = current;
    if (!application) throw std::logic_error("No application is running.");
    return *application;
}

bool Application::IsRunning() {
    return current && !closing;
}

bool Application::IsMainThread() {
    const Application* const application = current;
    return application && application->mainThread == std::this_thread::get_id();
}

void Application::Frame(double seconds) {
    services.Get<Clock>().Advance(seconds);
    RunFrame();
}

void Application::PlayFor(double seconds) {
    constexpr double step = 1.0 / 60;
    for (; seconds > step; seconds -= step) Frame(step);
    Frame(seconds);
}

void Application::RunFrame() {
    auto& clock = services.Get<Clock>();
    auto& lifecycle = services.Get<Lifecycle>();
    auto& routines = services.Get<Routines>();
    auto& scenes = services.Get<Scenes>();

    clock.BeginFrame();
    Take(FramePhase::Input);
    Take(FramePhase::InterfaceEvents);
    while (clock.TakeFixedStep()) {
        lifecycle.RunFixedFrameHooks();
        Take(FramePhase::FixedStep);
    }
    lifecycle.RunStartHooks();
    lifecycle.RunFrameHooks();
    Take(FramePhase::Tweens);
    const bool isOpening = scenes.IsLoading();
    scenes.OpenLoaded();
    routines.RunDue();
    Take(FramePhase::Animators);
    Take(FramePhase::Particles);
    Take(FramePhase::FirstTurns);
    Take(FramePhase::Layout);
    // A new scene has missed the first turns. Until it has had them, the last picture stays.
    if (!isOpening) Take(FramePhase::Drawing);
    routines.RunEndOfFrame();
    lifecycle.DestroyMarked();
}

Subscription Application::During(FramePhase phase, std::function<void()> callback) {
    return phases[static_cast<std::size_t>(phase)].Subscribe(std::move(callback));
}

void Application::Take(FramePhase phase) {
    try {
        phases[static_cast<std::size_t>(phase)]();
    } catch (...) {
        Log::CurrentException("A turn of the frame failed");
    }
}

void Application::SetPaused(bool paused) {
    TellActive("OnPaused", [&](Component& component) { component.OnPaused(paused); });
}

void Application::TellActive(const char* hook, const std::function<void(Component&)>& tell) {
    const auto present = services.Get<Scenes>().FindComponents<Component>();
    // One may destroy another at once.
    for (const auto& component : std::vector<Ref<Component>>(present.begin(), present.end())) {
        if (!component) continue;
        try {
            tell(*component);
        } catch (...) {
            Log::CurrentException(component->Type().name + "::" + hook + " failed");
        }
    }
}

}  // namespace ruvo::host
