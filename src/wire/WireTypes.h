#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/Fields.h"

/// Field types for serialised records and requests: nullable strings and lists, unions, and unused
/// slots.
namespace ruvo {

/// A string that may be nil. Nil is distinct from an empty string.
using NullableText = std::optional<std::string>;
/// A list that may be nil. Nil is distinct from an empty list.
template <class T>
using NullableList = std::optional<std::vector<T>>;

/// A nullable union of record types. Encoded as an array of the type's index and the record, such
/// as [1, {...}].
template <class... Records>
using Union = std::optional<std::variant<Records...>>;

/// An unused slot in a positional record. Must be nil.
struct NilSlot {};
/// An unused slot in a positional record. Accepts any value when read and is written as nil.
struct IgnoredSlot {};

/// A list of types to register. Only registered types can be encoded and decoded as messages.
template <class... Types>
struct WireTypes {};

namespace detail {

template <class T>
constexpr std::string_view GetTypeName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("T = ") + 4);
    text = text.substr(0, text.find_first_of(";]"));
    if (text.starts_with("ruvo::")) text.remove_prefix(6);
    return text;
}

}  // namespace detail

/// The type's name in the message catalogue and in error messages.
template <class T>
inline constexpr std::string_view wireName = detail::GetTypeName<T>();

}  // namespace ruvo
