#pragma once

#include "host/render/Camera.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

/// The 3D scenery behind the home screens.
class HomeReplaceEnv final : public ReplaceableEnvObject {
public:
    const host::Camera& RenderCam() const { return *renderCam; }

    /// Sets how far the scenery is faded out, from 0 (fully visible) to 1 (hidden).
    void ActiveCamMask(float fadeAmount);
    /// Fades the scenery in.
    void PlayCamEffect();

    // The flags in the 3D scenery that overlays can point at.

    host::Node* ExileFlag3D() const { return exileFlag3D.Get(); }
    host::Node* InventoryFlag3D() const { return inventoryFlag3D.Get(); }
    host::Node* TeamEditFlag3D() const { return teamEditFlag3D.Get(); }
    host::Node* HandbookFlag3D() const { return handbookFlag3D.Get(); }
    host::Node* CoupleFlag3D() const { return coupleFlag3D.Get(); }
    host::Node* HatchFlag3D() const { return hatchFlag3D.Get(); }

private:
    host::Ref<host::Camera> renderCam;
    host::Ref<host::Node> exileFlag3D, inventoryFlag3D, teamEditFlag3D, handbookFlag3D,
        coupleFlag3D, hatchFlag3D;

public:
    static constexpr auto fields =
        Fields(Field("renderCam", &HomeReplaceEnv::renderCam),
               Field("exileFlag3D", &HomeReplaceEnv::exileFlag3D),
               Field("inventoryFlag3D", &HomeReplaceEnv::inventoryFlag3D),
               Field("teamEditFlag3D", &HomeReplaceEnv::teamEditFlag3D),
               Field("handbookFlag3D", &HomeReplaceEnv::handbookFlag3D),
               Field("coupleFlag3D", &HomeReplaceEnv::coupleFlag3D),
               Field("hatchFlag3D", &HomeReplaceEnv::hatchFlag3D), ReplaceableEnvObject::fields);
};

}  // namespace ruvo
