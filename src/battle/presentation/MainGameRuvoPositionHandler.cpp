#include "battle/presentation/MainGameRuvoPositionHandler.h"

namespace ruvo {

host::Node* MainGameRuvoPositionHandler::GetTeamPositionLocator(
    Def::TeamSide side, Def::MainGameTeamLocator pos) const {
    const auto& places = side == Def::TeamSide::Enemy ? enemyTeamLocator : playerTeamLocator;
    const auto index = static_cast<std::size_t>(pos);
    return index < places.size() ? places[index].Get() : nullptr;
}

void MainGameRuvoPositionHandler::PutCharacterToLocator(CharacterBody& body, Def::TeamSide side,
                                                        Def::MainGameTeamLocator pos) const {
    host::Node& node = body.GetNode();
    node.SetParent(GetTeamPositionLocator(side, pos));
    node.transform.SetPosition(Vector3(0));
    node.transform.SetRotation({1, 0, 0, 0});
}

void MainGameRuvoPositionHandler::ScaleFormation(float scale) const {
    const auto gather = [scale](host::Node& node) {
        node.transform.SetPosition(node.transform.Position() * scale);
    };
    for (const CharacterBody* const side : {&*playerMid, &*enemyMid}) gather(side->GetNode());
    for (const auto* const places : {&playerTeamLocator, &enemyTeamLocator}) {
        for (const Place& place : *places) gather(*place);
    }
}

}  // namespace ruvo
