#pragma once

#include <span>
#include <string_view>

#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {

/// What travels under one message number.
struct CatalogueEntry {
    InnerGamePacketType type;
    std::string_view name;
    /// The class of the client's request; empty when the client never sends the number.
    std::string_view request;
    /// The server's record; empty when nothing but the number is read.
    std::string_view record;
    /// Whether the client takes notice of the number.
    bool isReceived;
};

/// In the order of the numbers.
std::span<const CatalogueEntry> MessageCatalogue();

/// None for a number without a name.
const CatalogueEntry* FindMessage(InnerGamePacketType type);

}  // namespace ruvo
