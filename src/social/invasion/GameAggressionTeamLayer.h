#pragma once

#include "creatures/teams/TeamEditMemberGroup.h"

namespace ruvo {

/// Lets the player select a team for PvP battles. The selection is saved on the device.
class GameAggressionTeamLayer : public TeamViewBaseLayer {
public:
    void OnEnabled() override;

    using TeamViewBaseLayer::Hide;
    using TeamViewBaseLayer::Show;
    void Show(bool fade);
    void Hide(bool fade);

    void OnTeamIdxChanged(int32_t index) override;
    /// Handles a click on a team member. If the creature has no life points left, offers a potion.
    void select(int32_t index) override;

    /// Called when the player opens the shop to buy a potion.
    std::function<void()> OnItemNotEnough;

private:
    void refreshContent();
    void UpdateTeam();

    host::Part<UIButton> btnFight{this, "btnFight"};
    host::Part<UIText> powerText{this, "Power"};
    host::Part<TeamEditTeamIdx> teamIdxObj{this, "TeamIdx"};
    host::Part<TeamEditMemberGroup> memberGroup{this, "MemberGroup"};
};

}  // namespace ruvo
