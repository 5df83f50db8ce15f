#pragma once

#include <string>
#include <vector>

#include "definitions/def/Battles.h"
#include "player/model/ItemInstance.h"

namespace ruvo {

/// The experience that a creature gained in a battle. `lp` is always 0.
struct RuvoExp {
    std::string ruvoid;
    int32_t exp = 0, lp = 0;
};

/// The rewards granted by the server after a battle.
struct BattleReward {
    std::vector<ItemInstance> firstVictoryItems, fixedItems;
    int32_t money = 0, exp = 0, gem = 0, trophies = 0;
    std::vector<RuvoExp> ruvoExp;
};

/// The result of a battle, as shown in the result popup.
struct BattleResultData {
    /// The items gained, starting with any first-victory rewards.
    std::vector<ItemInstance> items;
    int32_t deltaCoin = 0, deltaGem = 0, deltaExp = 0, deltaTrophies = 0;
    std::vector<RuvoExp> ruvoExp;
    /// The outcome for the player. Both flags are false after a defeat.
    bool isWin = false, isDraw = false;
    /// A bitmask of the stars earned in a dungeon.
    Def::RewardMask rewardMask{};
};

}  // namespace ruvo
