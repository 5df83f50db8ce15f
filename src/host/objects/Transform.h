#pragma once

#include <glm/ext/quaternion_float.hpp>
#include <glm/mat4x4.hpp>
#include <optional>

#include "base/Vectors.h"

namespace ruvo::host {

class Node;

using Quaternion = glm::quat;
using Matrix = glm::mat4;

/// Conversions to and from Euler angles in degrees. Rotations are applied about z, then x, then y.
/// `ToEuler` returns angles from 0 to 360.
Quaternion FromEuler(Vector3 degrees);
Vector3 ToEuler(const Quaternion& rotation);

/// An interface for components that calculate their object's position, such as `RectTransform`.
class Placement {
public:
    virtual Vector3 LocalPosition() const = 0;
    virtual void SetLocalPosition(Vector3 position) = 0;
    /// Returns the object's effective scale. `own` is the scale set with `Transform::SetScale`.
    virtual Vector3 LocalScale(Vector3 own) const { return own; }
    /// Returns the world matrix if it doesn't depend on the object's parents, otherwise
    /// `std::nullopt`.
    virtual std::optional<Matrix> FixedMatrix() const { return std::nullopt; }
    /// Called when the object's appearance has changed.
    virtual void OnNodeChanged() {}

protected:
    ~Placement() = default;
};

/// An object's position, rotation and scale relative to its parent. x points right, y up and z
/// forward.
class Transform {
public:
    explicit Transform(const Node& owner) : owner(owner) {}

    Vector3 Position() const { return placement ? placement->LocalPosition() : position; }
    void SetPosition(Vector3 value);
    const Quaternion& Rotation() const { return rotation; }
    void SetRotation(const Quaternion& value);
    Vector3 Scale() const { return placement ? placement->LocalScale(scale) : scale; }
    void SetScale(Vector3 value);

    Vector3 EulerAngles() const { return ToEuler(rotation); }
    void SetEulerAngles(Vector3 degrees) { SetRotation(FromEuler(degrees)); }

    Vector3 WorldPosition() const;
    void SetWorldPosition(Vector3 position);
    Quaternion WorldRotation() const;
    void SetWorldRotation(const Quaternion& rotation);
    Vector3 Forward() const;
    /// Rotates the object's z axis towards `direction`. Does nothing if `direction` is zero.
    void LookAlong(Vector3 direction, Vector3 up = {0, 1, 0});

    Matrix LocalMatrix() const;
    Matrix WorldMatrix() const;

    /// Copies another object's position, rotation and scale, but not its placement.
    void CopyFrom(const Transform& other);

    /// Sets the component that calculates the position. It must live as long as the object.
    void SetPlacement(Placement* rule) { placement = rule; }
    Placement* GetPlacement() const { return placement; }

private:
    const Transform* Parent() const;
    std::optional<Matrix> FixedMatrix() const;

    const Node& owner;
    Placement* placement = nullptr;
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};
    Vector3 scale{1};
};

}  // namespace ruvo::host
