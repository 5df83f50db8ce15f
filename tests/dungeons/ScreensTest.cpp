#include <gmock/gmock.h>

#include "app/model/LocalDataMgr.h"
#include "creatures/SkillDetailHUD.h"
#include "definitions/ServerTime.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/chapters/DungeonGridViewItem.h"
#include "dungeons/chapters/DungeonSelectLayer.h"
#include "dungeons/chapters/HUDDungeonRewardInfo.h"
#include "dungeons/missions/UIGameMissionLayer.h"
#include "player/model/ProfileManager.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/requests/Requests.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/Seen.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

struct DungeonScreens : GameWithServer {
    /// Returns the list index of a story chapter. Event chapters come first.
    static int StoryChapter(int number) { return CountEventChapters() + number - 1; }

    void OpenList(const Dictionary& data = {}) {
        Open<DungeonSelectLayer>("DungeonSelectLayer", data);
        FindList();
    }
    /// Opens the list, and waits until it has scrolled to a chapter. `id` is the chapter's ID.
    void OpenListAt(int32_t id) {
        OpenList({{DungeonSelectLayer::kOpenDungeon, id}});
        app.RunFor(2);
    }
    /// Finds the list on the current screen.
    void FindList() {
        const auto& screens = SceneManager::Instance().getScene()->GetUIHolder();
        list = screens.Current()->GetNode().GetInChildren<VExpandGridView>();
    }
    /// Returns the titles of the visible chapters.
    std::vector<std::string> GetTitles() const {
        std::vector<std::string> titles;
        for (int i = 0; auto* const cell = list->GetCell(i); ++i) {
            titles.push_back(cell->GetNode().Find("Content/Title/Label")->Get<UIText>()->GetText());
        }
        return titles;
    }
    std::vector<std::string> GetTitlesFromTop() {
        list->ScrollToIdx(0);
        app.RunFor(0.5);
        return GetTitles();
    }
    const host::Node& GetLevelRow(int chapter, int level) const {
        return *list->GetCell(chapter)->GetNode().Find(
            "SubContent/Container/SubDungeonGridViewItem" + std::to_string(level));
    }
    /// Returns the symbols next to a level.
    std::vector<std::string> GetLevelSymbols(int chapter, int level) const {
        std::vector<std::string> symbols;
        for (const auto& [path, name] : {std::pair("Score/ImgStar/Image", "first star"),
                                         {"Score/ImgStar (1)/Image", "second star"},
                                         {"Score/ImgStar (2)/Image", "third star"},
                                         {"Clear", "completed"},
                                         {"Lock", "locked"}}) {
            if (GetLevelRow(chapter, level).Find(path)->IsActive()) symbols.emplace_back(name);
        }
        return symbols;
    }
    /// Expands a chapter.
    void TapChapter(int chapter) {
        finger.Tap(*list->GetCell(chapter)->GetNode().Find("Content"));
        app.RunFor(2);
    }
    void TapLevel(int chapter, int level) {
        finger.Tap(GetLevelRow(chapter, level));
        app.RunFor(2);
    }
    /// Taps a button that leads to another screen.
    void TapAndWait(std::string_view path) {
        finger.Tap(path);
        app.RunFor(2);
    }

    static bool IsInScene(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }
    /// Waits for the end of an automatic battle, and closes its result screen.
    void FinishBattle() {
        constexpr int maxSeconds = 300;
        for (int i = 0; i < maxSeconds && !IsInScene("Home"); ++i) {
            app.RunFor(1);
            finger.Tap(Vector2(352, 900));
        }
        ASSERT_TRUE(IsInScene("Home"));
        app.RunFor(3);
    }

    VExpandGridView* list = nullptr;
};

TEST_F(DungeonScreens, LevelsAreUnlockedOneByOne) {
    constexpr int32_t firstLevel = 101;
    constexpr int32_t secondLevel = 102;
    StartGame([](practice::Account& account) {
        constexpr int32_t victory = 1, firstStar = 2, thirdStar = 8;
        account.profile.completedDungeons->push_back(
            {firstLevel, {{victory | firstStar | thirdStar}}});
    });
    OpenList();
    const int chapter = StoryChapter(1);
    ASSERT_EQ(GetTitles().at(static_cast<std::size_t>(chapter)), "Dandelion Meadow");
    TapChapter(chapter);
    EXPECT_THAT(GetLevelSymbols(chapter, 0), ElementsAre("first star", "third star", "completed"));
    EXPECT_THAT(GetLevelSymbols(chapter, 1), IsEmpty());
    EXPECT_THAT(GetLevelSymbols(chapter, 2), ElementsAre("locked"));

    // Only unlocked levels can be selected.
    auto& settings = LocalDataMgr::Instance();
    settings.LastSelectDungeonId = 0;
    settings.SetLastSelectedDungeonChapter(2);
    TapLevel(chapter, 2);
    EXPECT_EQ(settings.LastSelectDungeonId, 0) << "a locked level was opened";
    TapLevel(chapter, 1);
    EXPECT_EQ(settings.LastSelectDungeonId, secondLevel);
    EXPECT_EQ(settings.LastSelectedDungeonChapter(), 1);
}

TEST_F(DungeonScreens, ListUpdatesWhenNextEventStarts) {
    // Only one event is open at a time.
    Service<StaticDataContainer>().Replace(
        ParseJson(practice::AddEventSchedule(ReadStaticData().dump(), practice::Now()), "tables"));
    constexpr int event = 0;
    constexpr int storyChapter = 1;
    StartGame();
    OpenList();
    const std::vector<std::string> previousTitles = GetTitlesFromTop();
    TapChapter(storyChapter);

    const int64_t now = practice::Now();
    const int64_t secondsLeft = practice::GetNextEventStart(now) - now;
    SkipSeconds(static_cast<double>(secondsLeft - 5));
    app.RunFor(1);
    EXPECT_EQ(GetTitlesFromTop().at(event), previousTitles.at(event)) << "the event isn't over yet";
    EXPECT_TRUE(list->IsExpanded(storyChapter));

    app.RunFor(6);
    const std::vector<std::string> currentTitles = GetTitlesFromTop();
    EXPECT_NE(currentTitles.at(event), previousTitles.at(event));
    // The other chapters stay as they were, since the player may be about to choose a level.
    EXPECT_EQ(currentTitles.at(storyChapter), previousTitles.at(storyChapter));
    EXPECT_TRUE(list->IsExpanded(storyChapter));
}

TEST_F(DungeonScreens, LastChapterStaysAboveBottomInset) {
    StartGame();
    constexpr float topInset = 36, bottomInset = 18;
    Service<host::Screen>().SetSafeAreaInsets({0, topInset, 0, bottomInset});
    Service<host::Screen>().Resize({360, 800});
    constexpr int lastChapter = 8;
    constexpr int lastLevel = 7;
    OpenListAt(lastChapter);
    EXPECT_GE(ScreenBounds(GetLevelRow(StoryChapter(lastChapter), lastLevel)).min.y, bottomInset);
}

TEST_F(DungeonScreens, BattleStartsAndReturnsToList) {
    StartGame();
    const int32_t coins = Me().Money();
    const int chapter = StoryChapter(1);
    OpenList();
    TapChapter(chapter);
    TapLevel(chapter, 0);
    LocalDataMgr::Instance().BattleAuto = true;
    finger.Tap("UIHolder/TeamSelectLayer/Container/btnFight");
    RunUntil([] { return IsInScene("MainGame2"); });
    FinishBattle();

    ASSERT_EQ(Current(), "DungeonSelectLayer");
    FindList();
    TapChapter(chapter);
    EXPECT_THAT(GetLevelSymbols(chapter, 0), Contains("completed"));
    EXPECT_THAT(GetLevelSymbols(chapter, 1), IsEmpty());
    EXPECT_GT(Me().Money(), coins);
}

TEST_F(DungeonScreens, OnlyOpenChaptersAreListed) {
    StartGame();
    constexpr int32_t littleGames = 1003;
    const auto& event = **Service<StaticDataContainer>().GetDungeonChapterData().Find(littleGames);
    const auto getTitlesAt = [&](int64_t time) {
        Service<ServerTime>().UpdateServerTime(time);
        OpenList();
        return GetTitles();
    };
    EXPECT_THAT(getTitlesAt(event.endTime),
                AllOf(Contains("Dandelion Meadow"), Not(Contains("The Little Games"))));
    EXPECT_THAT(getTitlesAt(event.startTime), Contains("The Little Games"));
    EXPECT_THAT(getTitlesAt(event.startTime - 1), IsEmpty()) << "all chapters start together";
}

TEST_F(DungeonScreens, EggLevelsShowNumberAndChance) {
    StartGame();
    constexpr int32_t eggHunt = 1001;
    OpenListAt(eggHunt);
    const auto getTitle = [&](int level) {
        constexpr int eggHuntIndex = 0;
        return GetLevelRow(eggHuntIndex, level).Find("Title")->Get<UIText>()->GetText();
    };
    EXPECT_EQ(getTitle(0), "1. Egg chance: 25%");
    EXPECT_THAT(getTitle(1), testing::StartsWith("2. "));
}

TEST_F(DungeonScreens, RequestedChapterIsExpanded) {
    StartGame();
    constexpr int requestedChapter = 7;
    OpenListAt(requestedChapter);
    const int chapter = StoryChapter(requestedChapter);
    EXPECT_TRUE(list->IsExpanded(chapter));
    EXPECT_THAT(GetLevelSymbols(chapter, 0), IsEmpty());
    EXPECT_THAT(GetLevelSymbols(chapter, 1), ElementsAre("locked"));
}

TEST_F(DungeonScreens, ScrollPositionIsKeptUnlessOpenedFromHome) {
    StartGame();
    constexpr int lowerChapter = 7;
    OpenListAt(lowerChapter);
    const auto isAtTop = [&] { return list->GetCell(0) != nullptr; };

    TapLevel(StoryChapter(lowerChapter), 0);
    TapAndWait("UIHolder/TeamSelectLayer/AnimatedTitle/BtnClose");
    EXPECT_FALSE(isAtTop());

    TapAndWait("UIHolder/DungeonSelectLayer/BtnHome");
    finger.Tap("UIHolder/HomeDefaultLayer/BtnMaze");
    RunUntil([] { return Current() == "DungeonSelectLayer"; });
    app.RunFor(2);
    EXPECT_TRUE(isAtTop()) << "the badge in the town refers to the first chapter";
}

struct RewardPopup : GameWithServer {
    void OpenFor(const DungeonLevelData& level) {
        popup =
            &OpenPopup<HUDDungeonRewardInfo>({{HUDDungeonRewardInfo::kDungeon, &level}})->GetNode();
        app.RunFor(1);
    }
    /// Fails if the close button doesn't work.
    void Close() {
        finger.Tap("DungeonRewardInfoHUD/bg/BtnCloseHUD");
        app.RunFor(1);
        EXPECT_FALSE(HUDController::Instance().AnyAlert());
    }
    const host::Node& FindPart(std::string_view path) const { return *popup->Find(path); }

    const host::Node* popup = nullptr;
};

TEST_F(RewardPopup, ListsRewardsOfLevel) {
    StartGame();
    constexpr int32_t levelWithFirstRewards = 105;
    const DungeonLevelData& level =
        *Service<StaticDataContainer>().GetDungeonLevelDataByID(levelWithFirstRewards);
    OpenFor(level);
    EXPECT_EQ(FindPart("bg/View/Content/FixRewardGroup/Exp/content").Get<UIText>()->GetText(),
              Format("+{0:N0}", level.rewardExp));
    EXPECT_EQ(FindPart("bg/View/Content/FirstRewardGroup/Container").ChildCount(), 2);
    EXPECT_EQ(FindPart("bg/View/Content/RandomRewardGroup/Items").ChildCount(),
              std::ssize(level.rewardItems) - 1)
        << "coins are shown above the list, not in it";
    Close();
}

TEST_F(RewardPopup, HasRoomForManyRewards) {
    StartGame();
    DungeonLevelData level;
    level.firstReward = {38, 13, 12, 18, 25, 34, 20};
    level.rewardItems = {15, 16, 17, 18, 19, 20, 21, 22, 23, 24};
    OpenFor(level);

    // The rewards for the first victory are within their background.
    const Rect background = ScreenBounds(FindPart("bg/View/Content/FirstRewardGroup/Ground"));
    const host::Node& firstRewards = FindPart("bg/View/Content/FirstRewardGroup/Container");
    EXPECT_EQ(firstRewards.ChildCount(), 7);
    for (int i = 0; i < firstRewards.ChildCount(); ++i) {
        const Rect reward = ScreenBounds(firstRewards.Child(i));
        constexpr float tolerance = 0.01f;
        EXPECT_TRUE(background.Contains(reward.min + tolerance)) << "reward " << i;
        EXPECT_TRUE(background.Contains(reward.max - tolerance)) << "reward " << i;
    }

    // The player can scroll to the last of the other rewards.
    const Rect view = ScreenBounds(FindPart("bg/View"));
    for (int i = 0; i < 3; ++i) {
        finger.Press(view.Center());
        finger.MoveBy({0, view.Height() / 2});
        finger.Release();
    }
    app.RunFor(1);
    const host::Node& otherRewards = FindPart("bg/View/Content/RandomRewardGroup/Items");
    ASSERT_EQ(otherRewards.ChildCount(), 10);
    constexpr float tolerance = 1;
    EXPECT_TRUE(view.Contains(ScreenBounds(otherRewards.Child(9)).min + tolerance));
    // The close button has stayed in place.
    Close();
}

struct MissionScreen : GameWithServer {
    struct DailyMission {
        int32_t id;
        QuestState state;
        int32_t progress = 0;
        bool hasExpired = false;
    };
    /// Opens the screen after changing some of the player's daily missions.
    void OpenWith(const std::vector<DailyMission>& missions) {
        StartGame([&](practice::Account& account) {
            practice::RefreshQuests(account);
            auto& quests = *account.profile.questEvent->front().detail;
            for (const auto& [id, state, progress, hasExpired] : missions) {
                const auto quest = std::ranges::find(quests, id, &MPQuestData::id);
                quest->state = static_cast<int32_t>(state);
                quest->current = progress;
                if (hasExpired) quest->endTime = static_cast<int32_t>(practice::Now());
            }
        });
        auto& screen = Open<UIGameMissionLayer>("GameMissionLayer");
        grid = screen.GetNode().GetInChildren<GridView>();
    }
    /// Taps an object, and waits until popups have opened or closed.
    void Tap(const host::Node& node) {
        finger.Tap(node);
        app.RunFor(1);
    }
    void Tap(std::string_view path) {
        finger.Tap(path);
        app.RunFor(1);
    }
    const host::Node& FindInRow(int row, std::string_view path) const {
        return *grid->GetCell(row)->GetNode().Find(path);
    }
    std::string GetTextInRow(int row, std::string_view path) const {
        return FindInRow(row, path).Get<UIText>()->GetText();
    }
    /// Returns the button that claims a mission's reward, or opens a screen for completing it.
    const host::Node& FindButton(int row) const { return FindInRow(row, "ButtonClaimAnim/btn"); }

    GridView* grid = nullptr;
};

TEST_F(MissionScreen, ListsDailyAndEventMissions) {
    using enum QuestState;
    constexpr bool hasExpired = true;
    OpenWith({{1, kPending, 1},
              {2, kClear, 2, hasExpired},
              {3, kRewarded, 10},
              {4, kPending, 1},
              {5, kClear, 2}});
    // Unclaimed rewards come first, even that of the expired mission, and claimed ones last.
    ASSERT_NE(grid->GetCell(4), nullptr) << "a mission is missing";
    std::vector<std::string> progress;
    for (int row = 0; row < 5; ++row)
        progress.push_back(GetTextInRow(row, "SliderProgress/UIText"));
    EXPECT_THAT(progress, ElementsAre("2 / 2", "2 / 2", "1 / 2", "1 / 3", "10 / 10"));
    EXPECT_FALSE(FindButton(4).IsActive()) << "this reward has been claimed";

    // Tapping a reward shows its description.
    Tap(FindInRow(3, "ItemLocator"));
    auto& bubble = *HUDController::Instance().findHUD<SkillDetailHUD>();
    EXPECT_THAT(bubble.GetNode().Find("Bg/Image/Disc")->Get<UIText>()->GetText(),
                testing::HasSubstr("Lucky clover × 3"));
    bubble.Dismiss();
    app.RunFor(0.5);

    // Event missions have their own tab.
    Tap("UIHolder/GameMissionLayer/Tabs/TgChallenge");
    EXPECT_EQ(GetTextInRow(0, "Title/UIText"), "Egg Hunt");
}

TEST_F(MissionScreen, MessageExplainsWhyRewardCannotBeClaimed) {
    // The reward is another invasion, but the player already has the maximum number.
    constexpr int32_t mission = 4, battleHorn = 23;
    Json tables = ReadStaticData();
    tables["quests"][mission]["rewardId"] = {battleHorn};
    Service<StaticDataContainer>().Replace(tables);
    OpenWith({{mission, QuestState::kClear, 2}});
    finger.Tap(FindButton(0));
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    app.RunFor(0.5);
    const host::Node& popup = HUDController::Instance().findHUD<CommonHUD>()->GetNode();
    EXPECT_EQ(popup.Find("Bg/ContentContainer/Container/Text")->Get<UIText>()->GetText(),
              LanguageMgr::getText("error/code/122"));

    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(FindButton(0).IsActive()) << "the reward can't be claimed later";
}

TEST_F(MissionScreen, ClaimedMissionMakesWayForNextOne) {
    constexpr int32_t missionWithGems = 2;
    OpenWith({{missionWithGems, QuestState::kClear, 2}});
    const int32_t gems = Me().Gems();
    finger.Tap(FindButton(0));
    RunUntil([&] { return Me().Gems() > gems; });
    app.RunFor(1);
    Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(FindInRow(4, "txtComplete").IsActive()) << "the mission is now the last of five";
    EXPECT_EQ(Me().Gems(), game.ServerAccount().profile.gems);

    // The first row now has a mission that requires victories on adventures.
    finger.Tap(FindButton(0));
    RunUntil([] { return Current() == "DungeonSelectLayer"; });
}

}  // namespace
}  // namespace ruvo
