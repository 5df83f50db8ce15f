#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/Fields.h"

/// What the members of records and requests are made of, besides numbers and other records.
namespace ruvo {

/// Nil and empty differ on the wire.
using NullableText = std::optional<std::string>;
template <class T>
using NullableList = std::optional<std::vector<T>>;

/// One of several records, which travels with its number: [1, {...}].
template <class... Records>
using Union = std::optional<std::variant<Records...>>;

/// A place that is kept free in a record by position. It is written as nil and refuses all else.
struct NilSlot {};
/// The same, but it takes whatever stands there.
struct FreeSlot {};

/// The types of one theme that can travel. A type that no such list names cannot.
template <class... Types>
struct WireTypes {};

namespace detail {

template <class T>
constexpr std::string_view NameOf() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("T = ") + 4);
    text = text.substr(0, text.find_first_of(";]"));
    if (text.starts_with("ruvo::")) text.remove_prefix(6);
    return text;
}

}  // namespace detail

/// The name of a type in messages about it.
template <class T>
inline constexpr std::string_view wireName = detail::NameOf<T>();

}  // namespace ruvo
