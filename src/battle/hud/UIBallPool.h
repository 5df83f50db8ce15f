#pragma once

#include "battle/hud/BattleMeters.h"
#include "battle/hud/UIBattleBallClickEffect.h"
#include "battle/hud/UIBattleBallRecord.h"
#include "battle/hud/UIBattleBuffTip.h"
#include "battle/hud/UIBattleQTERequirement.h"
#include "battle/hud/UIComboGroup.h"
#include "ui/effects/AutoEffects.h"

namespace ruvo {

/// The animation that announces a fever.
class UIBattleFeverActiveGroup final : public host::Component {
public:
    void PlayAnimation() { animator->SetTrigger("Play"); }

private:
    host::Part<host::Animator> animator{this, ""};
};

/// The HUD around the ball board, including the fever meter, timer and combo counter.
class UIBallPool final : public host::Component {
public:
    enum class DisplayType { Fever = 0, QTE = 1 };

    void ChangeDisplay(DisplayType type);
    void ShowUI();
    void HideUI();

    void ActiveFever(bool active);
    void OnFeverUpdate(float value);
    void ShowQTECondition(int32_t qteID);
    void OnQTEUpdate(float value, float max) { qteMeter->SetValue(value, max); }
    void OnTimeUpdate(float value, float max) { inputTimer->SetValue(value, max); }
    /// Shows a notification with the name of the skill that changed the board.
    void OnBuffAdded(int32_t id) { skillNotifications->AddBuff(id); }
    void OnBallEffect(Vector2 screenPos, int32_t ballID) {
        ballClickEffects->ShowEffect(screenPos, ballID);
    }
    /// Sets the maximum number of balls per command.
    void OnMaxRecordChange(int32_t count);
    void OnComboChange(int32_t current) { comboCounter->ShowValue(current); }

    UIBattleBallRecord& UiRecord() const { return *commandRecord; }
    UIBattleFireFever& UiFireFever() const { return *feverMeter; }
    UIBattleFireQTE& UiFireQTE() const { return *qteMeter; }
    UIBattleTimeLine& UiTimeLine() const { return *inputTimer; }
    UIComboGroup& UiComboGroup() const { return *comboCounter; }
    UIBattleQTERequirement& UiQTERequirement() const { return *qteRequirement; }

private:
    void ShowCommandGroup();
    void SetOverlayActive(bool active);
    void FlashOverlay(float seconds);
    /// Updates the flashing fever overlay. `fraction` is the remaining fraction of the fever's
    /// duration.
    void updateFeverEffectColor(float fraction);
    void UpdateFeverFullGlow();

    bool isOverlayActive = false;
    /// True during the first half of a fever (despite the name), while the overlay flashes slowly.
    bool isEnmergency = false;

    host::Part<host::Image> feverOverlay{this, "FeverOverlay"};
    host::Part<host::Node> commandBackground{this, "CommandGroup/BG"};
    host::Part<host::Node> slotBackground{this, "CommandGroup/BG/BallBg"};
    host::Part<host::Node> meterGroup{this, "CommandGroup/FeverGroup"};
    host::Part<host::Node> qteBackgroundEffect{this, "CommandGroup/QTEAnimationBack"};
    host::Part<host::Node> qteForegroundEffect{this, "CommandGroup/QTEAnimationBack (1)"};
    host::Part<UIBattleQTERequirement> qteRequirement{this, "CommandGroup/QTERequirement"};
    host::Part<UIBattleBallRecord> commandRecord{this, "CommandGroup/Record"};
    host::Part<UIBattleFireFever> feverMeter{this, "CommandGroup/FeverGroup/FireFever"};
    host::Part<AutoFlash> feverActiveGlow{this,
                                          "CommandGroup/FeverGroup/FireFever/FeverActiveGlow"};
    host::Part<AutoFlash> feverFullGlow{this, "CommandGroup/FeverGroup/FireFever/FeverFullGlow"};
    host::Part<UIBattleFireQTE> qteMeter{this, "CommandGroup/FeverGroup/FireQTE"};
    host::Part<host::Node> feverLabel{this, "CommandGroup/FeverGroup/LabelGroup/FeverCount"};
    host::Part<host::Node> qteLabel{this, "CommandGroup/FeverGroup/LabelGroup/QTE"};
    host::Part<host::Text> qteConditionText{this, "CommandGroup/FeverGroup/LabelGroup/QTE/Label"};
    host::Part<UIBattleTimeLine> inputTimer{this, "TimeLine"};
    host::Part<UIBattleBuffTip> skillNotifications{this, "BuffTip"};
    host::Part<UIComboGroup> comboCounter{this, "ComboGroup"};
    host::Part<UIBattleFeverActiveGroup> feverAnnouncement{this, "FeverActiveGroup"};
    host::Part<UIBattleBallClickEffect> ballClickEffects{this, "BallClickEffect"};
};

}  // namespace ruvo
