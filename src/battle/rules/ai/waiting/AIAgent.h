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

/// An AI that selects individual skills by up to three criteria, in order of priority.
class AIAgent {
public:
    struct Action {
        ZeqCharacter* attacker = nullptr;
        /// The target, or null for skills that hit all opponents.
        ZeqCharacter* defender = nullptr;
        const RuvoSkillData* skill = nullptr;
        float score = 0;
        float time = 0;
    };

    AIAgent(Battle& battle, Def::TeamSide side, std::vector<AIThinkPriority> priorities)
        : battle(battle), team(battle.GetTeam(side)), priorities(std::move(priorities)) {}

    /// Returns the actions to perform during a countdown of `totalTime` seconds. Leaves one second
    /// to spare.
    std::vector<Action> AI(float totalTime);

private:
    /// Returns an action for each useful skill, sorted by the given criterion.
    std::vector<Action> Think(AIThinkPriority criterion, float weight);
    /// Rates an action by the given criterion. Returns false if the action is useless.
    bool TryRunRule(AIThinkPriority criterion, float weight, Action& action);

    Battle& battle;
    ZeqCharacterControlManager& team;
    std::vector<AIThinkPriority> priorities;
};

/// A timestamped list of planned actions.
class AIPredictionActionList {
public:
    explicit AIPredictionActionList(float timeStamp) : timeStamp(timeStamp) {}

    void AddAction(const AIAgent::Action& action) { predictList.push_back(action); }
    const std::vector<AIAgent::Action>& Actions() const { return predictList; }
    float TatalTime() const { return timeStamp; }

private:
    float timeStamp;
    std::vector<AIAgent::Action> predictList;
};

}  // namespace ruvo
