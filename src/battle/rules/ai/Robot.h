#pragma once

#include "battle/rules/ai/AIgentV2.h"
#include "battle/rules/playback/BattleActionMgr.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

/// Plays one side of a battle for the computer.
class Robot {
public:
    Robot(Battle& battle, Def::TeamSide side, AIStageSetting config)
        : battle(battle), side(side), agent(battle, side, std::move(config)) {}

    /// What the side triggers in this round, in the form in which hands would. It also aims at the
    /// planned opponent.
    std::vector<BattleActivedSkillData> GetInputV2(float totalTime, float startOffset);

private:
    Battle& battle;
    Def::TeamSide side;
    AIgentV2 agent;
};

}  // namespace ruvo
