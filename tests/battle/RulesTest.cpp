#include <gmock/gmock.h>

#include <set>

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
using testing::IsEmpty;
using enum Def::SkillTypeGroup;
using enum Def::TeamSide;

/// A fixture for random numbers, which must be identical on both devices in a duel.
struct RandomNumbers : testing::Test {
    /// Returns numbers from 0 to `limit` - 1.
    static std::vector<int32_t> Generate(int32_t seed, int32_t count, int32_t limit = 100) {
        RandomMgr random(seed);
        std::vector<int32_t> numbers;
        for (int32_t i = 0; i < count; ++i) numbers.push_back(random.RandomRange(0, limit));
        return numbers;
    }
};

TEST_F(RandomNumbers, AreDeterminedBySeed) {
    EXPECT_THAT(Generate(42, 10), ElementsAre(66, 21, 7, 40, 11, 79, 53, 98, 81, 66));
    EXPECT_THAT(Generate(0, 5), ElementsAre(92, 25, 99, 15, 12));
    EXPECT_THAT(Generate(1, 5), ElementsAre(36, 20, 95, 25, 90));
}

TEST_F(RandomNumbers, AreDistributedOverSmallRange) {
    constexpr int32_t targetCount = 3;
    EXPECT_THAT(Generate(42, 10, targetCount), ElementsAre(2, 0, 0, 1, 0, 2, 1, 2, 2, 1));
}

TEST_F(RandomNumbers, DoNotDependOnSignOfSeed) {
    EXPECT_EQ(Generate(-42, 5), Generate(42, 5));
}

TEST_F(RandomNumbers, FractionsHaveTwoDecimals) {
    RandomMgr random(0);
    EXPECT_EQ(random.RandomRange(0.0f, 1.0f), 0.92f);
    EXPECT_EQ(random.RandomRange(0.0f, 1.0f), 0.25f);
}

TEST_F(RandomNumbers, FractionsIncludeMaximum) {
    RandomMgr random(0);
    std::set<float> fractions;
    for (int i = 0; i < 30; ++i) fractions.insert(random.RandomRange(0.0f, 0.02f));
    EXPECT_THAT(fractions, ElementsAre(0, 0.01f, 0.02f));
}

TEST_F(RandomNumbers, RangeWithSingleValueConsumesNone) {
    RandomMgr random(42);
    EXPECT_EQ(random.RandomRange(5, 5), 5);
    EXPECT_EQ(random.RandomRange(0.5f, 0.5f), 0.5f);
    EXPECT_EQ(random.GeneratedCount(), 0);
    EXPECT_EQ(random.RandomRange(0, 100), 66) << "the first number for this seed";
    EXPECT_EQ(random.GeneratedCount(), 1);
}

TEST_F(RandomNumbers, MaximumMustNotBeBelowMinimum) {
    EXPECT_THROW(RandomMgr().RandomRange(1, 0), std::invalid_argument);
}

struct AttackOptions {
    bool isHit = true, isCritical = false;
    /// Adds 10 points to the damage. Each further level adds half a point.
    int32_t attackerLevel = 9;
    int32_t attack = 100, defence = 60;
    /// The number of skills played together.
    int32_t skillCount = 1;
    float attackBuff = 1, defenceBuff = 1;
    Def::Nature targetElement = Def::Nature::Fire;
    Def::Bodysize targetSize = Def::Bodysize::S;
    /// The fraction of the damage that the target's shield lets through, if it has one.
    std::optional<float> shield = {};
};

/// Returns the damage that a skill deals.
float GetDamage(const Arena::Skill& skill, const AttackOptions& options = {}) {
    constexpr int32_t shieldSkill = Arena::firstSkill + 1;
    constexpr float maxShieldDuration = 4;
    Arena arena(
        {skill, {Shield, {options.shield.value_or(1), maxShieldDuration}, {{"duration", 2}}}});
    Character& player = arena.AddCreature(Player);
    player.level = options.attackerLevel;
    player.attack = options.attack;
    Character& enemy = arena.AddCreature(Enemy);
    enemy.defense = options.defence;
    enemy.nature = options.targetElement;
    enemy.bodySize = options.targetSize;
    Battle& battle = arena.StartBattle();
    ZeqCharacter& attacker = *battle.selfTeam.AllCharacters()[0];
    ZeqCharacter& target = *battle.enemyTeam.AllCharacters()[0];
    attacker.buffMultipliers.buffAtkRatio = options.attackBuff;
    target.buffMultipliers.buffDefRatio = options.defenceBuff;
    if (options.shield) {
        battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(shieldSkill), &target);
    }
    return DamageManager::CalculateSingleTotalDamage(battle, arena.GetSkill(Arena::firstSkill),
                                                     attacker, target, options.isCritical,
                                                     options.isHit, options.skillCount);
}

TEST(Damage, DependsOnSkillType) {
    EXPECT_EQ(GetDamage({ATK, {1}}), 50) << "100 attack - 60 defence + 10";
    EXPECT_EQ(GetDamage({PerforationATK, {1}}), 109) << "100 attack - 1 defence + 10";
    EXPECT_EQ(GetDamage({FirstStrikeATK, {1}}), 0) << "skills of this type deal no damage";
}

TEST(Damage, DependsOnAttackAndDefence) {
    EXPECT_EQ(GetDamage({ATK, {1}}, {.attack = 200, .defence = 110}), 100) << "200 - 110 + 10";
}

TEST(Damage, MissedAttackDealsNone) {
    EXPECT_EQ(GetDamage({ATK, {1}}, {.isHit = false}), 0);
}

TEST(Damage, IsMultipliedByEachFactor) {
    const Arena::Skill skill{ATK, {1}};
    EXPECT_EQ(GetDamage(skill), 50);
    EXPECT_EQ(GetDamage(skill, {.isCritical = true}), 100) << "50 * 2";
    EXPECT_EQ(GetDamage(skill, {.targetElement = Def::Nature::Wood}), 75) << "50 * 1.5";
    EXPECT_EQ(GetDamage(skill, {.targetSize = Def::Bodysize::M}), 55) << "50 * 1.1";
    EXPECT_EQ(GetDamage(skill, {.shield = 0.6f}), 30) << "50 * 0.6";
}

TEST(Damage, IsMultipliedByAllFactorsTogether) {
    EXPECT_EQ(GetDamage({ATK, {4}}, {.isCritical = true,
                                     .targetElement = Def::Nature::Wood,
                                     .targetSize = Def::Bodysize::M,
                                     .shield = 0.5f}),
              330)
        << "50 * 4 (skill) * 2 (critical hit) * 1.5 (element) * 1.1 (body size) * 0.5 (shield)";
}

TEST(Damage, ElementalSkillNeedsAdvantage) {
    constexpr float elementFactor = 2;
    const Arena::Skill skill{NatureATK, {1, elementFactor}};
    EXPECT_EQ(GetDamage(skill), 50);
    EXPECT_EQ(GetDamage(skill, {.targetElement = Def::Nature::Wood}), 150) << "50 * 1.5 * 2";
}

TEST(Damage, TrueDamageDependsOnlyOnLevel) {
    const Arena::Skill trueDamage{TrueDamageATK, {3}};
    EXPECT_EQ(GetDamage(trueDamage, {.attackerLevel = 9}), 3 * 9);
    EXPECT_EQ(GetDamage(trueDamage, {.isHit = false, .attackerLevel = 9}), 3 * 9);
}

TEST(Damage, ComboHitBonusRequiresThreeSkills) {
    constexpr float factor = 2, requiredSkillCount = 3;
    const Arena::Skill comboHit{ComboHitATK, {factor, requiredSkillCount}};
    EXPECT_EQ(GetDamage(comboHit, {.skillCount = 2}), 100) << "2 * (100 attack - 60 defence + 10)";
    EXPECT_EQ(GetDamage(comboHit, {.skillCount = 3}), 300) << "2 * (2 * 100 - 60 + 10)";
}

TEST(Damage, BuffsCountTwice) {
    EXPECT_EQ(GetDamage({ATK, {1}}, {.attackBuff = 2}), 350) << "100 * 2 * 2 - 60 + 10";
}

TEST(Damage, HighDefenceLeavesMinimumDamage) {
    EXPECT_EQ(GetDamage({ATK, {1}}, {.defenceBuff = 100}), 1 + 10);
}

TEST(Damage, HalfPointsAreRoundedToEvenNumber) {
    constexpr int32_t evenLevel = 10;
    EXPECT_EQ(GetDamage({ATK, {1}}, {.attackerLevel = evenLevel}), 50) << "50.5, rounded";
    EXPECT_EQ(GetDamage({PerforationATK, {1}}, {.attackerLevel = evenLevel}), 110)
        << "109.5, rounded";
    EXPECT_EQ(GetDamage({TrueDamageATK, {0.25f}}, {.attackerLevel = evenLevel}), 2)
        << "2.5, rounded";
}

TEST(Damage, IsCalculatedWithSinglePrecision) {
    // With single precision, the result is just above 94.5. Otherwise, it would be rounded to 94.
    EXPECT_EQ(GetDamage({ATK, {1}}, {.attackerLevel = 10, .attackBuff = 1.2f}), 95)
        << "100 * 1.2 * 1.2 - 60 + 10.5";
}

/// A fixture with a creature that has 100 HP and 100 attack.
struct CreatureBuffs : testing::Test {
    // The IDs of the arena's skills.
    static constexpr int32_t poison = 2, paralysis = 3, confusion = 4, death = 5, protection = 6,
                             strength = 7, delayedStrength = 8, delayedWeakness = 9,
                             firstShield = 10, secondShield = 11, revival = 12, undeath = 13;

    /// The fraction of the damage that each shield lets through.
    static constexpr float firstShieldFactor = 0.6f, secondShieldFactor = 0.5f;

    /// Returns true if the creature accepts the skill's buff.
    bool AddBuff(int32_t skill) {
        return battle.buffMgr.AddBuff(Def::SkillAddTime::Attack, arena.GetSkill(skill), &creature);
    }
    void Revive() { ResurrectRuntimeSkill::Execute(creature, arena.GetSkill(revival)); }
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
        // The second value of a shield limits the total duration.
        {Shield, {firstShieldFactor, 3}, twoRounds},
        {Shield, {secondShieldFactor, 9}, twoRounds},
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
    Arena::Defeat(creature);
    EXPECT_EQ(creature.Attack(), 100);
}

TEST_F(CreatureBuffs, DefeatedCreatureCannotBeHealed) {
    Arena::Defeat(creature);
    creature.OnHeal(50);
    EXPECT_EQ(creature.HP(), 0);
    constexpr float negativeDamage = -50;
    creature.OnHurt(negativeDamage);
    EXPECT_EQ(creature.HP(), 0);
}

TEST_F(CreatureBuffs, DefeatedCreatureRejectsBuffs) {
    Arena::Defeat(creature);
    EXPECT_FALSE(AddBuff(poison));
}

TEST_F(CreatureBuffs, RejectedPoisonConsumesRandomNumber) {
    Arena::Defeat(creature);
    const int32_t randomCount = battle.random.GeneratedCount();
    AddBuff(poison);
    EXPECT_EQ(battle.random.GeneratedCount(), randomCount + 1);
}

TEST_F(CreatureBuffs, RevivedCreatureHasHalfOfItsHP) {
    Arena::Defeat(creature);
    Revive();
    EXPECT_FALSE(creature.IsDead());
    EXPECT_EQ(creature.HP(), 50);
}

TEST_F(CreatureBuffs, RevivedCreatureAcceptsBuffs) {
    Arena::Defeat(creature);
    Revive();
    EXPECT_TRUE(AddBuff(poison));
}

TEST_F(CreatureBuffs, PoisonLeavesLastHP) {
    creature.OnHurt(50);

    EXPECT_TRUE(AddBuff(poison));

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

TEST_F(CreatureBuffs, SecondShieldFollowsFirst) {
    // Each shield lasts two rounds.
    AddBuff(firstShield);
    AddBuff(secondShield);
    EXPECT_EQ(creature.buffMultipliers.buffedShield, firstShieldFactor);
    EndRound();
    EXPECT_EQ(creature.buffMultipliers.buffedShield, firstShieldFactor);
    EndRound();
    EXPECT_EQ(creature.buffMultipliers.buffedShield, secondShieldFactor);
}

TEST_F(CreatureBuffs, FirstShieldLimitsTotalDuration) {
    // Each shield lasts two rounds, but the first one limits the total to three.
    AddBuff(firstShield);
    AddBuff(secondShield);
    EndRound();
    EndRound();
    EXPECT_TRUE(creature.buffContainer.HasBuff(Shield));
    EndRound();
    EXPECT_FALSE(creature.buffContainer.HasBuff(Shield));
    EXPECT_EQ(creature.buffMultipliers.buffedShield, 0) << "0 means that there is no shield";
}

TEST_F(CreatureBuffs, DelayedBuffLastsFromNextRound) {
    AddBuff(delayedStrength);
    EXPECT_EQ(creature.Attack(), 100);
    EndRound();
    const RuntimeBuff* const buff = creature.buffContainer.Get(AD);
    ASSERT_NE(buff, nullptr);
    EXPECT_EQ(buff->CurrentDuration(), 2) << "the first round shouldn't count";
}

TEST_F(CreatureBuffs, OppositeBuffsCancelOut) {
    AddBuff(strength);
    EXPECT_TRUE(creature.buffContainer.HasBuff(AD));
    AddBuff(delayedWeakness);
    EXPECT_FALSE(creature.buffContainer.HasBuff(AD)) << "the second buff's delay doesn't matter";
}

/// A fixture for a creature with 100 HP that heals itself by a quarter of them.
struct Healing : testing::Test {
    DamageData Heal() {
        BattleActionGroupData action;
        BattleActionClipData& clip = action.group.emplace_back();
        clip.side = Player;
        clip.skills = {&arena.GetSkill(Arena::firstSkill)};
        const auto record =
            BattleDisplayDetailDataGrenerater::ExecuteQTE(battle, action, DisplayType::Buff);
        return record.buffs.at(0).record.at(0).target.change.damage[0];
    }

    Arena arena{std::vector<Arena::Skill>{
        {Def::SkillTypeGroup::Heal, {0.25f}, {{"targetSide", Def::SkillBuffTarget::Self}}}}};
    Battle& battle = arena.StartBattle();
    ZeqCharacter& creature = *battle.selfTeam.AllCharacters()[0];
};

TEST_F(Healing, RestoresQuarterOfMaximumHP) {
    creature.OnHurt(50);
    EXPECT_EQ(Heal().healedAmount, 25);
    EXPECT_EQ(creature.HP(), 75);
}

TEST_F(Healing, RestoresOnlyMissingHP) {
    EXPECT_EQ(Heal().healedAmount, 0);
    creature.OnHurt(20);
    EXPECT_EQ(Heal().healedAmount, 20);
}

TEST_F(Healing, RecordsFullEffectAsNegativeDamage) {
    creature.OnHurt(20);
    EXPECT_EQ(Heal().damage, -25);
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

TEST(Roster, TotalCostOnFieldIsLimitedToThree) {
    EXPECT_THAT(GetDeployedEnemies({1, 1, 1}), ElementsAre("first", "second", "third"));
    EXPECT_THAT(GetDeployedEnemies({1, 1, 2}), ElementsAre("first", "second"));
    EXPECT_THAT(GetDeployedEnemies({2, 2, 1}), ElementsAre("first", "third"));
}

TEST(Roster, EachCreatureCostsAtLeastOne) {
    EXPECT_THAT(GetDeployedEnemies({0, -1, 2}), ElementsAre("first", "second"));
}

TEST(Roster, EmptyFieldAcceptsAnyCreature) {
    EXPECT_THAT(GetDeployedEnemies({9, 9}), ElementsAre("first"));
}

TEST(Roster, BossUsesWholeCostLimit) {
    constexpr std::size_t first = 0;
    constexpr std::size_t second = 1;
    EXPECT_THAT(GetDeployedEnemies({1, 1, 1}, first), ElementsAre("first"));
    EXPECT_THAT(GetDeployedEnemies({1, 1, 1}, second), ElementsAre("first", "third"));
}

/// A fixture for a battle with an enemy on the field and another one in reserve.
struct Reserve : testing::Test {
    Battle& StartBattle() {
        constexpr int32_t excessiveCost = 9;
        arena.AddCreature(Enemy);
        arena.AddCreature(Enemy, {Arena::basicAttack}, excessiveCost);
        return arena.StartBattle();
    }

    Arena arena;
    Battle& battle = StartBattle();
    ZeqCharacter& firstEnemy = *battle.enemyTeam.AllCharacters()[0];
};

TEST_F(Reserve, ExpensiveCreatureWaitsForEmptyField) {
    EXPECT_FALSE(battle.enemyTeam.FillEnermy());
    Arena::Defeat(firstEnemy);
    battle.enemyTeam.CleanDeadTeamCharacter();
    EXPECT_TRUE(battle.enemyTeam.FillEnermy());
}

TEST_F(Reserve, BattleContinues) {
    Arena::Defeat(firstEnemy);
    EXPECT_FALSE(battle.CheckGameOver());
}

TEST_F(Reserve, CannotBeTargeted) {
    Arena::Defeat(firstEnemy);
    battle.selfTeam.SetRandomTarget(battle.random);
    EXPECT_EQ(battle.selfTeam.GetTarget(), &firstEnemy) << "the target shouldn't change";
}

struct InvalidFighters : testing::Test {
    InvalidFighters() { arena.AddCreature(Player); }
    void StartBattle() const { const Battle battle(arena.data, arena.setup); }

    Arena arena;
    Character& enemy = arena.AddCreature(Enemy);
};

TEST_F(InvalidFighters, EmptyTeamIsRejected) {
    EXPECT_NO_THROW(StartBattle());
    arena.setup.enemyData.clear();
    EXPECT_THROW(StartBattle(), MalformedDataError);
}

TEST_F(InvalidFighters, UnknownSpeciesIsRejected) {
    enemy.id = 7;
    EXPECT_THROW(StartBattle(), MalformedDataError);
}

TEST_F(InvalidFighters, MissingHPAreRejected) {
    enemy.hp = 0;
    EXPECT_THROW(StartBattle(), MalformedDataError);
}

TEST_F(InvalidFighters, MissingElementIsRejected) {
    enemy.nature = {};
    EXPECT_THROW(StartBattle(), MalformedDataError);
}

TEST_F(InvalidFighters, UnknownBodySizeIsRejected) {
    enemy.bodySize = Def::Bodysize{4};
    EXPECT_THROW(StartBattle(), MalformedDataError);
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

/// A fixture for a team with the commands 1-2, 1-2-1 and 3. Both creatures have the first one.
struct SkillDetection : testing::Test {
    static constexpr int32_t skill12 = Arena::basicAttack;
    static constexpr int32_t skill121 = Arena::firstSkill;
    static constexpr int32_t skill3 = skill121 + 1;

    SkillDetection() {
        constexpr int32_t unknownSkill = 99;
        arena.AddCreature(Player, {skill12, skill121, skill3});
        arena.AddCreature(Player, {skill12, unknownSkill});
    }
    /// Returns the IDs of the skills that the balls trigger.
    std::vector<int32_t> Detect(const std::vector<int32_t>& balls) const {
        const BattleSkillDetectMgr detection(arena.data, arena.setup.playerData);
        std::vector<int32_t> ids;
        for (const RuvoSkillData* skill : detection.DetectSkill(balls)) ids.push_back(skill->id);
        return ids;
    }

    Arena arena{std::vector{Arena::MakeAttack({1, 2, 1}), Arena::MakeAttack({3})}};
};

TEST_F(SkillDetection, FindsEachOccurrenceOfCommand) {
    EXPECT_THAT(Detect({1, 2}), ElementsAre(skill12));
    EXPECT_THAT(Detect({1, 2, 1, 2}), ElementsAre(skill12, skill12, skill121));
    EXPECT_THAT(Detect({2, 1, 3, 3}), IsEmpty());
}

TEST_F(SkillDetection, IgnoresCommandWithSingleBall) {
    EXPECT_THAT(Detect({3}), IsEmpty());
}

struct ActionQueue : testing::Test {
    /// Returns an attack that is triggered with `secondsLeft` on the countdown.
    BattleActivedSkillData AttackWith(float secondsLeft) const {
        return {secondsLeft, {&arena.GetSkill(Arena::basicAttack)}};
    }
    /// Describes the actions that are played together, such as "2 by player, 1 by enemy".
    std::vector<std::string> DescribeGroups() const {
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

    Arena arena;
    Battle& battle = arena.StartBattle();
    BattleActionMgr actions;
};

TEST_F(ActionQueue, AttackIsPlayedWithOtherTeamsResponse) {
    actions.GenerateAttackQueue(battle, {AttackWith(9), AttackWith(5)},
                                {AttackWith(7), AttackWith(3)});
    EXPECT_THAT(actions.GroupAction(), IsEmpty());
    EXPECT_THAT(DescribeGroups(),
                ElementsAre("1 by player, 1 by enemy", "1 by player, 1 by enemy"));
}

TEST_F(ActionQueue, AttacksAreMergedUntilOtherTeamResponds) {
    actions.GenerateAttackQueue(battle, {AttackWith(9), AttackWith(8)}, {AttackWith(7)});
    EXPECT_THAT(actions.GroupAction(), ElementsAre(ElementsAre(0, 1)));
    EXPECT_THAT(DescribeGroups(), ElementsAre("2 by player, 1 by enemy"));
}

TEST_F(ActionQueue, FeversArePlayedLast) {
    BattleActivedSkillData fever;
    fever.isFever = true;
    actions.GenerateAttackQueue(battle, {AttackWith(9)}, {}, fever, fever);
    actions.GroupAction();
    EXPECT_THAT(DescribeGroups(), ElementsAre("1 by player", "fever by player, fever by enemy"));
}

/// A fixture for a dungeon battle in which the player's first creature has the command 3-4, and the
/// second one has 1-2. The player uses an item that doubles the ratio of each ball in the best
/// command, and one that triples the fever charge.
struct ItemsTest : testing::Test {
    /// The ratio of each colour without items.
    static constexpr float ratio = 0.16f;

    ItemsTest() {
        arena.tables["ruvoDatas"].push_back({{"id", laterSpecies}, {"src", "two"}});
        arena.data.Replace(arena.tables);
        constexpr int32_t doublingItem = 1;
        constexpr int32_t triplingItem = 2;
        arena.setup.useItems = {{doublingItem, Def::ItemCategory::FriendlyCommand, 1},
                                {triplingItem, Def::ItemCategory::DoubleFever, 1}};
        arena.setup.gameMode = Def::GameBattleMode::PVE;
        arena.AddCreature(Player, {Arena::firstSkill});
        arena.AddCreature(Player, {Arena::basicAttack});
    }

    static constexpr int32_t laterSpecies = 2;
    Arena arena{std::vector{Arena::MakeAttack({3, 4})}};
};

TEST_F(ItemsTest, BallsOfBestCommandBecomeMoreFrequent) {
    EXPECT_THAT(arena.StartBattle().ballPoolMgr.BallRatio(),
                ElementsAre(ratio, ratio, 4 * ratio, 4 * ratio, ratio, ratio))
        << "the best command is 3-4-3-4, so the ratio of 3 and 4 is doubled twice";
}

TEST_F(ItemsTest, LowerSpeciesIdDecidesBetweenEquallyGoodCommands) {
    arena.setup.playerData[0].enermy.id = laterSpecies;
    EXPECT_THAT(arena.StartBattle().ballPoolMgr.BallRatio(),
                ElementsAre(4 * ratio, 4 * ratio, ratio, ratio, ratio, ratio))
        << "the best command should be 1-2-1-2 of the second creature, not 3-4-3-4 of the first";
}

TEST_F(ItemsTest, FeverGaugeFillsFaster) {
    constexpr float chargeForFourColours = 0.5f;
    EXPECT_EQ(arena.StartBattle().feverMgr.CurrentIncrement(), 3 * chargeForFourColours);
}

/// The state of a battle when its win condition is evaluated.
struct Situation {
    int32_t round = 1;
    int32_t taps = 0;
    std::optional<Def::TeamSide> defeatedTeam = {};
};

/// Returns a win condition for `GetOutcome`.
std::vector<int32_t> MakeCondition(ClearType type, int32_t limit = 0) {
    return {static_cast<int32_t>(type), limit};
}

/// Returns "victory", "defeat" or "undecided".
std::string GetOutcome(const std::vector<int32_t>& winCondition, const Situation& situation) {
    Arena arena;
    Battle& battle = arena.StartBattle();
    battle.currentRound = situation.round;
    if (situation.defeatedTeam)
        Arena::Defeat(*battle.GetTeam(*situation.defeatedTeam).AllCharacters()[0]);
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
    const auto condition = MakeCondition(ClearType::kKillAll);
    EXPECT_EQ(GetOutcome(condition, {.round = 9, .taps = 9}), "undecided");
    EXPECT_EQ(GetOutcome(condition, {.round = 9, .taps = 9, .defeatedTeam = Enemy}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.defeatedTeam = Player}), "defeat");
}

TEST(WinCondition, AllEnemiesMustBeDefeatedInThreeRounds) {
    const auto condition = MakeCondition(ClearType::kLimitRoundKillAll, 3);
    EXPECT_EQ(GetOutcome(condition, {.round = 3}), "undecided");
    EXPECT_EQ(GetOutcome(condition, {.round = 3, .defeatedTeam = Enemy}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.round = 4, .defeatedTeam = Enemy}), "defeat");
}

TEST(WinCondition, AllEnemiesMustBeDefeatedWithTwelveTaps) {
    const auto condition = MakeCondition(ClearType::kLimitBallKillAll, 12);
    EXPECT_EQ(GetOutcome(condition, {.taps = 12}), "undecided");
    EXPECT_EQ(GetOutcome(condition, {.round = 9, .taps = 12, .defeatedTeam = Enemy}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.taps = 13}), "defeat");
}

TEST(WinCondition, PlayerMustSurviveFiveRounds) {
    const auto condition = MakeCondition(ClearType::kSurvial, 5);
    EXPECT_EQ(GetOutcome(condition, {.round = 5}), "undecided");
    EXPECT_EQ(GetOutcome(condition, {.round = 6}), "victory");
    EXPECT_EQ(GetOutcome(condition, {.round = 6, .defeatedTeam = Player}), "defeat");
}

TEST(WinCondition, DefaultsToDefeatOfAllEnemies) {
    const std::vector<int32_t> missingCondition = {};
    EXPECT_EQ(GetOutcome(missingCondition, {}), "undecided");
    EXPECT_EQ(GetOutcome(missingCondition, {.defeatedTeam = Enemy}), "victory");
}

TEST(WinCondition, CannotBeMetWithoutRoundLimit) {
    const std::vector<int32_t> missingLimit = {static_cast<int32_t>(ClearType::kLimitRoundKillAll)};
    EXPECT_EQ(GetOutcome(missingLimit, {.defeatedTeam = Enemy}), "defeat");
}

TEST(WinCondition, IsIgnoredIfUnknown) {
    constexpr ClearType unknownType{8};
    EXPECT_EQ(GetOutcome(MakeCondition(unknownType), {.defeatedTeam = Enemy}), "undecided");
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

TEST_F(Mission, TeamNeedsTwoCreaturesOfElement) {
    constexpr auto ground = static_cast<int32_t>(Def::Nature::Ground);
    constexpr auto water = static_cast<int32_t>(Def::Nature::Water);
    battle.natureCount[ground] = 2;
    battle.natureCount[water] = 1;
    EXPECT_TRUE(IsCompleted(MissionTeamMember, {2, ground}));
    EXPECT_FALSE(IsCompleted(MissionTeamMember, {2, water}));
}

TEST_F(Mission, UnknownElementCannotBeRequired) {
    constexpr int32_t unknownElement = 9;
    EXPECT_FALSE(IsCompleted(MissionTeamMember, {0, unknownElement}));
}

TEST_F(Mission, TeamNeedsSpecies) {
    battle.speciesIds = {3, 7};
    EXPECT_TRUE(IsCompleted(MissionContainsSPRuvo, {7}));
    EXPECT_FALSE(IsCompleted(MissionContainsSPRuvo, {4}));
}

TEST_F(Mission, TeamMustNotContainSpecies) {
    battle.speciesIds = {3, 7};
    EXPECT_TRUE(IsCompleted(MissionNorContainsSPRuvo, {4}));
    EXPECT_FALSE(IsCompleted(MissionNorContainsSPRuvo, {7}));
}

TEST_F(Mission, PlayerMustTriggerSkillsInOneRound) {
    battle.maxRoundCmdCount = 5;
    EXPECT_TRUE(IsCompleted(MissionRoundNumCmd, {5}));
    EXPECT_FALSE(IsCompleted(MissionRoundNumCmd, {6}));
}

TEST_F(Mission, PlayerMustTriggerSkillsInWholeBattle) {
    battle.maxBattleCmdCount = 8;
    EXPECT_TRUE(IsCompleted(MissionBattleNumCmd, {8}));
    EXPECT_FALSE(IsCompleted(MissionBattleNumCmd, {9}));
}

TEST_F(Mission, UnsupportedMissionIsNeverCompleted) {
    battle.isWin = true;
    EXPECT_FALSE(IsCompleted(MissionCountDown));
}

}  // namespace
}  // namespace ruvo
