#include "battle/hud/UIComboGroup.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Services.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "host/time/Clock.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void UIComboGroup::ShowValue(int32_t current) {
    if (current < 1) return;
    UIComboGroupCell& cell = CreateCell();
    cell.SetCount(current);
    cell.GetNode().transform.SetScale(Vector3(1.2f));
    constexpr float seconds = 0.2f;
    host::Play(host::ScaleTo(cell.GetNode(), Vector3(0.9f), seconds).Ease(host::Ease::InExpo));
    const Vector2 total = txtTotal->GetRectTransform().AnchoredPosition();
    host::Play(
        host::MoveTo(cell.recttran(), total, seconds).Ease(host::Ease::InExpo).Then([this, &cell] {
            OnArrived(cell);
        }));
}

UIComboGroupCell& UIComboGroup::CreateCell() {
    UIComboGroupCell& cell = cellPool.Acquire(*cellTemplate, GetNode());
    cell.recttran().SetAnchoredPosition(cellTemplate->recttran().AnchoredPosition());
    return cell;
}

void UIComboGroup::HideTotal() {
    currentTotal = targetTotal;
    SetTotalVisible(false);
}

void UIComboGroup::SetTotalVisible(bool value) {
    bg->GetNode().SetActive(value);
    txtTotal->GetNode().SetActive(value);
}

void UIComboGroup::OnArrived(UIComboGroupCell& cell) {
    targetTotal = MainGameMgr::Instance().GetBattle().comboCounter.TotalMaxCombo();
    startTotal = currentTotal;
    currentTime = 0;
    Shake(txtTotal->GetRectTransform());
    Shake(*bg);
    cellPool.Release(cell);
}

void UIComboGroup::Shake(host::RectTransform& rect) {
    host::Node& node = rect.GetNode();
    // Resets the scale, in case the object is still shaking.
    host::StopTweens(node);
    node.transform.SetScale(Vector3(1));
    host::Play(host::ShakeScale(node, 1.2f, 0.3f));
}

void UIComboGroup::KillAll() {
    for (UIComboGroupCell* const cell : GetNode().GetAllInChildren<UIComboGroupCell>()) {
        cell->GetNode().SetActive(false);
    }
    host::StopTweens(txtTotal->GetNode());
    txtTotal->GetNode().transform.SetScale(Vector3(1));
}

void UIComboGroup::OnFrame() {
    if (currentTotal == targetTotal) return;
    currentTime = std::min(currentTime + Service<host::Clock>().DeltaTime() * 4, 1.0f);
    currentTotal = Truncate(
        std::lerp(static_cast<float>(startTotal), static_cast<float>(targetTotal), currentTime));
    txtTotal->SetText(std::to_string(currentTotal));
    SetTotalVisible(currentTotal > 0);
}

}  // namespace ruvo
