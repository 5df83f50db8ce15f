#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Items.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

void BuyItems(Client& client, const C2SBuyItem& request) {
    constexpr int32_t maxAmount = 99;
    Account& me = client.GetMutableAccount();
    const auto offers = Service<StaticDataContainer>().GetShopData();
    const auto offer = std::ranges::find(offers, request.shopid, &ShopData::id);
    if (request.shopid < 1 || offer == offers.end()) throw RequestError::InvalidState;
    if (request.amount < 1 || request.amount > maxAmount) throw RequestError::InvalidState;

    const int64_t cost = int64_t{Truncate(offer->cost)} * request.amount;
    const bool costsGems = offer->costType == Def::CurrencyType::Gem;
    me.Pay(costsGems ? Price{.gems = cost} : Price{.coins = cost});
    std::vector<MPItemInstance> items;
    for (const ShopItem& entry : offer->items) {
        const int32_t amount = entry.amount * request.amount;
        for (const MPItemInstance& item : MakeItems(entry.id, amount, *me.profile.alias)) {
            if (!me.HasRoomFor(item)) throw RequestError::CapacityReached;
            me.AddItem(item);
            items.push_back(item);
        }
    }
    MPShopBuyStruct response{me.profile.gems, me.profile.money, {{}}, me.profile.aggressionCount};
    for (const MPItemInstance& item : items) response.items->push_back(me.ToResponseItem(item));
    client.Send(kShopBuyItemResponse, response);
}

/// Activates a shield. Other items have their own requests.
void UseShield(Client& client, const C2SUseItem& request) {
    Account& me = client.GetMutableAccount();
    if (GetItemCategory(request.itemid) != Def::ItemCategory::Shield)
        throw RequestError::InvalidState;
    me.Pay({.items = {{request.itemid, 1}}});
    const int32_t hours = Service<StaticDataContainer>().GetItemData()[request.itemid].amount;
    const int64_t from = std::max<int64_t>(Now(), me.profile.shieldTimeStamp);
    me.profile.shieldTimeStamp = static_cast<int32_t>(from + hours * secondsPerHour);
    client.Send(kShopUseItemResponse,
                MPItemUsedStruct{me.WithTotalQuantity({request.itemid, 0, {}, {}}),
                                 me.profile.shieldTimeStamp});
}

}  // namespace

void SendInvasionRefill(const PracticeServer& server, const Account& account) {
    const auto& items = Service<StaticDataContainer>().GetItemData();
    const auto item = std::ranges::find(items, Def::ItemCategory::RecoverPvP, &ItemData::category);
    if (item == items.end()) return;
    server.SendToPlayer(account.Id(), kShopUseItemResponse,
                        MPItemUsedStruct{account.WithTotalQuantity({item->id, 0, {}, {}}),
                                         account.profile.shieldTimeStamp});
}

std::span<const RequestHandler> ShopHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<BuyItems>, handlerFor<UseShield>};
    return handlers;
}

}  // namespace ruvo::practice
