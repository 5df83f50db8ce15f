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
#include "social/lobby/PVPTeamSelectHUD.h"
#include "social/model/FriendsManager.h"
#include "tests/screens/GameWithServer.h"
#include "tests/wire/Hex.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/BodyText.h"

namespace ruvo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Mode = PVPTeamSelectHUD::PvpBattleMode;

/// A fixture in which Ada is logged in and has two friends. Her requests are only recorded, and the
/// tests simulate the server's messages.
struct Lobby : GameWithServer {
    Lobby() {
        StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            account.profile.finishPopupTutorial->clear();
        });
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sent.push_back(body);
        };
        Me().Friends().addFriends({Player("u7"), Player("other")});
    }

    static std::shared_ptr<Friend> Player(const std::string& uid) {
        ProfileValues card;
        card.uniqueId = card.alias = uid;
        card.defaultPetId = 5;
        return std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, true);
    }
    static void PostEvent(std::string_view event, const AnyRef& data = {}) {
        NotificationHelper::Instance().notice(event, data);
    }
    static void SimulateMatch(const std::string& uid) {
        PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer, NetLobbyInvitation{Player(uid)});
    }
    static void ReceiveInvitation(const std::string& uid) {
        onSocketReceivedLobbyInvitation({{Me().Friends().getFriendProfile(uid)}});
    }
    /// Simulates a friend declining or withdrawing an invitation.
    static void ReceiveRejection(const std::string& uid) {
        onSocketReceivedRejectRoomResponse({{Me().Friends().getFriendProfile(uid)}});
    }
    static void SimulateRivalLeaving() {
        PostEvent(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    }

    /// Returns the types of all requests since the last call.
    std::vector<int> TakeSentTypes() {
        std::vector<int> types;
        for (const MessageBody& body : std::exchange(sent, {})) {
            const std::string text = FormatBodyText(body);
            types.push_back(std::stoi(text.substr(text.find("\"type\":") + 7)));
        }
        return types;
    }
    static PVPTeamSelectHUD* GetTeamPopup() {
        return HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    }
    static std::string GetPopupText() {
        auto* const popup = HUDController::Instance().findHUD<CommonHUD>();
        if (!popup) return "";
        return popup->GetNode()
            .Find("Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    }
    void TapPopupButton(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.RunFor(0.3);
    }
    void TapFight() {
        app.RunFor(0.5);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }
    static std::string GetWaitingText() {
        return GetTeamPopup()
            ->GetNode()
            .Find("Bg/Searching/txtWaitingCount")
            ->Get<UIText>()
            ->GetText();
    }
    static bool CanClose() { return GetTeamPopup()->GetNode().Find("Bg/BtnCloseHUD")->IsActive(); }

    std::vector<MessageBody> sent;
};

TEST_F(Lobby, OnlyInvitedFriendCanDecline) {
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(ToHex(sent[0]),
              "84a46d6f646501a666696c74657291a27537a6616363657074c2a474797065cd02bc");
    EXPECT_EQ(Service<host::Scenes>().FindComponent<LoadingHUD>(), nullptr);
    app.RunFor(1);
    SaveScreenshot("duel-waiting");
    EXPECT_EQ(GetWaitingText(), "Waiting for u7…");
    TakeSentTypes();

    ReceiveRejection("other");
    EXPECT_TRUE(GetTeamPopup() && GetPopupText().empty());
    EXPECT_THAT(TakeSentTypes(), IsEmpty());

    ReceiveRejection("u7");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_EQ(GetPopupText(), "u7 can't play right now.");
    EXPECT_THAT(TakeSentTypes(), ElementsAre(701, 701));

    // Some servers report this as if the rival had left after matchmaking, or send both messages.
    TapPopupButton("BtnConfirm");
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    SimulateRivalLeaving();
    ReceiveRejection("u7");
    ReceiveInvitation("other");
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700, 701));
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");
    app.RunFor(0.5);
    TapPopupButton("BtnConfirm");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(GetPopupText(), HasSubstr("other"));
}

TEST_F(Lobby, MatchmakingShowsStakes) {
    const std::string stake = LanguageMgr::getText("help/Realtime/6");
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    EXPECT_EQ(GetWaitingText(), stake) << "some servers don't send the number of waiting players";
    PostEvent(NotificationDef::kEventWaitingQueuePush, 3);
    EXPECT_EQ(GetWaitingText(), "Players waiting: 3\n" + stake);
}

TEST_F(Lobby, RejectedRequestLeavesLobby) {
    const auto closesOnError = [&](const char* errorCode) {
        EXPECT_TRUE(GetTeamPopup());
        Service<ServerLink>().pendingRequests.FailOldest({errorCode});
        return !GetTeamPopup();
    };
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    EXPECT_TRUE(closesOnError("111"));
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700, 701));
    // The server may report that they are no longer friends.
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    EXPECT_TRUE(closesOnError("121"));
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700, 701));
    ReceiveInvitation("u7");
    app.RunFor(0.5);
    TapPopupButton("BtnYes");
    EXPECT_TRUE(closesOnError("121"));
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700, 706, 701)) << "the friend is notified";
}

TEST_F(Lobby, InvitationDuringBattleIsShownAtHome) {
    auto& scenes = SceneManager::Instance();
    const auto go = [&](std::string_view scene) {
        scenes.replaceScene(scene);
        RunUntil([&] { return scenes.getCurrentSceneName() == scene && !scenes.IsLoading(); });
    };
    go(Def::SceneMainGame2);
    ReceiveInvitation("u7");
    EXPECT_EQ(GetPopupText(), "");
    go(Def::SceneHome);
    RunUntil([] { return GetPopupText().find("u7") != std::string::npos; });
    // Leaving another lobby doesn't affect the invitation.
    Service<LobbyController>().QuitLobby();
    EXPECT_THAT(GetPopupText(), HasSubstr("u7"));

    // Without a team, accepting declines the invitation, so that the friend doesn't wait.
    Me().Teams().SetTeam({});
    TakeSentTypes();
    app.RunFor(0.5);
    TapPopupButton("BtnYes");
    EXPECT_THAT(TakeSentTypes(), ElementsAre(706));
}

TEST_F(Lobby, LeavingClearsOnlyTheAcceptedInvitation) {
    ReceiveInvitation("u7");
    app.RunFor(0.5);
    TapPopupButton("BtnYes");
    GetTeamPopup()->Dismiss();
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("u7"));
    ReceiveInvitation("u7");
    EXPECT_THAT(GetPopupText(), HasSubstr("u7"))
        << "a friend can send another invitation after an accepted one";
    ReceiveInvitation("other");
    ReceiveRejection("other");
    EXPECT_TRUE(Service<LobbyController>().HasInvitation("u7"))
        << "the friend's invitation is still open";
}

TEST_F(Lobby, OnlyFriendsCanInvite) {
    using enum Friend::FriendRelationShip;
    const auto friendProfile = Me().Friends().getFriendProfile("u7");
    for (const auto relation : {kRelationUnknown, kRelationRequest, kRelationWaiting}) {
        friendProfile->SetRelationShip(relation);
        ReceiveInvitation("u7");
        ReceiveRejection("u7");
        EXPECT_EQ(GetPopupText(), "");
    }
    friendProfile->SetRelationShip(kRelationAcept);
    ReceiveInvitation("u7");
    EXPECT_THAT(GetPopupText(), HasSubstr("u7"));
    friendProfile->SetRelationShip(kRelationUnknown);
    ReceiveRejection("u7");
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("u7"));
}

TEST_F(Lobby, InvitationsAreDeclinedDuringTutorials) {
    Service<PopupTutorialMgr>().StartTutorial(PopupTutorialMgr::PopupTutorialType::CoupleTutorial);
    ReceiveInvitation("u7");
    EXPECT_EQ(GetPopupText(), "");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(FormatBodyText(sent[0]), R"({"uuid":"u7","type":706})");
}

TEST_F(Lobby, LongSearchOffersToInviteEveryone) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    PostEvent(NotificationDef::kEventWaitingQueuePush, 3);
    app.RunFor(20);
    SaveScreenshot("duel-call-again");
    TapPopupButton("BtnYes");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700, 713));
    Service<ServerLink>().pendingRequests.FailOldest({"126"});
    EXPECT_TRUE(GetTeamPopup()) << "only the invitation was rejected, not the search";
    app.RunFor(8);
    // The question closes when a rival is found.
    SimulateMatch("u7");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_FALSE(CanClose());
    app.RunFor(1);
    SaveScreenshot("duel-team");
    const auto& rival =
        GetTeamPopup()->GetNode().GetInChildren<PVPBattlePairGridViewItem>()->GetNode();
    EXPECT_FALSE(rival.Find("Power")->IsActive()) << "the rival may choose any team";

    // The time is up. The popup has left the lobby, so the battle can't start any more.
    app.RunFor(20);
    EXPECT_THAT(TakeSentTypes(), Contains(701).Times(1));
    TapFight();
    EXPECT_THAT(TakeSentTypes(), IsEmpty());
    SimulateRivalLeaving();
    EXPECT_EQ(GetPopupText(), "You took too long to choose a team.");
    ReceiveInvitation("u7");
    ReceiveRejection("u7");
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("u7"));
    TapPopupButton("BtnConfirm");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentTypes(), ElementsAre(701));
}

TEST_F(Lobby, PopupCanBeClosedAfterErrorOrTimeout) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    SimulateMatch("u7");
    // This error can't belong to the search, which has ended.
    Service<ServerLink>().pendingRequests.FailOldest({"111"});
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700));
    TapFight();
    EXPECT_THAT(TakeSentTypes(), ElementsAre(501));
    TapFight();
    EXPECT_THAT(TakeSentTypes(), IsEmpty());
    for (int message = 0; message < 2; ++message) {
        app.RunFor(1.5);
        const auto* const loadingPopup = Service<host::Scenes>().FindComponent<LoadingHUD>();
        ASSERT_NE(loadingPopup, nullptr);
        EXPECT_EQ(loadingPopup->GetNode().Find("Text")->Get<UIText>()->GetText(),
                  "u7 is still choosing a team…");
        SaveScreenshot("duel-rival-chooses");
        // Every server response closes the loading popup.
        HUDController::DismissLoadingHUD();
    }
    Service<ServerLink>().pendingRequests.FailOldest({"111"});
    TapFight();
    EXPECT_THAT(TakeSentTypes(), ElementsAre(501));
    app.RunFor(40);
    EXPECT_TRUE(CanClose());

    // Another search begins in the same popup.
    SimulateRivalLeaving();
    TapPopupButton("BtnConfirm");
    EXPECT_THAT(TakeSentTypes(), ElementsAre(701, 700));
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, true);
    EXPECT_EQ(Service<host::Scenes>().FindComponents<PVPTeamSelectHUD>().size(), 1u);
    finger.Tap("PVPTeamSelectHUD/Bg/BtnCloseHUD");
    EXPECT_EQ(GetTeamPopup(), nullptr);
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700, 701));
}

TEST_F(Lobby, OtherInvitationsWaitUntilRivalLeaves) {
    const auto popups = [] { return Service<host::Scenes>().FindComponents<HUD>().size(); };
    ReceiveInvitation("u7");
    app.RunFor(0.5);
    TapPopupButton("BtnYes");
    SimulateMatch("u7");
    ReceiveInvitation("other");
    onSocketBroadcastInvitation();
    app.RunFor(0.5);
    EXPECT_EQ(popups(), 1u);

    SimulateRivalLeaving();
    ReceiveRejection("other");
    ReceiveInvitation("other");
    onSocketBroadcastInvitation();
    app.RunFor(0.5);
    EXPECT_EQ(popups(), 2u);
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");

    TapPopupButton("BtnConfirm");
    EXPECT_EQ(popups(), 1u);
    EXPECT_THAT(GetPopupText(), HasSubstr("other"));
    TakeSentTypes();
    TapPopupButton("BtnYes");
    EXPECT_THAT(TakeSentTypes(), ElementsAre(700));
}

TEST_F(Lobby, WithdrawnInvitationDoesNotEndAnotherDuel) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    ReceiveInvitation("u7");
    app.RunFor(0.5);
    TapPopupButton("BtnYes");
    // The server had already found another rival.
    SimulateMatch("other");
    TakeSentTypes();
    ReceiveRejection("u7");
    EXPECT_EQ(GetPopupText(), "");
    EXPECT_THAT(TakeSentTypes(), IsEmpty());
    TapFight();
    EXPECT_THAT(TakeSentTypes(), ElementsAre(501));
    // Some servers also report the rival's departure like this.
    ReceiveRejection("other");
    EXPECT_EQ(GetPopupText(), "Your rival left before the battle.");
    EXPECT_THAT(TakeSentTypes(), ElementsAre(701));
}

TEST_F(Lobby, LateAcceptanceReportsThatFriendLeft) {
    ReceiveInvitation("u7");
    app.RunFor(0.5);
    TapPopupButton("BtnYes");
    ReceiveRejection("u7");
    EXPECT_EQ(GetPopupText(), "u7 is no longer waiting for you.");
}

TEST_F(Lobby, InvitationWarnsThatCampIsFull) {
    Me().UpdateItems({{44, Def::ItemCategory::RuvoSnapshotCapacity, 0}});
    ReceiveInvitation("u7");
    app.RunFor(0.5);
    SaveScreenshot("invited-camp-full");
    EXPECT_THAT(GetPopupText(), HasSubstr(LanguageMgr::getText("pvp/campFull")));
    TapPopupButton("BtnNo");
    onSocketBroadcastInvitation();
    app.RunFor(0.5);
    SaveScreenshot("called-camp-full");
}

TEST_F(Lobby, BroadcastsAppearOnlyOnDuelScreen) {
    for (const auto& [screen, isAsked] :
         {std::pair("GameHatchLayer", false), {"GameInvitationLayer", true}}) {
        Open<UIBaseView>(screen);
        onSocketBroadcastInvitation();
        EXPECT_EQ(HUDController::Instance().findHUD<PVPRealtimeInviteHUD>() != nullptr, isAsked)
            << screen;
    }
}

TEST_F(Lobby, DuelCanStartWhileCutsceneLoads) {
    const auto& scenes = SceneManager::Instance();
    Def::PushPrisonCutScene(5, true);
    RunUntil([&] { return scenes.IsLoading(); });
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    SimulateMatch("u7");
    TapFight();
    ASSERT_TRUE(scenes.IsLoading());
    onSocketReceivedBattleData({});
    RunUntil([&] { return scenes.getScene()->GetNode().Name() == Def::SceneMainGame2; });
    // Without creatures, the battle can't start.
    app.RunFor(1);
    TapPopupButton("BtnConfirm");
    RunUntil([&] { return scenes.IsCutSceneOpen(); });
}

TEST_F(Lobby, InvasionsRequireAvailableTeam) {
    Def::PopPvpRequest(Player("u7"), Mode::Aggression, {"u7"}, false);
    app.RunFor(1);
    SaveScreenshot("invasion-team");
    EXPECT_TRUE(CanClose());
    Me().Teams().SetLastSelectedTeam(0);
    for (int32_t slot = 0; slot < 3; ++slot) Me().Teams().UpdateTeamMember(4, slot, "");
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnPre");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), 4);
    TapFight();
    EXPECT_THAT(TakeSentTypes(), IsEmpty());
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/MemberGroup/CharacterSlot (2)");
    app.RunFor(0.5);
    SaveScreenshot("invasion-no-team");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("battleReady/noMember"));
    TapPopupButton("BtnConfirm");
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnNext");
    const auto captive = Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(0));
    captive->SetStatus(RuvoStatus::kKidnapped);
    TapFight();
    EXPECT_THAT(TakeSentTypes(), testing::Not(Contains(708))) << "a team member has been captured";
    app.RunFor(0.5);
    TapPopupButton("BtnConfirm");
    captive->SetStatus(RuvoStatus::kLocateUnknown);
    TapFight();
    EXPECT_THAT(sent, Contains(testing::ResultOf(
                          FormatBodyText, HasSubstr(R"("id":"u7","teamidx":0,"type":708)"))));
    // Invasions don't use the lobby.
    TakeSentTypes();
    finger.Tap("PVPTeamSelectHUD/Bg/BtnCloseHUD");
    EXPECT_THAT(TakeSentTypes(), IsEmpty());
}

}  // namespace
}  // namespace ruvo
