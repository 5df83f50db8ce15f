#pragma once

#include "host/render/Camera.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A window into a little world of its own, whose camera sees what is shown here. Where there is
/// nothing, one sees through.
class WorldImage final : public host::RawImage {
public:
    void OnStarted() override;
    void OnFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// None before the start.
    host::Node* World() const { return made.Get(); }

private:
    /// As sharp as the screen.
    void Fit();

    /// The template with the camera. Without one it shows what another camera sees, whose picture
    /// is given as its texture.
    std::string world;
    /// For what reaches the upper edge of the screen: nothing that matters hides behind a notch.
    bool belowNotch = false;
    host::Ref<host::Node> made;
    host::Ref<host::Camera> eye;

public:
    static constexpr auto fields =
        Fields(Field("world", &WorldImage::world), Field("belowNotch", &WorldImage::belowNotch),
               host::RawImage::fields);
};

/// Its children hop in one after the other, so that no frame has to make them all.
class Arrival final : public host::Component {
public:
    void OnCreated() override;
    void OnStarted() override;
};

}  // namespace ruvo
