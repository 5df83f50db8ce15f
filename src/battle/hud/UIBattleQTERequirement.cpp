#include "battle/hud/UIBattleQTERequirement.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

void UIBattleQTERequirement_BallCountCell::Refresh(int32_t ballID, int32_t count) {
    icon->SetBall(ballID, false);
    txtCount->SetText(Format("x{0}", std::max(count, 0)));
}

void UIBattleQTERequirement_BallCount::InitView(const BattleQTEData& data) {
    Clear();
    condition = data.condition;
    if (data.type == 0 && !condition.empty()) {
        // Any ball counts.
        condition.resize(1);
        condition[0].key = -1;
    }
    for (const auto& [key, amount] : condition) {
        list.push_back(&cellPool.Take(*cellTemplate, containner->GetNode()));
        list.back()->Refresh(key, amount);
    }
    // Shrinks the row if there are too many colours to fit.
    const float width = host::RectTransform::Of(&containner->GetNode())->Width();
    const float scale = width / std::max(width, containner->PreferredSize().x);
    containner->GetNode().transform.SetScale(Vector3(scale));
}

void UIBattleQTERequirement_BallCount::RefreshProgress(
    const std::vector<BattleQTEDataConditiion>& progress) {
    for (std::size_t i = 0; i < std::min(list.size(), progress.size()); ++i) {
        list[i]->Refresh(condition[i].key, condition[i].amount - progress[i].amount);
    }
}

void UIBattleQTERequirement_BallCount::Clear() {
    for (UIBattleQTERequirement_BallCountCell* const cell : list) cellPool.Put(*cell);
    list.clear();
}

void UIBattleQTERequirement_CommandCountCell::SetBall(int32_t ballID, bool isGray,
                                                      bool activeCross) {
    icon->SetBall(ballID, isGray);
    imgCross->SetActive(activeCross);
}

void UIBattleQTERequirement_CommandCount::InitView(const BattleQTEData& data) {
    constexpr int32_t commandCount = 2;
    command.assign(4, anyBall);
    if (data.type == commandCount) {
        const auto& rows = Service<StaticDataContainer>().GetCommandData();
        const CommandData* const row =
            data.condition.empty() ? nullptr : rows.Find(data.condition[0].key);
        command = row ? row->command : std::vector<int32_t>();
    }
    RefreshProgress({});
}

void UIBattleQTERequirement_CommandCount::RefreshProgress(const std::vector<int32_t>& taps) {
    std::size_t i = 0;
    for (auto* const cell : GetNode().GetAllInChildren<UIBattleQTERequirement_CommandCountCell>()) {
        cell->GetNode().SetActive(i < command.size());
        if (i < std::min(taps.size(), command.size())) {
            const bool isDone = command[i] == taps[i];
            cell->SetBall(taps[i], isDone, command[i] != anyBall && !isDone);
        } else if (i < command.size()) {
            cell->SetBall(command[i], false, false);
        }
        ++i;
    }
}

void UIBattleQTERequirement::InitQTE(int32_t qteID) {
    const auto* const row = Service<StaticDataContainer>().GetBattleQTEData().Find(qteID);
    InitQTE(row ? *row : BattleQTEData());
}

void UIBattleQTERequirement::InitQTE(const BattleQTEData& qteData) {
    const bool countsBalls = qteData.type == 0 || qteData.type == 1;
    ballCountGroup->GetNode().SetActive(countsBalls);
    commandCountGroup->GetNode().SetActive(!countsBalls);
    if (countsBalls) {
        ballCountGroup->InitView(qteData);
    } else {
        commandCountGroup->InitView(qteData);
    }
}

void UIBattleQTERequirement::RefreshProgress(const BattleQTEBaseHandler& qte) {
    if (const auto* const groups = dynamic_cast<const BattleQTEGroupHandler*>(&qte)) {
        commandCountGroup->RefreshProgress(groups->BallInputList());
    } else {
        ballCountGroup->RefreshProgress(qte.GetCurrentProgress());
    }
}

}  // namespace ruvo
