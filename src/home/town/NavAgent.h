#pragma once

#include <limits>

#include "home/town/WalkableGround.h"

namespace ruvo {

/// Walks its object over the ground to a destination. It walks round others who do so, and makes
/// room for them.
class NavAgent final : public host::Component {
public:
    void OnFrame() override;

    void SetGround(const WalkableGround* value) { ground = value; }
    /// A place on the ground where nobody stands or is going to, if there is one around; none when
    /// the ground is not so near.
    std::optional<Vector3> FindRoom(Vector3 position, float nearness) const;
    /// To such a place. Without ground so near, the old one stays.
    void SetDestination(Vector3 position, float nearness = std::numeric_limits<float>::infinity());
    /// Also while it steps aside, but not while somebody is in its way.
    bool IsMoving() const { return isMoving; }

    float speed = 1;
    float radius = 0.5f;
    bool isStopped = false;

private:
    bool IsWalking() const { return !way.empty() && !isStopped; }
    using Agents = std::vector<const NavAgent*>;
    Agents Others() const;
    /// The way from another one to a place, and how much room would be left between the two.
    std::pair<Vector3, float> RoomTo(const NavAgent& other, Vector3 place) const;

    /// The direction in which it gets past those ahead.
    Vector3 Pass(const Agents& others, Vector3 heading) const;
    /// Where it goes when somebody wants to pass.
    Vector3 StepAside(const Agents& others) const;
    Vector3 KeepDistance(const Agents& others, Vector3 place, float most) const;
    /// Whether a wall would press it against somebody.
    bool Squeezes(const Agents& others, Vector3 before, Vector3 next) const;
    void Turn(float share);
    /// Gives up when it doesn't get on.
    void NoticeProgress(Vector3 moved, float seconds);

    host::Ref<const WalkableGround> ground;
    std::vector<Vector3> way;
    /// How it wants to move and how it has got on lately, as shares of its speed.
    Vector3 step{0};
    Vector3 pace{0};
    /// For how long it has hardly got on.
    float waited = 0;
    bool isMoving = false;
};

}  // namespace ruvo
