#include "tests/screens/Possessions.h"

#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSnapshot.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "economy/model/AuctionManager.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

template <class Count>
std::map<int32_t, int32_t> CountItems(const Count& count) {
    using enum Def::ItemCategory;
    std::map<int32_t, int32_t> amounts;
    for (const ItemData& item : Service<StaticDataContainer>().GetItemData()) {
        // Trophies aren't stored as items.
        const bool isExcluded = item.category == Trophy || item.category == None ||
                                item.category == Ruvo || item.category == Egg ||
                                item.category == RuvoSnapshot;
        if (!isExcluded) amounts[item.id] = count(item);
    }
    return amounts;
}

}  // namespace

std::set<std::string> CreaturesAndOffers(const practice::Account& account) {
    std::set<std::string> things;
    for (const auto& ruvo : *account.profile.ruvos) {
        things.insert(*ruvo->uid + " " + std::to_string(static_cast<int32_t>(ruvo->lastStatus)) +
                      " " + std::to_string(ruvo->exp));
    }
    for (const auto& partner : *account.profile.onceRuvos) things.insert(*partner->uid);
    for (const auto& offer : *account.profile.myAuctionItems) things.insert("sell " + *offer.uid);
    return things;
}
std::set<std::string> CreaturesAndOffers() {
    std::set<std::string> things;
    for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) {
        things.insert(ruvo->UID() + " " + std::to_string(static_cast<int32_t>(ruvo->Status())) +
                      " " + std::to_string(ruvo->Exp()));
    }
    for (const auto& partner : Me().OnceRuvos().GetAll()) things.insert(partner->UID());
    for (const auto& [uid, offer] : Service<AuctionManager>().GetMySellList()) {
        things.insert("sell " + uid);
    }
    return things;
}

std::map<int32_t, int32_t> ItemQuantities(const practice::Account& account) {
    return CountItems([&](const ItemData& item) {
        return account.WithTotalQuantity({item.id, 0, {}, {}}).itemquantity;
    });
}
std::map<int32_t, int32_t> ItemQuantities() {
    return CountItems(
        [](const ItemData& item) { return Me().GetTotalQuantity({item.id, item.category, 0}); });
}

}  // namespace ruvo
