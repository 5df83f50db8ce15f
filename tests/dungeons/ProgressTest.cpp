#include "core/DateTimeHelper.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/DailyRewardManager.h"
#include "dungeons/model/DungeonManager.h"
#include "dungeons/model/QuestManager.h"
#include "tests/connection/SignedInFixture.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum Def::DungeonType;
using enum QuestState;

struct Progress : SignedInFixture {
    Progress()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "bodySize": 2, "nature": 1},
                          {"id": 2, "exp": 1, "bodySize": 1, "nature": 1}],
            "exp1": [0], "kxp": [0],
            "dungeonChapterData": [{"ChapterID": 1, "Levels": [
                {"id": 11, "chapter": 1}, {"id": 12, "chapter": 1}, {"id": 13, "chapter": 1}]}],
            "quests": [{}, {"Id": 1, "criteriaValue": 5}, {"Id": 2, "catagroy": 4},
                       {"Id": 3, "criteriaValue": 5}]
        })") {}

    static PlayerQuestData MakeQuestData(int32_t id, QuestState state, int32_t current,
                                         int64_t end = now + 100) {
        return {id, id == 2 ? 4 : 0, 0, current, state, DateTimeHelper::FromUnixTime(end)};
    }
};

TEST_F(Progress, DungeonProgressIsNeverLost) {
    profile.completedDungeons = {{5, std::nullopt}, {11, {{3, 1, 0}}}};
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    EXPECT_EQ(dungeons.GetResult(kDungeonStory, 11), 3);
    EXPECT_TRUE(dungeons.Contain(kDungeonStory, 13));
    EXPECT_EQ(dungeons.LastDungeonId(kDungeonStory, 1), 13);
    EXPECT_EQ(dungeons.CountDungeonMissionComplete(1), 2);

    dungeons.AddResult(11, 4);
    EXPECT_EQ(dungeons.GetResult(kDungeonStory, 11), 7);
    dungeons.AddResult(1001, 17);
    dungeons.AddResult(1001, 34);
    EXPECT_EQ(dungeons.GetResult(kDungeonDaily, 1001), 17 | 2);
    EXPECT_TRUE(dungeons.Contain(kDungeonEvent, 1001));
    EXPECT_FALSE(dungeons.Contain(kDungeonStory, 1001));
    EXPECT_FALSE(dungeons.Contain(kDungeonUnknow, 1001));
}

TEST_F(Progress, EventUpdatesReplaceUnlockedChapters) {
    CompleteDungeonMgr& dungeons = SignIn().CompleteDungeon();
    dungeons.UpdateConditionalDungeonData({{7, 0.5f, {{1, 2}}, {{1}}}, {8, 0, {}, {}}});
    EXPECT_TRUE(dungeons.WasEventChapterCompleted(7, 1));
    dungeons.UpdateConditionalDungeonData({{7, 0.25f, {{2}}, std::nullopt}});
    EXPECT_EQ(dungeons.GetUnlockEventData(7)->droprate, 0.25f);
    EXPECT_TRUE(dungeons.IsEventChapterOpen(7, 2));
    EXPECT_FALSE(dungeons.IsEventChapterOpen(7, 1));
    EXPECT_FALSE(dungeons.WasEventChapterCompleted(7, 1));
    EXPECT_TRUE(dungeons.ContainEvent(8));
}

TEST_F(Progress, TeamMustMeetDungeonEntryConditions) {
    using enum Def::EnterDungeonConditionType;
    const RuvoList sameSpecies = {MakeCreature("a"), nullptr, MakeCreature("b")};
    const RuvoList mixedSpecies = {MakeCreature("a"), MakeCreature("b", 2), nullptr};
    struct Case {
        Def::EnterDungeonConditionType type;
        int32_t param;
        bool isSameAllowed, isMixedAllowed;
    };
    for (const auto& [type, param, sameMay, mixedMay] :
         {Case{kSize, 2, true, false}, Case{kNature, 1, true, true}, Case{kPetId, 2, false, true},
          Case{kNORSize, 1, true, false}, Case{kNORNature, 1, false, false},
          Case{kNORPetId, 2, true, false}, Case{{}, 9, true, true}}) {
        SCOPED_TRACE(static_cast<int>(type));
        EXPECT_EQ(DungeonManager::TeamFulfillsCondition({1, type, param}, sameSpecies), sameMay);
        EXPECT_EQ(DungeonManager::TeamFulfillsCondition({1, type, param}, mixedSpecies), mixedMay);
    }
    const Json texts = ParseJson(R"({"langData": [{"languageCode": "en", "languageKeyValuePairs": [
        {"key": "battleReady/notFullfill/type1", "value": "Only {0}"},
        {"key": "common/ruvo/1", "value": "Ada"}]}]})",
                                 "texts");
    Service<LangaugePack>().AddLanguageData(LangaugePack(texts, "texts"));
    Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    DungeonLevelData level;
    level.enterDungeonSettings = {{1, kNature, 1}, {2, kSize, 2}, {3, kPetId, 9}};
    EXPECT_FALSE(DungeonManager::CanEnterDungeon(level, mixedSpecies));
    ASSERT_EQ(popups.size(), 1u);
    EXPECT_EQ(popups[0].text, "Only Ada");
}

TEST_F(Progress, QuestsCompleteWhenGoalIsReached) {
    struct Case {
        QuestState serverState;
        int32_t current;
        int64_t end;
        QuestState state;
        int32_t expectedCurrent;
    };
    for (const auto& [told, current, end, state, shown] :
         {Case{kPending, 3, now, kPending, 3}, Case{kPending, 7, now, kClear, 5},
          Case{kRewarded, 7, now, kRewarded, 5}, Case{kPending, 7, now - 1, kPending, 5}}) {
        profile.quests = {MakeQuestData(1, told, current, end)};
        const Quest& quest = *SignIn().Quests().getDailyQuests().at(0);
        EXPECT_EQ(quest.State(), state);
        EXPECT_EQ(quest.Current(), shown);
    }
}

TEST_F(Progress, QuestUpdatesPreserveExistingObjects) {
    profile.quests = {MakeQuestData(1, kPending, 3), MakeQuestData(99, kPending, 3),
                      MakeQuestData(2, kPending, 0)};
    QuestManager& questManager = SignIn().Quests();
    const auto dailyQuest = questManager.getDailyQuests().at(0);
    EXPECT_EQ(questManager.getEventQuests().at(0).quests.at(0)->State(), kClear) << "the goal is 0";
    std::size_t notificationTotal = 0;
    const Subscription subscription = questManager.OnQuestStateChanged.Subscribe(
        [&](const QuestList& changed) { notificationTotal += 1 + changed.size(); });
    questManager.UpdateQuestList({});
    questManager.UpdateQuestList({MakeQuestData(1, kPending, 2)});
    EXPECT_EQ(notificationTotal, 3u);
    EXPECT_EQ(dailyQuest->Current(), 3);
    questManager.UpdateQuestList({MakeQuestData(1, kPending, 5)});
    EXPECT_EQ(questManager.GetCompletedQuestCount(), 2);
    questManager.UpdateQuestList({MakeQuestData(1, kPending, 1, now + 86'400)});
    EXPECT_EQ(dailyQuest->Current(), 1) << "a new day has started";
}

TEST_F(Progress, LoginRewardsAreShownOnce) {
    const auto makeBonusMail = [](std::vector<std::string> parameters) {
        auto mail = std::make_shared<Mail>();
        mail->title = "mail/daily_reward_title";
        mail->parameters = std::move(parameters);
        return mail;
    };
    auto& rewards = Service<DailyRewardManager>();
    SignIn();
    rewards.CheckDailyBonus({makeBonusMail({}), makeBonusMail({"2"})});
    rewards.CheckDailyBonus({makeBonusMail({"soon"})});
    EXPECT_FALSE(rewards.Trigger());
    rewards.CheckDailyBonus({makeBonusMail({"3"})});
    rewards.CheckDailyBonus({std::make_shared<Mail>(), makeBonusMail({"4"}), makeBonusMail({"5"})});
    EXPECT_TRUE(rewards.Trigger());
    EXPECT_FALSE(rewards.Trigger());
    ASSERT_EQ(popups.size(), 1u);
    EXPECT_EQ(popups[0].data.Get(DailyRewardManager::kDay), 4);

    rewards.CheckDailyBonus({makeBonusMail({"3"})});
    Service<ProfileManager>().clear();
    EXPECT_FALSE(rewards.Trigger());
}

}  // namespace
}  // namespace ruvo
