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
    const bool changes = node.IsActive() != active;
    node.SetActive(active);
    return changes;
}

}  // namespace

void UIBallPool::ChangeDisplay(DisplayType t) {
    const bool isFever = t == DisplayType::Fever;
    for (host::Node* const node :
         {&uiFireFever->GetNode(), &*uiFeverLabel, &*ballBg, &uiRecord->GetNode()}) {
        node->SetActive(isFever);
    }
    for (host::Node* const node : {&uiFireQTE->GetNode(), &*uiQTELabel, &*uiQTEAnimationBack,
                                   &*uiQTEAnimationFront, &uiQTERequirement->GetNode()}) {
        node->SetActive(!isFever);
    }
}

void UIBallPool::OnMaxRecordChange(int32_t count) {
    // Only shows the fifth slot if the command needs it. All slots then shrink to fit into the
    // space of four.
    constexpr int usual = 4;
    const bool isLong = count > usual;
    for (host::Node* const places : {&*ballBg, &uiRecord->GetNode()}) {
        places->Child(usual).SetActive(isLong);
        places->transform.SetScale(Vector3(isLong ? 0.8f : 1));
    }
    uiRecord->SetSlotActive(count);
}

void UIBallPool::ShowUI() {
    uiRecord->ClearCommand();
    uiComboGroup->HideTotal();
    uiBuffTip->ShowUI();
    const float total = MainGameMgr::Instance().gameTimer.TotalTime();
    uiTimeLine->ChangeValue(total, total);
    uiFeverActiveGroup->GetNode().SetActive(false);
    uiFeverActiveGlow->GetNode().SetActive(false);
    ShowFeverFullGlow();
    GetNode().SetActive(true);
    ShowCommandGroup();
}

void UIBallPool::ShowCommandGroup() {
    constexpr float seconds = 0.2f;
    for (host::Node* const node :
         {&*commandGroupBG, &*uiQTEAnimationBack, &*uiQTEAnimationFront, &*commandGroupFever}) {
        host::StopTweens(*node);
        node->transform.SetScale(Vector3(0));
        const bool isLate = node == &*commandGroupFever;
        host::Play(host::Pause(*node, isLate ? 0.1f : 0),
                   host::ScaleTo(*node, Vector3(1), seconds));
    }
}

void UIBallPool::HideUI() {
    uiBuffTip->HideUI();
    uiComboGroup->KillAll();
    GetNode().SetActive(false);
}

void UIBallPool::ActiveFever(bool active) {
    if (active != isOverlayActive) SetOverlayActive(active);
    if (SetNodeActive(uiFeverActiveGroup->GetNode(), active) && active) {
        uiFeverActiveGroup->PlayAnimation();
    }
    if (SetNodeActive(uiFeverActiveGlow->GetNode(), active) && active) uiFeverActiveGlow->Reset();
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

void UIBallPool::OnFeverUpdate(float v) {
    constexpr float max = BattleFeverMgr::MaxFeverValue;
    uiFireFever->ChangeValue(v, max);
    updateFeverEffectColor(v / max);
    ShowFeverFullGlow();
}

void UIBallPool::updateFeverEffectColor(float v) {
    if (v > 0.5f || !isEnmergency) return;
    isEnmergency = false;
    FlashOverlay(0.2f);
}

void UIBallPool::ShowFeverFullGlow() {
    const bool isReady = MainGameMgr::Instance().GetBattle().feverMgr.IsReady();
    uiFeverFullGlow->GetNode().SetActive(isReady);
}

void UIBallPool::ShowQTECondition(int32_t qteID) {
    const auto* const row = Service<StaticDataContainer>().GetBattleQTEData().Find(qteID);
    txtQTECondition->SetText(row ? LanguageMgr::getText("qte/type/" + std::to_string(row->type))
                                 : "");
    uiQTERequirement->InitQTE(qteID);
}

}  // namespace ruvo
