#include "battle/hud/UIBattleQTEGroup.h"

#include <utility>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Skills.h"
#include "host/ui/Tweens.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

namespace {

/// The horizontal positions of both portraits and of the "VS" between them. The winner gets more
/// space.
struct IconPositions {
    float left, versus, right;
};
constexpr IconPositions winPositions{-157, 146, 449}, lossPositions{-449, -146, 157};
constexpr float slideSeconds = 0.5f;

/// Returns the text key for the skill's target, as seen by the player, such as
/// "qte/qteresult/selfteam".
std::string GetTargetTextKey(int32_t resultType, bool isWon, const RuvoSkillData& skill) {
    const std::string key = "qte/qteresult/";
    if (resultType < 0 || resultType > 3) return key;
    const bool helpsWinner = resultType == 1 || resultType == 3;
    const bool targetsTeam = skill.SkillType().targetCount == Def::SkillTargetCount::AOE;
    return key + (helpsWinner == isWon ? "self" : "enemy") + (targetsTeam ? "team" : "");
}

/// Returns the argument of an animation event, or null for other messages.
const std::string* GetAnimationEvent(std::string_view message, const std::any& argument) {
    return message == "OnAnimationEvent" ? std::any_cast<std::string>(&argument) : nullptr;
}

}  // namespace

void UIBattleQTEGroup::OnCreated() {
    resultGroup->GetNode().SetActive(false);
}

void UIBattleQTEGroup::SetData(const BattleQTEData& qteData, int32_t pidL, int32_t pidR) {
    fadeOutTween.Stop();
    group->SetAlpha(1);
    resultGroup->GetNode().SetActive(false);
    animator->SetEnabled(true);
    SetCondition(qteData.type);
    playerPortrait->SetIcon(pidL);
    enemyPortrait->SetIcon(pidR);
    animator->SetTrigger("Play");
}

void UIBattleQTEGroup::SetCondition(int32_t qteType) {
    condition->SetActive(true);
    conditionText->SetText(LanguageMgr::getText(Format("qte/type/{0}", qteType)));
}

void UIBattleQTEGroup::OnMessage(std::string_view name, const std::any& argument) {
    if (const std::string* const event = GetAnimationEvent(name, argument))
        OnAnimationEvent(*event);
}

void UIBattleQTEGroupResult::OnMessage(std::string_view name, const std::any& argument) {
    if (const std::string* const event = GetAnimationEvent(name, argument)) {
        GetNode().GetInParents<UIBattleQTEGroup>()->OnAnimationEvent(*event);
    }
}

void UIBattleQTEGroup::OnAnimationEvent(std::string_view event) {
    if (event == "VsIconShake_On") {
        playerPortrait->ActiveShake(true);
        enemyPortrait->ActiveShake(true);
    } else if (event == "AnimationEnd") {
        OnShowAnimationEnd();
    } else if (event == "ResultAnimationEnd") {
        playerPortrait->ActiveShake(false);
        enemyPortrait->ActiveShake(false);
        // Clears the view for the winner's skill, which is played next.
        Hide();
        OnShowAnimationEnd();
    }
}

void UIBattleQTEGroup::OnShowAnimationEnd() {
    animator->SetEnabled(false);
    if (const auto callback = std::exchange(onAnimationEnd, nullptr)) callback();
}

void UIBattleQTEGroup::SetResult(QTEResult result, int32_t qteResultID, int32_t skillID) {
    condition->SetActive(false);
    winLabel->SetActive(result == QTEResult::Win);
    loseLabel->SetActive(result == QTEResult::Lose);
    drawLabel->SetActive(result == QTEResult::Draw);
    resultGroup->GetNode().SetActive(true);
    resultGroup->SetAlpha(1);
    resultTitleText->SetText("");
    resultDescriptionText->SetText("");
    skillTextGroup->SetActive(false);
    if (result == QTEResult::Draw) return resultAnimator->SetTrigger("PlayerQTEDraw");

    const bool isWon = result == QTEResult::Win;
    const auto& data = Service<StaticDataContainer>();
    const BattleQTEResultData* const resultData = data.GetBattleQTEResultData().Find(qteResultID);
    const RuvoSkillData* const skill = data.SkillData().Find(skillID);
    skillTextGroup->SetActive(skill != nullptr);
    if (resultData) {
        resultTitleText->SetText(
            LanguageMgr::getText(Format("qte/qteresult/type/{0}", resultData->type)));
    }
    if (resultData && skill) {
        resultDescriptionText->SetText(
            LanguageMgr::getText(GetTargetTextKey(resultData->type, isWon, *skill)) +
            LanguageMgr::getText(Format("qte/qteresult/skill/{0}", skillID)));
    }
    resultAnimator->SetTrigger(isWon ? "PlayerQTEWin" : "PlayQTELose");
    SlidePortraitsToResult(isWon);
    SoundManager::Instance().PlaySoundEffect(isWon ? Def::SoundID::QTE_Win
                                                   : Def::SoundID::QTE_Lose);
}

void UIBattleQTEGroup::SlidePortraitsToResult(bool hasWon) {
    const IconPositions& positions = hasWon ? winPositions : lossPositions;
    host::Play(host::MoveX(playerPortrait->rectTransform(), positions.left, slideSeconds));
    host::Play(host::MoveX(*versusLabel, positions.versus, slideSeconds));
    host::Play(host::MoveX(enemyPortrait->rectTransform(), positions.right, slideSeconds));
}

void UIBattleQTEGroup::Hide() {
    constexpr float offscreenY = 860;
    if (!GetNode().IsActive()) return;
    fadeOutTween.Stop();
    resultGroup->GetNode().SetActive(false);
    for (host::RectTransform* const rect :
         {&playerPortrait->rectTransform(), versusLabel.Get(), &enemyPortrait->rectTransform()}) {
        host::Play(host::MoveY(*rect, offscreenY, slideSeconds));
    }
    fadeOutTween = host::Play(
        host::FadeTo(*group, 0, slideSeconds).Then([this] { GetNode().SetActive(false); }));
}

}  // namespace ruvo
