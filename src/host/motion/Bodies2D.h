#pragma once

#include <memory>

#include "base/Vectors.h"
#include "host/objects/Component.h"

class b2Body;
class b2World;

namespace ruvo::host {

class Body2D;

/// A 2D physics simulation in an open-topped box, in which children with a `Body2D` fall, bounce
/// and pile up. The box is centred on the object. While the object is inactive, the simulation is
/// paused.
///
/// The simulation runs in fixed time steps. Positions are interpolated for smooth movement at any
/// frame rate.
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
    void ApplyLidForce(Body2D& one) const;

    std::shared_ptr<b2World> world;
    Vector2 size{10};
    /// The downward acceleration, in units per second squared.
    float gravity = 9.8f;
    /// The number of units per metre. The simulation is most stable with bodies of 0.1 to 10
    /// metres.
    float meter = 1;
    /// Extra gravity that levels off the pile by pushing down bodies above the rim. It is a
    /// multiple of `gravity`, and applies fully to bodies that are completely above the rim.
    float lid = 0;

public:
    static constexpr auto fields =
        Fields(Field("size", &Room2D::size), Field("gravity", &Room2D::gravity),
               Field("meter", &Room2D::meter), Field("lid", &Room2D::lid));
};

/// A circular, non-rotating body in a `Room2D`. While inactive, it stays in place and doesn't
/// collide with others.
class Body2D final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// Moves the body to a position and stops it.
    void Teleport(Vector2 position);
    float Radius() const { return radius; }
    void SetRadius(float value);

private:
    friend class Room2D;

    std::shared_ptr<b2World> world;
    b2Body* body = nullptr;
    float meter = 1;
    /// The positions after the last two fixed steps.
    Vector2 currentPosition{0}, previousPosition{0};

    float radius = 0.5f;
    /// The coefficient of restitution, from 0 (no bounce) to 1 (no loss of speed).
    float bounce = 0;
    float friction = 0;

public:
    static constexpr auto fields =
        Fields(Field("radius", &Body2D::radius), Field("bounce", &Body2D::bounce),
               Field("friction", &Body2D::friction));
};

}  // namespace ruvo::host
