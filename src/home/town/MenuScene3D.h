#pragma once

#include "core/SingletonBehaviour.h"
#include "definitions/def/Screens.h"
#include "home/town/SceneHitObject.h"
#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// The town as a menu. Exists once.
class MenuScene3D final : public SingletonBehaviour<MenuScene3D> {
public:
    CameraLerp& CameraController() const { return *cameraController; }
    RaycastColliderCamera& Raycaster() const { return *raycastCamera; }
    /// The buildings.
    std::vector<SceneHitObject*> HitObject() const {
        return GetNode().GetAllBelow<SceneHitObject>();
    }

    /// An unknown building changes nothing.
    void ZoomToBuilding(std::string_view name) const;
    void ZoomToBuilding(Def::HomeBuilding building) const;
    /// The camera leaves any building.
    void PopAll() const;

private:
    host::Part<CameraLerp> cameraController{this, "Eye"};
    host::Part<RaycastColliderCamera> raycastCamera{this, "Eye"};
};

}  // namespace ruvo
