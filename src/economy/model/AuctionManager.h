#pragma once

#include <optional>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "core/RecordStores.h"
#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"
#include "economy/model/Auction.h"
#include "wire/messages/RequestParts.h"

namespace ruvo {

class Player;

/// A singleton that manages the market: other players' offers, keyed by the creature's UID, and the
/// player's own. The search filter is saved on the device.
class AuctionManager : public ItemInventory<AuctionSeller>,
                       public ISortingManagerDelegate<AuctionSeller> {
public:
    AuctionManager();

    // The search

    const std::vector<AuctionFilterCondition>& GetLastCondition() const { return lastConditions; }
    /// True if the last search filter excludes any offers.
    bool HasActiveFilter() const;
    /// Sets the search filter. Conditions on the species aren't saved on the device.
    void SaveCondition(std::vector<AuctionFilterCondition> conditions);
    /// Requests offers, skipping the first `last` results. If `last` is 0, the response replaces
    /// the current offers. A request within ten seconds of the previous one is delayed. `isMore` is
    /// true if the player wants more results of the same search.
    void Search(const std::vector<AuctionFilterCondition>& conditions, int32_t last,
                bool isMore = false);
    /// Sends the delayed search once it is due. Must be called every frame.
    void SendDelayedSearch();
    bool IsNewSearchDelayed() const { return delayedSearch && !delayedSearch->isMore; }
    bool IsLoadMoreDelayed() const { return delayedSearch && delayedSearch->isMore; }
    /// True while a new search is pending, or any search is delayed.
    bool IsSearching() const { return expected == ExpectedResponse::NewSearch || delayedSearch; }
    /// Clears the offers, and repeats the last search without a delay.
    void ForceUpdateSellerList();
    /// Adds offers from the server. Existing offers are left unchanged.
    void AddRange(const std::vector<AuctionSeller>& sellers);
    /// Returns the offers in the order received.
    std::vector<Record> GetSellerList() const { return GetAll(); }
    /// Sorts the offers by the same rules as the player's own creatures.
    std::vector<Record> sort(int32_t sortkey, bool isDescending, const std::any& = {}) override;

    // The player's own offers

    const OrderedMap<std::string, AuctionBuyer>& GetMySellList() const { return mySellList; }
    /// Adds the offers received at login. Skips creatures that the player doesn't own.
    void AddRangeMySellList(const Player& owner, const std::vector<AuctionItem>& offers);
    /// Adds a new offer and notifies the player.
    void AddRangeMySellList(const AuctionBuyer& offer);
    void RemoveMySellList(const AuctionBuyer& offer);
    void RemoveMySellListByUId(std::string_view uid);
    void CleanMySellList() { mySellList.Clear(); }
    /// Removes offers that have ended.
    void ForceUpdateBuyerList();

    // Requests

    void Sell(const AuctionItem& item) const;
    void Buy(const AuctionSeller& seller);
    void CancelSell(const std::string& ruvoid) const;

    Event<> OnAuctionListChanged;
    /// Raised when a request for more offers returns none.
    Event<> OnNoMoreResults;
    Event<> OnAuctionSelfListChanged;

private:
    void LoadCondition();
    bool CanSearchNow() const;
    void SendSearch(const std::vector<AuctionFilterCondition>& conditions, int32_t last);
    void ObserveCreatures(Player& player);
    void OnRuvoListChanged(const RuvoList& ruvos);
    void OnAuctionError(const std::string& code);

    /// The time of the last search, in Unix seconds.
    int64_t lastTimeStamp = 0;
    std::vector<AuctionFilterCondition> lastConditions;
    struct DelayedSearch {
        std::vector<AuctionFilterCondition> conditions;
        int32_t last;
        bool isMore;
    };
    std::optional<DelayedSearch> delayedSearch;
    /// The type of the expected response. Reset by the first response, since some servers send it
    /// twice.
    enum class ExpectedResponse { Nothing, NewSearch, More } expected = ExpectedResponse::Nothing;
    OrderedMap<std::string, AuctionBuyer> mySellList;
    Subscription signInSubscription, ruvoSubscription;
};

}  // namespace ruvo
