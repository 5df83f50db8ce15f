#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "wire/Registry.h"
#include "wire/messages/OutComeRequest.h"

/// Encodes and decodes message bodies. Bodies of 64 bytes or more are compressed.
namespace ruvo {

enum class InnerGamePacketType : int32_t;

using MessageBody = std::vector<uint8_t>;

/// Encodes a message to the server. If the request's class doesn't match its message type, logs an
/// error and returns an empty body, which must not be sent.
template <std::derived_from<OutComeRequest> Request>
MessageBody EncodeRequest(const Request& request);

/// Encodes a message to the client: the members of `record`, if any, and the message type.
template <class Record>
MessageBody EncodeServerMessage(InnerGamePacketType type, const Record& record);
MessageBody EncodeServerMessage(InnerGamePacketType type);

/// Encodes a record without a message type.
template <class Record>
MessageBody Encode(const Record& record);

/// Decodes a message body. Throws `MalformedDataError` if it is invalid. Use
/// `std::optional<Record>` if the body may be nil.
template <class Record>
Record Decode(std::span<const uint8_t> body);

/// Decompresses the body if necessary. Returns a view of either `body` or a thread-local buffer,
/// which is overwritten when the thread decodes another body.
std::span<const uint8_t> Decompress(std::span<const uint8_t> body);

/// Same as `Decode`, but takes the result of `Decompress`. Avoids repeated decompression if a body
/// is decoded more than once.
template <class Record>
Record DecodeUncompressed(std::span<const uint8_t> plain);

}  // namespace ruvo

#include "wire/MessageDetail.h"
