#include <gmock/gmock.h>

#include "battle/rules/DamageManager.h"
#include "battle/rules/ai/AIUtils.h"
#include "battle/rules/playback/BattleActionMgr.h"
#include "battle/rules/playback/BattleDisplayDetailDataGrenerater.h"
#include "battle/rules/skills/BattleSkillDetectMgr.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Skills.h"
#include "tests/battle/Arena.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using enum Def::SkillTypeGroup;
using enum Def::TeamSide;

TEST(RandomMgr, SameSeedProducesSameSequence) {
    const auto generate = [](int32_t seed, int32_t count) {
        RandomMgr random(seed);
        std::vector<int32_t> numbers;
        for (int32_t i = 0; i < count; ++i) numbers.push_back(random.RandomRange(0, 100));
        return numbers;
    };
    EXPECT_THAT(generate(42, 10), ElementsAre(66, 21, 7, 40, 11, 79, 53, 98, 81, 66));
    EXPECT_THAT(generate(0, 5), ElementsAre(92, 25, 99, 15, 12));
    EXPECT_THAT(generate(1, 5), ElementsAre(36, 20, 95, 25, 90));
    EXPECT_EQ(generate(-1, 5), generate(1, 5));
}

TEST(RandomMgr, SingleValueRangeConsumesNoRandomNumber) {
    RandomMgr random(12345);
    EXPECT_EQ(random.RandomRange(0, 3), 1);
    EXPECT_EQ(random.RandomRange(0, 3), 2);
    EXPECT_EQ(random.RandomRange(0.0f, 1.0f), 0.73f);
    EXPECT_EQ(random.RandomRange(5, 5), 5);
    EXPECT_EQ(random.RandomRange(0.5f, 0.5f), 0.5f);
    EXPECT_EQ(random.GeneratedCount(), 3);
    EXPECT_EQ(random.RandomRange(0, 2), 0);
    EXPECT_THROW(random.RandomRange(1, 0), std::invalid_argument);
}

TEST(Damage, DependsOnStatsSkillsAndBuffs) {
    Arena arena({{ATK, {1.2f}},
                 {Shield, {0.6f, 4}, {{"duration", 2}, {"decreaseTime", 3}}},
                 {TrueDamageATK, {0.25f}},
                 {PerforationATK, {1}},
                 {FirstStrikeATK, {1}},
                 {NatureATK, {1, 2}},
                 {ComboHitATK, {2, 3}}});
    arena.AddCreature(Player).level = 20;
    arena.setup.playerData[0].enermy.attack = 120;
    arena.AddCreature(Player);
    Character& largeCreature = arena.AddCreature(Enemy);
    largeCreature.defense = 80;
    largeCreature.bodySize = Def::Bodysize::M;
    largeCreature.nature = Def::Nature::Wood;
    arena.AddCreature(Enemy);
    Battle& battle = arena.StartBattle();
    ZeqCharacter& strongAttacker = *battle.selfTeam.AllCharacters()[0];
    ZeqCharacter& plainAttacker = *battle.selfTeam.AllCharacters()[1];
    ZeqCharacter& shieldedTarget = *battle.enemyTeam.AllCharacters()[0];
    ZeqCharacter& target = *battle.enemyTeam.AllCharacters()[1];
    const auto damage = [&](int32_t skill, const ZeqCharacter& from, const ZeqCharacter& to,
                            bool isCritical = false, bool isHit = true,
                            int32_t playedSkillCount = 1) {
        return DamageManager::CalculateSingleTotalDamage(battle, arena.GetSkill(skill), from, to,
                                                         isCritical, isHit, playedSkillCount);
    };
    EXPECT_EQ(damage(1, plainAttacker, target), 50);
    EXPECT_EQ(damage(1, plainAttacker, target, false, false), 0);
    EXPECT_EQ(damage(4, plainAttacker, target, false, false), 2)
        << "true damage (2.5) applies even if the attack misses";
    EXPECT_EQ(damage(5, plainAttacker, target), 110) << "99 + 5.5 + 5 = 109.5";
    EXPECT_EQ(damage(6, plainAttacker, target), 0);
    EXPECT_EQ(damage(7, plainAttacker, target), 50) << "neither element has an advantage";
    EXPECT_EQ(damage(8, plainAttacker, target, false, true, 2), 101);
    EXPECT_EQ(damage(8, plainAttacker, target, false, true, 3), 301) << "three skills form a chain";
    plainAttacker.buffMultipliers.buffAtkRatio = 1.2f;
    EXPECT_EQ(damage(1, plainAttacker, target), 95);
    plainAttacker.buffMultipliers.buffDefRatio = 100;
    EXPECT_EQ(damage(2, target, plainAttacker), 14) << "the minimum is (1 + 5.5 + 5) * 1.2";

    EXPECT_TRUE(
        battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(3), &shieldedTarget));
    EXPECT_EQ(damage(2, strongAttacker, shieldedTarget, true), 132);
}

TEST(Buffs, DefeatedCreatureIgnoresHealingAndBuffs) {
    Arena arena({{PoisonATK, {1, 1.01f, 0.5f}, {{"duration", 2}}},
                 {AD, {1}, {{"duration", 2}, {"type", 2}}},
                 {Resurrect, {0.5f}},
                 {Undeath, {1}, {{"duration", 2}}}});
    Battle& battle = arena.StartBattle();
    ZeqCharacter& creature = *battle.enemyTeam.AllCharacters()[0];
    const auto addBuff = [&](int32_t skill) {
        return battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(skill), &creature);
    };
    EXPECT_TRUE(addBuff(3));
    EXPECT_EQ(creature.Attack(), 100 * 1.2f);
    creature.OnHurt(100);
    EXPECT_TRUE(creature.IsDead());
    EXPECT_EQ(creature.Attack(), 100);

    const int32_t randomCount = battle.random.GeneratedCount();
    EXPECT_FALSE(addBuff(2));
    EXPECT_EQ(battle.random.GeneratedCount(), randomCount + 1)
        << "a random number is generated anyway";
    creature.OnHeal(50);
    creature.OnHurt(-50);
    EXPECT_EQ(creature.HP(), 0);
    ResurrectRuntimeSkill::Execute(creature, arena.GetSkill(4));
    EXPECT_EQ(creature.HP(), 50);
    EXPECT_FALSE(creature.IsDead());
    EXPECT_TRUE(addBuff(2));
    EXPECT_EQ(creature.HP(), 1) << "poison doesn't kill, even if it deals all 50 damage";
    EXPECT_TRUE(addBuff(5));
    BattleActionGroupData feverHit;
    feverHit.group.emplace_back() = {0, Player, true, 1, {}};
    BattleDisplayDetailDataGrenerater::Execute(battle, feverHit, DisplayType::Fever);
    EXPECT_EQ(creature.HP(), 1) << "a hit for the last HP doesn't kill, either";
}

TEST(Buffs, ProtectionBlocksAllStatusEffects) {
    for (const auto state : {PoisonATK, ParalysisATK, ConfusionATK, DeathATK}) {
        Arena arena({{state, {1, 1, 1}, {{"duration", 2}}},
                     {StateProtect, {1}, {{"duration", 3}, {"type", 2}}}});
        Battle& battle = arena.StartBattle();
        const auto addBuff = [&](int32_t skill) {
            return battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(skill),
                                          battle.enemyTeam.AllCharacters()[0]);
        };
        EXPECT_TRUE(addBuff(3));
        EXPECT_FALSE(addBuff(2)) << "state " << static_cast<int32_t>(state);
    }
}

/// Damage records contain both the full healing effect (`damage`) and the HP actually restored
/// (`healedAmount`).
TEST(Healing, RestoresOnlyMissingHP) {
    Arena arena({{Heal, {0.25f}, {{"targetSide", 0}}}});
    Battle& battle = arena.StartBattle();
    ZeqCharacter& creature = *battle.selfTeam.AllCharacters()[0];
    BattleActionGroupData group;
    BattleActionClipData& clip = group.group.emplace_back();
    clip.side = Player;
    clip.skills = {&arena.GetSkill(2)};
    for (const auto& [missing, healed] : {std::pair(0, 0), {20, 20}, {50, 25}}) {
        creature.OnHurt(static_cast<float>(missing));
        const auto record =
            BattleDisplayDetailDataGrenerater::ExecuteQTE(battle, group, DisplayType::Buff);
        const DamageData& heal = record.buffs.at(0).record.at(0).target.change.damage[0];
        EXPECT_EQ(heal.damage, -25);
        EXPECT_EQ(heal.healedAmount, static_cast<float>(healed));
    }
}

TEST(Buffs, StackDurationsAndRespectActivationTime) {
    const Json durationFields = {{"duration", 2}, {"decreaseTime", 3}};
    Json delayedFields = durationFields;
    delayedFields["activeTime"] = 1;
    Arena arena({{Shield, {0.6f, 3}, durationFields},
                 {Shield, {0.5f, 9}, durationFields},
                 {AD, {1}, delayedFields},
                 {AD, {-1}, delayedFields}});
    Battle& battle = arena.StartBattle();
    ZeqCharacter& creature = *battle.enemyTeam.AllCharacters()[0];
    const auto addBuff = [&](int32_t skill) {
        battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(skill), &creature);
    };
    const auto endRound = [&] {
        battle.buffMgr.DecreaseDuration(Def::SkillDecreaseTime::RoundEnd, &creature);
        ++battle.currentRound;
        return creature.buffMultipliers.buffedShield;
    };
    addBuff(2);
    addBuff(3);
    EXPECT_EQ(creature.buffContainer.Get(Shield)->CurrentDuration(), 3)
        << "limited by the first buff's maximum";
    EXPECT_EQ(creature.buffMultipliers.buffedShield, 0.6f);
    EXPECT_EQ(endRound(), 0.6f);
    EXPECT_EQ(endRound(), 0.5f);
    EXPECT_EQ(endRound(), 0);
    EXPECT_FALSE(creature.buffContainer.HasBuff(Shield));

    addBuff(4);
    EXPECT_EQ(creature.Attack(), 100);
    endRound();
    EXPECT_EQ(creature.buffContainer.Get(AD)->CurrentDuration(), 2) << "the buff isn't active yet";
    addBuff(5);
    EXPECT_FALSE(creature.buffContainer.HasBuff(AD)) << "the two buffs cancel each other out";
}

TEST(Roster, DeploysCreaturesWithinCostLimitAndSlots) {
    const auto deployedIndices = [](const std::vector<int32_t>& costs, int32_t bossIndex = -1) {
        Arena arena;
        for (const int32_t cost : costs) {
            arena.AddCreature(Enemy, {1}, cost);
            arena.setup.enemyData.back().position = Def::MainGameTeamLocator::Left;
        }
        if (bossIndex >= 0) arena.setup.enemyData[bossIndex].isBoss = true;
        std::vector<int32_t> indices;
        for (const ZeqCharacter* character : arena.StartBattle().enemyTeam.AllCharacters()) {
            indices.push_back(character->BattleUID() - 2);
        }
        return indices;
    };
    EXPECT_THAT(deployedIndices({1, 1, 2}), ElementsAre(0, 1));
    EXPECT_THAT(deployedIndices({2, 2, 1}), ElementsAre(0, 2));
    EXPECT_THAT(deployedIndices({0, -1, 0, 1}), ElementsAre(0, 1, 2));
    EXPECT_THAT(deployedIndices({1, 1, 1}, 0), ElementsAre(0));
    EXPECT_THAT(deployedIndices({1, 1, 1}, 1), ElementsAre(0, 2));
    EXPECT_THAT(deployedIndices({9, 9}), ElementsAre(0)) << "an empty field accepts any creature";
}

TEST(Roster, ReserveEntersEmptyFieldRegardlessOfCost) {
    Arena arena;
    arena.AddCreature(Enemy);
    arena.AddCreature(Enemy, {1}, 9);
    Battle& battle = arena.StartBattle();
    ZeqCharacter& first = *battle.enemyTeam.AllCharacters()[0];
    EXPECT_FALSE(battle.enemyTeam.FillEnermy());
    first.OnHurt(100);
    EXPECT_FALSE(battle.CheckGameOver());
    battle.selfTeam.SetRandomTarget(battle.random);
    EXPECT_EQ(battle.selfTeam.GetTarget(), &first) << "there is no other target";
    battle.enemyTeam.CleanDeadTeamCharacter();
    EXPECT_TRUE(battle.enemyTeam.FillEnermy());
}

TEST(Roster, RejectsInvalidFighters) {
    const auto startBattle = [](auto change) {
        Arena arena;
        arena.FillEmptyTeams();
        change(arena.setup.enemyData);
        Battle battle(arena.data, arena.setup);
    };
    using Data = std::vector<NetBattleData>;
    EXPECT_THROW(startBattle([](Data& data) { data.clear(); }), MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.id = 7; }), MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.hp = 0; }), MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.nature = {}; }), MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.bodySize = Def::Bodysize{4}; }),
                 MalformedDataError);
}

TEST(AIUtils, FindsBestCombinationOfTeamCommands) {
    const Json none = Json::object();
    Arena arena({{ATK, {1}, none, {1, 2}}, {ATK, {1}, none, {2, 3}}, {ATK, {1}, none, {3, 4}}});
    arena.AddCreature(Player, {2, 3});
    arena.AddCreature(Player, {2, 4});
    std::vector<std::vector<int32_t>> values;
    for (const auto& command :
         AIUtils::findBestCombination(arena.StartBattle().selfTeam.AllCharacters())) {
        values.push_back(command.value);
    }
    values.resize(2);
    EXPECT_THAT(values, ElementsAre(ElementsAre(1, 2, 3, 4), ElementsAre(1, 2, 1, 2)));
}

TEST(SkillDetection, FindsEveryCommandInBallSequence) {
    const Json none = Json::object();
    Arena arena({{ATK, {1}, none, {1, 2, 1}}, {ATK, {1}, none, {3}}});
    arena.AddCreature(Player, {1, 2, 3});
    arena.AddCreature(Player, {1, 99});
    const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
    const auto find = [&](const std::vector<int32_t>& balls) {
        std::vector<int32_t> ids;
        for (const RuvoSkillData* skill : detection.DetectSkill(balls)) ids.push_back(skill->id);
        return ids;
    };
    EXPECT_THAT(find({1, 2, 1, 2}), ElementsAre(1, 1, 2));
    EXPECT_THAT(find({2, 1, 3, 3}), ElementsAre());
    EXPECT_THAT(find({3}), ElementsAre()) << "a single ball isn't a command";
}

TEST(ActionQueue, GroupsConsecutiveActionsOfSameTeam) {
    Arena arena;
    Battle& battle = arena.StartBattle();
    const auto makeAction = [&](float time) {
        return BattleActivedSkillData{time, {&arena.GetSkill(1)}, false, 0};
    };
    const BattleActivedSkillData fever{0, {}, true, 20};
    BattleActionMgr actions;
    actions.GenerateAttackQueue(battle, {makeAction(9), makeAction(8), makeAction(5)},
                                {makeAction(7), makeAction(4)}, fever, fever);
    EXPECT_THAT(actions.GroupAction(), ElementsAre(ElementsAre(0, 1)));
    std::vector<std::size_t> sizes;
    for (const auto& group : actions.GetActionGroupList()) sizes.push_back(group.group.size());
    EXPECT_THAT(sizes, ElementsAre(2, 2, 2));
    EXPECT_EQ(actions.GetActionGroupList()[0].group[0].skills.size(), 2u);
}

TEST(Items, ImproveBallRatiosAndFeverCharge) {
    Arena arena({{ATK, {1}, Json::object(), {3, 4}}});
    arena.tables["ruvoDatas"].push_back({{"id", 2}, {"src", "two"}});
    StaticDataContainer data;
    data.Load(arena.tables, "the arena");
    arena.AddCreature(Player, {2}).id = 2;
    arena.AddCreature(Player);
    arena.setup.gameMode = Def::GameBattleMode::PVE;
    arena.setup.useItems = {{1, Def::ItemCategory::FriendlyCommand, 1},
                            {2, Def::ItemCategory::DoubleFever, 1}};
    arena.FillEmptyTeams();
    const Battle battle(data, arena.setup);
    const float baseRatio = 0.16f;
    EXPECT_THAT(battle.ballPoolMgr.BallRatio(), ElementsAre(4 * baseRatio, 4 * baseRatio, baseRatio,
                                                            baseRatio, baseRatio, baseRatio))
        << "the team's best command is 1-2-1-2, because its first species comes first";
    EXPECT_EQ(battle.feverMgr.CurrentIncrement(), 1.5f);
}

TEST(WinConditions, DependOnRoundsTapsAndDefeatedTeams) {
    enum DefeatedTeam { None, Enemies, Players };
    struct Case {
        std::vector<int32_t> winCondition;
        int32_t round, taps;
        DefeatedTeam defeatedTeam;
        bool isComplete, isDefeat;
    };
    const Case cases[] = {
        {{0}, 9, 9, None, false, false},      {{0}, 9, 9, Enemies, true, false},
        {{0}, 1, 0, Players, false, true},    {{1, 3}, 3, 0, Enemies, true, false},
        {{1, 3}, 4, 0, Enemies, false, true}, {{1, 3}, 3, 0, None, false, false},
        {{1}, 1, 0, Enemies, false, true},    {{2, 12}, 9, 12, Enemies, true, false},
        {{2, 12}, 1, 13, None, false, true},  {{3, 5}, 5, 0, None, false, false},
        {{3, 5}, 6, 0, None, true, false},    {{3, 5}, 6, 0, Players, false, true},
        {{8}, 1, 0, Enemies, false, false},   {{}, 1, 0, Enemies, true, false},
    };
    for (const Case& testCase : cases) {
        Arena arena;
        Battle& battle = arena.StartBattle();
        battle.currentRound = testCase.round;
        if (testCase.defeatedTeam == Enemies) battle.enemyTeam.AllCharacters()[0]->OnHurt(100);
        if (testCase.defeatedTeam == Players) battle.selfTeam.AllCharacters()[0]->OnHurt(100);
        DungeonLevelData level;
        level.winCondition = testCase.winCondition;
        BattleClearManager rule(&level);
        rule.AddCurrentCount(ClearType::kLimitBallKillAll, testCase.taps);
        EXPECT_EQ(rule.Complete(battle), testCase.isComplete) << "case " << &testCase - cases;
        EXPECT_EQ(rule.Defeat(battle), testCase.isDefeat) << "case " << &testCase - cases;
    }
}

TEST(Missions, AwardStarsWhenRequirementsAreMet) {
    MissionRequirement values;
    values.natureCount = {0, 0, 0, 2, 1};
    values.roundCount = 4;
    values.maxRoundCmdCount = 5;
    values.maxBattleCmdCount = 8;
    values.speciesIds = {3, 7};
    values.isWin = true;
    const auto earnsStar = [&](int32_t type, std::vector<int32_t> filter) {
        DungeonLevelData level;
        level.dungeonMissions = {{}, {Def::DungeonStarRewardType{type}, std::move(filter)}};
        return MissionHelper::Check(level, values) == Def::RewardMask::kSecondRewardClear;
    };
    EXPECT_TRUE(earnsStar(1, {}) && earnsStar(2, {}) && !earnsStar(3, {}));
    EXPECT_TRUE(earnsStar(4, {4}) && !earnsStar(4, {3}));
    EXPECT_TRUE(earnsStar(5, {2, 3}) && !earnsStar(5, {2, 4}) && !earnsStar(5, {0, 9}));
    EXPECT_TRUE(earnsStar(6, {5}) && !earnsStar(6, {6}));
    EXPECT_TRUE(earnsStar(7, {8}) && !earnsStar(7, {9}));
    EXPECT_TRUE(earnsStar(8, {7}) && !earnsStar(8, {4}));
    EXPECT_TRUE(earnsStar(9, {4}) && !earnsStar(9, {7}));
    values.isWin = false;
    values.diedCount = 1;
    EXPECT_FALSE(earnsStar(1, {}) || earnsStar(2, {}) || earnsStar(4, {4}));
}

}  // namespace
}  // namespace ruvo
