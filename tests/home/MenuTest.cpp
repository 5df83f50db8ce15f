#include <gmock/gmock.h>

#include <regex>

#include "app/GraphicManager.h"
#include "app/menu/GameSettingHUD.h"
#include "app/model/LocalDataMgr.h"
#include "creatures/items/UIImageText.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "definitions/ServerTime.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/DailyRewardManager.h"
#include "home/HomeDefaultLayer.h"
#include "home/HomeSubButtonPanel.h"
#include "home/ResumeBattle.h"
#include "host/device/AudioPlayer.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "host/ui/InputField.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "social/model/MailsManager.h"
#include "tests/screens/OfflineGame.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "wire/records/ProgressRecords.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct MainMenu : OfflineGame {
    MainMenu() {
        Open(Def::HomeDefaultLayer);
        Open("GameMainMenu");
    }
    static const host::Node& FindTile(const std::string& name) {
        return FindInScreen("ScrollView/Container/" + name);
    }
};

TEST_F(MainMenu, HidesDeveloperToolsFromPlayers) {
    EXPECT_TRUE(FindTile("BtnBackToTitle").IsActive());
    for (const char* const tool : {"BtnLevel", "BtnTransferPet", "BtnFilm"}) {
        EXPECT_FALSE(FindTile(tool).IsActive()) << tool;
    }
}

TEST_F(MainMenu, ShowsMessageIfServerHasNoWebsite) {
    MainApplication::Instance().appConfig.emplace("{}");
    finger.Tap(FindTile("BtnOfficalWebsit"));
    app.RunFor(1);
    EXPECT_TRUE(ObjectExists("TroviHUD"));
}

TEST_F(MainMenu, CloseButtonLeadsBack) {
    TapInScreen("Bg/BtnClose");
    RunUntil([] { return ObjectExists("UIHolder/HomeDefaultLayer"); });
}

/// A fixture for the shield button on the home screen.
struct ShieldButton : OfflineGame {
    ShieldButton() { Open(Def::HomeDefaultLayer); }
    void ProtectFor(int64_t seconds) {
        Me().updateShieldTimeStamp(Service<ServerTime>().NowTicks() + seconds);
        app.RunFor(0.1);
    }
    static const UIText& GetLabel() { return *FindInScreen("Shield/Image/Text").Get<UIText>(); }
    /// Returns the label's text without tags such as "<size=20>".
    static std::string GetVisibleText() {
        return std::regex_replace(GetLabel().GetText(), std::regex("<[^>]*>"), "");
    }

    static constexpr int64_t minute = 60, hour = 60 * minute;
    const std::string inactive = LanguageMgr::getText("home/shield/activate");
};

TEST_F(ShieldButton, ShowsRemainingTime) {
    EXPECT_EQ(GetVisibleText(), inactive);
    constexpr int64_t tolerance = 5;
    ProtectFor(3 * hour + 2 * minute + tolerance);
    EXPECT_EQ(GetVisibleText(), "3h02m");
}

TEST_F(ShieldButton, ChangesColourDuringProtection) {
    const host::Color inactiveColor = GetLabel().GetColor();
    ProtectFor(hour);
    EXPECT_NE(GetLabel().GetColor(), inactiveColor);
}

TEST_F(ShieldButton, ShowsWhenProtectionEnds) {
    ProtectFor(hour);
    EXPECT_NE(GetLabel().GetText(), inactive);
    Service<host::Clock>().Advance(hour + 1);
    app.RunFor(0.1);
    EXPECT_EQ(GetLabel().GetText(), inactive);
}

/// A fixture for the menu at the bottom of the home screen.
struct BottomMenu : OfflineGame {
    BottomMenu() { Open("HomeDefaultOverlay"); }
    static const host::Node& FindInMenu(const std::string& path) {
        return FindInScreen("ZeqBottomMenuLayer/Bg/" + path);
    }
    static bool HasBadge(const std::string& button) {
        return FindInMenu("Buttons/" + button + "/Mark").IsActiveInHierarchy();
    }
};

TEST_F(BottomMenu, ShowsBadgeWhenEggIsReady) {
    constexpr int32_t anySpecies = 2, hour = 3600;
    const auto egg = CreateRuvo("egg", anySpecies, RuvoStatus::kLocateHatch);
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + hour);
    Me().Ruvos().updateRuvos({egg});
    EXPECT_FALSE(HasBadge("BtnCastle"));

    Service<host::Clock>().Advance(hour);
    RunUntil([] { return HasBadge("BtnCastle"); });
}

/// A fixture for the buttons that the bottom menu's castle button reveals.
struct CastleSubmenu : BottomMenu {
    void SetOpen(bool isOpen) {
        submenu.ActiveTeamPanel(HomeSubButtonPanel::SubBtnType::Castle, isOpen);
    }
    void ShowOtherScreenAndReturn() const {
        submenu.GetNode().SetActive(false);
        submenu.GetNode().SetActive(true);
    }
    static bool IsScreenBlocked() { return ObjectExists("UIHolder/Blocker"); }

    static constexpr double openingSeconds = 0.2;
    /// The animation slows down, so most of it is over after half of the time.
    static constexpr float halfTimeProgress = 0.75f;
    HomeSubButtonPanel& submenu = *Service<host::Scenes>().FindComponent<HomeSubButtonPanel>();
    const host::RectTransform& background = *host::RectTransform::Of(&FindInMenu("BotBg"));
    const host::RectTransform& buttons =
        *host::RectTransform::Of(submenu.GetNode().Find("Locator/Buttons"));
};

TEST_F(CastleSubmenu, BlocksScreenUntilTapOutside) {
    EXPECT_FALSE(IsScreenBlocked());
    SetOpen(true);
    app.RunFor(openingSeconds);
    EXPECT_TRUE(submenu.IsActive());
    EXPECT_TRUE(IsScreenBlocked());

    const Vector2 outside(300, 700);
    finger.Tap(outside);
    app.RunFor(openingSeconds);
    EXPECT_FALSE(submenu.IsActive());
    EXPECT_FALSE(IsScreenBlocked());
}

TEST_F(CastleSubmenu, DoesNotOpenWhileMenuIsHidden) {
    submenu.GetNode().SetActive(false);
    SetOpen(true);
    EXPECT_FALSE(IsScreenBlocked());
}

TEST_F(CastleSubmenu, CannotBeClosedWhileItOpens) {
    SetOpen(true);
    app.AdvanceFrame();
    SetOpen(false);
    app.RunFor(openingSeconds);
    EXPECT_TRUE(submenu.IsActive());
}

TEST_F(CastleSubmenu, BackgroundGrowsTogetherWithButtons) {
    constexpr float growth = 181.4f, finalScale = 0.8f;
    const float closedHeight = background.Height();
    SetOpen(true);
    for (const float progress : {halfTimeProgress, 1.0f}) {
        app.RunFor(openingSeconds / 2);
        EXPECT_NEAR(background.Height(), closedHeight + growth * progress, 0.01f);
        EXPECT_NEAR(buttons.GetNode().transform.Scale().x, finalScale * progress, 0.01f);
    }
}

TEST_F(CastleSubmenu, ButtonsMoveRightWhileItOpens) {
    constexpr float distance = 100;
    EXPECT_EQ(buttons.AnchoredPosition().x, 0);
    SetOpen(true);
    app.RunFor(openingSeconds / 2);
    EXPECT_NEAR(buttons.AnchoredPosition().x, distance * halfTimeProgress, 0.1f);
    app.RunFor(openingSeconds / 2);
    EXPECT_NEAR(buttons.AnchoredPosition().x, distance, 0.1f);
}

TEST_F(CastleSubmenu, IsClosedWhenPlayerReturnsFromOtherScreen) {
    const float closedHeight = background.Height();
    SetOpen(true);
    app.RunFor(openingSeconds / 2);
    ShowOtherScreenAndReturn();
    EXPECT_FALSE(submenu.IsActive());
    EXPECT_NEAR(background.Height(), closedHeight, 0.01f);
}

TEST_F(CastleSubmenu, CanBeOpenedAgainAfterInterruption) {
    SetOpen(true);
    app.RunFor(openingSeconds / 2);
    ShowOtherScreenAndReturn();
    SetOpen(true);
    app.RunFor(openingSeconds);
    EXPECT_TRUE(submenu.IsActive());
}

/// A fixture with an interrupted battle.
struct BattleQuestion : OfflineGame {
    BattleQuestion() { Me().SetResumeDungeonTeam(team); }
    /// Asks the player whether to resume a battle. Returns false if that is impossible.
    bool Ask(int32_t battle) {
        Me().SetResumeDungeonID(battle);
        const bool isAsking =
            ShowResumeBattleConfirmation(*SceneManager::Instance().getScene(), [] {});
        app.RunFor(0.5);
        return isAsking;
    }

    static constexpr int32_t firstLevel = 101, team = 2, noBattle = 0;
};

TEST_F(BattleQuestion, ResumesBattleWithItsTeam) {
    ASSERT_TRUE(Ask(firstLevel));
    TapPopupButton("BtnYes");
    EXPECT_THAT(sentRequests, ElementsAre("C2SEnterDungeonRequest"));
    EXPECT_EQ(lastRequestBody, R"({"teamidx":2,"dungeonid":101,"useitems":[],"type":1001})");
    EXPECT_EQ(Me().Teams().LastSelectedTeam(), team);
}

TEST_F(BattleQuestion, AbandonedInvasionIsLost) {
    ASSERT_TRUE(Ask(static_cast<int32_t>(Def::ResumeDungeonMode::Aggression)));
    TapPopupButton("BtnNo");
    EXPECT_THAT(sentRequests, ElementsAre("C2SFinishAggressionRequest"));
    EXPECT_EQ(lastRequestBody, R"({"win":0,"hp":[1,1,1],"type":709})");
}

TEST_F(BattleQuestion, IsAskedOnlyOnce) {
    for (const char* const answer : {"BtnYes", "BtnNo"}) {
        ASSERT_TRUE(Ask(firstLevel));
        TapPopupButton(answer);
        EXPECT_EQ(Me().ResumeDungeonID(), noBattle) << answer;
    }
}

TEST_F(BattleQuestion, IsSkippedIfLevelIsUnknown) {
    constexpr int32_t unknownLevel = 4711;
    EXPECT_FALSE(Ask(unknownLevel));
    EXPECT_EQ(Me().ResumeDungeonID(), noBattle);
}

/// A fixture with the settings popup.
struct SettingsPopup : OfflineGame {
    SettingsPopup() { OpenSettings(); }
    void OpenSettings() {
        OpenPopup<GameSettingHUD>();
        app.RunFor(0.5);
    }
    void ChangeEverything() {
        for (const char* const choice :
             {"LangGroup/TgGroup/Vietnamese", "VfxGroup/TgGroup/tgMid",
              "GlobalInviteGroup/TgGroup/tgClose", "NoticeGroup/TgGroup/tgClose"}) {
            finger.Tap(popupPath + "Content/" + choice);
        }
        for (const char* const group : {"BgmGroup", "SfxGroup"}) {
            Service<host::Scenes>()
                .FindNodeByPath(popupPath + "Content/" + group + "/SettingSlider")
                ->Get<host::Slider>()
                ->SetValue(newVolume);
        }
    }
    void Confirm() const { TapAndWait(popupPath + "Buttons/BtnConfirm"); }
    void ExpectSavedChanges() const {
        EXPECT_EQ(savedSettings.BgmVolume, newVolume);
        EXPECT_EQ(savedSettings.SfxVolume, newVolume);
        EXPECT_EQ(savedSettings.QualityLevel,
                  static_cast<int32_t>(GraphicManager::QualityLevel::MID));
        EXPECT_FALSE(savedSettings.IsGlobalInviteOn);
        EXPECT_FALSE(savedSettings.Notification);
        EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_Vietnamese);
    }

    static constexpr float newVolume = 0.25f;
    const std::string popupPath = "GameSettingHUD/Bg/";
    const LocalDataMgr& savedSettings = LocalDataMgr::Instance();
    const LanguageMgr& language = Service<LanguageMgr>();
    const LobbyController& lobby = Service<LobbyController>();
    const host::AudioPlayer& sounds = Service<host::AudioPlayer>();
};

TEST_F(SettingsPopup, SavesConfirmedChanges) {
    ChangeEverything();
    Confirm();
    ExpectSavedChanges();
}

TEST_F(SettingsPopup, KeepsSavedSettingsIfNothingChanges) {
    ChangeEverything();
    Confirm();
    OpenSettings();
    Confirm();
    ExpectSavedChanges();
}

TEST_F(SettingsPopup, DiscardsUnconfirmedChanges) {
    ChangeEverything();
    TapAndWait(popupPath + "BtnCloseHUD");
    EXPECT_TRUE(savedSettings.IsGlobalInviteOn);
    EXPECT_TRUE(savedSettings.Notification);
    EXPECT_EQ(savedSettings.BgmVolume, 1);
    EXPECT_EQ(language.getLanguage(), LanguageMgr::LanguageType::LANG_EN);
}

TEST_F(SettingsPopup, AppliesVolumeAndInvitationsBeforeConfirmation) {
    ChangeEverything();
    EXPECT_EQ(sounds.MusicVolume(), newVolume);
    EXPECT_EQ(sounds.SoundVolume(), newVolume);
    EXPECT_FALSE(lobby.IsGlobalInviteOn());
}

TEST_F(SettingsPopup, UndoesUnconfirmedChangesWhenDestroyed) {
    ChangeEverything();
    HUDController::Instance().findHUD<GameSettingHUD>()->GetNode().Destroy();
    app.RunFor(0.1);
    EXPECT_EQ(sounds.MusicVolume(), 1);
    EXPECT_EQ(sounds.SoundVolume(), 1);
    EXPECT_TRUE(lobby.IsGlobalInviteOn());
}

/// A fixture with the popup in which players change their name.
struct NamePopup : OfflineGame {
    NamePopup() {
        OpenPopup<AccountEditHUD>();
        app.RunFor(0.5);
    }
    void Confirm(const std::string& name) {
        Service<host::Scenes>()
            .FindNodeByPath("AccountEditHUD/Bg/Content/txtPlayerName/InputField")
            ->Get<host::InputField>()
            ->SetText(name);
        TapAndWait("AccountEditHUD/Bg/BtnConfirm");
    }
    static void CloseWarning() { TapPopupButton("BtnConfirm"); }
};

TEST_F(NamePopup, RejectsBlankNames) {
    for (const char* const blankName : {"   ", ""}) {
        Confirm(blankName);
        EXPECT_TRUE(ObjectExists("TroviHUD")) << "a warning should explain the problem";
        CloseWarning();
    }
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(NamePopup, HasKeyboardFocusAgainAfterBlankName) {
    Confirm("");
    CloseWarning();
    Service<host::Input>().Type("Bea");
    Service<host::Input>().Type(host::Key::Enter);
    app.RunFor(0.5);
    EXPECT_THAT(sentRequests, ElementsAre("C2SChangeName"));
    EXPECT_THAT(lastRequestBody, testing::HasSubstr("Bea"));
}

/// A fixture with the popup that shows the rewards for seven days.
struct DailyRewardPopup : OfflineGame {
    void OpenForDay(int32_t day) {
        auto mail = std::make_shared<Mail>();
        mail->title = MailsManager::MailDailyRewardTitle;
        mail->parameters = {std::to_string(day)};
        Service<DailyRewardManager>().CheckDailyBonus({mail});
        Service<DailyRewardManager>().Trigger();
        app.RunFor(1);
    }
    /// Removes the rewards for all days after the given one.
    static void KeepRewards(std::size_t lastDay) {
        Json tables = ReadStaticData();
        auto& rewards = tables["dailyRewardData"].get_ref<Json::array_t&>();
        rewards.resize(lastDay);
        Service<StaticDataContainer>().Replace(tables);
    }
    static float GetHeight() { return host::RectTransform::Of(&GetCard())->Height(); }
    static const host::Node& GetCard() {
        return *Service<host::Scenes>().FindNodeByPath("DailyLoginBonus/Bg");
    }
    /// Returns the days whose rewards have an active part with this name.
    static std::vector<int32_t> GetDaysWith(const char* part) {
        std::vector<int32_t> days;
        int32_t day = 0;
        for (const UIImageText* const reward : GetCard().GetAllInChildren<UIImageText>()) {
            ++day;
            if (reward->GetNode().Find(part)->IsActiveInHierarchy()) days.push_back(day);
        }
        return days;
    }
};

TEST_F(DailyRewardPopup, MarksReceivedRewards) {
    constexpr int32_t today = 3;
    OpenForDay(today);
    EXPECT_THAT(GetCard().GetAllInChildren<UIImageText>(), testing::SizeIs(7));
    EXPECT_THAT(GetDaysWith("txtGot"), ElementsAre(1, 2));
    EXPECT_THAT(GetDaysWith("imgGet"), ElementsAre(today));
}

TEST_F(DailyRewardPopup, HidesDaysWithoutReward) {
    KeepRewards(5);
    OpenForDay(1);
    EXPECT_THAT(GetDaysWith("Card"), ElementsAre(1, 2, 3, 4, 5));
}

TEST_F(DailyRewardPopup, IsSmallerWithFewerRewards) {
    OpenForDay(1);
    const float fullHeight = GetHeight();
    TapAndWait("DailyLoginBonus/Bg/BtnCloseHUD");
    KeepRewards(5);
    OpenForDay(1);
    EXPECT_LT(GetHeight(), fullHeight);
}

/// A fixture for the button on the home screen that advertises the current event.
struct EventButton : OfflineGame {
    /// Opens the home screen while only this event takes place.
    void OpenDuringEvent(int32_t event) {
        Json tables = ReadStaticData();
        for (Json& row : tables["dungeonChapterData"]) {
            const int32_t id = row["ChapterID"];
            if (Def::IsEventChapter(id) && id != event) row["endTime"] = 1;
        }
        auto& data = Service<StaticDataContainer>();
        data.Replace(tables);
        MPConditionalDungeonData record;
        record.eventGroupId = data.GetActiveEventId();
        record.droprate = 0.1f;
        Me().CompleteDungeon().UpdateConditionalDungeonData({record});
        Open(Def::HomeDefaultLayer);
    }
    static std::string GetText(const std::string& path) {
        return FindInScreen("BtnMaze/Container/" + path).Get<UIText>()->GetText();
    }
    std::string GetTitleDuring(int32_t event) {
        OpenDuringEvent(event);
        return GetText("Drop/DropTtite");
    }
    std::string GetProgressDuring(int32_t event) {
        OpenDuringEvent(event);
        return GetText("ProgressBg/CompleteRate");
    }

    static constexpr int32_t hunt = 1001, challenge = 1002, games = 1003;
};

TEST_F(EventButton, ShowsTitleOfEvent) {
    EXPECT_EQ(GetTitleDuring(hunt), LanguageMgr::getText("home/eventTitle/type/0"));
    EXPECT_EQ(GetTitleDuring(challenge), LanguageMgr::getText("home/eventTitle/type/1"));
    EXPECT_EQ(GetTitleDuring(games), LanguageMgr::getText("dungeon/chapter/1003"));
}

TEST_F(EventButton, ShowsChanceOfExtraReward) {
    OpenDuringEvent(hunt);
    EXPECT_EQ(GetText("Drop/DropRate"), "10%");
}

TEST_F(EventButton, ShowsProgressExceptInChallenge) {
    EXPECT_EQ(GetProgressDuring(hunt), "0%");
    EXPECT_EQ(GetProgressDuring(challenge), "");
    EXPECT_EQ(GetProgressDuring(games), "0%");
}

}  // namespace
}  // namespace ruvo
