#include "host/motion/Physics.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace ruvo::host {

namespace {

bool CanBeHit(const Component& collider, std::string_view layer) {
    return collider.IsRunning() && (layer.empty() || collider.GetNode().layer == layer);
}

/// Keeps the nearest hits in order; of equal ones the first to come stays first.
template <class Hit>
void Insert(Hit hit, std::span<Hit> hits, std::size_t& count) {
    const auto end = hits.begin() + static_cast<std::ptrdiff_t>(count);
    const auto place = std::upper_bound(
        hits.begin(), end, hit, [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
    if (place == hits.end()) return;
    if (count < hits.size()) ++count;
    std::shift_right(place, hits.begin() + static_cast<std::ptrdiff_t>(count), 1);
    *place = std::move(hit);
}

}  // namespace

std::span<RaycastHit> Physics::Cast(const Ray& ray, std::span<RaycastHit> hits, float length,
                                    std::string_view layer) const {
    std::size_t count = 0;
    for (Collider* collider : colliders) {
        if (!CanBeHit(*collider, layer)) continue;
        const Matrix matrix = collider->GetNode().transform.WorldMatrix();
        if (glm::determinant(matrix) == 0) continue;
        const Matrix inverse = glm::inverse(matrix);
        const auto entry = collider->Enter(Vector3(inverse * Vector4(ray.origin, 1)),
                                           Vector3(inverse * Vector4(ray.direction, 0)));
        if (!entry || entry->distance > length) continue;
        RaycastHit hit;
        hit.point = ray.origin + ray.direction * entry->distance;
        hit.normal = glm::normalize(glm::transpose(glm::mat3(inverse)) * entry->normal);
        hit.distance = entry->distance;
        hit.collider = collider;
        Insert(std::move(hit), hits, count);
    }
    return hits.first(count);
}

std::span<RaycastHit2D> Physics::Cast2D(Vector2 origin, Vector2 direction,
                                        std::span<RaycastHit2D> hits, float length,
                                        std::string_view layer) const {
    // What a camera that looks straight ahead leaves of its direction through rounding is none.
    const float reach = glm::length(direction);
    const bool isPoint = reach < 1e-5f;
    const Vector2 ahead = isPoint ? Vector2(0) : direction / reach;
    std::size_t count = 0;
    for (Collider2D* collider : colliders2D) {
        if (!CanBeHit(*collider, layer)) continue;
        const Matrix matrix = collider->GetNode().transform.WorldMatrix();
        const glm::mat2 turn{Vector2(matrix[0]), Vector2(matrix[1])};
        if (glm::determinant(turn) == 0) continue;
        const glm::mat2 inverse = glm::inverse(turn);
        const Vector2 start = inverse * (origin - Vector2(matrix[3]));
        RaycastHit2D hit;
        hit.normal = -ahead;
        if (!collider->Contains(start)) {
            const auto entry = isPoint ? std::nullopt : collider->Enter(start, inverse * ahead);
            if (!entry || entry->distance > length) continue;
            hit.distance = entry->distance;
            hit.fraction = hit.distance / length;
            hit.normal = glm::normalize(glm::transpose(inverse) * entry->normal);
        }
        hit.point = hit.centroid = origin + ahead * hit.distance;
        hit.collider = collider;
        Insert(std::move(hit), hits, count);
    }
    return hits.first(count);
}

}  // namespace ruvo::host
