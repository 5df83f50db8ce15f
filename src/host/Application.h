#pragma once

#include <array>
#include <filesystem>
#include <thread>

#include "base/Event.h"
#include "base/Services.h"
#include "host/device/FolderLock.h"

namespace ruvo::host {

class Component;

/// The phases of a frame, in execution order. Use `Application::Subscribe` to run a callback in a
/// given phase.
enum class FramePhase {
    Input,
    UiEvents,
    /// Runs once per fixed time step, after the components' `OnFixedFrame`.
    FixedStep,
    // `Component::OnStarted` and `Component::OnFrame` are called before the `Tweens` phase.
    Tweens,
    // Requested scenes are loaded and due coroutines are resumed before the `Animators` phase.
    Animators,
    Particles,
    /// Runs the first update of animators enabled during or after the `Animators` phase.
    LateAnimators,
    Layout,
    Drawing,
    // After the last phase, coroutines waiting for the end of the frame are resumed, and objects
    // marked for destruction are destroyed.
    Count,
};

/// The running program. Owns all services and runs the phases of each frame.
///
/// Only one instance can exist at a time. The thread that creates it becomes the main thread.
class Application {
public:
    struct Options {
        /// The folder for persistent data such as preferences and secrets. If empty, all data is
        /// lost when the program ends. The `Application` constructor throws if another process is
        /// using the folder.
        std::filesystem::path dataFolder;
        std::filesystem::path assetsFolder = "assets";
    };

    Application() : Application(Options{}) {}
    explicit Application(Options options);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    static Application& Current();
    /// Returns true while an application exists and isn't shutting down.
    static bool IsRunning();
    static bool IsMainThread();

    /// Advances the clock by `seconds` and runs one frame.
    void AdvanceFrame(double seconds = 1.0 / 60);
    /// Simulates the given duration at 60 frames per second.
    void RunFor(double seconds);
    /// Runs one frame at the clock's current time.
    void RunFrame();

    /// Calls `callback` each time the given phase runs, until the returned subscription is
    /// destroyed.
    Subscription Subscribe(FramePhase phase, std::function<void()> callback);

    /// Notifies all active objects that the program has entered the background (true) or returned
    /// to the foreground (false).
    void SetPaused(bool paused);
    void Quit() { isQuitting = true; }
    bool IsQuitting() const { return isQuitting; }

    const Options& GetOptions() const { return options; }

private:
    void RunPhase(FramePhase phase);
    /// Calls a hook on all components of active objects, including disabled components. `hookName`
    /// is only used in error messages.
    void BroadcastHook(const char* hookName, const std::function<void(Component&)>& callHook);

    Options options;
    const FolderLock dataFolderLock;
    std::thread::id mainThread = std::this_thread::get_id();
    bool isQuitting = false;
    std::array<Event<>, static_cast<std::size_t>(FramePhase::Count)> phaseEvents;
    Services services;
};

}  // namespace ruvo::host
