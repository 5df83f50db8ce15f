#include "social/invasion/GameAggressionTeamLayer.h"

#include "creatures/UseLpPotionHUD.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "host/ui/Tweens.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

namespace {

constexpr float fadeSeconds = 0.3f;

TeamManager& MyTeams() {
    return Me().Teams();
}

bool IsTeamEmpty() {
    const Team* const team = MyTeams().GetSelectedTeam();
    return !team || team->GetMembersCount() < 1;
}

}  // namespace

void GameAggressionTeamLayer::OnEnabled() {
    ListenWhileEnabled(Me().Ruvos().OnRuvoChanged, [this](const RuvoList&) { refreshContent(); });
}

void GameAggressionTeamLayer::Show(bool fade) {
    TeamViewBaseLayer::Show();
    refreshContent();
    SetOpacity(fade ? 0 : 1);
    if (fade) host::Play(host::FadeTo(GetAlphaComponent(), 1, fadeSeconds));
}

void GameAggressionTeamLayer::Hide(bool fade) {
    if (!fade) return TeamViewBaseLayer::Hide();
    SetOpacity(1);
    host::Play(host::FadeTo(GetAlphaComponent(), 0, fadeSeconds).Then([this] {
        TeamViewBaseLayer::Hide();
    }));
}

void GameAggressionTeamLayer::refreshContent() {
    currentTeamIdx = MyTeams().LastSelectedTeam();
    InitCurrentRuvo();
    teamIdxObj->Init(*this, currentTeamIdx);
    memberGroup->Init(*this, currentRuvos);
    ShowTeam();
}

void GameAggressionTeamLayer::OnTeamIdxChanged(int32_t idx) {
    TeamViewBaseLayer::OnTeamIdxChanged(idx);
    MyTeams().SetLastSelectedTeam(idx);
    ShowTeam();
}

void GameAggressionTeamLayer::ShowTeam() {
    btnFight->SetInteractable(!IsTeamEmpty());
    memberGroup->UpdateMember(currentRuvos);
    txtPower->SetText(Def::GetTeamPowerText(Def::GetBattleValue(currentRuvos)));
}

void GameAggressionTeamLayer::select(int32_t idx) {
    const auto& ruvo = currentRuvos.at(static_cast<std::size_t>(idx));
    if (IsTeamEmpty())
        return ShowMessage("common/warning", LanguageMgr::getText("battleReady/noMember"));
    if (!ruvo || ruvo->LP() > 0) return;
    UseLpPotionHUD* const hud = Def::PushUseLpPotionHUD(*ruvo);
    if (!hud) return;
    Listen(hud->OnAlertButtonDidClickEvent, [this](HUD&, int32_t button) {
        if (button == UseLpPotionHUD::shopButtonId && OnItemNotEnough) OnItemNotEnough();
    });
}

}  // namespace ruvo
