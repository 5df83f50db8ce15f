#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/JsonSerializer.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// An RGBA colour with components from 0 to 1. Templates specify it as "#ffcc00" or "#ffcc0080".
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr auto fields = Fields(Field("r", &Color::r), Field("g", &Color::g),
                                          Field("b", &Color::b), Field("a", &Color::a));

    bool operator==(const Color&) const = default;
    Color operator+(Color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    /// Multiplies the components, e.g. to tint a colour.
    Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    /// Packs the clamped components into four bytes, with red in the lowest byte.
    uint32_t Packed() const;
};

inline constexpr Color white{};

/// Multiplies a packed colour by `tint`.
uint32_t Tint(uint32_t packed, Color tint);

/// Parses "#rrggbb" or "#rrggbbaa". Returns `std::nullopt` for any other text.
std::optional<Color> ParseColor(std::string_view text);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::Color> {
    static void Read(const Json& json, host::Color& value, const JsonPath& jsonPath);
    static Json Write(const host::Color& value);
};

}  // namespace ruvo
