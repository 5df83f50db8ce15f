#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "wire/Registry.h"
#include "wire/messages/OutComeRequest.h"

/// Functions that encode and decode message bodies. Bodies of 64 bytes or more are compressed.
namespace ruvo {

enum class InnerGamePacketType : int32_t;

using MessageBody = std::vector<uint8_t>;

/// Encodes a request to the server. If the request's class doesn't match its message type, logs an
/// error and returns an empty body, which must not be sent.
template <std::derived_from<OutComeRequest> Request>
MessageBody EncodeRequest(const Request& request);

/// Encodes a server message from its type and the members of `record`.
template <class Record>
MessageBody EncodeServerMessage(InnerGamePacketType type, const Record& record);
/// Encodes a server message without a payload.
MessageBody EncodeServerMessage(InnerGamePacketType type);

/// Encodes a record without adding a message type.
template <class Record>
MessageBody Encode(const Record& record);

/// Decodes a message body. Throws `MalformedDataError` if the body is invalid. Use
/// `std::optional<Record>` if the body may be nil.
template <class Record>
Record Decode(std::span<const uint8_t> body);

/// Decompresses the body if necessary. The returned view is valid until `body` is destroyed, or
/// until this function or `Decode` is called on the same thread.
std::span<const uint8_t> Decompress(std::span<const uint8_t> body);

/// Decodes a body returned by `Decompress`.
template <class Record>
Record DecodeUncompressed(std::span<const uint8_t> plainBody);

}  // namespace ruvo

#include "wire/MessageDetail.h"
