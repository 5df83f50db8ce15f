#pragma once

#include <span>
#include <string_view>

#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {

/// What the client says under a number.
struct SentMessage {
    enum class Kind {
        /// Nobody waits for an answer.
        Silent,
        /// The player waits for the answer.
        Awaited,
        /// The same, and until then the player can't ask for it again.
        Paid
    };

    /// Its class; empty when the client never sends the number.
    std::string_view request;
    Kind sent{};
    InnerGamePacketType answer{};
    /// With what some servers answer instead.
    InnerGamePacketType otherAnswer{};
};

/// What the server says under a number.
struct HeardMessage {
    enum class Kind {
        /// The client takes no notice.
        Unread,
        /// Comes only when the client has asked.
        Answer,
        /// Others' deeds bring it as well. An answer names what the client has asked about.
        Shared,
        /// Comes by itself, and never says what it answers, if anything.
        Push
    };

    /// The server's record; empty when nothing but the number is read.
    std::string_view record;
    Kind heard{};
};

/// What travels under one message number.
struct CatalogueEntry : SentMessage, HeardMessage {
    constexpr CatalogueEntry(InnerGamePacketType type, std::string_view name, SentMessage sent,
                             HeardMessage heard = {})
        : SentMessage(sent), HeardMessage(heard), type(type), name(name) {}
    constexpr CatalogueEntry(InnerGamePacketType type, std::string_view name, HeardMessage heard)
        : CatalogueEntry(type, name, {}, heard) {}

    InnerGamePacketType type;
    std::string_view name;
};

/// In the order of the numbers.
std::span<const CatalogueEntry> MessageCatalogue();

/// None for a number without a name.
const CatalogueEntry* FindMessage(InnerGamePacketType type);

}  // namespace ruvo
