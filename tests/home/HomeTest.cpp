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
#include "host/device/Files.h"
#include "host/device/Links.h"
#include "host/device/Sounds.h"
#include "host/objects/ComponentTypes.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "practice-server/EventTurns.h"
#include "practice-server/Things.h"
#include "social/model/LobbyController.h"
#include "social/model/MailsManager.h"
#include "tests/screens/AtHome.h"
#include "tests/wire/Hex.h"
#include "ui/model/PopupLink.h"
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

struct Home : AtHome {
    void SetUp() override { Enter(HasPlayedForWeeks); }

    static GameHomeScene& Scene() {
        return dynamic_cast<GameHomeScene&>(*SceneManager::Instance().getScene());
    }
    static HUD* Popup() { return Service<host::Scenes>().FindComponent<HUD>(); }
    /// Closes what has opened, by the device's back key and the popups' buttons.
    void ComeBack() {
        for (int i = 0; i < 9 && (Popup() || Current() != "HomeDefaultLayer"); ++i) {
            if (HUD* const popup = Popup()) {
                popup->Dismiss();
            } else {
                EXPECT_TRUE(Scene().OnBackPressed());
            }
            app.PlayFor(1.5);
        }
        EXPECT_EQ(Current(), "HomeDefaultLayer");
        EXPECT_FALSE(Popup());
    }
    Vector2 Eye() const {
        const Vector3 place =
            MenuScene3D::Instance().CameraController().GetNode().transform.WorldPosition();
        return {place.x, place.z};
    }
    static Vector2 Seen(const SceneHitObject& building) {
        const auto& eye = MenuScene3D::Instance().Raycaster().GetCamera();
        return Vector2(eye.ToScreen(building.Aim()));
    }
    static bool IsTownDrawn() {
        return MenuScene3D::Instance().Raycaster().GetCamera().IsRunning();
    }
    /// Leaves the town for an empty place.
    void Leave() {
        struct Elsewhere final : WufScene {};
        Service<host::ComponentTypes>().Register<Elsewhere>();
        Write("Scenes/Elsewhere.json", R"({"Elsewhere": {}})");
        GoTo("Elsewhere");
    }
    void GoTo(std::string_view scene) {
        SceneManager::Instance().replaceScene(scene);
        PlayUntil([] { return !SceneManager::Instance().IsLoading(); });
    }
    static SceneHitObject& Building(std::string_view name) {
        for (SceneHitObject* const one : MenuScene3D::Instance().HitObject()) {
            if (one->GetNode().Name() == name) return *one;
        }
        throw std::runtime_error("No such building");
    }
};

TEST_F(Home, EveryButtonLeadsSomewhereAndBack) {
    const auto visit = [&](const std::string& button) {
        SCOPED_TRACE(button);
        finger.Tap(button);
        app.PlayFor(4);
        EXPECT_TRUE(Popup() || Current() != "HomeDefaultLayer");
        // Drawing it keeps the whole processor of some machines busy.
        EXPECT_EQ(IsTownDrawn(), Current() == "HomeDefaultLayer");
        Shoot(button.substr(button.rfind('/') + 1));
        ComeBack();
        EXPECT_TRUE(IsTownDrawn());
    };
    const std::string layer = "UIHolder/HomeDefaultLayer/";
    for (const char* const button :
         {"Functions/BtnMission", "Functions/BtnMails", "Functions/BtnFriends",
          "Functions/BtnSpRanking", "BtnSetting", "Shield", "TitleBar/CommonCurrencyGroup/Coin",
          "TitleBar/CommonCurrencyGroup/Gem"}) {
        visit(layer + button);
    }
    visit(menu + "Buttons/BtnGuild");
    for (const auto& [group, button] : MenuButtons()) {
        finger.Tap(menu + "Buttons/" + group);
        app.PlayFor(0.3);
        visit(menu + "SubBtnPanel/Locator/Buttons/" + button);
    }

    finger.Tap(layer + "BtnChating");
    app.PlayFor(1);
    const host::Node& chat = *Service<host::Scenes>().FindPath("Home/TopUIHolder/ChatingCanvas");
    EXPECT_TRUE(chat.IsActive());
    EXPECT_TRUE(Scene().OnBackPressed());
    app.PlayFor(1);
    EXPECT_FALSE(chat.IsActive());
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, ADoubleClickDoesWhatAClickDoes) {
    const auto doubleClick = [&](const std::string& button) {
        finger.DoubleClick(*Service<host::Scenes>().FindPath(menu + button), 0.25);
        app.PlayFor(4);
    };
    doubleClick("Buttons/BtnBreeding");
    doubleClick("SubBtnPanel/Locator/Buttons/BtnHomeCouple");
    EXPECT_EQ(Current(), "GameCoupleLayer") << "a building of the town lies behind the button";
}

TEST_F(Home, OnlyDevelopersGetTheirToolsInTheMainMenu) {
    finger.Tap("UIHolder/HomeDefaultLayer/BtnSetting");
    app.PlayFor(2);
    const host::Node& tiles =
        *Service<host::Scenes>().FindPath("UIHolder/GameMainMenu/ScrollView/Container");
    for (const char* const tool : {"BtnLevel", "BtnTransferPet", "BtnFilm"}) {
        EXPECT_FALSE(tiles.Find(tool)->IsActive()) << tool;
    }
}

TEST_F(Home, EveryButtonOfTheMainMenuLeadsSomewhereAndBack) {
    MainApplication::Instance().EnableDebugMode = true;
    std::string opened;
    Service<host::Links>().Connect([&](const std::string& address) { opened = address; });
    const std::string layer = "UIHolder/HomeDefaultLayer/", page = "UIHolder/GameMainMenu/";
    const auto open = [&] {
        finger.Tap(layer + "BtnSetting");
        app.PlayFor(2);
        ASSERT_EQ(Current(), "GameMainMenu");
    };
    open();
    std::vector<std::string> buttons;
    const host::Node& tiles = *Service<host::Scenes>().FindPath(page + "ScrollView/Container");
    for (int i = 0; i < tiles.ChildCount(); ++i) {
        if (tiles.Child(i).IsActive()) buttons.push_back(tiles.Child(i).Name());
    }
    EXPECT_GE(buttons.size(), 10u);
    // These two leave the home.
    std::erase(buttons, "BtnBackToTitle");
    std::erase(buttons, "BtnFilm");
    finger.Tap(page + "Bg/BtnClose");
    app.PlayFor(2);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
    for (const std::string& button : buttons) {
        SCOPED_TRACE(button);
        open();
        finger.Tap(page + "ScrollView/Container/" + button);
        const auto hasLed = [&] {
            return Popup() || Current() != "GameMainMenu" || !opened.empty();
        };
        PlayUntil(hasLed);
        app.PlayFor(2);
        Shoot("Menu" + button);
        opened.clear();
        ComeBack();
    }
    // A server without a website says so.
    MainApplication::Instance().appConfig.emplace("{}");
    open();
    finger.Tap(page + "ScrollView/Container/BtnOfficalWebsit");
    app.PlayFor(1);
    Shoot("MenuNoWebsite");
    ASSERT_TRUE(Popup());
    EXPECT_EQ(Popup()->GetNode().Name(), "TroviHUD");
    ComeBack();
    open();
    finger.Tap(page + "ScrollView/Container/BtnBackToTitle");
    PlayUntil([] { return !NetworkHelper::Instance().isConnected(); });
    EXPECT_TRUE(NetworkHelper::Instance().IsDisconnectBySelf());
}

TEST_F(Home, TheShieldTellsHowLongItLasts) {
    const auto& time =
        *Service<host::Scenes>().FindPath("UIHolder/HomeDefaultLayer/Shield/Image/Text");
    const auto look = [&](int64_t end) {
        Me().updateShieldTimeStamp(end);
        app.PlayFor(0.1);
        return std::pair(time.Get<UIText>()->GetText(), time.Get<UIText>()->GetColor());
    };
    const int64_t now = Service<ServerTime>().NowTicks();
    const auto running = look(now + 3725), ended = look(now - 1), renewed = look(now + 3725);
    EXPECT_THAT(running.first, testing::HasSubstr("02"));
    EXPECT_EQ(ended.first, LanguageMgr::getText("home/shield/activate"));
    EXPECT_NE(ended.second, running.second);
    EXPECT_EQ(renewed, running);
    LetTimePass(3726);
    app.PlayFor(0.1);
    EXPECT_EQ(time.Get<UIText>()->GetText(), ended.first) << "it counts down";
}

TEST_F(Home, TheCameraFliesToABuildingAndBack) {
    const Vector2 overview = Eye();
    finger.Tap(Seen(Building("castle")));
    app.PlayFor(0.2);
    EXPECT_GT(glm::distance(Eye(), overview), 0.1f);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
    app.PlayFor(4);
    EXPECT_TRUE(Popup() || Current() == "GameInventoryLayer");
    ComeBack();
    app.PlayFor(3);
    EXPECT_LT(glm::distance(Eye(), overview), 0.1f);

    // A finger that moves looks around, from one end of the town to the other.
    const Vector2 place = Seen(Building("castle"));
    finger.Press(place);
    finger.MoveBy({-300, 0}, 0.5);
    finger.Release();
    app.PlayFor(3);
    const float end = Eye().x;
    EXPECT_GT(end, overview.x + 1);
    Service<host::Input>().Move(place);
    Service<host::Input>().Turn({0, 3});
    app.PlayFor(3);
    EXPECT_LT(Eye().x, end - 1) << "and so does the wheel";

    // One that comes from a button means no building.
    finger.Press(menu + "Buttons/BtnGuild");
    finger.MoveTo(Seen(Building("castle")), 0.01);
    finger.Release();
    app.PlayFor(4);
    EXPECT_EQ(Current(), "HomeDefaultLayer");
}

TEST_F(Home, AFingerMovesTheTownAsFarOnAnyDisplay) {
    auto& input = Service<host::Input>();
    const float overview = Eye().x;
    const Vector2 place = Seen(Building("castle")), way(-100, 0);
    const auto drag = [&](Vector2 from, Vector2 to, int rate) {
        input.Press(from);
        for (int i = 0; i <= rate; ++i) {
            input.Move(from + (to - from) * static_cast<float>(i) / static_cast<float>(rate));
            app.Frame(1.0 / rate);
        }
        input.Release(to);
        app.PlayFor(3);
    };
    drag(place, place + way, 30);
    EXPECT_GT(Eye().x, overview + 0.5f);
    drag(place + way, place, 240);
    EXPECT_NEAR(Eye().x, overview, 0.05f);
}

TEST_F(Home, AQuickSwipeMovesTheTownOnASlowDisplay) {
    auto& input = Service<host::Input>();
    const float overview = Eye().x;
    const Vector2 place = Seen(Building("castle"));
    input.Press(place);
    app.Frame(0.07);
    input.Move(place - Vector2(80, 0));
    input.Release(place - Vector2(80, 0));
    app.Frame(0.07);
    app.PlayFor(4);
    EXPECT_EQ(Current(), "HomeDefaultLayer") << "it is no tap on a building";
    EXPECT_GT(Eye().x, overview + 0.3f);
}

TEST_F(Home, AGroupOfButtonsUnfolds) {
    const auto& panel = *Service<host::Scenes>().FindComponent<HomeSubButtonPanel>();
    const auto blocker = [] {
        return Service<host::Scenes>().FindPath("Home/TopUIHolder/Blocker");
    };
    panel.GetNode().SetActive(false);
    Scene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    EXPECT_FALSE(blocker()) << "a hidden menu covers no screen";
    panel.GetNode().SetActive(true);

    const host::Node& bar = *Service<host::Scenes>().FindPath(menu + "BotBg");
    const host::Node& buttons = *panel.GetNode().Find("Locator/Buttons");
    Scene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    for (int frame = 0; frame < 6; ++frame) {
        app.Frame();
        Scene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, false);
        const float share = buttons.transform.Scale().x / 0.8f;
        EXPECT_NEAR(host::RectTransform::Of(&bar)->Height(), 165.6f + 181.4f * share, 0.01f);
        EXPECT_NEAR(host::RectTransform::Of(&buttons)->AnchoredPosition().x, 100 * share, 0.01f);
    }
    app.PlayFor(0.3);
    EXPECT_TRUE(panel.IsActive()) << "while it moves, nothing else happens";
    EXPECT_TRUE(blocker());
    finger.Tap(Vector2(300, 700));
    app.PlayFor(0.3);
    EXPECT_FALSE(panel.IsActive());

    Scene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    app.PlayFor(0.1);
    panel.GetNode().SetActive(false);
    panel.GetNode().SetActive(true);
    EXPECT_FALSE(panel.IsActive()) << "whoever comes back from another screen finds it closed";
    EXPECT_NEAR(host::RectTransform::Of(&bar)->Height(), 165.6f, 0.01f);
    Scene().ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, true);
    EXPECT_TRUE(panel.IsActive()) << "and can open it again";
}

TEST_F(Home, AnInterruptedBattleIsResumedOrGivenUp) {
    std::string sent;
    const auto deliver =
        std::exchange(Service<ServerLink>().deliver,
                      [&](InnerGamePacketType, const MessageBody& body) { sent = Hex(body); });
    const auto answer = [&](int32_t battle, const char* button) {
        Me().SetResumeDungeonID(battle);
        Me().SetResumeDungeonTeam(2);
        HUDController::DismissLoadingHUD();
        ASSERT_TRUE(AskToResumeBattle(*SceneManager::Instance().getScene(), [] {}));
        app.PlayFor(0.5);
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        EXPECT_EQ(Me().ResumeDungeonID(), 0);
    };
    answer(101, "BtnYes");
    EXPECT_EQ(sent,
              "84a77465616d69647802a964756e67656f6e696465a87573656974656d7390a474797065cd03e9");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), 2);
    answer(-1, "BtnNo");
    EXPECT_EQ(sent, "83a377696e00a2687093010101a474797065cd02c5");
    // Nobody can go on with what does not exist.
    Me().SetResumeDungeonID(4711);
    EXPECT_FALSE(AskToResumeBattle(*SceneManager::Instance().getScene(), [] {}));
    EXPECT_EQ(Me().ResumeDungeonID(), 0);

    // The battle is fought by the team that began it.
    Service<ServerLink>().deliver = deliver;
    Service<ServerLink>().underWay.LoseAll();
    Me().Teams().SetLastSelectedTeam(0);
    answer(101, "BtnYes");
    PlayUntil([] { return MainGameMgr::InstanceIfAny() && MainGameMgr::Instance().IsRunning(); });
    std::vector<std::string> fighters;
    for (const ZeqCharacter* const one :
         MainGameMgr::Instance().GetBattle().GetTeam(Def::TeamSide::Player).GetBothCharacters()) {
        fighters.push_back(one->UID());
    }
    EXPECT_THAT(fighters, testing::ElementsAreArray(Me().Teams().GetTeam(2)->GetMembers()));
}

TEST_F(Home, SettingsCountOnceTheyAreConfirmed) {
    const auto& stored = LocalDataMgr::Instance();
    const auto& language = Service<LanguageMgr>();
    const std::string settings = "GameSettingHUD/Bg/";
    const auto open = [&] {
        OpenPopup<GameSettingHUD>();
        app.PlayFor(0.5);
        for (const char* const choice :
             {"LangGroup/TgGroup/Vietnamese", "VfxGroup/TgGroup/tgMid",
              "GlobalInviteGroup/TgGroup/tgClose", "NoticeGroup/TgGroup/tgClose"}) {
            finger.Tap(settings + "Content/" + choice);
        }
        for (const char* const group : {"BgmGroup", "SfxGroup"}) {
            Service<host::Scenes>()
                .FindPath(settings + "Content/" + group + "/SettingSlider")
                ->Get<host::Slider>()
                ->SetValue(0.25f);
        }
        Shoot("Settings");
    };
    open();
    EXPECT_FALSE(Service<LobbyController>().IsGlobalInviteOn()) << "this counts at once";
    finger.Tap(settings + "BtnCloseHUD");
    app.PlayFor(0.2);
    EXPECT_EQ(stored.BgmVolume, 1);
    EXPECT_TRUE(stored.IsGlobalInviteOn && stored.Notification);
    EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_EN);
    EXPECT_TRUE(Service<LobbyController>().IsGlobalInviteOn());
    open();
    auto& sounds = Service<host::Sounds>();
    EXPECT_TRUE(sounds.MusicVolume() == 0.25f && sounds.Volume() == 0.25f);
    HUDController::Instance().findHUD<GameSettingHUD>()->GetNode().Destroy();
    app.PlayFor(0.1);
    EXPECT_TRUE(sounds.MusicVolume() == 1 && sounds.Volume() == 1)
        << "the popup went with its scene";
    open();
    const auto confirm = [&] {
        finger.Tap(settings + "Buttons/BtnConfirm");
        EXPECT_TRUE(stored.BgmVolume == 0.25f && stored.SfxVolume == 0.25f);
        EXPECT_EQ(stored.QualityLevel, 1);
        EXPECT_FALSE(stored.IsGlobalInviteOn || stored.Notification);
        EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_Vietnamese);
        app.PlayFor(0.5);
    };
    confirm();
    Shoot("Vietnamese");
    // Who only looks changes nothing.
    OpenPopup<GameSettingHUD>();
    app.PlayFor(0.5);
    confirm();
}

TEST_F(Home, TheNameChangesWhenTheServerAgrees) {
    OpenPopup<AccountEditHUD>();
    app.PlayFor(0.5);
    Shoot("Name");
    auto& field = *Service<host::Scenes>()
                       .FindPath("AccountEditHUD/Bg/Content/txtPlayerName/InputField")
                       ->Get<host::InputField>();
    EXPECT_EQ(field.GetText(), "Ada");
    for (const char* const refused : {"   ", ""}) {
        field.SetText(refused);
        finger.Tap("AccountEditHUD/Bg/BtnConfirm");
        app.PlayFor(0.5);
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        app.PlayFor(0.5);
    }
    // The field has the keys again.
    Service<host::Input>().Type("Bea");
    Service<host::Input>().Type(host::Key::Enter);
    PlayUntil([] { return Me().Alias() == "Bea"; });
}

TEST_F(Home, GreetingsComeOneAfterTheOther) {
    auto mail = std::make_shared<Mail>();
    mail->title = MailsManager::MailDailyRewardTitle;
    mail->parameters = {"3"};
    Service<DailyRewardManager>().CheckDailyBonus({mail});
    NewsManager::Instance().IsShowDidToday = false;
    finger.Tap("UIHolder/HomeDefaultLayer/BtnSetting");
    app.PlayFor(2);
    Scene().IUIButtonClicked(*host::CreateNode<UIButton>("BtnHome").Get<UIButton>(), {});
    app.PlayFor(2);
    const auto looks = Popup()->GetNode().GetAllBelow<UIImageText>();
    ASSERT_EQ(looks.size(), 7u);
    Shoot("Bonus");
    std::string days;
    for (const UIImageText* const gift : looks) {
        days += gift->GetNode().Find("txtGot")->IsActive()   ? 'x'
                : gift->GetNode().Find("imgGet")->IsActive() ? 'o'
                                                             : '.';
    }
    EXPECT_EQ(days, "xxo....");
    finger.Tap("DailyLoginBonus/Bg/BtnCloseHUD");
    app.PlayFor(1);
    ASSERT_TRUE(Popup());
    EXPECT_EQ(Popup()->GetNode().Name(), "GameNewsHUD");
}

TEST_F(Home, AShortLoginWeekShowsNoDaysThatItLacks) {
    Json tables = ReadStaticData();
    tables["dailyRewardData"].erase(5);
    tables["dailyRewardData"].erase(5);
    Service<StaticDataContainer>().Replace(tables);
    Service<PopupLink>().show({.kind = PopupRequest::Kind::Custom, .rsc = "DailyLoginBonus"});
    app.PlayFor(1);
    Shoot("short-week");
    const host::Node& card = *Popup()->GetNode().Find("Bg");
    const auto isShown = [](const UIImageText* gift) { return gift->GetNode().IsActive(); };
    EXPECT_EQ(std::ranges::count_if(card.GetAllBelow<UIImageText>(), isShown), 5);
    EXPECT_LT(host::RectTransform::Of(&card)->Height(), 700) << "it has no hole";
}

TEST_F(Home, TheFirstLoginOfADayBringsItsGift) {
    {
        practice::Accounts accounts(folder / "accounts");
        practice::Account& account = accounts.Change(Me().UniqueIdentitifer());
        --account.rewardDay;
        accounts.Save(account);
    }
    game.LogInAgain();
    PlayUntil([] { return Popup() && Popup()->GetNode().Name() == "DailyLoginBonus"; });
    game.LogInAgain();
    app.PlayFor(2);
    EXPECT_FALSE(Popup() && Popup()->GetNode().Name() == "DailyLoginBonus");
}

TEST_F(Home, TheNextDayBeginsByItself) {
    Me().SetAggressionCount(0);
    LetTimePass(24 * 3600);
    PlayUntil([] { return Popup() && Popup()->GetNode().Name() == "DailyLoginBonus"; });
    EXPECT_GT(Me().AggressionCount(), 0);
    EXPECT_FALSE(Me().Quests().getDailyQuests().empty());
    for (const auto& quest : Me().Quests().getDailyQuests()) EXPECT_FALSE(quest->isExpire());
}

TEST_F(Home, ADayThatBeganElsewhereIsThereOnTheWayBack) {
    constexpr int64_t day = ServerTime::secondsPerDay, halfAnHour = 1800;
    Me().SetAggressionCount(0);
    Leave();
    LetTimePass(static_cast<double>(day - practice::Now() % day + halfAnHour));
    GoTo("Home");
    PlayUntil([] { return Me().AggressionCount() > 0; });
}

TEST_F(Home, CaptivesComeHomeWhenTheirTimeIsOver) {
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
    bool isEndKnown = false;
    const auto hearing = NotificationHelper::Instance().On(
        NotificationDef::kEventSearchResqueResponse, [&] { isEndKnown = true; });
    game.LogInAgain();
    PlayUntil([&] { return isEndKnown; });
    const auto status = [&] { return Me().Ruvos().getRuvo(captive->UID())->Status(); };
    EXPECT_EQ(status(), RuvoStatus::kKidnapped);
    LetTimePass(hour);
    PlayUntil([&] { return status() == RuvoStatus::kLocateUnknown; });
}

TEST_F(AtHome, NewEventsAreFetchedOnceTheKnownOnesAreOver) {
    const auto tables = host::ReadFile("assets/bundles/staticdata/data.json~");
    Service<StaticDataContainer>().Replace(
        ParseJson(practice::WithEventTurns(tables.value(), practice::Now()), "tables"));
    Enter();
    const auto popup = [] { return Service<host::Scenes>().FindComponent<HUD>(); };
    // Each takes a week.
    LetTimePass((7 * CountEvents() + 1) * 24 * 3600);
    PlayUntil([&] { return popup() && popup()->GetNode().Name() == "TroviHUD"; });
    app.PlayFor(0.5);
    Shoot("NewEvents");
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    PlayUntil([] { return !NetworkHelper::Instance().isConnected(); });
    EXPECT_TRUE(NetworkHelper::Instance().IsDisconnectBySelf()) << "the title follows";
    Service<ProfileManager>().clear();
    game.LogInAgain();
    app.PlayFor(2);
    EXPECT_FALSE(popup() && popup()->GetNode().Name() == "TroviHUD") << "these are the newest";
}

TEST_F(AtHome, EachEventIsAnnouncedByAName) {
    constexpr int32_t hunt = 1001, challenge = 1002, games = 1003;
    const std::pair<int32_t, const char*> names[] = {{hunt, "home/eventTitle/type/0"},
                                                     {challenge, "home/eventTitle/type/1"},
                                                     {games, "dungeon/chapter/1003"}};
    Enter(HasPlayedForWeeks);
    const auto text = [](const char* path) {
        return Service<host::Scenes>()
            .FindPath(std::string("UIHolder/HomeDefaultLayer/BtnMaze/Container/") + path)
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
        Shoot("Event" + std::to_string(chapter));
        EXPECT_EQ(text("Drop/DropTtite"), LanguageMgr::getText(name));
        EXPECT_EQ(text("Drop/DropRate"), "25%") << "of what each event gives besides";
        EXPECT_EQ(text("ProgressBg/CompleteRate"), chapter == challenge ? "" : "0%");
    }
}

TEST_F(Home, ArrivalAsksOneThingAfterTheOther) {
    const auto arrive = [&](int32_t battle) {
        UnfinishedEgg egg;
        egg.uid = Me().Ruvos().GetAllRuvo().front()->UID();
        Me().SetLastCoupleRecord(egg);
        Me().SetResumeDungeonID(battle);
        auto mail = std::make_shared<Mail>();
        mail->title = MailsManager::MailDailyRewardTitle;
        mail->parameters = {"3"};
        Service<DailyRewardManager>().CheckDailyBonus({mail});
        NewsManager::Instance().IsShowDidToday = false;
        Leave();
        GoTo("Home");
        app.PlayFor(1);
        std::vector<std::string> asked;
        for (int i = 0; i < 9 && Popup(); ++i) {
            EXPECT_EQ(Service<host::Scenes>().FindComponents<HUD>().size(), 1u);
            const host::Node* const title = Popup()->GetNode().Find("Bg/Title");
            const bool isQuestion = Popup()->GetNode().Name() == "TroviHUD" && title;
            asked.push_back(isQuestion ? title->Get<UIText>()->GetText()
                                       : Popup()->GetNode().Name());
            Popup()->Dismiss();
            app.PlayFor(2);
        }
        return asked;
    };
    const std::string battle = LanguageMgr::getText("common/dungeon/resume/title"),
                      egg = LanguageMgr::getText("popup/reroll/resume/title");
    EXPECT_THAT(arrive(101), testing::ElementsAre(battle, "DailyLoginBonus", "GameNewsHUD"));
    EXPECT_THAT(arrive(0), testing::ElementsAre(egg, "DailyLoginBonus", "GameNewsHUD"));
}

TEST_F(Home, CreaturesWanderForTenMinutesAndKeepTheirDistance) {
    const auto& creatures = NavCharacterManager::Instance();
    const auto& ground = *Service<host::Scenes>().FindComponent<WalkableGround>();
    ASSERT_EQ(creatures.Agents().size(), 6u);
    const int nodes = LiveNodes();
    std::size_t memory = 0;
    // The town alone, so that it does not take long.
    Scene().GetUIHolder().GetNode().SetActive(false);
    Service<host::Scenes>().FindPath("Home/TopUIHolder")->SetActive(false);
    std::vector<float> walked(6);
    std::vector<Vector3> before(6);
    for (int frame = 0; frame < 600 * 10; ++frame) {
        app.Frame(0.1);
        // What is made at its first use is there by then.
        if (frame == 600) memory = UsedMemory();
        // Now and then all want to the same place, but in the last minutes nobody calls them.
        const bool isCalled = frame < 420 * 10;
        if (isCalled && frame % 300 == 0) NavCharacterManager::Instance().WanderTo({-2, 0, 1}, 10);
        for (std::size_t i = 0; i < 6; ++i) {
            const Vector3 place = creatures.Agents()[i].agent->GetNode().transform.WorldPosition();
            ASSERT_TRUE(ground.FindClosest(place, 0.001f)) << "at second " << frame / 10;
            if (!isCalled) walked[i] += glm::distance(place, before[i]);
            before[i] = place;
            for (std::size_t other = 0; other < i; ++other) {
                const float room = glm::distance(place, before[other]);
                const auto& agents = creatures.Agents();
                ASSERT_GE(room, agents[i].agent->radius + agents[other].agent->radius)
                    << "at second " << frame / 10;
            }
        }
    }
    for (const float way : walked) EXPECT_GT(way, 1);
    EXPECT_EQ(LiveNodes(), nodes);
    EXPECT_LT(UsedMemory(), memory + 100'000);
}

TEST_F(Home, NobodyStandsLargeBeforeTheCamera) {
    CameraLerp& eye = MenuScene3D::Instance().CameraController();
    eye.SetEnabled(false);
    const host::Node& creature = NavCharacterManager::Instance().Agents()[0].agent->GetNode();
    for (const auto& [distance, presence] : {std::pair(20, 1), std::pair(3, 0), std::pair(8, 1)}) {
        eye.GetNode().transform.SetWorldPosition(creature.transform.WorldPosition() -
                                                 Vector3(0, 0, distance));
        app.Frame();
        EXPECT_EQ(creature.Get<host::ModelRenderer>()->presence, presence) << distance;
    }
}

}  // namespace
}  // namespace ruvo
