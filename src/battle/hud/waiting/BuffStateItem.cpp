#include "battle/hud/waiting/BuffStateItem.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "host/time/Clock.h"

namespace ruvo {

void BuffStateItem::RefreshView(const std::string& buffIcon, int32_t turnCount, int32_t buffLv) {
    ChangeIcon(buffIcon);
    SetRemainingTurns(turnCount);
    ChangeLv(buffLv);
}

void BuffStateItem::ChangeIcon(const std::string& sprName) {
    if (sprName == currentIcon) return;
    currentIcon = sprName;
    iconImage->SetSprite(Service<CCSpriteController>().getSpriteByName(sprName));
}

void BuffStateItem::SetRemainingTurns(int32_t count) {
    startFlash = count == 1;
    alpha = 1;
    if (!startFlash) ChangeAlpha(alpha);
}

void BuffStateItem::ChangeAlpha(float value) {
    const host::Color color = host::white.WithAlpha(value);
    iconImage->SetColor(color);
    txtTop->SetColor(color);
    txtBot->SetColor(color);
}

void BuffStateItem::ChangeLv(int32_t lv) {
    txtTop->GetNode().SetActive(activeLv && lv >= 1);
    txtBot->GetNode().SetActive(activeLv && lv < 0);
    (lv < 0 ? txtBot : txtTop)->SetText(std::to_string(std::abs(lv)));
}

void BuffStateItem::SetLevelVisible(bool value) {
    activeLv = value;
    txtTop->GetNode().SetActive(value);
    txtBot->GetNode().SetActive(value);
}

void BuffStateItem::OnFrame() {
    if (!startFlash) return;
    constexpr float minAlpha = 0.3f;
    alpha -= Service<host::Clock>().DeltaTime() * flashDirection;
    if (alpha < minAlpha || alpha > 1) flashDirection = -flashDirection;
    alpha = std::clamp(alpha, minAlpha, 1.0f);
    ChangeAlpha(alpha);
}

}  // namespace ruvo
