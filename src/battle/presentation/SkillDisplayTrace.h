#pragma once

#include <string>

#include "battle/rules/playback/BattleDisplayDetailData.h"

/// Records of a battle as developers read them, line by line.
namespace ruvo {

/// Its side and slot.
std::string GetRuvoLog(const ZeqCharacter* character);

std::string DebugLogBattleDisplayATKDescript(const BattleDisplayATKDescript& record);
std::string DebugLogBattleDisplayBuffDescript(const BattleDisplayBuffDescript& record);
std::string DebugLogBattleDisplayFeverDescript(const BattleDisplayATKChar& record);
std::string DebugLogBattleDisplayRoundEndDescript(const BattleDisplayATKChar& record);
std::string DebugLogBattleDisplayATKChar(const BattleDisplayATKChar& record);

}  // namespace ruvo
