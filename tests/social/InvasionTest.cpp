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
using testing::UnorderedElementsAre;

/// A fixture with places on the map where rivals can appear. The first rival has the first group of
/// places, and so on.
struct InvasionPlaces : testing::Test {
    using Group = GameAggressionLayer::Locations;
    std::vector<std::string_view> Pick(const std::vector<Group>& groups, std::size_t rivalCount) {
        const std::map<const PvpMapLocData*, std::string_view> names = {
            {&harbour, "harbour"}, {&forest, "forest"}, {&lake, "lake"}, {nullptr, "none"}};
        std::vector<std::string_view> places;
        for (const auto* const place : GameAggressionLayer::PickLocations(groups, rivalCount))
            places.push_back(names.at(place));
        return places;
    }

    const host::Application app;
    const PvpMapLocData harbour, forest, lake;
};

TEST_F(InvasionPlaces, EachRivalGetsPlaceFromOwnGroup) {
    EXPECT_THAT(Pick({{&harbour}, {&forest}, {&lake}}, 3),
                ElementsAre("harbour", "forest", "lake"));
}

TEST_F(InvasionPlaces, RivalWithEmptyGroupGetsUnusedPlace) {
    const Group empty;
    EXPECT_THAT(Pick({{&harbour}, empty, {&lake}}, 2), ElementsAre("harbour", "lake"));
}

TEST_F(InvasionPlaces, UnusedPlaceIsGivenToOnlyOneRival) {
    const Group empty;
    EXPECT_THAT(Pick({{&harbour}, empty, empty, {&lake}}, 3),
                ElementsAre("harbour", "lake", "none"));
}

TEST_F(InvasionPlaces, RivalWithoutGroupGetsUnusedPlace) {
    EXPECT_THAT(Pick({{&forest, &lake}}, 2), UnorderedElementsAre("forest", "lake"));
}

/// A fixture with a map that players can drag. The padding prevents it from springing back.
struct InvasionMap : GameWithData {
    static constexpr float viewWidth = 700, mapWidth = 2000;

    void ScrollTo(const host::Node& object) {
        GameDragLayer& layer = *view.Get<GameDragLayer>();
        layer.ZoomToPoint(layer.FindCenteredPosition(*host::RectTransform::Of(&object),
                                                     *host::RectTransform::Of(&ground)));
        app.RunFor(1);
    }
    float GetMapX() const { return map.AnchoredPosition().x; }
    static Vector2 GetTopCenter(const host::Node& object) {
        const auto& rectTransform = *host::RectTransform::Of(&object);
        const Rect rect = rectTransform.GetRect();
        return rectTransform.LocalToScreen({rect.Center().x, rect.max.y});
    }

    host::Node& view = Load(R"({
        "size": [700, 400], "CanvasGroup": {}, "Image": {}, 
        "GameDragLayer": { "container": "Map", "padding": [0, 100] },
        "/Map": {
            "left": 0, "bottom": 0, "size": [2000, 400], "pivot": [0, 0],
            "/Ground": {
                "left": 0, "size": [1800, 400],
                "/Forest": { "size": [180, 200], "x": -300, "y": -70 },
                "/Lake": { "size": [100, 80], "x": 300, "y": -30 },
                "/UpperLeftCorner": { "size": [180, 200], "x": -810, "y": 100 },
                "/LowerRightCorner": { "size": [180, 200], "x": 810, "y": -100 }
            }
        }
    })");
    const host::RectTransform& map = *host::RectTransform::Of(view.Find("Map"));
    const host::Node& ground = *view.Find("Map/Ground");
};

TEST_F(InvasionMap, ScrollsObjectsToMiddleOfView) {
    const Vector2 middle = host::Finger::GetCenter(view);
    for (const char* const name : {"Forest", "Lake"}) {
        SCOPED_TRACE(name);
        ScrollTo(*ground.Find(name));
        host::ExpectNear(GetTopCenter(*ground.Find(name)), middle, 1);
    }
}

TEST_F(InvasionMap, StopsScrollingAtItsEdges) {
    ScrollTo(*ground.Find("LowerRightCorner"));
    host::ExpectNear(map.AnchoredPosition(), {viewWidth - mapWidth, 0});
    // The map can be moved down a little, even if it isn't higher than the view.
    constexpr float maxShiftDown = 40;
    ScrollTo(*ground.Find("UpperLeftCorner"));
    host::ExpectNear(map.AnchoredPosition(), {0, -maxShiftDown});
}

TEST_F(InvasionMap, IsCentredInWideWindows) {
    app.RunFor(1);
    EXPECT_NEAR(GetMapX(), 0, 1);
    host::RectTransform::Of(&view)->SetSize({mapWidth + 500, 400});
    app.RunFor(3);
    EXPECT_NEAR(GetMapX(), 500 / 2, 1);
}

TEST_F(InvasionMap, FollowsOnlyFirstFinger) {
    const Vector2 center = host::Finger::GetCenter(view);
    host::Finger firstFinger, secondFinger(2);
    firstFinger.Press(center);
    firstFinger.MoveBy({-100, 0});
    EXPECT_NEAR(GetMapX(), -100, 1);

    secondFinger.Press(center + Vector2(200, 0));
    secondFinger.MoveBy({50, 0});
    EXPECT_NEAR(GetMapX(), -100, 1);
    firstFinger.MoveBy({-10, 0});
    EXPECT_NEAR(GetMapX(), -110, 1);
}

/// A fixture in which Ada plays the game and Bea uses a separate client.
struct Invasion : GameWithServer {
    static int CountRivals() {
        return static_cast<int>(
            Service<host::Scenes>().FindComponents<GameAggressionRivalView>().size());
    }
    /// Returns the distance between the map and the bottom of the window.
    static float GetBottomOfMap() {
        const host::Node& map = *Service<host::Scenes>().FindNodeByPath(
            "UIHolder/GameAggressionLayer/ContentMap/Bg/MapTokenContainer");
        const auto& rectTransform = *host::RectTransform::Of(&map);
        return rectTransform.LocalToScreen(rectTransform.GetRect().min).y;
    }
    void OpenMap() { Open<UIBaseView>("GameAggressionLayer"); }
    /// Waits until a rival is on the map, and taps it. Ada then has to choose a team.
    void ChooseOnlyRival() {
        RunUntil([] { return CountRivals() == 1; });
        app.RunFor(1);
        finger.Tap(Service<host::Scenes>().FindComponent<GameAggressionRivalView>()->GetNode());
        app.RunFor(1);
    }
    void StartBattle() {
        app.RunFor(1);
        finger.Tap("PVPTeamSelectHUD/Bg/TeamSelect/btnFight");
    }
    /// Waits for a message, closes it, and returns its text.
    std::string ReadMessage(std::source_location location = std::source_location::current()) {
        const std::string text = "TroviHUD/Bg/ContentContainer/Container/Text";
        RunUntil([&] { return ObjectExists(text); }, location);
        const std::string message =
            Service<host::Scenes>().FindNodeByPath(text)->Get<UIText>()->GetText();
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        return message;
    }

    // Bea's steps

    /// Creates Bea's account, which has a shield that isn't active yet.
    void CreateBea() {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Create("bea", "Bea");
        AddWeeksOfProgress(account);
        FinishTutorials(account);
        account.AddItem(practice::MakeItem(shield, 1, account.Id()));
        accounts.Save(account);
        beaId = account.Id();
    }
    void ActivateBeasShield() {
        Peer bea(game.Port());
        bea.Request(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
        bea.Request(C2SUseItem::Build(shield));
    }

    static constexpr int32_t shield = 55;
    std::string beaId;
};

TEST_F(Invasion, NewlyShieldedBaseDisappearsFromMap) {
    CreateBea();
    StartGame(AddWeeksOfProgress);
    OpenMap();
    ChooseOnlyRival();
    // This happens while Ada chooses a team.
    ActivateBeasShield();
    StartBattle();
    EXPECT_EQ(ReadMessage(), "This base has a shield now.");
    EXPECT_FALSE(ObjectExists("PVPTeamSelectHUD"));
    RunUntil([] { return CountRivals() == 0; });
}

TEST_F(Invasion, MapExtendsToBottomOfTallWindows) {
    StartGame(AddWeeksOfProgress);
    OpenMap();
    Service<host::Screen>().Resize({1080, 2900});
    app.RunFor(3);
    EXPECT_NEAR(GetBottomOfMap(), 0, 1);
}

/// A fixture in which Kim holds one of Ada's creatures captive, and Ada sees it in the list of
/// duels.
struct CaptiveInDuelList : Invasion {
    CaptiveInDuelList() {
        const std::string captorId = CreateCaptor();
        StartGame([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            constexpr int64_t hour = 3600;
            MPRuvoStruct& captive = *account.profile.ruvos->back();
            captive.lastStatus = RuvoStatus::kKidnapped;
            captiveId = *captive.uid;
            account.captives[captiveId] = {captorId, practice::Now() + hour};
        });
        Open<UIBaseView>("GameInvitationLayer");
        RunUntil([] { return FindCaptive(); });
        app.RunFor(0.5);
    }
    std::string CreateCaptor() const {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& captor = accounts.Create("", "Kim");
        accounts.Save(captor);
        return captor.Id();
    }
    /// Returns the captive's row in the list, or null if there is none.
    static const host::Node* FindCaptive() {
        const host::Node& page =
            *Service<host::Scenes>().FindNodeByPath("UIHolder/GameInvitationLayer");
        for (const auto* const row : page.GetAllInChildren<PVPBattlePairGridViewItem>())
            if (row->GetNode().Find("JailGroup")->IsActiveInHierarchy()) return &row->GetNode();
        return nullptr;
    }
    /// Lets Bea, a new player, win the battle for the captive.
    void LetNewcomerFreeCaptive() {
        constexpr int32_t firstTeam = 0, remainingHp = 1;
        Peer bea(game.Port());
        bea.Request(C2SCreateAccount::Build("bea", "Bea", 1, Def::PlatformType::Android, ""));
        bea.Request(C2SEnterResqueRequest::Build(captiveId, firstTeam));
        bea.Request(C2SFinishResqueRequest::Build(NetFinishStatus::Win, {remainingHp}));
    }

    std::string captiveId;
};

TEST_F(CaptiveInDuelList, DisappearsWhenSomebodyElseFreesIt) {
    finger.Tap(*FindCaptive()->Find("btn"));
    // This happens while Ada chooses a team.
    LetNewcomerFreeCaptive();
    RunUntil([] { return !FindCaptive(); });

    StartBattle();
    EXPECT_EQ(ReadMessage(), "This Ruvo is already free.");
    EXPECT_FALSE(ObjectExists("PVPTeamSelectHUD"));
}

TEST_F(CaptiveInDuelList, ComesHomeImmediatelyForGems) {
    const int32_t initialGems = Me().Gems();
    finger.Tap(*FindCaptive()->Find("JailGroup/IconLocator"));
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    RunUntil([] { return !FindCaptive(); });
    EXPECT_LT(Me().Gems(), initialGems);
    EXPECT_EQ(Me().Ruvos().getRuvo(captiveId)->Status(), RuvoStatus::kLocateUnknown);
}

/// A fixture with the map and a single rival, without a server. Requests are only recorded.
struct InvasionRival : GameWithData {
    InvasionRival() {
        SignIn();
        Team team(0);
        team.UpdateMember({"r1", "r2", "r3"});
        Me().Teams().SetTeam({team});
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        Service<ServerLink>().showLoadingIndicator = [] {};
        host::CreateFromTemplate<GameAggressionLayer>("UILayer/GameAggressionLayer", &canvas)
            .Show();
        ReceiveRivals({MakeRival("<b>Hana")});
    }
    static AggressiveData MakeRival(const std::string& name) {
        AggressiveData rival;
        rival.uuid = rival.alias = name;
        rival.petid = 4;
        rival.teamscore = 900;
        return rival;
    }
    void ReceiveRivals(const std::vector<AggressiveData>& rivals) {
        NotificationHelper::Instance().notice(NotificationDef::kEventReceivedLobbyAggressionData,
                                              rivals);
        // The map scrolls to the first rival.
        app.RunFor(1.5);
    }
    void TapRival() {
        finger.Tap(Service<host::Scenes>().FindComponent<GameAggressionRivalView>()->GetNode());
        app.RunFor(1);
    }
    static PVPTeamSelectHUD* GetTeamPopup() {
        return HUDController::Instance().findHUD<PVPTeamSelectHUD>();
    }

    host::Finger finger;
    std::vector<std::string> sentRequests;
};

TEST_F(InvasionRival, SearchIsFreeWhenMapOpens) {
    EXPECT_THAT(sentRequests, ElementsAre(testing::HasSubstr(R"("isRefresh":false)")));
}

TEST_F(InvasionRival, IsReplacedByNextRivals) {
    ReceiveRivals({MakeRival("Ann"), MakeRival("Ben"), MakeRival("さくら")});
    EXPECT_EQ(Service<host::Scenes>().FindComponents<GameAggressionRivalView>().size(), 3u);
}

TEST_F(InvasionRival, TapShowsPowerOfRivalsTeam) {
    TapRival();
    ASSERT_NE(GetTeamPopup(), nullptr);
    const auto& rival = *GetTeamPopup()->GetNode().GetInChildren<PVPBattlePairGridViewItem>();
    EXPECT_EQ(rival.GetNode().Find("Power")->Get<UIText>()->GetText(), "Team power: 900");
}

TEST_F(InvasionRival, CannotBeSelectedWithoutInvasionsLeft) {
    Me().SetAggressionCount(0);
    TapRival();
    EXPECT_EQ(GetTeamPopup(), nullptr);
    finger.Tap("TroviHUD/Bg/Buttons/BtnNo");
    app.RunFor(1);

    Me().SetAggressionCount(1);
    TapRival();
    EXPECT_NE(GetTeamPopup(), nullptr);
}

TEST_F(InvasionRival, MustBeConfirmedIfCampIsFull) {
    Me().UpdateItems({{.category = Def::ItemCategory::RuvoSnapshotCapacity, .quantity = 0}});
    TapRival();
    EXPECT_EQ(GetTeamPopup(), nullptr);
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    EXPECT_NE(GetTeamPopup(), nullptr);
}

/// A fixture for the cutscene in which a captive is taken to prison.
struct CaptiveCutscene : GameWithServer {
    static constexpr int32_t ownSpecies = 5, rivalsSpecies = 6;

    CaptiveCutscene() { StartGameWithoutTown(); }
    static void ShowOwnCaptive() {
        constexpr bool isOwn = true;
        Def::PushPrisonCutScene(ownSpecies, isOwn);
    }
    static void ShowRivalsCaptive() {
        constexpr bool isOwn = false;
        Def::PushPrisonCutScene(rivalsSpecies, isOwn);
    }
    static void ShowWarning() { ShowMessage("common/warning", "The line is lost."); }
    static bool IsOpen() { return Service<host::Scenes>().Find("GamePrisonCarCutScene"); }
    void AwaitEnd(std::source_location location = std::source_location::current()) {
        RunUntil([] { return !IsOpen(); }, location);
    }
    static std::string GetCaption() {
        return Service<host::Scenes>()
            .FindComponent<GamePrisonCarCutScene>()
            ->GetNode()
            .Find("Film/Whose")
            ->Get<UIText>()
            ->GetText();
    }
    static bool IsWarningInFront() {
        const host::Node* const warning = Service<host::Scenes>().FindNodeByPath("TroviHUD");
        const Vector2 center = Service<host::Screen>().Size() / 2.0f;
        return Service<host::Canvases>().HitTest(center)->GetNode().IsInSubtreeOf(*warning);
    }
    void EnterScene(std::string_view name) {
        auto& scenes = SceneManager::Instance();
        scenes.replaceScene(name);
        RunUntil([&] { return scenes.getScene()->GetNode().Name() == name; });
    }
    /// Taps the warning's button and presses Enter, even if the game ignores both.
    void TryToCloseWarning() {
        finger.TapImmediately(host::Finger::GetCenter("TroviHUD/Bg/Buttons/BtnConfirm"));
        Service<host::Input>().Type(host::Key::Enter);
        app.AdvanceFrame();
    }
};

TEST_F(CaptiveCutscene, PlaysForEachCaptiveInTurn) {
    ShowOwnCaptive();
    ShowRivalsCaptive();
    RunUntil(IsOpen);
    EXPECT_EQ(GetCaption(), "Your " + Def::GetRuvoName(ownSpecies) + "!\nWin it back in \"Duel\".");
    AwaitEnd();
    RunUntil(IsOpen);
    EXPECT_EQ(GetCaption(), "You caught " + Def::GetRuvoName(rivalsSpecies) + "!");
    AwaitEnd();
}

TEST_F(CaptiveCutscene, IgnoresEndOfOtherAnimations) {
    ShowOwnCaptive();
    RunUntil(IsOpen);
    app.RunFor(1);
    Service<AnimateEventManager>().OnAnimate(host::CreateNode("Other"), "complete");
    app.AdvanceFrame();
    EXPECT_TRUE(IsOpen());
}

TEST_F(CaptiveCutscene, WaitsUntilAllMessagesAreClosed) {
    ShowAllianceMessage(AlliancePopupText("alreadyDimiss"), Def::AllianceCommonHUD);
    ShowWarning();
    ShowOwnCaptive();
    app.RunFor(3);
    EXPECT_FALSE(IsOpen());
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(3);
    EXPECT_FALSE(IsOpen());
    finger.Tap("AllianceCommonHUD/Bg/Buttons/BtnConfirm");
    RunUntil(IsOpen);
}

TEST_F(CaptiveCutscene, HidesMessagesUntilItEnds) {
    ShowOwnCaptive();
    RunUntil(IsOpen);
    ShowWarning();
    app.RunFor(1);
    EXPECT_FALSE(IsWarningInFront());
    TryToCloseWarning();
    AwaitEnd();
    EXPECT_TRUE(IsWarningInFront());
}

TEST_F(CaptiveCutscene, HidesMessagesThatAppearWhileItLoads) {
    ShowOwnCaptive();
    RunUntil([] { return SceneManager::Instance().IsLoading(); });
    ShowWarning();
    ASSERT_FALSE(IsOpen());
    RunUntil(IsOpen);
    app.RunFor(1);
    EXPECT_FALSE(IsWarningInFront());
    AwaitEnd();
    EXPECT_TRUE(IsWarningInFront());
}

TEST_F(CaptiveCutscene, MessageBehindItCannotBeClosedBeforePlayerHasReadIt) {
    ShowOwnCaptive();
    RunUntil(IsOpen);
    ShowWarning();
    AwaitEnd();
    TryToCloseWarning();
    EXPECT_TRUE(ObjectExists("TroviHUD"));
    app.RunFor(0.5);
    TryToCloseWarning();
    EXPECT_FALSE(ObjectExists("TroviHUD"));
}

TEST_F(CaptiveCutscene, ClosesWhenSceneChanges) {
    ShowOwnCaptive();
    RunUntil(IsOpen);
    EnterScene("Loading");
    EXPECT_FALSE(IsOpen());
}

TEST_F(CaptiveCutscene, WaitsForHomeScene) {
    // After a disconnect, this scene stays open until the server responds.
    EnterScene("Loading");
    ShowOwnCaptive();
    app.RunFor(4);
    EXPECT_FALSE(IsOpen());
    EnterScene(Def::SceneHome);
    RunUntil(IsOpen);
}

/// A fixture for list items that no screen uses yet.
struct InvasionCells : GameWithData {
    InvasionCells() {
        RegisterWaitingComponents();
        SignIn();
    }
};

TEST_F(InvasionCells, CaptiveScalesWithItsCell) {
    auto& cell =
        host::CreateFromTemplate<GameJailGridViewCell>("Prefab/Cell/GameJailGridViewCell", &canvas);
    constexpr float defaultWidth = 253;
    cell.rectTransform().SetSize(Vector2(2 * defaultWidth));
    cell.SetData(*CreateRuvo("captive", 1));
    app.RunFor(0.1);
    host::ExpectNear(cell.GetNode().Find("child")->transform.Scale(), Vector3(2));
}

TEST_F(InvasionCells, OnlyEmptyTeamHasLabel) {
    auto& cell = host::CreateFromTemplate<GameAggressionTeamGridViewItem>(
        "Prefab/Cell/GameAggressionTeamGridViewItem", &canvas);
    const host::Node& emptyTeamLabel = *cell.GetNode().Find("Container/Text");
    Team team(0);
    cell.SetTeam(team);
    EXPECT_TRUE(emptyTeamLabel.IsActive());
    team.UpdateMember({"r1"});
    cell.SetTeam(team);
    EXPECT_FALSE(emptyTeamLabel.IsActive());
}

}  // namespace
}  // namespace ruvo
