#pragma once

#include <span>

#include "battle/rules/ai/AIUtils.h"
#include "battle/rules/skills/ITree.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

/// A command that the AI plans to enter.
struct AIAction {
    ZeqCharacter* defender = nullptr;
    /// The skills triggered by the command.
    std::vector<const RuvoSkillData*> skills;
    /// The time needed to enter the command, in seconds.
    float time = 0;
};

/// Plans a team's commands for each round.
class AIgentV2 {
public:
    AIgentV2(Battle& battle, Def::TeamSide side, AIStageSetting config);

    /// Plans the commands for this round, all for the same target. `totalTime` is the countdown's
    /// duration, `startOffset` an additional delay before each command, both in seconds.
    std::vector<AIAction> AI(float totalTime, float startOffset);

private:
    /// The skills triggered by a command.
    using Skills = std::vector<const RuvoSkillData*>;

    /// The predicted effect of a command on one opponent.
    struct Prediction {
        const Skills* skills;
        ZeqCharacter* defender;
        /// The expected damage, including area damage to other opponents.
        float score = 0;
        bool isLethal = false;
        float time = 0;
    };
    using Predictions = std::vector<Prediction>;

    void UpdateCommands(const FieldCharacters& livingCharacters);
    /// Returns the living team members' skills that a ball sequence triggers.
    Skills FindTriggeredSkills(std::span<const int32_t> balls) const;
    /// Predicts the skills' effect on each living opponent and appends the results to
    /// `predictions`.
    void Predict(const Skills& skills, Predictions& predictions);
    int64_t preditDamage(ZeqCharacter& attacker, ZeqCharacter& target, const RuvoSkillData& skill);
    /// Schedules up to `candidateCount` commands, period by period, until `totalTime` runs out.
    std::vector<AIAction> ScheduleCommands(Predictions& rankedPredictions, ZeqCharacter* defender,
                                           float totalTime, float startOffset);

    Battle& battle;
    ZeqCharacterControlManager& attackingTeam;
    AIStageSetting config;
    ITree tree;

    /// The team members that were alive when the commands were last updated.
    FieldCharacters members;
    std::vector<Skills> commands, enforcedCommands;
    /// The number of evaluations to perform, cycling through `commands`.
    std::size_t candidateCount = 0;
};

}  // namespace ruvo
