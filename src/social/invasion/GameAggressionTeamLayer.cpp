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

constexpr float fadeDuration = 0.3f;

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
    if (fade) host::Play(host::FadeTo(GetAlphaComponent(), 1, fadeDuration));
}

void GameAggressionTeamLayer::Hide(bool fade) {
    if (!fade) return TeamViewBaseLayer::Hide();
    SetOpacity(1);
    host::Play(host::FadeTo(GetAlphaComponent(), 0, fadeDuration).Then([this] {
        TeamViewBaseLayer::Hide();
    }));
}

void GameAggressionTeamLayer::refreshContent() {
    currentTeamIdx = MyTeams().LastSelectedTeam();
    InitCurrentRuvo();
    teamIdxObj->Init(*this, currentTeamIdx);
    memberGroup->Init(*this, currentRuvos);
    UpdateTeam();
}

void GameAggressionTeamLayer::OnTeamIdxChanged(int32_t index) {
    TeamViewBaseLayer::OnTeamIdxChanged(index);
    MyTeams().SetLastSelectedTeam(index);
    UpdateTeam();
}

void GameAggressionTeamLayer::UpdateTeam() {
    btnFight->SetInteractable(!IsTeamEmpty());
    memberGroup->UpdateMember(currentRuvos);
    powerText->SetText(Def::GetTeamPowerText(Def::GetBattleValue(currentRuvos)));
}

void GameAggressionTeamLayer::select(int32_t index) {
    const auto& ruvo = currentRuvos.at(static_cast<std::size_t>(index));
    if (IsTeamEmpty())
        return ShowMessage("common/warning", LanguageMgr::getText("battleReady/noMember"));
    if (!ruvo || ruvo->LP() > 0) return;
    UseLpPotionHUD* const popup = Def::PushUseLpPotionHUD(*ruvo);
    if (!popup) return;
    Listen(popup->OnAlertButtonDidClickEvent, [this](HUD&, int32_t buttonId) {
        if (buttonId == UseLpPotionHUD::shopButtonId && OnItemNotEnough) OnItemNotEnough();
    });
}

}  // namespace ruvo
