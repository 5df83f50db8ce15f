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
    std::map<int32_t, int32_t> quantities;
    for (const ItemData& item : Service<StaticDataContainer>().GetItemData()) {
        // Trophies aren't stored as items.
        const bool isExcluded = item.category == Trophy || item.category == None ||
                                item.category == Ruvo || item.category == Egg ||
                                item.category == RuvoSnapshot;
        if (!isExcluded) quantities[item.id] = count(item);
    }
    return quantities;
}

}  // namespace

std::set<std::string> GetCreaturesAndOffers(const practice::Account& account) {
    std::set<std::string> descriptions;
    for (const auto& ruvo : *account.profile.ruvos) {
        descriptions.insert(*ruvo->uid + " " +
                            std::to_string(static_cast<int32_t>(ruvo->lastStatus)) + " " +
                            std::to_string(ruvo->exp));
    }
    for (const auto& partner : *account.profile.onceRuvos) descriptions.insert(*partner->uid);
    for (const auto& offer : *account.profile.myAuctionItems)
        descriptions.insert("sell " + *offer.uid);
    return descriptions;
}
std::set<std::string> GetCreaturesAndOffers() {
    std::set<std::string> descriptions;
    for (const auto& ruvo : Me().Ruvos().GetAllRuvo()) {
        descriptions.insert(ruvo->UID() + " " +
                            std::to_string(static_cast<int32_t>(ruvo->Status())) + " " +
                            std::to_string(ruvo->Exp()));
    }
    for (const auto& partner : Me().OnceRuvos().GetAll()) descriptions.insert(partner->UID());
    for (const auto& [uid, offer] : Service<AuctionManager>().GetMySellList()) {
        descriptions.insert("sell " + uid);
    }
    return descriptions;
}

std::map<int32_t, int32_t> GetItemQuantities(const practice::Account& account) {
    return CountItems([&](const ItemData& item) {
        return account.WithTotalQuantity({item.id, 0, {}, {}}).itemquantity;
    });
}
std::map<int32_t, int32_t> GetItemQuantities() {
    return CountItems(
        [](const ItemData& item) { return Me().GetTotalQuantity({item.id, item.category, 0}); });
}

}  // namespace ruvo
