#pragma once

#include <cstdint>

/// Enumerations and constants for items, currencies and the shop.
namespace ruvo::Def {

enum class ItemCategory : int32_t {
    None = 0,
    Coins = 1,
    Gems = 2,
    RuvoSnapshot = 3,
    Egg = 4,
    SpeedUpItem = 5,
    ItemExpx2 = 6,
    RuvoCapacity = 7,
    RuvoSnapshotCapacity = 8,
    AuctionCapacity = 9,
    Shield = 10,
    ItemCoinsx2 = 11,
    RecoverPvP = 12,
    Trophy = 13,
    LpPotion = 14,
    Ruvo = 15,
    DoubleExpMoney = 16,
    DoubleFever = 17,
    FriendlyCommand = 18,
    DNAStone = 19,
    SkillStone = 20,
    AttrStone = 21
};

enum class CurrencyType : int32_t { Coins = 1, Gem = 2 };

/// The type of a shop offer.
enum class ShopContentType : int32_t { Package = 0, Coins = 1, Gem = 2, Item = 3 };

/// IDs of items with special rules.
inline constexpr int32_t CoinItemId = 1;
inline constexpr int32_t GemItemId = 2;
inline constexpr int32_t DoubleExp = 53;
inline constexpr int32_t DoubleMoney = 54;
inline constexpr int32_t TrophyItemId = 60;
inline constexpr int32_t LpPotion = 61;
inline constexpr int32_t LpPotionLarge = 62;
inline constexpr int32_t DoubleExpMoney = 139;
inline constexpr int32_t DoubleFever = 140;
inline constexpr int32_t FriendlyCommand = 141;
inline constexpr int32_t DNAStone = 142;
inline constexpr int32_t SkillStone = 143;
inline constexpr int32_t AttrStone = 144;

}  // namespace ruvo::Def
