#include "connection/model/answers/MarketAnswers.h"

#include <algorithm>

#include "connection/model/answers/NetBSONParser.h"

namespace ruvo {

using namespace NetBSONParser;

S2CAuctionSellItemResponse S2CAuctionSellItemResponse::Parse(
    const MPAuctionSellItemStruct& record) {
    return {record.isCancel, ParseAuctionBuyer(record.buyer), record.money};
}

S2CAuctionItemResponse S2CAuctionItemResponse::Parse(const MPAuctionSearchItemStruct& record) {
    return {ParseAll(record.auctionSellers, ParseAuctionSeller)};
}

S2CAuctionBuyItemResponse S2CAuctionBuyItemResponse::Parse(const MPAuctionBuyItemStruct& record) {
    return {record.money, ParseRuvoSnapShot(Require(record.ruvoSnapshot))};
}

S2CShopBuyItemResponse S2CShopBuyItemResponse::Parse(const MPShopBuyStruct& record) {
    return {record.money, record.gems, record.aggressionCount, ParseAll(record.items, ParseItem)};
}

S2CUseItemResponse S2CUseItemResponse::Parse(const MPItemUsedStruct& record) {
    S2CUseItemResponse response{{}, record.shieldTimeStamp};
    if (record.item) response.item = ParseItem(*record.item);
    return response;
}

S2CQuestClaimRewardResponse S2CQuestClaimRewardResponse::Parse(const MPClaimQuestData& record) {
    return {ParseAll(record.items, ParseItem)};
}

S2CQuestStatusUpdate S2CQuestStatusUpdate::Parse(const MPQuestStatusUpdateData& record) {
    S2CQuestStatusUpdate response{ParseQuestDataEvents(OrEmpty(record.clear))};
    std::ranges::copy(ParseQuestDataEvents(OrEmpty(record.open)),
                      std::back_inserter(response.quests));
    return response;
}

}  // namespace ruvo
