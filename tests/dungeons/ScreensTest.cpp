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

using testing::AllOf, testing::Contains, testing::ElementsAre, testing::Not;

struct DungeonScreens : GameWithServer {
    /// Logs in with the given levels completed, as pairs of level ID and mission mask.
    void EnterWith(const std::vector<std::pair<int32_t, int32_t>>& completedLevels) {
        StartGame([&](practice::Account& account) {
            for (const auto& [level, mask] : completedLevels) {
                account.profile.completedDungeons->push_back({level, {{mask}}});
            }
        });
    }
    std::vector<std::string> GetTitles() const {
        std::vector<std::string> titles;
        for (int i = 0; auto* const cell = list->GetCell(i); ++i) {
            titles.push_back(cell->GetNode().Find("Content/Title/Label")->Get<UIText>()->GetText());
        }
        return titles;
    }
    void OpenList(const Dictionary& data = {}) {
        list = Open<DungeonSelectLayer>("DungeonSelectLayer", data)
                   .GetNode()
                   .GetInChildren<VExpandGridView>();
    }
    host::Node& GetLevelRow(int chapter, int level) const {
        return *list->GetCell(chapter)->GetNode().Find(
            "SubContent/Container/SubDungeonGridViewItem" + std::to_string(level));
    }
    /// Returns the visible stars and the state of a level, such as "13 clear".
    std::string GetLevelState(int chapter, int level) const {
        const auto isShown = [&](const char* part) {
            return GetLevelRow(chapter, level).Find(part)->IsActive();
        };
        std::string state;
        if (isShown("Score/ImgStar/Image")) state += '1';
        if (isShown("Score/ImgStar (1)/Image")) state += '2';
        if (isShown("Score/ImgStar (2)/Image")) state += '3';
        if (isShown("Clear")) state += " clear";
        if (isShown("Lock")) state += " locked";
        return state;
    }

    VExpandGridView* list = nullptr;
    /// The list index of the first story chapter. Event chapters are listed before it.
    const int firstStoryChapter = CountEventChapters();
};

TEST_F(DungeonScreens, LevelsAreUnlockedOneByOne) {
    EnterWith({{101, 11}});
    OpenList();
    SaveScreenshot("chapters");
    ASSERT_THAT(GetTitles().at(firstStoryChapter), "Dandelion Meadow");
    finger.Tap(*list->GetCell(firstStoryChapter)->GetNode().Find("Content"));
    app.RunFor(2);
    SaveScreenshot("levels");
    EXPECT_EQ(GetLevelState(firstStoryChapter, 0), "13 clear");
    EXPECT_EQ(GetLevelState(firstStoryChapter, 1), "");
    EXPECT_EQ(GetLevelState(firstStoryChapter, 2), " locked");

    auto& local = LocalDataMgr::Instance();
    local.LastSelectDungeonId = 0;
    local.SetLastSelectedDungeonChapter(2);
    finger.Tap(GetLevelRow(firstStoryChapter, 2));
    app.RunFor(1);
    EXPECT_EQ(local.LastSelectDungeonId, 0);
    finger.Tap(GetLevelRow(firstStoryChapter, 1));
    app.RunFor(1);
    EXPECT_EQ(local.LastSelectDungeonId, 102);
    EXPECT_EQ(local.LastSelectedDungeonChapter(), 1);
}

TEST_F(DungeonScreens, ListUpdatesWhenNextEventStarts) {
    constexpr int64_t week = 7 * 24 * 3600;
    const auto tables = host::ReadFile("assets/bundles/staticdata/data.json~");
    Service<StaticDataContainer>().Replace(
        ParseJson(practice::AddEventSchedule(tables.value(), practice::Now()), "tables"));
    EnterWith({});
    OpenList();
    const auto getTitlesFromTop = [&] {
        list->ScrollToIdx(0);
        app.RunFor(0.5);
        return GetTitles();
    };
    const std::vector<std::string> previousTitles = getTitlesFromTop();
    finger.Tap(*list->GetCell(1)->GetNode().Find("Content"));
    app.RunFor(2);
    ASSERT_TRUE(list->IsExpanded(1));

    SkipSeconds(static_cast<double>(week - practice::Now() % week - 5));
    app.RunFor(1);
    EXPECT_EQ(getTitlesFromTop().at(0), previousTitles[0]);
    app.RunFor(6);
    SaveScreenshot("next-event");
    const std::vector<std::string> currentTitles = getTitlesFromTop();
    ASSERT_GT(currentTitles.size(), 1U);
    EXPECT_NE(currentTitles[0], previousTitles[0]);
    EXPECT_EQ(currentTitles[1], previousTitles[1]);
    EXPECT_TRUE(list->IsExpanded(1))
        << "the chapter stays open while the player is choosing a dungeon";
}

TEST_F(DungeonScreens, LastChapterStaysAboveBottomInset) {
    EnterWith({});
    constexpr float bottomInset = 18;
    Service<host::Screen>().SetSafeAreaInsets({0, 36, 0, bottomInset});
    Service<host::Screen>().Resize({360, 800});
    OpenList({{DungeonSelectLayer::kOpenDungeon, 8}});
    app.RunFor(1);
    SaveScreenshot("last-chapter");
    const auto& level = *host::RectTransform::Of(&GetLevelRow(firstStoryChapter + 7, 7));
    EXPECT_GE(level.LocalToScreen(level.GetRect().min).y, bottomInset);
}

TEST_F(DungeonScreens, BattleStartsAndReturnsToList) {
    EnterWith({});
    const int32_t coins = Me().Money();
    OpenList();
    finger.Tap(*list->GetCell(firstStoryChapter)->GetNode().Find("Content"));
    app.RunFor(2);
    finger.Tap(GetLevelRow(firstStoryChapter, 0));
    app.RunFor(2);
    LocalDataMgr::Instance().BattleAuto = true;
    finger.Tap("UIHolder/TeamSelectLayer/Container/btnFight");
    const auto isAt = [](std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    };
    RunUntil([&] { return isAt("MainGame2"); });
    // The battle runs automatically. The taps only close the result screen.
    for (int i = 0; i < 300 && !isAt("Home"); ++i) {
        app.RunFor(1);
        finger.Tap(Vector2(352, 900));
    }
    ASSERT_TRUE(isAt("Home"));
    app.RunFor(3);
    auto* const screen = SceneManager::Instance().getScene()->GetUIHolder().Current();
    ASSERT_EQ(screen->GetNode().Name(), "DungeonSelectLayer");
    list = screen->GetNode().GetInChildren<VExpandGridView>();
    finger.Tap(*list->GetCell(firstStoryChapter)->GetNode().Find("Content"));
    app.RunFor(2);
    SaveScreenshot("back");
    EXPECT_THAT(GetLevelState(firstStoryChapter, 0), testing::EndsWith(" clear"));
    EXPECT_EQ(GetLevelState(firstStoryChapter, 1), "");
    EXPECT_GT(Me().Money(), coins);
}

TEST_F(DungeonScreens, OnlyOpenChaptersAreListed) {
    EnterWith({});
    const auto& timedChapter = **Service<StaticDataContainer>().GetDungeonChapterData().Find(1003);
    Service<ServerTime>().UpdateServerTime(timedChapter.endTime);
    OpenList();
    EXPECT_THAT(GetTitles(),
                AllOf(Contains("Dandelion Meadow"), Not(Contains("The Little Games"))));
    Service<ServerTime>().UpdateServerTime(timedChapter.startTime);
    OpenList();
    EXPECT_THAT(GetTitles(), Contains("The Little Games"));
    Service<ServerTime>().UpdateServerTime(timedChapter.startTime - 1);
    OpenList();
    EXPECT_THAT(GetTitles(), ElementsAre());
}

TEST_F(DungeonScreens, EggLevelsShowNumberAndChance) {
    EnterWith({});
    OpenList({{DungeonSelectLayer::kOpenDungeon, 1001}});
    app.RunFor(2);
    EXPECT_EQ(GetLevelRow(0, 0).Find("Title")->Get<UIText>()->GetText(), "1. Egg chance: 25%");
    EXPECT_THAT(GetLevelRow(0, 1).Find("Title")->Get<UIText>()->GetText(),
                testing::StartsWith("2. "));
}

TEST_F(DungeonScreens, RequestedChapterIsExpanded) {
    EnterWith({});
    OpenList({{DungeonSelectLayer::kOpenDungeon, 7}});
    app.RunFor(2);
    SaveScreenshot("opened");
    EXPECT_TRUE(list->IsExpanded(firstStoryChapter + 6));
    EXPECT_EQ(GetLevelState(firstStoryChapter + 6, 0), "");
    EXPECT_EQ(GetLevelState(firstStoryChapter + 6, 1), " locked");
}

TEST_F(DungeonScreens, ScrollPositionIsKeptUnlessOpenedFromHome) {
    EnterWith({});
    OpenList({{DungeonSelectLayer::kOpenDungeon, 7}});
    app.RunFor(2);
    finger.Tap(GetLevelRow(firstStoryChapter + 6, 0));
    app.RunFor(2);
    finger.Tap("UIHolder/TeamSelectLayer/AnimatedTitle/BtnClose");
    app.RunFor(2);
    EXPECT_EQ(list->GetCell(0), nullptr);
    finger.Tap("UIHolder/DungeonSelectLayer/BtnHome");
    app.RunFor(2);
    finger.Tap("UIHolder/HomeDefaultLayer/BtnMaze");
    RunUntil([] { return Current() == "DungeonSelectLayer"; });
    app.RunFor(2);
    SaveScreenshot("chapters-anew");
    EXPECT_NE(list->GetCell(0), nullptr) << "the badge in the town refers to the first chapter";
}

TEST_F(DungeonScreens, RewardPopupListsLevelRewards) {
    EnterWith({});
    const auto* const level = Service<StaticDataContainer>().GetDungeonLevelDataByID(105);
    HUD& popup = *OpenPopup<HUDDungeonRewardInfo>({{HUDDungeonRewardInfo::kDungeon, level}});
    app.RunFor(1);
    SaveScreenshot("rewards");
    const auto text = [&](const char* path) {
        return popup.GetNode().Find(path)->Get<UIText>()->GetText();
    };
    EXPECT_EQ(text("bg/View/Content/FixRewardGroup/Exp/content"),
              Format("+{0:N0}", level->rewardExp));
    EXPECT_EQ(popup.GetNode().Find("bg/View/Content/FirstRewardGroup/Container")->ChildCount(), 2);
    // Coins are shown above the list, not in it.
    EXPECT_EQ(popup.GetNode().Find("bg/View/Content/RandomRewardGroup/Items")->ChildCount(),
              std::ssize(level->rewardItems) - 1);
    finger.Tap("DungeonRewardInfoHUD/bg/BtnCloseHUD");
    app.RunFor(1);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(DungeonScreens, RewardPopupFitsAnyNumberOfRewards) {
    EnterWith({});
    DungeonLevelData level = *Service<StaticDataContainer>().GetDungeonLevelDataByID(105);
    level.firstReward = {38, 13, 12, 18, 25, 34, 20};
    level.rewardItems = {15, 16, 17, 18, 19, 20, 21, 22, 23, 24};
    HUD& popup = *OpenPopup<HUDDungeonRewardInfo>({{HUDDungeonRewardInfo::kDungeon, &level}});
    app.RunFor(1);
    SaveScreenshot("rewards-seven");
    const Rect background =
        ScreenBounds(*popup.GetNode().Find("bg/View/Content/FirstRewardGroup/Ground"));
    const host::Node& rewards = *popup.GetNode().Find("bg/View/Content/FirstRewardGroup/Container");
    EXPECT_EQ(rewards.ChildCount(), 7);
    for (int i = 0; i < rewards.ChildCount(); ++i) {
        const Rect reward = ScreenBounds(rewards.Child(i));
        constexpr float tolerance = 0.01f;
        EXPECT_TRUE(background.Contains(reward.min + tolerance) &&
                    background.Contains(reward.max - tolerance))
            << i;
    }
    // The other rewards can be scrolled to, while the close button stays in place.
    const Rect view = ScreenBounds(*popup.GetNode().Find("bg/View"));
    for (int i = 0; i < 3; ++i) {
        finger.Press(view.Center());
        finger.MoveBy({0, view.Height() / 2});
        finger.Release();
    }
    app.RunFor(1);
    SaveScreenshot("rewards-scrolled");
    const host::Node& otherRewards =
        *popup.GetNode().Find("bg/View/Content/RandomRewardGroup/Items");
    EXPECT_EQ(otherRewards.ChildCount(), 10);
    EXPECT_TRUE(
        view.Contains(ScreenBounds(otherRewards.Child(otherRewards.ChildCount() - 1)).min + 1.0f));
    finger.Tap("DungeonRewardInfoHUD/bg/BtnCloseHUD");
    app.RunFor(1);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

struct MissionScreen : GameWithServer {
    /// Logs in with the given daily quests, as tuples of ID, state and progress. The
    /// quest `expiredQuest`, if any, has already ended.
    void EnterWith(const std::vector<std::tuple<int32_t, QuestState, int32_t>>& quests,
                   int32_t expiredQuest = 0) {
        StartGame([&](practice::Account& account) {
            practice::RefreshQuests(account);
            auto& daily = *account.profile.questEvent->front().detail;
            for (const auto& [id, state, current] : quests) {
                const auto quest = std::ranges::find(daily, id, &MPQuestData::id);
                quest->state = static_cast<int32_t>(state);
                quest->current = current;
                if (id == expiredQuest) quest->endTime = static_cast<int32_t>(practice::Now());
            }
        });
        auto& screen = Open<UIGameMissionLayer>("GameMissionLayer");
        grid = screen.GetNode().GetInChildren<GridView>();
    }
    std::string Progress(int row) const {
        return grid->GetCell(row)
            ->GetNode()
            .Find("SliderProgress/UIText")
            ->Get<UIText>()
            ->GetText();
    }
    host::Node& Button(int row) const {
        return *grid->GetCell(row)->GetNode().Find("ButtonClaimAnim/btn");
    }

    GridView* grid = nullptr;
};

TEST_F(MissionScreen, MissionsAreSortedByState) {
    using enum QuestState;
    EnterWith(
        {{1, kPending, 1}, {2, kClear, 2}, {3, kRewarded, 10}, {4, kPending, 1}, {5, kClear, 2}},
        2);
    SaveScreenshot("missions");
    ASSERT_NE(grid->GetCell(4), nullptr) << "unclaimed rewards are kept after the end of the day";
    // Missions with a claimable reward come first, and claimed ones last.
    std::vector<std::string> order;
    for (int i = 0; i < 5; ++i) order.push_back(Progress(i));
    EXPECT_THAT(order, ElementsAre("2 / 2", "2 / 2", "1 / 2", "1 / 3", "10 / 10"));
    EXPECT_FALSE(Button(4).IsActive());
    finger.Tap(*grid->GetCell(3)->GetNode().Find("ItemLocator"));
    app.RunFor(1);
    SaveScreenshot("missions-reward");
    auto& bubble = *HUDController::Instance().findHUD<SkillDetailHUD>();
    EXPECT_THAT(bubble.GetNode().Find("Bg/Image/Disc")->Get<UIText>()->GetText(),
                testing::HasSubstr("Lucky clover × 3"));
    bubble.Dismiss();
    app.RunFor(0.5);
    finger.Tap("UIHolder/GameMissionLayer/Tabs/TgChallenge");
    app.RunFor(1);
    SaveScreenshot("missions-events");
    EXPECT_EQ(grid->GetCell(0)->GetNode().Find("Title/UIText")->Get<UIText>()->GetText(),
              "Egg Hunt");
}

TEST_F(MissionScreen, MessageExplainsWhyRewardCannotBeClaimed) {
    constexpr int32_t invasions = 4, battleHorn = 23;
    Json tables = ReadStaticData();
    tables["quests"][invasions]["rewardId"] = {battleHorn};
    Service<StaticDataContainer>().Replace(tables);
    EnterWith({{invasions, QuestState::kClear, 2}});
    finger.Tap(Button(0));
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    app.RunFor(0.5);
    SaveScreenshot("missions-full");
    EXPECT_EQ(Service<host::Scenes>()
                  .FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text")
                  ->Get<UIText>()
                  ->GetText(),
              LanguageMgr::getText("error/code/122"));
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_TRUE(Button(0).IsActive());
}

TEST_F(MissionScreen, RewardsCanBeClaimedAndMissionsOpenTheirScreen) {
    EnterWith({{2, QuestState::kClear, 2}});
    const int32_t gems = Me().Gems();
    finger.Tap(Button(0));
    RunUntil([&] { return Me().Gems() > gems; });
    app.RunFor(1);
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(1);
    EXPECT_TRUE(grid->GetCell(4)->GetNode().Find("txtComplete")->IsActive());
    EXPECT_EQ(Me().Gems(), game.ServerAccount().profile.gems);
    finger.Tap(Button(0));
    app.RunFor(2);
    EXPECT_EQ(Current(), "DungeonSelectLayer");
}

}  // namespace
}  // namespace ruvo
