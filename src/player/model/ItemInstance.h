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

    static constexpr auto fields =
        Fields(Field("id", &ItemInstance::id), Field("category", &ItemInstance::category),
               Field("quantity", &ItemInstance::quantity));
};

using ItemList = std::vector<ItemInstance>;

}  // namespace ruvo
