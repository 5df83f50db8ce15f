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
    /// The index of the triangle hit. Always -1, because mesh colliders aren't supported.
    int32_t faceIndex = -1;
    float distance = 0;
    /// The texture coordinates at the hit point. Always zero, because mesh colliders aren't
    /// supported.
    Vector2 textureCoord{0};
    Ref<Collider> collider;
};

struct RaycastHit2D {
    Vector2 centroid{0};
    Vector2 point{0};
    Vector2 normal{0};
    float distance = 0;
    /// The distance to the hit as a fraction of the ray's length.
    float fraction = 0;
    Ref<Collider2D> collider;
};

/// Casts rays against colliders and notifies colliders when they start to overlap.
///
/// `Raycast` and `Raycast2D` write the nearest hits to `hits`, sorted by distance, and return the
/// part of the buffer that was filled. Hits at the same distance are sorted by the collider's age,
/// oldest first. If `layer` isn't empty, only objects on that layer can be hit.
class Physics {
public:
    Physics();

    static constexpr float infiniteLength = std::numeric_limits<float>::infinity();

    std::span<RaycastHit> Raycast(const Ray& ray, std::span<RaycastHit> hits,
                                  float length = infiniteLength, std::string_view layer = "") const;
    /// Casts a 2D ray. Colliders that contain the origin are hit at distance 0. If `direction` is
    /// zero, only those colliders are hit.
    std::span<RaycastHit2D> Raycast2D(Vector2 origin, Vector2 direction,
                                      std::span<RaycastHit2D> hits, float length = infiniteLength,
                                      std::string_view layer = "") const;

    void Add(Collider& collider) { colliders.push_back(&collider); }
    void Add(Collider2D& collider) { colliders2D.push_back(&collider); }
    void Remove(Collider& collider);
    void Remove(Collider2D& collider) { std::erase(colliders2D, &collider); }

private:
    using ColliderPair = std::pair<Collider*, Collider*>;

    void FindOverlaps();

    std::vector<Collider*> colliders;
    /// Pairs of colliders that overlapped in the last fixed step.
    std::vector<ColliderPair> overlappingPairs;
    Subscription step;
    std::vector<Collider2D*> colliders2D;
};

}  // namespace ruvo::host
