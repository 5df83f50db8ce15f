#pragma once

#include "host/render/Camera.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A UI image that shows a separate 3D world, rendered by that world's own camera. The background
/// is transparent.
class WorldImage final : public host::RawImage {
public:
    void OnStarted() override;
    void OnFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// Returns null before the component has started.
    host::Node* World() const { return worldRoot.Get(); }

private:
    /// Resizes the render target to the screen's resolution.
    void ResizeRenderTarget();

    /// The template of the world, including its camera. If empty, another camera must render into
    /// the image's texture.
    std::string world;
    /// Whether to ignore the area behind the notch when centring the view. For images that reach
    /// the top of the screen.
    bool belowNotch = false;
    host::Ref<host::Node> worldRoot;
    host::Ref<host::Camera> camera;

public:
    static constexpr auto fields =
        Fields(Field("world", &WorldImage::world), Field("belowNotch", &WorldImage::belowNotch),
               host::RawImage::fields);
};

/// An entrance animation in which the object's children appear one by one. This also spreads their
/// creation over several frames.
class Arrival final : public host::Component {
public:
    void OnCreated() override;
    void OnStarted() override;
};

}  // namespace ruvo
