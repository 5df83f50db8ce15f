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
#include "base/JsonForm.h"
#include "base/OrderedMap.h"

/// JSON to and from every type that has a field table.
namespace ruvo {

/// Parses a text. `source` names it in messages, which tell line and column of a mistake.
Json ParseJson(std::string_view text, std::string_view source);

/// JSON whose members keep the order in which they are written. A name given twice is a mistake.
using OrderedJson = nlohmann::ordered_json;
OrderedJson ParseOrderedJson(std::string_view text, std::string_view source);

/// Reads a whole document into a fresh T.
template <class T>
T ParseJsonAs(std::string_view text, std::string_view source) {
    T value{};
    ReadJson(ParseJson(text, source), value, JsonPlace(source));
    return value;
}

/// One line for the log, without secrets.
template <class T>
std::string DebugText(const T& value) {
    return WriteJson(value, false).dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace ruvo

#include "base/JsonDetail.h"
