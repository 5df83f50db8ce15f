#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "wire/Registry.h"
#include "wire/messages/OutComeRequest.h"

/// Message bodies to and from records. A body of 64 bytes or more travels compressed.
namespace ruvo {

enum class InnerGamePacketType : int32_t;

using MessageBody = std::vector<uint8_t>;

/// What the client sends. A request whose number belongs to another class is logged and gives an
/// empty body, which is never sent.
template <std::derived_from<OutComeRequest> Request>
MessageBody EncodeRequest(const Request& request);

/// What the server sends: the message's number and, for most, a record.
template <class Record>
MessageBody EncodeAnswer(InnerGamePacketType type, const Record& record);
MessageBody EncodeAnswer(InnerGamePacketType type);

/// A record on its own.
template <class Record>
MessageBody Encode(const Record& record);

/// Fails with MalformedData. A body that may be nil is read as std::optional<Record>.
template <class Record>
Record Decode(std::span<const uint8_t> body);

/// The body before it was compressed. The bytes last as long as `body`, but only until this thread
/// reads another one.
std::span<const uint8_t> PlainBody(std::span<const uint8_t> body);

/// The same as `Decode` for what `PlainBody` gave, which can so be read more than once.
template <class Record>
Record DecodePlain(std::span<const uint8_t> plain);

}  // namespace ruvo

#include "wire/MessageDetail.h"
