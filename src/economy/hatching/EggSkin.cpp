#include "economy/hatching/EggSkin.h"

#include "base/Text.h"

namespace ruvo {

void EggSkin::SetGrade(int32_t grade) {
    if (colors.empty()) return;
    const bool isKnown = grade >= 1 && static_cast<std::size_t>(grade) <= colors.size();
    const int32_t shown = isKnown ? grade : 1;
    shell->SetModel(host::FindModel(Format("Stages/Egg{0}", shown)));
    for (host::ModelRenderer* const piece : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        piece->material.color = colors[static_cast<std::size_t>(shown) - 1];
    }
}

}  // namespace ruvo
