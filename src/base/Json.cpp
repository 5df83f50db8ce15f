#include "base/Json.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace ruvo {

namespace {

std::string DescribeValue(const Json& json) {
    if (json.is_null()) return "null";
    if (json.is_object()) return "an object";
    if (json.is_array()) return "an array of length " + std::to_string(json.size());
    return json.dump(-1, ' ', false, Json::error_handler_t::replace);
}

/// Returns the maximum nesting depth of arrays and objects.
int GetNestingDepth(std::string_view text) {
    int depth = 0, maxDepth = 0;
    bool isQuoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') {
            isQuoted = !isQuoted;
        } else if (isQuoted) {
            if (c == '\\') ++i;
        } else if (c == '[' || c == '{') {
            maxDepth = std::max(maxDepth, ++depth);
        } else if (c == ']' || c == '}') {
            --depth;
        }
    }
    return maxDepth;
}

template <class AnyJson>
AnyJson Parse(std::string_view text, std::string_view source,
              const typename AnyJson::parser_callback_t& filter = nullptr) {
    // Limits the recursion depth of `ReadJson`.
    constexpr int maxDepth = 200;
    if (GetNestingDepth(text) > maxDepth) JsonPath(source).ThrowError("nested too deeply");
    try {
        return AnyJson::parse(text, filter);
    } catch (const Json::parse_error& error) {
        const std::size_t end = std::min(text.size(), error.byte > 0 ? error.byte - 1 : 0);
        const std::string_view precedingText = text.substr(0, end);
        const auto line = std::count(precedingText.begin(), precedingText.end(), '\n') + 1;
        const std::size_t lineStart = precedingText.rfind('\n');
        const std::size_t column = end - (lineStart == precedingText.npos ? 0 : lineStart + 1) + 1;
        std::string message = error.what();
        // Strips the library's prefix, which repeats the position and ends at the first ": ".
        const std::size_t prefixEnd = message.find(": ");
        if (prefixEnd != std::string::npos) message = message.substr(prefixEnd + 2);
        throw MalformedDataError(std::string(source) + ":" + std::to_string(line) + ":" +
                                 std::to_string(column) + ": " + message);
    } catch (const Json::out_of_range& error) {
        // A number is out of range for a double. The library's message contains the number, but not
        // its position.
        throw MalformedDataError(std::string(source) + ": " + error.what());
    }
}

}  // namespace

Json ParseJson(std::string_view text, std::string_view source) {
    return Parse<Json>(text, source);
}

OrderedJson ParseOrderedJson(std::string_view text, std::string_view source) {
    std::vector<std::set<std::string>> names;
    return Parse<OrderedJson>(
        text, source, [&](int, OrderedJson::parse_event_t event, OrderedJson& parsed) {
            using Event = OrderedJson::parse_event_t;
            if (event == Event::object_start) names.emplace_back();
            if (event == Event::object_end) names.pop_back();
            if (event == Event::key && !names.back().insert(parsed.get<std::string>()).second) {
                JsonPath(source).ThrowError("duplicate member " + parsed.dump());
            }
            return true;
        });
}

std::string JsonPath::Text() const {
    if (!parent) return std::string(name);
    const std::string parentText = parent->Text();
    if (name.empty()) return parentText + "[" + std::to_string(index) + "]";
    return parentText + (parent->parent ? "." : ": ") + std::string(name);
}

void JsonPath::ThrowMismatch(std::string_view expected, const Json& actual) const {
    ThrowError("expected " + std::string(expected) + ", found " + DescribeValue(actual));
}

void JsonPath::ThrowError(std::string_view message) const {
    throw MalformedDataError(Text() + ": " + std::string(message));
}

int64_t detail::ReadInteger(const Json& json, int64_t min, int64_t max, const JsonPath& jsonPath) {
    const bool tooLarge = json.is_number_unsigned() && json.get<uint64_t>() > INT64_MAX;
    if (!json.is_number_integer() || tooLarge || json.get<int64_t>() < min ||
        json.get<int64_t>() > max) {
        jsonPath.ThrowMismatch(
            "an integer from " + std::to_string(min) + " to " + std::to_string(max), json);
    }
    return json.get<int64_t>();
}

std::size_t detail::ReadEnumIndex(const Json& json, std::span<const char* const> names,
                                  const JsonPath& jsonPath) {
    const auto found = json.is_string()
                           ? std::ranges::find(names, json.get_ref<const std::string&>())
                           : names.end();
    if (found == names.end()) {
        std::string knownNames;
        for (const char* name : names)
            knownNames += (knownNames.empty() ? "" : ", ") + std::string(name);
        jsonPath.ThrowMismatch("one of " + knownNames, json);
    }
    return static_cast<std::size_t>(found - names.begin());
}

double detail::ReadDouble(const Json& json, const JsonPath& jsonPath) {
    if (!json.is_number()) jsonPath.ThrowMismatch("a number", json);
    return json.get<double>();
}

}  // namespace ruvo
