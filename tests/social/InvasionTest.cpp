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
    const PvpMapLocData a, b, c;
    const std::vector<GameAggressionLayer::Locations> groups = {{&a}, {}, {&b, &c}};
    for (int i = 0; i < 20; ++i) {
        const auto assignedPlaces = GameAggressionLayer::PickLocations(groups, 5);
        EXPECT_EQ(assignedPlaces[0], &a);
        EXPECT_TRUE(assignedPlaces[2] == &b || assignedPlaces[2] == &c);
        EXPECT_EQ(std::set(assignedPlaces.begin(), assignedPlaces.end()).size(), 4u);
        EXPECT_THAT(std::vector(assignedPlaces.begin() + 3, assignedPlaces.end()),
                    ElementsAre(nullptr, nullptr));
    }
}

using InvasionMap = GameWithData;

TEST_F(InvasionMap, StaysWithinAsymmetricBounds) {
    const host::Node& root = Load(R"({
        "size": [720, 400], "CanvasGroup": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "size": [1400, 400], "/Ground": {
            "size": [1000, 400],
            "/Near": { "size": [180, 200], "x": 250, "y": -150 },
            "/Far": { "size": [180, 200], "x": -450, "y": 100 }
        } }
    })");
    auto& map = *root.Get<GameDragLayer>();
    const auto& mapTransform = *host::RectTransform::Of(root.Find("Map"));
    const auto& ground = *host::RectTransform::Of(root.Find("Map/Ground"));
    // Moves the map to an object. Returns the target position and the position actually reached.
    const auto lookAt = [&](std::string_view name) {
        const auto& objectTransform = *host::RectTransform::Of(ground.GetNode().Find(name));
        const Vector2 target = map.FindCenteredPosition(objectTransform, ground);
        const float start = mapTransform.AnchoredPosition().x;
        map.ZoomToPoint(target);
        app.RunFor(0.1);
        EXPECT_NE(mapTransform.AnchoredPosition().x, start);
        Vector2 position(1);
        while (position != mapTransform.AnchoredPosition()) {
            position = mapTransform.AnchoredPosition();
            app.AdvanceFrame(0.2);
            if (position.x == mapTransform.AnchoredPosition().x) break;
        }
        return std::pair(target, position);
    };
    EXPECT_EQ(lookAt("Near"), std::pair(Vector2(-480, 50), Vector2(-480, 0)));
    EXPECT_EQ(lookAt("Far"), std::pair(Vector2(220, -200), Vector2(0, -40)));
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
    EXPECT_NEAR(map.AnchoredPosition().x, 200, 1);
}

TEST_F(InvasionMap, FollowsOnlyFirstFinger) {
    const host::Node& root = Load(R"({
        "size": [700, 400], "CanvasGroup": {}, "Image": {}, "GameDragLayer": { "container": "Map" },
        "/Map": { "left": 0, "bottom": 0, "size": [2000, 400], "pivot": [0, 0] }
    })");
    const auto& map = *host::RectTransform::Of(root.Find("Map"));
    const Vector2 center = host::Finger::GetCenter(root);
    host::Finger firstFinger, second(2);
    firstFinger.Press(center);
    firstFinger.MoveBy({-100, 0});
    const float mapX = map.AnchoredPosition().x;
    EXPECT_LT(mapX, -50);
    second.Press(center + Vector2(200, 0));
    firstFinger.MoveBy({-1, 0});
    EXPECT_NEAR(map.AnchoredPosition().x, mapX, 5);
    second.MoveBy({50, 0});
    firstFinger.MoveBy({-1, 0});
    EXPECT_NEAR(map.AnchoredPosition().x, mapX, 5);
}

struct Invasion : GameWithServer {
    static int CountRivals() {
        return static_cast<int>(
            Service<host::Scenes>().FindComponents<GameAggressionRivalView>().size());
    }
    /// Starts the battle from the open team popup.
    void StartBattle() {
        app.RunFor(1);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }
    /// Returns the message that explains why the battle can't start, and closes it.
    std::string ReadErrorMessage(const std::string& screenshotName) {
        const std::string text = "TroviHUD/Bg/ContentContainer/Container/Text";
        RunUntil([&] { return ObjectExists(text); });
        app.RunFor(1);
        EXPECT_FALSE(ObjectExists("PVPTeamSelectHUD"));
        const std::string message =
            Service<host::Scenes>().FindNodeByPath(text)->Get<UIText>()->GetText();
        SaveScreenshot(screenshotName);
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return message;
    }
    static bool IsCutsceneOpen() { return Service<host::Scenes>().Find("GamePrisonCarCutScene"); }
};

TEST_F(Invasion, FreedCaptiveDisappearsFromDuelList) {
    practice::UpdateNpcAccounts(folder / "accounts");
    StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        AddFriendsAndAlliance(account, folder / "accounts");
    });
    auto& page = Open<GameInvitationLayer>("GameInvitationLayer");
    const auto rows = [&] { return page.numberOfItems(*page.GetNode().GetInChildren<GridView>()); };
    RunUntil([&] { return rows() == 2; });
    SaveScreenshot("duels-captive");
    const RuvoList captives = Me().Ruvos().GetAllRuvo(
        [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kKidnapped; });
    finger.Tap(*page.GetNode().GetInChildren<GridView>()->GetCell(0)->GetNode().Find("btn"));
    Peer bea(game.Port());
    bea.Send(C2SCreateAccount::Build("bea", "Bea", 1, Def::PlatformType::Android, ""));
    bea.Send(C2SEnterResqueRequest::Build(captives.at(0)->UID(), 0));
    bea.Await(InnerGamePacketType::kEnterResqueResponse);
    bea.Send(C2SFinishResqueRequest::Build(NetFinishStatus::Win, {1}));
    RunUntil([&] { return rows() == 1; });
    StartBattle();
    EXPECT_EQ(ReadErrorMessage("duels-already-free"), "This Ruvo is already free.");
    SaveScreenshot("duels-freed");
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
    finger.Tap(Service<host::Scenes>().FindComponent<GameAggressionRivalView>()->GetNode());
    Peer bea(game.Port());
    bea.Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    bea.Send(C2SUseItem::Build(shield));
    bea.Await(InnerGamePacketType::kShopUseItemResponse);
    StartBattle();
    EXPECT_EQ(ReadErrorMessage("invasion-shielded"), "This base has a shield now.");
    RunUntil([] { return CountRivals() == 0; });
}

TEST_F(Invasion, RivalsAreShownAndCanBeSelected) {
    StartGame(AddWeeksOfProgress);
    std::string sent;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType, const MessageBody& body) {
        sent = FormatBodyText(body);
    };
    Service<ServerLink>().showLoadingIndicator = [] {};
    Open<UIBaseView>("GameAggressionLayer");
    EXPECT_THAT(sent, testing::HasSubstr(R"("isRefresh":false)"))
        << "the screen must not start a search that costs gems";
    const std::vector<AggressiveData> rivals = {{"a", "Hana", 4, 900, 128, "Cloud Chasers", 1},
                                                {"b", "<b>Bolt", 7, 700, 1280, "", 0},
                                                {"c", "さくら", 9, 500, 12, "", 0}};
    NotificationHelper::Instance().notice(NotificationDef::kEventReceivedLobbyAggressionData,
                                          rivals);
    app.RunFor(1.5);
    SaveScreenshot("invasion");
    EXPECT_EQ(CountRivals(), 3);
    const auto& token = *Service<host::Scenes>().FindComponent<GameAggressionRivalView>();
    finger.Tap(token.GetNode());
    app.RunFor(1);
    SaveScreenshot("invasion-choice");
    auto* const teamPopup = HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    ASSERT_NE(teamPopup, nullptr);
    EXPECT_EQ(teamPopup->GetNode()
                  .GetInChildren<PVPBattlePairGridViewItem>()
                  ->GetNode()
                  .Find("Power")
                  ->Get<UIText>()
                  ->GetText(),
              "Team power: 900");
    teamPopup->Dismiss();
    app.RunFor(1);

    Me().SetAggressionCount(0);
    finger.Tap(token.GetNode());
    app.RunFor(1);
    EXPECT_EQ(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr)
        << "the player has no invasions left";
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(1);
    Me().SetAggressionCount(1);
    ItemInstance capacityItem;
    capacityItem.category = Def::ItemCategory::RuvoSnapshotCapacity;
    Me().UpdateItems({capacityItem});
    finger.Tap(token.GetNode());
    app.RunFor(1);
    SaveScreenshot("invasion-full");
    EXPECT_EQ(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr)
        << "there is no room for captives";
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    app.RunFor(1);
    EXPECT_NE(HUDController::Instance().findHUD<PVPTeamSelectHUD>(), nullptr);
}

TEST_F(Invasion, MapExtendsToBottomOfTallWindows) {
    StartGame(AddWeeksOfProgress);
    const host::Node& screen = Open<UIBaseView>("GameAggressionLayer").GetNode();
    Service<host::Screen>().Resize({1080, 2900});
    app.RunFor(3);
    const auto& map = *host::RectTransform::Of(screen.Find("ContentMap/Bg/MapTokenContainer"));
    EXPECT_NEAR(map.LocalToScreen(map.GetRect().min).y, 0, 1);
}

TEST_F(Invasion, CaptiveCutscenesPlayOneByOne) {
    StartGame();
    ShowMessage("common/warning", "The line is lost.");
    Def::PushPrisonCutScene(5, true);
    Def::PushPrisonCutScene(6, false);
    app.RunFor(3);
    EXPECT_FALSE(IsCutsceneOpen()) << "the message would cover the cutscene";
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    const auto getCaption = [] {
        return Service<host::Scenes>()
            .FindComponent<GamePrisonCarCutScene>()
            ->GetNode()
            .Find("Film/Whose")
            ->Get<UIText>()
            ->GetText();
    };
    RunUntil(IsCutsceneOpen);
    EXPECT_EQ(getCaption(), "Your " + Def::GetRuvoName(5) + "!\nWin it back in \"Duel\".");
    app.RunFor(1);
    // The end of another object's animation has no effect.
    Service<AnimateEventManager>().OnAnimate(host::CreateNode("Other"), "complete");
    EXPECT_TRUE(IsCutsceneOpen());
    app.RunFor(1.5);
    SaveScreenshot("prison");
    app.RunFor(3);
    EXPECT_FALSE(IsCutsceneOpen());
    RunUntil(IsCutsceneOpen);
    EXPECT_EQ(getCaption(), "Your rival's " + Def::GetRuvoName(6) + "!");
    app.RunFor(2.5);
    SaveScreenshot("prison-rivals");
    app.RunFor(4.5);
    EXPECT_FALSE(IsCutsceneOpen());
}

TEST_F(Invasion, MessagesAppearAfterCaptiveCutscene) {
    StartGame();
    ShowAllianceMessage(AlliancePopupText("alreadyDimiss"), Def::AllianceCommonHUD);
    Def::PushPrisonCutScene(5, true);
    app.RunFor(3);
    EXPECT_FALSE(IsCutsceneOpen()) << "the cutscene waits until the message is closed";
    finger.Tap("AllianceCommonHUD/Bg/Buttons/BtnConfirm");
    const auto isMessageVisible = [] {
        const host::Node* const message = Service<host::Scenes>().FindNodeByPath("TroviHUD");
        const Vector2 center = Service<host::Screen>().Size() / 2.0f;
        return Service<host::Canvases>().HitTest(center)->GetNode().IsInSubtreeOf(*message);
    };
    const auto confirmMessage = [&] {
        finger.TapImmediately(host::Finger::GetCenter("TroviHUD/Bg/Buttons/BtnConfirm"));
        Service<host::Input>().Type(host::Key::Enter);
        app.AdvanceFrame();
    };
    const auto showMessageAfter = [&](double delay) {
        SCOPED_TRACE(delay);
        RunUntil([] { return SceneManager::Instance().IsLoading(); });
        app.RunFor(delay);
        ShowMessage("common/warning", "The line is lost.");
        app.RunFor(1);
        EXPECT_TRUE(IsCutsceneOpen());
        EXPECT_FALSE(isMessageVisible());
        confirmMessage();
        RunUntil([] { return !IsCutsceneOpen(); });
        EXPECT_TRUE(isMessageVisible());
        confirmMessage();
        EXPECT_TRUE(ObjectExists("TroviHUD")) << "the player can't have read the message yet";
        app.RunFor(0.5);
        confirmMessage();
        EXPECT_FALSE(ObjectExists("TroviHUD"));
    };
    // First while the cutscene loads, then while it plays.
    showMessageAfter(0.5);
    Def::PushPrisonCutScene(5, true);
    showMessageAfter(2);
}

TEST_F(Invasion, CaptiveCutsceneWaitsForHomeScene) {
    StartGame();
    auto& scenes = SceneManager::Instance();
    Def::PushPrisonCutScene(5, true);
    Def::PushPrisonCutScene(6, false);
    RunUntil(IsCutsceneOpen);
    // Simulates a disconnect while the server is slow.
    scenes.replaceScene("Loading");
    app.RunFor(4);
    EXPECT_FALSE(IsCutsceneOpen() || scenes.IsLoading());
    scenes.replaceScene(Def::SceneHome);
    RunUntil(IsCutsceneOpen);
    EXPECT_EQ(scenes.getCurrentSceneName(), Def::SceneHome);
}

TEST_F(Invasion, CellsShowTeamAndCaptive) {
    RegisterWaitingComponents();
    StartGame(AddWeeksOfProgress);
    auto& holder = SceneManager::Instance().getScene()->GetUIHolder().GetNode();
    auto& captiveCell = *host::CreateFromTemplate("Prefab/Cell/GameJailGridViewCell", &holder)
                             .Get<GameJailGridViewCell>();
    captiveCell.rectTransform().SetSize({506, 506});
    captiveCell.rectTransform().SetAnchoredPosition({0, 500});
    auto& row = *host::CreateFromTemplate("Prefab/Cell/GameAggressionTeamGridViewItem", &holder)
                     .Get<GameAggressionTeamGridViewItem>();
    row.rectTransform().SetAnchoredPosition({0, -200});
    captiveCell.SetData(*Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(0)));
    row.SetTeam(*Me().Teams().GetTeam(0));
    app.RunFor(0.1);
    EXPECT_EQ(captiveCell.GetNode().Find("child")->transform.Scale(), Vector3(2));
    SaveScreenshot("invasion-cells");
    const host::Node& emptyTeamLabel = *row.GetNode().Find("Container/Text");
    EXPECT_FALSE(emptyTeamLabel.IsActive());
    row.SetTeam(Team(1));
    EXPECT_TRUE(emptyTeamLabel.IsActive());
}

}  // namespace
}  // namespace ruvo
