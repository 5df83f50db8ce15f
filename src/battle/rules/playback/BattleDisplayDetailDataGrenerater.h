#pragma once

#include "battle/rules/playback/BattleActionMgr.h"

/// Executes the steps of a battle. Each function executes a whole step at once and returns a record
/// for the presentation.
namespace ruvo::BattleDisplayDetailDataGrenerater {

/// Executes one step of an action group, from Buff to ActionEnd.
BattleDisplayDetailData Execute(Battle& battle, const BattleActionGroupData& group,
                                DisplayType type);
/// Executes a QTE skill. Attack skills have no effect.
BattleDisplayDetailData ExecuteQTE(Battle& battle, const BattleActionGroupData& group,
                                   DisplayType type);
BattleDisplayDetailData ExecuteRoundEnd(Battle& battle);

}  // namespace ruvo::BattleDisplayDetailDataGrenerater
