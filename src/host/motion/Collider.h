#pragma once

#include <optional>

#include "base/Event.h"
#include "base/Vectors.h"
#include "host/objects/Component.h"

namespace ruvo::host {

/// Where a ray enters a shape. Both are in the shape's own space.
template <class V>
struct Entry {
    /// In lengths of the ray's direction.
    float distance = 0;
    V normal{0};
};

/// A line with a radius: the shape that others can touch.
struct Tube {
    Vector3 start{0}, end{0};
    float radius = 0;
};
/// Between their surfaces; below 0 when they overlap.
float Distance(const Tube& a, const Tube& b);

/// A shape in the world that rays hit. It stretches with its object.
class Collider : public Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    /// Its place in the world; none for a shape that others cannot touch.
    virtual std::optional<Tube> InWorld() const { return std::nullopt; }

    /// Once for each other one that comes to overlap it, by moving or by being switched on. One of
    /// the two must be a trigger.
    Event<Collider&> Entered;
    /// Particles fly through a trigger.
    bool isTrigger = false;

    /// None also for a ray that begins inside.
    virtual std::optional<Entry<Vector3>> Enter(Vector3 origin, Vector3 direction) const = 0;

    static constexpr auto fields = Fields(Field("isTrigger", &Collider::isTrigger));
};

/// A flat shape. How deep in the world its object stands does not count.
class Collider2D : public Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    virtual std::optional<Entry<Vector2>> Enter(Vector2 origin, Vector2 direction) const = 0;
    virtual bool Contains(Vector2 point) const = 0;
};

class BoxCollider final : public Collider {
public:
    std::optional<Entry<Vector3>> Enter(Vector3 origin, Vector3 direction) const override;

    Vector3 center{0};
    Vector3 size{1};

    static constexpr auto fields = Fields(Field("center", &BoxCollider::center),
                                          Field("size", &BoxCollider::size), Collider::fields);
};

class SphereCollider final : public Collider {
public:
    std::optional<Entry<Vector3>> Enter(Vector3 origin, Vector3 direction) const override;
    std::optional<Tube> InWorld() const override;

    Vector3 center{0};
    float radius = 0.5f;

    static constexpr auto fields =
        Fields(Field("center", &SphereCollider::center), Field("radius", &SphereCollider::radius),
               Collider::fields);
};

/// An upright tube with round ends. One that is no higher than wide is a ball.
class CapsuleCollider final : public Collider {
public:
    std::optional<Entry<Vector3>> Enter(Vector3 origin, Vector3 direction) const override;
    std::optional<Tube> InWorld() const override;

    Vector3 center{0};
    float radius = 0.5f;
    /// With the ends.
    float height = 2;

    static constexpr auto fields =
        Fields(Field("center", &CapsuleCollider::center), Field("radius", &CapsuleCollider::radius),
               Field("height", &CapsuleCollider::height), Collider::fields);
};

class BoxCollider2D final : public Collider2D {
public:
    std::optional<Entry<Vector2>> Enter(Vector2 origin, Vector2 direction) const override;
    bool Contains(Vector2 point) const override;

    Vector2 center{0};
    Vector2 size{1};

    static constexpr auto fields =
        Fields(Field("center", &BoxCollider2D::center), Field("size", &BoxCollider2D::size));
};

class CircleCollider2D final : public Collider2D {
public:
    std::optional<Entry<Vector2>> Enter(Vector2 origin, Vector2 direction) const override;
    bool Contains(Vector2 point) const override;

    Vector2 center{0};
    float radius = 0.5f;

    static constexpr auto fields = Fields(Field("center", &CircleCollider2D::center),
                                          Field("radius", &CircleCollider2D::radius));
};

}  // namespace ruvo::host
