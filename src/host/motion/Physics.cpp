#include "host/motion/Physics.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

#include "host/Application.h"

namespace ruvo::host {

namespace {

bool CanBeHit(const Component& collider, std::string_view layer) {
    return collider.IsRunning() && (layer.empty() || collider.GetNode().layer == layer);
}

/// Inserts a hit into the buffer, which is sorted by distance. Hits at the same distance keep their
/// order. If the buffer is full, the farthest hit is dropped.
template <class Hit>
void Insert(Hit hit, std::span<Hit> hits, std::size_t& count) {
    const auto end = hits.begin() + static_cast<std::ptrdiff_t>(count);
    const auto position = std::upper_bound(
        hits.begin(), end, hit, [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
    if (position == hits.end()) return;
    if (count < hits.size()) ++count;
    std::shift_right(position, hits.begin() + static_cast<std::ptrdiff_t>(count), 1);
    *position = std::move(hit);
}

}  // namespace

Physics::Physics()
    : step(Application::Current().Subscribe(FramePhase::FixedStep, [this] { FindOverlaps(); })) {}

void Physics::Remove(Collider& collider) {
    std::erase(colliders, &collider);
    std::erase_if(overlappingPairs, [&](const ColliderPair& pair) {
        return pair.first == &collider || pair.second == &collider;
    });
}

void Physics::FindOverlaps() {
    struct Body {
        Collider* collider;
        Capsule capsule;
    };
    std::vector<Body> bodies;
    bool hasTrigger = false;
    for (Collider* collider : colliders) {
        if (!collider->IsRunning()) continue;
        const auto capsule = collider->WorldCapsule();
        if (!capsule) continue;
        bodies.push_back({collider, *capsule});
        hasTrigger |= collider->isTrigger;
    }
    std::vector<ColliderPair> currentPairs;
    for (std::size_t i = 0; hasTrigger && i < bodies.size(); ++i) {
        for (std::size_t j = i + 1; j < bodies.size(); ++j) {
            const Body &a = bodies[i], &b = bodies[j];
            if (!a.collider->isTrigger && !b.collider->isTrigger) continue;
            if (Distance(a.capsule, b.capsule) < 0)
                currentPairs.emplace_back(a.collider, b.collider);
        }
    }
    std::vector<std::pair<Ref<Collider>, Ref<Collider>>> newPairs;
    for (const auto& [a, b] : currentPairs) {
        if (std::ranges::find(overlappingPairs, ColliderPair(a, b)) == overlappingPairs.end()) {
            newPairs.emplace_back(a, b);
        }
    }
    overlappingPairs = std::move(currentPairs);
    // Listeners may destroy either collider.
    for (const auto& [a, b] : newPairs) {
        if (a && b) a->OverlapStarted(*b);
        if (a && b) b->OverlapStarted(*a);
    }
}

std::span<RaycastHit> Physics::Raycast(const Ray& ray, std::span<RaycastHit> hits, float length,
                                       std::string_view layer) const {
    std::size_t count = 0;
    for (Collider* collider : colliders) {
        if (!CanBeHit(*collider, layer)) continue;
        const Matrix matrix = collider->GetNode().transform.WorldMatrix();
        if (glm::determinant(matrix) == 0) continue;
        const Matrix inverse = glm::inverse(matrix);
        const auto entry = collider->IntersectRay(Vector3(inverse * Vector4(ray.origin, 1)),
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

std::span<RaycastHit2D> Physics::Raycast2D(Vector2 origin, Vector2 direction,
                                           std::span<RaycastHit2D> hits, float length,
                                           std::string_view layer) const {
    // For a camera that looks along the z axis, the 2D direction is zero except for rounding
    // errors.
    const float directionLength = glm::length(direction);
    const bool isPoint = directionLength < 1e-5f;
    const Vector2 unitDirection = isPoint ? Vector2(0) : direction / directionLength;
    std::size_t count = 0;
    for (Collider2D* collider : colliders2D) {
        if (!CanBeHit(*collider, layer)) continue;
        const Matrix matrix = collider->GetNode().transform.WorldMatrix();
        const glm::mat2 linear{Vector2(matrix[0]), Vector2(matrix[1])};
        if (glm::determinant(linear) == 0) continue;
        const glm::mat2 inverse = glm::inverse(linear);
        const Vector2 start = inverse * (origin - Vector2(matrix[3]));
        RaycastHit2D hit;
        hit.normal = -unitDirection;
        if (!collider->Contains(start)) {
            const auto entry =
                isPoint ? std::nullopt : collider->IntersectRay(start, inverse * unitDirection);
            if (!entry || entry->distance > length) continue;
            hit.distance = entry->distance;
            hit.fraction = hit.distance / length;
            hit.normal = glm::normalize(glm::transpose(inverse) * entry->normal);
        }
        hit.point = hit.centroid = origin + unitDirection * hit.distance;
        hit.collider = collider;
        Insert(std::move(hit), hits, count);
    }
    return hits.first(count);
}

}  // namespace ruvo::host
