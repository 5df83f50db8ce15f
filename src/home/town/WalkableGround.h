#pragma once

#include <optional>
#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// The area where creatures can walk, defined by the box colliders below this object. Overlapping
/// boxes are connected.
class WalkableGround final : public host::Component {
public:
    void OnCreated() override;

    /// Returns the nearest walkable point, or `std::nullopt` if there is none within the radius.
    std::optional<Vector3> FindClosestPoint(Vector3 position, float radius) const;
    /// Returns the waypoints from `from` to `to`, including `to`. Returns an empty list if there is
    /// no path.
    std::vector<Vector3> FindPath(Vector3 from, Vector3 to) const;

private:
    /// The boxes, projected onto the xz plane.
    std::vector<Rect> areas;
    float height = 0;
};

}  // namespace ruvo
