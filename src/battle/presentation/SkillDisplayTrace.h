#pragma once

#include <string>

#include "battle/rules/playback/BattleDisplayDetailData.h"

/// Functions that format battle records for the developer log.
namespace ruvo {

/// Returns the creature's side and slot as text, or an empty string if `character` is null.
std::string GetRuvoLog(const ZeqCharacter* character);

std::string DebugLogBattleDisplayATKDescript(const BattleDisplayATKDescript& record);
std::string DebugLogBattleDisplayBuffDescript(const BattleDisplayBuffDescript& record);
std::string DebugLogBattleDisplayFeverDescript(const BattleDisplayATKChar& record);
std::string DebugLogBattleDisplayRoundEndDescript(const BattleDisplayATKChar& record);
std::string DebugLogBattleDisplayATKChar(const BattleDisplayATKChar& record);

}  // namespace ruvo
