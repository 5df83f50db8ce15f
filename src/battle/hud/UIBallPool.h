#pragma once

#include "battle/hud/BattleMeters.h"
#include "battle/hud/UIBattleBallClickEffect.h"
#include "battle/hud/UIBattleBallRecord.h"
#include "battle/hud/UIBattleBuffTip.h"
#include "battle/hud/UIBattleQTERequirement.h"
#include "battle/hud/UIComboGroup.h"
#include "ui/effects/AutoEffects.h"

namespace ruvo {

/// Announces the fever.
class UIBattleFeverActiveGroup final : public host::Component {
public:
    void PlayAnimation() { animator->SetTrigger("Play"); }

private:
    host::Part<host::Animator> animator{this, ""};
};

/// What stands around the ball board: the command with the fever meter or, during a QTE, what that
/// asks for; the time that is left; the combo; and what taps and skills do to the board.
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
    /// A skill has changed the board.
    void OnBuffAdded(int32_t id) { uiBuffTip->AddBuff(id); }
    void OnBallEffect(Vector2 screenPos, int32_t ballID) {
        uiBallClickEffect->ShowEffect(screenPos, ballID);
    }
    /// How many balls a command has now.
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
    void ActiveOverlay(bool active);
    void FlashOverlay(float seconds);
    /// In the second half of a fever the overlay flashes faster.
    void updateFeverEffectColor(float v);
    void ShowFeverFullGlow();

    bool isOverlayActive = false;
    /// The faster flashing is still to come.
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
