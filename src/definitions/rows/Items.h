#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Fields.h"
#include "definitions/def/Items.h"

/// Static data for items, the shop and rewards.
namespace ruvo {

/// A type of item.
struct ItemData {
    int32_t id = 0;
    /// Identifies the item within its category, e.g. by species ID or egg grade.
    int32_t refId = 0;
    int32_t amount = 0;
    Def::ItemCategory category{};

    static constexpr auto fields =
        Fields(Field("_id", &ItemData::id), Field("_refId", &ItemData::refId),
               Field("_amount", &ItemData::amount), Field("_category", &ItemData::category));
};

struct RewardData {
    int32_t id = 0;
    ItemData items;
    /// The shifts (inherited attribute bonuses) and skill IDs of a creature reward. The shifts are
    /// in the server's order.
    std::vector<int32_t> uv, skillIds;
    int32_t maxLP = 0;

    static constexpr auto fields =
        Fields(Field("id", &RewardData::id), Field("items", &RewardData::items),
               Field("uv", &RewardData::uv), Field("skillIds", &RewardData::skillIds),
               Field("maxLP", &RewardData::maxLP));
};

struct ShopItem {
    int32_t id = 0, amount = 0;

    static constexpr auto fields =
        Fields(Field("id", &ShopItem::id), Field("amount", &ShopItem::amount));
};

/// An offer in the shop.
struct ShopData {
    int32_t id = 0;
    Def::ShopContentType itemType{};
    std::vector<ShopItem> items;
    float cost = 0.0f;
    Def::CurrencyType costType{};
    int32_t iapProductType = 0;
    std::string iapKey;
    /// The name of the sprite used for the icon and the banner.
    std::string spriteName;
    /// The part of the quantity that is shown as a bonus.
    int32_t discountContent = 0;
    float discountCost = 0.0f;
    /// The localisation key for the badge: "shop/popular" or "shop/specialoffer".
    std::string special;
    bool removeAds = false;

    static constexpr auto fields = Fields(
        Field("id", &ShopData::id), Field("itemType", &ShopData::itemType),
        Field("items", &ShopData::items), Field("cost", &ShopData::cost),
        Field("costType", &ShopData::costType), Field("iapProductType", &ShopData::iapProductType),
        Field("iapKey", &ShopData::iapKey), Field("src", &ShopData::spriteName),
        Field("discountContent", &ShopData::discountContent),
        Field("discountCost", &ShopData::discountCost), Field("special", &ShopData::special),
        Field("removeAds", &ShopData::removeAds));
};

/// The login bonus for one day.
struct DailyRewardData {
    int32_t id = 0, itemid = 0, quantity = 0;

    static constexpr auto fields =
        Fields(Field("id", &DailyRewardData::id), Field("itemid", &DailyRewardData::itemid),
               Field("quantity", &DailyRewardData::quantity));
};

}  // namespace ruvo
