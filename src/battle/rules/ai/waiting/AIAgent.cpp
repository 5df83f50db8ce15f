#include "battle/rules/ai/waiting/AIAgent.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "battle/rules/DamageManager.h"
#include "definitions/rows/Skills.h"
#include "host/Random.h"

namespace ruvo {

std::vector<AIAgent::Action> AIAgent::AI(float totalTime) {
    constexpr std::size_t maxCriteria = 3;
    std::vector<Action> plannedActions;
    float left = totalTime - 1;
    for (std::size_t i = 0; i < std::min(priorities.size(), maxCriteria) && left >= 0; ++i) {
        for (const Action& action : Think(priorities[i], 1 / static_cast<float>(i + 1))) {
            if (action.time > left) continue;
            left -= action.time;
            plannedActions.push_back(action);
        }
    }
    return plannedActions;
}

std::vector<AIAgent::Action> AIAgent::Think(AIThinkPriority criterion, float weight) {
    std::vector<Action> actions;
    for (ZeqCharacter* attacker : team.GetNotDeadCharacters()) {
        for (const RuvoSkillData* skill : attacker->GetSkills()) {
            Action action{attacker, nullptr, skill};
            if (TryRunRule(criterion, weight, action)) actions.push_back(action);
        }
    }
    const bool isSlowestFirst =
        criterion == AIThinkPriority::kSkillSpeed || criterion == AIThinkPriority::kNature;
    std::ranges::stable_sort(actions, [&](const Action& a, const Action& b) {
        return isSlowestFirst && a.time != b.time ? a.time > b.time : a.score > b.score;
    });
    return actions;
}

bool AIAgent::TryRunRule(AIThinkPriority criterion, float weight, Action& action) {
    const auto getDamage = [&](const ZeqCharacter& defender) {
        return DamageManager::CalculateSingleTotalDamage(battle, *action.skill, *action.attacker,
                                                         defender, false, true);
    };
    const bool isKiller = criterion == AIThinkPriority::kKiller;
    action.time = Service<host::Random>().Range(action.skill->refTime.x, action.skill->refTime.y);

    switch (action.skill->SkillType().targetCount) {
        case Def::SkillTargetCount::Single: {
            if (!action.attacker->targetManager.GetTarget()) team.SetRandomTarget(battle.random);
            action.defender = action.attacker->targetManager.GetTarget();
            if (!action.defender) return false;
            const float damage = getDamage(*action.defender);
            // All lethal skills have the same score.
            if (isKiller) return damage >= action.defender->HP();
            action.score = damage * weight;
            return true;
        }
        case Def::SkillTargetCount::AOE: {
            const FieldCharacters defenders = team.OpposingTeam().GetNotDeadCharacters();
            int64_t sum = 0;
            int32_t killCount = 0;
            for (const ZeqCharacter* defender : defenders) {
                const float damage = getDamage(*defender);
                sum += Truncate(damage);
                killCount += damage >= defender->HP() ? 1 : 0;
            }
            if (isKiller) {
                action.time /= static_cast<float>(std::max(killCount, 1));
                return killCount > 0;
            }
            action.score = static_cast<float>(sum) * weight * static_cast<float>(defenders.size());
            return true;
        }
    }
    return false;
}

}  // namespace ruvo
