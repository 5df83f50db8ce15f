#include "battle/hud/waiting/UIBattleBallPoolMask.h"

namespace ruvo {

void UIBattleBallPoolMask::ChangePlaneValue(float value, float max) {
    host::RectTransform& rect = plane->GetRectTransform();
    const float fraction = max > 0 ? value / max : 0;
    rect.SetAnchors(rect.AnchorMin(), {1, fraction});
}

}  // namespace ruvo
