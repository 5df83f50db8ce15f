#pragma once

#include <functional>
#include <memory>

struct SDL_Window;

namespace ruvo::host {

/// Whether a Wayland desktop shows the window. It doesn't tell that one is minimised, but it asks
/// for the next picture only while somebody sees the last one.
class Sight {
public:
    /// On other desktops, which tell it themselves, the window counts as seen. A Wayland desktop
    /// chooses the display, and may show the first pictures before it tells which one: after each
    /// of them `fits` is called, until it has fitted the window to that display.
    Sight(SDL_Window* window, std::function<bool()> fits);
    ~Sight();
    Sight(const Sight&) = delete;
    Sight& operator=(const Sight&) = delete;

    /// Before a picture goes to the desktop.
    void Ask();
    /// Whether it is time to ask again, even if nothing has changed in the picture: once a second.
    bool WantsPicture() const;
    /// Once in a frame, after what the desktop says was heard.
    bool IsSeen();

private:
    struct Data;
    std::unique_ptr<Data> data;
};

}  // namespace ruvo::host
