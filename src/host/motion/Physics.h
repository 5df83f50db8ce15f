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
    /// Always -1, because there are no mesh colliders. `textureCoord` is unused for the same
    /// reason.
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
    /// The distance as a fraction of the ray's length.
    float fraction = 0;
    Ref<Collider2D> collider;
};

/// Casts rays against colliders, and notifies colliders when they start to overlap.
///
/// Ray casts write the nearest hits to the caller's buffer, as many as fit, and return the filled
/// part. Hits are sorted by distance; at the same distance, older colliders come first. If `layer`
/// isn't empty, only objects on that layer are hit.
class Physics {
public:
    Physics();

    static constexpr float unlimited = std::numeric_limits<float>::infinity();

    std::span<RaycastHit> Raycast(const Ray& ray, std::span<RaycastHit> hits,
                                  float length = unlimited, std::string_view layer = "") const;
    /// Shapes that contain the origin are hit at distance 0. If `direction` is zero, no other
    /// shapes are hit.
    std::span<RaycastHit2D> Raycast2D(Vector2 origin, Vector2 direction,
                                      std::span<RaycastHit2D> hits, float length = unlimited,
                                      std::string_view layer = "") const;

    void Add(Collider& collider) { colliders.push_back(&collider); }
    void Add(Collider2D& collider) { colliders2D.push_back(&collider); }
    void Remove(Collider& collider);
    void Remove(Collider2D& collider) { std::erase(colliders2D, &collider); }

private:
    using Pair = std::pair<Collider*, Collider*>;

    void FindOverlaps();

    std::vector<Collider*> colliders;
    /// The pairs that overlapped in the last fixed step.
    std::vector<Pair> overlappingPairs;
    Subscription step;
    std::vector<Collider2D*> colliders2D;
};

}  // namespace ruvo::host
