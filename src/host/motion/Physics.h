#pragma once

#include <limits>
#include <span>
#include <string_view>
#include <vector>

#include "host/motion/Collider.h"
#include "host/objects/Node.h"

namespace ruvo::host {

struct RaycastHit {
    Vector3 point{0};
    Vector3 normal{0};
    /// Only shapes made of triangles have faces and texture places; there are none yet.
    int32_t faceIndex = -1;
    float distance = 0;
    Vector2 textureCoord{0};
    Ref<Collider> collider;
};

struct RaycastHit2D {
    Vector2 centroid{0};
    Vector2 point{0};
    Vector2 normal{0};
    float distance = 0;
    /// The share of the ray's length.
    float fraction = 0;
    Ref<Collider2D> collider;
};

/// Tells what rays hit, and colliders what they touch.
///
/// Casts write the nearest hits into the caller's buffer, as many as fit, by distance and then by
/// the age of the collider, and give the part that they have filled. `layer` leaves out objects of
/// all other layers.
class Physics {
public:
    Physics();

    static constexpr float unlimited = std::numeric_limits<float>::infinity();

    std::span<RaycastHit> Cast(const Ray& ray, std::span<RaycastHit> hits, float length = unlimited,
                               std::string_view layer = "") const;
    /// Shapes that contain the origin are hit at once. Without a direction there are no others.
    std::span<RaycastHit2D> Cast2D(Vector2 origin, Vector2 direction, std::span<RaycastHit2D> hits,
                                   float length = unlimited, std::string_view layer = "") const;

    void Add(Collider& collider) { colliders.push_back(&collider); }
    void Add(Collider2D& collider) { colliders2D.push_back(&collider); }
    void Remove(Collider& collider);
    void Remove(Collider2D& collider) { std::erase(colliders2D, &collider); }

private:
    using Pair = std::pair<Collider*, Collider*>;

    void FindOverlaps();

    std::vector<Collider*> colliders;
    /// In the order in which they began to overlap.
    std::vector<Pair> overlapping;
    Subscription step;
    std::vector<Collider2D*> colliders2D;
};

}  // namespace ruvo::host
