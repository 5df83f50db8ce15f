#pragma once

#include <glm/ext/quaternion_float.hpp>
#include <glm/mat4x4.hpp>
#include <optional>

#include "base/Vectors.h"

namespace ruvo::host {

class Node;

using Quaternion = glm::quat;
using Matrix = glm::mat4;

/// Euler angles are degrees; a turn is made about z, then x, then y. They read back from 0 to 360.
Quaternion FromEuler(Vector3 degrees);
Vector3 ToEuler(const Quaternion& rotation);

/// Gives an object its place by a rule of its own, as rectangles on the screen do.
class Placement {
public:
    virtual Vector3 LocalPosition() const = 0;
    virtual void SetLocalPosition(Vector3 position) = 0;
    /// `own` is the scale that was set.
    virtual Vector3 LocalScale(Vector3 own) const { return own; }
    /// Where the object stands in the world when the objects above it have no say in it.
    virtual std::optional<Matrix> FixedMatrix() const { return std::nullopt; }
    /// Something of the object looks different now.
    virtual void OnNodeChanged() {}

protected:
    ~Placement() = default;
};

/// Where an object stands: x right, y up, z forward, relative to its parent.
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
    /// Turns the object's z axis towards `direction`. A direction of length zero changes nothing.
    void LookAlong(Vector3 direction, Vector3 up = {0, 1, 0});

    Matrix LocalMatrix() const;
    Matrix WorldMatrix() const;

    /// Takes over another object's place, but not its placement.
    void CopyFrom(const Transform& other);

    /// The placement stays as long as the object.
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
