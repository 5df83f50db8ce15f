#pragma once

#include <functional>
#include <memory>

struct SDL_Window;

namespace ruvo::host {

/// Detects whether the window is visible on Wayland desktops. Wayland doesn't report that a window
/// is minimised, but it only requests new frames for visible windows.
class WindowVisibility {
public:
    /// `fits` is called after each frame until it returns true. It adapts the window to its
    /// display, which a Wayland desktop may only report after the first frames.
    ///
    /// Other desktops report hidden windows themselves. There, `fits` is never called, and the
    /// window always counts as visible.
    WindowVisibility(SDL_Window* window, std::function<bool()> fits);
    ~WindowVisibility();
    WindowVisibility(const WindowVisibility&) = delete;
    WindowVisibility& operator=(const WindowVisibility&) = delete;

    /// Asks the desktop for a callback when it needs the next frame. Must be called before
    /// presenting a frame.
    void RequestFrameCallback();
    /// True if a frame must be drawn to request another callback, even though nothing has changed.
    /// This happens once per second.
    bool NeedsFrame() const;
    /// True if the window is visible. Call this once per frame, after processing events.
    bool IsVisible();

private:
    struct Data;
    std::unique_ptr<Data> data;
};

}  // namespace ruvo::host
