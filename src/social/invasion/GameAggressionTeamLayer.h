#pragma once

#include "creatures/teams/TeamEditMemberGroup.h"

namespace ruvo {

/// The team selection for PvP battles. The selected team is saved on the device.
class GameAggressionTeamLayer : public TeamViewBaseLayer {
public:
    void OnEnabled() override;

    using TeamViewBaseLayer::Hide;
    using TeamViewBaseLayer::Show;
    void Show(bool fade);
    void Hide(bool fade);

    void OnTeamIdxChanged(int32_t idx) override;
    /// Handles a click on a team member. Offers a potion if the creature has no life points left.
    void select(int32_t idx) override;

    /// Called when the player opens the shop to buy a potion.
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
