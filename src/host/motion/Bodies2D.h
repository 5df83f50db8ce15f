#pragma once

#include <memory>

#include "base/Vectors.h"
#include "host/objects/Component.h"

class b2Body;
class b2World;

namespace ruvo::host {

class Body2D;

/// An open-topped 2D physics box in which child objects with a `Body2D` fall, bounce and pile up.
/// Centred on its object.
class Room2D final : public Component {
public:
    void OnCreated() override;
    void OnFixedFrame() override;
    void OnFrame() override;

    Vector2 Size() const { return size; }

private:
    friend class Body2D;

    /// Calls `action` for every enabled body.
    template <class Action>
    void ForEachBody(Action action) const;
    void ApplyOverflowGravity(Body2D& target) const;

    std::shared_ptr<b2World> world;
    Vector2 size{10};
    /// Downward acceleration in units per second squared.
    float gravity = 9.8f;
    /// Scene units per metre in the physics simulation. The simulation is most stable with bodies
    /// of 0.1 to 10 metres.
    float unitsPerMeter = 1;
    /// Extra gravity for bodies above the rim of the box, as a multiple of `gravity`. Flattens the
    /// pile.
    float overflowGravity = 0;

public:
    static constexpr auto fields =
        Fields(Field("size", &Room2D::size), Field("gravity", &Room2D::gravity),
               Field("meter", &Room2D::unitsPerMeter), Field("lid", &Room2D::overflowGravity));
};

/// A circular, non-rotating body in a `Room2D`. While inactive, it is frozen and doesn't collide
/// with other bodies.
class Body2D final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// Moves the body to a position and resets its velocity.
    void Teleport(Vector2 position);
    float Radius() const { return radius; }
    void SetRadius(float value);

private:
    friend class Room2D;

    std::shared_ptr<b2World> world;
    b2Body* body = nullptr;
    float unitsPerMeter = 1;
    /// The positions after the last two fixed steps.
    Vector2 currentPosition{0}, previousPosition{0};

    float radius = 0.5f;
    /// The coefficient of restitution, from 0 (no bounce) to 1 (no loss of speed).
    float restitution = 0;
    float friction = 0;

public:
    static constexpr auto fields =
        Fields(Field("radius", &Body2D::radius), Field("bounce", &Body2D::restitution),
               Field("friction", &Body2D::friction));
};

}  // namespace ruvo::host
