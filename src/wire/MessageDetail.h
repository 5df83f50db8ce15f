#pragma once

// Template definitions for wire/Message.h. Don't include this file directly.

#include "wire/MessagePack.h"
#include "wire/WireTypes.h"

namespace ruvo {

namespace detail {

/// Clears and returns this thread's writer.
PackWriter& GetClearedWriter();
/// Creates a message body from encoded data. Compresses the data unless it is small.
MessageBody Compress(std::span<const uint8_t> plainBody);
void WriteMessageType(PackWriter& out, InnerGamePacketType type);
/// Returns whether messages of this type are sent as `requestClass`. If not, logs an error.
bool IsValidRequestClass(InnerGamePacketType type, std::string_view requestClass);

template <class T>
const Formatter<T>& RequireFormatter() {
    const Formatter<T>* formatter = GeneratedResolver::GetFormatter<T>();
    if (!formatter) GeneratedResolver::ThrowNotRegistered(wireName<T>);
    return *formatter;
}

/// True if `T` is an optional record. False for unions, because their formatters handle nil
/// themselves.
template <class T>
inline constexpr bool isNullableRecord = false;
template <HasFields Record>
inline constexpr bool isNullableRecord<std::optional<Record>> = true;

}  // namespace detail

template <class Record>
MessageBody Encode(const Record& record) {
    PackWriter& out = detail::GetClearedWriter();
    if constexpr (!detail::isNullableRecord<Record>) {
        detail::RequireFormatter<Record>().serialize(out, record, 0);
    } else if (record) {
        return Encode(*record);
    } else {
        out.Nil();
    }
    return detail::Compress(out.Bytes());
}

template <std::derived_from<OutComeRequest> Request>
MessageBody EncodeRequest(const Request& request) {
    return detail::IsValidRequestClass(request.type, wireName<Request>) ? Encode(request)
                                                                        : MessageBody();
}

template <class Record>
MessageBody EncodeServerMessage(InnerGamePacketType type, const Record& record) {
    static_assert(!isPositional<Record>, "positional records have no key for the message type");
    PackWriter& out = detail::GetClearedWriter();
    detail::RequireFormatter<Record>().serialize(out, record, 1);
    detail::WriteMessageType(out, type);
    return detail::Compress(out.Bytes());
}

template <class Record>
Record Decode(std::span<const uint8_t> body) {
    return DecodeUncompressed<Record>(Decompress(body));
}

template <class Record>
Record DecodeUncompressed(std::span<const uint8_t> plainBody) {
    PackReader in(plainBody);
    Record record{};
    if constexpr (!detail::isNullableRecord<Record>) {
        detail::RequireFormatter<Record>().deserialize(in, record);
    } else if (!in.TrySkipNil()) {
        detail::RequireFormatter<typename Record::value_type>().deserialize(in, record.emplace());
    }
    return record;
}

}  // namespace ruvo
