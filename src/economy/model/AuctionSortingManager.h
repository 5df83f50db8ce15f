#pragma once

#include "definitions/def/Creatures.h"
#include "economy/model/AuctionManager.h"

namespace ruvo {

/// A singleton that sorts the market offers. The sort order is saved on the device.
class AuctionSortingManager : public SortingManager<AuctionSeller> {
public:
    AuctionSortingManager();

    Def::SortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// True if the player has chosen a sorting option. On the market, only attributes are
    /// available.
    bool HasSortOption() const {
        return lastOption >= Def::SortingOptions::HP && lastOption <= Def::SortingOptions::MR;
    }

    void SetSorting(Def::SortingOptions option, bool isDescending);
    /// Returns the current offers. They are in the order received until the player chooses a
    /// sorting option.
    std::vector<AuctionManager::Record> GetSortedOffers() const;

    void save() override;
    void load() override;

    Event<> OnSortingChanged;

private:
    Def::SortingOptions lastOption{};
    bool lastIsDescending = false;
};

}  // namespace ruvo
