#pragma once

#include "battle/rules/skills/ITree.h"
#include "definitions/NetBattleData.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo {

/// Detects which of a team's skills are triggered by a ball sequence.
class BattleSkillDetectMgr {
public:
    BattleSkillDetectMgr(const StaticDataContainer& data, std::span<const NetBattleData> team);

    /// Returns the skills whose commands occur in the ball sequence, once per occurrence.
    std::vector<const RuvoSkillData*> DetectSkill(std::span<const int32_t> ballList) const;

private:
    const StaticDataContainer& data;
    ITree skillTree;
};

}  // namespace ruvo
