#pragma once

#include <vector>

#include "battle/rules/Battle.h"

namespace ruvo {

/// The criteria by which `AIAgent` rates skills.
enum class AIThinkPriority : int32_t {
    kSkillSpeed = 0,
    kAbilityPower = 1,
    kNature = 2,
    kAttackCount = 4,
    kKiller = 8,
    kEnforceSkill = 16,
    kTotalAIThink = 32
};

/// An AI that plans individual skills by up to three criteria, in order of priority. Unlike
/// `AIgentV2`, it doesn't combine skills into commands.
class AIAgent {
public:
    struct Action {
        ZeqCharacter* attacker = nullptr;
        /// Null for skills that hit all opponents.
        ZeqCharacter* defender = nullptr;
        const RuvoSkillData* skill = nullptr;
        float score = 0;
        float time = 0;
    };

    AIAgent(Battle& battle, Def::TeamSide side, std::vector<AIThinkPriority> priorities)
        : battle(battle), team(battle.GetTeam(side)), priorities(std::move(priorities)) {}

    /// Returns the actions that fit into a countdown of `totalTime` seconds, leaving the last
    /// second free.
    std::vector<Action> AI(float totalTime);

private:
    /// Returns the useful skills as actions, sorted by one criterion.
    std::vector<Action> Think(AIThinkPriority rule, float weight);
    /// Rates an action by one criterion. Returns false if the action is useless.
    bool TryRunRule(AIThinkPriority rule, float weight, Action& action);

    Battle& battle;
    ZeqCharacterControlManager& team;
    std::vector<AIThinkPriority> priorities;
};

/// A list of planned actions with a timestamp.
class AIPredictionActionList {
public:
    explicit AIPredictionActionList(float timeStamp) : timeStamp(timeStamp) {}

    void AddAction(const AIAgent::Action& predict) { predictList.push_back(predict); }
    const std::vector<AIAgent::Action>& Actions() const { return predictList; }
    float TatalTime() const { return timeStamp; }

private:
    float timeStamp;
    std::vector<AIAgent::Action> predictList;
};

}  // namespace ruvo
