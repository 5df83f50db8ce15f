#include "host/motion/Bodies2D.h"

#include <box2d/box2d.h>

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <stdexcept>

#include "base/Services.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {

namespace {

b2Vec2 ToBox(Vector2 point, float meter) {
    return {point.x / meter, point.y / meter};
}

Vector2 FromBox(b2Vec2 point, float meter) {
    return Vector2(point.x, point.y) * meter;
}

}  // namespace

void Room2D::OnCreated() {
    world = std::make_shared<b2World>(b2Vec2(0, -gravity / meter));
    const b2BodyDef still;
    b2Body& walls = *world->CreateBody(&still);
    const b2Vec2 half = ToBox(size / 2.0f, meter);
    // Whatever is dropped into the room from above stays between its sides.
    constexpr float high = 1000;
    const b2Vec2 corners[] = {
        {-half.x, high}, {-half.x, -half.y}, {half.x, -half.y}, {half.x, high}};
    for (int i = 0; i < 3; ++i) {
        b2EdgeShape side;
        side.SetTwoSided(corners[i], corners[i + 1]);
        walls.CreateFixture(&side, 0);
    }
}

template <class Action>
void Room2D::ForEachBody(Action action) const {
    for (b2Body* body = world->GetBodyList(); body; body = body->GetNext()) {
        auto* const owner = reinterpret_cast<Body2D*>(body->GetUserData().pointer);
        if (owner && body->IsEnabled()) action(*owner);
    }
}

void Room2D::OnFixedFrame() {
    // Longer steps would let the pile tremble under its lid.
    constexpr float longest = 0.005f;
    const float seconds = Service<Clock>().FixedDelta();
    const int count = static_cast<int>(std::ceil(seconds / longest - 0.01f));
    for (int i = 0; i < count; ++i) {
        if (lid > 0) ForEachBody([&](Body2D& one) { Press(one); });
        world->Step(seconds / static_cast<float>(count), 30, 10);
    }
    ForEachBody([&](Body2D& one) {
        one.before = one.now;
        one.now = FromBox(one.body->GetPosition(), meter);
    });
}

void Room2D::Press(Body2D& one) const {
    const float top = one.body->GetPosition().y * meter + one.radius;
    const float share = std::clamp((top - size.y / 2) / (2 * one.radius), 0.0f, 1.0f);
    one.body->SetGravityScale(1 + lid * share);
}

void Room2D::OnFrame() {
    const float share = Service<Clock>().FixedShare();
    ForEachBody([&](Body2D& one) {
        one.GetNode().transform.SetPosition(Vector3(glm::mix(one.before, one.now, share), 0));
    });
}

void Body2D::OnEnabled() {
    if (!body) {
        const Node* const parent = GetNode().Parent();
        const Room2D* const room = parent ? parent->Get<Room2D>() : nullptr;
        if (!room) throw std::logic_error("\"" + GetNode().Name() + "\" stands in no Room2D.");
        world = room->world;
        meter = room->meter;
        now = before = Vector2(GetNode().transform.Position());

        b2BodyDef moving;
        moving.type = b2_dynamicBody;
        moving.fixedRotation = true;
        moving.position = ToBox(now, meter);
        moving.userData.pointer = reinterpret_cast<uintptr_t>(this);
        body = world->CreateBody(&moving);
        b2CircleShape shape;
        shape.m_radius = radius / meter;
        b2FixtureDef fixture;
        fixture.shape = &shape;
        fixture.density = 1;
        fixture.friction = friction;
        fixture.restitution = bounce;
        body->CreateFixture(&fixture);
    }
    body->SetEnabled(true);
    // What carried it may be gone.
    body->SetAwake(true);
}

void Body2D::OnDisabled() {
    if (body) body->SetEnabled(false);
}

void Body2D::OnDestroyed() {
    if (body) world->DestroyBody(body);
    body = nullptr;
}

void Body2D::Teleport(Vector2 position) {
    now = before = position;
    GetNode().transform.SetPosition(Vector3(position, 0));
    if (!body) return;
    body->SetTransform(ToBox(position, meter), 0);
    body->SetLinearVelocity({0, 0});
    body->SetAwake(true);
}

void Body2D::SetRadius(float value) {
    radius = value;
    if (!body) return;
    body->GetFixtureList()->GetShape()->m_radius = radius / meter;
    body->ResetMassData();
    // Lets the world know how far it reaches now.
    body->SetTransform(body->GetPosition(), 0);
    body->SetAwake(true);
}

}  // namespace ruvo::host
