#pragma once

#include "battle/rules/playback/BattleActionMgr.h"

/// Applies a step to the battle, all at once, and writes down what happened.
namespace ruvo::BattleDisplayDetailDataGrenerater {

/// A step of a group, from Buff to ActionEnd.
BattleDisplayDetailData Execute(Battle& battle, const BattleActionGroupData& group,
                                DisplayType type);
/// The skill that a QTE has won. Attacks do nothing there.
BattleDisplayDetailData ExecuteQTE(Battle& battle, const BattleActionGroupData& group,
                                   DisplayType type);
BattleDisplayDetailData ExecuteRoundEnd(Battle& battle);

}  // namespace ruvo::BattleDisplayDetailDataGrenerater
