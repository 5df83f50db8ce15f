#include "ui/effects/waiting/UIAwakeTintColor.h"

#include "base/Services.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

void UIAwakeTintColor::OnCreated() {
    const auto& colors = Service<UIExtraData>();
    for (const auto& [target, name] : data) {
        if (!target) continue;
        target->SetColor(colors.GetUiColorCode(UIExtraData::ParseStringToUiColorCode(name)));
    }
}

}  // namespace ruvo
