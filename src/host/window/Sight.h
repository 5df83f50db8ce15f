#pragma once

#include <memory>

struct SDL_Window;

namespace ruvo::host {

/// Whether a Wayland desktop shows the window. It doesn't tell that one is minimised, but it asks
/// for the next picture only while somebody sees the last one.
class Sight {
public:
    /// On other desktops, which tell it themselves, the window counts as seen.
    explicit Sight(SDL_Window* window);
    ~Sight();
    Sight(const Sight&) = delete;
    Sight& operator=(const Sight&) = delete;

    /// Before a picture goes to the desktop.
    void Ask();
    bool IsSeen() const;

private:
    struct Data;
    std::unique_ptr<Data> data;
};

}  // namespace ruvo::host
