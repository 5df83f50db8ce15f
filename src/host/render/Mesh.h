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
    bool operator==(const Vertex&) const = default;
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

    /// Lets it fade out over a margin, along each side that no two triangles share. What stands
    /// upright stays sharp along the axes.
    void Soften(float margin, bool isUpright);

    /// Three vertices for each triangle.
    void GetTriangles(std::vector<Vertex>& triangles) const;
    /// They begin with so many copies of the last ones, which lie below those as their edge.
    void SetTriangles(std::span<const Vertex> triangles, uint32_t copies = 0);

    /// Takes the edge out, as a mesh of its own.
    Mesh TakeEdge();

    /// The colours of a graphic that is tinted. While it fades, its edge goes first: seen through
    /// the letters, it would make them look dirty.
    void Tint(std::span<Vertex> drawn, Color tint) const;

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

private:
    /// The first vertices are the edge.
    std::size_t edgeSize = 0;
    uint32_t edgeCopies = 0;
};

}  // namespace ruvo::host
