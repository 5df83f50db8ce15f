#pragma once

#include <optional>
#include <string_view>

namespace ruvo::host {

/// From 0 to 1 each.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    /// Reads "#rrggbb" or "#rrggbbaa".
    static std::optional<Color> FromHtml(std::string_view text);

    bool operator==(const Color&) const = default;
};

}  // namespace ruvo::host
