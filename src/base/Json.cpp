#include "base/Json.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace ruvo {

namespace {

std::string Describe(const Json& json) {
    if (json.is_null()) return "null";
    if (json.is_object()) return "an object";
    if (json.is_array()) return "an array of length " + std::to_string(json.size());
    return json.dump(-1, ' ', false, Json::error_handler_t::replace);
}

/// Returns the maximum nesting depth of arrays and objects.
int GetNestingDepth(std::string_view text) {
    int depth = 0, deepest = 0;
    bool isQuoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') {
            isQuoted = !isQuoted;
        } else if (isQuoted) {
            if (c == '\\') ++i;
        } else if (c == '[' || c == '{') {
            deepest = std::max(deepest, ++depth);
        } else if (c == ']' || c == '}') {
            --depth;
        }
    }
    return deepest;
}

template <class AnyJson>
AnyJson Parse(std::string_view text, std::string_view source,
              const typename AnyJson::parser_callback_t& filter = nullptr) {
    // Limits the recursion depth of `ReadJson`.
    constexpr int maxDepth = 200;
    if (GetNestingDepth(text) > maxDepth) JsonPath(source).Fail("nested too deeply");
    try {
        return AnyJson::parse(text, filter);
    } catch (const Json::parse_error& error) {
        const std::size_t end = std::min(text.size(), error.byte > 0 ? error.byte - 1 : 0);
        const std::string_view before = text.substr(0, end);
        const auto line = std::count(before.begin(), before.end(), '\n') + 1;
        const std::size_t lineStart = before.rfind('\n');
        const std::size_t column = end - (lineStart == before.npos ? 0 : lineStart + 1) + 1;
        std::string problem = error.what();
        // Strips the library's prefix, which repeats the position and ends at the first ": ".
        const std::size_t cut = problem.find(": ");
        if (cut != std::string::npos) problem = problem.substr(cut + 2);
        throw MalformedDataError(std::string(source) + ":" + std::to_string(line) + ":" +
                                 std::to_string(column) + ": " + problem);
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
                JsonPath(source).Fail("duplicate member " + parsed.dump());
            }
            return true;
        });
}

std::string JsonPath::Text() const {
    if (!parent) return std::string(name);
    const std::string before = parent->Text();
    if (name.empty()) return before + "[" + std::to_string(index) + "]";
    return before + (parent->parent ? "." : ": ") + std::string(name);
}

void JsonPath::FailExpecting(std::string_view expected, const Json& found) const {
    Fail("expected " + std::string(expected) + ", found " + Describe(found));
}

void JsonPath::Fail(std::string_view problem) const {
    throw MalformedDataError(Text() + ": " + std::string(problem));
}

int64_t detail::ReadInteger(const Json& json, int64_t min, int64_t max, const JsonPath& jsonPath) {
    const bool tooLarge = json.is_number_unsigned() && json.get<uint64_t>() > INT64_MAX;
    if (!json.is_number_integer() || tooLarge || json.get<int64_t>() < min ||
        json.get<int64_t>() > max) {
        jsonPath.FailExpecting(
            "an integer from " + std::to_string(min) + " to " + std::to_string(max), json);
    }
    return json.get<int64_t>();
}

std::size_t detail::ReadName(const Json& json, std::span<const char* const> names,
                             const JsonPath& jsonPath) {
    const auto found = json.is_string()
                           ? std::ranges::find(names, json.get_ref<const std::string&>())
                           : names.end();
    if (found == names.end()) {
        std::string known;
        for (const char* name : names) known += (known.empty() ? "" : ", ") + std::string(name);
        jsonPath.FailExpecting("one of " + known, json);
    }
    return static_cast<std::size_t>(found - names.begin());
}

double detail::ReadDouble(const Json& json, const JsonPath& jsonPath) {
    if (!json.is_number()) jsonPath.FailExpecting("a number", json);
    return json.get<double>();
}

}  // namespace ruvo
