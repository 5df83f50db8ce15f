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

/// Where both portraits and the sign between them go, so that the winner has more room.
struct Places {
    float left, sign, right;
};
constexpr Places afterWin{-157, 146, 449}, afterLoss{-449, -146, 157};
constexpr float slideSeconds = 0.5f;

/// Whom the skill meets, seen from the player: "qte/qteresult/selfteam".
std::string SideKey(int32_t resultType, bool isWon, const RuvoSkillData& skill) {
    const std::string key = "qte/qteresult/";
    if (resultType < 0 || resultType > 3) return key;
    const bool helpsWinner = resultType == 1 || resultType == 3;
    const bool isTeam = skill.SkillType().targetCount == Def::SkillTargetCount::AOE;
    return key + (helpsWinner == isWon ? "self" : "enemy") + (isTeam ? "team" : "");
}

/// The text that a clip sends with its event; none for another message.
const std::string* EventOf(std::string_view message, const std::any& argument) {
    return message == "OnAnimationEvent" ? std::any_cast<std::string>(&argument) : nullptr;
}

}  // namespace

void UIBattleQTEGroup::OnCreated() {
    rectResult->GetNode().SetActive(false);
}

void UIBattleQTEGroup::SetData(const BattleQTEData& qteData, int32_t pidL, int32_t pidR) {
    leaving.Stop();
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
    if (const std::string* const event = EventOf(name, argument)) OnAnimationEvent(*event);
}

void UIBattleQTEGroupResult::OnMessage(std::string_view name, const std::any& argument) {
    if (const std::string* const event = EventOf(name, argument)) {
        GetNode().GetAbove<UIBattleQTEGroup>()->OnAnimationEvent(*event);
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
        // Now the winner's skill is played, which players want to see.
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
        txtResultDes->SetText(LanguageMgr::getText(SideKey(row->type, isWon, *skill)) +
                              LanguageMgr::getText(Format("qte/qteresult/skill/{0}", skillID)));
    }
    resultAnimator->SetTrigger(isWon ? "PlayerQTEWin" : "PlayQTELose");
    MoveVSResultObj(isWon);
    SoundManager::Instance().PlaySoundEffect(isWon ? Def::SoundID::QTE_Win
                                                   : Def::SoundID::QTE_Lose);
}

void UIBattleQTEGroup::MoveVSResultObj(bool win) {
    const Places& places = win ? afterWin : afterLoss;
    host::Play(host::MoveX(vsIconL->rectTransform(), places.left, slideSeconds));
    host::Play(host::MoveX(*rectVS, places.sign, slideSeconds));
    host::Play(host::MoveX(vsIconR->rectTransform(), places.right, slideSeconds));
}

void UIBattleQTEGroup::Hide() {
    constexpr float aboveTheScreen = 860;
    if (!GetNode().IsActive()) return;
    leaving.Stop();
    rectResult->GetNode().SetActive(false);
    for (host::RectTransform* const rect :
         {&vsIconL->rectTransform(), rectVS.Get(), &vsIconR->rectTransform()}) {
        host::Play(host::MoveY(*rect, aboveTheScreen, slideSeconds));
    }
    leaving = host::Play(
        host::FadeTo(*group, 0, slideSeconds).Then([this] { GetNode().SetActive(false); }));
}

}  // namespace ruvo
