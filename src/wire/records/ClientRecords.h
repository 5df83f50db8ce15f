#pragma once

#include "wire/WireTypes.h"

/// The serialised forms of the client's own item, market listing and profile types.
namespace ruvo::wire {

struct ItemInstance {
    int32_t quantity = 0, id = 0;

    static constexpr auto fields =
        Fields(Field("quantity", &ItemInstance::quantity), Field("itemtype", &ItemInstance::id));
};

using Item = Union<ItemInstance>;

struct AuctionItem {
    NullableText itemId;
    int32_t price = 0;

    static constexpr auto fields =
        Fields(Field("uid", &AuctionItem::itemId), Field("price", &AuctionItem::price));
};

/// A player's public profile. It has no members and is encoded as an empty array.
struct PublicProfile {
    static constexpr auto fields = PositionalFields();
};

}  // namespace ruvo::wire

namespace ruvo {

template <>
inline constexpr std::string_view wireName<wire::Item> = "Vyr.Item.Item";

using ClientRecords =
    WireTypes<wire::ItemInstance, wire::Item, wire::AuctionItem, wire::PublicProfile>;

}  // namespace ruvo
