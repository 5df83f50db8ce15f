#pragma once

#include "battle/rules/ai/AIgentV2.h"
#include "battle/rules/playback/BattleActionMgr.h"
#include "definitions/rows/Battles.h"

namespace ruvo {

/// An AI player that controls a team.
class Robot {
public:
    Robot(Battle& battle, Def::TeamSide side, AIStageSetting config)
        : battle(battle), side(side), agent(battle, side, std::move(config)) {}

    /// Returns the skills that the team triggers in this round, in the same format as manual input.
    /// Also sets the team's target.
    std::vector<BattleActivedSkillData> GetInputV2(float totalTime, float startOffset);

private:
    Battle& battle;
    Def::TeamSide side;
    AIgentV2 agent;
};

}  // namespace ruvo
