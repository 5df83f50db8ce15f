#include "creatures/teams/TeamViewBaseLayer.h"

#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void TeamViewBaseLayer::InitCurrentRuvo() {
    const Player& player = Me();
    const Team* const team = player.Teams().GetTeam(currentTeamIdx);
    currentRuvos =
        team ? Def::ToRuvos(player.Ruvos(), team->GetMembers()) : RuvoList(Def::MaxTeamMemberCount);
}

void TeamViewBaseLayer::OnTeamIdxChanged(int32_t idx) {
    currentTeamIdx = idx;
    InitCurrentRuvo();
}

void TeamEditTeamIdx::OnCreated() {
    constexpr host::Color arrowColor{0.9647059f, 0.84705883f, 0.39215687f, 1};
    previousArrow->SetColor(arrowColor);
    nextArrow->SetColor(arrowColor);
    Listen(btnPre->Clicked, [this] { ChangeTeamIdx(-1); });
    Listen(btnNext->Clicked, [this] { ChangeTeamIdx(1); });
    for (int32_t i = 0; i < Def::MaxTeamCount; ++i) {
        Listen(toggles[static_cast<std::size_t>(i)]->ValueChanged,
               [this, i](bool isOn) { OnToggleChanged(isOn, i); });
    }
}

void TeamEditTeamIdx::Init(TeamViewBaseLayer& newManager, int32_t teamIdx) {
    manager = &newManager;
    for (int32_t i = 0; i < Def::MaxTeamCount; ++i) {
        toggles[static_cast<std::size_t>(i)]->SetIsOn(i == teamIdx);
    }
}

void TeamEditTeamIdx::ChangeTeamIdx(int32_t count) {
    if (!manager) return;
    int32_t next = manager->CurrentTeamIdx() + count;
    if (next < 0) next = Def::MaxTeamCount - 1;
    if (next >= Def::MaxTeamCount) next = 0;
    toggles[static_cast<std::size_t>(next)]->SetIsOn(true);
}

void TeamEditTeamIdx::OnToggleChanged(bool isOn, int32_t idx) {
    if (isOn && manager) manager->OnTeamIdxChanged(idx);
}

}  // namespace ruvo
