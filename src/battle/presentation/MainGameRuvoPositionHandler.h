#pragma once

#include "battle/presentation/CharacterBody.h"

namespace ruvo {

/// Defines the formation of both teams on the battlefield.
class MainGameRuvoPositionHandler final : public host::Component {
public:
    /// Returns the node at a team slot's position, or null if `slot` is `Total`.
    host::Node* GetTeamPositionLocator(Def::TeamSide side, Def::MainGameTeamLocator slot) const;
    void PutCharacterToLocator(CharacterBody& body, Def::TeamSide side,
                               Def::MainGameTeamLocator slot) const;
    CharacterBody& GetTeamMidPoint(Def::TeamSide side) const {
        return side == Def::TeamSide::Enemy ? *enemyMid : *playerMid;
    }
    /// Scales the distances between the fighters' slots.
    void ScaleFormation(float scale) const;
    /// Returns the point where the creatures meet during a fever.
    host::Node& FeverCenterPoint() const { return *feverCenterPoint; }

private:
    using NodePart = host::Part<host::Node>;

    /// The nodes that mark the player's slots, indexed by `Def::MainGameTeamLocator`.
    std::array<NodePart, 3> playerTeamLocator{NodePart{this, "Player/Mid"},
                                              NodePart{this, "Player/Left"},
                                              NodePart{this, "Player/Right"}};
    std::array<NodePart, 3> enemyTeamLocator{
        NodePart{this, "Enemy/Mid"}, NodePart{this, "Enemy/Left"}, NodePart{this, "Enemy/Right"}};
    host::Part<CharacterBody> playerMid{this, "Player"};
    host::Part<CharacterBody> enemyMid{this, "Enemy"};
    NodePart feverCenterPoint{this, "FeverCenterPoint"};
};

}  // namespace ruvo
