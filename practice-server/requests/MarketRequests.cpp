#include "wire/messages/MarketRequests.h"

#include <algorithm>
#include <ranges>

#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "practice-server/EventTurns.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

/// Residents offer others from the first start in each week on. A server that runs on keeps theirs.
int64_t EndOf(const Account& seller, const MPRuvoStruct& posted) {
    if (!seller.IsResident()) return posted.lastInteractTimeStamp + Def::GetPostingSeconds();
    return std::max(NextEventTurn(posted.createDateTime), Now() + secondsPerHour);
}

bool IsPosted(const MPRuvoStruct& ruvo) {
    return ruvo.lastStatus == RuvoStatus::kLocateAuctions;
}

/// The seller, who may be away, finds the coins in a mail, for however long it takes.
void PaySeller(const PracticeServer& server, Account& seller, const Account& buyer, int32_t price) {
    SendMail(server, seller,
             MakeMail("sold/", {{Def::CoinItemId, price, {}, {}}},
                      {*buyer.profile.alias, Format("{0:N0}", price)}));
    ScorePoint(seller, Def::SPRankingType::MarketSoldRuvo);
}

/// What nobody else has chosen, with the coins of the day on which the offer ended. One resident
/// buys for all, so that a second account earns no more.
void SellToResident(PracticeServer& server, Account& seller, int32_t price, int64_t day) {
    constexpr int32_t coinsPerDay = 600;
    const auto all = server.accounts.All();
    const auto resident = std::ranges::find_if(all, &Account::IsResident);
    if (resident == all.end()) return;
    Account& buyer = server.accounts.Change((*resident).Id());
    // The date may have been set back.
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
    Account& me = client.ChangeMe();
    auto& offers = *me.profile.myAuctionItems;
    MPRuvoStruct& ruvo = me.GetRuvo(request.auctionItem.itemId, RuvoStatus::kLocateUnknown);
    if (request.auctionItem.price < 1) throw Refusal::WrongPrice;
    if (me.IsInTeam(*ruvo.uid) || EndOf(me, ruvo) > Now()) throw Refusal::NotNow;
    if (std::ssize(offers) >= Def::GetPostingLimit()) throw Refusal::NoRoom;
    me.Pay({.coins = Def::GetPostingFee()});
    ruvo.lastStatus = RuvoStatus::kLocateAuctions;
    ruvo.lastInteractTimeStamp = Now();
    offers.push_back({ruvo.uid, request.auctionItem.price});
    client.Send(
        kAuctionSellItemResponse,
        MPAuctionSellItemStruct{false, {request.auctionItem.price, ruvo}, me.profile.money});
}

void Withdraw(Client& client, const C2SAuctionCancelSellItem& request) {
    Account& me = client.ChangeMe();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    // The offer may have ended while the player made up their mind.
    const bool isHome = ruvo.lastStatus == RuvoStatus::kLocateUnknown;
    if (!isHome && !IsPosted(ruvo)) throw Refusal::NotNow;
    if (!isHome) BringHome(me, ruvo);
    client.Send(kAuctionSellItemResponse,
                MPAuctionSellItemStruct{true, {0, ruvo}, me.profile.money});
}

/// An offer is shown rested.
MPCharacterStruct Rested(MPRuvoStruct ruvo) {
    ruvo.lifePoint = std::max(1, ruvo.lifePoint);
    return Fighter(ruvo);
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
            // Natures are numbered from 1, and each has its bit.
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
            const bool isOpen = &seller != &me && ruvo && EndOf(seller, *ruvo) > Now();
            if (!isOpen) continue;
            const auto fits = [fighter = Rested(*ruvo)](const auto& filter) {
                return Matches(fighter, filter);
            };
            if (!std::ranges::all_of(filters, fits)) continue;
            found.push_back({ruvo, offer.price, EndOf(seller, *ruvo)});
        }
    }
    // Who asks for more has seen the first ones, so that new offers come last.
    std::ranges::stable_sort(found, {},
                             [](const Offer& offer) { return offer.ruvo->lastInteractTimeStamp; });
    MPAuctionSearchItemStruct page{{{}}};
    if (request.offset <= 0) client.seenPrices.clear();
    for (const auto& [ruvo, price, end] :
         found | std::views::drop(std::max(0, request.offset)) | std::views::take(pageSize)) {
        // The offer goes by the id of the creature itself.
        MPRuvoSnapshot shown = MakeSnapshot(*ruvo);
        shown.uid = ruvo->uid;
        // The program keeps what it knows when it asks for more.
        client.seenPrices.emplace(*ruvo->uid, price);
        page.auctionSellers->push_back({price, static_cast<int32_t>(end), shown});
    }
    client.Send(kAuctionSearchItemResponse, page);
}

/// The buyer gets a partner for one breeding; the creature itself goes home, or is offered again by
/// a resident.
void Buy(Client& client, const C2SAuctionBuyItem& request) {
    PracticeServer& server = client.server;
    Account& me = client.ChangeMe();
    for (const Account& owner : server.accounts.All()) {
        const auto& offers = *owner.profile.myAuctionItems;
        const auto offer =
            std::ranges::find(offers, request.auctionItemId, &MPAuctionItemStruct::uid);
        if (offer == offers.end()) continue;
        Account& seller = server.accounts.Change(owner.Id());
        MPRuvoStruct& ruvo = seller.GetRuvo(offer->uid, RuvoStatus::kLocateAuctions);
        if (&seller == &me) throw Refusal::NotNow;
        if (EndOf(seller, ruvo) <= Now()) throw Refusal::Sold;
        if (!me.HasRoomFor(Def::InventoryType::Couple)) throw Refusal::NoRoom;
        const int32_t price = offer->price;
        // It may have ended and come back at another one.
        const auto seen = client.seenPrices.find(*offer->uid);
        if (seen != client.seenPrices.end() && seen->second != price) throw Refusal::Sold;
        me.Pay({.coins = price});
        const MPRuvoSnapshot partner = MakeSnapshot(ruvo);
        me.profile.onceRuvos->push_back(partner);
        if (!seller.IsResident()) BringHome(seller, ruvo);
        client.Send(kAuctionBuyItemResponse, MPAuctionBuyItemStruct{me.profile.money, partner});
        ShowRuvos(server, seller, {ruvo});
        return PaySeller(server, seller, me, price);
    }
    throw Refusal::Sold;
}

}  // namespace

void EndOffers(PracticeServer& server) {
    struct Ended {
        int64_t day;
        int32_t price;
        std::string seller;
        NullableText ruvo;
    };
    std::vector<Ended> all;
    for (const Account& seller : server.accounts.All()) {
        for (const auto& [uid, price] : *seller.profile.myAuctionItems) {
            const MPRuvoStruct* const ruvo = seller.FindRuvo(*uid);
            if (!ruvo || EndOf(seller, *ruvo) > Now()) continue;
            all.push_back({EndOf(seller, *ruvo) / secondsPerDay, price, seller.Id(), uid});
        }
    }
    // A day's coins may not last for all that has ended on it.
    std::ranges::sort(all, {}, [](const Ended& one) { return std::pair(one.day, -one.price); });
    for (const Ended& one : all) {
        Account& seller = server.accounts.Change(one.seller);
        SellToResident(server, seller, one.price, one.day);
        MPRuvoStruct& ruvo = seller.GetRuvo(one.ruvo);
        BringHome(seller, ruvo);
        ShowRuvos(server, seller, {ruvo});
    }
}

std::span<const RequestRow> MarketRows() {
    static constexpr RequestRow rows[] = {
        rowOf<Sell>,
        rowOf<Withdraw>,
        rowOf<Search>,
        rowOf<Buy>,
    };
    return rows;
}

}  // namespace ruvo::practice
