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
#include "tests/screens/AtHome.h"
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

/// A fixture with Ada at home and two friends. Ada's requests are only recorded, and the test acts
/// as the server.
struct Lobby : AtHome {
    Lobby() {
        Enter([](practice::Account& account) {
            AddWeeksOfProgress(account);
            account.profile.finishPopupTutorial->clear();
        });
        Service<ServerLink>().deliver = [this](InnerGamePacketType, const MessageBody& body) {
            sent.push_back(body);
        };
        Me().Friends().addFriends({Player("u7"), Player("other")});
    }

    static std::shared_ptr<Friend> Player(const std::string& uid) {
        ProfileValues card;
        card.uniqueID = card.alias = uid;
        card.defaultPetId = 5;
        return std::make_shared<Friend>(card, Friend::FriendRelationShip::kRelationAcept, true);
    }
    static void Post(std::string_view event, const AnyRef& data = {}) {
        NotificationHelper::Instance().notice(event, data);
    }
    static void FindRival(const std::string& uid) {
        Post(NotificationDef::kEventReceivedLobbyRivalPlayer, NetLobbyInvitation{Player(uid)});
    }
    static void Invite(const std::string& uid) {
        onSocketReceivedLobbyInvitation({{Me().Friends().getFriendProfile(uid)}});
    }
    /// Simulates a friend declining or withdrawing an invitation.
    static void Withdraw(const std::string& uid) {
        onSocketReceivedRejectRoomResponse({{Me().Friends().getFriendProfile(uid)}});
    }
    static void RivalLeaves() { Post(NotificationDef::kEventBattlePlayerBecomeDisconnect); }

    /// Returns the types of all requests since the last call.
    std::vector<int> Sent() {
        std::vector<int> types;
        for (const MessageBody& body : std::exchange(sent, {})) {
            const std::string text = FormatBodyText(body);
            types.push_back(std::stoi(text.substr(text.find("\"type\":") + 7)));
        }
        return types;
    }
    static PVPTeamSelectHUD* Popup() {
        return HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    }
    static std::string Question() {
        auto* const shown = HUDController::Instance().findHUD<CommonHUD>();
        if (!shown) return "";
        return shown->GetNode()
            .Find("Bg/ContentContainer/Container/Text")
            ->Get<UIText>()
            ->GetText();
    }
    void Answer(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.RunFor(0.3);
    }
    void Fight() {
        app.RunFor(0.5);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }
    static std::string Waiting() {
        return Popup()->GetNode().Find("Bg/Searching/txtWaitingCount")->Get<UIText>()->GetText();
    }
    static bool CanClose() { return Popup()->GetNode().Find("Bg/BtnCloseHUD")->IsActive(); }

    std::vector<MessageBody> sent;
};

TEST_F(Lobby, OnlyInvitedFriendEndsTheWait) {
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(Hex(sent[0]), "84a46d6f646501a666696c74657291a27537a6616363657074c2a474797065cd02bc");
    EXPECT_EQ(Service<host::Scenes>().FindComponent<LoadingHUD>(), nullptr);
    app.RunFor(1);
    SaveScreenshot("duel-waiting");
    EXPECT_EQ(Waiting(), "Waiting for u7…");
    Sent();

    Withdraw("other");
    EXPECT_TRUE(Popup() && Question().empty());
    EXPECT_THAT(Sent(), IsEmpty());

    Withdraw("u7");
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_EQ(Question(), "u7 can't play right now.");
    EXPECT_THAT(Sent(), ElementsAre(701, 701));

    // Some servers report this as if the rival had left after matchmaking, or send both messages.
    Answer("BtnConfirm");
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    RivalLeaves();
    Withdraw("u7");
    Invite("other");
    EXPECT_THAT(Sent(), ElementsAre(700, 701));
    EXPECT_EQ(Question(), "Your rival left before the battle.");
    app.RunFor(0.5);
    Answer("BtnConfirm");
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_THAT(Question(), HasSubstr("other"));
}

TEST_F(Lobby, RandomSearchShowsTheStake) {
    const std::string stake = LanguageMgr::getText("help/Realtime/6");
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    EXPECT_EQ(Waiting(), stake) << "some servers don't send the number of waiting players";
    Post(NotificationDef::kEventWaitingQueuePush, 3);
    EXPECT_EQ(Waiting(), "Players waiting: 3\n" + stake);
}

TEST_F(Lobby, RejectedRequestLeavesTheLobby) {
    const auto isRefused = [&](const char* reason) {
        EXPECT_TRUE(Popup());
        Service<ServerLink>().pendingRequests.FailOldest({reason});
        return !Popup();
    };
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    EXPECT_TRUE(isRefused("111"));
    EXPECT_THAT(Sent(), ElementsAre(700, 701));
    // The server may report that they are no longer friends.
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    EXPECT_TRUE(isRefused("121"));
    EXPECT_THAT(Sent(), ElementsAre(700, 701));
    Invite("u7");
    app.RunFor(0.5);
    Answer("BtnYes");
    EXPECT_TRUE(isRefused("121"));
    EXPECT_THAT(Sent(), ElementsAre(700, 706, 701)) << "the friend is notified";
}

TEST_F(Lobby, InvitationDuringBattleIsShownAtHome) {
    auto& scenes = SceneManager::Instance();
    const auto go = [&](std::string_view scene) {
        scenes.replaceScene(scene);
        RunUntil([&] { return scenes.getCurrentSceneName() == scene && !scenes.IsLoading(); });
    };
    go(Def::SceneMainGame2);
    Invite("u7");
    EXPECT_EQ(Question(), "");
    go(Def::SceneHome);
    RunUntil([] { return Question().find("u7") != std::string::npos; });
    // Leaving another lobby doesn't affect the invitation.
    Service<LobbyController>().QuitLobby();
    EXPECT_THAT(Question(), HasSubstr("u7"));

    // Without a team, accepting declines the invitation, so that the friend doesn't wait.
    Me().Teams().SetTeam({});
    Sent();
    app.RunFor(0.5);
    Answer("BtnYes");
    EXPECT_THAT(Sent(), ElementsAre(706));
}

TEST_F(Lobby, LeavingClearsOnlyTheAcceptedInvitation) {
    Invite("u7");
    app.RunFor(0.5);
    Answer("BtnYes");
    Popup()->Dismiss();
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("u7"));
    Invite("u7");
    EXPECT_THAT(Question(), HasSubstr("u7"))
        << "a friend can send another invitation after an accepted one";
    Invite("other");
    Withdraw("other");
    EXPECT_TRUE(Service<LobbyController>().HasInvitation("u7"))
        << "the friend's invitation is still open";
}

TEST_F(Lobby, OnlyFriendsCanInvite) {
    using enum Friend::FriendRelationShip;
    const auto known = Me().Friends().getFriendProfile("u7");
    for (const auto relation : {kRelationUnknown, kRelationRequest, kRelationWaiting}) {
        known->SetRelationShip(relation);
        Invite("u7");
        Withdraw("u7");
        EXPECT_EQ(Question(), "");
    }
    known->SetRelationShip(kRelationAcept);
    Invite("u7");
    EXPECT_THAT(Question(), HasSubstr("u7"));
    known->SetRelationShip(kRelationUnknown);
    Withdraw("u7");
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("u7"));
}

TEST_F(Lobby, InvitationsAreDeclinedDuringTutorials) {
    Service<PopupTutorialMgr>().StartTutorial(PopupTutorialMgr::PopupTutorialType::CoupleTutorial);
    Invite("u7");
    EXPECT_EQ(Question(), "");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(FormatBodyText(sent[0]), R"({"uuid":"u7","type":706})");
}

TEST_F(Lobby, LongSearchOffersToInviteEveryone) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    Post(NotificationDef::kEventWaitingQueuePush, 3);
    app.RunFor(20);
    SaveScreenshot("duel-call-again");
    Answer("BtnYes");
    EXPECT_EQ(Question(), "");
    EXPECT_THAT(Sent(), ElementsAre(700, 713));
    Service<ServerLink>().pendingRequests.FailOldest({"126"});
    EXPECT_TRUE(Popup()) << "only the invitation was rejected, not the search";
    app.RunFor(8);
    // The question closes when a rival is found.
    FindRival("u7");
    EXPECT_EQ(Question(), "");
    EXPECT_FALSE(CanClose());
    app.RunFor(1);
    SaveScreenshot("duel-team");
    const auto& rival = Popup()->GetNode().GetInChildren<PVPBattlePairGridViewItem>()->GetNode();
    EXPECT_FALSE(rival.Find("Power")->IsActive()) << "the rival may choose any team";

    // The time is up. The popup has left the lobby, so the battle can't start any more.
    app.RunFor(20);
    EXPECT_THAT(Sent(), Contains(701).Times(1));
    Fight();
    EXPECT_THAT(Sent(), IsEmpty());
    RivalLeaves();
    EXPECT_EQ(Question(), "You took too long to choose a team.");
    Invite("u7");
    Withdraw("u7");
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("u7"));
    Answer("BtnConfirm");
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_THAT(Sent(), ElementsAre(701));
}

TEST_F(Lobby, PopupIsClosableAfterErrorOrTimeout) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    FindRival("u7");
    // This error can't belong to the search, which has ended.
    Service<ServerLink>().pendingRequests.FailOldest({"111"});
    EXPECT_THAT(Sent(), ElementsAre(700));
    Fight();
    EXPECT_THAT(Sent(), ElementsAre(501));
    Fight();
    EXPECT_THAT(Sent(), IsEmpty());
    for (int message = 0; message < 2; ++message) {
        app.RunFor(1.5);
        const auto* const sign = Service<host::Scenes>().FindComponent<LoadingHUD>();
        ASSERT_NE(sign, nullptr);
        EXPECT_EQ(sign->GetNode().Find("Text")->Get<UIText>()->GetText(),
                  "u7 is still choosing a team…");
        SaveScreenshot("duel-rival-chooses");
        // Every server response closes the loading popup.
        HUDController::DismissLoadingHUD();
    }
    Service<ServerLink>().pendingRequests.FailOldest({"111"});
    Fight();
    EXPECT_THAT(Sent(), ElementsAre(501));
    app.RunFor(40);
    EXPECT_TRUE(CanClose());

    // Another search begins in the same popup.
    RivalLeaves();
    Answer("BtnConfirm");
    EXPECT_THAT(Sent(), ElementsAre(701, 700));
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, true);
    EXPECT_EQ(Service<host::Scenes>().FindComponents<PVPTeamSelectHUD>().size(), 1u);
    finger.Tap("PVPTeamSelectHUD/Bg/BtnCloseHUD");
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_THAT(Sent(), ElementsAre(700, 701));
}

TEST_F(Lobby, OtherInvitationsWaitUntilRivalLeaves) {
    const auto popups = [] { return Service<host::Scenes>().FindComponents<HUD>().size(); };
    Invite("u7");
    app.RunFor(0.5);
    Answer("BtnYes");
    FindRival("u7");
    Invite("other");
    onSocketBroadcastInvitation();
    app.RunFor(0.5);
    EXPECT_EQ(popups(), 1u);

    RivalLeaves();
    Withdraw("other");
    Invite("other");
    onSocketBroadcastInvitation();
    app.RunFor(0.5);
    EXPECT_EQ(popups(), 2u);
    EXPECT_EQ(Question(), "Your rival left before the battle.");

    Answer("BtnConfirm");
    EXPECT_EQ(popups(), 1u);
    EXPECT_THAT(Question(), HasSubstr("other"));
    Sent();
    Answer("BtnYes");
    EXPECT_THAT(Sent(), ElementsAre(700));
}

TEST_F(Lobby, WithdrawnInvitationDoesNotEndAnotherDuel) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    Invite("u7");
    app.RunFor(0.5);
    Answer("BtnYes");
    // The server had already found another rival.
    FindRival("other");
    Sent();
    Withdraw("u7");
    EXPECT_EQ(Question(), "");
    EXPECT_THAT(Sent(), IsEmpty());
    Fight();
    EXPECT_THAT(Sent(), ElementsAre(501));
    // Some servers also report the rival's departure like this.
    Withdraw("other");
    EXPECT_EQ(Question(), "Your rival left before the battle.");
    EXPECT_THAT(Sent(), ElementsAre(701));
}

TEST_F(Lobby, LateAcceptanceReportsThatFriendLeft) {
    Invite("u7");
    app.RunFor(0.5);
    Answer("BtnYes");
    Withdraw("u7");
    EXPECT_EQ(Question(), "u7 is no longer waiting for you.");
}

TEST_F(Lobby, InvitationWarnsThatCampIsFull) {
    Me().UpdateItems({{44, Def::ItemCategory::RuvoSnapshotCapacity, 0}});
    Invite("u7");
    app.RunFor(0.5);
    SaveScreenshot("invited-camp-full");
    EXPECT_THAT(Question(), HasSubstr(LanguageMgr::getText("pvp/campFull")));
    Answer("BtnNo");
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
    FindRival("u7");
    Fight();
    ASSERT_TRUE(scenes.IsLoading());
    onSocketReceivedBattleData({});
    RunUntil([&] { return scenes.getScene()->GetNode().Name() == Def::SceneMainGame2; });
    // Without creatures, the battle can't start.
    app.RunFor(1);
    Answer("BtnConfirm");
    RunUntil([&] { return scenes.HasCutScene(); });
}

TEST_F(Lobby, InvasionsNeedATeam) {
    Def::PopPvpRequest(Player("u7"), Mode::Aggression, {"u7"}, false);
    app.RunFor(1);
    SaveScreenshot("invasion-team");
    EXPECT_TRUE(CanClose());
    Me().Teams().SetLastSelectedTeam(0);
    for (int32_t slot = 0; slot < 3; ++slot) Me().Teams().UpdateTeamMember(4, slot, "");
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnPre");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), 4);
    Fight();
    EXPECT_THAT(Sent(), IsEmpty());
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/MemberGroup/CharacterSlot (2)");
    app.RunFor(0.5);
    SaveScreenshot("invasion-no-team");
    EXPECT_EQ(Question(), LanguageMgr::getText("battleReady/noMember"));
    Answer("BtnConfirm");
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnNext");
    const auto captive = Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(0));
    captive->SetStatus(RuvoStatus::kKidnapped);
    Fight();
    EXPECT_THAT(Sent(), testing::Not(Contains(708))) << "a team member has been captured";
    app.RunFor(0.5);
    Answer("BtnConfirm");
    captive->SetStatus(RuvoStatus::kLocateUnknown);
    Fight();
    EXPECT_THAT(sent, Contains(testing::ResultOf(
                          FormatBodyText, HasSubstr(R"("id":"u7","teamidx":0,"type":708)"))));
    // Invasions don't use the lobby.
    Sent();
    finger.Tap("PVPTeamSelectHUD/Bg/BtnCloseHUD");
    EXPECT_THAT(Sent(), IsEmpty());
}

}  // namespace
}  // namespace ruvo
