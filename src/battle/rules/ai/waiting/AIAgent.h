#pragma once

#include <vector>

#include "battle/rules/Battle.h"

namespace ruvo {

/// What a plan looks at, in the order of its importance.
enum class AIThinkPriority : int32_t {
    kSkillSpeed = 0,
    kAbilityPower = 1,
    kNature = 2,
    kAttackCount = 4,
    kKiller = 8,
    kEnforceSkill = 16,
    kTotalAIThink = 32
};

/// Plans single skills by up to three rules, the first of which gets the most time. It stands
/// beside `AIgentV2`, which joins skills into commands.
class AIAgent {
public:
    struct Action {
        ZeqCharacter* attacker = nullptr;
        /// None for a skill that meets all.
        ZeqCharacter* defender = nullptr;
        const RuvoSkillData* skill = nullptr;
        float score = 0;
        float time = 0;
    };

    AIAgent(Battle& battle, Def::TeamSide side, std::vector<AIThinkPriority> priorities)
        : battle(battle), team(battle.GetTeam(side)), priorities(std::move(priorities)) {}

    /// What fits into a countdown of `totalTime`, leaving its last second free.
    std::vector<Action> AI(float totalTime);

private:
    /// What a rule thinks of each skill, the best first.
    std::vector<Action> Think(AIThinkPriority rule, float weight);
    /// False when the rule has no use for the skill.
    bool TryRunRule(AIThinkPriority rule, float weight, Action& action);

    Battle& battle;
    ZeqCharacterControlManager& team;
    std::vector<AIThinkPriority> priorities;
};

/// What is planned from a point of time on.
class AIPredictionActionList {
public:
    explicit AIPredictionActionList(float timeStamp) : timeStamp(timeStamp) {}

    void addAction(const AIAgent::Action& predict) { predictList.push_back(predict); }
    const std::vector<AIAgent::Action>& Actions() const { return predictList; }
    float TatalTime() const { return timeStamp; }

private:
    float timeStamp;
    std::vector<AIAgent::Action> predictList;
};

}  // namespace ruvo
