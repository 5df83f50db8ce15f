#include "base/Json.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace ruvo {

namespace {

std::string Describe(const Json& json) {
    if (json.is_null()) return "nothing";
    if (json.is_object()) return "an object";
    if (json.is_array()) return "a list of " + std::to_string(json.size());
    return json.dump(-1, ' ', false, Json::error_handler_t::replace);
}

/// How many lists and objects stand in each other.
int DepthOf(std::string_view text) {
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
    // Whoever reads it calls itself for each level.
    constexpr int deepest = 200;
    if (DepthOf(text) > deepest) JsonPlace(source).Fail("it is nested too deeply");
    try {
        return AnyJson::parse(text, filter);
    } catch (const Json::parse_error& error) {
        const std::size_t end = std::min(text.size(), error.byte > 0 ? error.byte - 1 : 0);
        const std::string_view before = text.substr(0, end);
        const auto line = std::count(before.begin(), before.end(), '\n') + 1;
        const std::size_t lineStart = before.rfind('\n');
        const std::size_t column = end - (lineStart == before.npos ? 0 : lineStart + 1) + 1;
        std::string problem = error.what();
        // The library repeats the place in its own way before the last ": ".
        const std::size_t cut = problem.find(": ");
        if (cut != std::string::npos) problem = problem.substr(cut + 2);
        throw MalformedData(std::string(source) + ":" + std::to_string(line) + ":" +
                            std::to_string(column) + ": " + problem);
    } catch (const Json::out_of_range& error) {
        // A number that no real can hold. The message shows it, but not its place.
        throw MalformedData(std::string(source) + ": " + error.what());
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
                JsonPlace(source).Fail(parsed.dump() + " is given twice in one object");
            }
            return true;
        });
}

std::string JsonPlace::Text() const {
    if (!parent) return std::string(name);
    const std::string before = parent->Text();
    if (name.empty()) return before + "[" + std::to_string(index) + "]";
    return before + (parent->parent ? "." : ": ") + std::string(name);
}

void JsonPlace::Expected(std::string_view expected, const Json& found) const {
    Fail("expected " + std::string(expected) + ", found " + Describe(found));
}

void JsonPlace::Fail(std::string_view problem) const {
    throw MalformedData(Text() + ": " + std::string(problem));
}

int64_t detail::ReadWhole(const Json& json, int64_t least, int64_t most, const JsonPlace& place) {
    const bool tooLarge = json.is_number_unsigned() && json.get<uint64_t>() > INT64_MAX;
    if (!json.is_number_integer() || tooLarge || json.get<int64_t>() < least ||
        json.get<int64_t>() > most) {
        place.Expected(
            "a whole number from " + std::to_string(least) + " to " + std::to_string(most), json);
    }
    return json.get<int64_t>();
}

std::size_t detail::ReadName(const Json& json, std::span<const char* const> names,
                             const JsonPlace& place) {
    const auto found = json.is_string()
                           ? std::ranges::find(names, json.get_ref<const std::string&>())
                           : names.end();
    if (found == names.end()) {
        std::string known;
        for (const char* name : names) known += (known.empty() ? "" : ", ") + std::string(name);
        place.Expected("one of " + known, json);
    }
    return static_cast<std::size_t>(found - names.begin());
}

double detail::ReadReal(const Json& json, const JsonPlace& place) {
    if (!json.is_number()) place.Expected("a number", json);
    return json.get<double>();
}

}  // namespace ruvo
