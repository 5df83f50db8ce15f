#pragma once

#include "core/SingletonBehaviour.h"
#include "definitions/def/Screens.h"
#include "home/town/SceneHitObject.h"
#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// The 3D town, which serves as the home scene's menu.
class MenuScene3D final : public SingletonBehaviour<MenuScene3D> {
public:
    CameraLerp& CameraController() const { return *cameraController; }
    RaycastColliderCamera& Raycaster() const { return *raycastCamera; }
    /// Returns all buildings in the town.
    std::vector<SceneHitObject*> HitObject() const {
        return GetNode().GetAllInChildren<SceneHitObject>();
    }

    /// Moves the camera to a building, if it exists.
    void ZoomToBuilding(std::string_view name) const;
    void ZoomToBuilding(Def::HomeBuilding building) const;
    /// Moves the camera back to the overview of the town.
    void PopAll() const;

private:
    host::Part<CameraLerp> cameraController{this, "Eye"};
    host::Part<RaycastColliderCamera> raycastCamera{this, "Eye"};
};

}  // namespace ruvo
