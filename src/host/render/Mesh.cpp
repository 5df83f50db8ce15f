#include "host/render/Mesh.h"

#include <cmath>
#include <numeric>

namespace ruvo::host {

void Mesh::Clear() {
    vertices.clear();
    indices.clear();
    edgeSize = edgeCopies = 0;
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

void Mesh::GetTriangles(std::vector<Vertex>& triangles) const {
    triangles.clear();
    triangles.reserve(indices.size());
    for (const uint32_t index : indices) triangles.push_back(vertices[index]);
}

void Mesh::SetTriangles(std::span<const Vertex> triangles, uint32_t copies) {
    vertices.assign(triangles.begin(), triangles.end());
    indices.resize(triangles.size());
    std::iota(indices.begin(), indices.end(), 0u);
    edgeSize = triangles.size() - triangles.size() / (copies + 1);
    edgeCopies = copies;
}

Mesh Mesh::TakeEdge() {
    Mesh edge;
    if (edgeSize == 0) return edge;
    const std::vector<Vertex> all = std::move(vertices);
    edge.SetTriangles(std::span(all).first(edgeSize));
    edge.edgeSize = edgeSize;
    edge.edgeCopies = edgeCopies;
    SetTriangles(std::span(all).subspan(edgeSize));
    return edge;
}

void Mesh::Tint(std::span<Vertex> drawn, Color tint) const {
    for (Vertex& vertex : drawn.subspan(edgeSize)) vertex.color = host::Tint(vertex.color, tint);
    if (edgeSize == 0) return;
    // The copies lie over each other, and this is what all of them let through.
    const float clear = 1 - tint.a * tint.a * tint.a;
    tint.a = 1 - std::pow(clear, 1 / static_cast<float>(edgeCopies));
    for (Vertex& vertex : drawn.first(edgeSize)) vertex.color = host::Tint(vertex.color, tint);
}

}  // namespace ruvo::host
