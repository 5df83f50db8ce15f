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
        if (BestCommand* known = Find(groups, balls)) {
            ++known->charCount;
        } else {
            groups.push_back(&all.emplace_back(BestCommand{balls}));
        }
    }

    std::vector<BestCommand> Best() {
        SortByScore(groups);
        const Commands combined = Combine(Combine(groups));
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

    /// Combines each command with all entries of `groups` at the same index or later.
    Commands Combine(const Commands& commands) {
        Commands result;
        result.reserve(commands.size() + groups.size());
        std::vector<int32_t> joined;
        joined.reserve(MAX_CONBINATION_LENGTH);
        for (std::size_t i = 0; i < commands.size(); ++i) {
            BestCommand& a = *commands[i];
            if (a.value.size() > MAX_CONBINATION_LENGTH) continue;
            for (std::size_t j = i; j < groups.size(); ++j) {
                const BestCommand& b = *groups[j];
                const std::ptrdiff_t overlap = a.value.back() == b.value.front() ? 1 : 0;
                if (std::ssize(a.value) + std::ssize(b.value) - overlap >
                    static_cast<std::ptrdiff_t>(MAX_CONBINATION_LENGTH)) {
                    if (!Find(result, a.value)) result.push_back(&a);
                    continue;
                }
                joined.assign(a.value.begin(), a.value.end() - overlap);
                joined.insert(joined.end(), b.value.begin(), b.value.end());
                const int32_t worth = tree.CountMatches(joined) + a.count + b.count;
                if (BestCommand* known = Find(result, joined)) {
                    known->count = worth;
                } else {
                    result.push_back(&all.emplace_back(BestCommand{joined, worth, a.charCount}));
                }
            }
        }
        SortByScore(result);
        return result;
    }

    ITree tree;
    std::deque<BestCommand> all;
    Commands groups;
};

}  // namespace

std::vector<BestCommand> findBestCombination(const FieldCharacters& characters) {
    CommandCombiner combiner;
    for (const ZeqCharacter* character : characters) {
        for (const RuvoSkillData* skill : character->GetSkills()) {
            combiner.Add(skill->Command(), skill->commandId);
        }
    }
    return combiner.Best();
}

std::vector<BestCommand> findBestCombination(RuvoList unsorted) {
    std::erase(unsorted, nullptr);
    std::ranges::stable_sort(unsorted, {}, [](const auto& ruvo) { return ruvo->PID(); });
    const auto& skills = Service<StaticDataContainer>().SkillData();
    CommandCombiner combiner;
    for (const auto& ruvo : unsorted) {
        // Here, the values are skill IDs, so skills with the same command count as separate
        // matches.
        for (const int32_t id : ruvo->SkillList()) combiner.Add(skills[id].Command(), id);
    }
    return combiner.Best();
}

}  // namespace ruvo::AIUtils
