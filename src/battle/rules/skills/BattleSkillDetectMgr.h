#pragma once

#include "battle/rules/skills/ITree.h"
#include "definitions/NetBattleData.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo {

/// Knows which skills the player's team fires with a row of balls.
class BattleSkillDetectMgr {
public:
    BattleSkillDetectMgr(const StaticDataContainer& data, std::span<const NetBattleData> team);

    /// All skills that occur in the row, as often as they do.
    std::vector<const RuvoSkillData*> DetectSkill(std::span<const int32_t> ballList) const;

private:
    const StaticDataContainer& data;
    ITree skillTree;
};

}  // namespace ruvo
