#pragma once

#include <limits>

#include "home/town/WalkableGround.h"

namespace ruvo {

/// Walks its object over the ground to a destination, and keeps away from others who do so.
class NavAgent final : public host::Component {
public:
    void OnFrame() override;

    void SetGround(const WalkableGround* value) { ground = value; }
    /// To the nearest place that can be walked on. Without one so near, the old one stays.
    void SetDestination(Vector3 position, float nearness = std::numeric_limits<float>::infinity());
    bool HasArrived() const { return way.empty(); }

    float speed = 1;
    float radius = 0.5f;
    bool isStopped = false;

private:
    void Walk(float distance);
    void MakeRoom(float seconds);

    host::Ref<const WalkableGround> ground;
    std::vector<Vector3> way;
};

}  // namespace ruvo
