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
    const auto generate = [](int32_t seed, int32_t count, int32_t limit = 100) {
        RandomMgr random(seed);
        std::vector<int32_t> numbers;
        for (int32_t i = 0; i < count; ++i) numbers.push_back(random.RandomRange(0, limit));
        return numbers;
    };
    // Both devices in a duel must generate exactly these numbers.
    EXPECT_THAT(generate(42, 10), ElementsAre(66, 21, 7, 40, 11, 79, 53, 98, 81, 66));
    EXPECT_THAT(generate(0, 5), ElementsAre(92, 25, 99, 15, 12));
    EXPECT_THAT(generate(1, 5), ElementsAre(36, 20, 95, 25, 90));
    EXPECT_EQ(generate(-1, 5), generate(1, 5)) << "the seed's sign is ignored";
    constexpr int32_t targetCount = 3;
    EXPECT_THAT(generate(42, 10, targetCount), ElementsAre(2, 0, 0, 1, 0, 2, 1, 2, 2, 1));
}

TEST(RandomMgr, FractionsHaveTwoDecimalsAndIncludeMaximum) {
    RandomMgr random(0);
    EXPECT_EQ(random.RandomRange(0.0f, 1.0f), 0.92f);
    EXPECT_EQ(random.RandomRange(0.0f, 1.0f), 0.25f);
    EXPECT_EQ(random.RandomRange(0.0f, 1.0f), 1);
}

TEST(RandomMgr, SingleValueRangeConsumesNoRandomNumber) {
    RandomMgr random(42);
    random.RandomRange(0, 2);
    EXPECT_EQ(random.RandomRange(5, 5), 5);
    EXPECT_EQ(random.RandomRange(0.5f, 0.5f), 0.5f);
    EXPECT_EQ(random.GeneratedCount(), 1) << "only the first range has several values";
    EXPECT_EQ(random.RandomRange(0, 100), 21) << "the second number for this seed comes next";
}

TEST(RandomMgr, RejectsMaximumBelowMinimum) {
    EXPECT_THROW(RandomMgr().RandomRange(1, 0), std::invalid_argument);
}

struct AttackOptions {
    bool isHit = true;
    /// The number of skills played together.
    int32_t skillCount = 1;
    float attackBuff = 1, defenceBuff = 1;
};

/// Returns the damage that a skill deals. The attacker is at level 10 and has 100 attack, the
/// target has 60 defence.
float GetDamage(const Arena::Skill& skill, const AttackOptions& options = {}) {
    Arena arena({skill});
    Battle& battle = arena.StartBattle();
    ZeqCharacter& attacker = *battle.selfTeam.AllCharacters()[0];
    ZeqCharacter& target = *battle.enemyTeam.AllCharacters()[0];
    attacker.buffMultipliers.buffAtkRatio = options.attackBuff;
    target.buffMultipliers.buffDefRatio = options.defenceBuff;
    constexpr bool isCritical = false;
    return DamageManager::CalculateSingleTotalDamage(battle, arena.GetSkill(Arena::firstSkill),
                                                     attacker, target, isCritical, options.isHit,
                                                     options.skillCount);
}

TEST(Damage, DependsOnSkillType) {
    // Level 10 adds 10.5 points. Halves are rounded to the even number.
    EXPECT_EQ(GetDamage({ATK, {1}}), 50) << "100 attack - 60 defence + 10.5";
    EXPECT_EQ(GetDamage({PerforationATK, {1}}), 110) << "100 attack - 1 defence + 10.5";
    EXPECT_EQ(GetDamage({FirstStrikeATK, {1}}), 0) << "skills of this type deal no damage";
    EXPECT_EQ(GetDamage({NatureATK, {1, 2}}), 50) << "neither element has an advantage";
}

TEST(Damage, MissedAttackDealsOnlyTrueDamage) {
    EXPECT_EQ(GetDamage({ATK, {1}}, {.isHit = false}), 0);
    EXPECT_EQ(GetDamage({TrueDamageATK, {0.25f}}, {.isHit = false}), 2)
        << "0.25 * level 10 = 2.5, rounded to the even number";
}

TEST(Damage, ComboHitBonusRequiresThreeSkills) {
    const Arena::Skill comboHit{ComboHitATK, {2, 3}};
    EXPECT_EQ(GetDamage(comboHit, {.skillCount = 2}), 101) << "2 * (100 - 60 + 10.5)";
    EXPECT_EQ(GetDamage(comboHit, {.skillCount = 3}), 301) << "2 * (2 * 100 - 60 + 10.5)";
}

TEST(Damage, BuffsCountTwice) {
    // Both devices in a duel must use single precision, in which the result is just above 94.5.
    EXPECT_EQ(GetDamage({ATK, {1}}, {.attackBuff = 1.2f}), 95) << "100 * 1.2 * 1.2 - 60 + 10.5";
}

TEST(Damage, HighDefenceLeavesMinimumDamage) {
    EXPECT_EQ(GetDamage({ATK, {1.2f}}, {.defenceBuff = 100}), 14) << "1.2 * (1 + 10.5) = 13.8";
}

TEST(Damage, AllFactorsAreMultiplied) {
    constexpr int32_t attack = Arena::firstSkill, shield = attack + 1;
    Arena arena({{ATK, {1.2f}}, {Shield, {0.6f, 4}, {{"duration", 2}}}});
    Character& strongCreature = arena.AddCreature(Player);
    strongCreature.level = 20;
    strongCreature.attack = 120;
    Character& largeCreature = arena.AddCreature(Enemy);
    largeCreature.defense = 80;
    largeCreature.bodySize = Def::Bodysize::M;
    largeCreature.nature = Def::Nature::Wood;
    Battle& battle = arena.StartBattle();
    ZeqCharacter& target = *battle.enemyTeam.AllCharacters()[0];
    EXPECT_TRUE(battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(shield), &target));

    constexpr bool isCritical = true;
    constexpr bool isHit = true;
    const float damage = DamageManager::CalculateSingleTotalDamage(
        battle, arena.GetSkill(attack), *battle.selfTeam.AllCharacters()[0], target, isCritical,
        isHit);

    EXPECT_EQ(damage, 132)
        << "1.2 (skill) * 0.6 (shield) * 2 (critical hit) * 1.1 (body size) * 1.5 (element) * "
           "(120 - 80 + 15.5 for level 20) = 131.9";
}

/// A fixture with a creature that has 100 HP and 100 attack.
struct CreatureBuffs : testing::Test {
    // The IDs of the arena's skills.
    static constexpr int32_t poison = 2, paralysis = 3, confusion = 4, death = 5, protection = 6,
                             strength = 7, delayedStrength = 8, delayedWeakness = 9,
                             weakShield = 10, strongShield = 11, revival = 12, undeath = 13;

    /// Returns true if the creature accepts the skill's buff.
    bool AddBuff(int32_t skill) {
        return battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(skill), &creature);
    }
    void EndRound() {
        battle.buffMgr.DecreaseDuration(Def::SkillDecreaseTime::RoundEnd, &creature);
        ++battle.currentRound;
    }
    /// Hits the creature with a fever attack, which deals exactly the given damage.
    void Hit(int32_t damage) {
        BattleActionGroupData action;
        BattleActionClipData& attack = action.group.emplace_back();
        attack.side = Player;
        attack.isFever = true;
        attack.feverValue = damage;
        BattleDisplayDetailDataGrenerater::Execute(battle, action, DisplayType::Fever);
    }

    const Json twoRounds = {{"duration", 2}, {"decreaseTime", Def::SkillDecreaseTime::RoundEnd}};
    const Json nextTwoRounds = {{"duration", 2},
                                {"decreaseTime", Def::SkillDecreaseTime::RoundEnd},
                                {"activeTime", Def::SkillActiveTime::NextRound}};
    Arena arena{std::vector<Arena::Skill>{
        // These status effects always succeed. Poison immediately deals half of the maximum HP.
        {PoisonATK, {1, 1.01f, 0.5f}, twoRounds},
        {ParalysisATK, {1, 1.01f, 1}, twoRounds},
        {ConfusionATK, {1, 1.01f}, twoRounds},
        {DeathATK, {1, 1.01f}, twoRounds},
        {StateProtect, {1}, twoRounds},
        // Each step changes the attack by a fifth.
        {AD, {1}, twoRounds},
        {AD, {1}, nextTwoRounds},
        {AD, {-1}, nextTwoRounds},
        // Shields multiply the damage by the first value. The second value limits their duration.
        {Shield, {0.6f, 3}, twoRounds},
        {Shield, {0.5f, 9}, twoRounds},
        // Revives a creature with half of its maximum HP.
        {Resurrect, {0.5f}},
        // Leaves 1 HP after a lethal hit.
        {Undeath, {1}, twoRounds}}};
    Battle& battle = arena.StartBattle();
    ZeqCharacter& creature = *battle.enemyTeam.AllCharacters()[0];
};

TEST_F(CreatureBuffs, EndWhenCreatureIsDefeated) {
    EXPECT_TRUE(AddBuff(strength));
    EXPECT_EQ(creature.Attack(), 100 * 1.2f);

    creature.OnHurt(100);

    EXPECT_TRUE(creature.IsDead());
    EXPECT_EQ(creature.Attack(), 100);
}

TEST_F(CreatureBuffs, DefeatedCreatureIgnoresHealingAndBuffs) {
    creature.OnHurt(100);
    const int32_t randomCount = battle.random.GeneratedCount();

    creature.OnHeal(50);
    creature.OnHurt(-50);
    EXPECT_FALSE(AddBuff(poison));

    EXPECT_EQ(creature.HP(), 0);
    EXPECT_EQ(battle.random.GeneratedCount(), randomCount + 1)
        << "the poison's chance of success must consume a random number anyway";
}

TEST_F(CreatureBuffs, RevivedCreatureAcceptsBuffs) {
    creature.OnHurt(100);

    ResurrectRuntimeSkill::Execute(creature, arena.GetSkill(revival));

    EXPECT_FALSE(creature.IsDead());
    EXPECT_EQ(creature.HP(), 50);
    EXPECT_TRUE(AddBuff(poison));
}

TEST_F(CreatureBuffs, PoisonLeavesLastHP) {
    creature.OnHurt(50);

    AddBuff(poison);

    EXPECT_EQ(creature.HP(), 1) << "the poison's 50 damage would be lethal";
}

TEST_F(CreatureBuffs, UndeathProtectsLastHP) {
    creature.OnHurt(99);
    EXPECT_TRUE(AddBuff(undeath));

    Hit(1);

    EXPECT_EQ(creature.HP(), 1);
}

TEST_F(CreatureBuffs, ProtectionBlocksAllStatusEffects) {
    EXPECT_TRUE(AddBuff(protection));
    EXPECT_FALSE(AddBuff(poison));
    EXPECT_FALSE(AddBuff(paralysis));
    EXPECT_FALSE(AddBuff(confusion));
    EXPECT_FALSE(AddBuff(death));
}

TEST_F(CreatureBuffs, SecondShieldExtendsFirst) {
    AddBuff(weakShield);
    AddBuff(strongShield);
    EXPECT_EQ(creature.buffContainer.Get(Shield)->CurrentDuration(), 3)
        << "the first shield limits the duration to three rounds";

    std::vector<float> damageFactors;
    for (int round = 1; round <= 3; ++round) {
        damageFactors.push_back(creature.buffMultipliers.buffedShield);
        EndRound();
    }
    EXPECT_THAT(damageFactors, ElementsAre(0.6f, 0.6f, 0.5f));
    EXPECT_EQ(creature.buffMultipliers.buffedShield, 0);
    EXPECT_FALSE(creature.buffContainer.HasBuff(Shield));
}

TEST_F(CreatureBuffs, DelayedBuffWaitsForNextRound) {
    AddBuff(delayedStrength);
    EXPECT_EQ(creature.Attack(), 100);
    EndRound();
    EXPECT_EQ(creature.buffContainer.Get(AD)->CurrentDuration(), 2)
        << "the round before the buff's start doesn't count";
}

TEST_F(CreatureBuffs, OppositeBuffsCancelOut) {
    AddBuff(strength);
    AddBuff(delayedWeakness);
    EXPECT_FALSE(creature.buffContainer.HasBuff(AD)) << "the second buff's delay doesn't matter";
}

TEST(Healing, RestoresOnlyMissingHP) {
    // The skill heals its user by a quarter of the maximum HP.
    Arena arena({{Heal, {0.25f}, {{"targetSide", Def::SkillBuffTarget::Self}}}});
    Battle& battle = arena.StartBattle();
    BattleActionGroupData action;
    BattleActionClipData& clip = action.group.emplace_back();
    clip.side = Player;
    clip.skills = {&arena.GetSkill(Arena::firstSkill)};
    const auto getRestoredHP = [&](float missingHP) {
        battle.selfTeam.AllCharacters()[0]->OnHurt(missingHP);
        const auto record =
            BattleDisplayDetailDataGrenerater::ExecuteQTE(battle, action, DisplayType::Buff);
        const DamageData& heal = record.buffs.at(0).record.at(0).target.change.damage[0];
        EXPECT_EQ(heal.damage, -25) << "the full effect is recorded, too";
        return heal.healedAmount;
    };
    EXPECT_EQ(getRestoredHP(0), 0);
    EXPECT_EQ(getRestoredHP(20), 20);
    EXPECT_EQ(getRestoredHP(50), 25);
}

/// Returns the enemies that start on the field, given the cost of each. They all prefer the same
/// position.
std::vector<std::string> GetDeployedEnemies(const std::vector<int32_t>& costs,
                                            std::optional<std::size_t> bossIndex = {}) {
    constexpr const char* names[] = {"first", "second", "third"};
    Arena arena;
    for (const int32_t cost : costs) {
        const std::size_t index = arena.setup.enemyData.size();
        arena.AddCreature(Enemy, {Arena::basicAttack}, cost).uid = names[index];
        arena.setup.enemyData.back().position = Def::MainGameTeamLocator::Left;
        arena.setup.enemyData.back().isBoss = index == bossIndex;
    }
    std::vector<std::string> deployedEnemies;
    for (const ZeqCharacter* enemy : arena.StartBattle().enemyTeam.AllCharacters()) {
        deployedEnemies.push_back(enemy->UID());
    }
    return deployedEnemies;
}

TEST(Roster, TotalCostOnFieldIsLimited) {
    EXPECT_THAT(GetDeployedEnemies({1, 1, 1}), ElementsAre("first", "second", "third"))
        << "each finds a free position";
    EXPECT_THAT(GetDeployedEnemies({1, 1, 2}), ElementsAre("first", "second")) << "the limit is 3";
    EXPECT_THAT(GetDeployedEnemies({2, 2, 1}), ElementsAre("first", "third"));
    EXPECT_THAT(GetDeployedEnemies({0, -1, 2}), ElementsAre("first", "second"))
        << "each creature costs at least 1";
    EXPECT_THAT(GetDeployedEnemies({9, 9}), ElementsAre("first"))
        << "an empty field accepts any creature";
}

TEST(Roster, BossUsesWholeCostLimit) {
    constexpr std::size_t first = 0;
    constexpr std::size_t second = 1;
    EXPECT_THAT(GetDeployedEnemies({1, 1, 1}, first), ElementsAre("first"));
    EXPECT_THAT(GetDeployedEnemies({1, 1, 1}, second), ElementsAre("first", "third"));
}

TEST(Roster, ExpensiveReserveWaitsForEmptyField) {
    constexpr int32_t excessiveCost = 9;
    Arena arena;
    arena.AddCreature(Enemy);
    arena.AddCreature(Enemy, {Arena::basicAttack}, excessiveCost);
    Battle& battle = arena.StartBattle();
    EXPECT_FALSE(battle.enemyTeam.FillEnermy()) << "the first creature is still on the field";

    ZeqCharacter& defeatedCreature = *battle.enemyTeam.AllCharacters()[0];
    defeatedCreature.OnHurt(100);
    EXPECT_FALSE(battle.CheckGameOver()) << "the reserve can still fight";
    battle.selfTeam.SetRandomTarget(battle.random);
    EXPECT_EQ(battle.selfTeam.GetTarget(), &defeatedCreature) << "the reserve can't be a target";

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
    constexpr int32_t unknownSpecies = 7;
    constexpr Def::Bodysize unknownSize{4};
    EXPECT_THROW(startBattle([](Data& data) { data.clear(); }), MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.id = unknownSpecies; }),
                 MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.hp = 0; }), MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.nature = {}; }), MalformedDataError);
    EXPECT_THROW(startBattle([](Data& data) { data[0].enermy.bodySize = unknownSize; }),
                 MalformedDataError);
}

TEST(AIUtils, FindsBestCombinationOfTeamCommands) {
    Arena arena({Arena::MakeAttack({2, 3}), Arena::MakeAttack({3, 4})});
    constexpr int32_t skill12 = Arena::basicAttack;
    constexpr int32_t skill23 = Arena::firstSkill;
    constexpr int32_t skill34 = skill23 + 1;
    arena.AddCreature(Player, {skill12, skill23});
    arena.AddCreature(Player, {skill12, skill34});
    const auto best = AIUtils::findBestCombination(arena.StartBattle().selfTeam.AllCharacters());
    ASSERT_GE(best.size(), 2u);
    EXPECT_THAT(best[0].value, ElementsAre(1, 2, 3, 4)) << "triggers all three skills";
    EXPECT_THAT(best[1].value, ElementsAre(1, 2, 1, 2))
        << "triggers the skill of both creatures twice";
}

TEST(SkillDetection, FindsEveryCommandInBallSequence) {
    Arena arena({Arena::MakeAttack({1, 2, 1}), Arena::MakeAttack({3})});
    constexpr int32_t skill12 = Arena::basicAttack;
    constexpr int32_t skill121 = Arena::firstSkill;
    constexpr int32_t skill3 = skill121 + 1;
    constexpr int32_t unknownSkill = 99;
    arena.AddCreature(Player, {skill12, skill121, skill3});
    arena.AddCreature(Player, {skill12, unknownSkill});
    const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
    const auto find = [&](const std::vector<int32_t>& balls) {
        std::vector<int32_t> ids;
        for (const RuvoSkillData* skill : detection.DetectSkill(balls)) ids.push_back(skill->id);
        return ids;
    };
    EXPECT_THAT(find({1, 2, 1, 2}), ElementsAre(skill12, skill12, skill121));
    EXPECT_THAT(find({2, 1, 3, 3}), ElementsAre());
    EXPECT_THAT(find({3}), ElementsAre()) << "a single ball isn't a command";
}

/// Describes the actions that are played together, such as "2 by player, 1 by enemy".
std::vector<std::string> DescribeGroups(const BattleActionMgr& actions) {
    std::vector<std::string> descriptions;
    for (const BattleActionGroupData& group : actions.GetActionGroupList()) {
        std::string& description = descriptions.emplace_back();
        for (const BattleActionClipData& clip : group.group) {
            if (!description.empty()) description += ", ";
            description += clip.isFever ? "fever" : std::to_string(clip.skills.size());
            description += clip.side == Player ? " by player" : " by enemy";
        }
    }
    return descriptions;
}

TEST(ActionQueue, ActionsAreMergedUntilOtherTeamResponds) {
    Arena arena;
    Battle& battle = arena.StartBattle();
    const auto attackWith = [&](float secondsLeft) {
        return BattleActivedSkillData{secondsLeft, {&arena.GetSkill(Arena::basicAttack)}};
    };
    BattleActivedSkillData fever;
    fever.isFever = true;
    BattleActionMgr actions;
    actions.GenerateAttackQueue(battle, {attackWith(9), attackWith(8), attackWith(5)},
                                {attackWith(7), attackWith(4)}, fever, fever);

    EXPECT_THAT(actions.GroupAction(), ElementsAre(ElementsAre(0, 1)))
        << "the player's first two attacks are merged";
    EXPECT_THAT(DescribeGroups(actions),
                ElementsAre("2 by player, 1 by enemy", "1 by player, 1 by enemy",
                            "fever by player, fever by enemy"));
}

/// A fixture for a dungeon battle in which the player's commands have four colours. The player uses
/// an item that doubles ball ratios, and one that triples the fever charge.
struct ItemsTest : testing::Test {
    ItemsTest() {
        constexpr int32_t doublingItem = 1;
        constexpr int32_t triplingItem = 2;
        arena.setup.useItems = {{doublingItem, Def::ItemCategory::FriendlyCommand, 1},
                                {triplingItem, Def::ItemCategory::DoubleFever, 1}};
        arena.setup.gameMode = Def::GameBattleMode::PVE;
        arena.AddCreature(Player, {Arena::firstSkill});
        arena.AddCreature(Player, {Arena::basicAttack});
    }

    Arena arena{std::vector{Arena::MakeAttack({3, 4})}};
};

TEST_F(ItemsTest, BallsOfBestCommandBecomeMoreFrequent) {
    // The team's best command is 1-2-1-2, because the species of its second creature comes first.
    constexpr int32_t laterSpecies = 2;
    arena.tables["ruvoDatas"].push_back({{"id", laterSpecies}, {"src", "two"}});
    arena.data.Replace(arena.tables);
    arena.setup.playerData[0].enermy.id = laterSpecies;

    // The ratio is doubled for each ball of the command.
    constexpr float ratio = 0.16f;
    EXPECT_THAT(arena.StartBattle().ballPoolMgr.BallRatio(),
                ElementsAre(4 * ratio, 4 * ratio, ratio, ratio, ratio, ratio));
}

TEST_F(ItemsTest, FeverGaugeFillsFaster) {
    EXPECT_EQ(arena.StartBattle().feverMgr.CurrentIncrement(), 1.5f)
        << "3 * 0.5 for commands with four colours";
}

/// The state of a battle when its win condition is evaluated.
struct Situation {
    int32_t round = 1;
    int32_t taps = 0;
    std::optional<Def::TeamSide> defeatedTeam = {};
};

/// Returns "victory", "defeat" or "undecided". The win condition consists of a `ClearType` and its
/// limit, if any.
std::string GetOutcome(const std::vector<int32_t>& winCondition, const Situation& situation) {
    Arena arena;
    Battle& battle = arena.StartBattle();
    battle.currentRound = situation.round;
    if (situation.defeatedTeam)
        battle.GetTeam(*situation.defeatedTeam).AllCharacters()[0]->OnHurt(100);
    DungeonLevelData level;
    level.winCondition = winCondition;
    BattleClearManager rule(&level);
    rule.AddCurrentCount(ClearType::kLimitBallKillAll, situation.taps);
    std::string outcome;
    if (rule.Complete(battle)) outcome += "victory";
    if (rule.Defeat(battle)) outcome += "defeat";
    return outcome.empty() ? "undecided" : outcome;
}

TEST(WinCondition, AllEnemiesMustBeDefeated) {
    const std::vector<int32_t> condition = {0};
    EXPECT_EQ(GetOutcome(condition, {.round = 9, .taps = 9}), "undecided");
    EXPECT_EQ(GetOutcome(condition, {.round = 9, .taps = 9, .defeatedTeam = Enemy}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.defeatedTeam = Player}), "defeat");
}

TEST(WinCondition, AllEnemiesMustBeDefeatedInThreeRounds) {
    const std::vector<int32_t> condition = {1, 3};
    EXPECT_EQ(GetOutcome(condition, {.round = 3}), "undecided");
    EXPECT_EQ(GetOutcome(condition, {.round = 3, .defeatedTeam = Enemy}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.round = 4, .defeatedTeam = Enemy}), "defeat");
}

TEST(WinCondition, AllEnemiesMustBeDefeatedWithTwelveTaps) {
    const std::vector<int32_t> condition = {2, 12};
    EXPECT_EQ(GetOutcome(condition, {.round = 9, .taps = 12, .defeatedTeam = Enemy}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.taps = 13}), "defeat");
}

TEST(WinCondition, PlayerMustSurviveFiveRounds) {
    const std::vector<int32_t> condition = {3, 5};
    EXPECT_EQ(GetOutcome(condition, {.round = 5}), "undecided");
    EXPECT_EQ(GetOutcome(condition, {.round = 6}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.round = 6, .defeatedTeam = Player}), "defeat");
}

TEST(WinCondition, InvalidConditionsHaveFallbacks) {
    const std::vector<int32_t> noCondition = {};
    EXPECT_EQ(GetOutcome(noCondition, {.defeatedTeam = Enemy}), "victory");
    const std::vector<int32_t> missingRoundLimit = {1};
    EXPECT_EQ(GetOutcome(missingRoundLimit, {.defeatedTeam = Enemy}), "defeat");
    const std::vector<int32_t> unknownCondition = {8};
    EXPECT_EQ(GetOutcome(unknownCondition, {.defeatedTeam = Enemy}), "undecided");
}

using enum Def::DungeonStarRewardType;

/// A fixture for the missions of a dungeon, which depend on the battle's statistics.
struct Mission : testing::Test {
    bool IsCompleted(Def::DungeonStarRewardType mission,
                     std::vector<int32_t> requirement = {}) const {
        DungeonLevelData level;
        level.dungeonMissions = {{}, {mission, std::move(requirement)}};
        return MissionHelper::Check(level, battle) == Def::RewardMask::kSecondRewardClear;
    }

    MissionRequirement battle;
};

TEST_F(Mission, BattleMustBeWon) {
    EXPECT_FALSE(IsCompleted(MissionVictory));
    battle.isWin = true;
    EXPECT_TRUE(IsCompleted(MissionVictory));
}

TEST_F(Mission, BattleMustBeWonWithinRoundLimit) {
    battle.roundCount = 4;
    EXPECT_FALSE(IsCompleted(MissionRound, {4})) << "the player has lost";
    battle.isWin = true;
    EXPECT_TRUE(IsCompleted(MissionRound, {4}));
    EXPECT_FALSE(IsCompleted(MissionRound, {3}));
}

TEST_F(Mission, AllCreaturesMustSurvive) {
    EXPECT_TRUE(IsCompleted(MissonZeroDied));
    battle.diedCount = 1;
    EXPECT_FALSE(IsCompleted(MissonZeroDied));
}

TEST_F(Mission, TeamNeedsCreaturesOfElement) {
    constexpr auto ground = static_cast<int32_t>(Def::Nature::Ground);
    constexpr auto water = static_cast<int32_t>(Def::Nature::Water);
    constexpr int32_t unknownElement = 9;
    battle.natureCount[ground] = 2;
    battle.natureCount[water] = 1;
    EXPECT_TRUE(IsCompleted(MissionTeamMember, {2, ground}));
    EXPECT_FALSE(IsCompleted(MissionTeamMember, {2, water}));
    EXPECT_FALSE(IsCompleted(MissionTeamMember, {0, unknownElement}));
}

TEST_F(Mission, TeamNeedsOrAvoidsSpecies) {
    battle.speciesIds = {3, 7};
    EXPECT_TRUE(IsCompleted(MissionContainsSPRuvo, {7}));
    EXPECT_FALSE(IsCompleted(MissionContainsSPRuvo, {4}));
    EXPECT_TRUE(IsCompleted(MissionNorContainsSPRuvo, {4}));
    EXPECT_FALSE(IsCompleted(MissionNorContainsSPRuvo, {7}));
}

TEST_F(Mission, PlayerNeedsToTriggerSkills) {
    battle.maxRoundCmdCount = 5;
    battle.maxBattleCmdCount = 8;
    EXPECT_TRUE(IsCompleted(MissionRoundNumCmd, {5}));
    EXPECT_FALSE(IsCompleted(MissionRoundNumCmd, {6}));
    EXPECT_TRUE(IsCompleted(MissionBattleNumCmd, {8}));
    EXPECT_FALSE(IsCompleted(MissionBattleNumCmd, {9}));
}

TEST_F(Mission, UnsupportedMissionIsNeverCompleted) {
    battle.isWin = true;
    EXPECT_FALSE(IsCompleted(MissionCountDown));
}

}  // namespace
}  // namespace ruvo
