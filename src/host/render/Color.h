#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/JsonSerializer.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// An RGBA colour with components from 0 to 1. JSON files specify colours as "#ffcc00" or
/// "#ffcc0080".
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr auto fields = Fields(Field("r", &Color::r), Field("g", &Color::g),
                                          Field("b", &Color::b), Field("a", &Color::a));

    bool operator==(const Color&) const = default;
    Color operator+(Color other) const {
        return {r + other.r, g + other.g, b + other.b, a + other.a};
    }
    Color operator*(float factor) const { return {r * factor, g * factor, b * factor, a * factor}; }
    /// Multiplies the colours component-wise, e.g. to apply a tint.
    Color operator*(Color other) const {
        return {r * other.r, g * other.g, b * other.b, a * other.a};
    }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    /// Clamps the components to [0, 1] and packs them into 32 bits, with red in the lowest byte.
    uint32_t Pack() const;
};

inline constexpr Color white{};

/// Multiplies a packed 32-bit colour by `tint`.
uint32_t Tint(uint32_t packedColor, Color tint);

/// Parses a colour in the format "#rrggbb" or "#rrggbbaa". Returns `std::nullopt` if the text is
/// malformed.
std::optional<Color> ParseColor(std::string_view text);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::Color> {
    static void Read(const Json& json, host::Color& value, const JsonPath& jsonPath);
    static Json Write(const host::Color& value);
};

}  // namespace ruvo
