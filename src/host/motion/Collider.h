#pragma once

#include <optional>

#include "base/Event.h"
#include "base/Vectors.h"
#include "host/objects/Component.h"

namespace ruvo::host {

/// The point where a ray enters a shape, in the shape's local space.
template <class V>
struct RayIntersection {
    /// The distance from the ray's origin, as a multiple of the direction vector's length.
    float distance = 0;
    V normal{0};
};

/// A capsule (a line segment with a radius), for overlap tests.
struct Capsule {
    Vector3 start{0}, end{0};
    float radius = 0;
};
/// Returns the distance between the surfaces of two capsules, which is negative if they overlap.
float Distance(const Capsule& a, const Capsule& b);

/// Base class for 3D colliders, which are used for ray casts and overlap tests. Colliders scale
/// with their object.
class Collider : public Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    /// Returns the shape as a capsule in world space, or `std::nullopt` to exclude it from overlap
    /// tests.
    virtual std::optional<Capsule> WorldCapsule() const { return std::nullopt; }

    /// Raised when another collider starts to overlap this one. At least one of them must be a
    /// trigger.
    Event<Collider&> OverlapStarted;
    /// Whether the collider is a trigger. Triggers report overlaps with other colliders but don't
    /// stop particles. Boxes are excluded from overlap tests.
    bool isTrigger = false;

    /// Intersects a local-space ray with the shape. Returns `std::nullopt` if the ray misses the
    /// shape or starts inside it.
    virtual std::optional<RayIntersection<Vector3>> IntersectRay(Vector3 origin,
                                                                 Vector3 direction) const = 0;

    static constexpr auto fields = Fields(Field("isTrigger", &Collider::isTrigger));
};

/// Base class for 2D colliders, which are only used for ray casts. The object's z position is
/// ignored.
class Collider2D : public Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    virtual std::optional<RayIntersection<Vector2>> IntersectRay(Vector2 origin,
                                                                 Vector2 direction) const = 0;
    virtual bool Contains(Vector2 point) const = 0;
};

class BoxCollider final : public Collider {
public:
    std::optional<RayIntersection<Vector3>> IntersectRay(Vector3 origin,
                                                         Vector3 direction) const override;

    Vector3 center{0};
    Vector3 size{1};

    static constexpr auto fields = Fields(Field("center", &BoxCollider::center),
                                          Field("size", &BoxCollider::size), Collider::fields);
};

class SphereCollider final : public Collider {
public:
    std::optional<RayIntersection<Vector3>> IntersectRay(Vector3 origin,
                                                         Vector3 direction) const override;
    std::optional<Capsule> WorldCapsule() const override;

    Vector3 center{0};
    float radius = 0.5f;

    static constexpr auto fields =
        Fields(Field("center", &SphereCollider::center), Field("radius", &SphereCollider::radius),
               Collider::fields);
};

/// An upright capsule collider. Becomes a sphere if its height doesn't exceed its diameter.
class CapsuleCollider final : public Collider {
public:
    std::optional<RayIntersection<Vector3>> IntersectRay(Vector3 origin,
                                                         Vector3 direction) const override;
    std::optional<Capsule> WorldCapsule() const override;

    Vector3 center{0};
    float radius = 0.5f;
    /// The total height, including the hemispherical caps.
    float height = 2;

    static constexpr auto fields =
        Fields(Field("center", &CapsuleCollider::center), Field("radius", &CapsuleCollider::radius),
               Field("height", &CapsuleCollider::height), Collider::fields);
};

class BoxCollider2D final : public Collider2D {
public:
    std::optional<RayIntersection<Vector2>> IntersectRay(Vector2 origin,
                                                         Vector2 direction) const override;
    bool Contains(Vector2 point) const override;

    Vector2 center{0};
    Vector2 size{1};

    static constexpr auto fields =
        Fields(Field("center", &BoxCollider2D::center), Field("size", &BoxCollider2D::size));
};

class CircleCollider2D final : public Collider2D {
public:
    std::optional<RayIntersection<Vector2>> IntersectRay(Vector2 origin,
                                                         Vector2 direction) const override;
    bool Contains(Vector2 point) const override;

    Vector2 center{0};
    float radius = 0.5f;

    static constexpr auto fields = Fields(Field("center", &CircleCollider2D::center),
                                          Field("radius", &CircleCollider2D::radius));
};

}  // namespace ruvo::host
