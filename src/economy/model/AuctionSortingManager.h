#pragma once

#include "definitions/def/Creatures.h"
#include "economy/model/AuctionManager.h"

namespace ruvo {

/// How the offers on the market are sorted. Option and order are remembered on the device. Exists
/// once.
class AuctionSortingManager : public SortingManager<AuctionSeller> {
public:
    AuctionSortingManager();

    Def::SortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// Whether the player has chosen one of the attributes, which are all that the market offers.
    bool IsChosen() const {
        return lastOption >= Def::SortingOptions::HP && lastOption <= Def::SortingOptions::MR;
    }

    void SetSorting(Def::SortingOptions option, bool isDescending);
    /// The present offers. They stand as they have come until the player chooses an order.
    std::vector<AuctionManager::Record> Sorted() const;

    void save() override;
    void load() override;

    Event<> OnSortingChanged;

private:
    Def::SortingOptions lastOption{};
    bool lastIsDescending = false;
};

}  // namespace ruvo
