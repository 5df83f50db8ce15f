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

/// The market: what others offer, by the creature's uid, and the player's own offers. The search
/// filter is remembered on the device. Exists once.
class AuctionManager : public ItemInventory<AuctionSeller>,
                       public ISortingManagerDelegate<AuctionSeller> {
public:
    AuctionManager();

    // The search

    const std::vector<AuctionFilterCondition>& GetLastCondition() const { return lastConditions; }
    /// Whether the last search leaves out some offers.
    bool IsNarrowed() const;
    /// They count at once. All but those on the species are there after a restart, too.
    void SaveCondition(std::vector<AuctionFilterCondition> conditions);
    /// Asks for offers beyond the first `last`; from 0 on they replace the present ones, once they
    /// are there. Within ten seconds of the last search it waits. `isMore`: the player wants more,
    /// not others.
    void Search(const std::vector<AuctionFilterCondition>& conditions, int32_t last,
                bool isMore = false);
    /// Sends the search that waits, when its time has come. The market's page sees to it.
    void SendWaitingSearch();
    bool IsNewSearchWaiting() const { return waiting && !waiting->isMore; }
    bool IsMoreWaiting() const { return waiting && waiting->isMore; }
    /// Whether the server has still to say who sells.
    bool IsSearching() const { return awaited == Awaited::NewSearch || waiting; }
    /// Asks at once for all that the last filter finds, and forgets the offers until then.
    void ForceUpdateSellerList();
    /// Takes in what the server answers. Offers that are known stay as they are.
    void AddRange(const std::vector<AuctionSeller>& sellers);
    /// In the order in which they came.
    std::vector<Record> GetSellerList() const { return GetAll(); }
    /// In the order that the player's own creatures would have.
    std::vector<Record> sort(int32_t sortkey, bool isDescending, const std::any& = {}) override;

    // The player's own offers

    const OrderedMap<std::string, AuctionBuyer>& GetMySellList() const { return mySellList; }
    /// Those that the login tells. Offers of creatures that the player does not own are left out.
    void AddRangeMySellList(const Player& owner, const std::vector<AuctionItem>& offers);
    /// A new one, and tells the player.
    void AddRangeMySellList(const AuctionBuyer& offer);
    void RemoveMySellList(const AuctionBuyer& offer);
    void RemoveMySellListByUId(std::string_view uid);
    void CleanMySellList() { mySellList.Clear(); }
    /// Removes those that have ended.
    void ForceUpdateBuyerList();

    // Requests

    void Sell(const AuctionItem& item) const;
    void Buy(const AuctionSeller& seller);
    void CancelSell(const std::string& ruvoid) const;

    Event<> OnAuctionListChanged;
    /// The player has asked for more offers than there are.
    Event<> OnNothingMore;
    Event<> OnAuctionSelfListChanged;

private:
    void LoadCondition();
    bool MaySearch() const;
    void SendSearch(const std::vector<AuctionFilterCondition>& conditions, int32_t last);
    void Follow(Player& player);
    void OnRuvoListChanged(const RuvoList& ruvos);
    void OnAuctionError(const std::string& code);

    /// In Unix seconds.
    int64_t lastTimeStamp = 0;
    std::vector<AuctionFilterCondition> lastConditions;
    struct WaitingSearch {
        std::vector<AuctionFilterCondition> conditions;
        int32_t last;
        bool isMore;
    };
    std::optional<WaitingSearch> waiting;
    /// What the next answer is. Some servers tell it twice.
    enum class Awaited { Nothing, NewSearch, More } awaited = Awaited::Nothing;
    OrderedMap<std::string, AuctionBuyer> mySellList;
    Subscription signedIn, creatures;
};

}  // namespace ruvo
