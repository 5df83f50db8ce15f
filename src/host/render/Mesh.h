#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "host/render/Color.h"

namespace ruvo::host {

/// A corner of a triangle, in the units of the object that it belongs to.
struct Vertex {
    Vector2 position{0};
    /// The place on the texture, as shares of its size from the lower left corner.
    Vector2 uv{0};
    uint32_t color = 0xffffffff;
};

struct Rect {
    Vector2 min{0}, max{0};

    float Width() const { return max.x - min.x; }
    float Height() const { return max.y - min.y; }
    Vector2 Size() const { return max - min; }
    Vector2 Center() const { return (min + max) / 2.0f; }
    bool Contains(Vector2 point) const {
        return point.x >= min.x && point.x <= max.x && point.y >= min.y && point.y <= max.y;
    }
    /// The point at a share of the way from the lower left to the upper right corner.
    Vector2 At(Vector2 share) const { return min + (max - min) * share; }
    Rect Intersect(const Rect& other) const;
    bool operator==(const Rect&) const = default;
};

/// Triangles under construction.
class Mesh {
public:
    void Clear();
    bool IsEmpty() const { return indices.empty(); }

    /// Gives the place of the new vertex.
    uint32_t Add(const Vertex& vertex);
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c);
    void AddQuad(const Rect& rect, const Rect& uv, uint32_t color);

    /// Three vertices for each triangle.
    void GetTriangles(std::vector<Vertex>& triangles) const;
    void SetTriangles(std::span<const Vertex> triangles);

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
};

}  // namespace ruvo::host
