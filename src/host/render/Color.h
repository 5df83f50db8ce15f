#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/JsonForm.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// Red, green, blue and alpha from 0 to 1. Templates write "#ffcc00" or "#ffcc0080".
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr auto fields = Fields(Field("r", &Color::r), Field("g", &Color::g),
                                          Field("b", &Color::b), Field("a", &Color::a));

    bool operator==(const Color&) const = default;
    Color operator+(Color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    /// Tints one colour with another.
    Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    /// Four bytes, red first, each limited to its range.
    uint32_t Packed() const;
};

inline constexpr Color white{};

/// A packed colour times another one.
uint32_t Tint(uint32_t packed, Color tint);

/// The colour of "#rrggbb" or "#rrggbbaa"; none when the text is neither.
std::optional<Color> ParseColor(std::string_view text);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonForm<host::Color> {
    static void Read(const Json& json, host::Color& value, const JsonPlace& place);
    static Json Write(const host::Color& value);
};

}  // namespace ruvo
