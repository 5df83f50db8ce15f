#include "battle/rules/ai/Robot.h"

#include "battle/rules/Battle.h"

namespace ruvo {

std::vector<BattleActivedSkillData> Robot::GetInputV2(float totalTime, float startOffset) {
    std::vector<AIAction> plan = agent.AI(totalTime, startOffset);
    std::vector<BattleActivedSkillData> input;
    input.reserve(plan.size());
    float left = totalTime;
    for (AIAction& action : plan) {
        left -= action.time;
        input.push_back({left, std::move(action.skillsets)});
    }
    ZeqCharacterControlManager& team = battle.GetTeam(side);
    if (plan.empty() || !plan.front().defender) {
        team.SetRandomTarget(battle.random);
    } else {
        team.SetTeamTarget(plan.front().defender);
    }
    return input;
}

}  // namespace ruvo
