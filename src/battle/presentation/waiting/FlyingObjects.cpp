#include "battle/presentation/waiting/FlyingObjects.h"

namespace ruvo {

void OnGroundFlyingObject::Play() {
    host::Transform& transform = GetNode().transform;
    Vector3 position = transform.WorldPosition();
    position.y = 0.05f;
    transform.SetWorldPosition(position);
    StartFlight(Def::CharacterLocator::Ground);
}

}  // namespace ruvo
