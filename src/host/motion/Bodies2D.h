#pragma once

#include <memory>

#include "base/Vectors.h"
#include "host/objects/Component.h"

class b2Body;
class b2World;

namespace ruvo::host {

class Body2D;

/// A flat room, open above, in which children with a `Body2D` fall, bounce and pile up. Its object
/// stands in the room's middle. While that is inactive, all in it stand still.
///
/// Bodies move in fixed steps and are shown between them, so that they glide at any frame rate.
class Room2D final : public Component {
public:
    void OnCreated() override;
    void OnFixedFrame() override;
    void OnFrame() override;

    Vector2 Size() const { return size; }

private:
    friend class Body2D;

    /// Those that are not frozen.
    template <class Action>
    void ForEachBody(Action action) const;
    void Press(Body2D& one) const;

    std::shared_ptr<b2World> world;
    Vector2 size{10};
    /// Down, in lengths for each second of a second.
    float gravity = 9.8f;
    /// What counts as a metre. Bodies of 0.1 to 10 of them behave best.
    float meter = 1;
    /// Presses on what stands out at the top, so that the pile levels off: how many times heavier a
    /// body is that stands out by its whole height.
    float lid = 0;

public:
    static constexpr auto fields =
        Fields(Field("size", &Room2D::size), Field("gravity", &Room2D::gravity),
               Field("meter", &Room2D::meter), Field("lid", &Room2D::lid));
};

/// A round thing in a `Room2D`. It stays upright. An inactive one freezes where it is, and others
/// may take its place.
class Body2D final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    /// Puts it elsewhere, at rest.
    void Teleport(Vector2 position);
    float Radius() const { return radius; }
    void SetRadius(float value);

private:
    friend class Room2D;

    std::shared_ptr<b2World> world;
    b2Body* body = nullptr;
    float meter = 1;
    /// At the last fixed step and the one before.
    Vector2 now{0}, before{0};

    float radius = 0.5f;
    /// The share of its speed that it keeps when it hits something.
    float bounce = 0;
    float friction = 0;

public:
    static constexpr auto fields =
        Fields(Field("radius", &Body2D::radius), Field("bounce", &Body2D::bounce),
               Field("friction", &Body2D::friction));
};

}  // namespace ruvo::host
