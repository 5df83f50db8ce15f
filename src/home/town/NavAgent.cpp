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

Vector3 SafeNormalize(Vector3 vector) {
    const float length = glm::length(vector);
    return length > 0 ? vector / length : Vector3(0);
}

Vector3 GetRightVector(Vector3 heading) {
    return {heading.z, 0, -heading.x};
}

}  // namespace

NavAgent::Agents NavAgent::FindOtherAgents() const {
    Agents others;
    const host::Node& group = *GetNode().Parent();
    for (int i = 0; i < group.ChildCount(); ++i) {
        const auto* const other = group.Child(i).Get<NavAgent>();
        if (other && other != this) others.push_back(other);
    }
    return others;
}

std::pair<Vector3, float> NavAgent::GetOffsetAndGap(const NavAgent& other, Vector3 position) const {
    constexpr float minGap = 0.1f;
    const Vector3 away = position - other.GetNode().transform.WorldPosition();
    return {away, glm::length(away) - radius - other.radius - minGap};
}

std::optional<Vector3> NavAgent::FindFreePosition(Vector3 position, float maxDistance) const {
    const auto nearest = ground->FindClosestPoint(position, maxDistance);
    if (!nearest) return std::nullopt;
    const Agents others = FindOtherAgents();
    const auto isFree = [&](Vector3 candidate) {
        return std::ranges::all_of(others, [&](const NavAgent* other) {
            const Vector3 there = other->GetNode().transform.WorldPosition();
            const Vector3 ahead =
                other->IsFollowingPath() ? other->path.back() - there : Vector3(0);
            constexpr float minGap = 0.3f;
            return GetOffsetAndGap(*other, candidate - ahead).second > minGap;
        });
    };
    constexpr float step = 0.4f, maxRadius = 4;
    constexpr int directionCount = 12;
    for (float ringRadius = 0; ringRadius < maxRadius; ringRadius += step) {
        for (int i = 0; i < directionCount; ++i) {
            const float angle =
                2 * std::numbers::pi_v<float> * static_cast<float>(i) / directionCount;
            const Vector3 offset = Vector3(std::sin(angle), 0, std::cos(angle)) * ringRadius;
            const auto candidate = ground->FindClosestPoint(*nearest + offset, step);
            if (candidate && isFree(*candidate)) return candidate;
        }
    }
    return nearest;
}

void NavAgent::SetDestination(Vector3 position, float maxDistance) {
    if (!ground) return;
    const Vector3 start = GetNode().transform.WorldPosition();
    const auto from = ground->FindClosestPoint(start, host::Physics::infiniteLength);
    const auto to = FindFreePosition(position, maxDistance);
    if (!from || !to) return;
    if (auto found = ground->FindPath(*from, *to); !found.empty()) path = std::move(found);
    stuckTime = 0;
}

void NavAgent::OnFrame() {
    const float seconds = Service<host::Clock>().DeltaTime(), most = speed * seconds;
    if (!ground || most <= 0) return;
    host::Transform& transform = GetNode().transform;
    const Vector3 currentPosition = transform.WorldPosition();
    const Agents others = FindOtherAgents();
    const bool isWalking = IsFollowingPath();
    const Vector3 desiredStep =
        isWalking ? SteerAroundOthers(others, SafeNormalize(path.front() - currentPosition))
                  : GetStepAsideVelocity(others);
    // Smooths starting, turning and stopping.
    const float fraction = std::min(6 * seconds, 1.0f);
    step = glm::mix(step, desiredStep, fraction);
    if (isWalking) RotateTowardsMovement(fraction);
    const auto next =
        ground->FindClosestPoint(SeparateFromOthers(others, currentPosition + step * most, most),
                                 host::Physics::infiniteLength);
    if (next && !WouldCollide(others, currentPosition, *next)) transform.SetWorldPosition(*next);
    UpdateMovementState((transform.WorldPosition() - currentPosition) / most, seconds);
}

Vector3 NavAgent::SteerAroundOthers(const Agents& others, Vector3 heading) const {
    constexpr float viewDistance = 0.8f;
    const Vector3 right = GetRightVector(heading);
    Vector3 direction = heading;
    for (const NavAgent* other : others) {
        const auto [away, gap] = GetOffsetAndGap(*other, GetNode().transform.WorldPosition());
        const float ahead = -glm::dot(SafeNormalize(away), heading);
        if (gap > viewDistance || ahead <= 0) continue;
        // Two agents that meet head-on both keep to the right.
        const float side = glm::dot(away, right) < -0.1f ? -1 : 1;
        direction += right * side * ahead * 1.5f * (1 - std::max(gap, 0.0f) / viewDistance);
    }
    return SafeNormalize(direction);
}

Vector3 NavAgent::GetStepAsideVelocity(const Agents& others) const {
    Vector3 aside(0);
    for (const NavAgent* other : others) {
        const auto [away, gap] = GetOffsetAndGap(*other, GetNode().transform.WorldPosition());
        if (!other->IsFollowingPath() || gap > 0.05f || glm::dot(away, other->step) < 0) continue;
        // The other agent prefers to pass on its right.
        const Vector3 right = GetRightVector(SafeNormalize(other->step));
        aside += right * (glm::dot(away, right) > 0.1f ? 1.0f : -1.0f);
    }
    return SafeNormalize(aside) * 0.6f;
}

Vector3 NavAgent::SeparateFromOthers(const Agents& others, Vector3 position, float maxPush) const {
    Vector3 push(0);
    for (const NavAgent* other : others) {
        const auto [away, gap] = GetOffsetAndGap(*other, position);
        if (gap < 0) push -= SafeNormalize(away) * gap;
    }
    return position + SafeNormalize(push) * std::min(glm::length(push), maxPush);
}

bool NavAgent::WouldCollide(const Agents& others, Vector3 current, Vector3 next) const {
    return std::ranges::any_of(others, [&](const NavAgent* other) {
        const float gap = GetOffsetAndGap(*other, next).second;
        return gap < 0 && gap < GetOffsetAndGap(*other, current).second;
    });
}

void NavAgent::RotateTowardsMovement(float fraction) {
    if (step == Vector3(0)) return;
    host::Transform& transform = GetNode().transform;
    const host::Quaternion startRotation = transform.WorldRotation();
    transform.LookAlong(step);
    transform.SetWorldRotation(glm::slerp(startRotation, transform.WorldRotation(), fraction));
}

void NavAgent::UpdateMovementState(Vector3 velocity, float seconds) {
    smoothedVelocity = glm::mix(smoothedVelocity, velocity, std::min(6 * seconds, 1.0f));
    isMoving = glm::length(smoothedVelocity) > (isMoving ? 0.15f : 0.35f);
    stuckTime = isMoving ? 0 : stuckTime + seconds;
    // Gives up if another agent blocks the path.
    constexpr float timeout = 0.7f;
    if (stuckTime > timeout) path.clear();
    constexpr float arrivalDistance = 0.2f;
    const Vector3 position = GetNode().transform.WorldPosition();
    while (!path.empty() && glm::distance(position, path.front()) < arrivalDistance)
        path.erase(path.begin());
}

}  // namespace ruvo
