#pragma once

#include <string>
#include <vector>

#include "definitions/def/Battles.h"
#include "player/model/ItemInstance.h"

namespace ruvo {

/// What a battle changed in one creature.
struct RuvoExp {
    std::string ruvoid;
    int32_t exp = 0, lp = 0;
};

/// What the server gives for a battle.
struct BattleReward {
    std::vector<ItemInstance> firstItems, fixedItems;
    int32_t money = 0, exp = 0, gem = 0, trophies = 0;
    std::vector<RuvoExp> ruvoExp;
};

/// The end of a battle as the result popup shows it.
struct BattleResultData {
    /// Those of the first victory come first.
    std::vector<ItemInstance> items;
    int32_t deltaCoin = 0, deltaGem = 0, deltaExp = 0, deltaTrophies = 0;
    std::vector<RuvoExp> ruvoExp;
    /// Neither is a defeat.
    bool isWin = false, isDraw = false;
    /// The stars of a victory in a dungeon.
    Def::RewardMask rewardMask{};
};

}  // namespace ruvo
