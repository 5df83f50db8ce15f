#include "battle/hud/BattleResultPopupCharHUD.h"

namespace ruvo {

void BattleResultPopupCharHUD::OnCreated() {
    HUD::OnCreated();
    // Until there is a creature.
    charInfo->GetNode().SetActive(false);
    levelUpAnimation->GetNode().SetActive(false);
}

void BattleResultPopupCharHUD::SetDisplay(std::shared_ptr<Ruvo> ruvo, OnEnd onEnd) {
    animEndCallback = std::move(onEnd);
    charInfo->GetNode().SetActive(true);
    charInfo->setRuvo(std::move(ruvo));
    Start(PlayExpAnimation());
}

host::Routine BattleResultPopupCharHUD::PlayExpAnimation() {
    PlayLevelUpAnimation();
    co_await host::Seconds(0.2);
    OnExpAnimationEnd(true);
}

void BattleResultPopupCharHUD::PlayLevelUpAnimation() {
    levelUpAnimation->GetNode().SetActive(true);
    levelUpAnimation->SetTrigger("Play");
}

void BattleResultPopupCharHUD::OnExpAnimationEnd(bool isAnimationEnd) {
    if (animEndCallback) animEndCallback(isAnimationEnd);
}

void BattleResultLevelUpEffect::OnCreated() {
    for (host::Particles* const particles : GetNode().GetAllBelow<host::Particles>()) {
        ps.emplace_back(particles);
    }
}

void BattleResultLevelUpEffect::PlayEffect() {
    for (const auto& particles : ps) particles->Play();
}

void BattleResultLevelUpEffect::StopEffect() {
    for (const auto& particles : ps) particles->StopEmitting();
}

}  // namespace ruvo
