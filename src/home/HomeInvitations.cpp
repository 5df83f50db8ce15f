#include "home/HomeInvitations.h"

#include <algorithm>

#include "definitions/UIExtraData.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/LobbyController.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

using PvpBattleMode = PVPTeamSelectHUD::PvpBattleMode;

void AnswerFriend(const std::shared_ptr<Friend>& rival, int32_t button) {
    auto& lobby = Service<LobbyController>();
    const std::string& uid = rival->UniqueIdentitifer();
    if (button != HUD::kBtnTrue) return lobby.RejectInvitation(uid);
    if (!Def::HasTeamForPvp()) return lobby.RejectInvitation(uid);
    if (lobby.HasInvitation(uid)) Def::PopPvpRequest(rival, PvpBattleMode::Friend, {uid}, true);
}

}  // namespace

void HomeInvitations::OnCreated() {
    auto& lobby = Service<LobbyController>();
    Listen(lobby.OnLobbyReceivedInvitation, [this](const NetLobbyInvitation* invitation) {
        invitation ? AskAbout(*invitation) : CloseOldQuestions();
    });
    Listen(lobby.OnLobbyBoardcastBattleReceived, [this] { OnReceivedBoardcastBattle(); });
}

void HomeInvitations::OnStarted() {
    // They came during a battle.
    for (const NetLobbyInvitation& invitation : Service<LobbyController>().invitations()) {
        AskAbout(invitation);
    }
}

void HomeInvitations::OnFrame() {
    const auto& lobby = Service<LobbyController>();
    if (postponed.empty() || lobby.isShowingRival) return;
    const std::set<std::string> friends = std::exchange(postponed, {});
    for (const NetLobbyInvitation& invitation : lobby.invitations()) {
        if (friends.contains(invitation.rival->UniqueIdentitifer())) AskAbout(invitation);
    }
}

void HomeInvitations::CloseOldQuestions() {
    for (const Question& question : questions) {
        const bool isOver = !Service<LobbyController>().HasInvitation(question.uuid);
        if (isOver && question.popup) question.popup->Dismiss();
    }
}

void HomeInvitations::AskAbout(const NetLobbyInvitation& invitation) {
    const std::shared_ptr<Friend> rival = invitation.rival;
    auto& lobby = Service<LobbyController>();
    // Nobody is called away from a lesson. The friend hears that the player has no time.
    if (IsInTutorial()) return lobby.RejectInvitation(rival->UniqueIdentitifer());
    if (lobby.isShowingRival) return postponed.insert(rival->UniqueIdentitifer()), void();
    lobby.setCurrentInvitation(invitation);
    HUD* const hud = HUDController::createHUD(
        LanguageMgr::getText("pvp/invitationFd/receive/title"),
        Format(LanguageMgr::getText("pvp/invitationFd/receive/disc"), rival->Alias()),
        HUD::HUDType::kTrueFalse);
    if (!hud) return;
    std::erase_if(questions, [](const Question& question) { return !question.popup; });
    questions.push_back({rival->UniqueIdentitifer(), hud});
    hud->Listen(hud->OnAlertButtonDidClickEvent,
                [rival](HUD&, int32_t button) { AnswerFriend(rival, button); });
    hud->push(true);
}

void HomeInvitations::OnReceivedBoardcastBattle() const {
    auto& lobby = Service<LobbyController>();
    const UIBaseView* const screen = SceneManager::Instance().getScene()->GetUIHolder().Current();
    const auto& busy = Service<UIExtraData>().IgnoreGlobalInvite();
    const bool isBusy = screen && std::ranges::find(busy, screen->GetNode().Name()) != busy.end();
    if (isBusy || lobby.isShowingGlobalInviteHUD) return;
    HUD* const hud = HUDController::createHUD(LanguageMgr::getText("pvp/realtime/receive/title"),
                                              LanguageMgr::getText("pvp/realtime/receive/disc"),
                                              Def::kRealtimeInviteHUD, HUD::HUDType::kCustom);
    if (!hud) return;
    lobby.isShowingGlobalInviteHUD = true;
    hud->Listen(hud->OnAlertButtonDidClickEvent, [](HUD&, int32_t button) {
        if (button != HUD::kBtnTrue || !Def::HasTeamForPvp()) return;
        Def::PopPvpRequest(nullptr, PvpBattleMode::Global, {}, true);
    });
    hud->push(true);
}

}  // namespace ruvo
