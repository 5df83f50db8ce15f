#pragma once

#include <span>

#include "battle/rules/ai/AIUtils.h"
#include "battle/rules/skills/ITree.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

/// A command that the AI plans to enter.
struct AIAction {
    ZeqCharacter* defender = nullptr;
    /// The skills that the command triggers.
    std::vector<const RuvoSkillData*> skillsets;
    /// The time needed to enter the command, in seconds.
    float time = 0;
};

/// Plans a team's commands for each round.
class AIgentV2 {
public:
    AIgentV2(Battle& battle, Def::TeamSide side, AIStageSetting config);

    /// Plans the commands for this round. All of them have the same target. `totalTime` is the
    /// length of the countdown, and `startOffset` an additional delay before each command, both in
    /// seconds.
    std::vector<AIAction> AI(float totalTime, float startOffset);

private:
    /// The skills that a command triggers.
    using Skills = std::vector<const RuvoSkillData*>;

    /// The predicted effect of a command on one opponent.
    struct Prediction {
        const Skills* skills;
        ZeqCharacter* defender;
        /// The expected damage.
        float score = 0;
        bool isLethal = false;
        float time = 0;
    };
    using Predictions = std::vector<Prediction>;

    void FindCommands(const FieldCharacters& living);
    /// Returns the skills that the living members trigger with a sequence of balls.
    Skills FindSkills(std::span<const int32_t> balls) const;
    /// Adds a prediction for each living opponent.
    void Predict(const Skills& skills, Predictions& predictions);
    int64_t preditDamage(ZeqCharacter& attacker, ZeqCharacter& target, const RuvoSkillData& skill);
    /// Schedules up to `pickCount` commands in order, as time allows.
    std::vector<AIAction> Schedule(Predictions& ranked, ZeqCharacter* defender, float totalTime,
                                   float startOffset);

    Battle& battle;
    ZeqCharacterControlManager& attackers;
    AIStageSetting config;
    ITree tree;

    /// The members that were alive when the commands were last computed.
    FieldCharacters members;
    std::vector<Skills> commands, enforcedCommands;
    /// The number of commands to evaluate. If `commands` is shorter, it is repeated.
    std::size_t pickCount = 0;
};

}  // namespace ruvo
