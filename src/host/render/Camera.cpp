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

float Camera::VisibleHeightAt(float distance) const {
    const Vector2 viewportSize = PixelViewport().Size();
    const float framedHeight = viewportSize.y * (1 - topInset);
    const float heightFactor =
        std::max(minAspectRatio * framedHeight / viewportSize.x, 1.0f) / (1 - topInset);
    return 2 * heightFactor *
           (isOrthographic ? size : distance * std::tan(glm::radians(fieldOfView) / 2));
}

Rect Camera::PixelViewport() const {
    if (renderTarget) return {{0, 0}, {renderTarget->Width(), renderTarget->Height()}};
    const Vector2 screen = Service<Screen>().Size();
    return {viewport.min * screen, viewport.max * screen};
}

Vector2 Camera::ViewCenter() const {
    return PixelViewport().PointAt({0.5f, (1 - topInset) / 2});
}

bool Camera::RendersLayerOf(const Node& node) const {
    return layers.empty() || std::ranges::find(layers, node.layer) != layers.end();
}

bool Camera::IsSphereInView(Vector3 center, float radius) const {
    const Transform& transform = GetNode().transform;
    const Vector3 viewPoint =
        glm::inverse(transform.WorldRotation()) * (center - transform.WorldPosition());
    if (viewPoint.z + radius < nearPlane || viewPoint.z - radius > farPlane) return false;
    const Vector2 viewportSize = PixelViewport().Size();
    const Vector2 halfSize =
        Vector2(viewportSize.x / viewportSize.y, 1 + topInset) * VisibleHeightAt(1) / 2.0f;
    for (int axis = 0; axis < 2; ++axis) {
        const float edge = halfSize[axis], offset = std::abs(viewPoint[axis]);
        const float outside = isOrthographic
                                  ? offset - edge
                                  : (offset - edge * viewPoint.z) / std::sqrt(1 + edge * edge);
        if (outside > radius) return false;
    }
    return true;
}

float Camera::GetDepth(Vector3 point) const {
    const Transform& transform = GetNode().transform;
    return glm::dot(point - transform.WorldPosition(), transform.Forward());
}

Matrix Camera::ViewProjection() const {
    const Transform& transform = GetNode().transform;
    const Matrix rotation = glm::mat4_cast(glm::inverse(transform.WorldRotation()));
    const Matrix view = glm::translate(rotation, -transform.WorldPosition());
    const Matrix insetOffset = glm::translate(Matrix(1), Vector3(0, -topInset, 0));
    const Vector2 viewportSize = PixelViewport().Size();
    const float aspectRatio = viewportSize.x / viewportSize.y;
    const float halfHeight = VisibleHeightAt(1) / 2;
    if (isOrthographic) {
        return insetOffset *
               glm::orthoLH_NO(-halfHeight * aspectRatio, halfHeight * aspectRatio, -halfHeight,
                               halfHeight, nearPlane, farPlane) *
               view;
    }
    return insetOffset *
           glm::perspectiveLH_NO(2 * std::atan(halfHeight), aspectRatio, nearPlane, farPlane) *
           view;
}

Ray Camera::ScreenToRay(Vector2 screenPoint) const {
    const Rect part = PixelViewport();
    const Vector2 fromCenter = (screenPoint - ViewCenter()) / part.Height();
    const Vector3 start(fromCenter * VisibleHeightAt(nearPlane), nearPlane);
    const Vector3 direction = isOrthographic
                                  ? Vector3(0, 0, 1)
                                  : glm::normalize(Vector3(fromCenter * VisibleHeightAt(1), 1));
    const Transform& transform = GetNode().transform;
    const Quaternion rotation = transform.WorldRotation();
    return {transform.WorldPosition() + rotation * start, rotation * direction};
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
    const Rect part = PixelViewport();
    const Transform& transform = GetNode().transform;
    const Vector3 viewPoint =
        glm::inverse(transform.WorldRotation()) * (point - transform.WorldPosition());
    const float height = VisibleHeightAt(viewPoint.z);
    if (height == 0) return {ViewCenter(), viewPoint.z};
    return {ViewCenter() + Vector2(viewPoint) / height * part.Height(), viewPoint.z};
}

Vector3 Camera::ScreenToWorld(Vector3 screenPoint) const {
    const Rect part = PixelViewport();
    const Vector2 fromCenter = (Vector2(screenPoint) - ViewCenter()) / part.Height();
    const Transform& transform = GetNode().transform;
    return transform.WorldPosition() +
           transform.WorldRotation() *
               Vector3(fromCenter * VisibleHeightAt(screenPoint.z), screenPoint.z);
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    const Rect part = PixelViewport();
    const Vector3 screenPoint = WorldToScreen(point);
    return {(Vector2(screenPoint) - part.min) / part.Size(), screenPoint.z};
}

Vector3 Camera::ViewportToWorld(Vector3 viewportPoint) const {
    return ScreenToWorld({PixelViewport().PointAt(Vector2(viewportPoint)), viewportPoint.z});
}

}  // namespace ruvo::host
