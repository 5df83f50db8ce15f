#include "home/town/NavAgent.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <numbers>

#include "base/Services.h"
#include "host/motion/Physics.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

Vector3 Normalized(Vector3 way) {
    const float length = glm::length(way);
    return length > 0 ? way / length : Vector3(0);
}

Vector3 RightOf(Vector3 heading) {
    return {heading.z, 0, -heading.x};
}

}  // namespace

NavAgent::Agents NavAgent::Others() const {
    Agents others;
    const host::Node& group = *GetNode().Parent();
    for (int i = 0; i < group.ChildCount(); ++i) {
        const auto* const other = group.Child(i).Get<NavAgent>();
        if (other && other != this) others.push_back(other);
    }
    return others;
}

std::pair<Vector3, float> NavAgent::RoomTo(const NavAgent& other, Vector3 place) const {
    constexpr float between = 0.1f;
    const Vector3 away = place - other.GetNode().transform.WorldPosition();
    return {away, glm::length(away) - radius - other.radius - between};
}

std::optional<Vector3> NavAgent::FindRoom(Vector3 position, float nearness) const {
    const auto nearest = ground->FindClosest(position, nearness);
    if (!nearest) return std::nullopt;
    const Agents others = Others();
    const auto isFree = [&](Vector3 place) {
        return std::ranges::all_of(others, [&](const NavAgent* other) {
            const Vector3 there = other->GetNode().transform.WorldPosition();
            const Vector3 ahead = other->IsWalking() ? other->way.back() - there : Vector3(0);
            constexpr float comfortable = 0.3f;
            return RoomTo(*other, place - ahead).second > comfortable;
        });
    };
    constexpr float step = 0.4f, widest = 4;
    constexpr int directions = 12;
    for (float ring = 0; ring < widest; ring += step) {
        for (int i = 0; i < directions; ++i) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / directions;
            const Vector3 around = Vector3(std::sin(angle), 0, std::cos(angle)) * ring;
            const auto place = ground->FindClosest(*nearest + around, step);
            if (place && isFree(*place)) return place;
        }
    }
    return nearest;
}

void NavAgent::SetDestination(Vector3 position, float nearness) {
    if (!ground) return;
    const Vector3 start = GetNode().transform.WorldPosition();
    const auto from = ground->FindClosest(start, host::Physics::unlimited);
    const auto to = FindRoom(position, nearness);
    if (!from || !to) return;
    if (auto found = ground->FindWay(*from, *to); !found.empty()) way = std::move(found);
    waited = 0;
}

void NavAgent::OnFrame() {
    const float seconds = Service<host::Clock>().DeltaTime(), most = speed * seconds;
    if (!ground || most <= 0) return;
    host::Transform& place = GetNode().transform;
    const Vector3 before = place.WorldPosition();
    const Agents others = Others();
    const bool isWalking = IsWalking();
    const Vector3 wanted =
        isWalking ? Pass(others, Normalized(way.front() - before)) : StepAside(others);
    // Nobody starts, turns or stops at once.
    const float share = std::min(6 * seconds, 1.0f);
    step = glm::mix(step, wanted, share);
    if (isWalking) Turn(share);
    const auto next = ground->FindClosest(KeepDistance(others, before + step * most, most),
                                          host::Physics::unlimited);
    if (next && !Squeezes(others, before, *next)) place.SetWorldPosition(*next);
    NoticeProgress((place.WorldPosition() - before) / most, seconds);
}

Vector3 NavAgent::Pass(const Agents& others, Vector3 heading) const {
    constexpr float sight = 0.8f;
    const Vector3 right = RightOf(heading);
    Vector3 wanted = heading;
    for (const NavAgent* other : others) {
        const auto [away, room] = RoomTo(*other, GetNode().transform.WorldPosition());
        const float ahead = -glm::dot(Normalized(away), heading);
        if (room > sight || ahead <= 0) continue;
        // Two who meet head-on both keep to the right.
        const float side = glm::dot(away, right) < -0.1f ? -1 : 1;
        wanted += right * side * ahead * 1.5f * (1 - std::max(room, 0.0f) / sight);
    }
    return Normalized(wanted);
}

Vector3 NavAgent::StepAside(const Agents& others) const {
    Vector3 aside(0);
    for (const NavAgent* other : others) {
        const auto [away, room] = RoomTo(*other, GetNode().transform.WorldPosition());
        if (!other->IsWalking() || room > 0.05f || glm::dot(away, other->step) < 0) continue;
        // The other one rather passes on its right.
        const Vector3 right = RightOf(Normalized(other->step));
        aside += right * (glm::dot(away, right) > 0.1f ? 1.0f : -1.0f);
    }
    return Normalized(aside) * 0.6f;
}

Vector3 NavAgent::KeepDistance(const Agents& others, Vector3 place, float most) const {
    Vector3 push(0);
    for (const NavAgent* other : others) {
        const auto [away, room] = RoomTo(*other, place);
        if (room < 0) push -= Normalized(away) * room;
    }
    return place + Normalized(push) * std::min(glm::length(push), most);
}

bool NavAgent::Squeezes(const Agents& others, Vector3 before, Vector3 next) const {
    return std::ranges::any_of(others, [&](const NavAgent* other) {
        const float room = RoomTo(*other, next).second;
        return room < 0 && room < RoomTo(*other, before).second;
    });
}

void NavAgent::Turn(float share) {
    if (step == Vector3(0)) return;
    host::Transform& place = GetNode().transform;
    const host::Quaternion before = place.WorldRotation();
    place.LookAlong(step);
    place.SetWorldRotation(glm::slerp(before, place.WorldRotation(), share));
}

void NavAgent::NoticeProgress(Vector3 moved, float seconds) {
    pace = glm::mix(pace, moved, std::min(6 * seconds, 1.0f));
    isMoving = glm::length(pace) > (isMoving ? 0.15f : 0.35f);
    waited = isMoving ? 0 : waited + seconds;
    // Somebody stands in the way.
    constexpr float patience = 0.7f;
    if (waited > patience) way.clear();
    constexpr float near = 0.2f;
    const Vector3 position = GetNode().transform.WorldPosition();
    while (!way.empty() && glm::distance(position, way.front()) < near) way.erase(way.begin());
}

}  // namespace ruvo
