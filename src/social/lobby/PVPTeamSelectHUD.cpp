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
#include "ui/model/PopupLink.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

namespace {

constexpr float callAgainAfter = 7;
/// The server's numbers for a base that has a shield, and for a captive who is free.
constexpr std::string_view shielded = "124", alreadyFree = "125";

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
    CloseResendQuestion();
}

void PVPTeamSelectHUD::SetLobbySelectionMode(Rival data, PvpBattleMode newMode,
                                             std::vector<std::string> newFilters, bool accept) {
    CloseResendQuestion();
    selectMode = newMode;
    filters = std::move(newFilters);
    rival = std::move(data);
    // A rival may come before anybody has read it in the search.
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
    resendTime = callAgainAfter;
    btnCloseHUD->GetNode().SetActive(isWaiting || !IsRealTime());
    rectSearching->SetActive(isWaiting);
    txtTitle->SetLangKey(isWaiting ? "pvp/popup/rivalsearching/title"
                                   : "pvp/popup/rivalfound/title");
    if (isWaiting) {
        ShowWaiting("");
        return selectTeam->Hide(false);
    }
    if (rival && detailInfo) {
        detailInfo->setContent(*rival, PVPBattlePairGridViewItem::DisplayMode::Info, false);
        // A base is guarded by the first team, but for a duel any may be chosen.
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
    // The server should have begun the battle or ended the meeting by now.
    constexpr float patience = 10;
    const bool isForgotten = confirmFightTime < -patience && Service<LobbyController>().IsInLobby();
    if (!isForgotten || btnCloseHUD->GetNode().IsActive()) return;
    HUDController::DismissLoadingHUD();
    btnCloseHUD->Show();
}

void PVPTeamSelectHUD::OnReceivedRival(Rival found) {
    if (!IsRealTime()) return;
    rival = std::move(found);
    CloseResendQuestion();
    RefreshView(State::SelectTeam);
}

void PVPTeamSelectHUD::OnInvitationRemoved() {
    // Somebody else may have come before the friend's answer.
    if (currentState != State::WaitRival) return;
    const std::string awaited = filters.empty() ? "" : filters.front();
    if (!Service<LobbyController>().IsWaitingFor(awaited)) Dismiss();
}

void PVPTeamSelectHUD::ShowWaiting(const std::string& queue) {
    const bool isFriend = selectMode == PvpBattleMode::Friend && !filters.empty();
    const auto invited = isFriend ? Me().Friends().getFriendProfile(filters.front()) : nullptr;
    // Who invites a friend has read before what is at stake.
    const std::string text =
        invited ? Format(LanguageMgr::getText("pvp/invitationFd/waiting"), invited->Alias())
                : LanguageMgr::getText("help/Realtime/6");
    txtWaitingCount->SetText(queue + text);
}

void PVPTeamSelectHUD::onWaitingQueueChanged(int32_t count) {
    ShowWaiting(Format(LanguageMgr::getText("pvp/realtime/waitingCount"), count) + "\n");
}

void PVPTeamSelectHUD::ResendInvite() {
    resendTime = callAgainAfter;
    if (resendHUD) return;
    const auto callAgain = [this] {
        resendTime = callAgainAfter;
        // When the call is refused, the search goes on.
        Service<ServerLink>().send(C2SBoardcastInvitationPushRequest::Build(),
                                   [](const Refusal&) {});
    };
    resendHUD =
        Ask(*this, "pvp/realtime/receive/title", LanguageMgr::getText("pvp/realtime/tryAgain"),
            callAgain, [this] { Dismiss(); });
}

void PVPTeamSelectHUD::CloseResendQuestion() {
    if (const auto question = std::exchange(resendHUD, nullptr)) question->Dismiss();
}

void PVPTeamSelectHUD::ShowTimeLeft() {
    txtFightLabel->SetText(
        Format(LanguageMgr::getText("pvp/realtime/fight_time"), std::max(0.0f, confirmFightTime)));
}

void PVPTeamSelectHUD::PrepareFightTimeUp() {
    currentState = State::TimeUp;
    ActiveSelectTeam(false);
    // The server then tells both that the meeting is over.
    Service<ServerLink>().send(C2SLobbyQuit::Build());
}

void PVPTeamSelectHUD::OnClickFight() {
    const RuvoList team = Def::GetSelectedRuvos(Me());
    if (Def::IsAnyKidnappedRuvo(team)) {
        return Def::PushHaveKidnappedRuvo("common/haveKidnapped", -1, false);
    }
    if (!Def::IsAnyZeroLpRuvo(team)) return SendFightRequest();
    // The popup may be gone when the player answers.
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
    // While a question was open, the time may have run out or the rival may have gone.
    if (currentState != State::SelectTeam || !team || team->GetMembersCount() == 0) return;
    auto& analytics = EngineAnalyticsManager::Instance();
    const auto ask = [this](const auto& request) {
        const bool isSent = Service<ServerLink>().send(
            request, *this, [this](const Refusal& refusal) { OnRefused(refusal); });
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
            Start(TellThatRivalChooses());
        }
    }
    ActiveSelectTeam(currentState == State::SelectTeam);
}

host::Routine PVPTeamSelectHUD::TellThatRivalChooses() {
    const std::string text =
        Format(LanguageMgr::getText("pvp/realtime/rivalChooses"), rival ? rival->Alias() : "");
    while (true) {
        // At first, since the rival may have chosen already. Later, since any message takes the
        // sign away.
        co_await host::RealSeconds(1);
        const bool isWaiting =
            currentState == State::WaitBattle && Service<LobbyController>().IsInLobby();
        if (!isWaiting || btnCloseHUD->GetNode().IsActive()) co_return;
        if (HUD* const sign = HUDController::createLoadingHUD()) sign->setContent("", text);
    }
}

void PVPTeamSelectHUD::DoViewZeroLpDetail() {
    const RuvoList tired = Def::GetZeroLpRuvos(Def::GetSelectedRuvos(Me()));
    if (currentUiHolder && !tired.empty()) {
        Def::PushCharacterInfoLayer(*currentUiHolder, tired.front(), tired, false);
    }
    Dismiss();
}

void PVPTeamSelectHUD::OnRefused(const Refusal& refusal) {
    if (currentState != State::WaitBattle) return;
    currentState = State::SelectTeam;
    ActiveSelectTeam(true);
    if (refusal.code != shielded && refusal.code != alreadyFree) return;
    // No other team could fight there, either. The screen behind then shows who is left.
    Dismiss();
    if (refusal.code == shielded) return Service<LobbyController>().Search(false);
    Service<ServerLink>().send(C2SSearchResqueRequest::Build(-1));
}

void PVPTeamSelectHUD::onRivalPlayerDisconnected() {
    auto& lobby = Service<LobbyController>();
    // Once the battle has begun, it goes on without the rival. Before the two have met, the server
    // may know already who is gone.
    if (currentState == State::RivalGone || !IsRealTime() || !lobby.IsInLobby()) return;
    lobby.isShowingRival = true;
    CloseResendQuestion();
    const bool isLate = std::exchange(currentState, State::RivalGone) == State::TimeUp;
    if (!isLate) {
        lobby.QuitLobby();
        ActiveSelectTeam(false);
    }
    Tell("battle/pvp/rivalDC/title",
         LanguageMgr::getText(isLate ? "pvp/realtime/timeout/desc" : "battle/pvp/rivalDC/disc"),
         [self = host::Ref(this), isLate] {
             if (self) self->GoOnWithoutRival(!isLate);
         });
}

void PVPTeamSelectHUD::GoOnWithoutRival(bool canSearchAgain) {
    if (selectMode != PvpBattleMode::Global || !canSearchAgain) return Dismiss();
    SetLobbySelectionMode(nullptr, PvpBattleMode::Global, {}, false);
}

void PVPRealtimeInviteHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnYes->Clicked, [this] { OnAlertButtonDidClickEvent(*this, kBtnTrue); });
    Listen(btnNo->Clicked, [this] { OnAlertButtonDidClickEvent(*this, kBtnFalse); });
}

void PVPRealtimeInviteHUD::OnDestroyed() {
    // Also when it goes unanswered, with its scene.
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

void Def::FightForCaptive(host::Component& asker, std::function<void()> fight) {
    if (!IsInventoryFull(InventoryType::Couple, false)) return fight();
    const char* const text =
        CanGrow(InventoryType::Couple) ? "aggression/campFull" : "pvp/campFull";
    Ask(asker, "common/warning", LanguageMgr::getText(text), std::move(fight),
        {{CommonHUD::kYesText, LanguageMgr::getText("pvp/realtime/fight")},
         {CommonHUD::kNoText, LanguageMgr::getText("common/cancel")}});
}

std::string Def::DuelQuestion(std::string question) {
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
