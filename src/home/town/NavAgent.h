#pragma once

#include <limits>

#include "home/town/WalkableGround.h"

namespace ruvo {

/// Moves its object along the ground to a destination while avoiding agents with the same parent.
class NavAgent final : public host::Component {
public:
    void OnFrame() override;

    void SetGround(const WalkableGround* value) { ground = value; }
    /// Returns a position near `position` where no other agent is standing or heading, or the
    /// closest point on the ground if there is none. Returns `std::nullopt` if the ground is more
    /// than `maxDistance` away.
    std::optional<Vector3> FindFreePosition(Vector3 position, float maxDistance) const;
    /// Starts walking to a free position near `position` (see `FindFreePosition`). Keeps the
    /// previous destination if the ground is more than `maxDistance` away or can't be reached.
    void SetDestination(Vector3 position,
                        float maxDistance = std::numeric_limits<float>::infinity());
    /// Returns true while the agent is moving, even if only to step aside for another agent.
    bool IsMoving() const { return isMoving; }

    float speed = 1;
    float radius = 0.5f;
    bool isStopped = false;

private:
    bool IsFollowingPath() const { return !path.empty() && !isStopped; }
    using Agents = std::vector<const NavAgent*>;
    Agents FindOtherAgents() const;
    /// Returns the offset from `other` to `position`, and the gap there would be between the two
    /// agents if this one were at `position`, minus a safety margin.
    std::pair<Vector3, float> GetOffsetAndGap(const NavAgent& other, Vector3 position) const;

    /// Returns `heading`, adjusted to steer around agents in the way.
    Vector3 SteerAroundOthers(const Agents& others, Vector3 heading) const;
    /// Returns the velocity for stepping aside for passing agents, as a fraction of `speed`, or a
    /// zero vector if there are none.
    Vector3 GetStepAsideVelocity(const Agents& others) const;
    /// Returns `position`, pushed away from overlapping agents by at most `maxPush`.
    Vector3 SeparateFromOthers(const Agents& others, Vector3 position, float maxPush) const;
    /// Returns true if moving from `current` to `next` would cause or increase an overlap with
    /// another agent.
    bool WouldCollide(const Agents& others, Vector3 current, Vector3 next) const;
    void RotateTowardsMovement(float fraction);
    /// Updates the movement state and removes waypoints that have been reached. Clears the path if
    /// the agent is stuck.
    void UpdateMovementState(Vector3 velocity, float seconds);

    host::Ref<const WalkableGround> ground;
    std::vector<Vector3> path;
    /// The intended velocity, as a fraction of `speed`.
    Vector3 step{0};
    /// The smoothed actual velocity, as a fraction of `speed`.
    Vector3 smoothedVelocity{0};
    /// Seconds since the agent last made progress.
    float stuckTime = 0;
    bool isMoving = false;
};

}  // namespace ruvo
