#pragma once

#include <functional>

#include "battle/hud/UIBattleQTEGroup_VsIcon.h"
#include "battle/rules/flow/BattleUI.h"
#include "definitions/rows/Battles.h"
#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "host/ui/Text.h"

namespace ruvo {

/// The panel that announces a QTE and its result, with a portrait for each side.
class UIBattleQTEGroup final : public host::Component {
public:
    void OnCreated() override;
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Sets a callback for the end of the next animation. It is called only once.
    void SetCallback(std::function<void()> animEnd) { onAnimationEnd = std::move(animEnd); }
    /// Announces a QTE. `pidL` and `pidR` are the species IDs of the player's and the enemy's
    /// leading creatures.
    void SetData(const BattleQTEData& qteData, int32_t pidL, int32_t pidR);
    /// Sets whether the panel blocks touches to everything behind it.
    void BlockRaycast(bool active) { bg->SetRaycastTarget(active); }
    /// Shows the winner and the winner's skill.
    void SetResult(QTEResult result, int32_t qteResultID, int32_t skillID);
    /// Slides the panel out at the top, then deactivates it.
    void Hide();

    /// Called by the animation clips.
    void OnAnimationEvent(std::string_view s);

private:
    void SetCondition(int32_t qteType);
    void OnShowAnimationEnd();
    void SlideIconsToResult(bool win);

    std::function<void()> onAnimationEnd;
    host::TweenHandle fadeOutTween;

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

/// A component that forwards the result animation's events to the panel.
class UIBattleQTEGroupResult final : public host::Component {
public:
    void OnMessage(std::string_view name, const std::any& argument) override;
};

}  // namespace ruvo
