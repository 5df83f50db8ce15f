#include <gtest/gtest.h>

#include <map>

#include "battle/rules/playback/BattleDisplayDetailDataGrenerater.h"
#include "tests/battle/Arena.h"

namespace ruvo {
namespace {

using enum Def::SkillTypeGroup;
using enum Def::TeamSide;

/// One of the two devices on which a battle is played. Each sees its own player's team as the
/// player's side.
class Client {
public:
    Client(const std::string& own, const std::string& rival, int32_t seed)
        : arena({{AOE, {0.3f}, {{"targetCount", 1}}},
                 {PoisonATK, {0.2f, 0.5f, 0.1f}, {{"duration", 2}, {"executeTime", 3}}},
                 {ConfusionATK, {0.2f, 0.4f}, {{"duration", 2}, {"decreaseTime", 3}}}}) {
        arena.setup.gameMode = Def::GameBattleMode::PVPRealTime;
        arena.setup.playerUuid = own;
        arena.setup.rivalUuid = rival;
        arena.setup.seed = seed;
        for (int32_t i = 0; i < 3; ++i) {
            AddCreature(Player, own, i);
            AddCreature(Enemy, rival, i);
        }
        arena.Begin();
    }

    void PlayRound(const std::vector<float>& own, const std::vector<float>& rival) {
        Battle& battle = *arena.battle;
        BattleActionMgr actions;
        actions.GenerateAttackQueue(battle, Batches(own), Batches(rival));
        actions.GroupAction();
        for (const BattleActionGroupData& group : actions.GetActionGroupList()) {
            for (int32_t step = 0; step < 6; ++step) {
                BattleDisplayDetailDataGrenerater::Execute(battle, group, DisplayType{step});
            }
        }
        BattleDisplayDetailDataGrenerater::ExecuteRoundEnd(battle);
        battle.enemyTeam.CleanDeadTeamCharacter();
        ++battle.currentRound;
    }

    /// What both must agree about.
    std::map<std::string, float> State() const {
        std::map<std::string, float> state;
        for (const auto* team : arena.battle->Teams()) {
            for (const ZeqCharacter* character : team->GetNotDeadCharacters()) {
                state[character->UID()] = character->HP();
            }
        }
        state["draws"] = static_cast<float>(arena.battle->random.DrawCount());
        return state;
    }

private:
    void AddCreature(Def::TeamSide side, const std::string& owner, int32_t place) {
        Character& creature = arena.Add(side, {1, 2, 3, 4});
        creature.uid = owner + std::to_string(place);
        creature.hp = 300 + 150 * place;
    }
    BattleActionMgr::Batches Batches(const std::vector<float>& times) const {
        BattleActionMgr::Batches batches;
        for (const float time : times) {
            batches.push_back(
                {time,
                 {&arena.SkillOf(1), &arena.SkillOf(2), &arena.SkillOf(3), &arena.SkillOf(4)},
                 false,
                 0});
        }
        return batches;
    }

    Arena arena;
};

TEST(RealTimeBattle, GoesAlikeOnBothDevices) {
    std::size_t fewest = 7;
    for (int32_t seed = 0; seed < 20; ++seed) {
        Client ada("ada", "bob", seed), bob("bob", "ada", seed);
        for (int32_t round = 0; round < 4; ++round) {
            ASSERT_EQ(ada.State(), bob.State()) << "seed " << seed << ", round " << round;
            fewest = std::min(fewest, ada.State().size());
            const std::vector<float> first = {8, 5}, second = {8, 3};
            ada.PlayRound(first, second);
            bob.PlayRound(second, first);
        }
    }
    EXPECT_LT(fewest, 6u) << "some have to fall";
}

}  // namespace
}  // namespace ruvo
