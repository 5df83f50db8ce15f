#pragma once

// The bodies of wire/Message.h, which is the header to include.

#include "wire/MessagePack.h"
#include "wire/WireTypes.h"

namespace ruvo {

namespace detail {

/// This thread's writer, emptied.
PackWriter& FreshWriter();
/// The finished body: compressed unless it is small.
MessageBody Wrap(std::span<const uint8_t> plain);
void WriteNumber(PackWriter& out, InnerGamePacketType type);
/// Logs when the number belongs to another class.
bool IsSentAs(InnerGamePacketType type, std::string_view requestClass);

template <class T>
const Formatter<T>& FormatterOf() {
    const Formatter<T>* formatter = GeneratedResolver::GetFormatter<T>();
    if (!formatter) GeneratedResolver::FailNotRegistered(wireName<T>);
    return *formatter;
}

/// A record that may be absent; a union has a formatter that knows nil itself.
template <class T>
inline constexpr bool isNullableRecord = false;
template <HasFields Record>
inline constexpr bool isNullableRecord<std::optional<Record>> = true;

}  // namespace detail

template <class Record>
MessageBody Encode(const Record& record) {
    PackWriter& out = detail::FreshWriter();
    if constexpr (!detail::isNullableRecord<Record>) {
        detail::FormatterOf<Record>().serialize(out, record, 0);
    } else if (record) {
        return Encode(*record);
    } else {
        out.Nil();
    }
    return detail::Wrap(out.Bytes());
}

template <std::derived_from<OutComeRequest> Request>
MessageBody EncodeRequest(const Request& request) {
    return detail::IsSentAs(request.type, wireName<Request>) ? Encode(request) : MessageBody();
}

template <class Record>
MessageBody EncodeAnswer(InnerGamePacketType type, const Record& record) {
    static_assert(!isPositional<Record>, "there is no key for the number");
    PackWriter& out = detail::FreshWriter();
    detail::FormatterOf<Record>().serialize(out, record, 1);
    detail::WriteNumber(out, type);
    return detail::Wrap(out.Bytes());
}

template <class Record>
Record Decode(std::span<const uint8_t> body) {
    return DecodePlain<Record>(PlainBody(body));
}

template <class Record>
Record DecodePlain(std::span<const uint8_t> plain) {
    PackReader in(plain);
    Record record{};
    if constexpr (!detail::isNullableRecord<Record>) {
        detail::FormatterOf<Record>().deserialize(in, record);
    } else if (!in.TakeNil()) {
        detail::FormatterOf<typename Record::value_type>().deserialize(in, record.emplace());
    }
    return record;
}

}  // namespace ruvo
