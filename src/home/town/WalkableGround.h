#pragma once

#include <optional>
#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// The area where creatures can walk: all box colliders on the object and its descendants.
class WalkableGround final : public host::Component {
public:
    void OnCreated() override;

    /// Returns the closest walkable point, or `std::nullopt` if there is none within `radius`.
    std::optional<Vector3> FindClosestPoint(Vector3 position, float radius) const;
    /// Returns the waypoints of a path from `from` to `to`, including `to`. Returns an empty vector
    /// if there is no path.
    std::vector<Vector3> FindPath(Vector3 from, Vector3 to) const;

private:
    /// The box colliders, projected onto the xz plane.
    std::vector<Rect> areas;
    float height = 0;
};

}  // namespace ruvo
