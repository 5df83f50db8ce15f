#pragma once

#include "creatures/picker/RuvoSelectHUD.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/teams/TeamViewBaseLayer.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// The screen for editing the player's five teams. The first slot of the first team contains the
/// leader and can't be left empty.
class TeamEditUILayer : public TeamViewBaseLayer, public IRuvoSelect {
public:
    static constexpr DataKey<int32_t> kTeamIdx{"kTeamIdx"};

    void OnCreated() override;
    void OnFrame() override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnViewDidHide() override;
    bool OnBackPressed() override;

    void select(int32_t idx) override;
    void OnTeamIdxChanged(int32_t idx) override;

    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selectedRuvo) override;
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override;

private:
    void RefreshMembers();
    /// Swaps `newRuvo`, which is already on the team, with the member at `pos`.
    void OnSwitchPos(std::size_t pos, const std::shared_ptr<Ruvo>& newRuvo);
    void RefreshPlayerTeamData() const;
    static bool CheckLeader();
    static void ShowNoLeaderWarning();

    host::Part<TeamEditTeamIdx> teamIdx{this, "Container/TeamIdx"};
    host::Part<TeamEditMemberGroup> memberGroup{this, "Container/MemberGroup"};
    host::Part<host::RectTransform> bestCommandLocator{this, "Container/BestCommandLocator"};
    host::Part<UIButton> btnClose{this, "BtnCloseLayer"};
    host::Part<WorldImage> stage{this, "Picture/World/Stage"};
    host::Ref<CommonBestCommandUI> bestCommand;

    int32_t currentTeamMemberIdx = 0;
    bool isMemberChanged = false;
    /// True while the player views a creature's details. The picker reopens afterwards.
    bool isWatchDetail = false;
    bool needsStageInit = false;
};

}  // namespace ruvo
