#include "host/render/Color.h"

#include <charconv>
#include <cstdint>

namespace ruvo::host {

std::optional<Color> Color::FromHtml(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return std::nullopt;
    uint32_t bits = 0;
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data() + 1, end, bits, 16);
    if (error != std::errc() || stop != end) return std::nullopt;
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    const auto part = [&](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255.0f; };
    return Color{part(24), part(16), part(8), part(0)};
}

}  // namespace ruvo::host
