#include "battle/presentation/MainGameRuvoPositionHandler.h"

namespace ruvo {

host::Node* MainGameRuvoPositionHandler::GetTeamPositionLocator(
    Def::TeamSide side, Def::MainGameTeamLocator slot) const {
    const auto& slots = side == Def::TeamSide::Enemy ? enemyTeamLocator : playerTeamLocator;
    const auto index = static_cast<std::size_t>(slot);
    return index < slots.size() ? slots[index].Get() : nullptr;
}

void MainGameRuvoPositionHandler::PutCharacterToLocator(CharacterBody& body, Def::TeamSide side,
                                                        Def::MainGameTeamLocator slot) const {
    host::Node& node = body.GetNode();
    node.SetParent(GetTeamPositionLocator(side, slot));
    node.transform.SetPosition(Vector3(0));
    node.transform.SetRotation({1, 0, 0, 0});
}

void MainGameRuvoPositionHandler::ScaleFormation(float scale) const {
    const auto scalePosition = [scale](host::Node& node) {
        node.transform.SetPosition(node.transform.Position() * scale);
    };
    for (const CharacterBody* const side : {&*playerMid, &*enemyMid})
        scalePosition(side->GetNode());
    for (const auto* const slots : {&playerTeamLocator, &enemyTeamLocator}) {
        for (const NodePart& slot : *slots) scalePosition(*slot);
    }
}

}  // namespace ruvo
