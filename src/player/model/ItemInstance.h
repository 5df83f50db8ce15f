#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Fields.h"
#include "definitions/def/Items.h"

namespace ruvo {

class Ruvo;

/// Some pieces of one item.
struct ItemInstance {
    int32_t id = 0;
    Def::ItemCategory category{};
    int32_t quantity = 0;
    /// What an egg, a creature or a copy of one brings; a copy is a `RuvoSnapshot`.
    std::shared_ptr<Ruvo> extra = nullptr;

    /// The same for all items that add to one number: coins are coins, whichever item brings them.
    int32_t CountKey() const {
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
