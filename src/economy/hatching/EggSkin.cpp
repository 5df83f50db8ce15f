#include "economy/hatching/EggSkin.h"

#include "host/render/ModelRenderer.h"

namespace ruvo {

void EggSkin::SetGrade(int32_t grade) {
    if (colors.empty()) return;
    const bool isKnown = grade >= 1 && static_cast<std::size_t>(grade) <= colors.size();
    const host::Color color = colors[isKnown ? static_cast<std::size_t>(grade) - 1 : 0];
    for (host::ModelRenderer* const shell : GetNode().GetAllBelow<host::ModelRenderer>()) {
        shell->material.color = color;
    }
}

}  // namespace ruvo
