#include "home/town/MenuScene3D.h"

namespace ruvo {

void MenuScene3D::ZoomToBuilding(std::string_view name) const {
    for (SceneHitObject* const building : HitObject()) {
        if (building->GetNode().Name() == name) return building->ZoomThis();
    }
}

void MenuScene3D::ZoomToBuilding(Def::HomeBuilding building) const {
    ZoomToBuilding(Def::HomeBuildingName.at(static_cast<std::size_t>(building)));
}

void MenuScene3D::PopAll() const {
    for (const SceneHitObject* const building : HitObject()) CameraController().Pop(*building);
}

}  // namespace ruvo
