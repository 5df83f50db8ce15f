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
    ListenWhileEnabled(lobby.OnLobbyReceivedRival,
                       [this](const std::shared_ptr<Friend>& found) { OnReceivedRival(found); });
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
    if (IsRealTime()) Service<LobbyController>().QuitLobby();
    CloseResendPopup();
}

void PVPTeamSelectHUD::SetLobbySelectionMode(Rival data, PvpBattleMode newMode,
                                             std::vector<std::string> newFilters, bool accept) {
    CloseResendPopup();
    selectMode = newMode;
    filters = std::move(newFilters);
    rival = std::move(data);
    // Shows the stakes again, in case a rival is found before the player has read them.
    constexpr float usual = 836, withStake = 900;
    stake->SetActive(IsRealTime());
    card->SetSize({card->Width(), IsRealTime() ? withStake : usual});
    if (!IsRealTime()) return RefreshView(State::SelectTeam);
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
    btnCloseHUD->GetNode().SetActive(isWaiting || !IsRealTime());
    rectSearching->SetActive(isWaiting);
    txtTitle->SetLangKey(isWaiting ? "pvp/popup/rivalsearching/title"
                                   : "pvp/popup/rivalfound/title");
    if (isWaiting) {
        ShowWaitingText("");
        return selectTeam->Hide(false);
    }
    if (rival && detailInfo) {
        detailInfo->setContent(*rival, PVPBattlePairGridViewItem::DisplayMode::Info, false);
        // The score belongs to the team that guards the base. In a duel, the rival may choose a
        // different team.
        if (!IsRealTime()) detailInfo->ShowTeamPower(rival->TeamScore());
    }
    selectTeam->Show(false);
    ActiveSelectTeam(true);
    txtFightLabel->SetText(LanguageMgr::getText("pvp/realtime/fight"));
    if (!IsRealTime()) return;
    confirmFightTime = Service<StaticDataContainer>().GetGMSetting("PvpFightPrepareTime");
    ShowTimeLeft();
}

void PVPTeamSelectHUD::OnFrame() {
    if (!IsRealTime()) return;
    const float seconds = Service<host::Clock>().DeltaTime();
    if (currentState == State::WaitRival) {
        resendTime -= seconds;
        if (resendTime <= 0 && selectMode == PvpBattleMode::Global) ResendInvite();
        return;
    }
    confirmFightTime -= seconds;
    if (currentState == State::SelectTeam) {
        ShowTimeLeft();
        if (confirmFightTime <= 0) PrepareFightTimeUp();
    }
    // If the server still hasn't started or cancelled the battle, lets the player close the popup.
    constexpr float patience = 10;
    const bool isForgotten = confirmFightTime < -patience && Service<LobbyController>().IsInLobby();
    if (!isForgotten || btnCloseHUD->GetNode().IsActive()) return;
    HUDController::DismissLoadingHUD();
    btnCloseHUD->Show();
}

void PVPTeamSelectHUD::OnReceivedRival(Rival found) {
    if (!IsRealTime()) return;
    rival = std::move(found);
    CloseResendPopup();
    RefreshView(State::SelectTeam);
}

void PVPTeamSelectHUD::OnInvitationRemoved() {
    // Another rival may have been found before the friend responded.
    if (currentState != State::WaitRival) return;
    const std::string awaited = filters.empty() ? "" : filters.front();
    if (!Service<LobbyController>().IsWaitingFor(awaited)) Dismiss();
}

void PVPTeamSelectHUD::ShowWaitingText(const std::string& queue) {
    const bool isFriend = selectMode == PvpBattleMode::Friend && !filters.empty();
    const auto invited = isFriend ? Me().Friends().getFriendProfile(filters.front()) : nullptr;
    // Players who invite a friend have already seen the stakes.
    const std::string text =
        invited ? Format(LanguageMgr::getText("pvp/invitationFd/waiting"), invited->Alias())
                : LanguageMgr::getText("help/Realtime/6");
    txtWaitingCount->SetText(queue + text);
}

void PVPTeamSelectHUD::onWaitingQueueChanged(int32_t count) {
    ShowWaitingText(Format(LanguageMgr::getText("pvp/realtime/waitingCount"), count) + "\n");
}

void PVPTeamSelectHUD::ResendInvite() {
    resendTime = resendInterval;
    if (resendHUD) return;
    const auto callAgain = [this] {
        resendTime = resendInterval;
        // Ignores errors, since the search continues anyway.
        Service<ServerLink>().send(C2SBoardcastInvitationPushRequest::Build(),
                                   [](const RequestFailure&) {});
    };
    resendHUD = ShowConfirmation(*this, "pvp/realtime/receive/title",
                                 LanguageMgr::getText("pvp/realtime/tryAgain"), callAgain,
                                 [this] { Dismiss(); });
}

void PVPTeamSelectHUD::CloseResendPopup() {
    if (const auto question = std::exchange(resendHUD, nullptr)) question->Dismiss();
}

void PVPTeamSelectHUD::ShowTimeLeft() {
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
    const RuvoList team = Def::GetSelectedRuvos(Me());
    if (Def::IsAnyKidnappedRuvo(team)) {
        return Def::PushHaveKidnappedRuvo("common/haveKidnapped", -1, false);
    }
    if (!Def::IsAnyZeroLpRuvo(team)) return SendFightRequest();
    // The popup may have been destroyed by the time the player answers.
    const host::Ref<PVPTeamSelectHUD> self = this;
    const auto fight = [self] {
        if (self) self->SendFightRequest();
    };
    if (IsRealTime()) return Def::PushHaveZeroLpRuvo(fight);
    Def::PushHaveZeroLpRuvo(fight, [self] {
        if (self) self->DoViewZeroLpDetail();
    });
}

void PVPTeamSelectHUD::SendFightRequest() {
    const TeamManager& teams = Me().Teams();
    const Team* const team = teams.GetSelectedTeam();
    // While a question was open, the time may have run out or the rival may have left.
    if (currentState != State::SelectTeam || !team || team->GetMembersCount() == 0) return;
    auto& analytics = EngineAnalyticsManager::Instance();
    const auto ask = [this](const auto& request) {
        const bool isSent = Service<ServerLink>().send(
            request, *this, [this](const RequestFailure& failure) { OnRequestFailed(failure); });
        if (isSent) currentState = State::WaitBattle;
    };
    switch (selectMode) {
        case PvpBattleMode::Aggression:
            analytics.GetRecordingEvent<PvpInvasionAnalytics>().rivalUID = filters.at(0);
            ask(C2SLobbyEnterAggressionRequest::Build(filters.at(0), teams.LastSelectedTeam()));
            break;
        case PvpBattleMode::Revenge:
            analytics.GetRecordingEvent<PvpRescueAnalytics>().rivalUID = filters.at(0);
            ask(C2SEnterResqueRequest::Build(filters.at(0), teams.LastSelectedTeam()));
            break;
        default: {
            auto& record = analytics.GetRecordingEvent<PvpRealtimeAnalytics>();
            record.rivalUID = rival ? rival->UniqueIdentitifer() : "";
            record.isFd = selectMode == PvpBattleMode::Friend;
            ask(C2SBattleReady::Build(teams.LastSelectedTeam()));
            if (currentState != State::WaitBattle) break;
            HUDController::createLoadingHUD();
            Start(ShowRivalChoosingMessage());
        }
    }
    ActiveSelectTeam(currentState == State::SelectTeam);
}

host::Routine PVPTeamSelectHUD::ShowRivalChoosingMessage() {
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
    const RuvoList tired = Def::GetZeroLpRuvos(Def::GetSelectedRuvos(Me()));
    if (currentUiHolder && !tired.empty()) {
        Def::PushCharacterInfoLayer(*currentUiHolder, tired.front(), tired, false);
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
    if (currentState == State::RivalGone || !IsRealTime() || !lobby.IsInLobby()) return;
    lobby.isShowingRival = true;
    CloseResendPopup();
    const bool isLate = std::exchange(currentState, State::RivalGone) == State::TimeUp;
    if (!isLate) {
        lobby.QuitLobby();
        ActiveSelectTeam(false);
    }
    ShowMessage(
        "battle/pvp/rivalDC/title",
        LanguageMgr::getText(isLate ? "pvp/realtime/timeout/desc" : "battle/pvp/rivalDC/disc"),
        [self = host::Ref(this), isLate] {
            if (self) self->ContinueAfterRivalLeft(!isLate);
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
    const Player& me = Me();
    if (!IsAllTeamHaveKidnap(me.Ruvos(), me.Teams())) return true;
    PushHaveKidnappedRuvo("common/haveKidnapped/allTeam", -1, canGoTeamEdit);
    return false;
}

void Def::ConfirmFullCamp(host::Component& owner, std::function<void()> fight) {
    if (!IsInventoryFull(InventoryType::Couple, false)) return fight();
    const char* const text =
        CanBuySpace(InventoryType::Couple) ? "aggression/campFull" : "pvp/campFull";
    ShowConfirmation(owner, "common/warning", LanguageMgr::getText(text), std::move(fight),
                     {{CommonHUD::kYesText, LanguageMgr::getText("pvp/realtime/fight")},
                      {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")}});
}

std::string Def::AddDuelStakes(std::string question) {
    question += "\n" + LanguageMgr::getText("help/Realtime/6");
    if (!IsInventoryFull(InventoryType::Couple, false)) return question;
    return question + "\n" + LanguageMgr::getText("pvp/campFull");
}

void Def::PopPvpRequest(PVPTeamSelectHUD::Rival rival, PVPTeamSelectHUD::PvpBattleMode mode,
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
