#pragma once

#include "definitions/def/Creatures.h"
#include "economy/model/AuctionManager.h"

namespace ruvo {

/// Singleton that sorts market listings. The sort order is saved on the device.
class AuctionSortingManager : public SortingManager<AuctionSeller> {
public:
    AuctionSortingManager();

    Def::SortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// Returns true if the player has selected an attribute to sort by.
    bool IsSortOptionSelected() const {
        return lastOption >= Def::SortingOptions::HP && lastOption <= Def::SortingOptions::MR;
    }

    void SetSorting(Def::SortingOptions option, bool isDescending);
    /// Returns the current listings in the selected sort order, or in the order received if no sort
    /// order is selected.
    std::vector<AuctionManager::Record> GetSortedOffers() const;

    void save() override;
    void load() override;

    Event<> OnSortOrderChanged;

private:
    Def::SortingOptions lastOption{};
    bool lastIsDescending = false;
};

}  // namespace ruvo
