#pragma once

#include "core/SingletonBehaviour.h"
#include "definitions/def/Screens.h"
#include "home/town/SceneHitObject.h"
#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// The 3D town that serves as a menu. A singleton.
class MenuScene3D final : public SingletonBehaviour<MenuScene3D> {
public:
    CameraLerp& CameraController() const { return *cameraController; }
    RaycastColliderCamera& Raycaster() const { return *raycastCamera; }
    /// Returns the buildings.
    std::vector<SceneHitObject*> HitObject() const {
        return GetNode().GetAllInChildren<SceneHitObject>();
    }

    /// Does nothing if there is no such building.
    void ZoomToBuilding(std::string_view name) const;
    void ZoomToBuilding(Def::HomeBuilding building) const;
    /// Moves the camera back to the view of the whole town.
    void PopAll() const;

private:
    host::Part<CameraLerp> cameraController{this, "Eye"};
    host::Part<RaycastColliderCamera> raycastCamera{this, "Eye"};
};

}  // namespace ruvo
