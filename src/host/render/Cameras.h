#pragma once

#include <functional>
#include <vector>

#include "host/render/Camera.h"
#include "host/render/Texture.h"

namespace ruvo::host {

/// All cameras that are switched on.
class Cameras {
public:
    Cameras();

    void Add(Camera& camera) { cameras.push_back(&camera); }
    void Remove(Camera& camera) { std::erase(cameras, &camera); }

    /// The first one with the tag "MainCamera", or none.
    Camera* Main() const;
    /// From the first to draw to the one that draws over all others.
    std::vector<Camera*> InOrder() const;

    /// What has been drawn in this frame so far. Without a window it is black.
    Pixels ReadScreen() const;

    // For the window. Without one the cameras draw nothing, but are told all the same when it is
    // done.
    void Connect(std::function<Pixels()> reader) { readScreen = std::move(reader); }
    void Render(const std::function<void(const Camera&)>& draw) const;

private:
    std::vector<Camera*> cameras;
    std::function<Pixels()> readScreen;
    Subscription drawingTurn;
};

}  // namespace ruvo::host
