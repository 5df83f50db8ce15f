#pragma once

#include <string>
#include <vector>

#include "definitions/def/Battles.h"
#include "player/model/ItemInstance.h"

namespace ruvo {

/// The change in a creature's experience and life points after a battle.
struct RuvoExp {
    std::string ruvoid;
    int32_t exp = 0, lp = 0;
};

/// The server's reward for a battle.
struct BattleReward {
    std::vector<ItemInstance> firstItems, fixedItems;
    int32_t money = 0, exp = 0, gem = 0, trophies = 0;
    std::vector<RuvoExp> ruvoExp;
};

/// The result of a battle, as shown in the result popup.
struct BattleResultData {
    /// Starts with the rewards for the first victory, if any.
    std::vector<ItemInstance> items;
    int32_t deltaCoin = 0, deltaGem = 0, deltaExp = 0, deltaTrophies = 0;
    std::vector<RuvoExp> ruvoExp;
    /// Both are false after a defeat.
    bool isWin = false, isDraw = false;
    /// The stars earned in a dungeon.
    Def::RewardMask rewardMask{};
};

}  // namespace ruvo
