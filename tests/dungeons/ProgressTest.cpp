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
using testing::IsEmpty;
using testing::SizeIs;

/// A fixture with a chapter of three levels.
struct DungeonProgress : SignedInFixture {
    using enum Def::DungeonType;
    static constexpr int32_t chapter = 1, firstLevel = 11, secondLevel = 12, eventLevel = 1001;
    static constexpr int32_t event = 7, otherEvent = 8, eventChapter = 1, otherEventChapter = 2;
    /// The bits of a level's result.
    static constexpr int32_t noVictory = 0, victory = 1, firstStar = 2, secondStar = 4;

    DungeonProgress()
        : SignedInFixture(R"({
            "dungeonChapterData": [{"ChapterID": 1, "Levels": [
                {"id": 11, "chapter": 1}, {"id": 12, "chapter": 1}, {"id": 13, "chapter": 1}]}]
        })") {}

    using Chapters = std::vector<int32_t>;
    /// An event's state as sent by the server.
    MPConditionalDungeonData eventState{event, 0, std::nullopt, std::nullopt};
};

TEST_F(DungeonProgress, IsRestoredAtLogin) {
    // Each entry contains the results of consecutive levels, or none.
    profile.completedDungeons = {{5, std::nullopt}, {firstLevel, {{victory | firstStar, victory}}}};
    const CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    EXPECT_EQ(dungeons.GetResult(kDungeonStory, firstLevel), victory | firstStar);
    EXPECT_EQ(dungeons.GetResult(kDungeonStory, secondLevel), victory);
    EXPECT_EQ(dungeons.LastDungeonId(kDungeonStory, chapter), secondLevel);
}

TEST_F(DungeonProgress, OnlyVictoriesAreCounted) {
    profile.completedDungeons = {{firstLevel, {{victory | firstStar, victory, noVictory}}}};
    EXPECT_EQ(SignIn().CompleteDungeon().CountDungeonMissionComplete(chapter), 2);
}

TEST_F(DungeonProgress, EarnedStarsAreKept) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    dungeons.AddResult(firstLevel, victory | firstStar);
    dungeons.AddResult(firstLevel, victory | secondStar);
    EXPECT_EQ(dungeons.GetResult(kDungeonStory, firstLevel), victory | firstStar | secondStar);
}

TEST_F(DungeonProgress, UnknownResultBitsAreKeptOnlyFromFirstResult) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    constexpr int32_t unknownBit = 16, otherUnknownBit = 32;
    dungeons.AddResult(eventLevel, victory | unknownBit);
    dungeons.AddResult(eventLevel, firstStar | otherUnknownBit);
    EXPECT_EQ(dungeons.GetResult(kDungeonDaily, eventLevel), victory | unknownBit | firstStar);
}

TEST_F(DungeonProgress, EventLevelsAreSeparateFromStory) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    dungeons.AddResult(eventLevel, victory);
    EXPECT_TRUE(dungeons.Contain(kDungeonEvent, eventLevel));
    EXPECT_FALSE(dungeons.Contain(kDungeonStory, eventLevel));
    EXPECT_FALSE(dungeons.Contain(kDungeonUnknow, eventLevel));
}

TEST_F(DungeonProgress, EventUpdateReplacesOpenChapters) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    eventState.openChapterIds = Chapters{eventChapter};
    dungeons.UpdateConditionalDungeonData({eventState});
    EXPECT_TRUE(dungeons.IsEventChapterOpen(event, eventChapter));

    eventState.openChapterIds = Chapters{otherEventChapter};
    dungeons.UpdateConditionalDungeonData({eventState});
    EXPECT_FALSE(dungeons.IsEventChapterOpen(event, eventChapter));
    EXPECT_TRUE(dungeons.IsEventChapterOpen(event, otherEventChapter));
}

TEST_F(DungeonProgress, EventUpdateWithoutCompletedChaptersRemovesThem) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    eventState.onceClearedChapterID = Chapters{eventChapter};
    dungeons.UpdateConditionalDungeonData({eventState});
    EXPECT_TRUE(dungeons.WasEventChapterCompleted(event, eventChapter));

    eventState.onceClearedChapterID = std::nullopt;
    dungeons.UpdateConditionalDungeonData({eventState});
    EXPECT_FALSE(dungeons.WasEventChapterCompleted(event, eventChapter));
}

TEST_F(DungeonProgress, EventUpdateReplacesDropRate) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    for (const float dropRate : {0.5f, 0.25f}) {
        eventState.droprate = dropRate;
        dungeons.UpdateConditionalDungeonData({eventState});
        EXPECT_EQ(dungeons.GetUnlockEventData(event)->droprate, dropRate);
    }
}

TEST_F(DungeonProgress, EventUpdateKeepsOtherEvents) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    dungeons.UpdateConditionalDungeonData({eventState});
    eventState.eventGroupId = otherEvent;
    dungeons.UpdateConditionalDungeonData({eventState});
    EXPECT_TRUE(dungeons.ContainEvent(event));
    EXPECT_TRUE(dungeons.ContainEvent(otherEvent));
}

/// A fixture with a team of two large Cindles, and a team in which one of them is replaced by a
/// medium creature of the second species. All of them are fire creatures.
struct EntryConditions : SignedInFixture {
    using enum Def::EnterDungeonConditionType;
    static constexpr int32_t medium = 1, large = 2, fire = 1;
    static constexpr int32_t cindle = 1, secondSpecies = 2;

    EntryConditions()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "bodySize": 2, "nature": 1},
                          {"id": 2, "exp": 1, "bodySize": 1, "nature": 1},
                          {"id": 3, "exp": 1, "bodySize": 2, "nature": 2}],
            "exp1": [0], "kxp": [0]
        })") {
        const std::string_view texts = R"({"langData": [{
            "languageCode": "en", "languageKeyValuePairs": [
                {"key": "battleReady/notFullfill/type1", "value": "Only {0}"},
                {"key": "common/ruvo/1", "value": "Cindle"}]}]})";
        Service<LangaugePack>().AddLanguageData(LangaugePack(ParseJson(texts, "texts"), "texts"));
        Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    }

    /// Returns the names of the teams that meet a condition.
    std::vector<std::string> GetAdmittedTeams(Def::EnterDungeonConditionType type,
                                              int32_t param) const {
        std::vector<std::string> names;
        const EnterDungeonConditionSetting condition{1, type, param};
        if (DungeonManager::TeamFulfillsCondition(condition, largeTeam)) names.push_back("large");
        if (DungeonManager::TeamFulfillsCondition(condition, mixedTeam)) names.push_back("mixed");
        return names;
    }
    /// Returns the warning when the mixed team doesn't meet a level's conditions.
    std::string GetWarning(const std::vector<EnterDungeonConditionSetting>& conditions) {
        DungeonLevelData level;
        level.enterDungeonSettings = conditions;
        popups.clear();
        const bool canEnter = DungeonManager::EnsureCanEnterDungeon(level, mixedTeam);
        return canEnter || popups.size() != 1 ? "none" : popups[0].text;
    }

    const RuvoList largeTeam = {MakeCreature("a", cindle), nullptr, MakeCreature("b", cindle)};
    const RuvoList mixedTeam = {MakeCreature("a", cindle), MakeCreature("b", secondSpecies),
                                nullptr};
};

TEST_F(EntryConditions, RequireSizeElementOrSpecies) {
    EXPECT_THAT(GetAdmittedTeams(kSize, large), ElementsAre("large"));
    EXPECT_THAT(GetAdmittedTeams(kNature, fire), ElementsAre("large", "mixed"));
    EXPECT_THAT(GetAdmittedTeams(kPetId, secondSpecies), ElementsAre("mixed"))
        << "a single member of this species is enough";
}

TEST_F(EntryConditions, ExcludeSizeElementOrSpecies) {
    EXPECT_THAT(GetAdmittedTeams(kNORSize, medium), ElementsAre("large"));
    EXPECT_THAT(GetAdmittedTeams(kNORNature, fire), IsEmpty());
    EXPECT_THAT(GetAdmittedTeams(kNORPetId, secondSpecies), ElementsAre("large"));
}

TEST_F(EntryConditions, AreIgnoredIfUnknown) {
    constexpr Def::EnterDungeonConditionType unknownCondition{};
    EXPECT_THAT(GetAdmittedTeams(unknownCondition, 9), ElementsAre("large", "mixed"));
}

TEST_F(EntryConditions, WarningAboutSizeNamesAdmittedSpecies) {
    EXPECT_EQ(GetWarning({{1, kNature, fire}, {2, kSize, large}}), "Only Cindle")
        << "the only large species of fire";
}

TEST_F(EntryConditions, RequiredSpeciesDoesNotExcludeOthersFromWarning) {
    EXPECT_EQ(GetWarning({{1, kNature, fire}, {2, kSize, large}, {3, kPetId, secondSpecies}}),
              "Only Cindle")
        << "only one member has to be of the required species";
}

/// A fixture with a daily quest that requires five victories, and an event quest without a goal.
struct Quests : SignedInFixture {
    using enum QuestState;
    static constexpr int32_t dailyQuest = 1, eventQuest = 2, eventGroup = 4, goal = 5;
    static constexpr int64_t today = now + 100, tomorrow = today + 86'400;

    Quests()
        : SignedInFixture(R"({
            "quests": [{}, {"Id": 1, "criteriaValue": 5}, {"Id": 2, "catagroy": 4}]
        })") {}

    static PlayerQuestData MakeDailyQuest(int32_t progress, QuestState state = kPending,
                                          int64_t end = today) {
        return {.id = dailyQuest,
                .current = progress,
                .state = state,
                .endTime = DateTimeHelper::FromUnixTime(end)};
    }
    static PlayerQuestData MakeEventQuest() {
        return {.id = eventQuest,
                .catagroy = eventGroup,
                .state = kPending,
                .endTime = DateTimeHelper::FromUnixTime(today)};
    }
    /// Signs in with a daily quest, and returns it.
    std::shared_ptr<const Quest> SignInWith(const PlayerQuestData& quest) {
        profile.quests = {quest};
        return SignIn().Quests().getDailyQuests().at(0);
    }
};

TEST_F(Quests, AreCompletedWhenGoalIsReached) {
    EXPECT_EQ(SignInWith(MakeDailyQuest(goal - 1))->State(), kPending);
    EXPECT_EQ(SignInWith(MakeDailyQuest(goal))->State(), kClear);
}

TEST_F(Quests, ProgressStopsAtGoal) {
    EXPECT_EQ(SignInWith(MakeDailyQuest(goal + 2))->Current(), goal);
}

TEST_F(Quests, CannotBeCompletedTwice) {
    EXPECT_EQ(SignInWith(MakeDailyQuest(goal, kRewarded))->State(), kRewarded);
}

TEST_F(Quests, CannotBeCompletedAfterExpiry) {
    EXPECT_EQ(SignInWith(MakeDailyQuest(goal, kPending, now))->State(), kClear);
    EXPECT_EQ(SignInWith(MakeDailyQuest(goal, kPending, now - 1))->State(), kPending);
}

TEST_F(Quests, WithoutGoalAreCompletedAtOnce) {
    profile.quests = {MakeEventQuest()};
    EXPECT_EQ(SignIn().Quests().getEventQuests().at(0).quests.at(0)->State(), kClear);
}

TEST_F(Quests, ProgressNeverDecreasesDuringDay) {
    const auto quest = SignInWith(MakeDailyQuest(3));
    Me().Quests().UpdateQuestList({MakeDailyQuest(2)});
    EXPECT_EQ(quest->Current(), 3);
}

TEST_F(Quests, RestartOnNewDay) {
    const auto quest = SignInWith(MakeDailyQuest(goal));
    Me().Quests().UpdateQuestList({MakeDailyQuest(1, kPending, tomorrow)});
    EXPECT_EQ(quest->Current(), 1);
}

TEST_F(Quests, MissingFromStaticDataAreIgnored) {
    PlayerQuestData unknownQuest = MakeDailyQuest(3);
    unknownQuest.id = 99;
    profile.quests = {unknownQuest, MakeDailyQuest(3)};
    EXPECT_THAT(SignIn().Quests().getDailyQuests(), SizeIs(1)) << "only one of them is known";
}

TEST_F(Quests, CompletedOnesAreCountedInAllGroups) {
    profile.quests = {MakeDailyQuest(goal), MakeEventQuest()};
    EXPECT_EQ(SignIn().Quests().GetCompletedQuestCount(), 2);
}

TEST_F(Quests, UnfinishedOnesAreNotCounted) {
    SignInWith(MakeDailyQuest(goal - 1));
    EXPECT_EQ(Me().Quests().GetCompletedQuestCount(), 0);
}

TEST_F(Quests, EachUpdateIsReported) {
    QuestManager& quests = SignIn().Quests();
    std::vector<std::size_t> changedQuestCounts;
    const Subscription subscription = quests.OnQuestStateChanged.Subscribe(
        [&](const QuestList& changed) { changedQuestCounts.push_back(changed.size()); });
    quests.UpdateQuestList({});
    quests.UpdateQuestList({MakeDailyQuest(2)});
    EXPECT_THAT(changedQuestCounts, ElementsAre(0, 1));
}

struct LoginReward : SignedInFixture {
    LoginReward() : SignedInFixture("{}") { SignIn(); }

    /// Creates the mail that announces a reward. Its parameter is the day.
    static std::shared_ptr<Mail> MakeMail(const std::vector<std::string>& parameters) {
        auto mail = std::make_shared<Mail>();
        mail->title = "mail/daily_reward_title";
        mail->parameters = parameters;
        return mail;
    }

    DailyRewardManager& rewards = Service<DailyRewardManager>();
};

TEST_F(LoginReward, IsShownOnce) {
    rewards.CheckDailyBonus({std::make_shared<Mail>(), MakeMail({"4"})});
    EXPECT_TRUE(rewards.Trigger());
    EXPECT_FALSE(rewards.Trigger());
    ASSERT_THAT(popups, SizeIs(1));
    EXPECT_EQ(popups[0].data.Get(DailyRewardManager::kDay), 4);
}

TEST_F(LoginReward, FirstOneOfLatestMailsIsShown) {
    rewards.CheckDailyBonus({MakeMail({"3"})});
    rewards.CheckDailyBonus({MakeMail({"4"}), MakeMail({"5"})});
    rewards.Trigger();
    ASSERT_THAT(popups, SizeIs(1));
    EXPECT_EQ(popups[0].data.Get(DailyRewardManager::kDay), 4);
}

TEST_F(LoginReward, NeedsValidDay) {
    rewards.CheckDailyBonus({MakeMail({"soon"})});
    EXPECT_FALSE(rewards.Trigger());
    rewards.CheckDailyBonus({MakeMail({}), MakeMail({"2"})});
    EXPECT_FALSE(rewards.Trigger()) << "only the first reward in the list counts";
}

TEST_F(LoginReward, IsForgottenAtSignOut) {
    rewards.CheckDailyBonus({MakeMail({"3"})});
    Service<ProfileManager>().clear();
    EXPECT_FALSE(rewards.Trigger());
}

}  // namespace
}  // namespace ruvo
