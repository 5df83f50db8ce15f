#pragma once

#include "wire/Message.h"

namespace ruvo {

namespace detail {

template <class Message, class Record>
std::remove_cvref_t<Record> GetRecordType(Message (*)(Record));

}  // namespace detail

/// Decodes an uncompressed message body. `Message` is a record type, or a response type with a
/// `Parse` function. Throws `MalformedDataError` or `std::out_of_range` if the message is invalid.
template <class Message>
Message ReadUncompressedMessage(std::span<const uint8_t> plainBody) {
    if constexpr (requires { &Message::Parse; }) {
        return Message::Parse(
            DecodeUncompressed<decltype(detail::GetRecordType(&Message::Parse))>(plainBody));
    } else {
        return DecodeUncompressed<Message>(plainBody);
    }
}

/// Like `ReadUncompressedMessage`, but decompresses the message body first if necessary.
template <class Message>
Message ReadMessage(std::span<const uint8_t> body) {
    return ReadUncompressedMessage<Message>(Decompress(body));
}

}  // namespace ruvo
