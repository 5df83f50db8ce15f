#include "ui/effects/OutlinePlus.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/Numbers.h"

namespace ruvo::UIExtension {

void OutlinePlus::SetIteration(int32_t value) {
    if (std::exchange(iteration, value) != value) MarkDirty();
}

int32_t OutlinePlus::CalculateIteration(int32_t vertexCount) const {
    if (vertexCount == 0) return 0;
    const int32_t requestedIteration =
        iteration >= 1 ? iteration : Ceil(glm::length(EffectDistance()) * 0.5f);
    if (vertexCount < 0) return requestedIteration;
    constexpr float vertexLimit = maxVerteces / 1.5f;
    const float gridSize = std::sqrt(vertexLimit / static_cast<float>(vertexCount));
    return std::min(Floor((gridSize - 1) * 0.5f), requestedIteration);
}

void OutlinePlus::ModifyMesh(host::Mesh& mesh) {
    if (!IsRunning()) return;
    mesh.GetTriangles(verts);
    const std::size_t count = verts.size();
    const int32_t copiesPerSide = CalculateIteration(static_cast<int32_t>(count));
    if (copiesPerSide >= 1) {
        // Only the outermost copies are visible, so only they are spaced without gaps.
        const int32_t steps = GetStepCount(EffectDistance() / static_cast<float>(copiesPerSide), 2);
        const int32_t side = copiesPerSide * steps;
        const Vector2 step = EffectDistance() / static_cast<float>(side);
        std::size_t start = 0;
        for (int32_t row = -side; row <= side; ++row) {
            for (int32_t column = -side; column <= side; ++column) {
                const bool isOutermost = std::max(std::abs(row), std::abs(column)) == side;
                if (!isOutermost && (row % steps != 0 || column % steps != 0)) continue;
                ApplyShadow(verts, start, start + count, step.x * static_cast<float>(column),
                            step.y * static_cast<float>(row));
                start += count;
            }
        }
        mesh.SetTriangles(verts, static_cast<uint32_t>(start / count));
    }
    verts.clear();
}

}  // namespace ruvo::UIExtension
