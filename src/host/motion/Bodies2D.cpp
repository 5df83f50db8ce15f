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

b2Vec2 ToBox2D(Vector2 point, float unitsPerMeter) {
    return {point.x / unitsPerMeter, point.y / unitsPerMeter};
}

Vector2 FromBox2D(b2Vec2 point, float unitsPerMeter) {
    return Vector2(point.x, point.y) * unitsPerMeter;
}

}  // namespace

void Room2D::OnCreated() {
    world = std::make_shared<b2World>(b2Vec2(0, -gravity / unitsPerMeter));
    const b2BodyDef staticDefinition;
    b2Body& walls = *world->CreateBody(&staticDefinition);
    const b2Vec2 half = ToBox2D(size / 2.0f, unitsPerMeter);
    // The walls are high enough for bodies that are dropped from above.
    constexpr float wallTop = 1000;
    const b2Vec2 corners[] = {
        {-half.x, wallTop}, {-half.x, -half.y}, {half.x, -half.y}, {half.x, wallTop}};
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
    // With longer steps, `overflowGravity` would make the pile jitter.
    constexpr float maxStep = 0.005f;
    const float seconds = Service<Clock>().FixedDeltaTime();
    const int count = static_cast<int>(std::ceil(seconds / maxStep - 0.01f));
    for (int i = 0; i < count; ++i) {
        if (overflowGravity > 0) ForEachBody([&](Body2D& target) { ApplyOverflowGravity(target); });
        world->Step(seconds / static_cast<float>(count), 30, 10);
    }
    ForEachBody([&](Body2D& target) {
        target.previousPosition = target.currentPosition;
        target.currentPosition = FromBox2D(target.body->GetPosition(), unitsPerMeter);
    });
}

void Room2D::ApplyOverflowGravity(Body2D& target) const {
    const float top = target.body->GetPosition().y * unitsPerMeter + target.radius;
    const float fraction = std::clamp((top - size.y / 2) / (2 * target.radius), 0.0f, 1.0f);
    target.body->SetGravityScale(1 + overflowGravity * fraction);
}

void Room2D::OnFrame() {
    const float progress = Service<Clock>().FixedStepProgress();
    ForEachBody([&](Body2D& target) {
        target.GetNode().transform.SetPosition(
            Vector3(glm::mix(target.previousPosition, target.currentPosition, progress), 0));
    });
}

void Body2D::OnEnabled() {
    if (!body) {
        const Node* const parent = GetNode().Parent();
        const Room2D* const room = parent ? parent->Get<Room2D>() : nullptr;
        if (!room)
            throw std::logic_error("The parent of \"" + GetNode().Name() + "\" has no Room2D");
        world = room->world;
        unitsPerMeter = room->unitsPerMeter;
        currentPosition = previousPosition = Vector2(GetNode().transform.Position());

        b2BodyDef moving;
        moving.type = b2_dynamicBody;
        moving.fixedRotation = true;
        moving.position = ToBox2D(currentPosition, unitsPerMeter);
        moving.userData.pointer = reinterpret_cast<uintptr_t>(this);
        body = world->CreateBody(&moving);
        b2CircleShape shape;
        shape.m_radius = radius / unitsPerMeter;
        b2FixtureDef fixture;
        fixture.shape = &shape;
        fixture.density = 1;
        fixture.friction = friction;
        fixture.restitution = restitution;
        body->CreateFixture(&fixture);
    }
    body->SetEnabled(true);
    // Wakes the body, because the bodies that supported it may be gone.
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
    currentPosition = previousPosition = position;
    GetNode().transform.SetPosition(Vector3(position, 0));
    if (!body) return;
    body->SetTransform(ToBox2D(position, unitsPerMeter), 0);
    body->SetLinearVelocity({0, 0});
    body->SetAwake(true);
}

void Body2D::SetRadius(float value) {
    radius = value;
    if (!body) return;
    body->GetFixtureList()->GetShape()->m_radius = radius / unitsPerMeter;
    body->ResetMassData();
    // Makes Box2D update the body's bounds.
    body->SetTransform(body->GetPosition(), 0);
    body->SetAwake(true);
}

}  // namespace ruvo::host
