#pragma once

#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/teams/TeamViewBaseLayer.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/chapters/TeamSelectUiItemGroup.h"

namespace ruvo {

/// The team selection screen shown before a dungeon battle.
class TeamSelectLayer : public TeamViewBaseLayer, public ITeamSelectUiItemGroupLocator {
public:
    static constexpr DataKey<const DungeonLevelData*> kSelectedLevel{"selectedDungeon"};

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
    /// Shows the team's power next to the level's recommended power.
    void ShowTeamPower();
    /// Lists the creatures that receive a bonus in the chapter, or hides the list if the chapter
    /// isn't part of a challenge event.
    void ShowBonusCreatures(int32_t chapter);
    void ShowEarnedStars();

    void InitItemGroup();
    void RefreshItemGroupView();
    void SaveDoubleItem() const;

    /// Starts the battle if the team is ready. Asks for confirmation first if any team member has
    /// no life points left.
    void TryStartBattle();
    /// Returns true if the team can fight. Otherwise, shows a message explaining why not.
    bool EnsureTeamReady(const RuvoList& team) const;
    void DoFight() const;
    void DoViewZeroLpDetail() const;
    void DoShowDungeonReward() const;

    const DungeonLevelData* _dungeonLvData = nullptr;
    /// Whether each boost is active, indexed by button.
    std::array<bool, 3> _inUseItem{};

    host::Part<TeamSelectUiItemGroup> _itemGroup{this, "Container/ItemGroup"};
    host::Part<TeamEditTeamIdx> teamIdx{this, "Container/TeamIdx"};
    host::Part<TeamEditMemberGroup> memberGroup{this, "Container/MemberGroup"};
    host::Part<host::Image> environmentImage{this, "Picture/World/Place"};
    host::Part<UIText> txtDungeonname{this, "Container/DungeonTitle/Name"};
    host::Part<UIText> txtDungeonID{this, "Container/DungeonTitle/ID"};
    host::Part<UIText> txtDungeonLv{this, "Container/DungeonTitle/RecommendLV"};
    host::Part<host::Node> bonusGroup{this, "Container/DungeonTitle/Favoured"};
    host::Part<UIText> bonusText{this, "Container/DungeonTitle/Favoured/UIText"};
    std::array<host::Part<host::Image>, 4> bonusCreatureIcons{
        {{this, "Container/DungeonTitle/Favoured/0"},
         {this, "Container/DungeonTitle/Favoured/1"},
         {this, "Container/DungeonTitle/Favoured/2"},
         {this, "Container/DungeonTitle/Favoured/3"}}};
    host::Part<UIText> txtWinCondition{this, "Container/WinConditionGroup/Bg/txtWinCondition"};
    host::Part<host::Node> missionList{this,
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
