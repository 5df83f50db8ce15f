#pragma once

#include "base/Fields.h"
#include "definitions/def/Items.h"

namespace ruvo {

/// Some pieces of one item.
struct ItemInstance {
    int32_t id = 0;
    Def::ItemCategory category{};
    int32_t quantity = 0;

    static constexpr auto fields =
        Fields(Field("id", &ItemInstance::id), Field("category", &ItemInstance::category),
               Field("quantity", &ItemInstance::quantity));
};

}  // namespace ruvo
