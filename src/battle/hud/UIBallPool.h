#pragma once

#include "battle/hud/BattleMeters.h"
#include "battle/hud/UIBattleBallClickEffect.h"
#include "battle/hud/UIBattleBallRecord.h"
#include "battle/hud/UIBattleBuffTip.h"
#include "battle/hud/UIBattleQTERequirement.h"
#include "battle/hud/UIComboGroup.h"
#include "ui/effects/AutoEffects.h"

namespace ruvo {

/// The announcement of a fever.
class UIBattleFeverActiveGroup final : public host::Component {
public:
    void PlayAnimation() { animator->SetTrigger("Play"); }

private:
    host::Part<host::Animator> animator{this, ""};
};

/// The panels around the ball board. They show the current command or QTE, the fever meter, the
/// timer and the combo.
class UIBallPool final : public host::Component {
public:
    enum class DisplayType { Fever = 0, QTE = 1 };

    void ChangeDisplay(DisplayType t);
    void ShowUI();
    void HideUI();

    void ActiveFever(bool active);
    void OnFeverUpdate(float v);
    void ShowQTECondition(int32_t qteID);
    void OnQTEUpdate(float v, float max) { uiFireQTE->ChangeValue(v, max); }
    void OnTimeUpdate(float v, float max) { uiTimeLine->ChangeValue(v, max); }
    /// Shows the name of a skill that has changed the board.
    void OnBuffAdded(int32_t id) { uiBuffTip->AddBuff(id); }
    void OnBallEffect(Vector2 screenPos, int32_t ballID) {
        uiBallClickEffect->ShowEffect(screenPos, ballID);
    }
    /// Sets the number of balls in a command.
    void OnMaxRecordChange(int32_t count);
    void OnComboChange(int32_t current) { uiComboGroup->ShowValue(current); }

    UIBattleBallRecord& UiRecord() const { return *uiRecord; }
    UIBattleFireFever& UiFireFever() const { return *uiFireFever; }
    UIBattleFireQTE& UiFireQTE() const { return *uiFireQTE; }
    UIBattleTimeLine& UiTimeLine() const { return *uiTimeLine; }
    UIComboGroup& UiComboGroup() const { return *uiComboGroup; }
    UIBattleQTERequirement& UiQTERequirement() const { return *uiQTERequirement; }

private:
    void ShowCommandGroup();
    void SetOverlayActive(bool active);
    void FlashOverlay(float seconds);
    /// Makes the overlay flash faster in the second half of a fever.
    void updateFeverEffectColor(float v);
    void ShowFeverFullGlow();

    bool isOverlayActive = false;
    /// True during the first half of a fever, before the overlay flashes faster.
    bool isEnmergency = false;

    host::Part<host::Image> feverOverlay{this, "FeverOverlay"};
    host::Part<host::Node> commandGroupBG{this, "CommandGroup/BG"};
    host::Part<host::Node> ballBg{this, "CommandGroup/BG/BallBg"};
    host::Part<host::Node> commandGroupFever{this, "CommandGroup/FeverGroup"};
    host::Part<host::Node> uiQTEAnimationBack{this, "CommandGroup/QTEAnimationBack"};
    host::Part<host::Node> uiQTEAnimationFront{this, "CommandGroup/QTEAnimationBack (1)"};
    host::Part<UIBattleQTERequirement> uiQTERequirement{this, "CommandGroup/QTERequirement"};
    host::Part<UIBattleBallRecord> uiRecord{this, "CommandGroup/Record"};
    host::Part<UIBattleFireFever> uiFireFever{this, "CommandGroup/FeverGroup/FireFever"};
    host::Part<AutoFlash> uiFeverActiveGlow{this,
                                            "CommandGroup/FeverGroup/FireFever/FeverActiveGlow"};
    host::Part<AutoFlash> uiFeverFullGlow{this, "CommandGroup/FeverGroup/FireFever/FeverFullGlow"};
    host::Part<UIBattleFireQTE> uiFireQTE{this, "CommandGroup/FeverGroup/FireQTE"};
    host::Part<host::Node> uiFeverLabel{this, "CommandGroup/FeverGroup/LabelGroup/FeverCount"};
    host::Part<host::Node> uiQTELabel{this, "CommandGroup/FeverGroup/LabelGroup/QTE"};
    host::Part<host::Text> txtQTECondition{this, "CommandGroup/FeverGroup/LabelGroup/QTE/Label"};
    host::Part<UIBattleTimeLine> uiTimeLine{this, "TimeLine"};
    host::Part<UIBattleBuffTip> uiBuffTip{this, "BuffTip"};
    host::Part<UIComboGroup> uiComboGroup{this, "ComboGroup"};
    host::Part<UIBattleFeverActiveGroup> uiFeverActiveGroup{this, "FeverActiveGroup"};
    host::Part<UIBattleBallClickEffect> uiBallClickEffect{this, "BallClickEffect"};
};

}  // namespace ruvo
