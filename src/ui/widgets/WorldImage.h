#pragma once

#include "host/render/Camera.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A UI image that displays a separate 3D world on a transparent background.
class WorldImage final : public host::RawImage {
public:
    void OnStarted() override;
    void OnFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// Returns the root object of the 3D world, or null if the world hasn't been created.
    host::Node* GetWorldRoot() const { return worldRoot.Get(); }

private:
    /// Resizes the render target to match the image's size in pixels.
    void ResizeRenderTarget();

    /// The path of the 3D world's template, which includes the camera. If empty, another camera
    /// must render into the image's texture.
    std::string worldTemplatePath;
    /// Whether to centre the view in the area below the notch.
    bool shouldAvoidNotch = false;
    host::Ref<host::Node> worldRoot;
    host::Ref<host::Camera> camera;

public:
    static constexpr auto fields =
        Fields(Field("world", &WorldImage::worldTemplatePath),
               Field("belowNotch", &WorldImage::shouldAvoidNotch), host::RawImage::fields);
};

/// Reveals an object's children one by one, which also spreads their initialisation over several
/// frames.
class Arrival final : public host::Component {
public:
    void OnCreated() override;
    void OnStarted() override;
};

}  // namespace ruvo
