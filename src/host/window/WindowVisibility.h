#pragma once

#include <functional>
#include <memory>

struct SDL_Window;

namespace ruvo::host {

/// Detects whether the window is visible on Wayland, which doesn't report minimised windows but
/// only sends frame callbacks for visible ones.
class WindowVisibility {
public:
    /// `fitToDisplay` resizes the window to fit its display and returns true on success. On
    /// Wayland, it is called after each frame until it succeeds, because the display may not be
    /// known immediately.
    ///
    /// On other platforms, `fitToDisplay` is never called and `IsVisible` always returns true.
    WindowVisibility(SDL_Window* window, std::function<bool()> fitToDisplay);
    ~WindowVisibility();
    WindowVisibility(const WindowVisibility&) = delete;
    WindowVisibility& operator=(const WindowVisibility&) = delete;

    /// Requests a frame callback from the compositor. Must be called before presenting each frame.
    void RequestFrameCallback();
    /// Returns true if a frame must be drawn to keep detecting visibility, even if nothing has
    /// changed. This happens at most once per second.
    bool NeedsFrame() const;
    /// Returns true if the window is visible. Must be called once per frame, after processing
    /// events.
    bool IsVisible();

private:
    struct Data;
    std::unique_ptr<Data> data;
};

}  // namespace ruvo::host
