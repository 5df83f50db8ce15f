#include "host/render/World.h"

#include <algorithm>
#include <functional>

#include "base/Services.h"

namespace ruvo::host {

bool WorldList::IsEmpty() const {
    return solids.empty() && shadows.empty() && transparent.empty() && pictures.empty();
}

void WorldList::Clear() {
    solids.clear();
    shadows.clear();
    transparent.clear();
    pictures.clear();
    changesUnseen = false;
}

void Visible::OnEnabled() {
    Service<World>().Add(*this);
}

void Visible::OnDisabled() {
    Service<World>().Remove(*this);
}

void Sky::OnEnabled() {
    Service<World>().Add(*this);
}

void Sky::OnDisabled() {
    Service<World>().Remove(*this);
}

const WorldList& World::SeenBy(const Camera& camera) {
    list.Clear();
    for (const Visible* one : all) {
        if (camera.Sees(one->GetNode())) one->Show(camera, list);
    }
    const auto nearer = [](const auto& a, const auto& b) { return a.distance < b.distance; };
    // What is hidden by something nearer is then not drawn at all. Land lies behind all that stands
    // on it; its parts keep their order, as paint does.
    const auto isLand = [](const WorldList::Solid& solid) {
        return solid.material.shader == Material::Shader::Land;
    };
    const auto land = std::ranges::stable_partition(list.solids, std::not_fn(isLand));
    std::ranges::sort(list.solids.begin(), land.begin(), nearer);
    std::ranges::stable_sort(list.transparent, [&](auto& a, auto& b) { return nearer(b, a); });
    std::ranges::stable_sort(list.pictures, [&](auto& a, auto& b) { return nearer(b, a); });
    return list;
}

}  // namespace ruvo::host
