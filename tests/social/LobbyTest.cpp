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

/// Ada at home with two friends. Nothing she sends arrives; the test answers in the server's place.
struct Lobby : AtHome {
    Lobby() {
        Enter([](practice::Account& account) {
            HasPlayedForWeeks(account);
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
    /// A friend declines or no longer waits.
    static void Withdraw(const std::string& uid) {
        onSocketReceivedRejectRoomResponse({{Me().Friends().getFriendProfile(uid)}});
    }
    static void RivalLeaves() { Post(NotificationDef::kEventBattlePlayerBecomeDisconnect); }

    /// The numbers of the requests since the last call.
    std::vector<int> Sent() {
        std::vector<int> types;
        for (const MessageBody& body : std::exchange(sent, {})) {
            const std::string text = BodyText(body);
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
        app.PlayFor(0.3);
    }
    void Fight() {
        app.PlayFor(0.5);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }
    static std::string Waiting() {
        return Popup()->GetNode().Find("Bg/Searching/txtWaitingCount")->Get<UIText>()->GetText();
    }
    static bool CanClose() { return Popup()->GetNode().Find("Bg/BtnCloseHUD")->IsActive(); }

    std::vector<MessageBody> sent;
};

TEST_F(Lobby, OnlyTheInvitedFriendEndsTheWaiting) {
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(Hex(sent[0]), "84a46d6f646501a666696c74657291a27537a6616363657074c2a474797065cd02bc");
    EXPECT_EQ(Service<host::Scenes>().FindComponent<LoadingHUD>(), nullptr);
    app.PlayFor(1);
    Shoot("duel-waiting");
    EXPECT_EQ(Waiting(), "Waiting for u7…");
    Sent();

    Withdraw("other");
    EXPECT_TRUE(Popup() && Question().empty());
    EXPECT_THAT(Sent(), IsEmpty());

    Withdraw("u7");
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_EQ(Question(), "u7 can't play right now.");
    EXPECT_THAT(Sent(), ElementsAre(701, 701));

    // Some servers say it as they do after the two have met, or in both ways.
    Answer("BtnConfirm");
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    RivalLeaves();
    Withdraw("u7");
    Invite("other");
    EXPECT_THAT(Sent(), ElementsAre(700, 701));
    EXPECT_EQ(Question(), "Your rival left before the battle.");
    app.PlayFor(0.5);
    Answer("BtnConfirm");
    EXPECT_EQ(Popup(), nullptr);
    EXPECT_THAT(Question(), HasSubstr("other"));
}

TEST_F(Lobby, WhoeverSearchesForAnybodyReadsWhatIsAtStake) {
    const std::string stake = LanguageMgr::getText("help/Realtime/6");
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    EXPECT_EQ(Waiting(), stake) << "not every server counts who waits";
    Post(NotificationDef::kEventWaitingQueuePush, 3);
    EXPECT_EQ(Waiting(), "Players waiting: 3\n" + stake);
}

TEST_F(Lobby, WhoeverIsRefusedLeavesNobodyWaiting) {
    const auto isRefused = [&](const char* reason) {
        EXPECT_TRUE(Popup());
        Service<ServerLink>().underWay.Refuse({reason});
        return !Popup();
    };
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    EXPECT_TRUE(isRefused("111"));
    EXPECT_THAT(Sent(), ElementsAre(700, 701));
    // The server may say that they are friends no longer.
    Def::PopPvpRequest(nullptr, Mode::Friend, {"u7"}, false);
    EXPECT_TRUE(isRefused("121"));
    EXPECT_THAT(Sent(), ElementsAre(700, 701));
    Invite("u7");
    app.PlayFor(0.5);
    Answer("BtnYes");
    EXPECT_TRUE(isRefused("121"));
    EXPECT_THAT(Sent(), ElementsAre(700, 706, 701)) << "the friend hears of it";
}

TEST_F(Lobby, WhoIsInvitedDuringABattleIsAskedAtHome) {
    auto& scenes = SceneManager::Instance();
    const auto go = [&](std::string_view scene) {
        scenes.replaceScene(scene);
        PlayUntil([&] { return scenes.getCurrentSceneName() == scene && !scenes.IsLoading(); });
    };
    go(Def::SceneMainGame2);
    Invite("u7");
    EXPECT_EQ(Question(), "");
    go(Def::SceneHome);
    PlayUntil([] { return Question().find("u7") != std::string::npos; });
    // Another lobby changes nothing.
    Service<LobbyController>().QuitLobby();
    EXPECT_THAT(Question(), HasSubstr("u7"));

    // A friend doesn't wait for who has nobody to fight with.
    Me().Teams().SetTeam({});
    Sent();
    app.PlayFor(0.5);
    Answer("BtnYes");
    EXPECT_THAT(Sent(), ElementsAre(706));
}

TEST_F(Lobby, LeavingForgetsOnlyTheFriendWhoWasAwaited) {
    Invite("u7");
    app.PlayFor(0.5);
    Answer("BtnYes");
    Popup()->Dismiss();
    EXPECT_FALSE(Service<LobbyController>().HasInvitation("u7"));
    Invite("u7");
    EXPECT_THAT(Question(), HasSubstr("u7")) << "who was accepted may invite again";
    Invite("other");
    Withdraw("other");
    EXPECT_TRUE(Service<LobbyController>().HasInvitation("u7")) << "and still waits for an answer";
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

TEST_F(Lobby, FriendsAreToldThatALessonGoesFirst) {
    Service<PopupTutorialMgr>().StartTutorial(PopupTutorialMgr::PopupTutorialType::CoupleTutorial);
    Invite("u7");
    EXPECT_EQ(Question(), "");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(BodyText(sent[0]), R"({"uuid":"u7","type":706})");
}

TEST_F(Lobby, CallsAgainWhileNobodyComes) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    Post(NotificationDef::kEventWaitingQueuePush, 3);
    app.PlayFor(20);
    Shoot("duel-call-again");
    Answer("BtnYes");
    EXPECT_EQ(Question(), "");
    EXPECT_THAT(Sent(), ElementsAre(700, 713));
    Service<ServerLink>().underWay.Refuse({"126"});
    EXPECT_TRUE(Popup()) << "only the call was refused";
    app.PlayFor(8);
    // The question goes when somebody comes.
    FindRival("u7");
    EXPECT_EQ(Question(), "");
    EXPECT_FALSE(CanClose());
    app.PlayFor(1);
    Shoot("duel-team");
    const auto& rival = Popup()->GetNode().GetBelow<PVPBattlePairGridViewItem>()->GetNode();
    EXPECT_FALSE(rival.Find("Power")->IsActive()) << "any of the rival's teams may come";

    // Too late: the popup has left the lobby, and nobody can fight any more.
    app.PlayFor(20);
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

TEST_F(Lobby, WhoIsRefusedOrForgottenIsNotTrapped) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    FindRival("u7");
    // It can't be the search, which is over.
    Service<ServerLink>().underWay.Refuse({"111"});
    EXPECT_THAT(Sent(), ElementsAre(700));
    Fight();
    EXPECT_THAT(Sent(), ElementsAre(501));
    Fight();
    EXPECT_THAT(Sent(), IsEmpty());
    for (int message = 0; message < 2; ++message) {
        app.PlayFor(1.5);
        const auto* const sign = Service<host::Scenes>().FindComponent<LoadingHUD>();
        ASSERT_NE(sign, nullptr);
        EXPECT_EQ(sign->GetNode().Find("Text")->Get<UIText>()->GetText(),
                  "u7 is still choosing a team…");
        Shoot("duel-rival-chooses");
        // Any message takes it away.
        HUDController::DismissLoadingHUD();
    }
    Service<ServerLink>().underWay.Refuse({"111"});
    Fight();
    EXPECT_THAT(Sent(), ElementsAre(501));
    app.PlayFor(40);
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

TEST_F(Lobby, WhoHasARivalIsAskedAboutOthersAfterwards) {
    const auto popups = [] { return Service<host::Scenes>().FindComponents<HUD>().size(); };
    Invite("u7");
    app.PlayFor(0.5);
    Answer("BtnYes");
    FindRival("u7");
    Invite("other");
    onSocketBoardcastInvitation();
    app.PlayFor(0.5);
    EXPECT_EQ(popups(), 1u);

    RivalLeaves();
    Withdraw("other");
    Invite("other");
    onSocketBoardcastInvitation();
    app.PlayFor(0.5);
    EXPECT_EQ(popups(), 2u);
    EXPECT_EQ(Question(), "Your rival left before the battle.");

    Answer("BtnConfirm");
    EXPECT_EQ(popups(), 1u);
    EXPECT_THAT(Question(), HasSubstr("other"));
    Sent();
    Answer("BtnYes");
    EXPECT_THAT(Sent(), ElementsAre(700));
}

TEST_F(Lobby, ADuelGoesOnWhenTheFriendWhoWasAcceptedTooLateWithdraws) {
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    Invite("u7");
    app.PlayFor(0.5);
    Answer("BtnYes");
    // The server had found somebody else before.
    FindRival("other");
    Sent();
    Withdraw("u7");
    EXPECT_EQ(Question(), "");
    EXPECT_THAT(Sent(), IsEmpty());
    Fight();
    EXPECT_THAT(Sent(), ElementsAre(501));
    // Some servers say so of the rival, too.
    Withdraw("other");
    EXPECT_EQ(Question(), "Your rival left before the battle.");
    EXPECT_THAT(Sent(), ElementsAre(701));
}

TEST_F(Lobby, WhoAcceptsTooLateHearsThatTheFriendHasGone) {
    Invite("u7");
    app.PlayFor(0.5);
    Answer("BtnYes");
    Withdraw("u7");
    EXPECT_EQ(Question(), "u7 is no longer waiting for you.");
}

TEST_F(Lobby, WhoIsInvitedReadsThatTheCampIsFull) {
    Me().UpdateItems({{44, Def::ItemCategory::RuvoSnapshotCapacity, 0}});
    Invite("u7");
    app.PlayFor(0.5);
    Shoot("invited-camp-full");
    EXPECT_THAT(Question(), HasSubstr(LanguageMgr::getText("pvp/campFull")));
    Answer("BtnNo");
    onSocketBoardcastInvitation();
    app.PlayFor(0.5);
    Shoot("called-camp-full");
}

TEST_F(Lobby, WhoLooksForADuelHearsTheCallOfOthers) {
    for (const auto& [screen, isAsked] :
         {std::pair("GameHatchLayer", false), {"GameInvitationLayer", true}}) {
        Open<UIBaseView>(screen);
        onSocketBoardcastInvitation();
        EXPECT_EQ(HUDController::Instance().findHUD<PVPRealtimeInviteHUD>() != nullptr, isAsked)
            << screen;
    }
}

TEST_F(Lobby, ADuelBeginsWhileAFilmLoads) {
    const auto& scenes = SceneManager::Instance();
    Def::PushPrisonCutScene(5, true);
    PlayUntil([&] { return scenes.IsLoading(); });
    Def::PopPvpRequest(nullptr, Mode::Global, {}, false);
    FindRival("u7");
    Fight();
    ASSERT_TRUE(scenes.IsLoading());
    onSocketReceivedBattleData({});
    PlayUntil([&] { return scenes.getScene()->GetNode().Name() == Def::SceneMainGame2; });
    // Without fighters it can't be fought.
    app.PlayFor(1);
    Answer("BtnConfirm");
    PlayUntil([&] { return scenes.HasCutScene(); });
}

TEST_F(Lobby, InvasionsNeedATeam) {
    Def::PopPvpRequest(Player("u7"), Mode::Aggression, {"u7"}, false);
    app.PlayFor(1);
    Shoot("invasion-team");
    EXPECT_TRUE(CanClose());
    Me().Teams().SetLastSelectedTeam(0);
    for (int32_t slot = 0; slot < 3; ++slot) Me().Teams().UpdateTeamMember(4, slot, "");
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnPre");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), 4);
    Fight();
    EXPECT_THAT(Sent(), IsEmpty());
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/MemberGroup/CharacterSlot (2)");
    app.PlayFor(0.5);
    Shoot("invasion-no-team");
    EXPECT_EQ(Question(), LanguageMgr::getText("battleReady/noMember"));
    Answer("BtnConfirm");
    finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/TeamIdx/btnNext");
    const auto captive = Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(0));
    captive->SetStatus(RuvoStatus::kKidnapped);
    Fight();
    EXPECT_THAT(Sent(), testing::Not(Contains(708))) << "one of the team is captured";
    app.PlayFor(0.5);
    Answer("BtnConfirm");
    captive->SetStatus(RuvoStatus::kLocateUnknown);
    Fight();
    EXPECT_THAT(sent, Contains(testing::ResultOf(
                          BodyText, HasSubstr(R"("id":"u7","teamidx":0,"type":708)"))));
    // Local battles leave the lobby alone.
    Sent();
    finger.Tap("PVPTeamSelectHUD/Bg/BtnCloseHUD");
    EXPECT_THAT(Sent(), IsEmpty());
}

}  // namespace
}  // namespace ruvo
