#include "battle/rules/ai/waiting/AIAgent.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "battle/rules/DamageManager.h"
#include "definitions/rows/Skills.h"
#include "host/Random.h"

namespace ruvo {

std::vector<AIAgent::Action> AIAgent::AI(float totalTime) {
    constexpr std::size_t maxRules = 3;
    std::vector<Action> plan;
    float left = totalTime - 1;
    for (std::size_t i = 0; i < std::min(priorities.size(), maxRules) && left >= 0; ++i) {
        for (const Action& action : Think(priorities[i], 1 / static_cast<float>(i + 1))) {
            if (action.time > left) continue;
            left -= action.time;
            plan.push_back(action);
        }
    }
    return plan;
}

std::vector<AIAgent::Action> AIAgent::Think(AIThinkPriority rule, float weight) {
    std::vector<Action> actions;
    for (ZeqCharacter* attacker : team.GetNotDeadCharacters()) {
        for (const RuvoSkillData* skill : attacker->GetSkills()) {
            Action action{attacker, nullptr, skill};
            if (TryRunRule(rule, weight, action)) actions.push_back(action);
        }
    }
    const bool slowestFirst =
        rule == AIThinkPriority::kSkillSpeed || rule == AIThinkPriority::kNature;
    std::ranges::stable_sort(actions, [&](const Action& a, const Action& b) {
        return slowestFirst && a.time != b.time ? a.time > b.time : a.score > b.score;
    });
    return actions;
}

bool AIAgent::TryRunRule(AIThinkPriority rule, float weight, Action& action) {
    const auto damageOn = [&](const ZeqCharacter& defender) {
        return DamageManager::CalculateSingleTotalDamage(battle, *action.skill, *action.attacker,
                                                         defender, false, true);
    };
    const bool isKiller = rule == AIThinkPriority::kKiller;
    action.time = Service<host::Random>().Range(action.skill->refTime.x, action.skill->refTime.y);

    switch (action.skill->SkillType().targetCount) {
        case Def::SkillTargetCount::Single: {
            if (!action.attacker->targetManager.GetTarget()) team.SetRandomTarget(battle.random);
            action.defender = action.attacker->targetManager.GetTarget();
            if (!action.defender) return false;
            const float damage = damageOn(*action.defender);
            // All lethal skills have the same score.
            if (isKiller) return damage >= action.defender->HP();
            action.score = damage * weight;
            return true;
        }
        case Def::SkillTargetCount::AOE: {
            const FieldCharacters defenders = team.Opponents().GetNotDeadCharacters();
            int64_t sum = 0;
            int32_t killed = 0;
            for (const ZeqCharacter* defender : defenders) {
                const float damage = damageOn(*defender);
                sum += Truncate(damage);
                killed += damage >= defender->HP() ? 1 : 0;
            }
            if (isKiller) {
                action.time /= static_cast<float>(std::max(killed, 1));
                return killed > 0;
            }
            action.score = static_cast<float>(sum) * weight * static_cast<float>(defenders.size());
            return true;
        }
    }
    return false;
}

}  // namespace ruvo
