#include "host/render/World.h"

#include <algorithm>
#include <functional>

#include "base/Services.h"

namespace ruvo::host {

bool WorldDrawList::IsEmpty() const {
    return solids.empty() && shadows.empty() && transparent.empty() && quads.empty();
}

void WorldDrawList::Clear() {
    solids.clear();
    shadows.clear();
    transparent.clear();
    quads.clear();
    hasDynamicTexture = false;
}

void Renderable::OnEnabled() {
    Service<World>().Add(*this);
}

void Renderable::OnDisabled() {
    Service<World>().Remove(*this);
}

void Sky::OnEnabled() {
    Service<World>().Add(*this);
}

void Sky::OnDisabled() {
    Service<World>().Remove(*this);
}

const WorldDrawList& World::GetDrawList(const Camera& camera) {
    list.Clear();
    for (const Renderable* one : renderables) {
        if (camera.RendersLayerOf(one->GetNode())) one->Show(camera, list);
    }
    const auto nearer = [](const auto& a, const auto& b) { return a.distance < b.distance; };
    // Solid models are drawn from front to back, to skip hidden pixels. Land comes last, because it
    // is behind all objects that stand on it. Its parts keep their order.
    const auto isLand = [](const WorldDrawList::Solid& solid) {
        return solid.material.shader == Material::Shader::Land;
    };
    const auto land = std::ranges::stable_partition(list.solids, std::not_fn(isLand));
    std::ranges::sort(list.solids.begin(), land.begin(), nearer);
    std::ranges::stable_sort(list.transparent, [&](auto& a, auto& b) { return nearer(b, a); });
    std::ranges::stable_sort(list.quads, [&](auto& a, auto& b) { return nearer(b, a); });
    return list;
}

}  // namespace ruvo::host
