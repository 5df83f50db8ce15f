#pragma once

#include <span>
#include <string_view>

#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {

/// Describes a message type that the client sends.
struct OutgoingMessage {
    enum class Kind {
        /// No response is expected.
        NoResponse,
        /// The player waits for the response.
        Awaited,
        /// Like `Awaited`, but not sent while a request of the same type is pending, so that the
        /// player never pays twice.
        Paid
    };

    /// The name of the request's class. Empty if the client never sends this type.
    std::string_view request;
    Kind outgoingKind{};
    InnerGamePacketType response{};
    /// An alternative response type that some servers use.
    InnerGamePacketType alternativeResponse{};
};

/// Describes a message type that the client receives.
struct IncomingMessage {
    enum class Kind {
        /// Ignored.
        Ignored,
        /// Only sent in response to a request.
        Response,
        /// Sent in response to a request, but also when other players act. An ID in the message
        /// identifies responses (see `OutComeRequest`).
        Shared,
        /// Sent at any time. It may be a response, but doesn't identify the request.
        Push
    };

    /// The name of the record's class. Empty if the client doesn't decode the record.
    std::string_view record;
    Kind incomingKind{};
};

/// An entry in the message catalogue. Some types are both sent and received.
struct CatalogueEntry : OutgoingMessage, IncomingMessage {
    constexpr CatalogueEntry(InnerGamePacketType type, std::string_view name, OutgoingMessage sent,
                             IncomingMessage received = {})
        : OutgoingMessage(sent), IncomingMessage(received), type(type), name(name) {}
    constexpr CatalogueEntry(InnerGamePacketType type, std::string_view name,
                             IncomingMessage received)
        : CatalogueEntry(type, name, {}, received) {}

    InnerGamePacketType type;
    std::string_view name;
};

/// Returns all message types in ascending order.
std::span<const CatalogueEntry> GetMessageCatalogue();

/// Returns null if the type is unknown.
const CatalogueEntry* FindMessage(InnerGamePacketType type);

}  // namespace ruvo
