#pragma once

#include "battle/rules/playback/BattleActionMgr.h"

/// Functions that execute battle steps and record the outcomes for playback.
namespace ruvo::BattleDisplayDetailDataGrenerater {

/// Executes the given step of an action group.
BattleDisplayDetailData Execute(Battle& battle, const BattleActionGroupData& group,
                                DisplayType type);
/// Executes a QTE skill. Does nothing for attack skills.
BattleDisplayDetailData ExecuteQTE(Battle& battle, const BattleActionGroupData& group,
                                   DisplayType type);
BattleDisplayDetailData ExecuteRoundEnd(Battle& battle);

}  // namespace ruvo::BattleDisplayDetailDataGrenerater
