#include "economy/hatching/EggSkin.h"

#include "base/Text.h"

namespace ruvo {

void EggSkin::SetGrade(int32_t grade) {
    if (gradeColors.empty()) return;
    const bool isKnown = grade >= 1 && static_cast<std::size_t>(grade) <= gradeColors.size();
    const int32_t displayedGrade = isKnown ? grade : 1;
    shellRenderer->SetModel(host::LoadModel(Format("Stages/Egg{0}", displayedGrade)));
    for (host::ModelRenderer* const piece : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        piece->material.color = gradeColors[static_cast<std::size_t>(displayedGrade) - 1];
    }
}

}  // namespace ruvo
