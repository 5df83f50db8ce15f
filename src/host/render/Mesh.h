#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "host/render/Color.h"

namespace ruvo::host {

/// A vertex of a 2D mesh. In a `Mesh`, its position is in local coordinates.
struct Vertex {
    Vector2 position{0};
    /// Texture coordinates from 0 to 1, with the origin in the bottom-left corner.
    Vector2 uv{0};
    uint32_t color = 0xffffffff;
    bool operator==(const Vertex&) const = default;
};

/// A 2D triangle mesh for a UI graphic, with an optional outline.
class Mesh {
public:
    void Clear();
    bool IsEmpty() const { return indices.empty(); }

    /// Adds a vertex and returns its index.
    uint32_t Add(const Vertex& vertex);
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c);
    void AddQuad(const Rect& rect, const Rect& uv, uint32_t color);

    /// Antialiases the outer edges by adding a margin that fades to transparent. If `isAxisAligned`
    /// is true, horizontal and vertical edges remain sharp.
    void FeatherEdges(float margin, bool isAxisAligned);

    /// Copies the mesh to `triangles` as a non-indexed triangle list.
    void GetTriangles(std::vector<Vertex>& triangles) const;
    /// Replaces the mesh with a non-indexed triangle list: `copyCount` offset copies of the
    /// graphic, which form its outline, followed by the graphic itself.
    void SetTriangles(std::span<const Vertex> triangles, uint32_t copyCount = 0);

    /// Removes the outline and returns it as a separate mesh.
    Mesh ExtractOutline();

    /// Tints a transformed copy of the mesh's vertices. If the tint is translucent, the outline is
    /// faded further, so that it doesn't show through the graphic.
    void Tint(std::span<Vertex> transformedVertices, Color tint) const;

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

private:
    /// The number of outline vertices at the start of `vertices`.
    std::size_t outlineVertexCount = 0;
    uint32_t outlineCopyCount = 0;
};

}  // namespace ruvo::host
