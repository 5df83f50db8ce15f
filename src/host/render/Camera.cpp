#include "host/render/Camera.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/render/Cameras.h"

namespace ruvo::host {

void Camera::OnEnabled() {
    Service<Cameras>().Add(*this);
    GetNode().MarkChanged();
}

void Camera::OnDisabled() {
    Service<Cameras>().Remove(*this);
    GetNode().MarkChanged();
}

float Camera::HeightAt(float distance) const {
    return 2 * (orthographic ? size : distance * std::tan(glm::radians(fieldOfView) / 2));
}

Ray Camera::RayThrough(Vector2 screenPoint) const {
    const Vector2 screen = Service<Screen>().Size();
    const Vector2 fromCenter = (screenPoint - screen / 2.0f) / screen.y;
    const Vector3 start(fromCenter * HeightAt(nearest), nearest);
    const Vector3 direction =
        orthographic ? Vector3(0, 0, 1) : glm::normalize(Vector3(fromCenter * HeightAt(1), 1));
    const Transform& place = GetNode().transform;
    const Quaternion rotation = place.WorldRotation();
    return {place.WorldPosition() + rotation * start, rotation * direction};
}

Vector3 Camera::ToScreen(Vector3 point) const {
    const Vector2 screen = Service<Screen>().Size();
    const Transform& place = GetNode().transform;
    const Vector3 seen = glm::inverse(place.WorldRotation()) * (point - place.WorldPosition());
    const float height = HeightAt(seen.z);
    if (height == 0) return {screen / 2.0f, seen.z};
    return {screen / 2.0f + Vector2(seen) / height * screen.y, seen.z};
}

}  // namespace ruvo::host
