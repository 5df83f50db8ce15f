#include "battle/hud/UIBattleBuffTip.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Skills.h"
#include "host/ui/Canvas.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void UIBattleBuffTip::OnCreated() {
    cellTemplate->GetNode().SetActive(false);
}

void UIBattleBuffTip::AddBuff(int32_t skillId) {
    skillIdQ.push_back(skillId);
    if (isCanPlay && !isAnimating) PlayAnimation();
}

void UIBattleBuffTip::PlayAnimation() {
    if (skillIdQ.empty()) return;
    isAnimating = true;
    const int32_t id = skillIdQ.front();
    skillIdQ.pop_front();
    const RuvoSkillData* const skill = Service<StaticDataContainer>().SkillData().Find(id);
    UIBattleBuffTipCell& cell = GetCell();
    cell.SetText(skill ? skill->GetSkillLang() : "");
    host::RectTransform& rect = cell.rectTransform();
    cell.slideTween = host::Play(
        host::MoveX(rect, FinalPosX, AnimateTime), host::Pause(rect, WaitTime),
        host::MoveX(rect, GetOffscreenX(), AnimateTime).Then([this, &cell] { ReturnPool(cell); }));
    next = Start(ShowNextAfterDelay());
}

host::Coroutine UIBattleBuffTip::ShowNextAfterDelay() {
    co_await host::Seconds(1);
    if (skillIdQ.empty()) {
        isAnimating = false;
    } else {
        PlayAnimation();
    }
}

float UIBattleBuffTip::GetOffscreenX() const {
    const host::RectTransform& cell = cellTemplate->rectTransform();
    return (cell.GetCanvas()->ScreenSize().x + cell.Width()) / 2;
}

UIBattleBuffTipCell& UIBattleBuffTip::GetCell() {
    UIBattleBuffTipCell& cell = cellPool.Acquire(*cellTemplate, GetNode());
    cellList.push_back(&cell);
    host::Node& node = cell.GetNode();
    node.SetName(std::to_string(cellList.size()));
    cell.rectTransform().SetAnchoredPosition({GetOffscreenX(), 182});
    node.SetSiblingIndex(GetNode().ChildCount() - 1);
    return cell;
}

void UIBattleBuffTip::ReturnPool(UIBattleBuffTipCell& cell) {
    std::erase(cellList, &cell);
    cellPool.Release(cell);
}

void UIBattleBuffTip::HideUI() {
    while (!cellList.empty()) {
        cellList.front()->slideTween.Stop();
        ReturnPool(*cellList.front());
    }
    next.Stop();
    isCanPlay = isAnimating = false;
    skillIdQ.clear();
}

}  // namespace ruvo
