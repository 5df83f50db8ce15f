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

/// Singleton that manages the player's own and other players' market listings, keyed by creature
/// UID.
class AuctionManager : public ItemInventory<AuctionSeller>,
                       public ISortingManagerDelegate<AuctionSeller> {
public:
    AuctionManager();

    // The search

    const std::vector<AuctionFilterCondition>& GetLastCondition() const { return lastConditions; }
    /// Returns true if the last search filter excludes any listings.
    bool HasActiveFilter() const;
    /// Sets the search filter and saves it on the device. Conditions on the species aren't saved.
    void SaveCondition(std::vector<AuctionFilterCondition> conditions);
    /// Searches for listings, skipping the first `last` results. If `last` is 0, the response
    /// replaces the current listings. Set `loadMore` when requesting more results for the same
    /// search. The search is delayed if another one was sent within the last ten seconds.
    void Search(const std::vector<AuctionFilterCondition>& conditions, int32_t last,
                bool loadMore = false);
    /// Sends the delayed search, if any, once it is due. Must be called every frame.
    void SendDelayedSearch();
    bool IsNewSearchDelayed() const { return delayedSearch && !delayedSearch->loadMore; }
    bool IsLoadMoreDelayed() const { return delayedSearch && delayedSearch->loadMore; }
    /// Returns true while a new search is pending or any search is delayed.
    bool IsSearching() const {
        return expectedResponse == ExpectedResponse::NewSearch || delayedSearch;
    }
    /// Clears the listings and repeats the last search without a delay.
    void ForceUpdateSellerList();
    /// Adds the listings from a search response. If the response is for a new search, removes all
    /// current listings first.
    void AddRange(const std::vector<AuctionSeller>& sellers);
    /// Returns other players' listings in the order received.
    std::vector<Record> GetSellerList() const { return GetAll(); }
    /// Returns other players' listings, sorted by the same rules as the player's own creatures.
    std::vector<Record> sort(int32_t sortkey, bool isDescending, const std::any& = {}) override;

    // The player's own listings

    const OrderedMap<std::string, AuctionBuyer>& GetMySellList() const { return mySellList; }
    /// Adds the player's own listings received at login. Skips creatures that the player doesn't
    /// own.
    void AddRangeMySellList(const Player& owner, const std::vector<AuctionItem>& offers);
    /// Adds a new listing by the player and shows a confirmation message.
    void AddRangeMySellList(const AuctionBuyer& offer);
    void RemoveMySellList(const AuctionBuyer& offer);
    void RemoveMySellListByUId(std::string_view uid);
    void CleanMySellList() { mySellList.Clear(); }
    /// Removes the player's own listings that have expired or whose creatures are no longer on the
    /// market.
    void ForceUpdateBuyerList();

    // Requests

    void Sell(const AuctionItem& item) const;
    void Buy(const AuctionSeller& seller);
    void CancelSell(const std::string& ruvoid) const;

    Event<> OnAuctionListChanged;
    /// Raised when there are no more search results to load.
    Event<> OnNoMoreResults;
    Event<> OnAuctionSelfListChanged;

private:
    void LoadCondition();
    bool CanSearchNow() const;
    void SendSearch(const std::vector<AuctionFilterCondition>& conditions, int32_t last);
    void SubscribeToRuvoChanges(Player& player);
    void OnRuvoListChanged(const RuvoList& ruvos);
    void OnAuctionError(const std::string& code);

    /// The time of the last search, as a Unix timestamp in seconds.
    int64_t lastTimeStamp = 0;
    std::vector<AuctionFilterCondition> lastConditions;
    struct DelayedSearch {
        std::vector<AuctionFilterCondition> conditions;
        int32_t last;
        bool loadMore;
    };
    std::optional<DelayedSearch> delayedSearch;
    /// The kind of search whose response is pending. Used to detect duplicate responses.
    enum class ExpectedResponse {
        None,
        NewSearch,
        MoreResults
    } expectedResponse = ExpectedResponse::None;
    OrderedMap<std::string, AuctionBuyer> mySellList;
    Subscription signInSubscription, ruvoSubscription;
};

}  // namespace ruvo
