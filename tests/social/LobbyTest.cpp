#include <gmock/gmock.h>

#include "connection/answers/Handlers.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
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

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Mode = PVPTeamSelectHUD::PvpBattleMode;

/// A fixture in which Ada is logged in, and Hana and Bolt are her friends. Her requests are only
/// recorded, and the tests simulate the server's messages.
struct Lobby : GameWithServer {
    Lobby() {
        StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            // Finished tutorials can't be started.
            account.profile.finishPopupTutorial->clear();
        });
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType type,
                                                   const MessageBody& body) {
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
        return std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, true);
    }

    // Ada's steps

    static constexpr bool isAccepting = false;
    static void SearchRival() { Def::PopPvpRequest(nullptr, Mode::Global, {}, isAccepting); }
    static void Invite(const std::string& name) {
        Def::PopPvpRequest(nullptr, Mode::Friend, {name}, isAccepting);
    }
    static void PrepareInvasionOf(const std::string& name) {
        Def::PopPvpRequest(MakeFriend(name), Mode::Aggression, {name}, isAccepting);
    }
    void AcceptInvitationFrom(const std::string& name) {
        ReceiveInvitation(name);
        app.RunFor(0.5);
        TapPopupButton("BtnYes");
    }
    void TapPopupButton(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.RunFor(0.3);
    }
    void TapFight() {
        app.RunFor(0.5);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }

    // The server's messages

    static void PostEvent(std::string_view event, const AnyRef& data = {}) {
        NotificationHelper::Instance().notice(event, data);
    }
    static void SimulateMatch(const std::string& name) {
        PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer,
                  NetLobbyInvitation{MakeFriend(name)});
    }
    static void SimulateRivalLeaving() {
        PostEvent(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    }
    static void ReceiveInvitation(const std::string& name) {
        onSocketReceivedLobbyInvitation({{Me().Friends().getFriendProfile(name)}});
    }
    /// Simulates a friend declining or withdrawing an invitation.
    static void ReceiveRejection(const std::string& name) {
        onSocketReceivedRejectRoomResponse({{Me().Friends().getFriendProfile(name)}});
    }
    static void FailOldestRequest(practice::RequestError error) {
        Service<ServerLink>().pendingRequests.FailOldest(
            {std::to_string(static_cast<int32_t>(error))});
    }

    /// Returns the names of all requests since the last call.
    std::vector<std::string_view> TakeSentRequests() { return std::exchange(sentRequests, {}); }
    static PVPTeamSelectHUD* GetTeamPopup() {
        return HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    }
    static bool CanClose() { return GetTeamPopup()->GetNode().Find("Bg/BtnCloseHUD")->IsActive(); }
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

    /// The seconds until the game asks whether to invite everyone, and asks again.
    static constexpr double questionInterval = 7;
    /// The seconds that players have to choose a team, and that they then wait for the battle.
    static constexpr double timeToChoose = 20, timeToStart = 10;

    std::vector<std::string_view> sentRequests;
    /// The bodies of all requests, as JSON.
    std::vector<std::string> sentBodies;
};

TEST_F(Lobby, InvitationWaitsUntilFriendDeclines) {
    Invite("Hana");
    EXPECT_THAT(sentBodies,
                ElementsAre(R"({"mode":1,"filter":["Hana"],"accept":false,"type":700})"));
    EXPECT_EQ(Service<host::Scenes>().FindComponent<LoadingHUD>(), nullptr)
        << "it would cover the popup";
    EXPECT_EQ(GetWaitingText(), "Waiting for Hana…");
    TakeSentRequests();

    ReceiveRejection("Bolt");
    EXPECT_NE(GetTeamPopup(), nullptr);
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(TakeSentRequests(), IsEmpty());

    ReceiveRejection("Hana");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_EQ(GetPopupText(), "Hana can't play right now.");
    // The popup and the message handler both leave the lobby.
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kQuitLobby", "kQuitLobby"));
}

TEST_F(Lobby, DeclineIsReportedOnce) {
    Invite("Hana");
    // Some servers report a declined invitation as if the rival had left after matchmaking, or send
    // both messages.
    SimulateRivalLeaving();
    ReceiveRejection("Hana");
    ReceiveInvitation("Bolt");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");

    // Once the message is closed, the next invitation appears.
    app.RunFor(0.5);
    TapPopupButton("BtnConfirm");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(GetPopupText(), HasSubstr("Bolt"));
}

TEST_F(Lobby, MatchmakingShowsStakes) {
    const std::string stake = LanguageMgr::getText("help/Realtime/6");
    SearchRival();
    EXPECT_EQ(GetWaitingText(), stake) << "some servers don't send the number of waiting players";
    PostEvent(NotificationDef::kEventWaitingQueuePush, 3);
    EXPECT_EQ(GetWaitingText(), "Players waiting: 3\n" + stake);
}

TEST_F(Lobby, RejectedRequestLeavesLobby) {
    const auto expectErrorToClosePopup = [](practice::RequestError error) {
        EXPECT_NE(GetTeamPopup(), nullptr);
        FailOldestRequest(error);
        EXPECT_EQ(GetTeamPopup(), nullptr);
    };
    SearchRival();
    expectErrorToClosePopup(practice::RequestError::InvalidState);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));

    Invite("Hana");
    expectErrorToClosePopup(practice::RequestError::NotAFriend);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));

    AcceptInvitationFrom("Hana");
    expectErrorToClosePopup(practice::RequestError::NotAFriend);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kRejectInvitation", "kQuitLobby"))
        << "the friend is notified";
}

TEST_F(Lobby, InvitationDuringBattleIsShownAtHome) {
    auto& scenes = SceneManager::Instance();
    const auto enterScene = [&](std::string_view scene) {
        scenes.replaceScene(scene);
        RunUntil([&] { return scenes.getCurrentSceneName() == scene && !scenes.IsLoading(); });
    };
    enterScene(Def::SceneMainGame2);
    ReceiveInvitation("Hana");
    EXPECT_EQ(GetPopupText(), "");
    enterScene(Def::SceneHome);
    RunUntil([] { return GetPopupText().find("Hana") != std::string::npos; });

    // Leaving another lobby doesn't affect the invitation.
    Service<LobbyController>().QuitLobby();
    EXPECT_THAT(GetPopupText(), HasSubstr("Hana"));
}

TEST_F(Lobby, AcceptingWithoutTeamDeclinesInvitation) {
    Me().Teams().SetTeam({});
    AcceptInvitationFrom("Hana");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kRejectInvitation"))
        << "otherwise, the friend would keep waiting";
}

TEST_F(Lobby, LeavingClearsOnlyTheAcceptedInvitation) {
    AcceptInvitationFrom("Hana");
    GetTeamPopup()->Dismiss();
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("Hana"));
    ReceiveInvitation("Hana");
    EXPECT_THAT(GetPopupText(), HasSubstr("Hana"))
        << "a friend can send another invitation after an accepted one";

    // When Bolt withdraws his invitation, the game also leaves the lobby.
    ReceiveInvitation("Bolt");
    ReceiveRejection("Bolt");
    EXPECT_TRUE(Service<LobbyController>().HasInvitation("Hana"));
}

TEST_F(Lobby, OnlyFriendsCanInvite) {
    using enum Friend::FriendRelationShip;
    const auto hana = Me().Friends().getFriendProfile("Hana");
    for (const auto relation : {kRelationUnknown, kRelationRequest, kRelationWaiting}) {
        hana->SetRelationShip(relation);
        ReceiveInvitation("Hana");
        ReceiveRejection("Hana");
        EXPECT_EQ(GetPopupText(), "") << "relationship " << static_cast<int32_t>(relation);
    }
    hana->SetRelationShip(kRelationAcept);
    ReceiveInvitation("Hana");
    EXPECT_THAT(GetPopupText(), HasSubstr("Hana"));

    // An invitation can be withdrawn even if the friendship has ended since.
    hana->SetRelationShip(kRelationUnknown);
    ReceiveRejection("Hana");
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("Hana"));
}

TEST_F(Lobby, InvitationsAreDeclinedDuringTutorials) {
    Service<PopupTutorialMgr>().StartTutorial(PopupTutorialMgr::PopupTutorialType::CoupleTutorial);
    ReceiveInvitation("Hana");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(sentBodies, ElementsAre(R"({"uuid":"Hana","type":706})"));
}

TEST_F(Lobby, LongSearchOffersToInviteEveryone) {
    SearchRival();
    app.RunFor(2.5 * questionInterval);
    TapPopupButton("BtnYes");
    EXPECT_EQ(GetPopupText(), "") << "the question isn't repeated while it is open";
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kBoardcastInvitationPushRequest"));
    FailOldestRequest(practice::RequestError::TooManyInvitations);
    EXPECT_NE(GetTeamPopup(), nullptr) << "only the invitation was rejected, not the search";

    // The question appears again, but closes when a rival is found.
    app.RunFor(questionInterval + 1);
    EXPECT_NE(GetPopupText(), "");
    SimulateMatch("Hana");
    EXPECT_EQ(GetPopupText(), "");
}

TEST_F(Lobby, DuelIsCancelledIfPlayerChoosesNoTeam) {
    SearchRival();
    SimulateMatch("Hana");
    app.RunFor(timeToChoose + 1);
    EXPECT_THAT(TakeSentRequests(), Contains("kQuitLobby").Times(1));
    TapFight();
    EXPECT_THAT(TakeSentRequests(), IsEmpty()) << "it is too late to start the battle";

    SimulateRivalLeaving();
    EXPECT_EQ(GetPopupText(), "You took too long to choose a team.");
    // While the message is open, the rival can invite the player and withdraw the invitation.
    ReceiveInvitation("Hana");
    ReceiveRejection("Hana");
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("Hana"));
    TapPopupButton("BtnConfirm");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kQuitLobby"));
}

TEST_F(Lobby, ErrorsDoNotEndDuel) {
    SearchRival();
    SimulateMatch("Hana");
    FailOldestRequest(practice::RequestError::InvalidState);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby"))
        << "the error can't belong to the search, which has ended";

    TapFight();
    TapFight();
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kGameBattleReady"))
        << "the second tap has no effect";
    FailOldestRequest(practice::RequestError::InvalidState);
    // Every server message closes the loading popup.
    HUDController::DismissLoadingHUD();
    TapFight();
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kGameBattleReady")) << "the player can try again";
}

TEST_F(Lobby, PlayerWaitsWhileRivalChoosesTeam) {
    SearchRival();
    SimulateMatch("Hana");
    const auto& rival =
        GetTeamPopup()->GetNode().GetInChildren<PVPBattlePairGridViewItem>()->GetNode();
    EXPECT_FALSE(rival.Find("Power")->IsActive()) << "the rival may choose any team";
    EXPECT_FALSE(CanClose());

    TapFight();
    // Every server message closes the loading popup, which then has to appear again.
    for (int message = 0; message < 2; ++message) {
        app.RunFor(1.5);
        const auto* const loadingPopup = Service<host::Scenes>().FindComponent<LoadingHUD>();
        ASSERT_NE(loadingPopup, nullptr);
        EXPECT_EQ(loadingPopup->GetNode().Find("Text")->Get<UIText>()->GetText(),
                  "Hana is still choosing a team…");
        HUDController::DismissLoadingHUD();
    }

    // The player can leave if the battle still hasn't started.
    app.RunFor(timeToChoose + timeToStart);
    EXPECT_TRUE(CanClose());
}

TEST_F(Lobby, NextSearchReusesPopup) {
    SearchRival();
    SimulateMatch("Hana");
    SimulateRivalLeaving();
    app.RunFor(0.5);
    TapPopupButton("BtnConfirm");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby", "kEnterLobby"));

    Invite("Hana");
    EXPECT_EQ(Service<host::Scenes>().FindComponents<PVPTeamSelectHUD>().size(), 1u);
    finger.Tap("PVPTeamSelectHUD/Bg/BtnCloseHUD");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby", "kQuitLobby"));
}

TEST_F(Lobby, OtherInvitationsWaitUntilRivalLeaves) {
    const auto countPopups = [] { return Service<host::Scenes>().FindComponents<HUD>().size(); };
    AcceptInvitationFrom("Hana");
    SimulateMatch("Hana");
    ReceiveInvitation("Bolt");
    onSocketBroadcastInvitation();
    app.RunFor(0.5);
    EXPECT_EQ(countPopups(), 1u) << "only the team selection is open";

    SimulateRivalLeaving();
    ReceiveRejection("Bolt");
    ReceiveInvitation("Bolt");
    onSocketBroadcastInvitation();
    app.RunFor(0.5);
    EXPECT_EQ(countPopups(), 2u) << "only the team selection and a message are open";
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");

    TapPopupButton("BtnConfirm");
    EXPECT_EQ(countPopups(), 1u) << "only the invitation is open";
    EXPECT_THAT(GetPopupText(), HasSubstr("Bolt"));
    TakeSentRequests();
    TapPopupButton("BtnYes");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kEnterLobby"));
}

TEST_F(Lobby, WithdrawnInvitationDoesNotEndAnotherDuel) {
    SearchRival();
    AcceptInvitationFrom("Hana");
    // The server had already found another rival.
    SimulateMatch("Bolt");
    TakeSentRequests();
    ReceiveRejection("Hana");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    TapFight();
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kGameBattleReady"));

    // Some servers also report the rival's departure like this.
    ReceiveRejection("Bolt");
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");
    EXPECT_THAT(TakeSentRequests(), ElementsAre("kQuitLobby"));
}

TEST_F(Lobby, LateAcceptanceReportsThatFriendLeft) {
    AcceptInvitationFrom("Hana");
    ReceiveRejection("Hana");
    EXPECT_EQ(GetPopupText(), "Hana is no longer waiting for you.");
}

TEST_F(Lobby, InvitationWarnsThatCampIsFull) {
    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    ReceiveInvitation("Hana");
    EXPECT_THAT(GetPopupText(), HasSubstr(LanguageMgr::getText("pvp/campFull")));
}

TEST_F(Lobby, BroadcastsAppearOnlyOnDuelScreen) {
    Open<UIBaseView>("GameHatchLayer");
    onSocketBroadcastInvitation();
    EXPECT_EQ(HUDController::Instance().findHUD<PVPRealtimeInviteHUD>(), nullptr);
    Open<UIBaseView>("GameInvitationLayer");
    onSocketBroadcastInvitation();
    EXPECT_NE(HUDController::Instance().findHUD<PVPRealtimeInviteHUD>(), nullptr);
}

TEST_F(Lobby, DuelCanStartWhileCutsceneLoads) {
    const auto& scenes = SceneManager::Instance();
    constexpr int32_t captive = 5;
    constexpr bool isOwn = true;
    Def::PushPrisonCutScene(captive, isOwn);
    RunUntil([&] { return scenes.IsLoading(); });
    SearchRival();
    SimulateMatch("Hana");
    TapFight();
    ASSERT_TRUE(scenes.IsLoading());
    onSocketReceivedBattleData({});
    RunUntil([&] { return scenes.getScene()->GetNode().Name() == Def::SceneMainGame2; });

    // Without creatures, the battle can't start. The cutscene plays after the error message.
    RunUntil([] { return GetPopupText() != ""; });
    TapPopupButton("BtnConfirm");
    RunUntil([&] { return scenes.IsCutSceneOpen(); });
}

TEST_F(Lobby, InvasionsDoNotUseLobby) {
    PrepareInvasionOf("Hana");
    app.RunFor(0.5);
    finger.Tap("PVPTeamSelectHUD/Bg/BtnCloseHUD");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
}

TEST_F(Lobby, InvasionsRequireAvailableTeam) {
    constexpr int32_t firstTeam = 0, lastTeam = 4;
    TeamManager& teams = Me().Teams();
    PrepareInvasionOf("Hana");

    // The last team, which comes before the first one, has no members.
    for (const int32_t slot : {0, 1, 2}) teams.UpdateTeamMember(lastTeam, slot, "");
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnPre");
    EXPECT_EQ(teams.LastSelectedTeam(), lastTeam);
    TapFight();
    EXPECT_THAT(TakeSentRequests(), IsEmpty());
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/MemberGroup/CharacterSlot (2)");
    app.RunFor(0.5);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("battleReady/noMember"));
    TapPopupButton("BtnConfirm");

    // A member of the first team has been captured.
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnNext");
    const auto captive = Me().Ruvos().getRuvo(teams.GetTeam(firstTeam)->GetMember(0));
    captive->SetStatus(RuvoStatus::kKidnapped);
    TapFight();
    EXPECT_THAT(TakeSentRequests(), testing::Not(Contains("kEnterAggressionRequest")));
    TapPopupButton("BtnConfirm");
    captive->SetStatus(RuvoStatus::kLocateUnknown);
    TapFight();
    EXPECT_THAT(sentBodies, Contains(R"({"id":"Hana","teamidx":0,"type":708})"));
}

}  // namespace
}  // namespace ruvo
