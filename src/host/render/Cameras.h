#pragma once

#include <functional>
#include <vector>

#include "host/render/Camera.h"
#include "host/render/Texture.h"

namespace ruvo::host {

/// The registry of enabled cameras.
class Cameras {
public:
    Cameras();

    void Add(Camera& camera) { cameras.push_back(&camera); }
    void Remove(Camera& camera) { std::erase(cameras, &camera); }

    /// Returns the first camera with the tag "MainCamera", or null.
    Camera* Main() const;
    /// Returns the cameras in draw order, from back to front.
    std::vector<Camera*> InDrawOrder() const;

    /// Reads back the pixels rendered so far in the current frame. Returns a black image if there
    /// is no window.
    Bitmap ReadScreen() const;

    /// Sets the function that `ReadScreen` uses to read back the pixels. Called by the window,
    /// which must then also call `Render`.
    void SetScreenReader(std::function<Bitmap()> reader) { readScreen = std::move(reader); }
    /// Calls `draw` for each camera in draw order, then raises the camera's `Rendered` event.
    void Render(const std::function<void(const Camera&)>& draw) const;

private:
    std::vector<Camera*> cameras;
    std::function<Bitmap()> readScreen;
    Subscription drawingSubscription;
};

}  // namespace ruvo::host
