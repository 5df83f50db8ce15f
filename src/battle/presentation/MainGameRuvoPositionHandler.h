#pragma once

#include "battle/presentation/CharacterBody.h"

namespace ruvo {

/// The formation of both teams on the battlefield.
class MainGameRuvoPositionHandler final : public host::Component {
public:
    /// Returns null for `Total`.
    host::Node* GetTeamPositionLocator(Def::TeamSide side, Def::MainGameTeamLocator pos) const;
    void PutCharacterToLocator(CharacterBody& body, Def::TeamSide side,
                               Def::MainGameTeamLocator pos) const;
    CharacterBody& GetTeamMidPoint(Def::TeamSide side) const {
        return side == Def::TeamSide::Enemy ? *enemyMid : *playerMid;
    }
    /// Scales the distances between the creatures.
    void ScaleFormation(float scale) const;
    /// Returns the point where the creatures meet during a fever.
    host::Node& FeverCenterPoint() const { return *feverCenterPoint; }

private:
    using Place = host::Part<host::Node>;

    /// Indexed by `Def::MainGameTeamLocator`.
    std::array<Place, 3> playerTeamLocator{Place{this, "Player/Mid"}, Place{this, "Player/Left"},
                                           Place{this, "Player/Right"}};
    std::array<Place, 3> enemyTeamLocator{Place{this, "Enemy/Mid"}, Place{this, "Enemy/Left"},
                                          Place{this, "Enemy/Right"}};
    host::Part<CharacterBody> playerMid{this, "Player"};
    host::Part<CharacterBody> enemyMid{this, "Enemy"};
    Place feverCenterPoint{this, "FeverCenterPoint"};
};

}  // namespace ruvo
