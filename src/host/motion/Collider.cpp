#include "host/motion/Collider.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/vector_relational.hpp>
#include <limits>

#include "base/Services.h"
#include "host/motion/Physics.h"

namespace ruvo::host {

namespace {

/// Intersects a ray with a box that is centred on the origin.
template <class V>
std::optional<RayIntersection<V>> IntersectBox(V half, V origin, V direction) {
    RayIntersection<V> entry{-std::numeric_limits<float>::infinity()};
    float exitDistance = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < V::length(); ++axis) {
        if (direction[axis] == 0) {
            if (std::abs(origin[axis]) > half[axis]) return std::nullopt;
            continue;
        }
        const float side = direction[axis] > 0 ? 1 : -1;
        const float near = (-side * half[axis] - origin[axis]) / direction[axis];
        const float far = (side * half[axis] - origin[axis]) / direction[axis];
        if (near > entry.distance) {
            entry = {near, V(0)};
            entry.normal[axis] = -side;
        }
        exitDistance = std::min(exitDistance, far);
    }
    if (entry.distance < 0 || entry.distance > exitDistance) return std::nullopt;
    return entry;
}

/// Intersects a ray with a circle or sphere that is centred on the origin.
template <class V>
std::optional<RayIntersection<V>> IntersectSphere(float radius, V origin, V direction) {
    const float a = glm::dot(direction, direction);
    const float b = glm::dot(origin, direction);
    const float c = glm::dot(origin, origin) - radius * radius;
    const float root = b * b - a * c;
    if (a == 0 || root < 0) return std::nullopt;
    const float distance = (-b - std::sqrt(root)) / a;
    if (distance < 0) return std::nullopt;
    return {{distance, origin + direction * distance}};
}

/// Converts a capsule to world space. If the object's scale isn't uniform, the radius is scaled by
/// the largest factor.
Capsule ToWorldCapsule(const Node& node, Vector3 center, float halfLength, float radius) {
    const Matrix matrix = node.transform.WorldMatrix();
    const auto toWorld = [&](float y) {
        return Vector3(matrix * Vector4(center + Vector3(0, y, 0), 1));
    };
    const float maxScale =
        std::max({glm::length(Vector3(matrix[0])), glm::length(Vector3(matrix[1])),
                  glm::length(Vector3(matrix[2]))});
    return {toWorld(-halfLength), toWorld(halfLength), radius * maxScale};
}

}  // namespace

float Distance(const Capsule& a, const Capsule& b) {
    // Finds the closest points of the two line segments: starts with those of the infinite lines,
    // then refines them in turn.
    const auto findNearest = [](const Capsule& capsule, Vector3 point) {
        const Vector3 axis = capsule.end - capsule.start;
        const float length = glm::dot(axis, axis);
        const float fraction = length > 0 ? glm::dot(point - capsule.start, axis) / length : 0;
        return capsule.start + axis * std::clamp(fraction, 0.0f, 1.0f);
    };
    const Vector3 along = a.end - a.start, across = b.end - b.start, between = a.start - b.start;
    const float aa = glm::dot(along, along), bb = glm::dot(across, across);
    const float ab = glm::dot(along, across);
    const float determinant = aa * bb - ab * ab;
    float fraction = 0;
    if (determinant > 1e-6f * aa * bb) {
        fraction = (ab * glm::dot(across, between) - bb * glm::dot(along, between)) / determinant;
    }
    const Vector3 onB = findNearest(b, a.start + along * std::clamp(fraction, 0.0f, 1.0f));
    const Vector3 onA = findNearest(a, onB);
    return glm::distance(onA, findNearest(b, onA)) - a.radius - b.radius;
}

void Collider::OnCreated() {
    Service<Physics>().Add(*this);
}

void Collider::OnDestroyed() {
    Service<Physics>().Remove(*this);
}

void Collider2D::OnCreated() {
    Service<Physics>().Add(*this);
}

void Collider2D::OnDestroyed() {
    Service<Physics>().Remove(*this);
}

std::optional<RayIntersection<Vector3>> BoxCollider::IntersectRay(Vector3 origin,
                                                                  Vector3 direction) const {
    return IntersectBox(size / 2.0f, origin - center, direction);
}

std::optional<RayIntersection<Vector3>> SphereCollider::IntersectRay(Vector3 origin,
                                                                     Vector3 direction) const {
    return IntersectSphere(radius, origin - center, direction);
}

std::optional<Capsule> SphereCollider::WorldCapsule() const {
    return ToWorldCapsule(GetNode(), center, 0, radius);
}

std::optional<Capsule> CapsuleCollider::WorldCapsule() const {
    return ToWorldCapsule(GetNode(), center, std::max(0.0f, height / 2 - radius), radius);
}

std::optional<RayIntersection<Vector3>> CapsuleCollider::IntersectRay(Vector3 origin,
                                                                      Vector3 direction) const {
    const Vector3 from = origin - center;
    const float halfLength = std::max(0.0f, height / 2 - radius);
    const auto hit =
        IntersectSphere(radius, Vector2(from.x, from.z), Vector2(direction.x, direction.z));
    if (hit && std::abs(from.y + direction.y * hit->distance) <= halfLength) {
        return {{hit->distance, {hit->normal.x, 0, hit->normal.y}}};
    }
    for (const float side : {1.0f, -1.0f}) {
        const auto end =
            IntersectSphere(radius, from - Vector3(0, side * halfLength, 0), direction);
        if (end && end->normal.y * side >= 0) return end;
    }
    return std::nullopt;
}

std::optional<RayIntersection<Vector2>> BoxCollider2D::IntersectRay(Vector2 origin,
                                                                    Vector2 direction) const {
    return IntersectBox(size / 2.0f, origin - center, direction);
}

bool BoxCollider2D::Contains(Vector2 point) const {
    return glm::all(glm::lessThanEqual(glm::abs(point - center), size / 2.0f));
}

std::optional<RayIntersection<Vector2>> CircleCollider2D::IntersectRay(Vector2 origin,
                                                                       Vector2 direction) const {
    return IntersectSphere(radius, origin - center, direction);
}

bool CircleCollider2D::Contains(Vector2 point) const {
    return glm::dot(point - center, point - center) <= radius * radius;
}

}  // namespace ruvo::host
