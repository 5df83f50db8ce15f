#include <gmock/gmock.h>
#include <malloc.h>
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

#include <cmath>
#include <glm/geometric.hpp>

#include "app/GraphicManager.h"
#include "app/menu/GameSettingHUD.h"
#include "app/model/LocalDataMgr.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "connection/NetworkHelper.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/items/UIImageText.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/ServerTime.h"
#include "dungeons/model/DailyRewardManager.h"
#include "dungeons/model/QuestManager.h"
#include "economy/model/UnfinishedEgg.h"
#include "home/GameHomeScene.h"
#include "home/HomeDefaultLayer.h"
#include "home/HomeDefaultOverlay.h"
#include "home/ResumeBattle.h"
#include "home/news/NewsManager.h"
#include "home/town/MenuScene3D.h"
#include "home/town/NavCharacterManager.h"
#include "host/device/AudioPlayer.h"
#include "host/device/Files.h"
#include "host/device/Links.h"
#include "host/objects/ComponentRegistry.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/GameObjects.h"
#include "social/model/LobbyController.h"
#include "social/model/MailsManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/BodyText.h"
#include "wire/messages/Catalogue.h"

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
    /// Taps a button, and goes back from the screen or popup that it opens.
    void OpenAndClose(const std::string& button) {
        SCOPED_TRACE(button);
        finger.Tap(button);
        app.RunFor(openingSeconds);
        EXPECT_TRUE(GetPopup() || Current() != "HomeDefaultLayer") << "nothing has opened";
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
    const std::string homePath = "UIHolder/HomeDefaultLayer/",
                      mainMenuTiles = "UIHolder/GameMainMenu/ScrollView/Container";
};

TEST_F(Home, EveryButtonOpensItsScreen) {
    for (const char* const button :
         {"Functions/BtnMission", "Functions/BtnMails", "Functions/BtnFriends",
          "Functions/BtnSpRanking", "BtnSetting", "Shield", "TitleBar/CommonCurrencyGroup/Coin",
          "TitleBar/CommonCurrencyGroup/Gem"}) {
        OpenAndClose(homePath + button);
    }
    OpenAndClose(menuPath + "Buttons/BtnGuild");
    for (const auto& [group, button] : GetMenuButtons()) {
        finger.Tap(menuPath + "Buttons/" + group);
        app.RunFor(0.3);
        OpenAndClose(menuPath + "SubBtnPanel/Locator/Buttons/" + button);
    }

    // The chat is neither a screen nor a popup.
    const std::string chatPath = "Home/TopUIHolder/ChatingCanvas";
    finger.Tap(homePath + "BtnChating");
    app.RunFor(1);
    EXPECT_TRUE(ObjectExists(chatPath));
    EXPECT_TRUE(GetScene().OnBackPressed());
    app.RunFor(1);
    EXPECT_FALSE(ObjectExists(chatPath));
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, DoubleClickActsLikeSingleClick) {
    const auto doubleClickButton = [&](const std::string& button) {
        finger.DoubleTap(*Service<host::Scenes>().FindNodeByPath(menuPath + button), 0.25);
        app.RunFor(openingSeconds);
    };
    doubleClickButton("Buttons/BtnBreeding");
    doubleClickButton("SubBtnPanel/Locator/Buttons/BtnHomeCouple");
    EXPECT_EQ(Current(), "GameCoupleLayer")
        << "the second click must not reach the building behind the button";
}

TEST_F(Home, DeveloperToolsAreHiddenFromPlayers) {
    OpenMainMenu();
    const host::Node& tiles = *Service<host::Scenes>().FindNodeByPath(mainMenuTiles);
    for (const char* const tool : {"BtnLevel", "BtnTransferPet", "BtnFilm"}) {
        EXPECT_FALSE(tiles.Find(tool)->IsActive()) << tool;
    }
}

TEST_F(Home, EveryMainMenuButtonOpensSomething) {
    // Also shows the developer tools.
    MainApplication::Instance().EnableDebugMode = true;
    std::string openedUrl;
    Service<host::Links>().SetUrlOpener([&](const std::string& url) { openedUrl = url; });
    OpenMainMenu();
    std::vector<std::string> buttons;
    const host::Node& tiles = *Service<host::Scenes>().FindNodeByPath(mainMenuTiles);
    for (int i = 0; i < tiles.ChildCount(); ++i) {
        if (tiles.Child(i).IsActive()) buttons.push_back(tiles.Child(i).Name());
    }
    EXPECT_THAT(buttons, testing::SizeIs(testing::Ge(10)));
    // These two buttons leave the home scene.
    std::erase(buttons, "BtnBackToTitle");
    std::erase(buttons, "BtnFilm");
    finger.Tap("UIHolder/GameMainMenu/Bg/BtnClose");
    app.RunFor(2);
    EXPECT_EQ(Current(), "HomeDefaultLayer");

    for (const std::string& button : buttons) {
        SCOPED_TRACE(button);
        OpenMainMenu();
        finger.Tap(mainMenuTiles + "/" + button);
        RunUntil([&] { return GetPopup() || Current() != "GameMainMenu" || !openedUrl.empty(); });
        app.RunFor(2);
        openedUrl.clear();
        ReturnHome();
    }

    // If the server has no website, a message is shown instead.
    MainApplication::Instance().appConfig.emplace("{}");
    OpenMainMenu();
    finger.Tap(mainMenuTiles + "/BtnOfficalWebsit");
    app.RunFor(1);
    EXPECT_EQ(GetPopupName(), "TroviHUD");
    ReturnHome();

    // The last button returns to the title screen.
    OpenMainMenu();
    finger.Tap(mainMenuTiles + "/BtnBackToTitle");
    RunUntil([] { return !NetworkHelper::Instance().isConnected(); });
    EXPECT_TRUE(NetworkHelper::Instance().WasDisconnectedByPlayer());
}

TEST_F(Home, ShieldButtonShowsRemainingTime) {
    constexpr int64_t anHourAndTwoMinutes = 3600 + 2 * 60 + 5;
    const std::string inactive = LanguageMgr::getText("home/shield/activate");
    const auto& label =
        *Service<host::Scenes>().FindNodeByPath(homePath + "Shield/Image/Text")->Get<UIText>();
    const auto setRemainingSeconds = [&](int64_t seconds) {
        Me().updateShieldTimeStamp(Service<ServerTime>().NowTicks() + seconds);
        app.RunFor(0.1);
    };
    setRemainingSeconds(anHourAndTwoMinutes);
    const std::string activeText = label.GetText();
    const host::Color activeColor = label.GetColor();
    EXPECT_THAT(activeText, testing::HasSubstr("02"));

    setRemainingSeconds(-1);
    EXPECT_EQ(label.GetText(), inactive);
    EXPECT_NE(label.GetColor(), activeColor);

    setRemainingSeconds(anHourAndTwoMinutes);
    EXPECT_EQ(label.GetText(), activeText);
    EXPECT_EQ(label.GetColor(), activeColor);

    SkipSeconds(anHourAndTwoMinutes + 1);
    app.RunFor(0.1);
    EXPECT_EQ(label.GetText(), inactive) << "the time counts down";
}

TEST_F(Home, TownReactsToTapsAndDrags) {
    const Vector2 overview = GetCameraPosition();
    const SceneHitObject& castle = FindBuilding("castle");

    // A tap moves the camera to the building, whose screen then opens.
    finger.Tap(GetScreenPosition(castle));
    app.RunFor(0.2);
    EXPECT_GT(glm::distance(GetCameraPosition(), overview), 0.1f);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
    app.RunFor(openingSeconds);
    EXPECT_EQ(Current(), "GameInventoryLayer");
    ReturnHome();
    app.RunFor(3);
    EXPECT_LT(glm::distance(GetCameraPosition(), overview), 0.1f);

    // Afterwards, dragging and the mouse wheel pan the view sideways again.
    const Vector2 dragStart = GetScreenPosition(castle);
    finger.Press(dragStart);
    finger.MoveBy({-300, 0}, 0.5);
    finger.Release();
    app.RunFor(3);
    const float draggedTo = GetCameraPosition().x;
    EXPECT_GT(draggedTo, overview.x + 1);
    Service<host::Input>().Move(dragStart);
    Service<host::Input>().Scroll({0, 3});
    app.RunFor(3);
    EXPECT_LT(GetCameraPosition().x, draggedTo - 1);

    // A drag that started on a button doesn't open a building.
    finger.Press(menuPath + "Buttons/BtnGuild");
    finger.MoveTo(GetScreenPosition(castle), 0.01);
    finger.Release();
    app.RunFor(openingSeconds);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, DragDistanceIsIndependentOfFrameRate) {
    const float overview = GetCameraPosition().x;
    const Vector2 start = GetScreenPosition(FindBuilding("castle")), end = start - Vector2(100, 0);
    const auto dragForOneSecond = [&](Vector2 from, Vector2 to, int framesPerSecond) {
        auto& input = Service<host::Input>();
        input.Press(from);
        for (int i = 0; i <= framesPerSecond; ++i) {
            const float progress = static_cast<float>(i) / static_cast<float>(framesPerSecond);
            input.Move(from + (to - from) * progress);
            app.AdvanceFrame(1.0 / framesPerSecond);
        }
        input.Release(to);
        app.RunFor(3);
    };
    dragForOneSecond(start, end, 30);
    EXPECT_GT(GetCameraPosition().x, overview + 0.5f);
    dragForOneSecond(end, start, 240);
    EXPECT_NEAR(GetCameraPosition().x, overview, 0.05f);
}

TEST_F(Home, QuickSwipeWorksAtLowFrameRate) {
    constexpr double frameTime = 0.07;
    auto& input = Service<host::Input>();
    const float overview = GetCameraPosition().x;
    const Vector2 start = GetScreenPosition(FindBuilding("castle")), end = start - Vector2(80, 0);

    input.Press(start);
    app.AdvanceFrame(frameTime);
    // The finger moves and leaves the screen within one frame.
    input.Move(end);
    input.Release(end);
    app.AdvanceFrame(frameTime);
    app.RunFor(openingSeconds);

    EXPECT_EQ(Current(), "HomeDefaultLayer") << "a drag isn't a tap on a building";
    EXPECT_GT(GetCameraPosition().x, overview + 0.3f);
}

TEST_F(Home, SubmenuOpensAndCloses) {
    const auto& submenu = *Service<host::Scenes>().FindComponent<HomeSubButtonPanel>();
    using enum HomeSubButtonPanel::SubBtnType;
    const auto open = [] { GetScene().ActiveTeamPanel(Castle, true); };
    const auto close = [] { GetScene().ActiveTeamPanel(Castle, false); };
    const auto isScreenBlocked = [] { return ObjectExists("Home/TopUIHolder/Blocker"); };
    submenu.GetNode().SetActive(false);
    open();
    EXPECT_FALSE(isScreenBlocked()) << "a hidden submenu doesn't block the screen";
    submenu.GetNode().SetActive(true);

    // The background grows together with the buttons. Meanwhile, the submenu can't be closed.
    constexpr float closedHeight = 165.6f, openHeight = closedHeight + 181.4f;
    constexpr float openScale = 0.8f, openOffset = 100;
    const auto& background =
        *host::RectTransform::Of(Service<host::Scenes>().FindNodeByPath(menuPath + "BotBg"));
    const auto& buttons = *host::RectTransform::Of(submenu.GetNode().Find("Locator/Buttons"));
    open();
    for (int frame = 0; frame < 6; ++frame) {
        app.AdvanceFrame();
        close();
        const float progress = buttons.GetNode().transform.Scale().x / openScale;
        EXPECT_NEAR(background.Height(), std::lerp(closedHeight, openHeight, progress), 0.01f);
        EXPECT_NEAR(buttons.AnchoredPosition().x, openOffset * progress, 0.01f);
    }
    app.RunFor(0.3);
    EXPECT_TRUE(submenu.IsActive());
    EXPECT_TRUE(isScreenBlocked());

    const Vector2 outside(300, 700);
    finger.Tap(outside);
    app.RunFor(0.3);
    EXPECT_FALSE(submenu.IsActive());

    // The submenu is closed when the player returns from another screen, and can be opened again.
    open();
    app.RunFor(0.1);
    submenu.GetNode().SetActive(false);
    submenu.GetNode().SetActive(true);
    EXPECT_FALSE(submenu.IsActive());
    EXPECT_NEAR(background.Height(), closedHeight, 0.01f);
    open();
    EXPECT_TRUE(submenu.IsActive());
}

struct InterruptedBattle : Home {
    /// Answers the question whether to resume a battle.
    void AnswerQuestion(int32_t battle, const char* button) {
        Me().SetResumeDungeonID(battle);
        Me().SetResumeDungeonTeam(team);
        ASSERT_TRUE(ShowResumeBattleConfirmation(*SceneManager::Instance().getScene(), [] {}));
        app.RunFor(0.5);
        finger.Tap(std::string("TroviHUD/Bg/Buttons/") + button);
        EXPECT_EQ(Me().ResumeDungeonID(), 0);
    }

    static constexpr int32_t firstLevel = 101, team = 2;
};

TEST_F(InterruptedBattle, CanBeResumedOrAbandoned) {
    constexpr auto invasion = static_cast<int32_t>(Def::ResumeDungeonMode::Aggression);
    std::string lastRequest;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType type, const MessageBody& body) {
        lastRequest = Format("{0} {1}", FindCatalogueEntry(type)->name, FormatBodyText(body));
    };
    AnswerQuestion(firstLevel, "BtnYes");
    EXPECT_EQ(
        lastRequest,
        R"(kGameEnterDungeonRequest {"teamidx":2,"dungeonid":101,"useitems":[],"type":1001})");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), team);

    // The request hasn't been sent, so no response closes the loading popup.
    HUDController::DismissLoadingHUD();
    AnswerQuestion(invasion, "BtnNo");
    EXPECT_EQ(lastRequest, R"(kFinishAggressionRequest {"win":0,"hp":[1,1,1],"type":709})");

    // A battle in an unknown level can't be resumed.
    constexpr int32_t unknownLevel = 4711;
    Me().SetResumeDungeonID(unknownLevel);
    EXPECT_FALSE(ShowResumeBattleConfirmation(*SceneManager::Instance().getScene(), [] {}));
    EXPECT_EQ(Me().ResumeDungeonID(), 0);
}

TEST_F(InterruptedBattle, ContinuesWithItsOwnTeam) {
    constexpr int32_t otherTeam = 0;
    Me().Teams().SetLastSelectedTeam(otherTeam);
    AnswerQuestion(firstLevel, "BtnYes");
    RunUntil([] { return MainGameMgr::TryGetInstance() && MainGameMgr::Instance().IsRunning(); });
    std::vector<std::string> fighters;
    for (const ZeqCharacter* const character :
         MainGameMgr::Instance().GetBattle().GetTeam(Def::TeamSide::Player).GetBothCharacters()) {
        fighters.push_back(character->UID());
    }
    EXPECT_THAT(fighters, testing::ElementsAreArray(Me().Teams().GetTeam(team)->GetMembers()));
}

struct SettingsPopup : Home {
    void OpenSettings() {
        OpenPopup<GameSettingHUD>();
        app.RunFor(0.5);
    }
    void OpenAndChangeEverything() {
        OpenSettings();
        for (const char* const choice :
             {"LangGroup/TgGroup/Vietnamese", "VfxGroup/TgGroup/tgMid",
              "GlobalInviteGroup/TgGroup/tgClose", "NoticeGroup/TgGroup/tgClose"}) {
            finger.Tap(popupPath + "Content/" + choice);
        }
        for (const char* const group : {"BgmGroup", "SfxGroup"}) {
            Service<host::Scenes>()
                .FindNodeByPath(popupPath + "Content/" + group + "/SettingSlider")
                ->Get<host::Slider>()
                ->SetValue(0.25f);
        }
    }
    void Confirm() {
        finger.Tap(popupPath + "Buttons/BtnConfirm");
        app.RunFor(0.5);
    }
    void ExpectSavedChanges() const {
        EXPECT_EQ(savedSettings.BgmVolume, 0.25f);
        EXPECT_EQ(savedSettings.SfxVolume, 0.25f);
        EXPECT_EQ(savedSettings.QualityLevel,
                  static_cast<int32_t>(GraphicManager::QualityLevel::MID));
        EXPECT_FALSE(savedSettings.IsGlobalInviteOn);
        EXPECT_FALSE(savedSettings.Notification);
        EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_Vietnamese);
    }

    const std::string popupPath = "GameSettingHUD/Bg/";
    const LocalDataMgr& savedSettings = LocalDataMgr::Instance();
    const LanguageMgr& language = Service<LanguageMgr>();
};

TEST_F(SettingsPopup, SavesOnlyConfirmedChanges) {
    const auto& lobby = Service<LobbyController>();
    OpenAndChangeEverything();
    EXPECT_FALSE(lobby.IsGlobalInviteOn()) << "the setting takes effect immediately";
    finger.Tap(popupPath + "BtnCloseHUD");
    app.RunFor(0.2);
    EXPECT_TRUE(lobby.IsGlobalInviteOn());
    EXPECT_TRUE(savedSettings.IsGlobalInviteOn);
    EXPECT_TRUE(savedSettings.Notification);
    EXPECT_EQ(savedSettings.BgmVolume, 1);
    EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_EN);

    // The previous volume also returns if the popup is destroyed together with its scene.
    const auto& sounds = Service<host::AudioPlayer>();
    OpenAndChangeEverything();
    EXPECT_EQ(sounds.MusicVolume(), 0.25f);
    EXPECT_EQ(sounds.SoundVolume(), 0.25f);
    HUDController::Instance().findHUD<GameSettingHUD>()->GetNode().Destroy();
    app.RunFor(0.1);
    EXPECT_EQ(sounds.MusicVolume(), 1);
    EXPECT_EQ(sounds.SoundVolume(), 1);

    OpenAndChangeEverything();
    Confirm();
    ExpectSavedChanges();

    // Confirming again without a change keeps all settings.
    OpenSettings();
    Confirm();
    ExpectSavedChanges();
}

TEST_F(Home, BlankNameCanBeCorrected) {
    OpenPopup<AccountEditHUD>();
    app.RunFor(0.5);
    auto& field = *Service<host::Scenes>()
                       .FindNodeByPath("AccountEditHUD/Bg/Content/txtPlayerName/InputField")
                       ->Get<host::InputField>();
    EXPECT_EQ(field.GetText(), "Ada");
    for (const char* const blankName : {"   ", ""}) {
        field.SetText(blankName);
        finger.Tap("AccountEditHUD/Bg/BtnConfirm");
        app.RunFor(0.5);
        // A message explains the problem.
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(0.5);
    }

    // The text field has keyboard focus again.
    Service<host::Input>().Type("Bea");
    Service<host::Input>().Type(host::Key::Enter);
    RunUntil([] { return Me().Alias() == "Bea"; });
}

TEST_F(Home, DailyRewardAppearsBeforeNews) {
    constexpr int32_t today = 3;
    OpenMainMenu();
    ReceiveDailyReward(today);
    NewsManager::Instance().IsShowDidToday = false;
    // Some screens have a button that leads home.
    GetScene().IUIButtonClicked(*host::CreateNode<UIButton>("BtnHome").Get<UIButton>(), {});
    app.RunFor(2);
    ASSERT_EQ(GetPopupName(), "DailyLoginBonus");

    // The popup marks the days that have been collected.
    const auto gifts = GetPopup()->GetNode().GetAllInChildren<UIImageText>();
    const auto getDaysWith = [&](const char* mark) {
        std::vector<std::size_t> days;
        for (std::size_t i = 0; i < gifts.size(); ++i) {
            if (gifts[i]->GetNode().Find(mark)->IsActive()) days.push_back(i + 1);
        }
        return days;
    };
    EXPECT_EQ(gifts.size(), 7u);
    EXPECT_THAT(getDaysWith("txtGot"), testing::ElementsAre(1, 2));
    EXPECT_THAT(getDaysWith("imgGet"), testing::ElementsAre(today));

    finger.Tap("DailyLoginBonus/Bg/BtnCloseHUD");
    app.RunFor(1);
    EXPECT_EQ(GetPopupName(), "GameNewsHUD");
}

TEST_F(Home, DailyRewardPopupHidesMissingDays) {
    constexpr std::size_t dayCount = 5;
    Json tables = ReadStaticData();
    Json& rewards = tables["dailyRewardData"];
    while (rewards.size() > dayCount) rewards.erase(dayCount);
    Service<StaticDataContainer>().Replace(tables);

    Service<PopupPresenter>().show(
        {.kind = PopupRequest::Kind::Custom, .templateName = "DailyLoginBonus"});
    app.RunFor(1);
    const host::Node& card = *GetPopup()->GetNode().Find("Bg");
    const auto isShown = [](const UIImageText* gift) { return gift->GetNode().IsActive(); };
    EXPECT_EQ(std::ranges::count_if(card.GetAllInChildren<UIImageText>(), isShown), dayCount);
    EXPECT_LT(host::RectTransform::Of(&card)->Height(), 700)
        << "only a full week needs the full height of 916";
}

TEST_F(Home, OnlyFirstLoginOfDayShowsReward) {
    ChangeServerAccount([](practice::Account& account) { --account.lastRewardDay; });
    game.RestartServerAndLogIn();
    RunUntil([] { return GetPopupName() == "DailyLoginBonus"; });

    game.RestartServerAndLogIn();
    app.RunFor(2);
    EXPECT_NE(GetPopupName(), "DailyLoginBonus");
}

TEST_F(Home, NewDayStartsWithoutLogin) {
    constexpr int32_t noInvasions = 0;
    Me().SetAggressionCount(noInvasions);
    SkipSeconds(ServerTime::secondsPerDay);
    RunUntil([] { return GetPopupName() == "DailyLoginBonus"; });
    EXPECT_GT(Me().AggressionCount(), noInvasions);
    EXPECT_FALSE(Me().Quests().getDailyQuests().empty());
    for (const auto& quest : Me().Quests().getDailyQuests()) EXPECT_FALSE(quest->isExpire());
}

TEST_F(Home, NewDayIsAppliedOnReturnHome) {
    constexpr int32_t noInvasions = 0;
    constexpr int64_t day = ServerTime::secondsPerDay, halfAnHour = 1800;
    const int64_t untilMidnight = day - practice::Now() % day;
    Me().SetAggressionCount(noInvasions);
    LeaveHome();
    SkipSeconds(static_cast<double>(untilMidnight + halfAnHour));
    SwitchScene("Home");
    RunUntil([] { return Me().AggressionCount() > noInvasions; });
}

TEST_F(Home, CaptivesReturnWhenCaptivityExpires) {
    constexpr int64_t hour = 3600;
    const std::string captive = Me().Ruvos().GetAllRuvo().front()->UID();
    const auto getStatus = [&] { return Me().Ruvos().getRuvo(captive)->Status(); };
    const std::string captor =
        practice::Accounts(folder / "accounts").Create("another device", "Bob").Id();
    ChangeServerAccount([&](practice::Account& account) {
        account.FindRuvo(captive)->lastStatus = RuvoStatus::kKidnapped;
        account.captives[captive] = {captor, practice::Now() + hour};
    });
    bool hasReceivedReleaseTime = false;
    const auto subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventSearchResqueResponse, [&] { hasReceivedReleaseTime = true; });
    game.RestartServerAndLogIn();
    RunUntil([&] { return hasReceivedReleaseTime; });
    EXPECT_EQ(getStatus(), RuvoStatus::kKidnapped);

    SkipSeconds(hour);
    RunUntil([&] { return getStatus() == RuvoStatus::kLocateUnknown; });
}

TEST_F(GameWithServer, NewEventsAreFetchedWhenLastOneEnds) {
    constexpr double day = ServerTime::secondsPerDay, eventDuration = 7 * day;
    const auto tables = host::ReadFile("assets/bundles/staticdata/data.json~");
    Service<StaticDataContainer>().Replace(
        ParseJson(practice::AddEventSchedule(tables.value(), practice::Now()), "tables"));
    StartGame();

    SkipSeconds(CountEventChapters() * eventDuration + day);
    RunUntil([] { return Home::GetPopupName() == "TroviHUD"; });
    app.RunFor(0.5);
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    RunUntil([] { return !NetworkHelper::Instance().isConnected(); });
    EXPECT_TRUE(NetworkHelper::Instance().WasDisconnectedByPlayer())
        << "the game returns to the title screen";

    Service<ProfileManager>().clear();
    game.RestartServerAndLogIn();
    app.RunFor(2);
    EXPECT_NE(Home::GetPopupName(), "TroviHUD") << "the events are up to date";
}

TEST_F(Home, EachEventHasItsOwnTitle) {
    constexpr int32_t hunt = 1001, challenge = 1002, games = 1003;
    const struct {
        int32_t chapter;
        const char *titleKey, *progress;
    } events[] = {{hunt, "home/eventTitle/type/0", "0%"},
                  {challenge, "home/eventTitle/type/1", ""},
                  {games, "dungeon/chapter/1003", "0%"}};
    const auto endAllEventsExcept = [](int32_t chapter) {
        Json tables = ReadStaticData();
        for (Json& row : tables["dungeonChapterData"]) {
            const int32_t id = row["ChapterID"];
            if (Def::IsEventChapter(id) && id != chapter) row["endTime"] = 1;
        }
        Service<StaticDataContainer>().Replace(tables);
    };
    const auto getText = [&](const std::string& path) {
        return Service<host::Scenes>()
            .FindNodeByPath(homePath + "BtnMaze/Container/" + path)
            ->Get<UIText>()
            ->GetText();
    };
    for (const auto& [chapter, titleKey, progress] : events) {
        SCOPED_TRACE(titleKey);
        endAllEventsExcept(chapter);
        Open<HomeDefaultLayer>("HomeDefaultLayer");
        EXPECT_EQ(getText("Drop/DropTtite"), LanguageMgr::getText(titleKey));
        EXPECT_EQ(getText("Drop/DropRate"), "25%") << "the chance of the event's extra reward";
        EXPECT_EQ(getText("ProgressBg/CompleteRate"), progress);
    }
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

TEST_F(PopupsAtHome, OpenOneByOne) {
    constexpr int32_t firstLevel = 101, noBattle = 0;
    Me().SetResumeDungeonID(firstLevel);
    LeaveAndReturn();
    EXPECT_THAT(CloseAll(),
                testing::ElementsAre(LanguageMgr::getText("common/dungeon/resume/title"),
                                     "DailyLoginBonus", "GameNewsHUD"));

    // Without an interrupted battle, the player is asked about the unfinished egg.
    Me().SetResumeDungeonID(noBattle);
    LeaveAndReturn();
    EXPECT_THAT(CloseAll(), testing::ElementsAre(LanguageMgr::getText("popup/reroll/resume/title"),
                                                 "DailyLoginBonus", "GameNewsHUD"));
}

/// A fixture that observes the creatures in the town.
struct WanderingCreatures : Home {
    void SetUp() override {
        Home::SetUp();
        ground = Service<host::Scenes>().FindComponent<WalkableGround>();
        // Hides the user interface to save time.
        GetScene().GetUIHolder().GetNode().SetActive(false);
        Service<host::Scenes>().FindNodeByPath("Home/TopUIHolder")->SetActive(false);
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

    static constexpr std::size_t creatureCount = 6;
    const WalkableGround* ground = nullptr;
    std::array<Vector3, creatureCount> positions{};
    std::array<float, creatureCount> walkedDistances{};
    float smallestGap = std::numeric_limits<float>::max();
    int framesOffGround = 0;
};

TEST_F(WanderingCreatures, NeitherCollideNorGetStuck) {
    ASSERT_EQ(NavCharacterManager::Instance().Agents().size(), creatureCount);
    const int nodeCount = CountNodes();
    GatherForMinutes(1);
    // By now, everything that is created lazily exists.
    const std::size_t memory = UsedMemory();

    GatherForMinutes(6);
    walkedDistances = {};
    RunSeconds(3 * 60);
    EXPECT_GE(smallestGap, 0);
    EXPECT_EQ(framesOffGround, 0);
    EXPECT_THAT(walkedDistances, testing::Each(testing::Gt(1)));

    // The town doesn't use more and more memory.
    EXPECT_EQ(CountNodes(), nodeCount);
    EXPECT_LT(UsedMemory(), memory + 100'000);
}

TEST_F(Home, CreaturesCloseToCameraFadeOut) {
    CameraLerp& cameraController = MenuScene3D::Instance().CameraController();
    cameraController.SetEnabled(false);
    const host::Node& creature = NavCharacterManager::Instance().Agents()[0].agent->GetNode();
    const auto getOpacityAt = [&](float distance) {
        cameraController.GetNode().transform.SetWorldPosition(creature.transform.WorldPosition() -
                                                              Vector3(0, 0, distance));
        app.AdvanceFrame();
        return creature.Get<host::ModelRenderer>()->opacity;
    };
    EXPECT_EQ(getOpacityAt(20), 1);
    EXPECT_EQ(getOpacityAt(3), 0);
    EXPECT_EQ(getOpacityAt(8), 1);
}

}  // namespace
}  // namespace ruvo
