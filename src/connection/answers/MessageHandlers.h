#pragma once

#include <functional>
#include <span>

#include "connection/model/answers/ReadMessage.h"

/// The dispatch table for server messages. Each row maps a message type to a handler:
///
///     {kAccountReceived, HandleWith<MainGameControl::onSocketRecivedProfile>},
namespace ruvo {

struct MessageHandler {
    InnerGamePacketType type;
    /// Decodes the message and returns a function that handles it. Throws if the message is
    /// malformed. Only the returned function modifies the game state.
    std::function<void()> (*decode)(std::span<const uint8_t> plainBody);
};

/// Returns all message handlers, sorted by message type.
std::span<const MessageHandler> GetMessageHandlers();
/// Returns the handler for a message type, or null if the client ignores messages of that type.
const MessageHandler* FindMessageHandler(InnerGamePacketType type);

namespace detail {

template <class Message>
std::function<void()> Prepare(void (*handler)(const Message&), std::span<const uint8_t> plainBody) {
    return [handler, read = ReadUncompressedMessage<Message>(plainBody)] { handler(read); };
}
inline std::function<void()> Prepare(void (*handler)(), std::span<const uint8_t>) {
    return handler;
}

}  // namespace detail

/// Decodes a message and returns a function that passes it to `handler`. Skips decoding if
/// `handler` takes no argument.
template <auto handler>
std::function<void()> HandleWith(std::span<const uint8_t> plainBody) {
    return detail::Prepare(handler, plainBody);
}

}  // namespace ruvo
