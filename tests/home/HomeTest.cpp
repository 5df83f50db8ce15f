#include <gmock/gmock.h>
#include <malloc.h>
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

#include <cmath>
#include <glm/geometric.hpp>

#include "battle/rules/flow/MainGameMgr.h"
#include "connection/NetworkHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/ServerTime.h"
#include "dungeons/model/DailyRewardManager.h"
#include "dungeons/model/QuestManager.h"
#include "economy/model/UnfinishedEgg.h"
#include "home/GameHomeScene.h"
#include "home/ResumeBattle.h"
#include "home/news/NewsManager.h"
#include "home/town/MenuScene3D.h"
#include "home/town/NavCharacterManager.h"
#include "host/device/Files.h"
#include "host/device/Links.h"
#include "host/objects/ComponentRegistry.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/GameObjects.h"
#include "social/model/MailsManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

std::size_t UsedMemory() {
#if __has_feature(address_sanitizer)
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

struct Home : GameWithServer {
    void SetUp() override { StartGame(AddWeeksOfProgress); }

    static GameHomeScene& GetScene() {
        return dynamic_cast<GameHomeScene&>(*SceneManager::Instance().getScene());
    }
    static HUD* GetPopup() { return Service<host::Scenes>().FindComponent<HUD>(); }
    /// Returns the name of the open popup, or "none".
    static std::string GetPopupName() {
        const HUD* const popup = GetPopup();
        return popup ? popup->GetNode().Name() : "none";
    }
    void OpenMainMenu() {
        finger.Tap(homePath + "BtnSetting");
        app.RunFor(2);
        EXPECT_EQ(Current(), "GameMainMenu");
    }
    /// Returns the paths of all visible buttons within the object at the path.
    static std::vector<std::string> FindVisibleButtons(std::string_view parent) {
        std::vector<std::string> paths;
        for (const UIButton* const button :
             Service<host::Scenes>().FindNodeByPath(parent)->GetAllInChildren<UIButton>()) {
            const host::Node* node = &button->GetNode();
            if (!node->IsActiveInHierarchy()) continue;
            std::string path = node->Name();
            while ((node = node->Parent())) path = node->Name() + "/" + path;
            paths.push_back(path);
        }
        return paths;
    }
    /// Taps a button that opens a screen or a popup, and goes back.
    void ExpectOpensAndCloses(const std::string& button) {
        SCOPED_TRACE(button);
        finger.Tap(button);
        app.RunFor(openingSeconds);
        EXPECT_TRUE(GetPopup() || Current() != "HomeDefaultLayer")
            << "a screen or a popup should open";
        // The town is only drawn while it is visible, since drawing it can take up the whole CPU.
        EXPECT_EQ(IsTownDrawn(), Current() == "HomeDefaultLayer");
        ReturnHome();
        EXPECT_TRUE(IsTownDrawn());
    }
    /// Closes all popups and goes back to the home screen.
    void ReturnHome() {
        for (int i = 0; i < 9 && (GetPopup() || Current() != "HomeDefaultLayer"); ++i) {
            if (HUD* const popup = GetPopup()) {
                popup->Dismiss();
            } else {
                EXPECT_TRUE(GetScene().OnBackPressed());
            }
            app.RunFor(1.5);
        }
        EXPECT_EQ(Current(), "HomeDefaultLayer");
        EXPECT_FALSE(GetPopup());
    }
    void TapPopupButton(const std::string& button) { finger.Tap("TroviHUD/Bg/Buttons/" + button); }
    void DoubleClickInMenu(const std::string& button) {
        finger.DoubleTap(*Service<host::Scenes>().FindNodeByPath(menuPath + button), 0.25);
        app.RunFor(openingSeconds);
    }
    /// Resumes a battle that this team started before the game was interrupted.
    void ResumeBattleOf(int32_t team) {
        constexpr int32_t firstLevel = 101;
        Me().SetResumeDungeonID(firstLevel);
        Me().SetResumeDungeonTeam(team);
        ShowResumeBattleConfirmation(GetScene(), [] {});
        app.RunFor(0.5);
        TapPopupButton("BtnYes");
        RunUntil(
            [] { return MainGameMgr::TryGetInstance() && MainGameMgr::Instance().IsRunning(); });
    }
    void VisitBuildingAt(Vector2 position) {
        finger.Tap(position);
        app.RunFor(openingSeconds);
        ReturnHome();
        app.RunFor(cameraSeconds);
    }
    Vector2 GetCameraPosition() const {
        const Vector3 position =
            MenuScene3D::Instance().CameraController().GetNode().transform.WorldPosition();
        return {position.x, position.z};
    }
    static Vector2 GetScreenPosition(const SceneHitObject& building) {
        const auto& camera = MenuScene3D::Instance().Raycaster().GetCamera();
        return Vector2(camera.WorldToScreen(building.AimPoint()));
    }
    static bool IsTownDrawn() {
        return MenuScene3D::Instance().Raycaster().GetCamera().IsRunning();
    }
    /// Switches from the town to an empty scene.
    void LeaveHome() {
        struct Elsewhere final : WufScene {};
        Service<host::ComponentRegistry>().Register<Elsewhere>();
        Write("Scenes/Elsewhere.json", R"({"Elsewhere": {}})");
        SwitchScene("Elsewhere");
    }
    void SwitchScene(std::string_view scene) {
        SceneManager::Instance().replaceScene(scene);
        RunUntil([] { return !SceneManager::Instance().IsLoading(); });
    }
    static SceneHitObject& FindBuilding(std::string_view name) {
        for (SceneHitObject* const building : MenuScene3D::Instance().HitObject()) {
            if (building->GetNode().Name() == name) return *building;
        }
        throw std::runtime_error("No such building");
    }
    void SkipToHalfAnHourAfterMidnight() {
        constexpr int64_t day = ServerTime::secondsPerDay, halfAnHour = 1800;
        SkipSeconds(static_cast<double>(day - practice::Now() % day + halfAnHour));
    }
    /// Simulates the arrival of the mail with the daily reward.
    static void ReceiveDailyReward(int32_t day) {
        auto mail = std::make_shared<Mail>();
        mail->title = MailsManager::MailDailyRewardTitle;
        mail->parameters = {std::to_string(day)};
        Service<DailyRewardManager>().CheckDailyBonus({mail});
    }
    /// Changes the player's account on the server. The game notices this at the next login.
    void ChangeServerAccount(const std::function<void(practice::Account&)>& change) {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Change(Me().UniqueIdentitifer());
        change(account);
        accounts.Save(account);
    }

    /// Enough for the camera to reach a building, and for its screen to open.
    static constexpr double openingSeconds = 4;
    /// Enough for the camera to come to rest.
    static constexpr double cameraSeconds = 3;
    const std::string homePath = "UIHolder/HomeDefaultLayer/";
};

TEST_F(Home, EveryButtonOpensScreenOrPopup) {
    std::vector<std::string> buttons = FindVisibleButtons("UIHolder/HomeDefaultLayer");
    // The chat is neither a screen nor a popup.
    std::erase(buttons, homePath + "BtnChating");
    EXPECT_THAT(buttons, testing::SizeIs(testing::Ge(9)));
    for (const std::string& button : buttons) ExpectOpensAndCloses(button);
}

TEST_F(Home, EveryMenuButtonOpensScreen) {
    ExpectOpensAndCloses(menuPath + "Buttons/BtnGuild");
    for (const auto& [group, button] : GetMenuButtons()) {
        finger.Tap(menuPath + "Buttons/" + group);
        app.RunFor(0.3);
        ExpectOpensAndCloses(menuPath + "SubBtnPanel/Locator/Buttons/" + button);
    }
}

TEST_F(Home, BackButtonClosesChat) {
    const std::string chat = "Home/TopUIHolder/ChatingCanvas";
    finger.Tap(homePath + "BtnChating");
    app.RunFor(1);
    EXPECT_TRUE(ObjectExists(chat));

    EXPECT_TRUE(GetScene().OnBackPressed());
    app.RunFor(1);
    EXPECT_FALSE(ObjectExists(chat));
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, DoubleClickDoesNotReachBuildingBehindButton) {
    DoubleClickInMenu("Buttons/BtnBreeding");
    DoubleClickInMenu("SubBtnPanel/Locator/Buttons/BtnHomeCouple");
    EXPECT_EQ(Current(), "GameCoupleLayer");
}

/// A fixture that opens the main menu, including the tools for developers.
struct MainMenuAtHome : Home {
    void SetUp() override {
        Home::SetUp();
        MainApplication::Instance().EnableDebugMode = true;
        Service<host::Links>().SetUrlOpener([this](const std::string& url) { openedUrl = url; });
        OpenMainMenu();
    }
    bool HasOpenedSomething() const {
        return GetPopup() || Current() != "GameMainMenu" || !openedUrl.empty();
    }
    void ReturnToMainMenu() {
        openedUrl.clear();
        ReturnHome();
        OpenMainMenu();
    }

    const std::string mainMenuTiles = "UIHolder/GameMainMenu/ScrollView/Container";
    std::string openedUrl;
};

TEST_F(MainMenuAtHome, EveryButtonOpensScreenPopupOrWebsite) {
    std::vector<std::string> buttons = FindVisibleButtons(mainMenuTiles);
    EXPECT_THAT(buttons, testing::SizeIs(testing::Ge(10)));
    // These two buttons leave the home scene.
    std::erase(buttons, mainMenuTiles + "/BtnBackToTitle");
    std::erase(buttons, mainMenuTiles + "/BtnFilm");

    for (const std::string& button : buttons) {
        SCOPED_TRACE(button);
        finger.Tap(button);
        app.RunFor(2);
        EXPECT_TRUE(HasOpenedSomething());
        ReturnToMainMenu();
    }
}

TEST_F(MainMenuAtHome, BackToTitleClosesConnection) {
    finger.Tap(mainMenuTiles + "/BtnBackToTitle");
    RunUntil([] { return !NetworkHelper::Instance().isConnected(); });
    EXPECT_TRUE(NetworkHelper::Instance().WasDisconnectedByPlayer());
}

TEST_F(Home, TappedBuildingOpensAfterCameraHasMoved) {
    const Vector2 overview = GetCameraPosition();
    finger.Tap(GetScreenPosition(FindBuilding("castle")));
    app.RunFor(0.2);
    EXPECT_GT(glm::distance(GetCameraPosition(), overview), 0.1f);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
    app.RunFor(openingSeconds);
    EXPECT_EQ(Current(), "GameInventoryLayer");
}

TEST_F(Home, CameraReturnsAfterVisitAndCanBeDragged) {
    const Vector2 overview = GetCameraPosition();
    const Vector2 castle = GetScreenPosition(FindBuilding("castle"));
    VisitBuildingAt(castle);
    EXPECT_LT(glm::distance(GetCameraPosition(), overview), 0.1f);

    finger.Press(castle);
    finger.MoveBy({-300, 0}, 0.5);
    finger.Release();
    app.RunFor(cameraSeconds);
    EXPECT_GT(GetCameraPosition().x, overview.x + 1);
}

TEST_F(Home, MouseWheelMovesCameraSideways) {
    const float overview = GetCameraPosition().x;
    Service<host::Input>().Move(GetScreenPosition(FindBuilding("castle")));
    Service<host::Input>().Scroll({0, 3});
    app.RunFor(cameraSeconds);
    EXPECT_LT(GetCameraPosition().x, overview - 1);
}

TEST_F(Home, DragFromButtonDoesNotOpenBuilding) {
    finger.Press(menuPath + "Buttons/BtnGuild");
    finger.MoveTo(GetScreenPosition(FindBuilding("castle")), 0.01);
    finger.Release();
    app.RunFor(openingSeconds);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

/// Drags for one second on a device with the given frame rate.
void DragForOneSecond(Vector2 from, Vector2 to, int framesPerSecond) {
    auto& app = host::Application::Current();
    auto& input = Service<host::Input>();
    input.Press(from);
    for (int i = 0; i <= framesPerSecond; ++i) {
        const float progress = static_cast<float>(i) / static_cast<float>(framesPerSecond);
        input.Move(from + (to - from) * progress);
        app.AdvanceFrame(1.0 / framesPerSecond);
    }
    input.Release(to);
}

TEST_F(Home, DragDistanceIsIndependentOfFrameRate) {
    const float overview = GetCameraPosition().x;
    const Vector2 start = GetScreenPosition(FindBuilding("castle")), end = start - Vector2(100, 0);
    DragForOneSecond(start, end, 30);
    app.RunFor(cameraSeconds);
    EXPECT_GT(GetCameraPosition().x, overview + 0.5f);

    DragForOneSecond(end, start, 240);
    app.RunFor(cameraSeconds);
    EXPECT_NEAR(GetCameraPosition().x, overview, 0.05f);
}

/// Moves and lifts a finger within a single long frame.
void SwipeWithinOneFrame(Vector2 from, Vector2 to) {
    constexpr double frameTime = 0.07;
    auto& app = host::Application::Current();
    auto& input = Service<host::Input>();
    input.Press(from);
    app.AdvanceFrame(frameTime);
    input.Move(to);
    input.Release(to);
    app.AdvanceFrame(frameTime);
}

TEST_F(Home, QuickSwipeMovesCameraAtLowFrameRate) {
    const float overview = GetCameraPosition().x;
    const Vector2 castle = GetScreenPosition(FindBuilding("castle"));
    SwipeWithinOneFrame(castle, castle - Vector2(80, 0));
    app.RunFor(openingSeconds);
    EXPECT_EQ(Current(), "HomeDefaultLayer") << "a drag isn't a tap on a building";
    EXPECT_GT(GetCameraPosition().x, overview + 0.3f);
}

std::vector<std::string> GetFighterIds() {
    std::vector<std::string> ids;
    for (const ZeqCharacter* const fighter :
         MainGameMgr::Instance().GetBattle().GetTeam(Def::TeamSide::Player).GetBothCharacters()) {
        ids.push_back(fighter->UID());
    }
    return ids;
}

TEST_F(Home, ResumedBattleUsesItsOwnTeam) {
    constexpr int32_t battleTeam = 2, otherTeam = 0;
    const auto members = Me().Teams().GetTeam(battleTeam)->GetMembers();
    ASSERT_NE(members, Me().Teams().GetTeam(otherTeam)->GetMembers());
    Me().Teams().SetLastSelectedTeam(otherTeam);
    ResumeBattleOf(battleTeam);
    EXPECT_THAT(GetFighterIds(), testing::ElementsAreArray(members));
}

TEST_F(Home, DailyRewardAppearsBeforeNews) {
    Open<UIBaseView>(Def::DungeonSelectLayer);
    ReceiveDailyReward(1);
    NewsManager::Instance().IsShowDidToday = false;
    finger.Tap("UIHolder/DungeonSelectLayer/BtnHome");
    app.RunFor(2);
    ASSERT_EQ(GetPopupName(), "DailyLoginBonus");

    finger.Tap("DailyLoginBonus/Bg/BtnCloseHUD");
    app.RunFor(1);
    EXPECT_EQ(GetPopupName(), "GameNewsHUD");
}

TEST_F(Home, OnlyFirstLoginOfDayShowsReward) {
    // The player received the last reward yesterday.
    ChangeServerAccount([](practice::Account& account) { --account.lastRewardDay; });
    game.RestartServerAndLogIn();
    RunUntil([] { return GetPopupName() == "DailyLoginBonus"; });

    game.RestartServerAndLogIn();
    app.RunFor(2);
    EXPECT_NE(GetPopupName(), "DailyLoginBonus");
}

TEST_F(Home, NewDayBringsRewardInvasionsAndMissionsWithoutLogin) {
    constexpr int32_t noInvasions = 0;
    Me().SetAggressionCount(noInvasions);
    SkipSeconds(ServerTime::secondsPerDay);
    RunUntil([] { return GetPopupName() == "DailyLoginBonus"; });
    EXPECT_GT(Me().AggressionCount(), noInvasions);
    EXPECT_FALSE(Me().Quests().getDailyQuests().empty());
    for (const auto& quest : Me().Quests().getDailyQuests()) EXPECT_FALSE(quest->isExpire());
}

TEST_F(Home, PlayerWhoWasElsewhereAtMidnightGetsNewInvasions) {
    constexpr int32_t noInvasions = 0;
    Me().SetAggressionCount(noInvasions);
    LeaveHome();
    SkipToHalfAnHourAfterMidnight();
    SwitchScene("Home");
    RunUntil([] { return Me().AggressionCount() > noInvasions; });
}

struct CapturedCreature : Home {
    void LetOtherPlayerCapture(const std::string& creature, int64_t seconds) {
        const std::string captor =
            practice::Accounts(folder / "accounts").Create("another device", "Bob").Id();
        ChangeServerAccount([&](practice::Account& account) {
            account.FindRuvo(creature)->lastStatus = RuvoStatus::kKidnapped;
            account.captives[creature] = {captor, practice::Now() + seconds};
        });
    }
    void LogInAndReceiveReleaseTime() {
        bool hasReceivedReleaseTime = false;
        const auto subscription = NotificationHelper::Instance().On(
            NotificationDef::kEventSearchResqueResponse, [&] { hasReceivedReleaseTime = true; });
        game.RestartServerAndLogIn();
        RunUntil([&] { return hasReceivedReleaseTime; });
    }
    static RuvoStatus GetStatus(const std::string& creature) {
        return Me().Ruvos().getRuvo(creature)->Status();
    }

    static constexpr RuvoStatus captured = RuvoStatus::kKidnapped,
                                atHome = RuvoStatus::kLocateUnknown;
};

TEST_F(CapturedCreature, ReturnsWhenCaptivityExpires) {
    constexpr int64_t hour = 3600;
    const std::string creature = Me().Ruvos().GetAllRuvo().front()->UID();
    LetOtherPlayerCapture(creature, hour);
    LogInAndReceiveReleaseTime();
    EXPECT_EQ(GetStatus(creature), captured);

    SkipSeconds(hour);
    RunUntil([&] { return GetStatus(creature) == atHome; });
}

/// A fixture in which the last scheduled event has just ended. New ones are only downloaded on the
/// title screen.
struct EndOfLastEvent : Home {
    void SetUp() override {
        const auto tables = host::ReadFile("assets/bundles/staticdata/data.json~");
        Service<StaticDataContainer>().Replace(
            ParseJson(practice::AddEventSchedule(tables.value(), practice::Now()), "tables"));
        StartGame();
        constexpr double day = ServerTime::secondsPerDay, eventDuration = 7 * day;
        SkipSeconds(CountEventChapters() * eventDuration + day);
    }
    void ReturnToTitleScreen() {
        RunUntil([] { return GetPopupName() == "TroviHUD"; });
        // Receives the new day's reward, so that it doesn't appear after the next login.
        app.RunFor(2);
        TapPopupButton("BtnConfirm");
        RunUntil([] { return !NetworkHelper::Instance().isConnected(); });
        // The title screen signs the player out.
        Service<ProfileManager>().clear();
    }
};

TEST_F(EndOfLastEvent, LeadsToTitleScreen) {
    ReturnToTitleScreen();
    EXPECT_TRUE(NetworkHelper::Instance().WasDisconnectedByPlayer());
}

TEST_F(EndOfLastEvent, IsNotReportedAgainAfterLogin) {
    ReturnToTitleScreen();
    game.RestartServerAndLogIn();
    app.RunFor(2);
    EXPECT_EQ(GetPopupName(), "none");
}

struct PopupsAtHome : Home {
    /// Leaves the town and returns, while an unfinished egg, a reward and news are waiting.
    void LeaveAndReturn() {
        UnfinishedEgg egg;
        egg.uid = Me().Ruvos().GetAllRuvo().front()->UID();
        Me().SetLastCoupleRecord(egg);
        ReceiveDailyReward(1);
        NewsManager::Instance().IsShowDidToday = false;
        LeaveHome();
        SwitchScene("Home");
        app.RunFor(1);
    }
    /// Closes the popups, which open one by one. Returns their names, or the titles of questions.
    std::vector<std::string> CloseAll() {
        constexpr std::size_t maxCount = 9;
        std::vector<std::string> names;
        while (GetPopup() && names.size() < maxCount) {
            EXPECT_EQ(Service<host::Scenes>().FindComponents<HUD>().size(), 1u);
            const bool isQuestion = GetPopupName() == "TroviHUD";
            names.push_back(isQuestion
                                ? GetPopup()->GetNode().Find("Bg/Title")->Get<UIText>()->GetText()
                                : GetPopupName());
            GetPopup()->Dismiss();
            app.RunFor(2);
        }
        return names;
    }
};

TEST_F(PopupsAtHome, UnfinishedEggComesFirst) {
    LeaveAndReturn();
    EXPECT_THAT(CloseAll(), testing::ElementsAre(LanguageMgr::getText("popup/reroll/resume/title"),
                                                 "DailyLoginBonus", "GameNewsHUD"));
}

TEST_F(PopupsAtHome, InterruptedBattleReplacesUnfinishedEgg) {
    constexpr int32_t firstLevel = 101;
    Me().SetResumeDungeonID(firstLevel);
    LeaveAndReturn();
    EXPECT_THAT(CloseAll(),
                testing::ElementsAre(LanguageMgr::getText("common/dungeon/resume/title"),
                                     "DailyLoginBonus", "GameNewsHUD"));
}

/// A fixture that observes the creatures in the town.
struct WanderingCreatures : Home {
    static constexpr std::size_t creatureCount = 6;

    void SetUp() override {
        Home::SetUp();
        ground = Service<host::Scenes>().FindComponent<WalkableGround>();
        // Hides the user interface to save time.
        GetScene().GetUIHolder().GetNode().SetActive(false);
        Service<host::Scenes>().FindNodeByPath("Home/TopUIHolder")->SetActive(false);
        ASSERT_EQ(NavCharacterManager::Instance().Agents().size(), creatureCount);
    }
    void TearDown() override {
        EXPECT_EQ(framesOffGround, 0) << "creatures should only walk on the ground";
    }
    void RunSeconds(int seconds) {
        constexpr int framesPerSecond = 10;
        for (int frame = 0; frame < seconds * framesPerSecond; ++frame) {
            app.AdvanceFrame(1.0 / framesPerSecond);
            for (std::size_t i = 0; i < creatureCount; ++i) Observe(i);
        }
    }
    /// Sends all creatures to the same place twice a minute.
    void GatherForMinutes(int minutes) {
        for (int i = 0; i < 2 * minutes; ++i) {
            NavCharacterManager::Instance().WanderTo({-2, 0, 1}, 10);
            RunSeconds(30);
        }
    }
    /// Returns the distance that each creature walks within this time.
    std::array<float, creatureCount> MeasureWalks(int minutes) {
        walkedDistances = {};
        RunSeconds(60 * minutes);
        return walkedDistances;
    }
    void Observe(std::size_t index) {
        const auto& creatures = NavCharacterManager::Instance().Agents();
        const NavAgent& agent = *creatures[index].agent;
        const Vector3 position = agent.GetNode().transform.WorldPosition();
        if (!ground->FindClosestPoint(position, 0.001f)) ++framesOffGround;
        walkedDistances[index] +=
            glm::distance(position, std::exchange(positions[index], position));
        for (std::size_t other = 0; other < index; ++other) {
            const float minDistance = agent.radius + creatures[other].agent->radius;
            smallestGap =
                std::min(smallestGap, glm::distance(position, positions[other]) - minDistance);
        }
    }

    const WalkableGround* ground = nullptr;
    std::array<Vector3, creatureCount> positions{};
    std::array<float, creatureCount> walkedDistances{};
    float smallestGap = std::numeric_limits<float>::max();
    int framesOffGround = 0;
};

TEST_F(WanderingCreatures, DoNotCollideInCrowd) {
    GatherForMinutes(4);
    EXPECT_GE(smallestGap, 0);
}

TEST_F(WanderingCreatures, LeaveCrowdAgain) {
    GatherForMinutes(1);
    EXPECT_THAT(MeasureWalks(3), testing::Each(testing::Gt(1)));
}

TEST_F(WanderingCreatures, DoNotUseMoreAndMoreMemory) {
    // Afterwards, everything that is created lazily exists.
    GatherForMinutes(1);
    const int nodeCount = CountNodes();
    const std::size_t memory = UsedMemory();

    GatherForMinutes(2);
    EXPECT_EQ(CountNodes(), nodeCount);
    EXPECT_LT(UsedMemory(), memory + 100'000);
}

struct CreatureNearCamera : Home {
    /// Moves the camera to this distance from a creature, and returns the creature's opacity.
    float MeasureOpacityAt(float distance) {
        CameraLerp& cameraController = MenuScene3D::Instance().CameraController();
        cameraController.SetEnabled(false);
        const host::Node& creature = NavCharacterManager::Instance().Agents()[0].agent->GetNode();
        cameraController.GetNode().transform.SetWorldPosition(creature.transform.WorldPosition() -
                                                              Vector3(0, 0, distance));
        app.AdvanceFrame();
        return creature.Get<host::ModelRenderer>()->opacity;
    }
};

TEST_F(CreatureNearCamera, IsInvisibleUntilCameraMovesAway) {
    constexpr float visible = 1, invisible = 0;
    EXPECT_EQ(MeasureOpacityAt(20), visible);
    EXPECT_EQ(MeasureOpacityAt(3), invisible);
    EXPECT_EQ(MeasureOpacityAt(8), visible);
}

}  // namespace
}  // namespace ruvo
