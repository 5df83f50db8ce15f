#pragma once

#include <functional>

#include "battle/hud/UIBattleQTEGroup_VsIcon.h"
#include "battle/rules/flow/BattleInterface.h"
#include "definitions/rows/Battles.h"
#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "host/ui/Text.h"

namespace ruvo {

/// The duel of a QTE: the two sides face each other, and one of them gives way.
class UIBattleQTEGroup final : public host::Component {
public:
    void OnCreated() override;
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Called once, when the next animation ends.
    void SetCallback(std::function<void()> animEnd) { onAnimationEnd = std::move(animEnd); }
    /// Lets the leading creatures of both sides enter, the player's on the left.
    void SetData(const BattleQTEData& qteData, int32_t pidL, int32_t pidR);
    /// Whether it keeps touches from what lies behind.
    void BlockRaycast(bool active) { bg->SetRaycastTarget(active); }
    /// Tells who has won and what the winner gets.
    void SetResult(QTEResult result, int32_t qteResultID, int32_t skillID);
    /// Slides off the top and switches itself off.
    void Hide();

    /// What the clips tell.
    void OnAnimationEvent(std::string_view s);

private:
    void SetCondition(int32_t qteType);
    void OnShowAnimationEnd();
    void MoveVSResultObj(bool win);

    std::function<void()> onAnimationEnd;
    host::TweenHandle leaving;

    host::Part<host::CanvasGroup> group{this, ""};
    host::Part<host::Animator> animator{this, ""};
    host::Part<host::Image> bg{this, "BlackBg"};
    host::Part<UIBattleQTEGroup_VsIcon> vsIconL{this, "VsIconL"};
    host::Part<UIBattleQTEGroup_VsIcon> vsIconR{this, "VsIconR"};
    host::Part<host::RectTransform> rectVS{this, "VS"};
    host::Part<host::Node> condition{this, "QTECondition"};
    host::Part<host::Text> txtCondition{this, "QTECondition/UIText"};

    host::Part<host::Animator> resultAnimator{this, "ResultGroupAnimator"};
    host::Part<host::CanvasGroup> rectResult{this, "ResultGroupAnimator/ResultGroup"};
    host::Part<host::Node> rectWin{this, "ResultGroupAnimator/ResultGroup/Win"};
    host::Part<host::Node> rectLose{this, "ResultGroupAnimator/ResultGroup/Lose"};
    host::Part<host::Node> rectDraw{this, "ResultGroupAnimator/ResultGroup/Draw"};
    host::Part<host::Node> rectSkillTextGroup{this, "ResultGroupAnimator/ResultGroup/SkillText"};
    host::Part<host::Text> txtResultTitle{this,
                                          "ResultGroupAnimator/ResultGroup/SkillText/txtTitle"};
    host::Part<host::Text> txtResultDes{this, "ResultGroupAnimator/ResultGroup/SkillText/txtDes"};
};

/// Hands the events of the result's clips to the panel.
class UIBattleQTEGroupResult final : public host::Component {
public:
    void OnMessage(std::string_view name, const std::any& argument) override;
};

}  // namespace ruvo
