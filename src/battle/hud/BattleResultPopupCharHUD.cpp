#include "battle/hud/BattleResultPopupCharHUD.h"

#include "base/Text.h"
#include "definitions/LanguageMgr.h"

namespace ruvo {

void BattleResultPopupCharHUD::OnCreated() {
    HUD::OnCreated();
    Clear();
}

void BattleResultPopupCharHUD::Clear() {
    charInfo->GetNode().SetActive(false);
    levelUpAnimation->GetNode().SetActive(false);
    txtLevel->GetNode().Parent()->SetActive(false);
}

void BattleResultPopupCharHUD::SetDisplay(const std::shared_ptr<Ruvo>& ruvo, int32_t gainedExp,
                                          EndCallback onEnd) {
    animEndCallback = std::move(onEnd);
    RuvoValues previousValues = ruvo->Values();
    previousValues.exp -= gainedExp;
    const Ruvo previousRuvo(ruvo->UID(), std::move(previousValues));
    charInfo->GetNode().SetActive(true);
    charInfo->setRuvo(ruvo);
    charInfo->ShowGrowth(previousRuvo);
    txtLevel->GetNode().Parent()->SetActive(true);
    txtLevel->SetText(Format("{0} {1} > {0} {2}", LanguageMgr::getText("common/level"),
                             previousRuvo.Level(), ruvo->Level()));
    Start(PlayExpAnimation());
}

host::Coroutine BattleResultPopupCharHUD::PlayExpAnimation() {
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
    for (host::Particles* const particles : GetNode().GetAllInChildren<host::Particles>()) {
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
