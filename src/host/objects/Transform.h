#pragma once

#include <glm/ext/quaternion_float.hpp>
#include <glm/mat4x4.hpp>
#include <optional>

#include "base/Vectors.h"

namespace ruvo::host {

class Node;

using Quaternion = glm::quat;
using Matrix = glm::mat4;

/// Converts Euler angles in degrees to a quaternion. Rotations are applied about z, then x, then y.
Quaternion FromEuler(Vector3 degrees);
/// Converts a quaternion to Euler angles in degrees, from 0 to 360.
Vector3 ToEuler(const Quaternion& rotation);

/// Interface for components that override their object's position and scale, such as
/// `RectTransform`.
class TransformOverride {
public:
    virtual Vector3 LocalPosition() const = 0;
    virtual void SetLocalPosition(Vector3 position) = 0;
    /// Returns the object's effective scale. `ownScale` is the scale set with
    /// `Transform::SetScale`.
    virtual Vector3 LocalScale(Vector3 ownScale) const { return ownScale; }
    /// Returns the world matrix if it is independent of the object's ancestors, otherwise
    /// `std::nullopt`.
    virtual std::optional<Matrix> FixedWorldMatrix() const { return std::nullopt; }
    /// Called when the object needs to be redrawn.
    virtual void OnNodeChanged() {}

protected:
    ~TransformOverride() = default;
};

/// An object's position, rotation and scale relative to its parent. The x axis points right, y up
/// and z forward.
class Transform {
public:
    explicit Transform(const Node& owner) : owner(owner) {}

    Vector3 Position() const {
        return transformOverride ? transformOverride->LocalPosition() : position;
    }
    void SetPosition(Vector3 value);
    const Quaternion& Rotation() const { return rotation; }
    void SetRotation(const Quaternion& value);
    Vector3 Scale() const {
        return transformOverride ? transformOverride->LocalScale(scale) : scale;
    }
    void SetScale(Vector3 value);

    Vector3 EulerAngles() const { return ToEuler(rotation); }
    void SetEulerAngles(Vector3 degrees) { SetRotation(FromEuler(degrees)); }

    Vector3 WorldPosition() const;
    void SetWorldPosition(Vector3 position);
    Quaternion WorldRotation() const;
    void SetWorldRotation(const Quaternion& rotation);
    Vector3 Forward() const;
    /// Rotates the object so that its z axis points in `direction`, given in world space. Does
    /// nothing if `direction` is zero.
    void LookAlong(Vector3 direction, Vector3 up = {0, 1, 0});

    Matrix LocalMatrix() const;
    Matrix WorldMatrix() const;

    /// Copies another object's position, rotation and scale, but not its `TransformOverride`.
    void CopyFrom(const Transform& other);

    /// Sets the component that overrides the position and scale. The component must remain valid
    /// for the object's lifetime.
    void SetOverride(TransformOverride* value) { transformOverride = value; }
    TransformOverride* GetOverride() const { return transformOverride; }

private:
    const Transform* Parent() const;
    std::optional<Matrix> FixedWorldMatrix() const;

    const Node& owner;
    TransformOverride* transformOverride = nullptr;
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};
    Vector3 scale{1};
};

}  // namespace ruvo::host
