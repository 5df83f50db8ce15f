#pragma once

#include <array>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

#include "base/Errors.h"
#include "base/JsonSerializer.h"
#include "base/OrderedMap.h"

/// Functions that convert between JSON and types with a field table.
namespace ruvo {

/// Parses a JSON document. Throws `MalformedDataError` if the text isn't valid JSON. `source` names
/// the document in error messages.
Json ParseJson(std::string_view text, std::string_view source);

/// JSON that preserves the order of object members. `ParseOrderedJson` throws `MalformedDataError`
/// if an object contains duplicate names.
using OrderedJson = nlohmann::ordered_json;
OrderedJson ParseOrderedJson(std::string_view text, std::string_view source);

/// Parses a JSON document and converts it to a T.
template <class T>
T ParseJsonAs(std::string_view text, std::string_view source) {
    T value{};
    ReadJson(ParseJson(text, source), value, JsonPath(source));
    return value;
}

/// Returns the value as single-line JSON for logging. Omits secret fields.
template <class T>
std::string DebugText(const T& value) {
    return WriteJson(value, false).dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace ruvo

#include "base/JsonDetail.h"
