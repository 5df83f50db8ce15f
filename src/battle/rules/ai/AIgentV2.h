#pragma once

#include <span>

#include "battle/rules/ai/AIUtils.h"
#include "battle/rules/skills/ITree.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

/// A command that the computer plans to enter.
struct AIAction {
    ZeqCharacter* defender = nullptr;
    /// What the command fires.
    std::vector<const RuvoSkillData*> skillsets;
    /// How long the command takes.
    float time = 0;
};

/// Plans what a side does in a round that the computer plays.
class AIgentV2 {
public:
    AIgentV2(Battle& battle, Def::TeamSide side, AIStageSetting config);

    /// `totalTime` is the length of the countdown; every command begins `startOffset` late. All
    /// commands aim at the same opponent.
    std::vector<AIAction> AI(float totalTime, float startOffset);

private:
    /// What a command fires.
    using Skills = std::vector<const RuvoSkillData*>;

    /// A command against one opponent.
    struct Prediction {
        const Skills* skills;
        ZeqCharacter* defender;
        /// The damage that is to be expected.
        float score = 0;
        bool isKiller = false;
        float time = 0;
    };
    using Predictions = std::vector<Prediction>;

    void FindCommands(const Fielded& living);
    /// What the living members fire with a row of balls.
    Skills FindSkills(std::span<const int32_t> balls) const;
    /// Adds what a command would do to each living opponent.
    void Predict(const Skills& skills, Predictions& predictions);
    int64_t preditDamage(ZeqCharacter& attacker, ZeqCharacter& target, const RuvoSkillData& skill);
    /// Enters the commands in their order, period by period, as long as there is time, but no
    /// more than were tried.
    std::vector<AIAction> Schedule(Predictions& ranked, ZeqCharacter* defender, float totalTime,
                                   float startOffset);

    Battle& battle;
    ZeqCharacterControlManager& attackers;
    AIStageSetting config;
    ITree tree;

    /// The commands of those who live; they stay the same until somebody falls or comes.
    Fielded members;
    std::vector<Skills> commands, enforcedCommands;
    /// How many are tried; the commands come in turn.
    std::size_t pickCount = 0;
};

}  // namespace ruvo
