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
    // First, since the battle may go on to the next countdown at once.
    Hide();
    if (const auto callback = OnEndAnimation) callback();
}

}  // namespace ruvo
