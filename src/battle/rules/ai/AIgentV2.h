#pragma once

#include "battle/rules/ai/AIUtils.h"
#include "battle/rules/skills/ITree.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

/// A command that the computer plans to enter.
struct AIAction {
    ZeqCharacter* defender = nullptr;
    std::vector<int32_t> skillsets;
    /// The damage that is to be expected.
    float score = 0;
    /// How long the command takes.
    float time = 0;
    bool isKiller = false;
};

/// Plans what a side does in a round that the computer plays.
class AIgentV2 {
public:
    AIgentV2(Battle& battle, Def::TeamSide side, AIStageSetting config);

    /// `totalTime` is the length of the countdown; every command begins `startOffset` late. All
    /// commands aim at the same opponent.
    std::vector<AIAction> AI(float totalTime, float startOffset);

private:
    using Command = std::vector<int32_t>;

    /// The combinations that are worth a try. One can be there more than once.
    std::vector<Command> PickCommands() const;
    /// What a command would do to each living opponent.
    std::vector<AIAction> Predict(const Command& command);
    int64_t preditDamage(ZeqCharacter& attacker, ZeqCharacter& target, const RuvoSkillData& skill);
    /// What the commands would do, the best first.
    std::vector<AIAction> RankActions(const std::vector<Command>& commands);
    /// Enters the actions in their order, period by period, as long as there is time. `most` limits
    /// the plan.
    std::vector<AIAction> Schedule(std::vector<AIAction> ranked, std::size_t most, float totalTime,
                                   float startOffset);

    Battle& battle;
    ZeqCharacterControlManager& attackers;
    AIStageSetting config;
    ITree tree;
};

}  // namespace ruvo
