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

    /// Selects the team's target and returns the skills that the team triggers this round.
    std::vector<BattleActivedSkillData> GetInputV2(float totalTime, float startOffset);

private:
    Battle& battle;
    Def::TeamSide side;
    AIgentV2 agent;
};

}  // namespace ruvo
