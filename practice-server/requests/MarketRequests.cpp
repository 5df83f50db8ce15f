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
int64_t OfferEndTime(const Account& seller, const MPRuvoStruct& posted) {
    if (!seller.IsResident()) return posted.lastInteractTimeStamp + Def::GetPostingSeconds();
    return std::max(NextEventStart(posted.createDateTime), Now() + secondsPerHour);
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

/// Sells an expired offer to a resident. All players sell to the same resident, whose daily budget
/// is fixed. Players therefore can't earn more by using a second account.
void SellToResident(PracticeServer& server, Account& seller, int32_t price, int64_t day) {
    constexpr int32_t coinsPerDay = 600;
    const auto all = server.accounts.All();
    const auto resident = std::ranges::find_if(all, &Account::IsResident);
    if (resident == all.end()) return;
    Account& buyer = server.accounts.Change((*resident).Id());
    // `rewardDay` is in the future if the system clock has been set back.
    if (buyer.rewardDay < day || buyer.rewardDay > Today()) {
        buyer.rewardDay = day;
        buyer.profile.money = coinsPerDay;
    }
    if (buyer.profile.money < price) return;
    buyer.Pay({.coins = price});
    PaySeller(server, seller, buyer, price);
}

void BringHome(Account& seller, MPRuvoStruct& ruvo) {
    ruvo.lastStatus = RuvoStatus::kLocateUnknown;
    std::erase_if(*seller.profile.myAuctionItems,
                  [&](const MPAuctionItemStruct& offer) { return offer.uid == ruvo.uid; });
}

void Sell(Client& client, const C2SAuctionSellItem& request) {
    Account& me = client.MutableMe();
    auto& offers = *me.profile.myAuctionItems;
    MPRuvoStruct& ruvo = me.GetRuvo(request.auctionItem.itemId, RuvoStatus::kLocateUnknown);
    if (request.auctionItem.price < 1) throw RequestError::WrongPrice;
    if (me.IsInTeam(*ruvo.uid) || OfferEndTime(me, ruvo) > Now()) throw RequestError::NotNow;
    if (std::ssize(offers) >= Def::GetPostingLimit()) throw RequestError::NoRoom;
    me.Pay({.coins = Def::GetPostingFee()});
    ruvo.lastStatus = RuvoStatus::kLocateAuctions;
    ruvo.lastInteractTimeStamp = Now();
    offers.push_back({ruvo.uid, request.auctionItem.price});
    client.Send(
        kAuctionSellItemResponse,
        MPAuctionSellItemStruct{false, {request.auctionItem.price, ruvo}, me.profile.money});
}

void CancelOffer(Client& client, const C2SAuctionCancelSellItem& request) {
    Account& me = client.MutableMe();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    // The offer may have ended in the meantime.
    const bool isHome = ruvo.lastStatus == RuvoStatus::kLocateUnknown;
    if (!isHome && !IsForSale(ruvo)) throw RequestError::NotNow;
    if (!isHome) BringHome(me, ruvo);
    client.Send(kAuctionSellItemResponse,
                MPAuctionSellItemStruct{true, {0, ruvo}, me.profile.money});
}

/// Returns the battle values of an offered creature as if it had life points.
MPCharacterStruct MakeRestedFighter(MPRuvoStruct ruvo) {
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
        int64_t end;
    };
    const Account& me = client.Me();
    const auto filters = request.filters.value_or(std::vector<AuctionFilterCondition>());
    std::vector<Offer> found;
    for (const Account& seller : client.server.accounts.All()) {
        for (const MPAuctionItemStruct& offer : *seller.profile.myAuctionItems) {
            const MPRuvoStruct* const ruvo = seller.FindRuvo(*offer.uid);
            const bool isOpen = &seller != &me && ruvo && OfferEndTime(seller, *ruvo) > Now();
            if (!isOpen) continue;
            const auto fits = [fighter = MakeRestedFighter(*ruvo)](const auto& filter) {
                return Matches(fighter, filter);
            };
            if (!std::ranges::all_of(filters, fits)) continue;
            found.push_back({ruvo, offer.price, OfferEndTime(seller, *ruvo)});
        }
    }
    // Sorts new offers last, because the client requests further pages by offset.
    std::ranges::stable_sort(found, {},
                             [](const Offer& offer) { return offer.ruvo->lastInteractTimeStamp; });
    MPAuctionSearchItemStruct page{{{}}};
    if (request.offset <= 0) client.seenPrices.clear();
    for (const auto& [ruvo, price, end] :
         found | std::views::drop(std::max(0, request.offset)) | std::views::take(pageSize)) {
        // Offers are identified by the UID of the creature itself.
        MPRuvoSnapshot shown = MakeSnapshot(*ruvo);
        shown.uid = ruvo->uid;
        // Keeps the price from an earlier page, as the client does.
        client.seenPrices.emplace(*ruvo->uid, price);
        page.auctionSellers->push_back({price, static_cast<int32_t>(end), shown});
    }
    client.Send(kAuctionSearchItemResponse, page);
}

/// Gives the buyer a single-use breeding partner. The creature itself returns home, or stays on
/// offer if it belongs to a resident.
void Buy(Client& client, const C2SAuctionBuyItem& request) {
    PracticeServer& server = client.server;
    Account& me = client.MutableMe();
    for (const Account& owner : server.accounts.All()) {
        const auto& offers = *owner.profile.myAuctionItems;
        const auto offer =
            std::ranges::find(offers, request.auctionItemId, &MPAuctionItemStruct::uid);
        if (offer == offers.end()) continue;
        Account& seller = server.accounts.Change(owner.Id());
        MPRuvoStruct& ruvo = seller.GetRuvo(offer->uid, RuvoStatus::kLocateAuctions);
        if (&seller == &me) throw RequestError::NotNow;
        if (OfferEndTime(seller, ruvo) <= Now()) throw RequestError::Sold;
        if (!me.HasRoomFor(Def::InventoryType::Couple)) throw RequestError::NoRoom;
        const int32_t price = offer->price;
        // The creature may have been offered again at another price.
        const auto seen = client.seenPrices.find(*offer->uid);
        if (seen != client.seenPrices.end() && seen->second != price) throw RequestError::Sold;
        me.Pay({.coins = price});
        const MPRuvoSnapshot partner = MakeSnapshot(ruvo);
        me.profile.onceRuvos->push_back(partner);
        if (!seller.IsResident()) BringHome(seller, ruvo);
        client.Send(kAuctionBuyItemResponse, MPAuctionBuyItemStruct{me.profile.money, partner});
        SendRuvos(server, seller, {ruvo});
        return PaySeller(server, seller, me, price);
    }
    throw RequestError::Sold;
}

}  // namespace

void EndExpiredOffers(PracticeServer& server) {
    struct ExpiredOffer {
        int64_t day;
        int32_t price;
        std::string seller;
        NullableText ruvo;
    };
    std::vector<ExpiredOffer> all;
    for (const Account& seller : server.accounts.All()) {
        for (const auto& [uid, price] : *seller.profile.myAuctionItems) {
            const MPRuvoStruct* const ruvo = seller.FindRuvo(*uid);
            if (!ruvo || OfferEndTime(seller, *ruvo) > Now()) continue;
            all.push_back({OfferEndTime(seller, *ruvo) / secondsPerDay, price, seller.Id(), uid});
        }
    }
    // Starts with the most expensive offers of each day, because the resident's coins may not
    // suffice for all of them.
    std::ranges::sort(all, {},
                      [](const ExpiredOffer& one) { return std::pair(one.day, -one.price); });
    for (const ExpiredOffer& one : all) {
        Account& seller = server.accounts.Change(one.seller);
        SellToResident(server, seller, one.price, one.day);
        MPRuvoStruct& ruvo = seller.GetRuvo(one.ruvo);
        BringHome(seller, ruvo);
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
