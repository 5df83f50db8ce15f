#include "host/render/Camera.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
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
    const Vector2 part = PixelViewport().Size();
    const float framed = part.y * (1 - headroom);
    const float more = std::max(narrowest * framed / part.x, 1.0f) / (1 - headroom);
    return 2 * more * (orthographic ? size : distance * std::tan(glm::radians(fieldOfView) / 2));
}

Rect Camera::PixelViewport() const {
    if (renderTarget) return {{0, 0}, {renderTarget->Width(), renderTarget->Height()}};
    const Vector2 screen = Service<Screen>().Size();
    return {viewport.min * screen, viewport.max * screen};
}

Vector2 Camera::ViewCenter() const {
    return PixelViewport().At({0.5f, (1 - headroom) / 2});
}

bool Camera::RendersLayerOf(const Node& node) const {
    return layers.empty() || std::ranges::find(layers, node.layer) != layers.end();
}

bool Camera::IsInView(Vector3 center, float radius) const {
    const Transform& place = GetNode().transform;
    const Vector3 seen = glm::inverse(place.WorldRotation()) * (center - place.WorldPosition());
    if (seen.z + radius < nearest || seen.z - radius > farthest) return false;
    const Vector2 part = PixelViewport().Size();
    const Vector2 half = Vector2(part.x / part.y, 1 + headroom) * HeightAt(1) / 2.0f;
    for (int axis = 0; axis < 2; ++axis) {
        const float edge = half[axis], aside = std::abs(seen[axis]);
        const float outside =
            orthographic ? aside - edge : (aside - edge * seen.z) / std::sqrt(1 + edge * edge);
        if (outside > radius) return false;
    }
    return true;
}

float Camera::DistanceTo(Vector3 point) const {
    const Transform& place = GetNode().transform;
    return glm::dot(point - place.WorldPosition(), place.Forward());
}

Matrix Camera::ViewProjection() const {
    const Transform& place = GetNode().transform;
    const Matrix rotation = glm::mat4_cast(glm::inverse(place.WorldRotation()));
    const Matrix view = glm::translate(rotation, -place.WorldPosition());
    const Matrix lower = glm::translate(Matrix(1), Vector3(0, -headroom, 0));
    const Vector2 part = PixelViewport().Size();
    const float shape = part.x / part.y;
    const float half = HeightAt(1) / 2;
    if (orthographic) {
        return lower *
               glm::orthoLH_NO(-half * shape, half * shape, -half, half, nearest, farthest) * view;
    }
    return lower * glm::perspectiveLH_NO(2 * std::atan(half), shape, nearest, farthest) * view;
}

Ray Camera::RayThrough(Vector2 screenPoint) const {
    const Rect part = PixelViewport();
    const Vector2 fromCenter = (screenPoint - ViewCenter()) / part.Height();
    const Vector3 start(fromCenter * HeightAt(nearest), nearest);
    const Vector3 direction =
        orthographic ? Vector3(0, 0, 1) : glm::normalize(Vector3(fromCenter * HeightAt(1), 1));
    const Transform& place = GetNode().transform;
    const Quaternion rotation = place.WorldRotation();
    return {place.WorldPosition() + rotation * start, rotation * direction};
}

Vector3 Camera::ToScreen(Vector3 point) const {
    const Rect part = PixelViewport();
    const Transform& place = GetNode().transform;
    const Vector3 seen = glm::inverse(place.WorldRotation()) * (point - place.WorldPosition());
    const float height = HeightAt(seen.z);
    if (height == 0) return {ViewCenter(), seen.z};
    return {ViewCenter() + Vector2(seen) / height * part.Height(), seen.z};
}

Vector3 Camera::FromScreen(Vector3 seen) const {
    const Rect part = PixelViewport();
    const Vector2 fromCenter = (Vector2(seen) - ViewCenter()) / part.Height();
    const Transform& place = GetNode().transform;
    return place.WorldPosition() +
           place.WorldRotation() * Vector3(fromCenter * HeightAt(seen.z), seen.z);
}

Vector3 Camera::ToViewport(Vector3 point) const {
    const Rect part = PixelViewport();
    const Vector3 seen = ToScreen(point);
    return {(Vector2(seen) - part.min) / part.Size(), seen.z};
}

Vector3 Camera::FromViewport(Vector3 seen) const {
    return FromScreen({PixelViewport().At(Vector2(seen)), seen.z});
}

}  // namespace ruvo::host
