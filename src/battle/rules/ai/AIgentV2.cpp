#include "battle/rules/ai/AIgentV2.h"

#include <algorithm>
#include <iterator>

#include "base/Numbers.h"
#include "battle/rules/Battle.h"
#include "battle/rules/DamageManager.h"

namespace ruvo {

AIgentV2::AIgentV2(Battle& battle, Def::TeamSide side, AIStageSetting config)
    : battle(battle), attackers(battle.GetTeam(side)), config(std::move(config)) {
    for (const ZeqCharacter* character : attackers.GetBothCharacters()) {
        for (const RuvoSkillData* skill : character->GetSkills()) {
            tree.addKey(skill->Command(), skill->id);
        }
    }
}

std::vector<AIgentV2::Command> AIgentV2::PickCommands() const {
    auto commands = AIUtils::findBestCombination(attackers.GetNotDeadCharacters());
    const std::size_t wanted = commands.size();
    std::erase_if(commands, [&](const AIUtils::BestCommand& command) {
        return command.charCount > config.numCharTriggerCommand;
    });
    std::vector<Command> picked;
    int64_t budget = config.numCharTriggerCommand;
    while (!commands.empty() && picked.size() < wanted && budget > 0) {
        for (const AIUtils::BestCommand& command : commands) picked.push_back(command.value);
        budget -= std::ssize(commands);
    }
    return picked;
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

std::vector<AIAction> AIgentV2::Predict(const Command& command) {
    const Fielded living = attackers.GetNotDeadCharacters();
    std::vector<int32_t> ids = tree.search(command);
    std::erase_if(ids, [&](int32_t id) {
        return std::ranges::none_of(living,
                                    [&](auto* character) { return character->HasSkill(id); });
    });
    std::vector<AIAction> actions;
    for (ZeqCharacter* defender : attackers.Opponents().GetNotDeadCharacters()) {
        float score = 0;
        for (const int32_t id : ids) {
            for (ZeqCharacter* attacker : living) {
                const RuvoSkillData* skill = attacker->GetSkillByID(id);
                if (skill) score += static_cast<float>(preditDamage(*attacker, *defender, *skill));
            }
        }
        actions.push_back({defender, ids, score, 0, score >= defender->HP()});
    }
    return actions;
}

std::vector<AIAction> AIgentV2::RankActions(const std::vector<Command>& commands) {
    std::vector<AIAction> ranked;
    for (const Command& command : commands) {
        std::ranges::move(Predict(command), std::back_inserter(ranked));
    }
    std::ranges::stable_sort(ranked, [](const AIAction& a, const AIAction& b) {
        return a.isKiller != b.isKiller ? a.isKiller : a.score > b.score;
    });
    return ranked;
}

std::vector<AIAction> AIgentV2::AI(float totalTime, float startOffset) {
    const std::vector<Command> commands = PickCommands();
    std::vector<AIAction> ranked = RankActions(commands);
    ZeqCharacter* const defender = ranked.empty() ? nullptr : ranked.front().defender;

    for (const int32_t id : config.enforceSkills) {
        for (const ZeqCharacter* character : attackers.GetNotDeadCharacters()) {
            const RuvoSkillData* skill = character->GetSkillByID(id);
            if (!skill) continue;
            // The last one comes first.
            std::vector<AIAction> enforced = Predict(skill->Command());
            ranked.insert(ranked.begin(), std::make_move_iterator(enforced.rbegin()),
                          std::make_move_iterator(enforced.rend()));
        }
    }

    for (AIAction& action : ranked) action.defender = defender;
    return Schedule(std::move(ranked), commands.size(), totalTime, startOffset);
}

std::vector<AIAction> AIgentV2::Schedule(std::vector<AIAction> ranked, std::size_t most,
                                         float totalTime, float startOffset) {
    // A later period may reach an action that is planned already. It stays one action and takes
    // the later time.
    std::vector<std::size_t> plan;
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
            const auto place = static_cast<std::size_t>(begin + i);
            sum += time;
            ranked[place].time = time;
            if (sum < totalTime && plan.size() < most) plan.push_back(place);
        }
    }
    std::vector<AIAction> planned;
    for (const std::size_t place : plan) planned.push_back(ranked[place]);
    return planned;
}

}  // namespace ruvo
