#pragma once

#include <algorithm>
#include <type_traits>

#include "base/Errors.h"
#include "base/Text.h"
#include "wire/MessagePack.h"
#include "wire/Registry.h"
#include "wire/WireTypes.h"

/// Writes and reads every type straight from its field table. Only the files that register types
/// include this; everybody else uses wire/Message.h.
namespace ruvo {

template <class T>
void WritePacked(PackWriter& out, const T& value);

/// Replaces `value` by what is read.
template <class T>
void ReadPacked(PackReader& in, T& value);

namespace detail {

template <class T>
inline constexpr bool isUnion = false;
template <class... Records>
inline constexpr bool isUnion<Union<Records...>> = true;

template <class T, std::size_t Index>
inline constexpr auto& fieldAt = std::get<Index>(allFields<T>);

/// A key as it travels.
template <class T, std::size_t Index>
inline constexpr auto packedKey = [] {
    constexpr std::string_view name = fieldAt<T, Index>.name;
    static_assert(name.size() < 32);
    std::array<char, name.size() + 1> packed{static_cast<char>(0xA0 + name.size())};
    std::copy(name.begin(), name.end(), packed.begin() + 1);
    return packed;
}();

/// `moreKeys` are those that the caller adds behind the record's own.
template <class T>
void WriteRecord(PackWriter& out, const T& record, std::size_t moreKeys = 0) {
    const auto writeMembers = [&]<std::size_t... I>(std::index_sequence<I...>) {
        if constexpr (isPositional<T>) {
            out.ArrayHeader(sizeof...(I));
            (WritePacked(out, record.*fieldAt<T, I>.member), ...);
        } else {
            out.MapHeader(sizeof...(I) + moreKeys);
            ((out.Packed(packedKey<T, I>), WritePacked(out, record.*fieldAt<T, I>.member)), ...);
        }
    };
    writeMembers(std::make_index_sequence<fieldCount<T>>());
}

template <class T>
void ReadSlots(PackReader& in, T& record) {
    std::size_t left = in.ArrayHeader();
    ForEachField<T>([&](const auto& field) {
        if (left == 0) return;
        ReadPacked(in, record.*field.member);
        --left;
    });
    for (; left > 0; --left) in.Skip();
}

/// Keys mostly come in the table's order, so each is compared first with the field that follows
/// the one just read. A key that a whole round has not found is unknown.
template <class T>
void ReadMap(PackReader& in, T& record) {
    std::size_t left = in.MapHeader();
    if (left == 0) return;
    std::string_view key = in.Text();
    const auto next = [&] {
        if (--left > 0) key = in.Text();
    };
    const auto round = [&]<std::size_t... I>(std::index_sequence<I...>) {
        const std::size_t before = left;
        ((left > 0 && key == fieldAt<T, I>.name
              ? (ReadPacked(in, record.*fieldAt<T, I>.member), next())
              : void()),
         ...);
        return left < before;
    };
    while (left > 0) {
        if (round(std::make_index_sequence<fieldCount<T>>())) continue;
        in.Skip();
        next();
    }
}

/// Reads into a record that is fresh.
template <class T>
void ReadRecord(PackReader& in, T& record) {
    if (in.TakeNil()) throw MalformedData("typecode is null, struct not supported");
    if constexpr (isPositional<T>) {
        ReadSlots(in, record);
    } else {
        ReadMap(in, record);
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
    if (in.TakeNil()) return;
    if (in.ArrayHeader() != 2) {
        throw MalformedData("Invalid Union data was detected. Type:global::" +
                            std::string(wireName<Union<Records...>>));
    }
    const int32_t key = in.Int32();
    const auto readRecord = [&]<std::size_t... I>(std::index_sequence<I...>) {
        return ((key == static_cast<int32_t>(I) &&
                 (in.TakeNil() ||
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
        out.Whole(static_cast<std::underlying_type_t<T>>(value));
    } else if constexpr (std::is_integral_v<T>) {
        out.Whole(value);
    } else if constexpr (std::is_same_v<T, float>) {
        out.Single(value);
    } else if constexpr (std::is_same_v<T, std::string>) {
        out.Text(value);
    } else if constexpr (std::is_same_v<T, NilSlot> || std::is_same_v<T, FreeSlot>) {
        out.Nil();
    } else if constexpr (detail::isA<T, std::vector>) {
        out.ArrayHeader(value.size());
        for (const auto& element : value) WritePacked(out, element);
    } else if constexpr (detail::isUnion<T>) {
        if (!value) return out.Nil();
        out.ArrayHeader(2);
        out.Whole(static_cast<int64_t>(value->index()));
        std::visit([&](const auto& record) { WritePacked(out, record); }, *value);
    } else {
        static_assert(detail::isA<T, std::optional>, "this type cannot travel");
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
    } else if constexpr (std::is_same_v<T, FreeSlot>) {
        in.Skip();
    } else if constexpr (detail::isA<T, std::vector>) {
        detail::ReadList(in, value);
    } else if constexpr (detail::isUnion<T>) {
        detail::ReadUnion(in, value);
    } else {
        static_assert(detail::isA<T, std::optional>, "this type cannot travel");
        if (in.TakeNil()) {
            value.reset();
        } else if constexpr (HasFields<typename T::value_type>) {
            detail::ReadRecord(in, value.emplace());
        } else {
            ReadPacked(in, value.emplace());
        }
    }
}

/// Builds the formatters of a list of types and enters them. Each theme's source file instantiates
/// this for its own list.
template <class... Types>
void RegisterFormatters(WireTypes<Types...>, FormatterTable& table) {
    const auto add = [&]<class T>(std::type_identity<T>) {
        static constexpr Formatter<T> formatter{
            wireName<T>,
            [](PackWriter& out, const T& value, [[maybe_unused]] std::size_t moreKeys) {
                if constexpr (HasFields<T>) {
                    detail::WriteRecord(out, value, moreKeys);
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
