#include "host/render/Color.h"

#include <algorithm>
#include <charconv>
#include <cstdio>

#include "base/Json.h"
#include "base/Numbers.h"

namespace ruvo::host {

namespace {

uint32_t ToByte(float component) {
    return RoundHalfAway<uint32_t>(std::clamp(component, 0.0f, 1.0f) * 255);
}

}  // namespace

uint32_t Color::Pack() const {
    return ToByte(r) | ToByte(g) << 8 | ToByte(b) << 16 | ToByte(a) << 24;
}

uint32_t Tint(uint32_t packedColor, Color tint) {
    const auto component = [&](int shift) {
        return static_cast<float>(packedColor >> shift & 0xff) / 255;
    };
    return (Color{component(0), component(8), component(16), component(24)} * tint).Pack();
}

std::optional<Color> ParseColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return std::nullopt;
    uint32_t number = 0;
    const char* const end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, number, 16).ptr != end) return std::nullopt;
    if (text.size() == 7) number = number << 8 | 0xff;
    const auto component = [&](int shift) {
        return static_cast<float>(number >> shift & 0xff) / 255;
    };
    return Color{component(24), component(16), component(8), component(0)};
}

}  // namespace ruvo::host

namespace ruvo {

void JsonSerializer<host::Color>::Read(const Json& json, host::Color& value,
                                       const JsonPath& jsonPath) {
    const auto color =
        json.is_string() ? host::ParseColor(json.get_ref<const std::string&>()) : std::nullopt;
    if (!color) jsonPath.ThrowMismatch("a colour such as \"#ffcc00\"", json);
    value = *color;
}

Json JsonSerializer<host::Color>::Write(const host::Color& value) {
    const uint32_t packed = value.Pack();
    char text[10];
    std::snprintf(text, sizeof text, "#%02x%02x%02x%02x", packed & 0xff, packed >> 8 & 0xff,
                  packed >> 16 & 0xff, packed >> 24);
    return text;
}

}  // namespace ruvo
