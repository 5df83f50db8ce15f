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
    /// Returns the cameras in drawing order, from back to front.
    std::vector<Camera*> InDrawingOrder() const;

    /// Returns the current frame as drawn so far. Without a window, the image is black.
    Pixels ReadScreen() const;

    // Called by the window. Without a window, nothing is drawn, but the cameras still raise
    // `Rendered`.
    void SetScreenReader(std::function<Pixels()> reader) { readScreen = std::move(reader); }
    void Render(const std::function<void(const Camera&)>& draw) const;

private:
    std::vector<Camera*> cameras;
    std::function<Pixels()> readScreen;
    Subscription drawingPhase;
};

}  // namespace ruvo::host
