#pragma once

#include <array>
#include <filesystem>
#include <thread>

#include "base/Event.h"
#include "base/Services.h"
#include "host/device/FolderLock.h"

namespace ruvo::host {

class Component;

/// The phases of a frame, in order of execution. `Application::Subscribe` adds callbacks to them.
enum class FramePhase {
    Input,
    UiEvents,
    /// Runs once per fixed time step, after the components' `OnFixedFrame`.
    FixedStep,
    // `OnStarted` and `OnFrame` are called here.
    Tweens,
    // Requested scenes are opened and due routines are resumed here.
    Animators,
    Particles,
    /// The first update of animators that were enabled too late for the `Animators` phase.
    NewAnimators,
    Layout,
    Drawing,
    // Routines that wait for the end of the frame are resumed here, and objects marked for
    // destruction are destroyed.
    Count,
};

/// The running program. Owns all services and runs each frame.
///
/// Only one instance can exist at a time. The thread that creates it is the main thread.
class Application {
public:
    struct Options {
        /// The folder for preferences and secrets. If empty, they are kept in memory only. The
        /// constructor throws if another process is using the folder.
        std::filesystem::path dataFolder;
        std::filesystem::path assetsFolder = "assets";
    };

    Application() : Application(Options{}) {}
    explicit Application(Options options);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    static Application& Current();
    /// True from the application's creation until it starts to shut down.
    static bool IsRunning();
    static bool IsMainThread();

    /// Advances the clock by `seconds` and runs one frame.
    void AdvanceFrame(double seconds = 1.0 / 60);
    /// Runs frames of 1/60 s for the given duration. Used by headless programs.
    void RunFor(double seconds);
    /// Runs one frame at the clock's current time.
    void RunFrame();

    /// Calls `callback` in the given phase of every frame until the subscription is destroyed.
    Subscription Subscribe(FramePhase phase, std::function<void()> callback);

    /// Notifies all active objects that the program went to the background or came back.
    void SetPaused(bool paused);
    void Quit() { quitRequested = true; }
    bool IsQuitting() const { return quitRequested; }

    const Options& GetOptions() const { return options; }

private:
    void RunPhase(FramePhase phase);
    /// Calls a hook on all components of active objects, including disabled components.
    void CallOnActive(const char* hook, const std::function<void(Component&)>& call);

    Options options;
    const FolderLock dataLock;
    std::thread::id mainThread = std::this_thread::get_id();
    bool quitRequested = false;
    std::array<Event<>, static_cast<std::size_t>(FramePhase::Count)> phases;
    Services services;
};

}  // namespace ruvo::host
