#include "battle/hud/waiting/UIBattleBallPoolMask.h"

namespace ruvo {

void UIBattleBallPoolMask::SetCoverage(float value, float max) {
    host::RectTransform& rect = coverImage->GetRectTransform();
    const float fraction = max > 0 ? value / max : 0;
    rect.SetAnchors(rect.AnchorMin(), {1, fraction});
}

}  // namespace ruvo
