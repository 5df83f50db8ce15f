#pragma once

#include "dungeons/model/PlayerQuestData.h"
#include "economy/model/Auction.h"
#include "player/model/ItemInstance.h"
#include "wire/records/DungeonRecords.h"
#include "wire/records/SocialRecords.h"

/// Server responses for the market, the shop, items and quests. Money and gem values are the
/// player's new balances.
namespace ruvo {

struct S2CAuctionSellItemResponse {
    bool isCancel = false;
    AuctionBuyer auctionData;
    int32_t money = 0;
    static S2CAuctionSellItemResponse Parse(const MPAuctionSellItemStruct& record);
};

struct S2CAuctionItemResponse {
    std::vector<AuctionSeller> sellers;
    static S2CAuctionItemResponse Parse(const MPAuctionSearchItemStruct& record);
};

struct S2CAuctionBuyItemResponse {
    int32_t money = 0;
    std::shared_ptr<RuvoSnapshot> ruvo;
    static S2CAuctionBuyItemResponse Parse(const MPAuctionBuyItemStruct& record);
};

struct S2CShopBuyItemResponse {
    int32_t money = 0, gems = 0, aggressionCount = 0;
    ItemList items;
    static S2CShopBuyItemResponse Parse(const MPShopBuyStruct& record);
};

/// The response to using an item or a potion.
struct S2CUseItemResponse {
    /// The used item with its remaining quantity, or `std::nullopt` if the server omits it.
    std::optional<ItemInstance> item;
    /// When the player's protection from invasions ends, as a Unix timestamp in seconds.
    int64_t shieldTimeStamp = 0;
    static S2CUseItemResponse Parse(const MPItemUsedStruct& record);
};

struct S2CQuestClaimRewardResponse {
    ItemList items;
    static S2CQuestClaimRewardResponse Parse(const MPClaimQuestData& record);
};

struct S2CQuestStatusUpdate {
    /// The updated quests, starting with those from completed groups.
    std::vector<PlayerQuestData> quests;
    static S2CQuestStatusUpdate Parse(const MPQuestStatusUpdateData& record);
};

}  // namespace ruvo
