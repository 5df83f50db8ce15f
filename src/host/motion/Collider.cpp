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

/// Into a box around the origin.
template <class V>
std::optional<Entry<V>> EnterBox(V half, V origin, V direction) {
    Entry<V> entry{-std::numeric_limits<float>::infinity()};
    float leave = std::numeric_limits<float>::infinity();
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
        leave = std::min(leave, far);
    }
    if (entry.distance < 0 || entry.distance > leave) return std::nullopt;
    return entry;
}

/// Into a circle or ball around the origin.
template <class V>
std::optional<Entry<V>> EnterRound(float radius, V origin, V direction) {
    const float a = glm::dot(direction, direction);
    const float b = glm::dot(origin, direction);
    const float c = glm::dot(origin, origin) - radius * radius;
    const float root = b * b - a * c;
    if (a == 0 || root < 0) return std::nullopt;
    const float distance = (-b - std::sqrt(root)) / a;
    if (distance < 0) return std::nullopt;
    return {{distance, origin + direction * distance}};
}

/// A tube of an object as it stands in the world; uneven stretching widens it to the most.
Tube Place(const Node& node, Vector3 center, float straight, float radius) {
    const Matrix matrix = node.transform.WorldMatrix();
    const auto at = [&](float y) {
        return Vector3(matrix * Vector4(center + Vector3(0, y, 0), 1));
    };
    const float stretch =
        std::max({glm::length(Vector3(matrix[0])), glm::length(Vector3(matrix[1])),
                  glm::length(Vector3(matrix[2]))});
    return {at(-straight), at(straight), radius * stretch};
}

}  // namespace

float Distance(const Tube& a, const Tube& b) {
    // The nearest points of two lines; each is found again once the other is known.
    const auto nearest = [](const Tube& tube, Vector3 point) {
        const Vector3 way = tube.end - tube.start;
        const float length = glm::dot(way, way);
        const float share = length > 0 ? glm::dot(point - tube.start, way) / length : 0;
        return tube.start + way * std::clamp(share, 0.0f, 1.0f);
    };
    const Vector3 along = a.end - a.start, across = b.end - b.start, between = a.start - b.start;
    const float aa = glm::dot(along, along), bb = glm::dot(across, across);
    const float ab = glm::dot(along, across);
    const float spread = aa * bb - ab * ab;
    float share = 0;
    if (spread > 1e-6f * aa * bb) {
        share = (ab * glm::dot(across, between) - bb * glm::dot(along, between)) / spread;
    }
    const Vector3 onB = nearest(b, a.start + along * std::clamp(share, 0.0f, 1.0f));
    const Vector3 onA = nearest(a, onB);
    return glm::distance(onA, nearest(b, onA)) - a.radius - b.radius;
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

std::optional<Entry<Vector3>> BoxCollider::Enter(Vector3 origin, Vector3 direction) const {
    return EnterBox(size / 2.0f, origin - center, direction);
}

std::optional<Entry<Vector3>> SphereCollider::Enter(Vector3 origin, Vector3 direction) const {
    return EnterRound(radius, origin - center, direction);
}

std::optional<Tube> SphereCollider::InWorld() const {
    return Place(GetNode(), center, 0, radius);
}

std::optional<Tube> CapsuleCollider::InWorld() const {
    return Place(GetNode(), center, std::max(0.0f, height / 2 - radius), radius);
}

std::optional<Entry<Vector3>> CapsuleCollider::Enter(Vector3 origin, Vector3 direction) const {
    const Vector3 from = origin - center;
    const float straight = std::max(0.0f, height / 2 - radius);
    const auto tube =
        EnterRound(radius, Vector2(from.x, from.z), Vector2(direction.x, direction.z));
    if (tube && std::abs(from.y + direction.y * tube->distance) <= straight) {
        return {{tube->distance, {tube->normal.x, 0, tube->normal.y}}};
    }
    for (const float side : {1.0f, -1.0f}) {
        const auto end = EnterRound(radius, from - Vector3(0, side * straight, 0), direction);
        if (end && end->normal.y * side >= 0) return end;
    }
    return std::nullopt;
}

std::optional<Entry<Vector2>> BoxCollider2D::Enter(Vector2 origin, Vector2 direction) const {
    return EnterBox(size / 2.0f, origin - center, direction);
}

bool BoxCollider2D::Contains(Vector2 point) const {
    return glm::all(glm::lessThanEqual(glm::abs(point - center), size / 2.0f));
}

std::optional<Entry<Vector2>> CircleCollider2D::Enter(Vector2 origin, Vector2 direction) const {
    return EnterRound(radius, origin - center, direction);
}

bool CircleCollider2D::Contains(Vector2 point) const {
    return glm::dot(point - center, point - center) <= radius * radius;
}

}  // namespace ruvo::host
