#pragma once

#include <array>
#include <filesystem>
#include <thread>

#include "base/Event.h"
#include "base/Services.h"
#include "host/device/FolderLock.h"

namespace ruvo::host {

class Component;

/// The turns of a frame, in their order, that other parts of the host take.
enum class FramePhase {
    Input,
    InterfaceEvents,
    /// Once for every fixed step of the frame, after the components' fixed hooks.
    FixedStep,
    // Here run the start hooks and the frame hooks of the components.
    Tweens,
    // Here loaded scenes open and the due routines go on.
    Animators,
    Particles,
    /// Of animators that were switched on after the turn of the others.
    FirstTurns,
    Layout,
    Drawing,
    // Here run the routines that wait for the frame's end, and marked objects are destroyed.
    Count,
};

/// The running program: the owner of everything that exists once, and of the frame.
///
/// There is one at a time. The thread that makes it is the main thread.
class Application {
public:
    struct Options {
        /// Where preferences and secrets are kept. It belongs to one program at a time. Without it
        /// they last as long as the program.
        std::filesystem::path dataFolder;
        std::filesystem::path assetsFolder = "assets";
    };

    Application() : Application(Options{}) {}
    explicit Application(Options options);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    static Application& Current();
    /// False before the start and from the moment when the program begins to close.
    static bool IsRunning();
    static bool IsMainThread();

    /// Moves the clock by hand and plays one frame.
    void Frame(double seconds = 1.0 / 60);
    /// Plays frames of 1/60 s for a time, as headless programs do.
    void PlayFor(double seconds);
    /// Plays one frame at the clock's time.
    void RunFrame();

    /// Calls back in every frame, at the given turn.
    Subscription During(FramePhase phase, std::function<void()> callback);

    /// Tells all active objects that the program goes to the background or comes back.
    void SetPaused(bool paused);
    void Quit() { quitAsked = true; }
    bool IsQuitting() const { return quitAsked; }

    const Options& GetOptions() const { return options; }

private:
    void Take(FramePhase phase);
    /// Calls a hook of all components on active objects, disabled ones too.
    void TellActive(const char* hook, const std::function<void(Component&)>& tell);

    Options options;
    const FolderLock dataLock;
    std::thread::id mainThread = std::this_thread::get_id();
    bool quitAsked = false;
    std::array<Event<>, static_cast<std::size_t>(FramePhase::Count)> phases;
    Services services;
};

}  // namespace ruvo::host
