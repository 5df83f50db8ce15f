#include "economy/model/AuctionManager.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSorting.h"
#include "definitions/LanguageMgr.h"
#include "definitions/ServerTime.h"
#include "host/device/Preferences.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {

namespace {

constexpr std::string_view countKey = "AuctionFilterConditionCount";
constexpr std::string_view typeKey = "AuctionFilterConditionType{0}";
constexpr std::string_view minKey = "AuctionFilterConditionMin{0}";
constexpr std::string_view maxKey = "AuctionFilterConditionMax{0}";

constexpr int64_t secondsBetweenSearches = 10;
/// The error code for a listing whose creature another player has already bought.
constexpr std::string_view soldError = "702";

bool IsOnMarket(const Ruvo& ruvo) {
    return ruvo.Status() == RuvoStatus::kLocateAuctions;
}

}  // namespace

AuctionManager::AuctionManager() {
    auto& profiles = Service<ProfileManager>();
    signInSubscription =
        profiles.OnSignedIn.Subscribe([this](Player& player, const NetProfile& profile) {
            CleanMySellList();
            AddRangeMySellList(player, profile.myAuctionItems);
            SubscribeToRuvoChanges(player);
        });
    if (profiles.IsSignedIn()) SubscribeToRuvoChanges(profiles.Me());
    LoadCondition();
}

void AuctionManager::SubscribeToRuvoChanges(Player& player) {
    delayedSearch.reset();
    ruvoSubscription = player.Ruvos().OnRuvoChanged.Subscribe(
        [this](const RuvoList& ruvos) { OnRuvoListChanged(ruvos); });
}

void AuctionManager::LoadCondition() {
    const auto& preferences = Service<host::Preferences>();
    const int32_t count = preferences.GetInt(countKey);
    for (int32_t i = 0; i < count && preferences.Contains(Format(typeKey, i)); ++i) {
        lastConditions.push_back({AuctionFilterType{preferences.GetInt(Format(typeKey, i))},
                                  preferences.GetInt(Format(minKey, i)),
                                  preferences.GetInt(Format(maxKey, i))});
    }
}

void AuctionManager::SaveCondition(std::vector<AuctionFilterCondition> conditions) {
    lastConditions = std::move(conditions);
    auto& preferences = Service<host::Preferences>();
    int32_t count = 0;
    for (const auto& [type, min, max] : lastConditions) {
        if (type <= AuctionFilterType::kAuctionFilterPetID) continue;
        preferences.SetInt(Format(typeKey, count), static_cast<int32_t>(type));
        preferences.SetInt(Format(minKey, count), min);
        preferences.SetInt(Format(maxKey, count), max);
        ++count;
    }
    preferences.SetInt(countKey, count);
    preferences.Save();
}

bool AuctionManager::HasActiveFilter() const {
    // Each bit represents a nature.
    constexpr int32_t allNatures = 0b1111;
    return std::ranges::any_of(lastConditions, [](const AuctionFilterCondition& condition) {
        return condition.type != AuctionFilterType::kAuctionFilterPetNature ||
               condition.min != allNatures;
    });
}

bool AuctionManager::CanSearchNow() const {
    return Service<ServerTime>().NowTicks() - lastTimeStamp > secondsBetweenSearches;
}

void AuctionManager::Search(const std::vector<AuctionFilterCondition>& conditions, int32_t last,
                            bool loadMore) {
    if (CanSearchNow()) return SendSearch(conditions, last);
    // A request for more results mustn't replace a delayed new search.
    if (!delayedSearch || !loadMore) delayedSearch = {conditions, last, loadMore};
}

void AuctionManager::SendDelayedSearch() {
    if (!delayedSearch || !CanSearchNow()) return;
    const DelayedSearch next = *delayedSearch;
    SendSearch(next.conditions, next.last);
}

void AuctionManager::SendSearch(const std::vector<AuctionFilterCondition>& conditions,
                                int32_t last) {
    delayedSearch.reset();
    expectedResponse = last == 0 ? ExpectedResponse::NewSearch : ExpectedResponse::MoreResults;
    Service<ServerLink>().send(C2SAuctionSearchItem::Build(conditions, last));
    lastTimeStamp = Service<ServerTime>().NowTicks();
}

void AuctionManager::ForceUpdateSellerList() {
    Clean();
    SendSearch(lastConditions, 0);
}

void AuctionManager::AddRange(const std::vector<AuctionSeller>& sellers) {
    const ExpectedResponse response = std::exchange(expectedResponse, ExpectedResponse::None);
    if (response == ExpectedResponse::NewSearch) Clean();
    const int32_t previousCount = Count();
    for (const AuctionSeller& seller : sellers) {
        Add(seller.snapshot->UID(), std::make_shared<AuctionSeller>(seller));
    }
    OnAuctionListChanged();
    if (response == ExpectedResponse::MoreResults && Count() == previousCount) OnNoMoreResults();
}

std::vector<AuctionManager::Record> AuctionManager::sort(int32_t sortkey, bool isDescending,
                                                         const std::any&) {
    RuvoList offeredRuvos;
    for (const Record& offer : GetSellerList()) offeredRuvos.push_back(offer->snapshot);
    std::vector<Record> sortedOffers;
    for (const auto& ruvo : SortRuvos(offeredRuvos, sortkey, isDescending)) {
        sortedOffers.push_back(Get(ruvo->UID()));
    }
    return sortedOffers;
}

void AuctionManager::AddRangeMySellList(const Player& owner,
                                        const std::vector<AuctionItem>& offers) {
    for (const auto& [uid, price] : offers) {
        if (const auto ruvo = owner.Ruvos().getRuvo(uid)) mySellList.Set(uid, {ruvo, price});
    }
}

void AuctionManager::AddRangeMySellList(const AuctionBuyer& offer) {
    const std::string& uid = offer.ruvo->UID();
    const auto owned = Me().Ruvos().getRuvo(uid);
    mySellList.Set(uid, {owned ? owned : offer.ruvo, offer.price});
    ShowMessage("commom/quit/title", LanguageMgr::getText("common/auctionsell/success"));
}

void AuctionManager::RemoveMySellList(const AuctionBuyer& offer) {
    if (mySellList.Remove(offer.ruvo->UID())) OnAuctionSelfListChanged();
}

void AuctionManager::RemoveMySellListByUId(std::string_view uid) {
    mySellList.Remove(uid);
    OnAuctionSelfListChanged();
}

void AuctionManager::ForceUpdateBuyerList() {
    const DateTime now = Service<ServerTime>().Now();
    for (const auto& [uid, offer] : OrderedMap(mySellList)) {
        if (!IsOnMarket(*offer.ruvo) || offer.ruvo->GetPostingTimeStamp() <= now) {
            mySellList.Remove(uid);
        }
    }
}

void AuctionManager::OnRuvoListChanged(const RuvoList& ruvos) {
    for (const auto& ruvo : ruvos) {
        if (!IsOnMarket(*ruvo)) mySellList.Remove(ruvo->UID());
    }
}

void AuctionManager::OnAuctionError(const std::string& code) {
    if (code == soldError) ForceUpdateSellerList();
}

void AuctionManager::Sell(const AuctionItem& item) const {
    Service<ServerLink>().send(C2SAuctionSellItem::Build({item.itemId, item.price}));
}

void AuctionManager::Buy(const AuctionSeller& seller) {
    Service<ServerLink>().send(
        C2SAuctionBuyItem::Build(seller.snapshot->UID()),
        [this](const RequestFailure& failure) { OnAuctionError(failure.code.value_or("")); });
}

void AuctionManager::CancelSell(const std::string& ruvoid) const {
    Service<ServerLink>().send(C2SAuctionCancelSellItem::Build(ruvoid));
}

}  // namespace ruvo
