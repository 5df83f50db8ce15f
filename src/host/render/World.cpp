#include "host/render/World.h"

#include <algorithm>
#include <functional>

#include "base/Services.h"

namespace ruvo::host {

bool WorldDrawList::IsEmpty() const {
    return opaqueModels.empty() && shadows.empty() && transparentModels.empty() && quads.empty();
}

void WorldDrawList::Clear() {
    opaqueModels.clear();
    shadows.clear();
    transparentModels.clear();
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
    for (const Renderable* renderable : renderables) {
        if (camera.RendersLayerOf(renderable->GetNode())) renderable->Show(camera, list);
    }
    const auto isNearer = [](const auto& a, const auto& b) { return a.distance < b.distance; };
    // Opaque models are drawn from front to back, so that the depth test skips hidden pixels. Land
    // comes last, because it is behind all objects that stand on it. Its parts keep their order.
    const auto isLand = [](const WorldDrawList::ModelInstance& instance) {
        return instance.material.shader == Material::Shader::Ground;
    };
    const auto land = std::ranges::stable_partition(list.opaqueModels, std::not_fn(isLand));
    std::ranges::sort(list.opaqueModels.begin(), land.begin(), isNearer);
    std::ranges::stable_sort(list.transparentModels,
                             [&](auto& a, auto& b) { return isNearer(b, a); });
    std::ranges::stable_sort(list.quads, [&](auto& a, auto& b) { return isNearer(b, a); });
    return list;
}

}  // namespace ruvo::host
