#pragma once

#include <span>
#include <string_view>

#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {

/// Describes a message type that the client sends.
struct OutgoingMessage {
    enum class Kind {
        /// The client expects no response.
        NoResponse,
        /// The client expects a response.
        Awaited,
        /// A paid request that expects a response. To prevent double payment, the request isn't
        /// sent while another of the same type is pending.
        Paid
    };

    /// The name of the request class. Empty if no request has this type.
    std::string_view request;
    Kind outgoingKind{};
    InnerGamePacketType response{};
    /// An alternative response type sent by some servers.
    InnerGamePacketType alternativeResponse{};
};

/// Describes a message type that the client receives.
struct IncomingMessage {
    enum class Kind {
        /// The client ignores the message, unless a request awaits it as its response.
        Ignored,
        /// Sent only in response to a request.
        Response,
        /// Sent in response to a request, but also when other players act. An ID in the message
        /// identifies responses to the client's own requests (see `OutComeRequest`).
        Shared,
        /// May be sent at any time. Counts as the response to a pending request that expects it.
        Push
    };

    /// The name of the record class. Empty if the client doesn't decode the record.
    std::string_view record;
    Kind incomingKind{};
};

/// An entry in the message catalogue. Some types are both sent and received.
struct CatalogueEntry : OutgoingMessage, IncomingMessage {
    constexpr CatalogueEntry(InnerGamePacketType type, std::string_view name,
                             OutgoingMessage outgoing, IncomingMessage incoming = {})
        : OutgoingMessage(outgoing), IncomingMessage(incoming), type(type), name(name) {}
    constexpr CatalogueEntry(InnerGamePacketType type, std::string_view name,
                             IncomingMessage incoming)
        : CatalogueEntry(type, name, {}, incoming) {}

    InnerGamePacketType type;
    std::string_view name;
};

/// Returns the entries for all message types, in ascending order of type.
std::span<const CatalogueEntry> GetMessageCatalogue();

/// Returns the catalogue entry for a message type, or null if the type is unknown.
const CatalogueEntry* FindCatalogueEntry(InnerGamePacketType type);

}  // namespace ruvo
