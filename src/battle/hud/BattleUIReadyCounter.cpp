#include "battle/hud/BattleUIReadyCounter.h"

namespace ruvo {

void BattleUIReadyCounter::OnMessage(std::string_view message, const std::any&) {
    if (message == "OnAnimationEnd") OnAnimationEnd();
}

void BattleUIReadyCounter::Show() {
    GetNode().SetActive(true);
    animator->SetTrigger("Play");
}

void BattleUIReadyCounter::ActiveBG(bool active) {
    bg->SetColor(bg->GetColor().WithAlpha(active ? 0.42f : 0));
}

void BattleUIReadyCounter::OnAnimationEnd() {
    // Must come before the callback, which may start the next countdown immediately.
    Hide();
    if (const auto callback = OnEndAnimation) callback();
}

}  // namespace ruvo
