#pragma once

#include "battle/presentation/CharacterBody.h"

namespace ruvo {

/// The places where the two sides stand.
class MainGameRuvoPositionHandler final : public host::Component {
public:
    /// None for `Total`.
    host::Node* GetTeamPositionLocator(Def::TeamSide side, Def::MainGameTeamLocator pos) const;
    void PutCharacterToLocator(CharacterBody& body, Def::TeamSide side,
                               Def::MainGameTeamLocator pos) const;
    CharacterBody& GetTeamMidPoint(Def::TeamSide side) const {
        return side == Def::TeamSide::Enemy ? *enemyMid : *playerMid;
    }
    /// Lets them stand nearer together, at a share of their present distances.
    void Gather(float share) const;
    /// Where all meet in a fever.
    host::Node& FeverCenterPoint() const { return *feverCenterPoint; }

private:
    using Place = host::Part<host::Node>;

    /// By `Def::MainGameTeamLocator`.
    std::array<Place, 3> playerTeamLocator{Place{this, "Player/Mid"}, Place{this, "Player/Left"},
                                           Place{this, "Player/Right"}};
    std::array<Place, 3> enemyTeamLocator{Place{this, "Enemy/Mid"}, Place{this, "Enemy/Left"},
                                          Place{this, "Enemy/Right"}};
    host::Part<CharacterBody> playerMid{this, "Player"};
    host::Part<CharacterBody> enemyMid{this, "Enemy"};
    Place feverCenterPoint{this, "FeverCenterPoint"};
};

}  // namespace ruvo
