#pragma once

#include "creatures/teams/TeamEditMemberGroup.h"

namespace ruvo {

/// Chooses the team for a battle against another player. The device remembers it.
class GameAggressionTeamLayer : public TeamViewBaseLayer {
public:
    void OnEnabled() override;

    using TeamViewBaseLayer::Hide;
    using TeamViewBaseLayer::Show;
    void Show(bool fade);
    void Hide(bool fade);

    void OnTeamIdxChanged(int32_t idx) override;
    /// Offers a potion to who is too tired to fight.
    void select(int32_t idx) override;

    /// The player has no potion and is on the way to the shop.
    std::function<void()> OnItemNotEnough;

private:
    void refreshContent();
    void ShowTeam();

    host::Part<UIButton> btnFight{this, "btnFight"};
    host::Part<UIText> txtPower{this, "Power"};
    host::Part<TeamEditTeamIdx> teamIdxObj{this, "TeamIdx"};
    host::Part<TeamEditMemberGroup> memberGroup{this, "MemberGroup"};
};

}  // namespace ruvo
