#include "host/objects/Transform.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <utility>

#include "host/objects/Node.h"

namespace ruvo::host {

namespace {

float PositiveDegrees(float radians) {
    const float degrees = std::fmod(glm::degrees(radians), 360.0f);
    return degrees < 0 ? degrees + 360.0f : degrees;
}

}  // namespace

Quaternion FromEuler(Vector3 degrees) {
    const Vector3 angles = glm::radians(degrees);
    return glm::angleAxis(angles.y, Vector3(0, 1, 0)) * glm::angleAxis(angles.x, Vector3(1, 0, 0)) *
           glm::angleAxis(angles.z, Vector3(0, 0, 1));
}

Vector3 ToEuler(const Quaternion& rotation) {
    const glm::mat3 m = glm::mat3_cast(rotation);
    const float sinX = glm::clamp(-m[2][1], -1.0f, 1.0f);
    // Gimbal lock: when looking straight up or down, rotations about y and z are equivalent. The
    // result only uses y.
    const bool isVertical = std::abs(sinX) > 0.99999f;
    const float y = isVertical ? std::atan2(-m[0][2], m[0][0]) : std::atan2(m[2][0], m[2][2]);
    const float z = isVertical ? 0 : std::atan2(m[0][1], m[1][1]);
    return {PositiveDegrees(std::asin(sinX)), PositiveDegrees(y), PositiveDegrees(z)};
}

const Transform* Transform::Parent() const {
    return owner.Parent() ? &owner.Parent()->transform : nullptr;
}

void Transform::SetPosition(Vector3 value) {
    if (transformOverride) {
        transformOverride->SetLocalPosition(value);
    } else {
        position = value;
    }
}

void Transform::SetRotation(const Quaternion& value) {
    if (std::exchange(rotation, value) != value && transformOverride) owner.MarkChanged();
}

void Transform::SetScale(Vector3 value) {
    if (std::exchange(scale, value) != value && transformOverride) owner.MarkChanged();
}

void Transform::CopyFrom(const Transform& other) {
    position = other.position;
    rotation = other.rotation;
    scale = other.scale;
}

Matrix Transform::LocalMatrix() const {
    return glm::scale(glm::translate(Matrix(1), Position()) * glm::mat4_cast(rotation), Scale());
}

std::optional<Matrix> Transform::FixedWorldMatrix() const {
    return transformOverride ? transformOverride->FixedWorldMatrix() : std::nullopt;
}

Matrix Transform::WorldMatrix() const {
    if (const auto fixed = FixedWorldMatrix()) return *fixed;
    const Transform* parent = Parent();
    return parent ? parent->WorldMatrix() * LocalMatrix() : LocalMatrix();
}

Vector3 Transform::WorldPosition() const {
    return Vector3(WorldMatrix()[3]);
}

void Transform::SetWorldPosition(Vector3 target) {
    const Transform* parent = Parent();
    SetPosition(parent ? Vector3(glm::inverse(parent->WorldMatrix()) * Vector4(target, 1))
                       : target);
}

Quaternion Transform::WorldRotation() const {
    if (const auto fixed = FixedWorldMatrix()) {
        const glm::mat3 linear(*fixed);
        return glm::quat_cast(glm::mat3(glm::normalize(linear[0]), glm::normalize(linear[1]),
                                        glm::normalize(linear[2])));
    }
    const Transform* parent = Parent();
    return parent ? parent->WorldRotation() * rotation : rotation;
}

void Transform::SetWorldRotation(const Quaternion& target) {
    const Transform* parent = Parent();
    SetRotation(parent ? glm::inverse(parent->WorldRotation()) * target : target);
}

Vector3 Transform::Forward() const {
    return WorldRotation() * Vector3(0, 0, 1);
}

void Transform::LookAlong(Vector3 direction, Vector3 up) {
    if (glm::length(direction) == 0) return;
    const Vector3 forward = glm::normalize(direction);
    Vector3 right = glm::cross(up, forward);
    if (glm::length(right) < 1e-6f) right = glm::cross(Vector3(0, 0, 1), forward);
    if (glm::length(right) < 1e-6f) right = Vector3(1, 0, 0);
    right = glm::normalize(right);
    SetWorldRotation(glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward)));
}

}  // namespace ruvo::host
