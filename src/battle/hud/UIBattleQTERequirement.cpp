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
        // Balls of any colour count, which is represented by the key -1.
        condition.resize(1);
        condition[0].key = -1;
    }
    for (const auto& [key, amount] : condition) {
        list.push_back(&cellPool.Acquire(*cellTemplate, containner->GetNode()));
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
    for (UIBattleQTERequirement_BallCountCell* const cell : list) cellPool.Release(*cell);
    list.clear();
}

void UIBattleQTERequirement_CommandCountCell::SetBall(int32_t ballID, bool isGray,
                                                      bool activeCross) {
    icon->SetBall(ballID, isGray);
    imgCross->SetActive(activeCross);
}

void UIBattleQTERequirement_CommandCount::InitView(const BattleQTEData& data) {
    constexpr int32_t commandQteType = 2;
    command.assign(4, anyBallId);
    if (data.type == commandQteType) {
        const auto& commandTable = Service<StaticDataContainer>().GetCommandData();
        const CommandData* const commandData =
            data.condition.empty() ? nullptr : commandTable.Find(data.condition[0].key);
        command = commandData ? commandData->command : std::vector<int32_t>();
    }
    RefreshProgress({});
}

void UIBattleQTERequirement_CommandCount::RefreshProgress(const std::vector<int32_t>& tappedBalls) {
    std::size_t i = 0;
    for (auto* const cell : GetNode().GetAllInChildren<UIBattleQTERequirement_CommandCountCell>()) {
        cell->GetNode().SetActive(i < command.size());
        if (i < std::min(tappedBalls.size(), command.size())) {
            const bool isCorrect = command[i] == tappedBalls[i];
            cell->SetBall(tappedBalls[i], isCorrect, command[i] != anyBallId && !isCorrect);
        } else if (i < command.size()) {
            cell->SetBall(command[i], false, false);
        }
        ++i;
    }
}

void UIBattleQTERequirement::InitQTE(int32_t qteID) {
    const auto* const qteData = Service<StaticDataContainer>().GetBattleQTEData().Find(qteID);
    InitQTE(qteData ? *qteData : BattleQTEData());
}

void UIBattleQTERequirement::InitQTE(const BattleQTEData& qteData) {
    const bool requiresBallCount = qteData.type == 0 || qteData.type == 1;
    ballCountGroup->GetNode().SetActive(requiresBallCount);
    commandCountGroup->GetNode().SetActive(!requiresBallCount);
    if (requiresBallCount) {
        ballCountGroup->InitView(qteData);
    } else {
        commandCountGroup->InitView(qteData);
    }
}

void UIBattleQTERequirement::RefreshProgress(const BattleQTEBaseHandler& qte) {
    if (const auto* const groupHandler = dynamic_cast<const BattleQTEGroupHandler*>(&qte)) {
        commandCountGroup->RefreshProgress(groupHandler->BallInputList());
    } else {
        ballCountGroup->RefreshProgress(qte.GetCurrentProgress());
    }
}

}  // namespace ruvo
