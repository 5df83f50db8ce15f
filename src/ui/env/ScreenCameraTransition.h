#pragma once

#include "host/objects/Part.h"
#include "host/render/CameraEffects.h"

namespace ruvo {

/// A camera effect that cross-fades from the previous environment to the new one.
class ScreenCameraTransition final : public host::Component {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

    /// Returns the most recently enabled transition, or null if there is none.
    static ScreenCameraTransition* LastTransition();
    host::ScreenFork& ScreenFork() const { return *screenFork; }
    /// Allocates the texture that the camera's output is copied to.
    void AllocateCopyTexture();

private:
    host::TexturePtr transitionMask;
    /// The cross-fade duration, in seconds.
    float transitionDuration = 1;
    float transitionTheshold = 0.5f;
    host::Ref<host::ScreenFork> screenFork;
    host::Ref<host::CameraTransition> cameraTransition;

public:
    static constexpr auto fields =
        Fields(Field("transitionMask", &ScreenCameraTransition::transitionMask),
               Field("transitionDuration", &ScreenCameraTransition::transitionDuration),
               Field("transitionTheshold", &ScreenCameraTransition::transitionTheshold));
};

}  // namespace ruvo
