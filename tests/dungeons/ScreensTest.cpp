#include <gmock/gmock.h>

#include "app/model/LocalDataMgr.h"
#include "creatures/SkillDetailHUD.h"
#include "definitions/ServerTime.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/chapters/DungeonSelectLayer.h"
#include "dungeons/chapters/HUDDungeonRewardInfo.h"
#include "dungeons/missions/UIGameMissionLayer.h"
#include "player/model/ProfileManager.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/requests/Requests.h"
#include "tests/dungeons/Messages.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/Seen.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;

/// A fixture for the list of chapters. Tapping a chapter shows its levels.
struct ChapterList : GameWithServer {
    static constexpr int32_t eggHunt = 1001, littleGames = 1003;
    /// The list index of the egg hunt.
    static constexpr int eggHuntIndex = 0;
    /// The bits of a level's result.
    static constexpr int32_t victory = 1, firstStar = 2, thirdStar = 8;

    static void SetResultOfFirstLevel(practice::Account& account, int32_t result) {
        constexpr int32_t firstLevel = 101;
        account.profile.completedDungeons->push_back({firstLevel, {{result}}});
    }
    /// Returns the list index of a story chapter. Event chapters come first.
    static int StoryChapter(int number) { return CountEventChapters() + number - 1; }

    void OpenList(const Dictionary& data = {}) {
        Open<DungeonSelectLayer>("DungeonSelectLayer", data);
        FindList();
    }
    /// Opens the list, and waits until it has scrolled to the chapter with this ID.
    void OpenListAt(int32_t chapterId) {
        OpenList({{DungeonSelectLayer::kOpenDungeon, chapterId}});
        app.RunFor(2);
    }
    void OpenListAtTime(int64_t time) {
        Service<ServerTime>().UpdateServerTime(time);
        OpenList();
    }
    /// Waits until the game has returned to the list.
    void WaitForList() {
        RunUntil([] { return Current() == "DungeonSelectLayer"; });
        FindList();
    }
    /// Finds the list on the current screen.
    void FindList() {
        const auto& screens = SceneManager::Instance().getScene()->GetUIHolder();
        list = screens.Current()->GetNode().GetInChildren<VExpandGridView>();
    }
    /// Taps an object, and waits until animations and transitions have ended.
    template <class Target>
    void Tap(const Target& target) {
        finger.Tap(target);
        app.RunFor(2);
    }
    void TapChapter(int chapter) { Tap(*list->GetCell(chapter)->GetNode().Find("Content")); }
    void TapLevel(int chapter, int level) { Tap(GetLevelRow(chapter, level)); }

    /// Fights an automatic battle against the first enemies, and returns to the list.
    void WinBattle() {
        constexpr Vector2 resultButton{352, 900};
        const auto isInScene = [](std::string_view name) {
            const auto& scenes = SceneManager::Instance();
            return !scenes.IsLoading() && scenes.getCurrentSceneName() == name;
        };
        LocalDataMgr::Instance().BattleAuto = true;
        finger.Tap("UIHolder/TeamSelectLayer/Container/btnFight");
        RunUntil([&] { return isInScene("MainGame2"); });
        RunUntil([&] {
            app.RunFor(1);
            finger.Tap(resultButton);
            return isInScene("Home");
        });
        WaitForList();
    }

    /// Whether the first chapter is visible.
    bool IsAtTop() const { return list->GetCell(0); }
    /// Returns the titles of the visible chapters.
    std::vector<std::string> GetTitles() const {
        std::vector<std::string> titles;
        for (int i = 0; auto* const cell = list->GetCell(i); ++i) {
            titles.push_back(cell->GetNode().Find("Content/Title/Label")->Get<UIText>()->GetText());
        }
        return titles;
    }
    const host::Node& GetLevelRow(int chapter, int level) const {
        return *list->GetCell(chapter)->GetNode().Find(
            "SubContent/Container/SubDungeonGridViewItem" + std::to_string(level));
    }
    std::string GetLevelTitle(int chapter, int level) const {
        return GetLevelRow(chapter, level).Find("Title")->Get<UIText>()->GetText();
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

    VExpandGridView* list = nullptr;
};

TEST_F(ChapterList, LevelsAreUnlockedOneByOne) {
    StartGameWithoutTown(
        [](practice::Account& account) { SetResultOfFirstLevel(account, victory); });
    OpenList();
    const int chapter = StoryChapter(1);
    TapChapter(chapter);
    EXPECT_THAT(GetLevelSymbols(chapter, 0), ElementsAre("completed"));
    EXPECT_THAT(GetLevelSymbols(chapter, 1), IsEmpty());
    EXPECT_THAT(GetLevelSymbols(chapter, 2), ElementsAre("locked"));
}

TEST_F(ChapterList, ShowsEarnedStars) {
    StartGameWithoutTown([](practice::Account& account) {
        SetResultOfFirstLevel(account, victory | firstStar | thirdStar);
    });
    OpenList();
    TapChapter(StoryChapter(1));
    EXPECT_THAT(GetLevelSymbols(StoryChapter(1), 0),
                ElementsAre("first star", "third star", "completed"));
}

TEST_F(ChapterList, LockedLevelCannotBeOpened) {
    StartGameWithoutTown();
    OpenList();
    const int chapter = StoryChapter(1);
    TapChapter(chapter);
    TapLevel(chapter, 1);
    EXPECT_EQ(Current(), "DungeonSelectLayer");
    TapLevel(chapter, 0);
    EXPECT_EQ(Current(), "TeamSelectLayer");
}

TEST_F(ChapterList, OpenedLevelIsRemembered) {
    StartGameWithoutTown();
    OpenList();
    constexpr int32_t chapter = 2, firstLevel = 201;
    TapChapter(StoryChapter(chapter));
    TapLevel(StoryChapter(chapter), 0);
    EXPECT_EQ(LocalDataMgr::Instance().LastSelectedDungeonChapter(), chapter);
    EXPECT_EQ(LocalDataMgr::Instance().LastSelectDungeonId, firstLevel);
}

TEST_F(ChapterList, RequestedChapterIsExpanded) {
    StartGameWithoutTown();
    OpenListAt(7);
    EXPECT_FALSE(list->IsExpanded(StoryChapter(6)));
    EXPECT_TRUE(list->IsExpanded(StoryChapter(7)));
}

TEST_F(ChapterList, LastLevelStaysAboveBottomInset) {
    StartGameWithoutTown();
    constexpr EdgeInsets notch{.top = 36, .bottom = 18};
    Service<host::Screen>().SetSafeAreaInsets(notch);
    Service<host::Screen>().Resize({360, 800});
    constexpr int lastChapter = 8, lastLevel = 7;
    OpenListAt(lastChapter);
    EXPECT_GE(ScreenBounds(GetLevelRow(StoryChapter(lastChapter), lastLevel)).min.y, notch.bottom);
}

TEST_F(ChapterList, ShowsEventOnlyWhileItLasts) {
    StartGameWithoutTown();
    const DungeonChapterData* const event =
        *Service<StaticDataContainer>().GetDungeonChapterData().Find(littleGames);
    constexpr int64_t tenSeconds = 10;
    OpenListAtTime(event->startTime - tenSeconds);
    EXPECT_THAT(GetTitles(), Not(Contains("The Little Games")));
    OpenListAtTime(event->startTime);
    EXPECT_THAT(GetTitles(), IsSupersetOf({"Dandelion Meadow", "The Little Games"}));
    OpenListAtTime(event->endTime);
    EXPECT_THAT(GetTitles(), Contains("Dandelion Meadow"));
    EXPECT_THAT(GetTitles(), Not(Contains("The Little Games")));
}

TEST_F(ChapterList, OnlyUnlockedLevelShowsEggChance) {
    StartGameWithoutTown();
    OpenListAt(eggHunt);
    EXPECT_EQ(GetLevelTitle(eggHuntIndex, 0), "1. Egg chance: 25%");
    EXPECT_EQ(GetLevelTitle(eggHuntIndex, 1), "2. Wobbly Cactus");
}

TEST_F(ChapterList, ScrollPositionIsKeptWhenReturning) {
    StartGameWithoutTown();
    OpenListAt(7);
    TapLevel(StoryChapter(7), 0);
    Tap("UIHolder/TeamSelectLayer/AnimatedTitle/BtnClose");
    WaitForList();
    EXPECT_FALSE(IsAtTop());
}

TEST_F(ChapterList, StartsAtTopWhenOpenedFromTown) {
    StartGame();
    OpenListAt(7);
    ASSERT_FALSE(IsAtTop());
    Tap("UIHolder/DungeonSelectLayer/BtnHome");
    Tap("UIHolder/HomeDefaultLayer/BtnMaze");
    WaitForList();
    EXPECT_TRUE(IsAtTop());
}

TEST_F(ChapterList, VictoryEarnsCoins) {
    StartGame();
    const int32_t previousCoins = Me().Money();
    OpenListAt(1);
    TapLevel(StoryChapter(1), 0);
    WinBattle();
    EXPECT_GT(Me().Money(), previousCoins);
}

TEST_F(ChapterList, VictoryUnlocksNextLevel) {
    StartGame();
    const int chapter = StoryChapter(1);
    OpenList();
    TapChapter(chapter);
    EXPECT_THAT(GetLevelSymbols(chapter, 1), ElementsAre("locked"));
    TapLevel(chapter, 0);
    WinBattle();
    TapChapter(chapter);
    EXPECT_THAT(GetLevelSymbols(chapter, 0), Contains("completed"));
    EXPECT_THAT(GetLevelSymbols(chapter, 1), IsEmpty());
}

/// A fixture in which only one event is open at a time. It comes first in the list.
struct EventSchedule : ChapterList {
    static constexpr int event = 0, storyChapter = 1;
    static constexpr double shortlyBefore = -5, shortlyAfter = 1;

    EventSchedule() {
        Service<StaticDataContainer>().Replace(ParseJson(
            practice::AddEventSchedule(ReadStaticData().dump(), practice::Now()), "tables"));
        StartGameWithoutTown();
        OpenList();
    }
    /// Skips to the start of the next event, plus `offset` seconds.
    void SkipToNextEvent(double offset) {
        const int64_t now = practice::Now();
        SkipSeconds(static_cast<double>(practice::GetNextEventStart(now) - now) + offset);
        app.RunFor(0.5);
    }
};

TEST_F(EventSchedule, NextEventReplacesPreviousOne) {
    const std::vector<std::string> previousTitles = GetTitles();
    SkipToNextEvent(shortlyBefore);
    EXPECT_EQ(GetTitles(), previousTitles);
    SkipToNextEvent(shortlyAfter);
    EXPECT_NE(GetTitles().at(event), previousTitles.at(event));
    EXPECT_EQ(GetTitles().at(storyChapter), previousTitles.at(storyChapter));
}

TEST_F(EventSchedule, ChapterStaysExpandedWhenNextEventStarts) {
    TapChapter(storyChapter);
    SkipToNextEvent(shortlyAfter);
    EXPECT_TRUE(list->IsExpanded(storyChapter));
}

/// A fixture for the popup that lists a level's rewards.
struct RewardPopup : GameWithData {
    // Reward IDs
    static constexpr int32_t flarrotEgg = 38, tenGems = 13, sixtyCoins = 1, honey = 15, clover = 17;

    /// Opens the popup for `level`.
    void Open() {
        popup =
            &OpenPopup<HUDDungeonRewardInfo>({{HUDDungeonRewardInfo::kDungeon, &level}})->GetNode();
        app.RunFor(1);
    }
    void OpenWithManyRewards() {
        level.firstReward.assign(7, tenGems);
        // Ten different items.
        level.rewardItems = {15, 16, 17, 18, 19, 20, 21, 22, 23, 24};
        Open();
    }
    void ScrollToEnd() {
        const Rect view = ScreenBounds(FindPart("bg/View"));
        for (int i = 0; i < 3; ++i) {
            finger.Press(view.Center());
            finger.MoveBy({0, view.Height() / 2});
            finger.Release();
        }
        app.RunFor(1);
    }
    const host::Node& FindPart(std::string_view path) const { return *popup->Find(path); }
    const host::Node& FindInList(std::string_view path) const {
        return *FindPart("bg/View/Content").Find(path);
    }
    /// Returns all visible texts in a part of the list.
    std::vector<std::string> GetTexts(std::string_view path) const {
        std::vector<std::string> texts;
        for (const auto* const text : FindInList(path).GetAllInChildren<UIText>()) {
            if (text->GetNode().IsActiveInHierarchy()) texts.push_back(text->GetText());
        }
        return texts;
    }
    static bool IsWithin(const host::Node& part, const host::Node& container) {
        constexpr float tolerance = 1;
        const Rect inner = ScreenBounds(part), outer = ScreenBounds(container);
        return outer.Contains(inner.min + tolerance) && outer.Contains(inner.max - tolerance);
    }

    DungeonLevelData level;
    host::Finger finger;
    host::Ref<const host::Node> popup;
};

TEST_F(RewardPopup, GroupsRewardsByKind) {
    level.rewardExp = 1200;
    level.firstReward = {flarrotEgg, tenGems};
    level.rewardItems = {sixtyCoins, honey, clover};
    Open();
    EXPECT_THAT(GetTexts("FixRewardGroup/Exp"), ElementsAre("+1,200"));
    EXPECT_THAT(GetTexts("FixRewardGroup/Coin"), ElementsAre("+60"));
    EXPECT_THAT(GetTexts("FirstRewardGroup/Container"),
                ElementsAre("Flarrot", "x1", "Gems", "x10"));
    EXPECT_THAT(GetTexts("RandomRewardGroup/Items"), ElementsAre("Honey drop", "Lucky clover"));
}

TEST_F(RewardPopup, FirstRewardsFitTheirBackground) {
    OpenWithManyRewards();
    const host::Node& rewards = FindInList("FirstRewardGroup/Container");
    EXPECT_EQ(rewards.ChildCount(), 7);
    for (int i = 0; i < rewards.ChildCount(); ++i) {
        EXPECT_TRUE(IsWithin(rewards.Child(i), FindInList("FirstRewardGroup/Ground")))
            << "reward " << i;
    }
}

TEST_F(RewardPopup, LastRewardCanBeScrolledIntoView) {
    OpenWithManyRewards();
    const host::Node& view = FindPart("bg/View");
    const host::Node& rewards = FindInList("RandomRewardGroup/Items");
    ASSERT_EQ(rewards.ChildCount(), 10);
    const host::Node& lastReward = rewards.Child(9);
    EXPECT_FALSE(IsWithin(lastReward, view));
    ScrollToEnd();
    EXPECT_TRUE(IsWithin(lastReward, view));
}

TEST_F(RewardPopup, ManyRewardsLeaveRoomForCloseButton) {
    OpenWithManyRewards();
    finger.Tap(FindPart("bg/BtnCloseHUD"));
    app.RunFor(1);
    EXPECT_FALSE(popup);
}

struct MissionScreen : GameWithServer {
    using enum QuestState;
    // Mission IDs
    static constexpr int32_t winBattles = 1, earnStars = 2, defeatRivals = 3, fightDuels = 4;
    static constexpr int firstRow = 0, lastRow = 4;

    struct DailyMission {
        int32_t id;
        QuestState state;
        int32_t progress = 0;
        bool hasExpired = false;
    };
    static void SetReward(int32_t mission, int32_t reward) {
        Json tables = ReadStaticData();
        tables["quests"][mission]["rewardId"] = {reward};
        Service<StaticDataContainer>().Replace(tables);
    }
    /// Opens the screen after changing some of the player's five daily missions.
    void OpenWith(const std::vector<DailyMission>& missions) {
        StartGameWithoutTown([&](practice::Account& account) {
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
    template <class Target>
    void Tap(const Target& target) {
        finger.Tap(target);
        app.RunFor(1);
    }
    const host::Node& FindInRow(int row, std::string_view path) const {
        return *grid->GetCell(row)->GetNode().Find(path);
    }
    /// Returns the button that claims a mission's reward, or opens a screen for completing it.
    const host::Node& FindButton(int row) const { return FindInRow(row, "ButtonClaimAnim/btn"); }
    /// Returns the displayed progress of all missions.
    std::vector<std::string> GetProgress() const {
        std::vector<std::string> progress;
        for (int row = 0; grid->GetCell(row); ++row) {
            progress.push_back(FindInRow(row, "SliderProgress/UIText").Get<UIText>()->GetText());
        }
        return progress;
    }

    GridView* grid = nullptr;
};

TEST_F(MissionScreen, SortsMissionsByProgress) {
    OpenWith({{winBattles, kPending, 1},
              {earnStars, kClear, 2},
              {defeatRivals, kRewarded, 10},
              {fightDuels, kPending, 1}});
    EXPECT_THAT(GetProgress(), ElementsAre("2 / 2", "1 / 2", "1 / 3", "0 / 2", "10 / 10"))
        << "from the highest share to the lowest, but claimed rewards come last";
}

TEST_F(MissionScreen, CompletedMissionIsListedAfterExpiry) {
    constexpr bool hasExpired = true;
    OpenWith({{earnStars, kClear, 2, hasExpired}});
    EXPECT_THAT(GetProgress(), Contains("2 / 2"));
}

TEST_F(MissionScreen, RewardedMissionHasNoButton) {
    OpenWith({{defeatRivals, kRewarded, 10}});
    EXPECT_TRUE(FindButton(firstRow).IsActive());
    EXPECT_FALSE(FindButton(lastRow).IsActive()) << "the rewarded mission comes last";
}

TEST_F(MissionScreen, TappingRewardShowsDescription) {
    OpenWith({{winBattles, kPending, 1}});
    Tap(FindInRow(firstRow, "ItemLocator"));
    const host::Node& bubble = HUDController::Instance().findHUD<SkillDetailHUD>()->GetNode();
    EXPECT_THAT(bubble.Find("Bg/Image/Disc")->Get<UIText>()->GetText(),
                HasSubstr("Lucky clover × 3"));
}

TEST_F(MissionScreen, EventMissionsHaveTheirOwnTab) {
    OpenWith({});
    Tap("UIHolder/GameMissionLayer/Tabs/TgChallenge");
    EXPECT_EQ(FindInRow(firstRow, "Title/UIText").Get<UIText>()->GetText(), "Egg Hunt");
}

TEST_F(MissionScreen, UnfinishedMissionLeadsToAdventures) {
    OpenWith({{winBattles, kPending, 1}});
    Tap(FindButton(firstRow));
    EXPECT_EQ(Current(), "DungeonSelectLayer");
}

TEST_F(MissionScreen, ClaimedRewardIsAddedOnce) {
    constexpr int32_t reward = 2;
    OpenWith({{earnStars, kClear, 2}});
    const int32_t previousGems = Me().Gems();
    finger.Tap(FindButton(firstRow));
    RunUntil([] { return ObjectExists("GotItemHUD"); });
    EXPECT_EQ(Me().Gems(), previousGems + reward);
    EXPECT_EQ(game.ServerAccount().profile.gems, previousGems + reward);
}

TEST_F(MissionScreen, ClaimedMissionMovesToEnd) {
    OpenWith({{earnStars, kClear, 2}});
    finger.Tap(FindButton(firstRow));
    RunUntil([&] { return FindInRow(lastRow, "txtComplete").IsActive(); });
}

TEST_F(MissionScreen, RefusedRewardCanBeRequestedAgain) {
    // The horn gives another invasion, but a new player already has the maximum number.
    constexpr int32_t battleHorn = 23;
    SetReward(fightDuels, battleHorn);
    OpenWith({{fightDuels, kClear, 2}});
    for (const char* const attempt : {"first", "second"}) {
        SCOPED_TRACE(attempt);
        finger.Tap(FindButton(firstRow));
        RunUntil([] { return !GetMessage().empty(); });
        EXPECT_THAT(GetMessage(), HasSubstr("You can't save up any more invasions."));
        Tap("TroviHUD/Bg/Buttons/BtnConfirm");
        EXPECT_EQ(GetMessage(), "");
    }
}

}  // namespace
}  // namespace ruvo
