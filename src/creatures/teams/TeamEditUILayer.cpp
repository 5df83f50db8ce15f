#include "creatures/teams/TeamEditUILayer.h"

#include <algorithm>

#include "creatures/model/RuvoManager.h"
#include "creatures/teams/TeamEditReplaceEnv.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void Def::PushHaveKidnappedRuvo(std::string_view langKey, int32_t teamIdx, bool canGoTeamEdit) {
    if (!canGoTeamEdit) return ShowMessage("common/warning", LanguageMgr::getText(langKey));
    ShowConfirmation(
        "common/warning", LanguageMgr::getText(langKey),
        [teamIdx] { OpenScreen(TeamEditLayer, {{TeamEditUILayer::kTeamIdx, teamIdx}}); },
        {{CommonHUD::kYesText, LanguageMgr::getText("teamedit/title")},
         {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")}});
}

void TeamEditUILayer::OnCreated() {
    TeamViewBaseLayer::OnCreated();
    if (auto* const node =
            Def::CreateGameCell("Prefab/Cell/BestCommandCommon", *bestCommandLocator)) {
        bestCommand = node->Get<CommonBestCommandUI>();
    }
    Listen(btnClose->Clicked, [this] {
        if (!OnBackPressed()) Holder()->Back();
    });
}

void TeamEditUILayer::SetData(const Dictionary& data) {
    const int32_t team = data.Get(kTeamIdx).value_or(currentTeamIdx);
    if (team >= 0 && team < Def::MaxTeamCount) currentTeamIdx = team;
}

void TeamEditUILayer::Show() {
    TeamViewBaseLayer::Show();
    memberGroup->Init(*this, currentRuvos);
    teamIdx->Init(*this, currentTeamIdx);
    OnTeamIdxChanged(currentTeamIdx);
    if (std::exchange(isWatchDetail, false)) select(currentTeamMemberIdx);
}

void TeamEditUILayer::OnViewDidHide() {
    if (isMemberChanged && CheckLeader()) {
        Me().SendTeams();
        isMemberChanged = false;
    }
}

bool TeamEditUILayer::OnBackPressed() {
    if (CheckLeader()) return false;
    ShowNoLeaderWarning();
    return true;
}

void TeamEditUILayer::OnTeamIdxChanged(int32_t idx) {
    TeamViewBaseLayer::OnTeamIdxChanged(idx);
    RefreshMembers();
}

void TeamEditUILayer::RefreshMembers() {
    memberGroup->UpdateMember(currentRuvos);
    const bool hasMembers =
        std::ranges::any_of(currentRuvos, [](const auto& ruvo) { return ruvo != nullptr; });
    bestCommandLocator->GetNode().SetActive(hasMembers);
    if (bestCommand) bestCommand->updateBestCommand(currentRuvos);
    needsStageUpdate = true;
}

void TeamEditUILayer::OnFrame() {
    // The stage is created in the first frame.
    host::Node* const world = stageImage->GetWorldRoot();
    if (!world || !std::exchange(needsStageUpdate, false)) return;
    world->Get<TeamEditReplaceEnv>()->Init(currentRuvos, Vector3(0));
}

void TeamEditUILayer::select(int32_t idx) {
    currentTeamMemberIdx = idx;
    const Team* const team = Me().Teams().GetTeam(currentTeamIdx);
    if (!team) return;
    const auto& members = team->GetMembers();
    auto* const picker =
        Def::PushRuvoSelectHUD({members.begin(), members.end()}, team->GetMember(idx));
    if (picker) picker->OnRuvoSelectChangedCallback = this;
}

void TeamEditUILayer::OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selectedRuvo) {
    Player& me = Me();
    const auto slot = static_cast<std::size_t>(currentTeamMemberIdx);
    const bool isMember = selectedRuvo && std::ranges::count(currentRuvos, selectedRuvo) > 0;
    if (isMember && selectedRuvo != currentRuvos[slot]) SwapMembers(slot, selectedRuvo);

    const auto& leader = slot == 0 ? selectedRuvo : currentRuvos[0];
    if (currentTeamIdx == 0 && !leader) {
        InitCurrentRuvo();
        return ShowNoLeaderWarning();
    }
    if (isMember) {
        RefreshPlayerTeamData();
    } else {
        me.Teams().SetTeamMember(currentTeamIdx, currentTeamMemberIdx,
                                 selectedRuvo ? selectedRuvo->UID() : "");
    }
    OnTeamIdxChanged(currentTeamIdx);
    if (CheckLeader()) me.SendTeams();
}

void TeamEditUILayer::SwapMembers(std::size_t slot, const std::shared_ptr<Ruvo>& ruvo) {
    isMemberChanged = true;
    std::swap(*std::ranges::find(currentRuvos, ruvo), currentRuvos[slot]);
}

void TeamEditUILayer::RefreshPlayerTeamData() const {
    // Iterates over a copy, because each update notifies listeners that may reload `currentRuvos`.
    const RuvoList members = currentRuvos;
    for (std::size_t i = 0; i < members.size(); ++i) {
        Me().Teams().UpdateTeamMember(currentTeamIdx, static_cast<int32_t>(i),
                                      members[i] ? members[i]->UID() : "");
    }
}

void TeamEditUILayer::OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    isWatchDetail = true;
    Def::PushCharacterInfoLayer(*Holder(), ruvo, {}, false);
}

bool TeamEditUILayer::CheckLeader() {
    const Team* const firstTeam = Me().Teams().GetTeam(0);
    return firstTeam && !firstTeam->GetMember(0).empty();
}

void TeamEditUILayer::ShowNoLeaderWarning() {
    ShowMessage("common/warning", LanguageMgr::getText("teamedit/noLeader"));
}

}  // namespace ruvo
