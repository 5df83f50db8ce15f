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

/// The panel that announces a QTE (quick-time event) and its result, with a portrait for each side.
class UIBattleQTEGroup final : public host::Component {
public:
    void OnCreated() override;
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Sets a one-shot callback for the end of the next animation.
    void SetCallback(std::function<void()> callback) { onAnimationEnd = std::move(callback); }
    /// Sets the QTE to display. `pidL` and `pidR` are the species IDs of the player's and the
    /// enemy's leading creatures.
    void SetData(const BattleQTEData& qteData, int32_t pidL, int32_t pidR);
    /// Sets whether the panel blocks touches on the objects behind it.
    void BlockRaycast(bool active) { bg->SetRaycastTarget(active); }
    /// Shows the result of the QTE and the skill triggered by the winner.
    void SetResult(QTEResult result, int32_t qteResultID, int32_t skillID);
    /// Fades out the panel while its portraits slide off the screen, then deactivates it.
    void Hide();

    /// Handles an event from the panel's animation clips.
    void OnAnimationEvent(std::string_view event);

private:
    void SetCondition(int32_t qteType);
    void OnShowAnimationEnd();
    void SlidePortraitsToResult(bool hasWon);

    std::function<void()> onAnimationEnd;
    host::TweenHandle fadeOutTween;

    host::Part<host::CanvasGroup> group{this, ""};
    host::Part<host::Animator> animator{this, ""};
    host::Part<host::Image> bg{this, "BlackBg"};
    host::Part<UIBattleQTEGroup_VsIcon> playerPortrait{this, "VsIconL"};
    host::Part<UIBattleQTEGroup_VsIcon> enemyPortrait{this, "VsIconR"};
    host::Part<host::RectTransform> versusLabel{this, "VS"};
    host::Part<host::Node> condition{this, "QTECondition"};
    host::Part<host::Text> conditionText{this, "QTECondition/UIText"};

    host::Part<host::Animator> resultAnimator{this, "ResultGroupAnimator"};
    host::Part<host::CanvasGroup> resultGroup{this, "ResultGroupAnimator/ResultGroup"};
    host::Part<host::Node> winLabel{this, "ResultGroupAnimator/ResultGroup/Win"};
    host::Part<host::Node> loseLabel{this, "ResultGroupAnimator/ResultGroup/Lose"};
    host::Part<host::Node> drawLabel{this, "ResultGroupAnimator/ResultGroup/Draw"};
    host::Part<host::Node> skillTextGroup{this, "ResultGroupAnimator/ResultGroup/SkillText"};
    host::Part<host::Text> resultTitleText{this,
                                           "ResultGroupAnimator/ResultGroup/SkillText/txtTitle"};
    host::Part<host::Text> resultDescriptionText{
        this, "ResultGroupAnimator/ResultGroup/SkillText/txtDes"};
};

/// Forwards the result animation's events to `UIBattleQTEGroup`.
class UIBattleQTEGroupResult final : public host::Component {
public:
    void OnMessage(std::string_view name, const std::any& argument) override;
};

}  // namespace ruvo
