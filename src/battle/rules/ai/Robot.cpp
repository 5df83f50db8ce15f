#include "battle/rules/ai/Robot.h"

#include "battle/rules/Battle.h"

namespace ruvo {

std::vector<BattleActivedSkillData> Robot::GetInputV2(float totalTime, float startOffset) {
    std::vector<AIAction> actions = agent.AI(totalTime, startOffset);
    std::vector<BattleActivedSkillData> input;
    input.reserve(actions.size());
    float left = totalTime;
    for (AIAction& action : actions) {
        left -= action.time;
        input.push_back({left, std::move(action.skills)});
    }
    ZeqCharacterControlManager& team = battle.GetTeam(side);
    if (actions.empty() || !actions.front().defender) {
        team.SetRandomTarget(battle.random);
    } else {
        team.SetTeamTarget(actions.front().defender);
    }
    return input;
}

}  // namespace ruvo
