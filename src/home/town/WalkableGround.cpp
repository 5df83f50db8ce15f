#include "home/town/WalkableGround.h"

#include <algorithm>
#include <deque>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "host/motion/Collider.h"

namespace ruvo {

namespace {

Vector2 FromAbove(Vector3 point) {
    return {point.x, point.z};
}

}  // namespace

void WalkableGround::OnCreated() {
    for (const host::BoxCollider* const box : GetNode().GetAllBelow<host::BoxCollider>()) {
        const Vector3 middle = box->GetNode().transform.WorldPosition() + box->center;
        const Vector2 half = FromAbove(box->size) / 2.0f;
        fields.push_back({FromAbove(middle) - half, FromAbove(middle) + half});
        height = middle.y;
    }
}

std::optional<Vector3> WalkableGround::FindClosest(Vector3 position, float radius) const {
    const Vector2 wanted = FromAbove(position);
    std::optional<Vector3> best;
    for (const Rect& field : fields) {
        const Vector2 point = glm::clamp(wanted, field.min, field.max);
        const float distance = glm::distance(point, wanted);
        if (distance > radius) continue;
        radius = distance;
        best = {point.x, height, point.y};
    }
    return best;
}

std::vector<Vector3> WalkableGround::FindWay(Vector3 from, Vector3 to) const {
    constexpr std::size_t unknown = -1;
    const Vector2 start = FromAbove(from), end = FromAbove(to);
    // From the end, so that each field knows which one comes next.
    std::vector<std::size_t> next(fields.size(), unknown);
    std::deque<std::size_t> reached;
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (!fields[i].Contains(end)) continue;
        next[i] = i;
        reached.push_back(i);
    }
    while (!reached.empty()) {
        const std::size_t field = reached.front();
        reached.pop_front();
        if (fields[field].Contains(start)) {
            std::vector<Vector3> way;
            Vector2 place = start;
            for (std::size_t i = field; next[i] != i; i = next[i]) {
                const Rect door = fields[i].Intersect(fields[next[i]]);
                place = glm::clamp((place + end) / 2.0f, door.min, door.max);
                way.emplace_back(place.x, height, place.y);
            }
            way.emplace_back(end.x, height, end.y);
            return way;
        }
        for (std::size_t i = 0; i < fields.size(); ++i) {
            const Vector2 door = fields[i].Intersect(fields[field]).Size();
            if (next[i] != unknown || door.x <= 0 || door.y <= 0) continue;
            next[i] = field;
            reached.push_back(i);
        }
    }
    return {};
}

}  // namespace ruvo
