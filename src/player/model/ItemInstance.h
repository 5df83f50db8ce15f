#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Fields.h"
#include "definitions/def/Items.h"

namespace ruvo {

class Ruvo;

/// An item and its quantity.
struct ItemInstance {
    int32_t id = 0;
    Def::ItemCategory category{};
    int32_t quantity = 0;
    /// The creature or egg, if the item is one; otherwise null. Single-use breeding partners are
    /// `RuvoSnapshot` objects.
    std::shared_ptr<Ruvo> extra = nullptr;

    /// Returns the key for adding up quantities: the ID or, for balances such as coins, the negated
    /// category.
    int32_t QuantityKey() const {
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
