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
    const int32_t wanted = iteration >= 1 ? iteration : Ceil(glm::length(EffectDistance()) * 0.5f);
    if (vertexCount < 0) return wanted;
    constexpr float room = maxVerteces / 1.5f;
    const float grid = std::sqrt(room / static_cast<float>(vertexCount));
    return std::min(Floor((grid - 1) * 0.5f), wanted);
}

void OutlinePlus::ModifyMesh(host::Mesh& mesh) {
    if (!IsRunning()) return;
    mesh.GetTriangles(verts);
    const std::size_t count = verts.size();
    const int32_t reach = CalculateIteration(static_cast<int32_t>(count));
    if (reach >= 1) {
        const auto side = static_cast<std::size_t>(2 * reach + 1);
        verts.reserve((side * side + 1) * count);
        const Vector2 step = EffectDistance() / static_cast<float>(reach);
        std::size_t start = 0;
        for (int32_t row = -reach; row <= reach; ++row) {
            for (int32_t column = -reach; column <= reach; ++column) {
                ApplyShadow(verts, start, start + count, step.x * static_cast<float>(column),
                            step.y * static_cast<float>(row));
                start += count;
            }
        }
        mesh.SetTriangles(verts, static_cast<uint32_t>(side * side));
    }
    verts.clear();
}

}  // namespace ruvo::UIExtension
