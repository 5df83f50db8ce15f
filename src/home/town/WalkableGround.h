#pragma once

#include <optional>
#include <vector>

#include "host/objects/Node.h"

namespace ruvo {

/// Where creatures can walk: the boxes below its object, which overlap where one leads to another.
class WalkableGround final : public host::Component {
public:
    void OnCreated() override;

    /// The nearest point that can be walked on; none within the radius.
    std::optional<Vector3> FindClosest(Vector3 position, float radius) const;
    /// The corners of a way that never leaves the ground, with its end; empty without a way.
    std::vector<Vector3> FindWay(Vector3 from, Vector3 to) const;

private:
    /// Seen from above: x and z.
    std::vector<Rect> fields;
    float height = 0;
};

}  // namespace ruvo
