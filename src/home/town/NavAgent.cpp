#include "home/town/NavAgent.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/Services.h"
#include "host/motion/Physics.h"
#include "host/time/Clock.h"

namespace ruvo {

void NavAgent::SetDestination(Vector3 position, float nearness) {
    if (!ground) return;
    const Vector3 start = GetNode().transform.WorldPosition();
    const auto from = ground->FindClosest(start, host::Physics::unlimited);
    const auto to = ground->FindClosest(position, nearness);
    if (!from || !to) return;
    if (auto found = ground->FindWay(*from, *to); !found.empty()) way = std::move(found);
}

void NavAgent::OnFrame() {
    const float seconds = Service<host::Clock>().DeltaTime();
    if (!isStopped) Walk(speed * seconds);
    MakeRoom(seconds);
}

void NavAgent::Walk(float distance) {
    host::Transform& place = GetNode().transform;
    Vector3 position = place.WorldPosition();
    Vector3 direction(0);
    while (!way.empty() && distance > 0) {
        const Vector3 ahead = way.front() - position;
        const float length = glm::length(ahead);
        if (length > 0) direction = ahead / length;
        if (length > distance) {
            position += direction * distance;
            break;
        }
        position = way.front();
        distance -= length;
        way.erase(way.begin());
    }
    if (direction == Vector3(0)) return;
    place.SetWorldPosition(position);
    const host::Quaternion before = place.WorldRotation();
    place.LookAlong(direction);
    constexpr float turnPerWay = 4;
    const float share = std::min(turnPerWay * Service<host::Clock>().DeltaTime(), 1.0f);
    place.SetWorldRotation(glm::slerp(before, place.WorldRotation(), share));
}

void NavAgent::MakeRoom(float seconds) {
    host::Transform& place = GetNode().transform;
    const Vector3 position = place.WorldPosition();
    Vector3 push(0);
    const host::Node& group = *GetNode().Parent();
    for (int i = 0; i < group.ChildCount(); ++i) {
        const auto* const other = group.Child(i).Get<NavAgent>();
        if (!other || other == this) continue;
        const Vector3 away = position - other->GetNode().transform.WorldPosition();
        const float distance = glm::length(away), wanted = radius + other->radius;
        if (distance > 0 && distance < wanted) push += away / distance * (wanted - distance);
    }
    if (push == Vector3(0) || !ground) return;
    const auto free = ground->FindClosest(position + push * std::min(2 * seconds, 1.0f),
                                          host::Physics::unlimited);
    if (!free) return;
    place.SetWorldPosition(*free);
    // From here the next corner may lie behind a wall.
    if (!way.empty()) SetDestination(way.back());
}

}  // namespace ruvo
