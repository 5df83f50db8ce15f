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

}  // namespace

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
