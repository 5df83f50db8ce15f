#include "battle/rules/ai/AIgentV2.h"

#include <algorithm>

#include "base/Numbers.h"
#include "battle/rules/Battle.h"
#include "battle/rules/DamageManager.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

AIgentV2::AIgentV2(Battle& battle, Def::TeamSide side, AIStageSetting config)
    : battle(battle), attackingTeam(battle.GetTeam(side)), config(std::move(config)) {
    for (const ZeqCharacter* character : attackingTeam.GetBothCharacters()) {
        for (const RuvoSkillData* skill : character->GetSkills()) {
            tree.addKey(skill->Command(), skill->id);
        }
    }
}

void AIgentV2::UpdateCommands(const FieldCharacters& livingCharacters) {
    members = livingCharacters;
    commands.clear();
    enforcedCommands.clear();
    const auto combinations = AIUtils::findBestCombination(livingCharacters);
    for (const AIUtils::BestCommand& combination : combinations) {
        if (combination.charCount > config.numCharTriggerCommand) continue;
        commands.push_back(FindTriggeredSkills(combination.value));
    }
    // Cycles through the commands until there are at least as many picks as combinations, or until
    // the budget is used up.
    candidateCount = 0;
    int64_t budget = config.numCharTriggerCommand;
    while (!commands.empty() && candidateCount < combinations.size() && budget > 0) {
        candidateCount += commands.size();
        budget -= std::ssize(commands);
    }
    for (const int32_t id : config.enforceSkills) {
        for (const ZeqCharacter* character : livingCharacters) {
            const RuvoSkillData* skill = character->GetSkillByID(id);
            if (skill) enforcedCommands.push_back(FindTriggeredSkills(skill->Command()));
        }
    }
}

AIgentV2::Skills AIgentV2::FindTriggeredSkills(std::span<const int32_t> balls) const {
    const std::vector<int32_t> ids = tree.search(balls);
    Skills skills;
    skills.reserve(ids.size());
    for (const int32_t id : ids) {
        const auto hasSkill = [&](const ZeqCharacter* character) {
            return character->HasSkill(id);
        };
        if (std::ranges::any_of(members, hasSkill))
            skills.push_back(battle.data.SkillData().Find(id));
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
            for (const ZeqCharacter* defender :
                 attackingTeam.OpposingTeam().GetNotDeadCharacters()) {
                sum += damageOn(*defender);
            }
            return sum;
        }
    }
    return 0;
}

void AIgentV2::Predict(const Skills& skills, Predictions& predictions) {
    for (ZeqCharacter* defender : attackingTeam.OpposingTeam().GetNotDeadCharacters()) {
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
    const FieldCharacters living = attackingTeam.GetNotDeadCharacters();
    if (!std::ranges::equal(living, members)) UpdateCommands(living);

    Predictions rankedPredictions;
    rankedPredictions.reserve(candidateCount *
                              attackingTeam.OpposingTeam().GetNotDeadCharacters().size());
    for (std::size_t i = 0; i < candidateCount; ++i)
        Predict(commands[i % commands.size()], rankedPredictions);
    std::ranges::stable_sort(rankedPredictions, [](const Prediction& a, const Prediction& b) {
        return a.isLethal != b.isLethal ? a.isLethal : a.score > b.score;
    });
    ZeqCharacter* const defender =
        rankedPredictions.empty() ? nullptr : rankedPredictions.front().defender;

    Predictions enforcedPredictions;
    for (const Skills& skills : enforcedCommands) Predict(skills, enforcedPredictions);
    // Enforced commands come first, in reverse order.
    rankedPredictions.insert(rankedPredictions.begin(), enforcedPredictions.rbegin(),
                             enforcedPredictions.rend());
    return ScheduleCommands(rankedPredictions, defender, totalTime, startOffset);
}

std::vector<AIAction> AIgentV2::ScheduleCommands(Predictions& rankedPredictions,
                                                 ZeqCharacter* defender, float totalTime,
                                                 float startOffset) {
    // A later period may schedule the same command again. In that case, both entries get the time
    // of the later period.
    std::vector<std::size_t> plannedIndices;
    plannedIndices.reserve(candidateCount);
    float elapsedTime = 0;
    for (std::size_t period = 0; period < config.aiActionSequence.size(); ++period) {
        const AIActionSequence& sequence = config.aiActionSequence[period];
        const Vector2 range = sequence.actionDurationOffset.range;
        const float delay =
            battle.random.RandomRange(std::min(range.x, range.y), std::max(range.x, range.y));
        const float time = startOffset + (totalTime / sequence.frequency + delay);
        const int64_t begin = static_cast<int64_t>(period) * Truncate(sequence.frequency);
        for (int64_t i = 0; static_cast<float>(i) < sequence.frequency; ++i) {
            if (begin + i >= std::ssize(rankedPredictions)) break;
            const auto index = static_cast<std::size_t>(begin + i);
            elapsedTime += time;
            rankedPredictions[index].time = time;
            if (elapsedTime < totalTime && plannedIndices.size() < candidateCount)
                plannedIndices.push_back(index);
        }
    }
    std::vector<AIAction> actions;
    actions.reserve(plannedIndices.size());
    for (const std::size_t index : plannedIndices) {
        actions.push_back(
            {defender, *rankedPredictions[index].skills, rankedPredictions[index].time});
    }
    return actions;
}

}  // namespace ruvo
