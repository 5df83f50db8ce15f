#include "home/town/WalkableGround.h"

#include <algorithm>
#include <deque>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "host/motion/Collider.h"

namespace ruvo {

namespace {

Vector2 ToGroundPlane(Vector3 point) {
    return {point.x, point.z};
}

}  // namespace

void WalkableGround::OnCreated() {
    for (const host::BoxCollider* const box : GetNode().GetAllInChildren<host::BoxCollider>()) {
        const Vector3 middle = box->GetNode().transform.WorldPosition() + box->center;
        const Vector2 half = ToGroundPlane(box->size) / 2.0f;
        areas.push_back({ToGroundPlane(middle) - half, ToGroundPlane(middle) + half});
        height = middle.y;
    }
}

std::optional<Vector3> WalkableGround::FindClosestPoint(Vector3 position, float radius) const {
    const Vector2 target = ToGroundPlane(position);
    std::optional<Vector3> best;
    for (const Rect& area : areas) {
        const Vector2 point = glm::clamp(target, area.min, area.max);
        const float distance = glm::distance(point, target);
        if (distance > radius) continue;
        radius = distance;
        best = {point.x, height, point.y};
    }
    return best;
}

std::vector<Vector3> WalkableGround::FindPath(Vector3 from, Vector3 to) const {
    constexpr std::size_t unknown = -1;
    const Vector2 start = ToGroundPlane(from), end = ToGroundPlane(to);
    // Searches backwards from the end, so that each area stores the next one on the path.
    std::vector<std::size_t> next(areas.size(), unknown);
    std::deque<std::size_t> reached;
    for (std::size_t i = 0; i < areas.size(); ++i) {
        if (!areas[i].Contains(end)) continue;
        next[i] = i;
        reached.push_back(i);
    }
    while (!reached.empty()) {
        const std::size_t areaIndex = reached.front();
        reached.pop_front();
        if (areas[areaIndex].Contains(start)) {
            std::vector<Vector3> path;
            Vector2 position = start;
            for (std::size_t i = areaIndex; next[i] != i; i = next[i]) {
                const Rect overlap = areas[i].Intersect(areas[next[i]]);
                position = glm::clamp((position + end) / 2.0f, overlap.min, overlap.max);
                path.emplace_back(position.x, height, position.y);
            }
            path.emplace_back(end.x, height, end.y);
            return path;
        }
        for (std::size_t i = 0; i < areas.size(); ++i) {
            const Vector2 overlap = areas[i].Intersect(areas[areaIndex]).Size();
            if (next[i] != unknown || overlap.x <= 0 || overlap.y <= 0) continue;
            next[i] = areaIndex;
            reached.push_back(i);
        }
    }
    return {};
}

}  // namespace ruvo
