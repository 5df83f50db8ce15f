#include "battle/hud/UIBallPool.h"

#include "base/Services.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "definitions/LanguageMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "host/ui/Tweens.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

namespace {

/// Activates or deactivates the node. Returns true if its state has changed.
bool SetNodeActive(host::Node& node, bool active) {
    const bool hasChanged = node.IsActive() != active;
    node.SetActive(active);
    return hasChanged;
}

}  // namespace

void UIBallPool::ChangeDisplay(DisplayType type) {
    const bool isFever = type == DisplayType::Fever;
    for (host::Node* const node :
         {&feverMeter->GetNode(), &*feverLabel, &*slotBackground, &commandRecord->GetNode()}) {
        node->SetActive(isFever);
    }
    for (host::Node* const node : {&qteMeter->GetNode(), &*qteLabel, &*qteBackgroundEffect,
                                   &*qteForegroundEffect, &qteRequirement->GetNode()}) {
        node->SetActive(!isFever);
    }
}

void UIBallPool::OnMaxRecordChange(int32_t count) {
    // Only shows the fifth slot if the command needs it. All slots then shrink to fit into the
    // space of four.
    constexpr int defaultSlotCount = 4;
    const bool hasExtraSlot = count > defaultSlotCount;
    for (host::Node* const slotGroup : {&*slotBackground, &commandRecord->GetNode()}) {
        slotGroup->Child(defaultSlotCount).SetActive(hasExtraSlot);
        slotGroup->transform.SetScale(Vector3(hasExtraSlot ? 0.8f : 1));
    }
    commandRecord->SetSlotActive(count);
}

void UIBallPool::ShowUI() {
    commandRecord->ClearCommand();
    comboCounter->HideTotal();
    skillNotifications->ShowUI();
    const float total = MainGameMgr::Instance().gameTimer.TotalTime();
    inputTimer->SetValue(total, total);
    feverAnnouncement->GetNode().SetActive(false);
    feverActiveGlow->GetNode().SetActive(false);
    UpdateFeverFullGlow();
    GetNode().SetActive(true);
    ShowCommandGroup();
}

void UIBallPool::ShowCommandGroup() {
    constexpr float seconds = 0.2f;
    for (host::Node* const node :
         {&*commandBackground, &*qteBackgroundEffect, &*qteForegroundEffect, &*meterGroup}) {
        host::StopTweens(*node);
        node->transform.SetScale(Vector3(0));
        const bool isDelayed = node == &*meterGroup;
        host::Play(host::Pause(*node, isDelayed ? 0.1f : 0),
                   host::ScaleTo(*node, Vector3(1), seconds));
    }
}

void UIBallPool::HideUI() {
    skillNotifications->HideUI();
    comboCounter->KillAll();
    GetNode().SetActive(false);
}

void UIBallPool::ActiveFever(bool active) {
    if (active != isOverlayActive) SetOverlayActive(active);
    if (SetNodeActive(feverAnnouncement->GetNode(), active) && active) {
        feverAnnouncement->PlayAnimation();
    }
    if (SetNodeActive(feverActiveGlow->GetNode(), active) && active) feverActiveGlow->Reset();
}

void UIBallPool::SetOverlayActive(bool active) {
    isOverlayActive = active;
    isEnmergency = active;
    host::Node& node = feverOverlay->GetNode();
    if (active) {
        node.SetActive(true);
        FlashOverlay(0.6f);
        SoundManager::Instance().PlaySoundEffect(Def::SoundID::Fever_Start);
    } else {
        host::StopTweens(node);
        host::Play(
            host::ColorTo(*feverOverlay, feverOverlay->GetColor().WithAlpha(0), 0.3f).Then([&node] {
                node.SetActive(false);
            }));
    }
}

void UIBallPool::FlashOverlay(float seconds) {
    constexpr host::Color red{1, 0.3f, 0.2f, 1}, yellow{1, 0.85f, 0.3f, 1};
    host::StopTweens(feverOverlay->GetNode());
    host::PlayForever({host::ColorTo(*feverOverlay, red, seconds),
                       host::ColorTo(*feverOverlay, yellow, seconds)});
}

void UIBallPool::OnFeverUpdate(float value) {
    constexpr float max = BattleFeverMgr::MaxFeverValue;
    feverMeter->SetValue(value, max);
    updateFeverEffectColor(value / max);
    UpdateFeverFullGlow();
}

void UIBallPool::updateFeverEffectColor(float fraction) {
    if (fraction > 0.5f || !isEnmergency) return;
    isEnmergency = false;
    FlashOverlay(0.2f);
}

void UIBallPool::UpdateFeverFullGlow() {
    const bool isReady = MainGameMgr::Instance().GetBattle().feverMgr.IsFeverReady();
    feverFullGlow->GetNode().SetActive(isReady);
}

void UIBallPool::ShowQTECondition(int32_t qteID) {
    const auto* const qteData = Service<StaticDataContainer>().GetBattleQTEData().Find(qteID);
    qteConditionText->SetText(
        qteData ? LanguageMgr::getText("qte/type/" + std::to_string(qteData->type)) : "");
    qteRequirement->InitQTE(qteID);
}

}  // namespace ruvo
