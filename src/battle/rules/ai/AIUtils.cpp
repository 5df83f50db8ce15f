#include "battle/rules/ai/AIUtils.h"

#include <algorithm>
#include <deque>

#include "base/Services.h"
#include "battle/rules/skills/ITree.h"
#include "definitions/rows/Skills.h"

namespace ruvo::AIUtils {

namespace {

/// Pointers to shared commands. Changing a command's score affects every list that contains it.
using Commands = std::vector<BestCommand*>;

class CommandCombiner {
public:
    /// Adds a skill's command. Skills with the same command and `value` count as one match.
    void Add(const std::vector<int32_t>& balls, int32_t value) {
        if (balls.empty()) return;
        tree.addKey(balls, value);
        if (BestCommand* existing = Find(skillCommands, balls)) {
            ++existing->charCount;
        } else {
            skillCommands.push_back(&commandStorage.emplace_back(BestCommand{balls}));
        }
    }

    std::vector<BestCommand> FindBestCommands() {
        SortByScore(skillCommands);
        const Commands combined = Combine(Combine(skillCommands));
        std::vector<BestCommand> best;
        best.reserve(combined.size());
        for (BestCommand* command : combined) best.push_back(std::move(*command));
        return best;
    }

private:
    static BestCommand* Find(const Commands& commands, const std::vector<int32_t>& balls) {
        const auto found = std::ranges::find(commands, balls, &BestCommand::value);
        return found == commands.end() ? nullptr : *found;
    }

    static void SortByScore(Commands& commands) {
        std::ranges::stable_sort(commands, std::ranges::greater(), [](const BestCommand* command) {
            return command->count + command->charCount;
        });
    }

    /// Combines each command with all entries of `skillCommands` at the same index or later.
    Commands Combine(const Commands& commands) {
        Commands result;
        result.reserve(commands.size() + skillCommands.size());
        std::vector<int32_t> joinedBalls;
        joinedBalls.reserve(MAX_CONBINATION_LENGTH);
        for (std::size_t i = 0; i < commands.size(); ++i) {
            BestCommand& a = *commands[i];
            if (a.value.size() > MAX_CONBINATION_LENGTH) continue;
            for (std::size_t j = i; j < skillCommands.size(); ++j) {
                const BestCommand& b = *skillCommands[j];
                const std::ptrdiff_t overlap = a.value.back() == b.value.front() ? 1 : 0;
                if (std::ssize(a.value) + std::ssize(b.value) - overlap >
                    static_cast<std::ptrdiff_t>(MAX_CONBINATION_LENGTH)) {
                    if (!Find(result, a.value)) result.push_back(&a);
                    continue;
                }
                joinedBalls.assign(a.value.begin(), a.value.end() - overlap);
                joinedBalls.insert(joinedBalls.end(), b.value.begin(), b.value.end());
                const int32_t score = tree.CountMatches(joinedBalls) + a.count + b.count;
                if (BestCommand* existing = Find(result, joinedBalls)) {
                    existing->count = score;
                } else {
                    result.push_back(
                        &commandStorage.emplace_back(BestCommand{joinedBalls, score, a.charCount}));
                }
            }
        }
        SortByScore(result);
        return result;
    }

    ITree tree;
    std::deque<BestCommand> commandStorage;
    Commands skillCommands;
};

}  // namespace

std::vector<BestCommand> findBestCombination(const FieldCharacters& characters) {
    CommandCombiner combiner;
    for (const ZeqCharacter* character : characters) {
        for (const RuvoSkillData* skill : character->GetSkills()) {
            combiner.Add(skill->Command(), skill->commandId);
        }
    }
    return combiner.FindBestCommands();
}

std::vector<BestCommand> findBestCombination(RuvoList ruvos) {
    std::erase(ruvos, nullptr);
    std::ranges::stable_sort(ruvos, {}, [](const auto& ruvo) { return ruvo->SpeciesId(); });
    const auto& skills = Service<StaticDataContainer>().SkillData();
    CommandCombiner combiner;
    for (const auto& ruvo : ruvos) {
        // Here, the values are skill IDs, so skills with the same command count as separate
        // matches.
        for (const int32_t id : ruvo->SkillList()) combiner.Add(skills[id].Command(), id);
    }
    return combiner.FindBestCommands();
}

}  // namespace ruvo::AIUtils
