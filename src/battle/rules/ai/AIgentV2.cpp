#include "battle/rules/ai/AIgentV2.h"

#include <algorithm>

#include "base/Numbers.h"
#include "battle/rules/Battle.h"
#include "battle/rules/DamageManager.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

AIgentV2::AIgentV2(Battle& battle, Def::TeamSide side, AIStageSetting config)
    : battle(battle), attackers(battle.GetTeam(side)), config(std::move(config)) {
    for (const ZeqCharacter* character : attackers.GetBothCharacters()) {
        for (const RuvoSkillData* skill : character->GetSkills()) {
            tree.addKey(skill->Command(), skill->id);
        }
    }
}

void AIgentV2::FindCommands(const FieldCharacters& living) {
    members = living;
    commands.clear();
    enforcedCommands.clear();
    const auto combinations = AIUtils::findBestCombination(living);
    for (const AIUtils::BestCommand& combination : combinations) {
        if (combination.charCount > config.numCharTriggerCommand) continue;
        commands.push_back(FindSkills(combination.value));
    }
    // Cycles through the commands until there are as many picks as combinations, or until the
    // budget is used up.
    pickCount = 0;
    int64_t budget = config.numCharTriggerCommand;
    while (!commands.empty() && pickCount < combinations.size() && budget > 0) {
        pickCount += commands.size();
        budget -= std::ssize(commands);
    }
    for (const int32_t id : config.enforceSkills) {
        for (const ZeqCharacter* character : living) {
            const RuvoSkillData* skill = character->GetSkillByID(id);
            if (skill) enforcedCommands.push_back(FindSkills(skill->Command()));
        }
    }
}

AIgentV2::Skills AIgentV2::FindSkills(std::span<const int32_t> balls) const {
    const std::vector<int32_t> ids = tree.search(balls);
    Skills skills;
    skills.reserve(ids.size());
    for (const int32_t id : ids) {
        const auto knows = [&](const ZeqCharacter* character) { return character->HasSkill(id); };
        if (std::ranges::any_of(members, knows)) skills.push_back(battle.data.SkillData().Find(id));
    }
    return skills;
}

int64_t AIgentV2::preditDamage(ZeqCharacter& attacker, ZeqCharacter& target,
                               const RuvoSkillData& skill) {
    const auto damageOn = [&](const ZeqCharacter& defender) {
        return Truncate(DamageManager::CalculateSingleTotalDamage(battle, skill, attacker, defender,
                                                                  false, true));
    };
    switch (skill.SkillType().targetCount) {
        case Def::SkillTargetCount::Single:
            return damageOn(target);
        case Def::SkillTargetCount::AOE: {
            int64_t sum = 0;
            for (const ZeqCharacter* defender : attackers.Opponents().GetNotDeadCharacters()) {
                sum += damageOn(*defender);
            }
            return sum;
        }
    }
    return 0;
}

void AIgentV2::Predict(const Skills& skills, Predictions& predictions) {
    for (ZeqCharacter* defender : attackers.Opponents().GetNotDeadCharacters()) {
        float score = 0;
        for (const RuvoSkillData* skill : skills) {
            for (ZeqCharacter* attacker : members) {
                if (!attacker->HasSkill(skill->id)) continue;
                score += static_cast<float>(preditDamage(*attacker, *defender, *skill));
            }
        }
        predictions.push_back({&skills, defender, score, score >= defender->HP()});
    }
}

std::vector<AIAction> AIgentV2::AI(float totalTime, float startOffset) {
    const FieldCharacters living = attackers.GetNotDeadCharacters();
    if (!std::ranges::equal(living, members)) FindCommands(living);

    Predictions ranked;
    ranked.reserve(pickCount * attackers.Opponents().GetNotDeadCharacters().size());
    for (std::size_t i = 0; i < pickCount; ++i) Predict(commands[i % commands.size()], ranked);
    std::ranges::stable_sort(ranked, [](const Prediction& a, const Prediction& b) {
        return a.isLethal != b.isLethal ? a.isLethal : a.score > b.score;
    });
    ZeqCharacter* const defender = ranked.empty() ? nullptr : ranked.front().defender;

    Predictions enforced;
    for (const Skills& skills : enforcedCommands) Predict(skills, enforced);
    // Enforced commands come first, in reverse order.
    ranked.insert(ranked.begin(), enforced.rbegin(), enforced.rend());
    return Schedule(ranked, defender, totalTime, startOffset);
}

std::vector<AIAction> AIgentV2::Schedule(Predictions& ranked, ZeqCharacter* defender,
                                         float totalTime, float startOffset) {
    // A later period may schedule the same command again. In that case, both entries get the time
    // of the later period.
    std::vector<std::size_t> plan;
    plan.reserve(pickCount);
    float sum = 0;
    for (std::size_t period = 0; period < config.aiActionSequence.size(); ++period) {
        const AIActionSequence& sequence = config.aiActionSequence[period];
        const Vector2 range = sequence.actionDurationOffset.range;
        const float delay =
            battle.random.RandomRange(std::min(range.x, range.y), std::max(range.x, range.y));
        const float time = startOffset + (totalTime / sequence.frequency + delay);
        const int64_t begin = static_cast<int64_t>(period) * Truncate(sequence.frequency);
        for (int64_t i = 0; static_cast<float>(i) < sequence.frequency; ++i) {
            if (begin + i >= std::ssize(ranked)) break;
            const auto index = static_cast<std::size_t>(begin + i);
            sum += time;
            ranked[index].time = time;
            if (sum < totalTime && plan.size() < pickCount) plan.push_back(index);
        }
    }
    std::vector<AIAction> planned;
    planned.reserve(plan.size());
    for (const std::size_t index : plan) {
        planned.push_back({defender, *ranked[index].skills, ranked[index].time});
    }
    return planned;
}

}  // namespace ruvo
