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
    const bool isTeam = skill.SkillType().targetCount == Def::SkillTargetCount::AOE;
    return key + (helpsWinner == isWon ? "self" : "enemy") + (isTeam ? "team" : "");
}

/// Returns the argument of an animation event, or null for other messages.
const std::string* GetAnimationEvent(std::string_view message, const std::any& argument) {
    return message == "OnAnimationEvent" ? std::any_cast<std::string>(&argument) : nullptr;
}

}  // namespace

void UIBattleQTEGroup::OnCreated() {
    rectResult->GetNode().SetActive(false);
}

void UIBattleQTEGroup::SetData(const BattleQTEData& qteData, int32_t pidL, int32_t pidR) {
    fadeOutTween.Stop();
    group->SetAlpha(1);
    rectResult->GetNode().SetActive(false);
    animator->SetEnabled(true);
    SetCondition(qteData.type);
    vsIconL->SetIcon(pidL);
    vsIconR->SetIcon(pidR);
    animator->SetTrigger("Play");
}

void UIBattleQTEGroup::SetCondition(int32_t qteType) {
    condition->SetActive(true);
    txtCondition->SetText(LanguageMgr::getText(Format("qte/type/{0}", qteType)));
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

void UIBattleQTEGroup::OnAnimationEvent(std::string_view s) {
    if (s == "VsIconShake_On") {
        vsIconL->ActiveShake(true);
        vsIconR->ActiveShake(true);
    } else if (s == "AnimationEnd") {
        OnShowAnimationEnd();
    } else if (s == "ResultAnimationEnd") {
        vsIconL->ActiveShake(false);
        vsIconR->ActiveShake(false);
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
    rectWin->SetActive(result == QTEResult::Win);
    rectLose->SetActive(result == QTEResult::Lose);
    rectDraw->SetActive(result == QTEResult::Draw);
    rectResult->GetNode().SetActive(true);
    rectResult->SetAlpha(1);
    txtResultTitle->SetText("");
    txtResultDes->SetText("");
    rectSkillTextGroup->SetActive(false);
    if (result == QTEResult::Draw) return resultAnimator->SetTrigger("PlayerQTEDraw");

    const bool isWon = result == QTEResult::Win;
    const auto& data = Service<StaticDataContainer>();
    const BattleQTEResultData* const row = data.GetBattleQTEResultData().Find(qteResultID);
    const RuvoSkillData* const skill = data.SkillData().Find(skillID);
    rectSkillTextGroup->SetActive(skill != nullptr);
    if (row) {
        txtResultTitle->SetText(LanguageMgr::getText(Format("qte/qteresult/type/{0}", row->type)));
    }
    if (row && skill) {
        txtResultDes->SetText(LanguageMgr::getText(GetTargetTextKey(row->type, isWon, *skill)) +
                              LanguageMgr::getText(Format("qte/qteresult/skill/{0}", skillID)));
    }
    resultAnimator->SetTrigger(isWon ? "PlayerQTEWin" : "PlayQTELose");
    SlideIconsToResult(isWon);
    SoundManager::Instance().PlaySoundEffect(isWon ? Def::SoundID::QTE_Win
                                                   : Def::SoundID::QTE_Lose);
}

void UIBattleQTEGroup::SlideIconsToResult(bool win) {
    const IconPositions& places = win ? winPositions : lossPositions;
    host::Play(host::MoveX(vsIconL->rectTransform(), places.left, slideSeconds));
    host::Play(host::MoveX(*rectVS, places.versus, slideSeconds));
    host::Play(host::MoveX(vsIconR->rectTransform(), places.right, slideSeconds));
}

void UIBattleQTEGroup::Hide() {
    constexpr float aboveTheScreen = 860;
    if (!GetNode().IsActive()) return;
    fadeOutTween.Stop();
    rectResult->GetNode().SetActive(false);
    for (host::RectTransform* const rect :
         {&vsIconL->rectTransform(), rectVS.Get(), &vsIconR->rectTransform()}) {
        host::Play(host::MoveY(*rect, aboveTheScreen, slideSeconds));
    }
    fadeOutTween = host::Play(
        host::FadeTo(*group, 0, slideSeconds).Then([this] { GetNode().SetActive(false); }));
}

}  // namespace ruvo
