#include <gmock/gmock.h>

#include <map>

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
#include "practice-server/GameObjects.h"
#include "practice-server/Residents.h"
#include "social/invasion/GameAggressionLayer.h"
#include "social/invasion/GamePrisonCarCutScene.h"
#include "social/invasion/waiting/TeamCells.h"
#include "social/lobby/GameInvitationLayer.h"
#include "social/lobby/PVPTeamSelectHUD.h"
#include "tests/practice/Peer.h"
#include "tests/screens/GameWithServer.h"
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

TEST(InvasionPlaces, AreAssignedToRivalsWhileAvailable) {
    const host::Application app;
    const PvpMapLocData harbour, forest, lake;
    const std::map<const PvpMapLocData*, std::string_view> names = {
        {&harbour, "harbour"}, {&forest, "forest"}, {&lake, "lake"}, {nullptr, "none"}};
    constexpr std::size_t rivalCount = 5;
    // The second rival has no places of their own, and gets one that the third doesn't need.
    const std::vector<GameAggressionLayer::Locations> groups = {{&harbour}, {}, {&forest, &lake}};
    // Several attempts are needed, since the choice is random.
    for (int attempt = 0; attempt < 20; ++attempt) {
        std::vector<std::string_view> places;
        for (const auto* const place : GameAggressionLayer::PickLocations(groups, rivalCount))
            places.push_back(names.at(place));
        EXPECT_THAT(places,
                    testing::AnyOf(ElementsAre("harbour", "forest", "lake", "none", "none"),
                                   ElementsAre("harbour", "lake", "forest", "none", "none")));
    }
}

using InvasionMap = GameWithData;

TEST_F(InvasionMap, CentresObjectsUnlessTheyAreTooCloseToEdge) {
    const host::Node& root = Load(R"({
        "size": [720, 400], "CanvasGroup": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "size": [1400, 400], "/Ground": {
            "size": [1000, 400],
            "/LowRight": { "size": [180, 200], "x": 250, "y": -150 },
            "/HighLeft": { "size": [180, 200], "x": -450, "y": 100 }
        } }
    })");
    auto& map = *root.Get<GameDragLayer>();
    const auto& mapTransform = *host::RectTransform::Of(root.Find("Map"));
    const auto& ground = *host::RectTransform::Of(root.Find("Map/Ground"));
    const auto findCenteredPosition = [&](std::string_view name) {
        const auto& object = *host::RectTransform::Of(ground.GetNode().Find(name));
        return map.FindCenteredPosition(object, ground);
    };
    // Scrolls towards a position. Returns where the map stops.
    const auto scrollTo = [&](Vector2 target) {
        const float start = mapTransform.AnchoredPosition().x;
        map.ZoomToPoint(target);
        app.RunFor(0.1);
        EXPECT_NE(mapTransform.AnchoredPosition().x, start);
        Vector2 position{};
        do {
            position = mapTransform.AnchoredPosition();
            app.AdvanceFrame(0.2);
        } while (mapTransform.AnchoredPosition().x != position.x);
        return position;
    };

    // The middle of the view is 360 units from its left edge. The map can move up to 680 units to
    // the left and 40 units down. This object's centre is 750 units from the ground's left edge.
    const Vector2 lowRight = findCenteredPosition("LowRight");
    host::ExpectNear(lowRight, {360 - 750, 50});
    host::ExpectNear(scrollTo(lowRight), {lowRight.x, 0});

    // This object's centre is at 50, which is too close to the edge. The map's current position
    // makes no difference.
    const Vector2 highLeft = findCenteredPosition("HighLeft");
    host::ExpectNear(highLeft, {360 - 50, -200});
    host::ExpectNear(scrollTo(highLeft), {0, -40});
}

TEST_F(InvasionMap, IsCentredInWideWindows) {
    const host::Node& root = Load(R"({
        "size": [700, 400], "CanvasGroup": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "left": 0, "bottom": 0, "size": [1000, 400], "pivot": [0, 0] }
    })");
    const auto& map = *host::RectTransform::Of(root.Find("Map"));
    app.RunFor(1);
    EXPECT_NEAR(map.AnchoredPosition().x, 0, 1);
    host::RectTransform::Of(&root)->SetSize({1400, 400});
    app.RunFor(3);
    EXPECT_NEAR(map.AnchoredPosition().x, (1400 - 1000) / 2, 1);
}

TEST_F(InvasionMap, FollowsOnlyFirstFinger) {
    const host::Node& root = Load(R"({
        "size": [700, 400], "CanvasGroup": {}, "Image": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "left": 0, "bottom": 0, "size": [2000, 400], "pivot": [0, 0] }
    })");
    const auto& map = *host::RectTransform::Of(root.Find("Map"));
    const Vector2 center = host::Finger::GetCenter(root);
    host::Finger firstFinger, secondFinger(2);
    firstFinger.Press(center);
    firstFinger.MoveBy({-100, 0});
    const float mapX = map.AnchoredPosition().x;
    EXPECT_LT(mapX, -50);

    // The map doesn't jump when a second finger touches it or moves.
    secondFinger.Press(center + Vector2(200, 0));
    firstFinger.MoveBy({-1, 0});
    EXPECT_NEAR(map.AnchoredPosition().x, mapX, 5);
    secondFinger.MoveBy({50, 0});
    firstFinger.MoveBy({-1, 0});
    EXPECT_NEAR(map.AnchoredPosition().x, mapX, 5);
}

struct Invasion : GameWithServer {
    static int CountRivals() {
        return static_cast<int>(
            Service<host::Scenes>().FindComponents<GameAggressionRivalView>().size());
    }
    /// Taps the first rival on the map.
    void TapRival() {
        finger.Tap(Service<host::Scenes>().FindComponent<GameAggressionRivalView>()->GetNode());
        app.RunFor(1);
    }
    /// Starts the battle from the open team popup.
    void StartBattle() {
        app.RunFor(1);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }
    /// Waits for the message that replaces the team popup if the battle can't start, closes it, and
    /// returns its text.
    std::string ReadErrorMessage() {
        const std::string text = "TroviHUD/Bg/ContentContainer/Container/Text";
        RunUntil([&] { return ObjectExists(text) && !ObjectExists("PVPTeamSelectHUD"); });
        const std::string message =
            Service<host::Scenes>().FindNodeByPath(text)->Get<UIText>()->GetText();
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return message;
    }
};

TEST_F(Invasion, FreedCaptiveDisappearsFromDuelList) {
    practice::UpdateNpcAccounts(folder / "accounts");
    StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        AddFriendsAndAlliance(account, folder / "accounts");
    });
    // The list contains the player's captive and a random rival.
    auto& page = Open<GameInvitationLayer>("GameInvitationLayer");
    GridView& duels = *page.GetNode().GetInChildren<GridView>();
    RunUntil([&] { return page.numberOfItems(duels) == 2; });
    finger.Tap(*duels.GetCell(0)->GetNode().Find("btn"));

    // While the player chooses a team, somebody else frees the captive.
    const RuvoList captives = Me().Ruvos().GetAllRuvo(
        [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kKidnapped; });
    constexpr int32_t firstTeam = 0, remainingHp = 1;
    Peer bea(game.Port());
    bea.Send(C2SCreateAccount::Build("bea", "Bea", 1, Def::PlatformType::Android, ""));
    bea.Send(C2SEnterResqueRequest::Build(captives.at(0)->UID(), firstTeam));
    bea.Await(InnerGamePacketType::kEnterResqueResponse);
    bea.Send(C2SFinishResqueRequest::Build(NetFinishStatus::Win, {remainingHp}));
    RunUntil([&] { return page.numberOfItems(duels) == 1; });

    StartBattle();
    EXPECT_EQ(ReadErrorMessage(), "This Ruvo is already free.");
}

TEST_F(Invasion, NewlyShieldedBaseDisappearsFromMap) {
    constexpr int32_t shield = 55;
    std::string beaId;
    {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& bea = accounts.Create("bea", "Bea");
        AddWeeksOfProgress(bea);
        FinishTutorials(bea);
        bea.AddItem(practice::MakeItem(shield, 1, bea.Id()));
        beaId = bea.Id();
        accounts.Save(bea);
    }
    StartGame(AddWeeksOfProgress);
    Open<UIBaseView>("GameAggressionLayer");
    RunUntil([] { return CountRivals() == 1; });
    app.RunFor(1);
    TapRival();

    // While the player chooses a team, Bea activates her shield.
    Peer bea(game.Port());
    bea.Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    bea.Send(C2SUseItem::Build(shield));
    bea.Await(InnerGamePacketType::kShopUseItemResponse);

    StartBattle();
    EXPECT_EQ(ReadErrorMessage(), "This base has a shield now.");
    RunUntil([] { return CountRivals() == 0; });
}

TEST_F(Invasion, MapExtendsToBottomOfTallWindows) {
    StartGame(AddWeeksOfProgress);
    const host::Node& screen = Open<UIBaseView>("GameAggressionLayer").GetNode();
    Service<host::Screen>().Resize({1080, 2900});
    app.RunFor(3);
    const auto& map = *host::RectTransform::Of(screen.Find("ContentMap/Bg/MapTokenContainer"));
    EXPECT_NEAR(map.LocalToScreen(map.GetRect().min).y, 0, 1);
}

/// A fixture with simulated rivals on the map.
struct InvasionRivals : Invasion {
    void OpenMap() {
        StartGame(AddWeeksOfProgress);
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            lastRequest = FormatBodyText(body);
        };
        // Without responses, the loading popup would never close.
        Service<ServerLink>().showLoadingIndicator = [] {};
        Open<UIBaseView>("GameAggressionLayer");
    }
    void ReceiveRivals() {
        const std::vector<AggressiveData> rivals = {
            {.uuid = "a", .alias = "Hana", .petid = 4, .teamscore = 900, .guild = "Cloud Chasers"},
            {.uuid = "b", .alias = "<b>Bolt", .petid = 7, .teamscore = 700, .guild = ""},
            {.uuid = "c", .alias = "さくら", .petid = 9, .teamscore = 500, .guild = ""}};
        NotificationHelper::Instance().notice(NotificationDef::kEventReceivedLobbyAggressionData,
                                              rivals);
        // The map scrolls to the first rival.
        app.RunFor(1.5);
    }
    static PVPTeamSelectHUD* GetTeamPopup() {
        return HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    }

    std::string lastRequest;
};

TEST_F(InvasionRivals, AreShownAndCanBeSelected) {
    OpenMap();
    EXPECT_THAT(lastRequest, testing::HasSubstr(R"("isRefresh":false)"))
        << "the screen must not start a search that costs gems";
    ReceiveRivals();
    EXPECT_EQ(CountRivals(), 3);
    TapRival();
    ASSERT_NE(GetTeamPopup(), nullptr);
    const host::Node& rival =
        GetTeamPopup()->GetNode().GetInChildren<PVPBattlePairGridViewItem>()->GetNode();
    EXPECT_EQ(rival.Find("Power")->Get<UIText>()->GetText(), "Team power: 900");
}

TEST_F(InvasionRivals, SelectionChecksInvasionsLeftAndCampSpace) {
    OpenMap();
    ReceiveRivals();
    Me().SetAggressionCount(0);
    TapRival();
    EXPECT_EQ(GetTeamPopup(), nullptr) << "the player has no invasions left";
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(1);

    Me().SetAggressionCount(1);
    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    TapRival();
    EXPECT_EQ(GetTeamPopup(), nullptr) << "there is no room for captives";
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_NE(GetTeamPopup(), nullptr);
}

/// A fixture for the cutscene in which a captive is taken to prison.
struct CaptiveCutscene : GameWithServer {
    static constexpr int32_t ownSpecies = 5, rivalsSpecies = 6;
    static void ShowOwnCaptive() {
        constexpr bool isOwn = true;
        Def::PushPrisonCutScene(ownSpecies, isOwn);
    }
    static void ShowRivalsCaptive() {
        constexpr bool isOwn = false;
        Def::PushPrisonCutScene(rivalsSpecies, isOwn);
    }
    static bool IsOpen() { return Service<host::Scenes>().Find("GamePrisonCarCutScene"); }
    static std::string GetCaption() {
        return Service<host::Scenes>()
            .FindComponent<GamePrisonCarCutScene>()
            ->GetNode()
            .Find("Film/Whose")
            ->Get<UIText>()
            ->GetText();
    }
};

TEST_F(CaptiveCutscene, PlaysForEachCaptiveInTurn) {
    StartGame();
    ShowMessage("common/warning", "The line is lost.");
    ShowOwnCaptive();
    ShowRivalsCaptive();
    app.RunFor(3);
    EXPECT_FALSE(IsOpen()) << "the message would cover the cutscene";
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");

    RunUntil(IsOpen);
    EXPECT_EQ(GetCaption(), "Your " + Def::GetRuvoName(ownSpecies) + "!\nWin it back in \"Duel\".");
    app.RunFor(1);
    Service<AnimateEventManager>().OnAnimate(host::CreateNode("Other"), "complete");
    EXPECT_TRUE(IsOpen()) << "the end of another object's animation has no effect";
    RunUntil([] { return !IsOpen(); });

    RunUntil(IsOpen);
    EXPECT_EQ(GetCaption(), "You caught " + Def::GetRuvoName(rivalsSpecies) + "!");
    RunUntil([] { return !IsOpen(); });
}

TEST_F(CaptiveCutscene, NeverOverlapsWithMessages) {
    StartGame();
    ShowAllianceMessage(AlliancePopupText("alreadyDimiss"), Def::AllianceCommonHUD);
    ShowOwnCaptive();
    app.RunFor(3);
    EXPECT_FALSE(IsOpen()) << "the cutscene waits until the message is closed";
    finger.Tap("AllianceCommonHUD/Bg/Buttons/BtnConfirm");
    RunUntil(IsOpen);
    RunUntil([] { return !IsOpen(); });

    // Messages that appear during the cutscene can't be seen or closed until it ends.
    const auto isMessageInFront = [] {
        const host::Node* const message = Service<host::Scenes>().FindNodeByPath("TroviHUD");
        const Vector2 center = Service<host::Screen>().Size() / 2.0f;
        return Service<host::Canvases>().HitTest(center)->GetNode().IsInSubtreeOf(*message);
    };
    const auto tryToConfirm = [&] {
        finger.TapImmediately(host::Finger::GetCenter("TroviHUD/Bg/Buttons/BtnConfirm"));
        Service<host::Input>().Type(host::Key::Enter);
        app.AdvanceFrame();
    };
    const std::pair<const char*, double> delays[] = {{"while the cutscene loads", 0.5},
                                                     {"while the cutscene plays", 2}};
    for (const auto& [description, delay] : delays) {
        SCOPED_TRACE(description);
        ShowOwnCaptive();
        RunUntil([] { return SceneManager::Instance().IsLoading(); });
        app.RunFor(delay);
        ShowMessage("common/warning", "The line is lost.");
        app.RunFor(1);
        EXPECT_TRUE(IsOpen());
        EXPECT_FALSE(isMessageInFront());
        tryToConfirm();

        RunUntil([] { return !IsOpen(); });
        EXPECT_TRUE(isMessageInFront());
        tryToConfirm();
        EXPECT_TRUE(ObjectExists("TroviHUD")) << "the player can't have read the message yet";
        app.RunFor(0.5);
        tryToConfirm();
        EXPECT_FALSE(ObjectExists("TroviHUD"));
    }
}

TEST_F(CaptiveCutscene, WaitsForHomeScene) {
    StartGame();
    auto& scenes = SceneManager::Instance();
    ShowOwnCaptive();
    ShowRivalsCaptive();
    RunUntil(IsOpen);
    // Simulates a disconnect while the server is slow.
    scenes.replaceScene("Loading");
    app.RunFor(4);
    EXPECT_FALSE(IsOpen());
    EXPECT_FALSE(scenes.IsLoading());
    scenes.replaceScene(Def::SceneHome);
    RunUntil(IsOpen);
    EXPECT_EQ(scenes.getCurrentSceneName(), Def::SceneHome);
}

/// A fixture for list items that no screen uses yet.
struct InvasionCells : GameWithServer {
    InvasionCells() {
        RegisterWaitingComponents();
        StartGame(AddWeeksOfProgress);
    }
    template <class Cell>
    static Cell& Create(std::string_view templateName) {
        auto& holder = SceneManager::Instance().getScene()->GetUIHolder().GetNode();
        return *host::CreateFromTemplate(templateName, &holder).Get<Cell>();
    }
    static const Team& MyTeam() { return *Me().Teams().GetTeam(0); }
};

TEST_F(InvasionCells, CaptiveScalesWithItsCell) {
    auto& cell = Create<GameJailGridViewCell>("Prefab/Cell/GameJailGridViewCell");
    constexpr float defaultWidth = 253;
    cell.rectTransform().SetSize(Vector2(2 * defaultWidth));
    cell.SetData(*Me().Ruvos().getRuvo(MyTeam().GetMember(0)));
    app.RunFor(0.1);
    host::ExpectNear(cell.GetNode().Find("child")->transform.Scale(), Vector3(2));
}

TEST_F(InvasionCells, EmptyTeamHasLabel) {
    auto& cell =
        Create<GameAggressionTeamGridViewItem>("Prefab/Cell/GameAggressionTeamGridViewItem");
    const host::Node& emptyTeamLabel = *cell.GetNode().Find("Container/Text");
    cell.SetTeam(MyTeam());
    EXPECT_FALSE(emptyTeamLabel.IsActive());
    const Team emptyTeam(1);
    cell.SetTeam(emptyTeam);
    EXPECT_TRUE(emptyTeamLabel.IsActive());
}

}  // namespace
}  // namespace ruvo
