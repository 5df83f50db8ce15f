#pragma once

#include "creatures/picker/RuvoSelectHUD.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/teams/TeamViewBaseLayer.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// Fills the slots of the five teams. The first slot of the first team holds the leader and is
/// never empty.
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
    /// The chosen creature changes places with the one in the slot.
    void OnSwitchPos(std::size_t pos, const std::shared_ptr<Ruvo>& newRuvo);
    void RefreshPlayerTeamData() const;
    static bool CheckLeader();
    static void WarnOfNoLeader();

    host::Part<TeamEditTeamIdx> teamIdx{this, "Container/TeamIdx"};
    host::Part<TeamEditMemberGroup> memberGroup{this, "Container/MemberGroup"};
    host::Part<host::RectTransform> bestCommandLocator{this, "Container/BestCommandLocator"};
    host::Part<UIButton> btnClose{this, "BtnCloseLayer"};
    host::Part<WorldImage> stage{this, "Picture/World/Stage"};
    host::Ref<CommonBestCommandUI> bestCommand;

    int32_t currentTeamMemberIdx = 0;
    bool isMemberChanged = false;
    /// The player looks at a creature and comes back to the picker.
    bool isWatchDetail = false;
    bool isStageNew = false;
};

}  // namespace ruvo
