#pragma once

#include <limits>

#include "home/town/WalkableGround.h"

namespace ruvo {

/// A component that moves its object across the ground to a destination. Agents avoid each other,
/// and step aside to let others pass.
class NavAgent final : public host::Component {
public:
    void OnFrame() override;

    void SetGround(const WalkableGround* value) { ground = value; }
    /// Returns a free position near `position`, avoiding other agents and their destinations. Falls
    /// back to the closest point on the ground. Returns `std::nullopt` if the ground is further
    /// away than `maxDistance`.
    std::optional<Vector3> FindFreePosition(Vector3 position, float maxDistance) const;
    /// Walks to the position returned by `FindFreePosition`. If there is none, keeps the old
    /// destination.
    void SetDestination(Vector3 position,
                        float maxDistance = std::numeric_limits<float>::infinity());
    /// True while the agent is actually moving, including when it steps aside.
    bool IsMoving() const { return isMoving; }

    float speed = 1;
    float radius = 0.5f;
    bool isStopped = false;

private:
    bool IsWalking() const { return !path.empty() && !isStopped; }
    using Agents = std::vector<const NavAgent*>;
    Agents FindOtherAgents() const;
    /// Returns the vector from another agent to `place`, and the gap there would be between the two
    /// agents.
    std::pair<Vector3, float> GetOffsetAndGap(const NavAgent& other, Vector3 position) const;

    /// Returns a direction that leads past the agents ahead.
    Vector3 SteerAroundOthers(const Agents& others, Vector3 heading) const;
    /// Returns the direction in which to make way for passing agents, or zero if there are none.
    Vector3 GetStepAsideDirection(const Agents& others) const;
    Vector3 SeparateFromOthers(const Agents& others, Vector3 position, float maxPush) const;
    /// True if the step would push the agent into another one. This can happen at the edge of the
    /// ground.
    bool WouldCollide(const Agents& others, Vector3 before, Vector3 next) const;
    void RotateTowardsStep(float fraction);
    /// Removes the waypoints that have been reached. Gives up if the agent is stuck.
    void UpdateStuckDetection(Vector3 moved, float seconds);

    host::Ref<const WalkableGround> ground;
    std::vector<Vector3> path;
    /// The intended movement and the smoothed actual movement, as fractions of `speed`.
    Vector3 step{0};
    Vector3 smoothedMovement{0};
    /// Seconds since the agent last made progress.
    float stuckTime = 0;
    bool isMoving = false;
};

}  // namespace ruvo
