#include <gmock/gmock.h>
#include <malloc.h>
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

#include <glm/geometric.hpp>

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
#include "tests/wire/Hex.h"
#include "ui/model/PopupPresenter.h"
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
};

TEST_F(Home, EveryButtonOpensAndClosesItsScreen) {
    const auto openAndClose = [&](const std::string& button) {
        SCOPED_TRACE(button);
        finger.Tap(button);
        app.RunFor(4);
        EXPECT_TRUE(GetPopup() || Current() != "HomeDefaultLayer");
        // The town is only drawn while it is visible, since drawing it can take up the whole CPU.
        EXPECT_EQ(IsTownDrawn(), Current() == "HomeDefaultLayer");
        SaveScreenshot(button.substr(button.rfind('/') + 1));
        ReturnHome();
        EXPECT_TRUE(IsTownDrawn());
    };
    const std::string layer = "UIHolder/HomeDefaultLayer/";
    for (const char* const button :
         {"Functions/BtnMission", "Functions/BtnMails", "Functions/BtnFriends",
          "Functions/BtnSpRanking", "BtnSetting", "Shield", "TitleBar/CommonCurrencyGroup/Coin",
          "TitleBar/CommonCurrencyGroup/Gem"}) {
        openAndClose(layer + button);
    }
    openAndClose(menuPath + "Buttons/BtnGuild");
    for (const auto& [group, button] : GetMenuButtons()) {
        finger.Tap(menuPath + "Buttons/" + group);
        app.RunFor(0.3);
        openAndClose(menuPath + "SubBtnPanel/Locator/Buttons/" + button);
    }

    finger.Tap(layer + "BtnChating");
    app.RunFor(1);
    const host::Node& chat =
        *Service<host::Scenes>().FindNodeByPath("Home/TopUIHolder/ChatingCanvas");
    EXPECT_TRUE(chat.IsActive());
    EXPECT_TRUE(GetScene().OnBackPressed());
    app.RunFor(1);
    EXPECT_FALSE(chat.IsActive());
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, DoubleClickActsLikeSingleClick) {
    const auto doubleClickButton = [&](const std::string& button) {
        finger.DoubleTap(*Service<host::Scenes>().FindNodeByPath(menuPath + button), 0.25);
        app.RunFor(4);
    };
    doubleClickButton("Buttons/BtnBreeding");
    doubleClickButton("SubBtnPanel/Locator/Buttons/BtnHomeCouple");
    EXPECT_EQ(Current(), "GameCoupleLayer")
        << "the second click must not reach the building behind the button";
}

TEST_F(Home, DeveloperToolsAreHiddenFromPlayers) {
    finger.Tap("UIHolder/HomeDefaultLayer/BtnSetting");
    app.RunFor(2);
    const host::Node& tiles =
        *Service<host::Scenes>().FindNodeByPath("UIHolder/GameMainMenu/ScrollView/Container");
    for (const char* const tool : {"BtnLevel", "BtnTransferPet", "BtnFilm"}) {
        EXPECT_FALSE(tiles.Find(tool)->IsActive()) << tool;
    }
}

TEST_F(Home, MenuButtonsOpenAndCloseTheirScreens) {
    MainApplication::Instance().EnableDebugMode = true;
    std::string openedUrl;
    Service<host::Links>().SetUrlOpener([&](const std::string& url) { openedUrl = url; });
    const std::string layer = "UIHolder/HomeDefaultLayer/", page = "UIHolder/GameMainMenu/";
    const auto open = [&] {
        finger.Tap(layer + "BtnSetting");
        app.RunFor(2);
        ASSERT_EQ(Current(), "GameMainMenu");
    };
    open();
    std::vector<std::string> buttons;
    const host::Node& tiles =
        *Service<host::Scenes>().FindNodeByPath(page + "ScrollView/Container");
    for (int i = 0; i < tiles.ChildCount(); ++i) {
        if (tiles.Child(i).IsActive()) buttons.push_back(tiles.Child(i).Name());
    }
    EXPECT_GE(buttons.size(), 10u);
    // These two buttons leave the home scene.
    std::erase(buttons, "BtnBackToTitle");
    std::erase(buttons, "BtnFilm");
    finger.Tap(page + "Bg/BtnClose");
    app.RunFor(2);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
    for (const std::string& button : buttons) {
        SCOPED_TRACE(button);
        open();
        finger.Tap(page + "ScrollView/Container/" + button);
        const auto hasReacted = [&] {
            return GetPopup() || Current() != "GameMainMenu" || !openedUrl.empty();
        };
        RunUntil(hasReacted);
        app.RunFor(2);
        SaveScreenshot("Menu" + button);
        openedUrl.clear();
        ReturnHome();
    }
    // If the server has no website, a message is shown instead.
    MainApplication::Instance().appConfig.emplace("{}");
    open();
    finger.Tap(page + "ScrollView/Container/BtnOfficalWebsit");
    app.RunFor(1);
    SaveScreenshot("MenuNoWebsite");
    ASSERT_TRUE(GetPopup());
    EXPECT_EQ(GetPopup()->GetNode().Name(), "TroviHUD");
    ReturnHome();
    open();
    finger.Tap(page + "ScrollView/Container/BtnBackToTitle");
    RunUntil([] { return !NetworkHelper::Instance().isConnected(); });
    EXPECT_TRUE(NetworkHelper::Instance().WasDisconnectedByPlayer());
}

TEST_F(Home, ShieldShowsRemainingTime) {
    const auto& time =
        *Service<host::Scenes>().FindNodeByPath("UIHolder/HomeDefaultLayer/Shield/Image/Text");
    const auto getShieldLabel = [&](int64_t end) {
        Me().updateShieldTimeStamp(end);
        app.RunFor(0.1);
        return std::pair(time.Get<UIText>()->GetText(), time.Get<UIText>()->GetColor());
    };
    const int64_t currentTime = Service<ServerTime>().NowTicks();
    const auto running = getShieldLabel(currentTime + 3725),
               ended = getShieldLabel(currentTime - 1),
               renewed = getShieldLabel(currentTime + 3725);
    EXPECT_THAT(running.first, testing::HasSubstr("02"));
    EXPECT_EQ(ended.first, LanguageMgr::getText("home/shield/activate"));
    EXPECT_NE(ended.second, running.second);
    EXPECT_EQ(renewed, running);
    SkipSeconds(3726);
    app.RunFor(0.1);
    EXPECT_EQ(time.Get<UIText>()->GetText(), ended.first) << "the shield's time counts down";
}

TEST_F(Home, CameraMovesToBuildingAndBack) {
    const Vector2 overview = GetCameraPosition();
    finger.Tap(GetScreenPosition(FindBuilding("castle")));
    app.RunFor(0.2);
    EXPECT_GT(glm::distance(GetCameraPosition(), overview), 0.1f);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
    app.RunFor(4);
    EXPECT_TRUE(GetPopup() || Current() == "GameInventoryLayer");
    ReturnHome();
    app.RunFor(3);
    EXPECT_LT(glm::distance(GetCameraPosition(), overview), 0.1f);

    // Dragging moves the view from one end of the town to the other.
    const Vector2 buildingPosition = GetScreenPosition(FindBuilding("castle"));
    finger.Press(buildingPosition);
    finger.MoveBy({-300, 0}, 0.5);
    finger.Release();
    app.RunFor(3);
    const float end = GetCameraPosition().x;
    EXPECT_GT(end, overview.x + 1);
    Service<host::Input>().Move(buildingPosition);
    Service<host::Input>().Scroll({0, 3});
    app.RunFor(3);
    EXPECT_LT(GetCameraPosition().x, end - 1) << "the mouse wheel moves the view, too";

    // A drag that started on a button doesn't open a building.
    finger.Press(menuPath + "Buttons/BtnGuild");
    finger.MoveTo(GetScreenPosition(FindBuilding("castle")), 0.01);
    finger.Release();
    app.RunFor(4);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, DragDistanceIsIndependentOfFrameRate) {
    auto& input = Service<host::Input>();
    const float overview = GetCameraPosition().x;
    const Vector2 buildingPosition = GetScreenPosition(FindBuilding("castle")), offset(-100, 0);
    const auto drag = [&](Vector2 from, Vector2 end, int rate) {
        input.Press(from);
        for (int i = 0; i <= rate; ++i) {
            input.Move(from + (end - from) * static_cast<float>(i) / static_cast<float>(rate));
            app.AdvanceFrame(1.0 / rate);
        }
        input.Release(end);
        app.RunFor(3);
    };
    drag(buildingPosition, buildingPosition + offset, 30);
    EXPECT_GT(GetCameraPosition().x, overview + 0.5f);
    drag(buildingPosition + offset, buildingPosition, 240);
    EXPECT_NEAR(GetCameraPosition().x, overview, 0.05f);
}

TEST_F(Home, QuickSwipeWorksAtLowFrameRate) {
    auto& input = Service<host::Input>();
    const float overview = GetCameraPosition().x;
    const Vector2 buildingPosition = GetScreenPosition(FindBuilding("castle"));
    input.Press(buildingPosition);
    app.AdvanceFrame(0.07);
    input.Move(buildingPosition - Vector2(80, 0));
    input.Release(buildingPosition - Vector2(80, 0));
    app.AdvanceFrame(0.07);
    app.RunFor(4);
    EXPECT_EQ(Current(), "HomeDefaultLayer") << "a drag isn't a tap on a building";
    EXPECT_GT(GetCameraPosition().x, overview + 0.3f);
}

TEST_F(Home, ButtonGroupOpensAndCloses) {
    const auto& panel = *Service<host::Scenes>().FindComponent<HomeSubButtonPanel>();
    const auto blocker = [] {
        return Service<host::Scenes>().FindNodeByPath("Home/TopUIHolder/Blocker");
    };
    panel.GetNode().SetActive(false);
    GetScene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    EXPECT_FALSE(blocker()) << "a hidden menu doesn't block the screen";
    panel.GetNode().SetActive(true);

    const host::Node& bar = *Service<host::Scenes>().FindNodeByPath(menuPath + "BotBg");
    const host::Node& buttons = *panel.GetNode().Find("Locator/Buttons");
    GetScene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    for (int frame = 0; frame < 6; ++frame) {
        app.AdvanceFrame();
        GetScene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, false);
        const float progress = buttons.transform.Scale().x / 0.8f;
        EXPECT_NEAR(host::RectTransform::Of(&bar)->Height(), 165.6f + 181.4f * progress, 0.01f);
        EXPECT_NEAR(host::RectTransform::Of(&buttons)->AnchoredPosition().x, 100 * progress, 0.01f);
    }
    app.RunFor(0.3);
    EXPECT_TRUE(panel.IsActive()) << "the menu can't be closed during its animation";
    EXPECT_TRUE(blocker());
    finger.Tap(Vector2(300, 700));
    app.RunFor(0.3);
    EXPECT_FALSE(panel.IsActive());

    GetScene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    app.RunFor(0.1);
    panel.GetNode().SetActive(false);
    panel.GetNode().SetActive(true);
    EXPECT_FALSE(panel.IsActive())
        << "the menu is closed when the player returns from another screen";
    EXPECT_NEAR(host::RectTransform::Of(&bar)->Height(), 165.6f, 0.01f);
    GetScene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    EXPECT_TRUE(panel.IsActive()) << "the menu can be opened again";
}

TEST_F(Home, InterruptedBattleCanBeResumedOrAbandoned) {
    std::string sent;
    const auto deliver =
        std::exchange(Service<ServerLink>().sendMessage,
                      [&](InnerGamePacketType, const MessageBody& body) { sent = ToHex(body); });
    const auto answerConfirmation = [&](int32_t battle, const char* button) {
        Me().SetResumeDungeonID(battle);
        Me().SetResumeDungeonTeam(2);
        HUDController::DismissLoadingHUD();
        ASSERT_TRUE(ShowResumeBattleConfirmation(*SceneManager::Instance().getScene(), [] {}));
        app.RunFor(0.5);
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        EXPECT_EQ(Me().ResumeDungeonID(), 0);
    };
    answerConfirmation(101, "BtnYes");
    EXPECT_EQ(sent,
              "84a77465616d69647802a964756e67656f6e696465a87573656974656d7390a474797065cd03e9");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), 2);
    answerConfirmation(-1, "BtnNo");
    EXPECT_EQ(sent, "83a377696e00a2687093010101a474797065cd02c5");
    // A battle in an unknown dungeon can't be resumed.
    Me().SetResumeDungeonID(4711);
    EXPECT_FALSE(ShowResumeBattleConfirmation(*SceneManager::Instance().getScene(), [] {}));
    EXPECT_EQ(Me().ResumeDungeonID(), 0);

    // The battle continues with the team that started it.
    Service<ServerLink>().sendMessage = deliver;
    Service<ServerLink>().pendingRequests.FailAll();
    Me().Teams().SetLastSelectedTeam(0);
    answerConfirmation(101, "BtnYes");
    RunUntil([] { return MainGameMgr::TryGetInstance() && MainGameMgr::Instance().IsRunning(); });
    std::vector<std::string> fighters;
    for (const ZeqCharacter* const character :
         MainGameMgr::Instance().GetBattle().GetTeam(Def::TeamSide::Player).GetBothCharacters()) {
        fighters.push_back(character->UID());
    }
    EXPECT_THAT(fighters, testing::ElementsAreArray(Me().Teams().GetTeam(2)->GetMembers()));
}

TEST_F(Home, SettingsApplyOnlyAfterConfirmation) {
    const auto& savedSettings = LocalDataMgr::Instance();
    const auto& language = Service<LanguageMgr>();
    const std::string settings = "GameSettingHUD/Bg/";
    const auto open = [&] {
        OpenPopup<GameSettingHUD>();
        app.RunFor(0.5);
        for (const char* const choice :
             {"LangGroup/TgGroup/Vietnamese", "VfxGroup/TgGroup/tgMid",
              "GlobalInviteGroup/TgGroup/tgClose", "NoticeGroup/TgGroup/tgClose"}) {
            finger.Tap(settings + "Content/" + choice);
        }
        for (const char* const group : {"BgmGroup", "SfxGroup"}) {
            Service<host::Scenes>()
                .FindNodeByPath(settings + "Content/" + group + "/SettingSlider")
                ->Get<host::Slider>()
                ->SetValue(0.25f);
        }
        SaveScreenshot("Settings");
    };
    open();
    EXPECT_FALSE(Service<LobbyController>().IsGlobalInviteOn())
        << "the setting takes effect immediately";
    finger.Tap(settings + "BtnCloseHUD");
    app.RunFor(0.2);
    EXPECT_EQ(savedSettings.BgmVolume, 1);
    EXPECT_TRUE(savedSettings.IsGlobalInviteOn && savedSettings.Notification);
    EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_EN);
    EXPECT_TRUE(Service<LobbyController>().IsGlobalInviteOn());
    open();
    auto& sounds = Service<host::AudioPlayer>();
    EXPECT_TRUE(sounds.MusicVolume() == 0.25f && sounds.SoundVolume() == 0.25f);
    HUDController::Instance().findHUD<GameSettingHUD>()->GetNode().Destroy();
    app.RunFor(0.1);
    EXPECT_TRUE(sounds.MusicVolume() == 1 && sounds.SoundVolume() == 1)
        << "unsaved settings are reset when the popup is destroyed";
    open();
    const auto confirm = [&] {
        finger.Tap(settings + "Buttons/BtnConfirm");
        EXPECT_TRUE(savedSettings.BgmVolume == 0.25f && savedSettings.SfxVolume == 0.25f);
        EXPECT_EQ(savedSettings.QualityLevel, 1);
        EXPECT_FALSE(savedSettings.IsGlobalInviteOn || savedSettings.Notification);
        EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_Vietnamese);
        app.RunFor(0.5);
    };
    confirm();
    SaveScreenshot("Vietnamese");
    // Confirming without a change keeps all settings.
    OpenPopup<GameSettingHUD>();
    app.RunFor(0.5);
    confirm();
}

TEST_F(Home, NameChangesAfterServerConfirmation) {
    OpenPopup<AccountEditHUD>();
    app.RunFor(0.5);
    SaveScreenshot("Name");
    auto& field = *Service<host::Scenes>()
                       .FindNodeByPath("AccountEditHUD/Bg/Content/txtPlayerName/InputField")
                       ->Get<host::InputField>();
    EXPECT_EQ(field.GetText(), "Ada");
    for (const char* const invalidName : {"   ", ""}) {
        field.SetText(invalidName);
        finger.Tap("AccountEditHUD/Bg/BtnConfirm");
        app.RunFor(0.5);
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.RunFor(0.5);
    }
    // The text field has keyboard focus again.
    Service<host::Input>().Type("Bea");
    Service<host::Input>().Type(host::Key::Enter);
    RunUntil([] { return Me().Alias() == "Bea"; });
}

TEST_F(Home, DailyRewardAppearsBeforeNews) {
    auto mail = std::make_shared<Mail>();
    mail->title = MailsManager::MailDailyRewardTitle;
    mail->parameters = {"3"};
    Service<DailyRewardManager>().CheckDailyBonus({mail});
    NewsManager::Instance().IsShowDidToday = false;
    finger.Tap("UIHolder/HomeDefaultLayer/BtnSetting");
    app.RunFor(2);
    GetScene().IUIButtonClicked(*host::CreateNode<UIButton>("BtnHome").Get<UIButton>(), {});
    app.RunFor(2);
    const auto gifts = GetPopup()->GetNode().GetAllInChildren<UIImageText>();
    ASSERT_EQ(gifts.size(), 7u);
    SaveScreenshot("Bonus");
    std::string days;
    for (const UIImageText* const gift : gifts) {
        days += gift->GetNode().Find("txtGot")->IsActive()   ? 'x'
                : gift->GetNode().Find("imgGet")->IsActive() ? 'o'
                                                             : '.';
    }
    EXPECT_EQ(days, "xxo....");
    finger.Tap("DailyLoginBonus/Bg/BtnCloseHUD");
    app.RunFor(1);
    ASSERT_TRUE(GetPopup());
    EXPECT_EQ(GetPopup()->GetNode().Name(), "GameNewsHUD");
}

TEST_F(Home, DailyRewardPopupHidesMissingDays) {
    Json tables = ReadStaticData();
    tables["dailyRewardData"].erase(5);
    tables["dailyRewardData"].erase(5);
    Service<StaticDataContainer>().Replace(tables);
    Service<PopupPresenter>().show(
        {.kind = PopupRequest::Kind::Custom, .templateName = "DailyLoginBonus"});
    app.RunFor(1);
    SaveScreenshot("short-week");
    const host::Node& card = *GetPopup()->GetNode().Find("Bg");
    const auto isShown = [](const UIImageText* gift) { return gift->GetNode().IsActive(); };
    EXPECT_EQ(std::ranges::count_if(card.GetAllInChildren<UIImageText>(), isShown), 5);
    EXPECT_LT(host::RectTransform::Of(&card)->Height(), 700)
        << "the popup is only as high as its contents";
}

TEST_F(Home, FirstLoginOfDayShowsReward) {
    {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Change(Me().UniqueIdentitifer());
        --account.lastRewardDay;
        accounts.Save(account);
    }
    game.RestartServerAndLogIn();
    RunUntil([] { return GetPopup() && GetPopup()->GetNode().Name() == "DailyLoginBonus"; });
    game.RestartServerAndLogIn();
    app.RunFor(2);
    EXPECT_FALSE(GetPopup() && GetPopup()->GetNode().Name() == "DailyLoginBonus");
}

TEST_F(Home, NewDayStartsWithoutLogin) {
    Me().SetAggressionCount(0);
    SkipSeconds(24 * 3600);
    RunUntil([] { return GetPopup() && GetPopup()->GetNode().Name() == "DailyLoginBonus"; });
    EXPECT_GT(Me().AggressionCount(), 0);
    EXPECT_FALSE(Me().Quests().getDailyQuests().empty());
    for (const auto& quest : Me().Quests().getDailyQuests()) EXPECT_FALSE(quest->isExpire());
}

TEST_F(Home, NewDayIsAppliedOnReturnHome) {
    constexpr int64_t day = ServerTime::secondsPerDay, halfAnHour = 1800;
    Me().SetAggressionCount(0);
    LeaveHome();
    SkipSeconds(static_cast<double>(day - practice::Now() % day + halfAnHour));
    SwitchScene("Home");
    RunUntil([] { return Me().AggressionCount() > 0; });
}

TEST_F(Home, CaptivesReturnWhenCaptivityExpires) {
    constexpr int64_t hour = 3600;
    const std::shared_ptr<Ruvo> captive = Me().Ruvos().GetAllRuvo().front();
    {
        practice::Accounts accounts(folder / "accounts");
        const std::string holder = accounts.Create("another device", "Bob").Id();
        practice::Account& account = accounts.Change(Me().UniqueIdentitifer());
        account.FindRuvo(captive->UID())->lastStatus = RuvoStatus::kKidnapped;
        account.captives[captive->UID()] = {holder, practice::Now() + hour};
        accounts.Save(account);
    }
    bool hasReceivedReleaseTime = false;
    const auto subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventSearchResqueResponse, [&] { hasReceivedReleaseTime = true; });
    game.RestartServerAndLogIn();
    RunUntil([&] { return hasReceivedReleaseTime; });
    const auto status = [&] { return Me().Ruvos().getRuvo(captive->UID())->Status(); };
    EXPECT_EQ(status(), RuvoStatus::kKidnapped);
    SkipSeconds(hour);
    RunUntil([&] { return status() == RuvoStatus::kLocateUnknown; });
}

TEST_F(GameWithServer, NewEventsAreFetchedWhenLastOneEnds) {
    const auto tables = host::ReadFile("assets/bundles/staticdata/data.json~");
    Service<StaticDataContainer>().Replace(
        ParseJson(practice::AddEventSchedule(tables.value(), practice::Now()), "tables"));
    StartGame();
    const auto popup = [] { return Service<host::Scenes>().FindComponent<HUD>(); };
    // Each event lasts a week.
    SkipSeconds((7 * CountEventChapters() + 1) * 24 * 3600);
    RunUntil([&] { return popup() && popup()->GetNode().Name() == "TroviHUD"; });
    app.RunFor(0.5);
    SaveScreenshot("NewEvents");
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    RunUntil([] { return !NetworkHelper::Instance().isConnected(); });
    EXPECT_TRUE(NetworkHelper::Instance().WasDisconnectedByPlayer())
        << "the game returns to the title screen";
    Service<ProfileManager>().clear();
    game.RestartServerAndLogIn();
    app.RunFor(2);
    EXPECT_FALSE(popup() && popup()->GetNode().Name() == "TroviHUD") << "the events are up to date";
}

TEST_F(GameWithServer, EachEventHasItsOwnTitle) {
    constexpr int32_t hunt = 1001, challenge = 1002, games = 1003;
    const std::pair<int32_t, const char*> names[] = {{hunt, "home/eventTitle/type/0"},
                                                     {challenge, "home/eventTitle/type/1"},
                                                     {games, "dungeon/chapter/1003"}};
    StartGame(AddWeeksOfProgress);
    const auto text = [](const char* path) {
        return Service<host::Scenes>()
            .FindNodeByPath(std::string("UIHolder/HomeDefaultLayer/BtnMaze/Container/") + path)
            ->Get<UIText>()
            ->GetText();
    };
    for (const auto& [chapter, name] : names) {
        Json tables = ReadStaticData();
        for (Json& row : tables["dungeonChapterData"]) {
            const int32_t id = row["ChapterID"];
            if (id > 1000 && id != chapter) row["endTime"] = 1;
        }
        Service<StaticDataContainer>().Replace(tables);
        Open<HomeDefaultLayer>("HomeDefaultLayer");
        SaveScreenshot("Event" + std::to_string(chapter));
        EXPECT_EQ(text("Drop/DropTtite"), LanguageMgr::getText(name));
        EXPECT_EQ(text("Drop/DropRate"), "25%") << "the chance of the event's extra reward";
        EXPECT_EQ(text("ProgressBg/CompleteRate"), chapter == challenge ? "" : "0%");
    }
}

TEST_F(Home, PopupsOpenOneByOneOnReturnHome) {
    const auto simulateArrival = [&](int32_t battle) {
        UnfinishedEgg egg;
        egg.uid = Me().Ruvos().GetAllRuvo().front()->UID();
        Me().SetLastCoupleRecord(egg);
        Me().SetResumeDungeonID(battle);
        auto mail = std::make_shared<Mail>();
        mail->title = MailsManager::MailDailyRewardTitle;
        mail->parameters = {"3"};
        Service<DailyRewardManager>().CheckDailyBonus({mail});
        NewsManager::Instance().IsShowDidToday = false;
        LeaveHome();
        SwitchScene("Home");
        app.RunFor(1);
        std::vector<std::string> popupTitles;
        for (int i = 0; i < 9 && GetPopup(); ++i) {
            EXPECT_EQ(Service<host::Scenes>().FindComponents<HUD>().size(), 1u);
            const host::Node* const title = GetPopup()->GetNode().Find("Bg/Title");
            const bool isQuestion = GetPopup()->GetNode().Name() == "TroviHUD" && title;
            popupTitles.push_back(isQuestion ? title->Get<UIText>()->GetText()
                                             : GetPopup()->GetNode().Name());
            GetPopup()->Dismiss();
            app.RunFor(2);
        }
        return popupTitles;
    };
    const std::string battle = LanguageMgr::getText("common/dungeon/resume/title"),
                      egg = LanguageMgr::getText("popup/reroll/resume/title");
    EXPECT_THAT(simulateArrival(101),
                testing::ElementsAre(battle, "DailyLoginBonus", "GameNewsHUD"));
    EXPECT_THAT(simulateArrival(0), testing::ElementsAre(egg, "DailyLoginBonus", "GameNewsHUD"));
}

TEST_F(Home, WanderingCreaturesKeepTheirDistance) {
    const auto& creatures = NavCharacterManager::Instance();
    const auto& ground = *Service<host::Scenes>().FindComponent<WalkableGround>();
    ASSERT_EQ(creatures.Agents().size(), 6u);
    const int nodes = CountNodes();
    std::size_t memory = 0;
    // Hides the user interface to save time.
    GetScene().GetUIHolder().GetNode().SetActive(false);
    Service<host::Scenes>().FindNodeByPath("Home/TopUIHolder")->SetActive(false);
    std::vector<float> walkedDistances(6);
    std::vector<Vector3> previousPositions(6);
    for (int frame = 0; frame < 600 * 10; ++frame) {
        app.AdvanceFrame(0.1);
        // By now, everything that is created lazily exists.
        if (frame == 600) memory = UsedMemory();
        // Occasionally sends all creatures to the same place, except in the last few minutes.
        const bool isGathering = frame < 420 * 10;
        if (isGathering && frame % 300 == 0)
            NavCharacterManager::Instance().WanderTo({-2, 0, 1}, 10);
        for (std::size_t i = 0; i < 6; ++i) {
            const Vector3 position =
                creatures.Agents()[i].agent->GetNode().transform.WorldPosition();
            ASSERT_TRUE(ground.FindClosestPoint(position, 0.001f)) << "at second " << frame / 10;
            if (!isGathering) walkedDistances[i] += glm::distance(position, previousPositions[i]);
            previousPositions[i] = position;
            for (std::size_t other = 0; other < i; ++other) {
                const float distance = glm::distance(position, previousPositions[other]);
                const auto& agents = creatures.Agents();
                ASSERT_GE(distance, agents[i].agent->radius + agents[other].agent->radius)
                    << "at second " << frame / 10;
            }
        }
    }
    for (const float distance : walkedDistances) EXPECT_GT(distance, 1);
    EXPECT_EQ(CountNodes(), nodes);
    EXPECT_LT(UsedMemory(), memory + 100'000);
}

TEST_F(Home, CreaturesCloseToCameraFadeOut) {
    CameraLerp& cameraController = MenuScene3D::Instance().CameraController();
    cameraController.SetEnabled(false);
    const host::Node& creature = NavCharacterManager::Instance().Agents()[0].agent->GetNode();
    for (const auto& [distance, opacity] : {std::pair(20, 1), std::pair(3, 0), std::pair(8, 1)}) {
        cameraController.GetNode().transform.SetWorldPosition(creature.transform.WorldPosition() -
                                                              Vector3(0, 0, distance));
        app.AdvanceFrame();
        EXPECT_EQ(creature.Get<host::ModelRenderer>()->opacity, opacity) << distance;
    }
}

}  // namespace
}  // namespace ruvo
