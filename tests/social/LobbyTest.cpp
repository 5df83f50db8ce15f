#include <gmock/gmock.h>

#include "connection/answers/Handlers.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "home/HomeInvitations.h"
#include "player/model/ProfileManager.h"
#include "practice-server/RequestError.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/FriendsManager.h"
#include "tests/screens/GameWithServer.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/BodyText.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {
namespace {

using practice::RequestError;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using enum Friend::FriendRelationShip;

/// The steps of a player who looks for duels, and simulated messages from the server. The player's
/// requests are only recorded.
struct LobbySteps {
    using Mode = PVPTeamSelectHUD::PvpBattleMode;

    /// Makes Hana and Bolt friends of the player.
    void StartRecording() {
        auto& link = Service<ServerLink>();
        link.isConnected = [] { return true; };
        link.sendMessage = [this](InnerGamePacketType type, const MessageBody& body) {
            sentRequests.push_back(FindCatalogueEntry(type)->name);
            sentBodies.push_back(FormatBodyText(body));
        };
        Me().Friends().addFriends({MakeFriend("Hana"), MakeFriend("Bolt")});
    }
    /// Creates a friend whose ID is the same as their name.
    static std::shared_ptr<Friend> MakeFriend(const std::string& name) {
        ProfileValues card;
        card.uniqueId = card.alias = name;
        card.defaultPetId = 5;
        return std::make_shared<Friend>(card, kRelationAcept, true);
    }

    // The player's steps

    static constexpr bool isAccepting = false;
    static void SearchRival() { Def::PopPvpRequest(nullptr, Mode::Global, {}, isAccepting); }
    static void Invite(const std::string& name) {
        Def::PopPvpRequest(nullptr, Mode::Friend, {name}, isAccepting);
    }
    static void PrepareInvasionOf(const std::string& name) {
        Def::PopPvpRequest(MakeFriend(name), Mode::Aggression, {name}, isAccepting);
    }
    static void AcceptInvitationFrom(const std::string& name) {
        ReceiveInvitation(name);
        TapPopupButton("BtnYes");
    }
    static void TapPopupButton(std::string_view button) {
        Wait(0.5);
        host::Finger().Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        Wait(0.3);
    }
    static void TapInTeamPopup(const std::string& path) {
        Wait(0.5);
        host::Finger().Tap("PVPTeamSelectHUD/Bg/" + path);
    }
    static void ChoosePreviousTeam() { TapInTeamPopup("TeamSelect/TeamIdx/btnPre"); }
    static void TapFight() { TapInTeamPopup("TeamSelect/btnFight"); }
    static void CloseTeamPopup() { TapInTeamPopup("BtnCloseHUD"); }
    static void Wait(double seconds) { host::Application::Current().RunFor(seconds); }

    // The server's messages

    static void PostEvent(std::string_view event, const AnyRef& data = {}) {
        NotificationHelper::Instance().notice(event, data);
    }
    static void FindRival(const std::string& name) {
        PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer,
                  NetLobbyInvitation{MakeFriend(name)});
    }
    /// Searches for a random rival, and finds the given one. The player then has to choose a team.
    static void PrepareDuelWith(const std::string& name) {
        SearchRival();
        FindRival(name);
    }
    static void LoseRival() { PostEvent(NotificationDef::kEventBattlePlayerBecomeDisconnect); }
    static void ReceiveInvitation(const std::string& name) {
        onSocketReceivedLobbyInvitation({{Me().Friends().getFriendProfile(name)}});
    }
    /// Simulates a friend declining or withdrawing an invitation.
    static void ReceiveRejection(const std::string& name) {
        onSocketReceivedRejectRoomResponse({{Me().Friends().getFriendProfile(name)}});
    }
    static void FailOldestRequest(RequestError error) {
        Service<ServerLink>().pendingRequests.FailOldest(
            {std::to_string(static_cast<int32_t>(error))});
        // Every server message closes the loading popup.
        HUDController::DismissLoadingHUD();
    }

    /// Returns the names of all requests since the last call.
    std::vector<std::string_view> TakeSentRequests() { return std::exchange(sentRequests, {}); }
    static bool HasInvitation(const std::string& name) {
        return Service<LobbyController>().HasInvitation(name);
    }
    static PVPTeamSelectHUD* GetTeamPopup() {
        return HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    }
    static std::string GetWaitingText() {
        return GetTeamPopup()
            ->GetNode()
            .Find("Bg/Searching/txtWaitingCount")
            ->Get<UIText>()
            ->GetText();
    }
    /// Returns the text of the first open message or question, or an empty string if there is none.
    static std::string GetPopupText() {
        auto* const popup = HUDController::Instance().findHUD<CommonHUD>();
        if (!popup) return "";
        return popup->GetNode()
            .Find("Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    }

    std::vector<std::string_view> sentRequests;
    /// The bodies of all requests, as JSON.
    std::vector<std::string> sentBodies;
};

/// A fixture without a server.
struct Lobby : GameWithData, LobbySteps {
    Lobby() {
        SignIn();
        Service<ServerLink>().showLoadingIndicator = [] { HUDController::createLoadingHUD(); };
        StartRecording();
        Team team(firstTeam);
        team.UpdateMember({"r1", "r2", "r3"});
        Me().Teams().SetTeam({team});
        host::CreateNode<HomeInvitations>("Invitations");
        app.AdvanceFrame();
    }
    /// Returns the text of the loading popup, or `std::nullopt` if there is none.
    static std::optional<std::string> GetLoadingText() {
        const auto* const popup = Service<host::Scenes>().FindComponent<LoadingHUD>();
        if (!popup) return std::nullopt;
        return popup->GetNode().Find("Text")->Get<UIText>()->GetText();
    }

    static constexpr int32_t firstTeam = 0;
    /// The seconds until the game asks whether to invite everyone, and asks again.
    static constexpr double questionInterval = 7;
    /// The seconds that players have to choose a team, and that they then wait for the battle.
    static constexpr double timeToChoose = 20, timeToStart = 10;
};

TEST_F(Lobby, InvitationIsSentToChosenFriend) {
    Invite("Hana");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby"));
    // Mode 1 is for duels between friends.
    EXPECT_THAT(sentBodies, ElementsAre(HasSubstr(R"("mode":1,"filter":["Hana"],"accept":false)")));
}

TEST_F(Lobby, InvitingFriendShowsWhomPlayerIsWaitingFor) {
    Invite("Hana");
    EXPECT_EQ(GetWaitingText(), "Waiting for Hana…");
    EXPECT_EQ(GetLoadingText(), std::nullopt) << "the popup would cover the text";
}

TEST_F(Lobby, DeclinedInvitationEndsWaiting) {
    Invite("Hana");
    TakeSentRequests();
    ReceiveRejection("Hana");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_EQ(GetPopupText(), "Hana can't play right now.");
    EXPECT_THAT(TakeSentRequests(), Contains("kQuitLobby"));
}

TEST_F(Lobby, OtherFriendCannotDeclineInvitation) {
    Invite("Hana");
    ReceiveRejection("Bolt");
    EXPECT_NE(GetTeamPopup(), nullptr);
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby"));
}

TEST_F(Lobby, DeclineIsReportedOnceIfServerSendsTwoMessages) {
    Invite("Hana");
    // Some servers also report a declined invitation as if the rival had left after matchmaking.
    LoseRival();
    ReceiveRejection("Hana");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");
    TapPopupButton("BtnConfirm");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_EQ(GetTeamPopup(), nullptr);
}

TEST_F(Lobby, SearchShowsStakes) {
    SearchRival();
    EXPECT_EQ(GetWaitingText(), LanguageMgr::getText("help/Realtime/6"));
}

TEST_F(Lobby, SearchShowsNumberOfWaitingPlayers) {
    SearchRival();
    PostEvent(NotificationDef::kEventWaitingQueuePush, 3);
    EXPECT_EQ(GetWaitingText(), "Players waiting: 3\n" + LanguageMgr::getText("help/Realtime/6"));
}

TEST_F(Lobby, FailedSearchLeavesLobby) {
    SearchRival();
    ASSERT_NE(GetTeamPopup(), nullptr);
    FailOldestRequest(RequestError::InvalidState);
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));
}

TEST_F(Lobby, FailedInvitationLeavesLobby) {
    Invite("Hana");
    ASSERT_NE(GetTeamPopup(), nullptr);
    FailOldestRequest(RequestError::NotAFriend);
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));
}

TEST_F(Lobby, FailedAcceptanceAlsoRejectsInvitation) {
    AcceptInvitationFrom("Hana");
    ASSERT_NE(GetTeamPopup(), nullptr);
    FailOldestRequest(RequestError::NotAFriend);
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kRejectInvitation", "kQuitLobby"))
        << "otherwise, the friend would keep waiting";
}

TEST_F(Lobby, AcceptingWithoutTeamRejectsInvitation) {
    Me().Teams().SetTeam({});
    AcceptInvitationFrom("Hana");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kRejectInvitation"))
        << "otherwise, the friend would keep waiting";
}

TEST_F(Lobby, FriendCanInviteAgainAfterPlayerLeavesDuel) {
    AcceptInvitationFrom("Hana");
    GetTeamPopup()->Dismiss();
    EXPECT_FALSE(HasInvitation("Hana"));
    ReceiveInvitation("Hana");
    EXPECT_TRUE(HasInvitation("Hana"));
    EXPECT_THAT(GetPopupText(), HasSubstr("Hana"));
}

TEST_F(Lobby, WithdrawnInvitationKeepsOthers) {
    ReceiveInvitation("Hana");
    ReceiveInvitation("Bolt");
    ReceiveRejection("Bolt");
    EXPECT_FALSE(HasInvitation("Bolt"));
    EXPECT_TRUE(HasInvitation("Hana"));
}

TEST_F(Lobby, LeavingLobbyKeepsReceivedInvitations) {
    ReceiveInvitation("Hana");
    Service<LobbyController>().QuitLobby();
    EXPECT_THAT(GetPopupText(), HasSubstr("Hana"));
    EXPECT_TRUE(HasInvitation("Hana"));
}

TEST_F(Lobby, OnlyFriendsCanInvite) {
    const std::pair<const char*, Friend::FriendRelationShip> strangers[] = {
        {"a stranger", kRelationUnknown},
        {"a player who hasn't answered a friend request", kRelationRequest},
        {"a player whose friend request hasn't been answered", kRelationWaiting}};
    const auto hana = Me().Friends().getFriendProfile("Hana");
    for (const auto& [description, relationship] : strangers) {
        SCOPED_TRACE(description);
        hana->SetRelationShip(relationship);
        ReceiveInvitation("Hana");
        EXPECT_FALSE(HasInvitation("Hana"));
    }
    hana->SetRelationShip(kRelationAcept);
    ReceiveInvitation("Hana");
    EXPECT_TRUE(HasInvitation("Hana"));
}

TEST_F(Lobby, RejectionByStrangerIsIgnored) {
    Me().Friends().getFriendProfile("Hana")->SetRelationShip(kRelationUnknown);
    ReceiveRejection("Hana");
    EXPECT_EQ(GetPopupText(), "");
}

TEST_F(Lobby, FormerFriendCanWithdrawInvitation) {
    ReceiveInvitation("Hana");
    Me().Friends().getFriendProfile("Hana")->SetRelationShip(kRelationUnknown);
    ReceiveRejection("Hana");
    EXPECT_FALSE(HasInvitation("Hana"));
}

TEST_F(Lobby, InvitationsAreRejectedDuringTutorials) {
    Service<PopupTutorialMgr>().StartTutorial(PopupTutorialMgr::PopupTutorialType::CoupleTutorial);
    ReceiveInvitation("Hana");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kRejectInvitation"));
    EXPECT_THAT(sentBodies, ElementsAre(HasSubstr(R"("uuid":"Hana")")));
}

TEST_F(Lobby, LongSearchOffersToInviteEveryone) {
    SearchRival();
    Wait(questionInterval - 1);
    EXPECT_EQ(GetPopupText(), "");
    Wait(1.5);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("pvp/realtime/tryAgain"));
    TapPopupButton("BtnYes");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kBoardcastInvitationPushRequest"));
}

TEST_F(Lobby, SearchContinuesIfInvitingEveryoneFails) {
    SearchRival();
    Wait(questionInterval + 1);
    TapPopupButton("BtnYes");
    FailOldestRequest(RequestError::TooManyInvitations);
    EXPECT_NE(GetTeamPopup(), nullptr);
    Wait(questionInterval + 1);
    EXPECT_NE(GetPopupText(), "") << "the game should ask again";
}

TEST_F(Lobby, OpenQuestionIsNotRepeated) {
    SearchRival();
    Wait(2.5 * questionInterval);
    TapPopupButton("BtnYes");
    EXPECT_EQ(GetPopupText(), "");
}

TEST_F(Lobby, QuestionClosesWhenRivalIsFound) {
    SearchRival();
    Wait(questionInterval + 1);
    EXPECT_NE(GetPopupText(), "");
    FindRival("Hana");
    EXPECT_EQ(GetPopupText(), "");
}

TEST_F(Lobby, DuelIsCancelledIfPlayerChoosesNoTeamInTime) {
    PrepareDuelWith("Hana");
    TakeSentRequests();
    Wait(timeToChoose - 1);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    Wait(2);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kQuitLobby"));
}

TEST_F(Lobby, CancelledDuelCannotBeStarted) {
    PrepareDuelWith("Hana");
    Wait(timeToChoose + 1);
    TakeSentRequests();
    TapFight();
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(Lobby, SearchEndsIfPlayerTookTooLong) {
    PrepareDuelWith("Hana");
    Wait(timeToChoose + 1);
    // The server responds with the same message as if the rival had left.
    LoseRival();
    EXPECT_EQ(GetPopupText(), "You took too long to choose a team.");
    TapPopupButton("BtnConfirm");
    EXPECT_EQ(GetTeamPopup(), nullptr);
}

TEST_F(Lobby, RivalCanWithdrawInvitationAfterCancelledDuel) {
    PrepareDuelWith("Hana");
    Wait(timeToChoose + 1);
    LoseRival();
    ReceiveInvitation("Hana");
    EXPECT_TRUE(HasInvitation("Hana"));
    ReceiveRejection("Hana");
    EXPECT_FALSE(HasInvitation("Hana"));
}

TEST_F(Lobby, LateSearchErrorDoesNotEndDuel) {
    PrepareDuelWith("Hana");
    FailOldestRequest(RequestError::InvalidState);
    EXPECT_NE(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby"));
}

TEST_F(Lobby, FightCanBeTappedAgainOnlyAfterError) {
    PrepareDuelWith("Hana");
    TakeSentRequests();
    TapFight();
    TapFight();
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kGameBattleReady"));

    FailOldestRequest(RequestError::InvalidState);
    TapFight();
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kGameBattleReady"));
}

TEST_F(Lobby, PowerOfRivalIsHiddenBecauseAnyTeamMayFight) {
    PrepareDuelWith("Hana");
    const auto& rival = *GetTeamPopup()->GetNode().GetInChildren<PVPBattlePairGridViewItem>();
    EXPECT_FALSE(rival.GetNode().Find("Power")->IsActive());
}

TEST_F(Lobby, MessageSaysThatRivalIsStillChoosing) {
    PrepareDuelWith("Hana");
    TapFight();
    Wait(1.5);
    EXPECT_EQ(GetLoadingText(), "Hana is still choosing a team…");
}

TEST_F(Lobby, MessageAboutChoosingRivalReappearsAfterServerMessage) {
    PrepareDuelWith("Hana");
    TapFight();
    Wait(1.5);
    // Every server message closes the loading popup.
    HUDController::DismissLoadingHUD();
    EXPECT_EQ(GetLoadingText(), std::nullopt);
    Wait(1.5);
    EXPECT_EQ(GetLoadingText(), "Hana is still choosing a team…");
}

TEST_F(Lobby, PlayerCanLeaveDuelIfBattleDoesNotStartInTime) {
    PrepareDuelWith("Hana");
    const host::Node& closeButton = *GetTeamPopup()->GetNode().Find("Bg/BtnCloseHUD");
    TapFight();
    Wait(timeToChoose + timeToStart - 1);
    EXPECT_FALSE(closeButton.IsActive());
    Wait(2);
    EXPECT_TRUE(closeButton.IsActive());
}

TEST_F(Lobby, SearchContinuesAfterRivalLeaves) {
    PrepareDuelWith("Hana");
    LoseRival();
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");
    TapPopupButton("BtnConfirm");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby", "kEnterLobby"));
}

TEST_F(Lobby, InvitingDuringSearchReusesPopup) {
    SearchRival();
    Invite("Hana");
    EXPECT_EQ(Service<host::Scenes>().FindComponents<PVPTeamSelectHUD>().size(), 1u);
    EXPECT_EQ(GetWaitingText(), "Waiting for Hana…");
}

TEST_F(Lobby, ClosingPopupLeavesLobby) {
    SearchRival();
    CloseTeamPopup();
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));
}

TEST_F(Lobby, OtherInvitationIsShownOnceDuelIsCancelled) {
    AcceptInvitationFrom("Hana");
    FindRival("Hana");
    ReceiveInvitation("Bolt");
    Wait(0.5);
    EXPECT_EQ(GetPopupText(), "");

    LoseRival();
    Wait(0.5);
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");

    TapPopupButton("BtnConfirm");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(GetPopupText(), HasSubstr("Bolt"));
}

TEST_F(Lobby, InvitationReceivedDuringDuelCanBeAcceptedLater) {
    AcceptInvitationFrom("Hana");
    FindRival("Hana");
    ReceiveInvitation("Bolt");
    LoseRival();
    TapPopupButton("BtnConfirm");
    TakeSentRequests();
    TapPopupButton("BtnYes");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby"));
}

TEST_F(Lobby, InvitationRepeatedDuringDuelIsShownOnceAfterwards) {
    AcceptInvitationFrom("Hana");
    FindRival("Hana");
    ReceiveInvitation("Bolt");
    ReceiveRejection("Bolt");
    ReceiveInvitation("Bolt");
    LoseRival();
    TapPopupButton("BtnConfirm");
    EXPECT_EQ(Service<host::Scenes>().FindComponents<CommonHUD>().size(), 1u);
    EXPECT_THAT(GetPopupText(), HasSubstr("Bolt"));
}

TEST_F(Lobby, WithdrawnInvitationDoesNotEndAnotherDuel) {
    AcceptInvitationFrom("Hana");
    // The server had already found another rival.
    FindRival("Bolt");
    TakeSentRequests();
    ReceiveRejection("Hana");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    TapFight();
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kGameBattleReady"));
}

TEST_F(Lobby, RejectionByRivalMeansThatRivalLeft) {
    PrepareDuelWith("Bolt");
    TakeSentRequests();
    ReceiveRejection("Bolt");
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kQuitLobby"));
}

TEST_F(Lobby, MessageSaysThatFriendWithdrewAcceptedInvitation) {
    AcceptInvitationFrom("Hana");
    ReceiveRejection("Hana");
    EXPECT_EQ(GetPopupText(), "Hana is no longer waiting for you.");
}

TEST_F(Lobby, InvitationWarnsThatCampIsFull) {
    const std::string warning = LanguageMgr::getText("pvp/campFull");
    ReceiveInvitation("Hana");
    EXPECT_THAT(GetPopupText(), Not(HasSubstr(warning)));
    TapPopupButton("BtnNo");

    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    ReceiveInvitation("Hana");
    EXPECT_THAT(GetPopupText(), HasSubstr(warning));
}

TEST_F(Lobby, PreparingInvasionDoesNotUseLobby) {
    PrepareInvasionOf("Hana");
    ASSERT_NE(GetTeamPopup(), nullptr);
    CloseTeamPopup();
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(Lobby, LastTeamComesBeforeFirstOne) {
    constexpr int32_t lastTeam = 4;
    Me().Teams().UpdateTeamMember(lastTeam, 0, "r4");
    PrepareInvasionOf("Hana");
    ChoosePreviousTeam();
    TapFight();
    EXPECT_THAT(sentBodies, ElementsAre(HasSubstr(R"("id":"Hana","teamidx":4)")));
}

TEST_F(Lobby, InvasionNeedsTeamWithMembers) {
    Me().Teams().SetTeam({});
    PrepareInvasionOf("Hana");
    TapFight();
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(Lobby, MessageExplainsEmptySlot) {
    Me().Teams().SetTeam({});
    PrepareInvasionOf("Hana");
    TapInTeamPopup("TeamSelect/MemberGroup/CharacterSlot (2)");
    Wait(0.5);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("battleReady/noMember"));
}

TEST_F(Lobby, InvasionNeedsTeamWithoutCaptives) {
    const auto captive = Me().Ruvos().getRuvo(Me().Teams().GetTeam(firstTeam)->GetMember(0));
    PrepareInvasionOf("Hana");
    captive->SetStatus(RuvoStatus::kKidnapped);
    TapFight();
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    TapPopupButton("BtnConfirm");

    constexpr auto atHome = RuvoStatus::kLocateUnknown;
    captive->SetStatus(atHome);
    TapFight();
    EXPECT_THAT(TakeSentRequests(), SizeIs(1));
}

/// A fixture for invitations and duels that depend on the current scene or screen.
struct LobbyScenes : GameWithServer, LobbySteps {
    LobbyScenes() {
        StartGame(AddWeeksOfProgress);
        StartRecording();
    }
    /// Receives an invitation to everyone who is online.
    static void ReceiveBroadcast() { onSocketBroadcastInvitation(); }
    static bool IsBroadcastOpen() {
        return HUDController::Instance().findHUD<PVPRealtimeInviteHUD>();
    }
    /// Starts a duel, which ends immediately with an error message, and closes the message.
    void PlayDuelWithoutCreatures() {
        onSocketReceivedBattleData({});
        RunUntil([] {
            return SceneManager::Instance().getScene()->GetNode().Name() == Def::SceneMainGame2;
        });
        RunUntil([] { return GetPopupText() != ""; });
        TapPopupButton("BtnConfirm");
    }
    void StartLoadingCutscene() {
        constexpr int32_t captive = 5;
        constexpr bool isOwn = true;
        Def::PushPrisonCutScene(captive, isOwn);
        RunUntil([] { return SceneManager::Instance().IsLoading(); });
    }
    void EnterScene(std::string_view name) {
        auto& scenes = SceneManager::Instance();
        scenes.replaceScene(name);
        RunUntil([&] { return scenes.getCurrentSceneName() == name && !scenes.IsLoading(); });
    }
};

TEST_F(LobbyScenes, InvitationDuringBattleIsShownAtHome) {
    EnterScene(Def::SceneMainGame2);
    ReceiveInvitation("Hana");
    EXPECT_EQ(GetPopupText(), "");
    EnterScene(Def::SceneHome);
    RunUntil([] { return GetPopupText().find("Hana") != std::string::npos; });
}

TEST_F(LobbyScenes, BroadcastsAppearOnlyOnDuelScreen) {
    Open<UIBaseView>("GameHatchLayer");
    ReceiveBroadcast();
    EXPECT_FALSE(IsBroadcastOpen());
    Open<UIBaseView>("GameInvitationLayer");
    ReceiveBroadcast();
    EXPECT_TRUE(IsBroadcastOpen());
}

TEST_F(LobbyScenes, BroadcastsAreIgnoredUntilPlayerLeavesLobby) {
    Open<UIBaseView>("GameInvitationLayer");
    Invite("Hana");
    FindRival("Hana");
    ReceiveBroadcast();
    EXPECT_FALSE(IsBroadcastOpen());

    LoseRival();
    ReceiveBroadcast();
    EXPECT_FALSE(IsBroadcastOpen()) << "the player still has to read the message";
    TapPopupButton("BtnConfirm");
    ReceiveBroadcast();
    EXPECT_TRUE(IsBroadcastOpen());
}

TEST_F(LobbyScenes, CutsceneInterruptedByDuelPlaysAfterwards) {
    const auto& scenes = SceneManager::Instance();
    StartLoadingCutscene();
    PrepareDuelWith("Hana");
    TapFight();
    ASSERT_TRUE(scenes.IsLoading()) << "the cutscene should still be loading";
    PlayDuelWithoutCreatures();
    RunUntil([&] { return scenes.IsCutSceneOpen(); });
}

}  // namespace
}  // namespace ruvo
