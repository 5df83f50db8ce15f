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
    /// malformed. Only the returned function changes the game's state.
    std::function<void()> (*convert)(std::span<const uint8_t> plainBody);
};

/// Returns all handlers, sorted by message type.
std::span<const MessageHandler> GetMessageHandlers();
/// Returns null if the client ignores the message.
const MessageHandler* FindMessageHandler(InnerGamePacketType type);

namespace detail {

template <class Message>
std::function<void()> Prepare(void (*handler)(const Message&), std::span<const uint8_t> plain) {
    return [handler, read = ReadUncompressedMessage<Message>(plain)] { handler(read); };
}
inline std::function<void()> Prepare(void (*handler)(), std::span<const uint8_t>) {
    return handler;
}

}  // namespace detail

/// Returns a function that calls `handler` with the decoded message. If `handler` takes no
/// argument, the message isn't decoded.
template <auto handler>
std::function<void()> HandleWith(std::span<const uint8_t> plainBody) {
    return detail::Prepare(handler, plainBody);
}

}  // namespace ruvo
