#pragma once

#include "creatures/picker/RuvoSelectHUD.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/teams/TeamViewBaseLayer.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// The screen for editing the player's teams. The first slot of the first team holds the leader and
/// can't be left empty.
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
    /// Swaps `ruvo` with the member in `slot`. `ruvo` must already be on the team.
    void SwapMembers(std::size_t slot, const std::shared_ptr<Ruvo>& ruvo);
    void RefreshPlayerTeamData() const;
    static bool CheckLeader();
    static void ShowNoLeaderWarning();

    host::Part<TeamEditTeamIdx> teamIdx{this, "Container/TeamIdx"};
    host::Part<TeamEditMemberGroup> memberGroup{this, "Container/MemberGroup"};
    host::Part<host::RectTransform> bestCommandLocator{this, "Container/BestCommandLocator"};
    host::Part<UIButton> btnClose{this, "BtnCloseLayer"};
    host::Part<WorldImage> stageImage{this, "Picture/World/Stage"};
    host::Ref<CommonBestCommandUI> bestCommand;

    int32_t currentTeamMemberIdx = 0;
    bool isMemberChanged = false;
    /// Whether to reopen the picker when the player returns from a creature's details.
    bool isWatchDetail = false;
    bool needsStageUpdate = false;
};

}  // namespace ruvo
