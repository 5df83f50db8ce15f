#pragma once

#include <algorithm>
#include <type_traits>

#include "base/Errors.h"
#include "base/Text.h"
#include "wire/MessagePack.h"
#include "wire/Registry.h"
#include "wire/WireTypes.h"

/// Templates that serialise types using their field tables. Include this header only to register
/// types. To encode or decode messages, include wire/Message.h instead.
namespace ruvo {

template <class T>
void WritePacked(PackWriter& out, const T& value);

/// Decodes the next value into `value`. Members missing from the data are set to their default
/// values.
template <class T>
void ReadPacked(PackReader& in, T& value);

namespace detail {

template <class T>
inline constexpr bool isUnion = false;
template <class... Records>
inline constexpr bool isUnion<Union<Records...>> = true;

template <class T, std::size_t Index>
inline constexpr auto& fieldAt = std::get<Index>(allFields<T>);

/// A field's name, encoded as a MessagePack string.
template <class T, std::size_t Index>
inline constexpr auto packedKey = [] {
    constexpr std::string_view name = fieldAt<T, Index>.name;
    static_assert(name.size() < 32);
    std::array<char, name.size() + 1> packed{static_cast<char>(0xA0 + name.size())};
    std::copy(name.begin(), name.end(), packed.begin() + 1);
    return packed;
}();

/// Writes a record. If `extraEntryCount` isn't 0, the caller must then write that many additional
/// map entries.
template <class T>
void WriteRecord(PackWriter& out, const T& record, std::size_t extraEntryCount = 0) {
    const auto writeMembers = [&]<std::size_t... I>(std::index_sequence<I...>) {
        if constexpr (isPositional<T>) {
            out.ArrayHeader(sizeof...(I));
            (WritePacked(out, record.*fieldAt<T, I>.member), ...);
        } else {
            out.MapHeader(sizeof...(I) + extraEntryCount);
            ((out.AppendEncoded(packedKey<T, I>), WritePacked(out, record.*fieldAt<T, I>.member)),
             ...);
        }
    };
    writeMembers(std::make_index_sequence<fieldCount<T>>());
}

template <class T>
void ReadPositionalRecord(PackReader& in, T& record) {
    std::size_t left = in.ArrayHeader();
    ForEachField<T>([&](const auto& field) {
        if (left == 0) return;
        ReadPacked(in, record.*field.member);
        --left;
    });
    for (; left > 0; --left) in.Skip();
}

/// Reads a record encoded as a map and skips unknown keys. Keys usually arrive in field table
/// order, so the search for each key starts after the last match.
template <class T>
void ReadKeyedRecord(PackReader& in, T& record) {
    std::size_t left = in.MapHeader();
    if (left == 0) return;
    std::string_view key = in.Text();
    const auto next = [&] {
        if (--left > 0) key = in.Text();
    };
    const auto readMatchingFields = [&]<std::size_t... I>(std::index_sequence<I...>) {
        const std::size_t previousCount = left;
        ((left > 0 && key == fieldAt<T, I>.name
              ? (ReadPacked(in, record.*fieldAt<T, I>.member), next())
              : void()),
         ...);
        return left < previousCount;
    };
    while (left > 0) {
        if (readMatchingFields(std::make_index_sequence<fieldCount<T>>())) continue;
        in.Skip();
        next();
    }
}

/// Reads a record into `record`. `record` must be default-constructed, because members missing from
/// the data keep their values.
template <class T>
void ReadRecord(PackReader& in, T& record) {
    if (in.TrySkipNil()) throw MalformedDataError("typecode is null, struct not supported");
    if constexpr (isPositional<T>) {
        ReadPositionalRecord(in, record);
    } else {
        ReadKeyedRecord(in, record);
    }
}

template <class Element>
void ReadList(PackReader& in, std::vector<Element>& list) {
    list.clear();
    const std::size_t count = in.ArrayHeader();
    in.Claim(count * sizeof(Element));
    list.reserve(std::min(count, in.Remaining() / sizeof(Element) + 1));
    for (std::size_t i = 0; i < count; ++i) {
        Element& element = list.emplace_back();
        if constexpr (HasFields<Element>) {
            ReadRecord(in, element);
        } else {
            ReadPacked(in, element);
        }
    }
}

template <class... Records>
void ReadUnion(PackReader& in, Union<Records...>& value) {
    value.reset();
    if (in.TrySkipNil()) return;
    if (in.ArrayHeader() != 2) {
        throw MalformedDataError("Invalid Union data was detected. Type:global::" +
                                 std::string(wireName<Union<Records...>>));
    }
    const int32_t typeIndex = in.Int32();
    const auto readRecord = [&]<std::size_t... I>(std::index_sequence<I...>) {
        return ((typeIndex == static_cast<int32_t>(I) &&
                 (in.TrySkipNil() ||
                  (ReadRecord(in, std::get<I>(value.emplace(std::in_place_index<I>))), true))) ||
                ...);
    };
    if (!readRecord(std::index_sequence_for<Records...>())) in.Skip();
}

}  // namespace detail

template <class T>
void WritePacked(PackWriter& out, const T& value) {
    if constexpr (HasFields<T>) {
        detail::WriteRecord(out, value);
    } else if constexpr (std::is_same_v<T, bool>) {
        out.Bool(value);
    } else if constexpr (std::is_enum_v<T>) {
        out.Int(static_cast<std::underlying_type_t<T>>(value));
    } else if constexpr (std::is_integral_v<T>) {
        out.Int(value);
    } else if constexpr (std::is_same_v<T, float>) {
        out.Single(value);
    } else if constexpr (std::is_same_v<T, std::string>) {
        out.Text(value);
    } else if constexpr (std::is_same_v<T, NilSlot> || std::is_same_v<T, IgnoredSlot>) {
        out.Nil();
    } else if constexpr (detail::isSpecializationOf<T, std::vector>) {
        out.ArrayHeader(value.size());
        for (const auto& element : value) WritePacked(out, element);
    } else if constexpr (detail::isUnion<T>) {
        if (!value) return out.Nil();
        out.ArrayHeader(2);
        out.Int(static_cast<int64_t>(value->index()));
        std::visit([&](const auto& record) { WritePacked(out, record); }, *value);
    } else {
        static_assert(detail::isSpecializationOf<T, std::optional>,
                      "this type can't be serialised");
        value ? WritePacked(out, *value) : out.Nil();
    }
}

template <class T>
void ReadPacked(PackReader& in, T& value) {
    if constexpr (HasFields<T>) {
        value = T();
        detail::ReadRecord(in, value);
    } else if constexpr (std::is_same_v<T, bool>) {
        value = in.Bool();
    } else if constexpr (std::is_enum_v<T>) {
        static_assert(sizeof(T) == 4);
        value = static_cast<T>(in.Int32());
    } else if constexpr (std::is_same_v<T, int32_t>) {
        value = in.Int32();
    } else if constexpr (std::is_same_v<T, int64_t>) {
        value = in.Int64();
    } else if constexpr (std::is_same_v<T, float>) {
        value = in.Single();
    } else if constexpr (std::is_same_v<T, std::string>) {
        const std::string_view text = in.Text();
        value = text;
        if (!IsValidUtf8(text)) value = RepairUtf8(text);
    } else if constexpr (std::is_same_v<T, NilSlot>) {
        in.Nil();
    } else if constexpr (std::is_same_v<T, IgnoredSlot>) {
        in.Skip();
    } else if constexpr (detail::isSpecializationOf<T, std::vector>) {
        detail::ReadList(in, value);
    } else if constexpr (detail::isUnion<T>) {
        detail::ReadUnion(in, value);
    } else {
        static_assert(detail::isSpecializationOf<T, std::optional>,
                      "this type can't be serialised");
        if (in.TrySkipNil()) {
            value.reset();
        } else if constexpr (HasFields<typename T::value_type>) {
            detail::ReadRecord(in, value.emplace());
        } else {
            ReadPacked(in, value.emplace());
        }
    }
}

/// Registers a formatter for each listed type.
template <class... Types>
void RegisterFormatters(WireTypes<Types...>, FormatterTable& table) {
    const auto add = [&]<class T>(std::type_identity<T>) {
        static constexpr Formatter<T> formatter{
            wireName<T>,
            [](PackWriter& out, const T& value, [[maybe_unused]] std::size_t extraEntryCount) {
                if constexpr (HasFields<T>) {
                    detail::WriteRecord(out, value, extraEntryCount);
                } else {
                    WritePacked(out, value);
                }
            },
            [](PackReader& in, T& value) { ReadPacked(in, value); }};
        table.emplace(typeid(T), &formatter);
    };
    (add(std::type_identity<Types>()), ...);
}

}  // namespace ruvo
