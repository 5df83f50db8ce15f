#include <gmock/gmock.h>

#include <set>

#include "alliance/AlliancePopups.h"
#include "app/waiting/Components.h"
#include "connection/answers/Handlers.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/BattleAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/Names.h"
#include "definitions/rows/Social.h"
#include "host/device/Screen.h"
#include "host/ui/Canvases.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Residents.h"
#include "practice-server/Things.h"
#include "social/invasion/GameAggressionLayer.h"
#include "social/invasion/GamePrisonCarCutScene.h"
#include "social/invasion/waiting/TeamCells.h"
#include "social/lobby/GameInvitationLayer.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "tests/practice/Peer.h"
#include "tests/screens/AtHome.h"
#include "ui/effects/AnimateEventManager.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/BodyText.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

TEST(InvasionPlaces, AreFoundForAsManyAsThereIsRoom) {
    const host::Application app;
    const PvpMapLocData a, b, c;
    const std::vector<GameAggressionLayer::Places> groups = {{&a}, {}, {&b, &c}};
    for (int i = 0; i < 20; ++i) {
        const auto drawn = GameAggressionLayer::DrawPlaces(groups, 5);
        EXPECT_EQ(drawn[0], &a);
        EXPECT_TRUE(drawn[2] == &b || drawn[2] == &c);
        EXPECT_EQ(std::set(drawn.begin(), drawn.end()).size(), 4u);
        EXPECT_THAT(std::vector(drawn.begin() + 3, drawn.end()), ElementsAre(nullptr, nullptr));
    }
}

using Map = GameWithData;

TEST_F(Map, KeepsItsUnevenLimits) {
    const host::Node& top = Load(R"({
        "size": [720, 400], "CanvasGroup": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "size": [1400, 400], "/Ground": {
            "size": [1000, 400],
            "/Near": { "size": [180, 200], "x": 250, "y": -150 },
            "/Far": { "size": [180, 200], "x": -450, "y": 100 }
        } }
    })");
    auto& map = *top.Get<GameDragLayer>();
    const auto& moved = *host::RectTransform::Of(top.Find("Map"));
    const auto& ground = *host::RectTransform::Of(top.Find("Map/Ground"));
    // Where the map should go, and where it has come when it no longer glides.
    const auto lookAt = [&](std::string_view name) {
        const auto& thing = *host::RectTransform::Of(ground.GetNode().Find(name));
        const Vector2 target = map.FindCenter(thing, ground);
        const float start = moved.AnchoredPosition().x;
        map.ZoomToPoint(target);
        app.PlayFor(0.1);
        EXPECT_NE(moved.AnchoredPosition().x, start);
        Vector2 place(1);
        while (place != moved.AnchoredPosition()) {
            place = moved.AnchoredPosition();
            app.Frame(0.2);
            if (place.x == moved.AnchoredPosition().x) break;
        }
        return std::pair(target, place);
    };
    EXPECT_EQ(lookAt("Near"), std::pair(Vector2(-480, 50), Vector2(-480, 0)));
    EXPECT_EQ(lookAt("Far"), std::pair(Vector2(220, -200), Vector2(0, -40)));
}

TEST_F(Map, StandsInTheMiddleOfAWiderWindow) {
    const host::Node& top = Load(R"({
        "size": [700, 400], "CanvasGroup": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "left": 0, "bottom": 0, "size": [1000, 400], "pivot": [0, 0] }
    })");
    const auto& map = *host::RectTransform::Of(top.Find("Map"));
    app.PlayFor(1);
    EXPECT_NEAR(map.AnchoredPosition().x, 0, 1);
    host::RectTransform::Of(&top)->SetSize({1400, 400});
    app.PlayFor(3);
    EXPECT_NEAR(map.AnchoredPosition().x, 200, 1);
}

TEST_F(Map, FollowsOneFinger) {
    const host::Node& top = Load(R"({
        "size": [700, 400], "CanvasGroup": {}, "Image": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "left": 0, "bottom": 0, "size": [2000, 400], "pivot": [0, 0] }
    })");
    const auto& map = *host::RectTransform::Of(top.Find("Map"));
    const Vector2 middle = host::Finger::MiddleOf(top);
    host::Finger first, second(2);
    first.Press(middle);
    first.MoveBy({-100, 0});
    const float place = map.AnchoredPosition().x;
    EXPECT_LT(place, -50);
    second.Press(middle + Vector2(200, 0));
    first.MoveBy({-1, 0});
    EXPECT_NEAR(map.AnchoredPosition().x, place, 5);
    second.MoveBy({50, 0});
    first.MoveBy({-1, 0});
    EXPECT_NEAR(map.AnchoredPosition().x, place, 5);
}

struct Invasion : AtHome {
    static int CountTokens() {
        return static_cast<int>(
            Service<host::Scenes>().FindComponents<GameAggressionRivalView>().size());
    }
    /// Against somebody whose team popup is open.
    void Fight() {
        app.PlayFor(1);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }
    /// Reads why the team can't fight there any more, and closes the message.
    std::string ReadRefusal(const std::string& picture) {
        const std::string text = "TroviHUD/Bg/ContentContainer/Container/Text";
        PlayUntil([&] { return IsThere(text); });
        app.PlayFor(1);
        EXPECT_FALSE(IsThere("PVPTeamSelectHUD"));
        const std::string read = Service<host::Scenes>().FindPath(text)->Get<UIText>()->GetText();
        Shoot(picture);
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return read;
    }
    static bool IsFilmOpen() { return Service<host::Scenes>().Find("GamePrisonCarCutScene"); }
};

TEST_F(Invasion, AFreedCaptiveLeavesThePageOfDuels) {
    practice::MoveInResidents(folder / "accounts");
    Enter([&](practice::Account& account) {
        HasPlayedForWeeks(account);
        HasCompany(account, folder / "accounts");
    });
    auto& page = Open<GameInvitationLayer>("GameInvitationLayer");
    const auto rows = [&] { return page.numberOfItems(*page.GetNode().GetBelow<GridView>()); };
    PlayUntil([&] { return rows() == 2; });
    Shoot("duels-captive");
    const RuvoList captives = Me().Ruvos().GetAllRuvo(
        [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kKidnapped; });
    finger.Tap(*page.GetNode().GetBelow<GridView>()->GetCell(0)->GetNode().Find("btn"));
    Peer bea(game.Port());
    bea.Send(C2SCreateAccount::Build("bea", "Bea", 1, Def::PlatformType::Android, ""));
    bea.Send(C2SEnterResqueRequest::Build(captives.at(0)->UID(), 0));
    bea.Await(InnerGamePacketType::kEnterResqueResponse);
    bea.Send(C2SFinishResqueRequest::Build(NetFinishStatus::Win, {1}));
    PlayUntil([&] { return rows() == 1; });
    Fight();
    EXPECT_EQ(ReadRefusal("duels-already-free"), "This Ruvo is already free.");
    Shoot("duels-freed");
}

TEST_F(Invasion, ABaseWithANewShieldLeavesTheMap) {
    constexpr int32_t shield = 55;
    std::string beaId;
    {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& bea = accounts.Create("bea", "Bea");
        HasPlayedForWeeks(bea);
        HasFinishedTutorials(bea);
        bea.Take(practice::MakeItem(shield, 1, bea.Id()));
        beaId = bea.Id();
        accounts.Save(bea);
    }
    Enter(HasPlayedForWeeks);
    Open<UIBaseView>("GameAggressionLayer");
    PlayUntil([] { return CountTokens() == 1; });
    app.PlayFor(1);
    finger.Tap(Service<host::Scenes>().FindComponent<GameAggressionRivalView>()->GetNode());
    Peer bea(game.Port());
    bea.Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    bea.Send(C2SUseItem::Build(shield));
    bea.Await(InnerGamePacketType::kShopUseItemResponse);
    Fight();
    EXPECT_EQ(ReadRefusal("invasion-shielded"), "This base has a shield now.");
    PlayUntil([] { return CountTokens() == 0; });
}

TEST_F(Invasion, ShowsRivalsAndChoosesOne) {
    Enter(HasPlayedForWeeks);
    std::string sent;
    Service<ServerLink>().deliver = [&](InnerGamePacketType, const MessageBody& body) {
        sent = BodyText(body);
    };
    Service<ServerLink>().showWaiting = [] {};
    Open<UIBaseView>("GameAggressionLayer");
    EXPECT_THAT(sent, testing::HasSubstr(R"("isRefresh":false)")) << "new rivals cost gems";
    const std::vector<AggressiveData> rivals = {{"a", "Hana", 4, 900, 128, "Cloud Chasers", 1},
                                                {"b", "<b>Bolt", 7, 700, 1280, "", 0},
                                                {"c", "さくら", 9, 500, 12, "", 0}};
    NotificationHelper::Instance().notice(NotificationDef::kEventReceivedLobbyAggressionData,
                                          rivals);
    app.PlayFor(1.5);
    Shoot("invasion");
    EXPECT_EQ(CountTokens(), 3);
    const auto& token = *Service<host::Scenes>().FindComponent<GameAggressionRivalView>();
    finger.Tap(token.GetNode());
    app.PlayFor(1);
    Shoot("invasion-choice");
    auto* const choice = HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    ASSERT_NE(choice, nullptr);
    EXPECT_EQ(choice->GetNode()
                  .GetBelow<PVPBattlePairGridViewItem>()
                  ->GetNode()
                  .Find("Power")
                  ->Get<UIText>()
                  ->GetText(),
              "Team power: 900");
    choice->Dismiss();
    app.PlayFor(1);

    Me().SetAggressionCount(0);
    finger.Tap(token.GetNode());
    app.PlayFor(1);
    EXPECT_EQ(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr) << "no tries";
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.PlayFor(1);
    Me().SetAggressionCount(1);
    ItemInstance tents;
    tents.category = Def::ItemCategory::RuvoSnapshotCapacity;
    Me().UpdateItems({tents});
    finger.Tap(token.GetNode());
    app.PlayFor(1);
    Shoot("invasion-full");
    EXPECT_EQ(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr) << "no room";
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    app.PlayFor(1);
    EXPECT_NE(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr);
}

TEST_F(Invasion, TheMapStandsOnTheEdgeOfATallerWindow) {
    Enter(HasPlayedForWeeks);
    const host::Node& screen = Open<UIBaseView>("GameAggressionLayer").GetNode();
    Service<host::Screen>().Resize({1080, 2900});
    app.PlayFor(3);
    const auto& map = *host::RectTransform::Of(screen.Find("ContentMap/Bg/MapTokenContainer"));
    EXPECT_NEAR(map.ToScreen(map.GetRect().min).y, 0, 1);
}

TEST_F(Invasion, CaptivesLeaveOneAfterTheOther) {
    Enter();
    Tell("common/warning", "The line is lost.");
    Def::PushPrisonCutScene(5, true);
    Def::PushPrisonCutScene(6, false);
    app.PlayFor(3);
    EXPECT_FALSE(IsFilmOpen()) << "the message would cover it";
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    const auto whose = [] {
        return Service<host::Scenes>()
            .FindComponent<GamePrisonCarCutScene>()
            ->GetNode()
            .Find("Film/Whose")
            ->Get<UIText>()
            ->GetText();
    };
    PlayUntil(IsFilmOpen);
    EXPECT_EQ(whose(), "Your " + Def::GetRuvoName(5) + "!\nWin it back in \"Duel\".");
    app.PlayFor(1);
    // Somebody else's animation ends.
    Service<AnimateEventManager>().OnAnimate(host::CreateNode("Other"), "complete");
    EXPECT_TRUE(IsFilmOpen());
    app.PlayFor(1.5);
    Shoot("prison");
    app.PlayFor(3);
    EXPECT_FALSE(IsFilmOpen());
    PlayUntil(IsFilmOpen);
    EXPECT_EQ(whose(), "Your rival's " + Def::GetRuvoName(6) + "!");
    app.PlayFor(2.5);
    Shoot("prison-rivals");
    app.PlayFor(4.5);
    EXPECT_FALSE(IsFilmOpen());
}

TEST_F(Invasion, AMessageWaitsForTheEndOfACaptivesFilm) {
    Enter();
    TellAlliance(AllianceText("alreadyDimiss"), Def::AllianceCommonHUD);
    Def::PushPrisonCutScene(5, true);
    app.PlayFor(3);
    EXPECT_FALSE(IsFilmOpen()) << "it begins behind no message";
    finger.Tap("AllianceCommonHUD/Bg/Buttons/BtnConfirm");
    const auto isSeen = [] {
        const host::Node* const message = Service<host::Scenes>().FindPath("TroviHUD");
        const Vector2 middle = Service<host::Screen>().Size() / 2.0f;
        return Service<host::Canvases>().FindAt(middle)->GetNode().IsInside(*message);
    };
    const auto tap = [&] {
        finger.TapAtOnce(host::Finger::MiddleOf("TroviHUD/Bg/Buttons/BtnConfirm"));
        Service<host::Input>().Type(host::Key::Enter);
        app.Frame();
    };
    const auto tellAfter = [&](double moment) {
        SCOPED_TRACE(moment);
        PlayUntil([] { return SceneManager::Instance().IsLoading(); });
        app.PlayFor(moment);
        Tell("common/warning", "The line is lost.");
        app.PlayFor(1);
        EXPECT_TRUE(IsFilmOpen());
        EXPECT_FALSE(isSeen());
        tap();
        PlayUntil([] { return !IsFilmOpen(); });
        EXPECT_TRUE(isSeen());
        tap();
        EXPECT_TRUE(IsThere("TroviHUD")) << "nobody has read it yet";
        app.PlayFor(0.5);
        tap();
        EXPECT_FALSE(IsThere("TroviHUD"));
    };
    // While it loads, and while it plays.
    tellAfter(0.5);
    Def::PushPrisonCutScene(5, true);
    tellAfter(2);
}

TEST_F(Invasion, ACaptiveWaitsWhileThePlayerIsOnTheWay) {
    Enter();
    auto& scenes = SceneManager::Instance();
    Def::PushPrisonCutScene(5, true);
    Def::PushPrisonCutScene(6, false);
    PlayUntil(IsFilmOpen);
    // As after a cut, while the server takes its time.
    scenes.replaceScene("Loading");
    app.PlayFor(4);
    EXPECT_FALSE(IsFilmOpen() || scenes.IsLoading());
    scenes.replaceScene(Def::SceneHome);
    PlayUntil(IsFilmOpen);
    EXPECT_EQ(scenes.getCurrentSceneName(), Def::SceneHome);
}

TEST_F(Invasion, CellsShowATeamAndACaptive) {
    RegisterWaitingComponents();
    Enter(HasPlayedForWeeks);
    auto& holder = SceneManager::Instance().getScene()->GetUIHolder().GetNode();
    auto& jail = *host::CreateFromTemplate("Prefab/Cell/GameJailGridViewCell", &holder)
                      .Get<GameJailGridViewCell>();
    jail.rectTransform().SetSize({506, 506});
    jail.rectTransform().SetAnchoredPosition({0, 500});
    auto& row = *host::CreateFromTemplate("Prefab/Cell/GameAggressionTeamGridViewItem", &holder)
                     .Get<GameAggressionTeamGridViewItem>();
    row.rectTransform().SetAnchoredPosition({0, -200});
    jail.SetData(*Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(0)));
    row.SetTeam(*Me().Teams().GetTeam(0));
    app.PlayFor(0.1);
    EXPECT_EQ(jail.GetNode().Find("child")->transform.Scale(), Vector3(2));
    Shoot("invasion-cells");
    const host::Node& emptiness = *row.GetNode().Find("Container/Text");
    EXPECT_FALSE(emptiness.IsActive());
    row.SetTeam(Team(1));
    EXPECT_TRUE(emptiness.IsActive());
}

}  // namespace
}  // namespace ruvo
