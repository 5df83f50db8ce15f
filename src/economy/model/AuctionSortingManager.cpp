#include "economy/model/AuctionSortingManager.h"

#include "app/model/LocalDataMgr.h"

namespace ruvo {

AuctionSortingManager::AuctionSortingManager() {
    setSortInterface(&Service<AuctionManager>());
    AuctionSortingManager::load();
}

void AuctionSortingManager::SetSorting(Def::SortingOptions option, bool isDescending) {
    lastOption = option;
    lastIsDescending = isDescending;
    OnSortOrderChanged();
    save();
}

std::vector<AuctionManager::Record> AuctionSortingManager::GetSortedOffers() const {
    if (!IsSortOptionSelected()) return Service<AuctionManager>().GetSellerList();
    return delegates->sort(static_cast<int32_t>(lastOption), lastIsDescending);
}

void AuctionSortingManager::save() {
    auto& settings = LocalDataMgr::Instance();
    settings.AuctionSortKey = static_cast<int32_t>(lastOption);
    settings.AuctionSortOrder = lastIsDescending ? 1 : 0;
}

void AuctionSortingManager::load() {
    const auto& settings = LocalDataMgr::Instance();
    lastOption = static_cast<Def::SortingOptions>(int32_t{settings.AuctionSortKey});
    lastIsDescending = settings.AuctionSortOrder != 0;
}

}  // namespace ruvo
