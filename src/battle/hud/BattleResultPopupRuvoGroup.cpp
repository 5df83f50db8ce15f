#include "battle/hud/BattleResultPopupRuvoGroup.h"

#include "base/Numbers.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Creatures.h"
#include "host/time/Tween.h"
#include "player/model/ProfileManager.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

void BattleResultPopupRuvoEXP::OnCreated() {
    const host::Node* const card = Def::CreateGameCell("Prefab/Cell/TeamCharPreview", *locator);
    if (card) charPreview = card->Get<TeamCharPreview>();
    expBar->OnBarUpdate = [this](float fill) { OnExpBarUpdate(fill); };
}

void BattleResultPopupRuvoEXP::SetData(std::shared_ptr<Ruvo> newRuvo, int32_t gainedExp) {
    ruvo = std::move(newRuvo);
    txtExpAdd->SetText(Format("+{0}", gainedExp));
    const int32_t previousExp = ruvo->Exp() - gainedExp;
    currentLevel = ruvo->RuvoData().GetLevel(previousExp);
    if (charPreview) {
        charPreview->setRuvo(*ruvo);
        charPreview->SetClearOnDisable(false);
        charPreview->ChangeLv(currentLevel);
    }
    ShowExp(previousExp);
    expBar->SetData(previousExp, ruvo->Exp(), ruvo->RuvoData().expType, {},
                    [this](bool isEnd) { OnRuvoLevelUp(isEnd); });
}

void BattleResultPopupRuvoEXP::StartAnimation(std::function<void()> onComplete) {
    animComplete = std::move(onComplete);
    expBar->PlayAnimation();
}

void BattleResultPopupRuvoEXP::OnExpBarUpdate(float fill) {
    const Level level = Current();
    if (level.length > 0) ShowExp(level.start + Ceil(static_cast<float>(level.length) * fill));
}

void BattleResultPopupRuvoEXP::OnRuvoLevelUp(bool isEndAnimation) {
    const int32_t level = ruvo->RuvoData().GetLevel(ruvo->Exp());
    const bool hasLevelledUp = currentLevel < level;
    if (hasLevelledUp) SoundManager::Instance().PlaySoundEffect(Def::SoundID::UI_PlayerLvUp);
    currentLevel = isEndAnimation ? level : currentLevel + 1;
    if (charPreview) {
        charPreview->ChangeLv(currentLevel);
        if (hasLevelledUp) {
            host::Node& card = charPreview->GetNode();
            host::Play(host::ScaleTo(card, Vector3(1.14f), 0.1f),
                       host::ScaleTo(card, Vector3(1), 0.3f).Ease(host::Ease::OutBack));
        }
    }
    if (!isEndAnimation) return;
    ShowExp(ruvo->Exp());
    if (animComplete) animComplete();
}

BattleResultPopupRuvoEXP::Level BattleResultPopupRuvoEXP::Current() const {
    const RuvoData& species = ruvo->RuvoData();
    const int32_t start = species.GetRequiredExp(currentLevel);
    return {start, species.GetRequiredExp(currentLevel + 1) - start};
}

void BattleResultPopupRuvoEXP::ShowExp(int32_t total) {
    const auto [start, length] = Current();
    txtExpPercent->SetText(length == 0 ? Format("EXP {0}", LanguageMgr::getText("common/max"))
                                       : Format("Exp {0}/{1}", total - start, length));
}

void BattleResultPopupRuvoGroup::OnCreated() {
    for (int i = 0; i < GetNode().ChildCount(); ++i) {
        const host::Node* const row = GetNode().Find(Format("Ruvo ({0})", i));
        if (auto* const expRow = row ? row->Get<BattleResultPopupRuvoEXP>() : nullptr) {
            ruvos.emplace_back(expRow);
        }
    }
}

void BattleResultPopupRuvoGroup::SetData(const std::vector<RuvoExp>& list) {
    const auto& ownedRuvos = Me().Ruvos();
    visibleRowCount = 0;
    for (const RuvoExp& gain : list) {
        auto ruvo = ownedRuvos.getRuvo(gain.ruvoid);
        if (ruvo && visibleRowCount < ruvos.size())
            ruvos[visibleRowCount++]->SetData(std::move(ruvo), gain.exp);
    }
    for (std::size_t i = 0; i < ruvos.size(); ++i)
        ruvos[i]->GetNode().SetActive(i < visibleRowCount);
}

void BattleResultPopupRuvoGroup::StartExpAnimation(std::function<void()> onComplete) {
    OnComplete = std::move(onComplete);
    // Counts one more than the number of rows, because rows without an animation complete
    // synchronously.
    pendingAnimationCount = visibleRowCount + 1;
    for (std::size_t i = 0; i < visibleRowCount; ++i)
        ruvos[i]->StartAnimation([this] { CheckComplete(); });
    CheckComplete();
}

void BattleResultPopupRuvoGroup::SkipExpAnimation() {
    for (std::size_t i = 0; i < visibleRowCount; ++i) ruvos[i]->SkipAnimation();
}

void BattleResultPopupRuvoGroup::CheckComplete() {
    if (--pendingAnimationCount == 0 && OnComplete) OnComplete();
}

}  // namespace ruvo
