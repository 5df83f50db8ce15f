#pragma once

#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/teams/TeamViewBaseLayer.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/chapters/TeamSelectUiItemGroup.h"

namespace ruvo {

/// The pre-battle screen, with the level's goals, the team and the boosts.
class TeamSelectLayer : public TeamViewBaseLayer, public ITeamSelectUiItemGroupLocator {
public:
    static constexpr DataKey<const DungeonLevelData*> kSelectedDungeon{"selectedDungeon"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnViewDidHide() override;

    void OnTeamIdxChanged(int32_t idx) override;
    void select(int32_t idx) override;
    void OnClickItemBtn(int32_t itemId) override;

private:
    void OnRuvoChanged();
    void UpdateContent();
    /// Shows the team's power and the level's recommended power.
    void ShowTeamPower();
    /// In challenge events, shows the creatures that get a bonus in the chapter.
    void ShowFavouredCreatures(int32_t chapter);
    void ShowStars();

    void InitItemGroup();
    void RefreshItemGroupView();
    void SaveDoubleItem() const;

    /// Checks the team and starts the battle. Asks for confirmation if creatures have no LP left.
    void TryStartBattle();
    /// Returns whether the team can fight. If not, shows the reason.
    bool IsTeamReady(const RuvoList& team) const;
    void DoFight() const;
    void DoViewZeroLpDetail() const;
    void DoShowDungeonReward() const;

    const DungeonLevelData* _dungeonLvData = nullptr;
    /// Whether each boost is active, in the order of the buttons.
    std::array<bool, 3> _inUseItem{};

    host::Part<TeamSelectUiItemGroup> _itemGroup{this, "Container/ItemGroup"};
    host::Part<TeamEditTeamIdx> teamIdx{this, "Container/TeamIdx"};
    host::Part<TeamEditMemberGroup> memberGroup{this, "Container/MemberGroup"};
    host::Part<host::Image> imgEnvironment{this, "Picture/World/Place"};
    host::Part<UIText> txtDungeonname{this, "Container/DungeonTitle/Name"};
    host::Part<UIText> txtDungeonID{this, "Container/DungeonTitle/ID"};
    host::Part<UIText> txtDungeonLv{this, "Container/DungeonTitle/RecommendLV"};
    host::Part<host::Node> favouredGroup{this, "Container/DungeonTitle/Favoured"};
    host::Part<UIText> txtFavoured{this, "Container/DungeonTitle/Favoured/UIText"};
    std::array<host::Part<host::Image>, 4> imgFavoured{
        {{this, "Container/DungeonTitle/Favoured/0"},
         {this, "Container/DungeonTitle/Favoured/1"},
         {this, "Container/DungeonTitle/Favoured/2"},
         {this, "Container/DungeonTitle/Favoured/3"}}};
    host::Part<UIText> txtWinCondition{this, "Container/WinConditionGroup/Bg/txtWinCondition"};
    host::Part<host::Node> missions{this,
                                    "Container/Content/Container/Details/Mission/MissionTarget"};
    std::array<host::Part<host::Node>, 3> imgStar{
        {{this, "Container/Content/Container/Details/Mission/MissionTarget/Title/Label/Star/Image"},
         {this,
          "Container/Content/Container/Details/Mission/MissionTarget/Title (1)/Label/Star/Image"},
         {this,
          "Container/Content/Container/Details/Mission/MissionTarget/Title (2)/Label/Star/Image"}}};
    host::Part<UIButton> btnFight{this, "Container/btnFight"};
    host::Part<UIButton> btnViewReward{this, "btnViewReward"};
};

}  // namespace ruvo
