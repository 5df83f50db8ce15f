#include "battle/rules/ai/Robot.h"

#include "battle/rules/Battle.h"

namespace ruvo {

std::vector<BattleActivedSkillData> Robot::GetInputV2(float totalTime, float startOffset) {
    const std::vector<AIAction> plan = agent.AI(totalTime, startOffset);
    std::vector<BattleActivedSkillData> input;
    float left = totalTime;
    for (const AIAction& action : plan) {
        left -= action.time;
        auto& batch = input.emplace_back();
        batch.time = left;
        for (const int32_t id : action.skillsets) {
            batch.activedSkills.push_back(battle.data.SkillData().Find(id));
        }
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
