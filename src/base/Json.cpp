#include "base/Json.h"

#include <cmath>

namespace ruvo {

namespace {

std::string Describe(const Json& json) {
    if (json.is_null()) return "nothing";
    if (json.is_object()) return "an object";
    if (json.is_array()) return "a list of " + std::to_string(json.size());
    return json.dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace

Json ParseJson(std::string_view text, std::string_view source) {
    try {
        return Json::parse(text);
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
    }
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

double detail::ReadReal(const Json& json, const JsonPlace& place) {
    if (!json.is_number()) place.Expected("a number", json);
    return json.get<double>();
}

}  // namespace ruvo
