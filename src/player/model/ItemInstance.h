#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Fields.h"
#include "definitions/def/Items.h"

namespace ruvo {

class Ruvo;

/// A quantity of an item, such as a reward or an inventory entry.
struct ItemInstance {
    int32_t id = 0;
    Def::ItemCategory category{};
    int32_t quantity = 0;
    /// The creature or egg that this item represents, or null for other items. Single-use breeding
    /// partners are stored as `RuvoSnapshot` objects.
    std::shared_ptr<Ruvo> extra = nullptr;

    /// Returns a key that identifies the item: its ID or, for balances such as coins, the negated
    /// category.
    int32_t GetQuantityKey() const {
        switch (category) {
            case Def::ItemCategory::Coins:
            case Def::ItemCategory::Gems:
            case Def::ItemCategory::RuvoCapacity:
            case Def::ItemCategory::RuvoSnapshotCapacity:
            case Def::ItemCategory::RecoverPvP:
            case Def::ItemCategory::Trophy:
                return -static_cast<int32_t>(category);
            default:
                return id;
        }
    }

    static constexpr auto fields =
        Fields(Field("id", &ItemInstance::id), Field("category", &ItemInstance::category),
               Field("quantity", &ItemInstance::quantity));
};

using ItemList = std::vector<ItemInstance>;

}  // namespace ruvo
