#pragma once

#include "wire/messages/InnerGamePacketType.h"
#include "wire/messages/OutComeRequest.h"
#include "wire/messages/RequestParts.h"
#include "wire/records/ClientRecords.h"

/// Network requests for the market, the shop, items and quest rewards.
namespace ruvo {

struct C2SAuctionSellItem : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAuctionSellItem;

    wire::AuctionItem auctionItem;

    static C2SAuctionSellItem Build(const wire::AuctionItem& auctionItem) {
        return {{TYPE}, auctionItem};
    }

    static constexpr auto fields =
        Fields(Field("auctionItem", &C2SAuctionSellItem::auctionItem), OutComeRequest::fields);
};

struct C2SAuctionSearchItem : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAuctionSearchItem;

    NullableList<AuctionFilterCondition> filters;
    int32_t offset = 0;

    static C2SAuctionSearchItem Build(const std::vector<AuctionFilterCondition>& filters,
                                      int32_t offset) {
        return {{TYPE}, filters, offset};
    }

    static constexpr auto fields =
        Fields(Field("filters", &C2SAuctionSearchItem::filters),
               Field("offset", &C2SAuctionSearchItem::offset), OutComeRequest::fields);
};

struct C2SAuctionBuyItem : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAuctionBuyItem;

    /// The UID of the creature for sale, which identifies the listing.
    NullableText auctionItemId;

    static C2SAuctionBuyItem Build(const std::string& auctionItemId) {
        return {{TYPE}, auctionItemId};
    }

    static constexpr auto fields =
        Fields(Field("auctionItemID", &C2SAuctionBuyItem::auctionItemId), OutComeRequest::fields);
};

struct C2SAuctionCancelSellItem : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAuctionCancelItem;

    NullableText ruvoid;

    static C2SAuctionCancelSellItem Build(const std::string& ruvoid) { return {{TYPE}, ruvoid}; }

    static constexpr auto fields =
        Fields(Field("ruvoid", &C2SAuctionCancelSellItem::ruvoid), OutComeRequest::fields);
};

struct C2SBuyItem : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kShopBuyItem;

    int32_t shopid = 0, amount = 0;

    static C2SBuyItem Build(int32_t shopid, int32_t amount) { return {{TYPE}, shopid, amount}; }

    static constexpr auto fields =
        Fields(Field("id", &C2SBuyItem::shopid), Field("amount", &C2SBuyItem::amount),
               OutComeRequest::fields);
};

struct C2SUseItem : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kShopUseItem;

    int32_t itemid = 0;

    static C2SUseItem Build(int32_t itemid) { return {{TYPE}, itemid}; }

    static constexpr auto fields = Fields(Field("id", &C2SUseItem::itemid), OutComeRequest::fields);
};

struct C2SQuestClaimRewardRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kClaimQuest;

    int32_t questid = 0, catagory = 0;

    static C2SQuestClaimRewardRequest Build(int32_t questid, int32_t catagory) {
        return {{TYPE}, questid, catagory};
    }

    static constexpr auto fields =
        Fields(Field("questid", &C2SQuestClaimRewardRequest::questid),
               Field("chapter", &C2SQuestClaimRewardRequest::catagory), OutComeRequest::fields);
};

using MarketRequests =
    WireTypes<C2SAuctionSellItem, AuctionFilterCondition, C2SAuctionSearchItem, C2SAuctionBuyItem,
              C2SAuctionCancelSellItem, C2SBuyItem, C2SUseItem, C2SQuestClaimRewardRequest>;

}  // namespace ruvo
