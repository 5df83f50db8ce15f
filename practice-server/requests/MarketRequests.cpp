#include "wire/messages/MarketRequests.h"

#include <algorithm>
#include <ranges>

#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

/// Returns when an offer ends. Residents' offers change only when the server starts in a new week,
/// so they always have at least an hour left.
int64_t GetOfferEndTime(const Account& seller, const MPRuvoStruct& ruvo) {
    if (!seller.IsNpc()) return ruvo.lastInteractionTime + Def::GetPostingDuration();
    return std::max(GetNextEventStart(ruvo.creationTime), Now() + secondsPerHour);
}

bool IsForSale(const MPRuvoStruct& ruvo) {
    return ruvo.lastStatus == RuvoStatus::kLocateAuctions;
}

/// Pays the seller by mail, because they may be offline for a long time.
void PaySeller(const PracticeServer& server, Account& seller, const Account& buyer, int32_t price) {
    SendMail(server, seller,
             MakeMail("sold/", {{Def::CoinItemId, price, {}, {}}},
                      {*buyer.profile.alias, Format("{0:N0}", price)}));
    AddContestPoint(seller, Def::SPRankingType::MarketSoldRuvo);
}

/// Sells an expired offer to a resident, if the resident's daily budget covers the price. All
/// players sell to the same resident, so they can't earn more by using a second account.
void TrySellToNpc(PracticeServer& server, Account& seller, int32_t price, int64_t day) {
    constexpr int32_t coinsPerDay = 600;
    const auto accounts = server.accounts.All();
    const auto resident = std::ranges::find_if(accounts, &Account::IsNpc);
    if (resident == accounts.end()) return;
    Account& buyer = server.accounts.Change((*resident).Id());
    // The day is in the future if the system clock has been set back.
    if (buyer.lastRewardDay < day || buyer.lastRewardDay > GetCurrentDay()) {
        buyer.lastRewardDay = day;
        buyer.profile.money = coinsPerDay;
    }
    if (buyer.profile.money < price) return;
    buyer.Pay({.coins = price});
    PaySeller(server, seller, buyer, price);
}

void ReturnToOwner(Account& seller, MPRuvoStruct& ruvo) {
    ruvo.lastStatus = RuvoStatus::kLocateUnknown;
    std::erase_if(*seller.profile.myAuctionItems,
                  [&](const MPAuctionItemStruct& offer) { return offer.uid == ruvo.uid; });
}

void Sell(Client& client, const C2SAuctionSellItem& request) {
    Account& me = client.GetMutableAccount();
    auto& offers = *me.profile.myAuctionItems;
    MPRuvoStruct& ruvo = me.GetRuvo(request.auctionItem.itemId, RuvoStatus::kLocateUnknown);
    if (request.auctionItem.price < 1) throw RequestError::WrongPrice;
    if (me.IsInTeam(*ruvo.uid) || GetOfferEndTime(me, ruvo) > Now())
        throw RequestError::InvalidState;
    if (std::ssize(offers) >= Def::GetMaxPostings()) throw RequestError::CapacityReached;
    me.Pay({.coins = Def::GetPostingFee()});
    ruvo.lastStatus = RuvoStatus::kLocateAuctions;
    ruvo.lastInteractionTime = Now();
    offers.push_back({ruvo.uid, request.auctionItem.price});
    client.Send(
        kAuctionSellItemResponse,
        MPAuctionSellItemStruct{false, {request.auctionItem.price, ruvo}, me.profile.money});
}

void CancelOffer(Client& client, const C2SAuctionCancelSellItem& request) {
    Account& me = client.GetMutableAccount();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    // The offer may have ended in the meantime.
    const bool hasOfferEnded = ruvo.lastStatus == RuvoStatus::kLocateUnknown;
    if (!hasOfferEnded && !IsForSale(ruvo)) throw RequestError::InvalidState;
    if (!hasOfferEnded) ReturnToOwner(me, ruvo);
    client.Send(kAuctionSellItemResponse,
                MPAuctionSellItemStruct{true, {0, ruvo}, me.profile.money});
}

/// Returns the battle values of an offered creature as if it had life points.
MPCharacterStruct MakeFighterWithLifePoints(MPRuvoStruct ruvo) {
    ruvo.lifePoint = std::max(1, ruvo.lifePoint);
    return MakeFighter(ruvo);
}

bool Matches(const MPCharacterStruct& fighter, const AuctionFilterCondition& condition) {
    const auto isWithin = [&](int32_t value) {
        return condition.min <= value && value <= condition.max;
    };
    using enum AuctionFilterType;
    switch (condition.type) {
        case kAuctionFilterPetID:
            return isWithin(fighter.id);
        case kAuctionFilterPetHPRange:
            return isWithin(fighter.hp);
        case kAuctionFilterPetATKRange:
            return isWithin(fighter.attack);
        case kAuctionFilterPetDEFRange:
            return isWithin(fighter.defense);
        case kAuctionFilterPetAPRange:
            return isWithin(fighter.abilityAttack);
        case kAuctionFilterPetMRRange:
            return isWithin(fighter.abilityDefense);
        case kAuctionFilterPetNature:
            // The filter has one bit for each nature. Natures are numbered from 1.
            return fighter.nature > 0 && (condition.min >> (fighter.nature - 1) & 1) != 0;
        default:
            return true;
    }
}

void Search(Client& client, const C2SAuctionSearchItem& request) {
    constexpr int pageSize = 20;
    struct Offer {
        const MPRuvoStruct* ruvo;
        int32_t price;
        int64_t endTime;
    };
    const Account& me = client.GetAccount();
    const auto filters = request.filters.value_or(std::vector<AuctionFilterCondition>());
    std::vector<Offer> offers;
    for (const Account& seller : client.server.accounts.All()) {
        for (const MPAuctionItemStruct& offer : *seller.profile.myAuctionItems) {
            const MPRuvoStruct* const ruvo = seller.FindRuvo(*offer.uid);
            const bool isOpen = &seller != &me && ruvo && GetOfferEndTime(seller, *ruvo) > Now();
            if (!isOpen) continue;
            const auto matchesFilter = [fighter = MakeFighterWithLifePoints(*ruvo)](
                                           const auto& filter) { return Matches(fighter, filter); };
            if (!std::ranges::all_of(filters, matchesFilter)) continue;
            offers.push_back({ruvo, offer.price, GetOfferEndTime(seller, *ruvo)});
        }
    }
    // Sorts new offers last, because the client requests further pages by offset.
    std::ranges::stable_sort(offers, {},
                             [](const Offer& offer) { return offer.ruvo->lastInteractionTime; });
    MPAuctionSearchItemStruct page{{{}}};
    if (request.offset <= 0) client.displayedPrices.clear();
    for (const auto& [ruvo, price, end] :
         offers | std::views::drop(std::max(0, request.offset)) | std::views::take(pageSize)) {
        // Offers are identified by the UID of the creature itself.
        MPRuvoSnapshot snapshot = MakeSnapshot(*ruvo);
        snapshot.uid = ruvo->uid;
        // Keeps the price from an earlier page, as the client does.
        client.displayedPrices.emplace(*ruvo->uid, price);
        page.auctionSellers->push_back({price, static_cast<int32_t>(end), snapshot});
    }
    client.Send(kAuctionSearchItemResponse, page);
}

/// Gives the buyer a single-use breeding partner. The creature itself returns home, or stays on
/// offer if it belongs to a resident.
void Buy(Client& client, const C2SAuctionBuyItem& request) {
    PracticeServer& server = client.server;
    Account& me = client.GetMutableAccount();
    for (const Account& owner : server.accounts.All()) {
        const auto& offers = *owner.profile.myAuctionItems;
        const auto offer =
            std::ranges::find(offers, request.auctionItemId, &MPAuctionItemStruct::uid);
        if (offer == offers.end()) continue;
        Account& seller = server.accounts.Change(owner.Id());
        MPRuvoStruct& ruvo = seller.GetRuvo(offer->uid, RuvoStatus::kLocateAuctions);
        if (&seller == &me) throw RequestError::InvalidState;
        if (GetOfferEndTime(seller, ruvo) <= Now()) throw RequestError::Sold;
        if (!me.HasRoomFor(Def::InventoryType::Couple)) throw RequestError::CapacityReached;
        const int32_t price = offer->price;
        // The creature may have been offered again at another price.
        const auto displayedPrice = client.displayedPrices.find(*offer->uid);
        if (displayedPrice != client.displayedPrices.end() && displayedPrice->second != price)
            throw RequestError::Sold;
        me.Pay({.coins = price});
        const MPRuvoSnapshot breedingPartner = MakeSnapshot(ruvo);
        me.profile.onceRuvos->push_back(breedingPartner);
        if (!seller.IsNpc()) ReturnToOwner(seller, ruvo);
        client.Send(kAuctionBuyItemResponse,
                    MPAuctionBuyItemStruct{me.profile.money, breedingPartner});
        SendRuvos(server, seller, {ruvo});
        return PaySeller(server, seller, me, price);
    }
    throw RequestError::Sold;
}

}  // namespace

void RemoveExpiredOffers(PracticeServer& server) {
    struct ExpiredOffer {
        int64_t day;
        int32_t price;
        std::string seller;
        NullableText ruvo;
    };
    std::vector<ExpiredOffer> expiredOffers;
    for (const Account& seller : server.accounts.All()) {
        for (const auto& [uid, price] : *seller.profile.myAuctionItems) {
            const MPRuvoStruct* const ruvo = seller.FindRuvo(*uid);
            if (!ruvo || GetOfferEndTime(seller, *ruvo) > Now()) continue;
            expiredOffers.push_back(
                {GetOfferEndTime(seller, *ruvo) / secondsPerDay, price, seller.Id(), uid});
        }
    }
    // Starts with the most expensive offers of each day, because the resident's coins may not
    // suffice for all of them.
    std::ranges::sort(expiredOffers, {}, [](const ExpiredOffer& expiredOffer) {
        return std::pair(expiredOffer.day, -expiredOffer.price);
    });
    for (const ExpiredOffer& expiredOffer : expiredOffers) {
        Account& seller = server.accounts.Change(expiredOffer.seller);
        TrySellToNpc(server, seller, expiredOffer.price, expiredOffer.day);
        MPRuvoStruct& ruvo = seller.GetRuvo(expiredOffer.ruvo);
        ReturnToOwner(seller, ruvo);
        SendRuvos(server, seller, {ruvo});
    }
}

std::span<const RequestHandler> MarketHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<Sell>,
        handlerFor<CancelOffer>,
        handlerFor<Search>,
        handlerFor<Buy>,
    };
    return handlers;
}

}  // namespace ruvo::practice
