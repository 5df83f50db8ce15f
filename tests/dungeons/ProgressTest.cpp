#include "core/DateTimeHelper.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/DailyRewardManager.h"
#include "dungeons/model/DungeonManager.h"
#include "dungeons/model/QuestManager.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::SizeIs;
using enum Def::DungeonType;
using enum QuestState;

struct Progress : SignedInFixture {
    static constexpr int32_t chapter = 1, firstLevel = 11, lastLevel = 13, eventLevel = 1001;
    /// The bits of a level's result.
    static constexpr int32_t victory = 1, firstStar = 2, secondStar = 4;
    static constexpr int32_t dailyQuest = 1, eventQuest = 2, eventGroup = 4;

    Progress()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "bodySize": 2, "nature": 1},
                          {"id": 2, "exp": 1, "bodySize": 1, "nature": 1}],
            "exp1": [0], "kxp": [0],
            "dungeonChapterData": [{"ChapterID": 1, "Levels": [
                {"id": 11, "chapter": 1}, {"id": 12, "chapter": 1}, {"id": 13, "chapter": 1}]}],
            "quests": [{}, {"Id": 1, "criteriaValue": 5}, {"Id": 2, "catagroy": 4}]
        })") {}

    static PlayerQuestData MakeDailyQuest(QuestState state, int32_t current,
                                          int64_t end = now + 100) {
        return {.id = dailyQuest,
                .current = current,
                .state = state,
                .endTime = DateTimeHelper::FromUnixTime(end)};
    }
    static std::shared_ptr<Mail> MakeLoginRewardMail(const std::vector<std::string>& parameters) {
        auto mail = std::make_shared<Mail>();
        mail->title = "mail/daily_reward_title";
        mail->parameters = parameters;
        return mail;
    }
};

TEST_F(Progress, CompletedLevelsAreKnownAfterLogin) {
    // Each entry contains the results of consecutive levels. The first one has none.
    profile.completedDungeons = {{5, std::nullopt},
                                 {firstLevel, {{victory | firstStar, victory, 0}}}};

    const CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();

    EXPECT_EQ(dungeons.GetResult(kDungeonStory, firstLevel), victory | firstStar);
    EXPECT_TRUE(dungeons.Contain(kDungeonStory, lastLevel));
    EXPECT_EQ(dungeons.LastDungeonId(kDungeonStory, chapter), lastLevel);
    EXPECT_EQ(dungeons.CountDungeonMissionComplete(chapter), 2) << "the last level wasn't won";
}

TEST_F(Progress, EarnedStarsAreKept) {
    profile.completedDungeons = {{firstLevel, {{victory | firstStar}}}};
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    dungeons.AddResult(firstLevel, secondStar);
    EXPECT_EQ(dungeons.GetResult(kDungeonStory, firstLevel), victory | firstStar | secondStar);
}

TEST_F(Progress, UnknownResultBitsAreKeptOnlyFromFirstResult) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    constexpr int32_t unknownBit = 16;
    constexpr int32_t otherUnknownBit = 32;
    dungeons.AddResult(eventLevel, victory | unknownBit);
    dungeons.AddResult(eventLevel, firstStar | otherUnknownBit);
    EXPECT_EQ(dungeons.GetResult(kDungeonDaily, eventLevel), victory | unknownBit | firstStar);
}

TEST_F(Progress, EventLevelsAreSeparateFromStory) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    dungeons.AddResult(eventLevel, victory);
    EXPECT_TRUE(dungeons.Contain(kDungeonEvent, eventLevel));
    EXPECT_FALSE(dungeons.Contain(kDungeonStory, eventLevel));
    EXPECT_FALSE(dungeons.Contain(kDungeonUnknow, eventLevel));
}

TEST_F(Progress, EventUpdatesReplaceUnlockedChapters) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    constexpr int32_t event = 7;
    constexpr int32_t otherEvent = 8;
    dungeons.UpdateConditionalDungeonData({{.eventGroupId = event,
                                            .droprate = 0.5f,
                                            .openChapterIds = {{1, 2}},
                                            .onceClearedChapterID = {{1}}},
                                           {otherEvent, 0, {}, {}}});
    EXPECT_TRUE(dungeons.WasEventChapterCompleted(event, 1));

    dungeons.UpdateConditionalDungeonData({{.eventGroupId = event,
                                            .droprate = 0.25f,
                                            .openChapterIds = {{2}},
                                            .onceClearedChapterID = {}}});

    EXPECT_EQ(dungeons.GetUnlockEventData(event)->droprate, 0.25f);
    EXPECT_TRUE(dungeons.IsEventChapterOpen(event, 2));
    EXPECT_FALSE(dungeons.IsEventChapterOpen(event, 1));
    EXPECT_FALSE(dungeons.WasEventChapterCompleted(event, 1));
    EXPECT_TRUE(dungeons.ContainEvent(otherEvent));
}

/// A fixture with a team of two large creatures of the first species, and a team in which one of
/// them is replaced by a medium creature of the second species. All of them are fire creatures.
struct EntryConditions : Progress {
    static constexpr int32_t medium = 1, large = 2, fire = 1, secondSpecies = 2;

    const RuvoList largeTeam = {MakeCreature("a", 1), nullptr, MakeCreature("b", 1)};
    const RuvoList mixedTeam = {MakeCreature("a", 1), MakeCreature("b", secondSpecies), nullptr};
};

TEST_F(EntryConditions, DependOnSizeElementAndSpecies) {
    using enum Def::EnterDungeonConditionType;
    struct Case {
        const char* description;
        Def::EnterDungeonConditionType type;
        int32_t param;
        bool isLargeTeamAllowed, isMixedTeamAllowed;
    };
    const Case cases[] = {
        {"only large creatures", kSize, large, true, false},
        {"only fire creatures", kNature, fire, true, true},
        {"at least one of the second species", kPetId, secondSpecies, false, true},
        {"no medium creatures", kNORSize, medium, true, false},
        {"no fire creatures", kNORNature, fire, false, false},
        {"none of the second species", kNORPetId, secondSpecies, true, false},
        {"unknown condition", {}, 9, true, true},
    };
    for (const auto& [description, type, param, isLargeTeamAllowed, isMixedTeamAllowed] : cases) {
        SCOPED_TRACE(description);
        const EnterDungeonConditionSetting condition{1, type, param};
        EXPECT_EQ(DungeonManager::TeamFulfillsCondition(condition, largeTeam), isLargeTeamAllowed);
        EXPECT_EQ(DungeonManager::TeamFulfillsCondition(condition, mixedTeam), isMixedTeamAllowed);
    }
}

TEST_F(EntryConditions, SizeWarningNamesAdmittedSpecies) {
    using enum Def::EnterDungeonConditionType;
    const Json texts = ParseJson(R"({"langData": [{"languageCode": "en", "languageKeyValuePairs": [
        {"key": "battleReady/notFullfill/type1", "value": "Only {0}"},
        {"key": "common/ruvo/1", "value": "Cindle"}]}]})",
                                 "texts");
    Service<LangaugePack>().AddLanguageData(LangaugePack(texts, "texts"));
    Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    // The last condition doesn't exclude other species, since only one member has to fulfil it.
    constexpr int32_t unknownSpecies = 9;
    DungeonLevelData level;
    level.enterDungeonSettings = {
        {1, kNature, fire}, {2, kSize, large}, {3, kPetId, unknownSpecies}};

    EXPECT_FALSE(DungeonManager::EnsureCanEnterDungeon(level, mixedTeam));
    ASSERT_EQ(popups.size(), 1u);
    EXPECT_EQ(popups[0].text, "Only Cindle");
}

TEST_F(Progress, QuestsCompleteWhenGoalIsReached) {
    struct Case {
        const char* description;
        QuestState serverState;
        int32_t current;
        int64_t end;
        QuestState expectedState;
        int32_t expectedCurrent;
    };
    const Case cases[] = {
        {"in progress", kPending, 3, now, kPending, 3},
        {"beyond the goal of 5", kPending, 7, now, kClear, 5},
        {"already rewarded", kRewarded, 7, now, kRewarded, 5},
        {"expired", kPending, 7, now - 1, kPending, 5},
    };
    for (const auto& [description, serverState, current, end, expectedState, expectedCurrent] :
         cases) {
        SCOPED_TRACE(description);
        profile.quests = {MakeDailyQuest(serverState, current, end)};
        const Quest& quest = *SignIn().Quests().getDailyQuests().at(0);
        EXPECT_EQ(quest.State(), expectedState);
        EXPECT_EQ(quest.Current(), expectedCurrent);
    }
}

TEST_F(Progress, QuestProgressRestartsOnlyOnNewDay) {
    profile.quests = {MakeDailyQuest(kPending, 3)};
    QuestManager& quests = SignIn().Quests();
    const auto quest = quests.getDailyQuests().at(0);
    quests.UpdateQuestList({MakeDailyQuest(kPending, 2)});
    EXPECT_EQ(quest->Current(), 3) << "progress can't be lost during the day";

    // Completed quests restart, too.
    quests.UpdateQuestList({MakeDailyQuest(kPending, 5)});
    constexpr int64_t tomorrow = now + 86'400;
    quests.UpdateQuestList({MakeDailyQuest(kPending, 1, tomorrow)});
    EXPECT_EQ(quest->Current(), 1);
}

TEST_F(Progress, QuestsMissingFromStaticDataAreIgnored) {
    PlayerQuestData unknownQuest = MakeDailyQuest(kPending, 3);
    unknownQuest.id = 99;
    profile.quests = {unknownQuest, MakeDailyQuest(kPending, 3)};
    EXPECT_THAT(SignIn().Quests().getDailyQuests(), SizeIs(1)) << "only one of them is known";
}

TEST_F(Progress, CompletedDailyAndEventQuestsAreCounted) {
    const PlayerQuestData questWithoutGoal{.id = eventQuest,
                                           .catagroy = eventGroup,
                                           .state = kPending,
                                           .endTime = DateTimeHelper::FromUnixTime(now + 100)};
    profile.quests = {MakeDailyQuest(kPending, 3), questWithoutGoal};
    QuestManager& quests = SignIn().Quests();
    EXPECT_EQ(quests.getEventQuests().at(0).quests.at(0)->State(), kClear)
        << "no progress is required";

    quests.UpdateQuestList({MakeDailyQuest(kPending, 5)});
    EXPECT_EQ(quests.GetCompletedQuestCount(), 2);
}

TEST_F(Progress, QuestUpdatesAreReported) {
    profile.quests = {MakeDailyQuest(kPending, 3)};
    QuestManager& quests = SignIn().Quests();
    std::vector<std::size_t> changedQuestCounts;
    const Subscription subscription = quests.OnQuestStateChanged.Subscribe(
        [&](const QuestList& changed) { changedQuestCounts.push_back(changed.size()); });
    quests.UpdateQuestList({});
    quests.UpdateQuestList({MakeDailyQuest(kPending, 2)});
    EXPECT_THAT(changedQuestCounts, ElementsAre(0, 1));
}

TEST_F(Progress, LoginRewardIsShownOnce) {
    SignIn();
    auto& rewards = Service<DailyRewardManager>();
    rewards.CheckDailyBonus({MakeLoginRewardMail({"3"})});
    rewards.CheckDailyBonus(
        {std::make_shared<Mail>(), MakeLoginRewardMail({"4"}), MakeLoginRewardMail({"5"})});
    EXPECT_TRUE(rewards.Trigger());
    EXPECT_FALSE(rewards.Trigger());
    ASSERT_EQ(popups.size(), 1u);
    EXPECT_EQ(popups[0].data.Get(DailyRewardManager::kDay), 4)
        << "the first reward of the latest mails counts";
}

TEST_F(Progress, LoginRewardNeedsValidDay) {
    SignIn();
    auto& rewards = Service<DailyRewardManager>();
    // Only the first login reward in each list counts.
    rewards.CheckDailyBonus({MakeLoginRewardMail({}), MakeLoginRewardMail({"2"})});
    rewards.CheckDailyBonus({MakeLoginRewardMail({"soon"})});
    EXPECT_FALSE(rewards.Trigger());
}

TEST_F(Progress, LoginRewardIsForgottenAtSignOut) {
    SignIn();
    auto& rewards = Service<DailyRewardManager>();
    rewards.CheckDailyBonus({MakeLoginRewardMail({"3"})});
    Service<ProfileManager>().clear();
    EXPECT_FALSE(rewards.Trigger());
}

}  // namespace
}  // namespace ruvo
