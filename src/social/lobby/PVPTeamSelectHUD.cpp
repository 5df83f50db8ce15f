#include "social/lobby/PVPTeamSelectHUD.h"

#include "base/Services.h"
#include "base/Text.h"
#include "battle/scene/BattleAnalytics.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/ZeroLpHUD.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "economy/Purchases.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

namespace {

constexpr float resendInterval = 7;
/// Server error codes: the base is shielded, or the captive has already been released.
constexpr std::string_view shieldedError = "124", alreadyFreeError = "125";

}  // namespace

void PVPTeamSelectHUD::OnCreated() {
    HUD::OnCreated();
    selectTeam->OnItemNotEnough = [this] { Dismiss(); };
    Listen(btnFight->Clicked, [this] { OnClickFight(); });
    const host::Node* const cell =
        Def::CreateGameCell("Prefab/Cell/PVPBattlePairGridViewItem", *rectRivalInfo);
    detailInfo = cell ? cell->Get<PVPBattlePairGridViewItem>() : nullptr;
}

void PVPTeamSelectHUD::OnDestroyed() {
    auto& lobby = Service<LobbyController>();
    lobby.isShowingPvpTeamSelectHUD = lobby.isShowingRival = false;
    HUD::OnDestroyed();
}

void PVPTeamSelectHUD::setData(const Dictionary& data) {
    if (const auto holder = data.Get(kUiLayer)) currentUiHolder = *holder;
}

void PVPTeamSelectHUD::OnEnabled() {
    auto& lobby = Service<LobbyController>();
    ListenWhileEnabled(lobby.OnLobbyReceivedRival, [this](const std::shared_ptr<Friend>& newRival) {
        OnReceivedRival(newRival);
    });
    ListenWhileEnabled(lobby.OnLobbyReceivedInvitation,
                       [this](const NetLobbyInvitation* invitation) {
                           if (!invitation) OnInvitationRemoved();
                       });
    auto& bus = NotificationHelper::Instance();
    KeepWhileEnabled(bus.On(NotificationDef::kEventBattlePlayerBecomeDisconnect,
                            [this] { onRivalPlayerDisconnected(); }));
    KeepWhileEnabled(bus.On(NotificationDef::kEventWaitingQueuePush,
                            [this](int32_t count) { onWaitingQueueChanged(count); }));
}

void PVPTeamSelectHUD::Show() {
    HUD::Show();
    Service<LobbyController>().isShowingPvpTeamSelectHUD = true;
}

void PVPTeamSelectHUD::Dismiss() {
    if (!GetNode().IsActive()) return;
    HUD::Dismiss();
    if (IsRealTimeDuel()) Service<LobbyController>().QuitLobby();
    CloseResendPopup();
}

void PVPTeamSelectHUD::SetLobbySelectionMode(RivalPtr data, PvpBattleMode newMode,
                                             std::vector<std::string> newFilters, bool accept) {
    CloseResendPopup();
    selectMode = newMode;
    filters = std::move(newFilters);
    rival = std::move(data);
    // Shows the stakes again, in case a rival is found before the player has read them.
    constexpr float defaultHeight = 836, heightWithStakes = 900;
    stakesPanel->SetActive(IsRealTimeDuel());
    card->SetSize({card->Width(), IsRealTimeDuel() ? heightWithStakes : defaultHeight});
    if (!IsRealTimeDuel()) return RefreshView(State::SelectTeam);
    RefreshView(State::WaitRival);
    using enum LobbyController::LobbyMode;
    Service<LobbyController>().EnterLobby(selectMode == PvpBattleMode::Global ? Random : Friend,
                                          filters, accept);
}

void PVPTeamSelectHUD::RefreshView(State state) {
    currentState = state;
    const bool isWaiting = state == State::WaitRival;
    Service<LobbyController>().isShowingRival = !isWaiting;
    resendTime = resendInterval;
    btnCloseHUD->GetNode().SetActive(isWaiting || !IsRealTimeDuel());
    rectSearching->SetActive(isWaiting);
    txtTitle->SetTextKey(isWaiting ? "pvp/popup/rivalsearching/title"
                                   : "pvp/popup/rivalfound/title");
    if (isWaiting) {
        ShowWaitingText("");
        return selectTeam->Hide(false);
    }
    if (rival && detailInfo) {
        detailInfo->setContent(*rival, PVPBattlePairGridViewItem::DisplayMode::Info, false);
        // The score belongs to the team that guards the base. In a duel, the rival may choose a
        // different team.
        if (!IsRealTimeDuel()) detailInfo->ShowTeamPower(rival->TeamScore());
    }
    selectTeam->Show(false);
    ActiveSelectTeam(true);
    txtFightLabel->SetText(LanguageMgr::getText("pvp/realtime/fight"));
    if (!IsRealTimeDuel()) return;
    confirmFightTime = Service<StaticDataContainer>().GetGMSetting("PvpFightPrepareTime");
    UpdateCountdown();
}

void PVPTeamSelectHUD::OnFrame() {
    if (!IsRealTimeDuel()) return;
    const float seconds = Service<host::Clock>().DeltaTime();
    if (currentState == State::WaitRival) {
        resendTime -= seconds;
        if (resendTime <= 0 && selectMode == PvpBattleMode::Global) ResendInvite();
        return;
    }
    confirmFightTime -= seconds;
    if (currentState == State::SelectTeam) {
        UpdateCountdown();
        if (confirmFightTime <= 0) PrepareFightTimeUp();
    }
    // If the server still hasn't started or cancelled the battle, lets the player close the popup.
    constexpr float cancelTimeout = 10;
    const bool hasTimedOut =
        confirmFightTime < -cancelTimeout && Service<LobbyController>().IsInLobby();
    if (!hasTimedOut || btnCloseHUD->GetNode().IsActive()) return;
    HUDController::DismissLoadingHUD();
    btnCloseHUD->Show();
}

void PVPTeamSelectHUD::OnReceivedRival(RivalPtr newRival) {
    if (!IsRealTimeDuel()) return;
    rival = std::move(newRival);
    CloseResendPopup();
    RefreshView(State::SelectTeam);
}

void PVPTeamSelectHUD::OnInvitationRemoved() {
    // Another rival may have been found before the friend responded.
    if (currentState != State::WaitRival) return;
    const std::string invitedFriend = filters.empty() ? "" : filters.front();
    if (!Service<LobbyController>().IsWaitingForFriend(invitedFriend)) Dismiss();
}

void PVPTeamSelectHUD::ShowWaitingText(const std::string& queueText) {
    const bool isFriend = selectMode == PvpBattleMode::Friend && !filters.empty();
    const auto invitedFriend =
        isFriend ? Me().Friends().getFriendProfile(filters.front()) : nullptr;
    // Players who invite a friend have already seen the stakes.
    const std::string text =
        invitedFriend
            ? Format(LanguageMgr::getText("pvp/invitationFd/waiting"), invitedFriend->Alias())
            : LanguageMgr::getText("help/Realtime/6");
    txtWaitingCount->SetText(queueText + text);
}

void PVPTeamSelectHUD::onWaitingQueueChanged(int32_t count) {
    ShowWaitingText(Format(LanguageMgr::getText("pvp/realtime/waitingCount"), count) + "\n");
}

void PVPTeamSelectHUD::ResendInvite() {
    resendTime = resendInterval;
    if (resendHUD) return;
    const auto resendInvitation = [this] {
        resendTime = resendInterval;
        // Ignores errors, since the search continues anyway.
        Service<ServerLink>().send(C2SBoardcastInvitationPushRequest::Build(),
                                   [](const RequestFailure&) {});
    };
    resendHUD = ShowConfirmation(*this, "pvp/realtime/receive/title",
                                 LanguageMgr::getText("pvp/realtime/tryAgain"), resendInvitation,
                                 [this] { Dismiss(); });
}

void PVPTeamSelectHUD::CloseResendPopup() {
    if (const auto popup = std::exchange(resendHUD, nullptr)) popup->Dismiss();
}

void PVPTeamSelectHUD::UpdateCountdown() {
    txtFightLabel->SetText(
        Format(LanguageMgr::getText("pvp/realtime/fight_time"), std::max(0.0f, confirmFightTime)));
}

void PVPTeamSelectHUD::PrepareFightTimeUp() {
    currentState = State::TimeUp;
    ActiveSelectTeam(false);
    // The server then notifies both players that the duel is cancelled.
    Service<ServerLink>().send(C2SLobbyQuit::Build());
}

void PVPTeamSelectHUD::OnClickFight() {
    const RuvoList team = Def::GetSelectedTeamMembers(Me());
    if (Def::IsAnyKidnappedRuvo(team)) {
        return Def::PushHaveKidnappedRuvo("common/haveKidnapped", -1, false);
    }
    if (!Def::IsAnyZeroLpRuvo(team)) return SendFightRequest();
    // The popup may have been destroyed by the time the player answers.
    const host::Ref<PVPTeamSelectHUD> self = this;
    const auto startFight = [self] {
        if (self) self->SendFightRequest();
    };
    if (IsRealTimeDuel()) return Def::PushHaveZeroLpRuvo(startFight);
    Def::PushHaveZeroLpRuvo(startFight, [self] {
        if (self) self->DoViewZeroLpDetail();
    });
}

void PVPTeamSelectHUD::SendFightRequest() {
    const TeamManager& teams = Me().Teams();
    const Team* const team = teams.GetSelectedTeam();
    // While a question was open, the time may have run out or the rival may have left.
    if (currentState != State::SelectTeam || !team || team->GetMembersCount() == 0) return;
    auto& analytics = EngineAnalyticsManager::Instance();
    const auto sendRequest = [this](const auto& request) {
        const bool isSent = Service<ServerLink>().send(
            request, *this, [this](const RequestFailure& failure) { OnRequestFailed(failure); });
        if (isSent) currentState = State::WaitBattle;
    };
    switch (selectMode) {
        case PvpBattleMode::Aggression:
            analytics.GetRecordingEvent<PvpInvasionAnalytics>().rivalUID = filters.at(0);
            sendRequest(
                C2SLobbyEnterAggressionRequest::Build(filters.at(0), teams.LastSelectedTeam()));
            break;
        case PvpBattleMode::Revenge:
            analytics.GetRecordingEvent<PvpRescueAnalytics>().rivalUID = filters.at(0);
            sendRequest(C2SEnterResqueRequest::Build(filters.at(0), teams.LastSelectedTeam()));
            break;
        default: {
            auto& record = analytics.GetRecordingEvent<PvpRealtimeAnalytics>();
            record.rivalUID = rival ? rival->UniqueIdentitifer() : "";
            record.isFd = selectMode == PvpBattleMode::Friend;
            sendRequest(C2SBattleReady::Build(teams.LastSelectedTeam()));
            if (currentState != State::WaitBattle) break;
            HUDController::createLoadingHUD();
            Start(ShowRivalChoosingMessage());
        }
    }
    ActiveSelectTeam(currentState == State::SelectTeam);
}

host::Coroutine PVPTeamSelectHUD::ShowRivalChoosingMessage() {
    const std::string text =
        Format(LanguageMgr::getText("pvp/realtime/rivalChooses"), rival ? rival->Alias() : "");
    while (true) {
        // Waits first, because the rival may already have chosen a team. Repeats, because any
        // server message closes the loading indicator.
        co_await host::RealSeconds(1);
        const bool isWaiting =
            currentState == State::WaitBattle && Service<LobbyController>().IsInLobby();
        if (!isWaiting || btnCloseHUD->GetNode().IsActive()) co_return;
        if (HUD* const loadingHud = HUDController::createLoadingHUD())
            loadingHud->setContent("", text);
    }
}

void PVPTeamSelectHUD::DoViewZeroLpDetail() {
    const RuvoList zeroLpRuvos = Def::GetZeroLpRuvos(Def::GetSelectedTeamMembers(Me()));
    if (currentUiHolder && !zeroLpRuvos.empty()) {
        Def::PushCharacterInfoLayer(*currentUiHolder, zeroLpRuvos.front(), zeroLpRuvos, false);
    }
    Dismiss();
}

void PVPTeamSelectHUD::OnRequestFailed(const RequestFailure& failure) {
    if (currentState != State::WaitBattle) return;
    currentState = State::SelectTeam;
    ActiveSelectTeam(true);
    if (failure.code != shieldedError && failure.code != alreadyFreeError) return;
    // The server would reject any other team, too. Closes the popup and refreshes the list of
    // opponents behind it.
    Dismiss();
    if (failure.code == shieldedError) return Service<LobbyController>().Search(false);
    Service<ServerLink>().send(C2SSearchResqueRequest::Build(-1));
}

void PVPTeamSelectHUD::onRivalPlayerDisconnected() {
    auto& lobby = Service<LobbyController>();
    // Ignores disconnects after the battle has started, since it continues without the rival.
    // Earlier disconnects may be reported before the rival is shown.
    if (currentState == State::RivalLeft || !IsRealTimeDuel() || !lobby.IsInLobby()) return;
    lobby.isShowingRival = true;
    CloseResendPopup();
    const bool hasTimedOut = std::exchange(currentState, State::RivalLeft) == State::TimeUp;
    if (!hasTimedOut) {
        lobby.QuitLobby();
        ActiveSelectTeam(false);
    }
    ShowMessage(
        "battle/pvp/rivalDC/title",
        LanguageMgr::getText(hasTimedOut ? "pvp/realtime/timeout/desc" : "battle/pvp/rivalDC/disc"),
        [self = host::Ref(this), hasTimedOut] {
            if (self) self->ContinueAfterRivalLeft(!hasTimedOut);
        });
}

void PVPTeamSelectHUD::ContinueAfterRivalLeft(bool canSearchAgain) {
    if (selectMode != PvpBattleMode::Global || !canSearchAgain) return Dismiss();
    SetLobbySelectionMode(nullptr, PvpBattleMode::Global, {}, false);
}

void PVPRealtimeInviteHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnYes->Clicked, [this] { OnAlertButtonDidClickEvent(*this, kBtnTrue); });
    Listen(btnNo->Clicked, [this] { OnAlertButtonDidClickEvent(*this, kBtnFalse); });
}

void PVPRealtimeInviteHUD::OnDestroyed() {
    // The popup may also be destroyed together with its scene, without an answer.
    Service<LobbyController>().isShowingGlobalInviteHUD = false;
    HUD::OnDestroyed();
}

void PVPRealtimeInviteHUD::setContent(std::string_view title, std::string_view desc) {
    txtTitle->SetText(title);
    txtDesc->SetText(desc);
}

bool Def::HasTeamForPvp(bool canGoTeamEdit) {
    const Player& player = Me();
    if (!IsAllTeamHaveKidnap(player.Ruvos(), player.Teams())) return true;
    PushHaveKidnappedRuvo("common/haveKidnapped/allTeam", -1, canGoTeamEdit);
    return false;
}

void Def::ConfirmFullCamp(host::Component& owner, std::function<void()> onConfirm) {
    if (!IsInventoryFull(InventoryType::Couple, false)) return onConfirm();
    const char* const text =
        CanBuyInventorySpace(InventoryType::Couple) ? "aggression/campFull" : "pvp/campFull";
    ShowConfirmation(owner, "common/warning", LanguageMgr::getText(text), std::move(onConfirm),
                     {{CommonHUD::kYesText, LanguageMgr::getText("pvp/realtime/fight")},
                      {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")}});
}

std::string Def::AppendDuelStakes(std::string message) {
    message += "\n" + LanguageMgr::getText("help/Realtime/6");
    if (!IsInventoryFull(InventoryType::Couple, false)) return message;
    return message + "\n" + LanguageMgr::getText("pvp/campFull");
}

void Def::PopPvpRequest(PVPTeamSelectHUD::RivalPtr rival, PVPTeamSelectHUD::PvpBattleMode mode,
                        std::vector<std::string> filters, bool accept, const Dictionary& data) {
    if (Service<LobbyController>().isShowingRival) return;
    auto* popup = HUDController::Instance().findHUD<ruvo::PVPTeamSelectHUD>();
    if (popup) {
        popup->push(true);
    } else {
        popup = OpenPopup<ruvo::PVPTeamSelectHUD>(data);
    }
    if (popup) popup->SetLobbySelectionMode(std::move(rival), mode, std::move(filters), accept);
}

}  // namespace ruvo
