#pragma once

#include "host/render/Camera.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

/// The home in the world, behind the home's screens.
class HomeReplaceEnv final : public ReplaceableEnvObject {
public:
    const host::Camera& RenderCam() const { return *renderCam; }

private:
    host::Ref<host::Camera> renderCam;

public:
    static constexpr auto fields =
        Fields(Field("renderCam", &HomeReplaceEnv::renderCam), ReplaceableEnvObject::fields);
};

}  // namespace ruvo
