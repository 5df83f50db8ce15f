#include "host/render/Mesh.h"

#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <numeric>
#include <set>

namespace ruvo::host {

void Mesh::Clear() {
    vertices.clear();
    indices.clear();
    outlineVertexCount = outlineCopyCount = 0;
}

uint32_t Mesh::Add(const Vertex& vertex) {
    vertices.push_back(vertex);
    return static_cast<uint32_t>(vertices.size() - 1);
}

void Mesh::AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
    indices.insert(indices.end(), {a, b, c});
}

void Mesh::AddQuad(const Rect& rect, const Rect& uv, uint32_t color) {
    const uint32_t first = Add({rect.min, uv.min, color});
    Add({{rect.min.x, rect.max.y}, {uv.min.x, uv.max.y}, color});
    Add({rect.max, uv.max, color});
    Add({{rect.max.x, rect.min.y}, {uv.max.x, uv.min.y}, color});
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void Mesh::FeatherEdges(float margin, bool isAxisAligned) {
    struct Side {
        uint32_t from, to;
    };
    std::vector<Side> sides;
    for (std::size_t i = 0; i < indices.size(); i += 3) {
        for (int j = 0; j < 3; ++j) sides.push_back({indices[i + j], indices[i + (j + 1) % 3]});
    }
    // Compares positions, not indices, because parts of a nine-slice image don't share vertices.
    const auto places = [this](uint32_t from, uint32_t to) {
        const Vector2 a = vertices[from].position, b = vertices[to].position;
        return std::array{a.x, a.y, b.x, b.y};
    };
    std::set<std::array<float, 4>> known;
    for (const auto [from, to] : sides) known.insert(places(from, to));
    for (const auto [from, to] : sides) {
        if (known.contains(places(to, from))) continue;
        const Vector2 edge = vertices[to].position - vertices[from].position;
        if (isAxisAligned && (edge.x == 0 || edge.y == 0)) continue;
        const Vector2 out = glm::normalize(Vector2(-edge.y, edge.x)) * margin;
        const auto fade = [&](Vertex vertex) {
            return Add({vertex.position + out, vertex.uv, vertex.color & 0xffffff});
        };
        const uint32_t first = fade(vertices[from]), last = fade(vertices[to]);
        AddTriangle(from, first, last);
        AddTriangle(last, to, from);
    }
}

void Mesh::GetTriangles(std::vector<Vertex>& triangles) const {
    triangles.clear();
    triangles.reserve(indices.size());
    for (const uint32_t index : indices) triangles.push_back(vertices[index]);
}

void Mesh::SetTriangles(std::span<const Vertex> triangles, uint32_t copyCount) {
    vertices.assign(triangles.begin(), triangles.end());
    indices.resize(triangles.size());
    std::iota(indices.begin(), indices.end(), 0u);
    outlineVertexCount = triangles.size() - triangles.size() / (copyCount + 1);
    outlineCopyCount = copyCount;
}

Mesh Mesh::ExtractOutline() {
    Mesh outline;
    if (outlineVertexCount == 0) return outline;
    const std::vector<Vertex> all = std::move(vertices);
    outline.SetTriangles(std::span(all).first(outlineVertexCount));
    outline.outlineVertexCount = outlineVertexCount;
    outline.outlineCopyCount = outlineCopyCount;
    SetTriangles(std::span(all).subspan(outlineVertexCount));
    return outline;
}

void Mesh::Tint(std::span<Vertex> transformedVertices, Color tint) const {
    for (Vertex& vertex : transformedVertices.subspan(outlineVertexCount))
        vertex.color = host::Tint(vertex.color, tint);
    if (outlineVertexCount == 0) return;
    // The copies overlap, so each of them has to be more transparent than the result.
    const float clear = 1 - tint.a * tint.a * tint.a;
    tint.a = 1 - std::pow(clear, 1 / static_cast<float>(outlineCopyCount));
    for (Vertex& vertex : transformedVertices.first(outlineVertexCount))
        vertex.color = host::Tint(vertex.color, tint);
}

}  // namespace ruvo::host
