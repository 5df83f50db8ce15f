#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "host/render/Color.h"

namespace ruvo::host {

/// A vertex in the local space of its object.
struct Vertex {
    Vector2 position{0};
    /// Texture coordinates from 0 to 1, starting at the lower left corner.
    Vector2 uv{0};
    uint32_t color = 0xffffffff;
    bool operator==(const Vertex&) const = default;
};

/// The triangles of a graphic, and optionally of its outline.
class Mesh {
public:
    void Clear();
    bool IsEmpty() const { return indices.empty(); }

    /// Returns the index of the new vertex.
    uint32_t Add(const Vertex& vertex);
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c);
    void AddQuad(const Rect& rect, const Rect& uv, uint32_t color);

    /// Antialiases the outer edges by adding a margin that fades out. If `isUpright` is true,
    /// horizontal and vertical edges remain sharp.
    void FeatherEdges(float margin, bool isUpright);

    /// Converts the mesh to a list of triangles with three vertices each.
    void GetTriangles(std::vector<Vertex>& triangles) const;
    /// Replaces the mesh with a list of triangles. The list starts with `copies` copies of the
    /// graphic, which form its outline, and ends with the graphic itself.
    void SetTriangles(std::span<const Vertex> triangles, uint32_t copies = 0);

    /// Removes the outline and returns it as a separate mesh.
    Mesh TakeOutline();

    /// Tints `drawn`, a transformed copy of the vertices. The outline fades out faster than the
    /// graphic, because it would otherwise show through.
    void Tint(std::span<Vertex> drawn, Color tint) const;

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

private:
    /// The number of outline vertices at the start of `vertices`.
    std::size_t outlineVertexCount = 0;
    uint32_t outlineCopies = 0;
};

}  // namespace ruvo::host
