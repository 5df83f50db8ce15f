#pragma once

#include "wire/Message.h"

namespace ruvo {

namespace detail {

template <class Message, class Record>
std::remove_cvref_t<Record> GetRecordType(Message (*)(Record));

}  // namespace detail

/// Decodes the result of `Decompress`. `Message` is a record, or a response type with a `Parse`
/// function that converts one. Throws `MalformedDataError` or `std::out_of_range` if the message is
/// invalid.
template <class Message>
Message ReadUncompressedMessage(std::span<const uint8_t> plain) {
    if constexpr (requires { &Message::Parse; }) {
        return Message::Parse(
            DecodeUncompressed<decltype(detail::GetRecordType(&Message::Parse))>(plain));
    } else {
        return DecodeUncompressed<Message>(plain);
    }
}

/// Same as `ReadUncompressedMessage`, but takes the body as received.
template <class Message>
Message ReadMessage(std::span<const uint8_t> body) {
    return ReadUncompressedMessage<Message>(Decompress(body));
}

}  // namespace ruvo
