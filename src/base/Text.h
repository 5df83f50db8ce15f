#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace ruvo {

/// An argument for `Format`: a number or a string.
class FormatArgument {
public:
    template <std::integral Whole>
    FormatArgument(Whole value) : value(static_cast<int64_t>(value)) {}
    /// Creates an argument from a `float`. By default, it is formatted with up to seven significant
    /// digits.
    FormatArgument(float value) : value(value) {}
    FormatArgument(double value) : value(value) {}
    FormatArgument(std::string value) : value(std::move(value)) {}
    FormatArgument(std::string_view value) : value(std::string(value)) {}
    FormatArgument(const char* value) : value(std::string(value)) {}

    /// Formats the value with a number pattern, such as "00", "0.##" or "#,0". "F2" means two
    /// decimal places, "N2" adds thousands separators, and "D2" means at least two digits. Without
    /// a pattern, uses the shortest representation. Strings ignore the pattern.
    std::string Show(std::string_view pattern = {}) const;

private:
    std::variant<int64_t, float, double, std::string> value;
};

/// Replaces placeholders, such as "{0}", "{1:00}" and "{0:N0}", with the arguments. Placeholders
/// without an argument are left unchanged. "{{" and "}}" are escaped braces. The result is
/// locale-independent.
std::string Format(std::string_view text, std::span<const FormatArgument> arguments);
std::string Format(std::string_view text, std::initializer_list<FormatArgument> arguments);

template <class... Arguments>
    requires(std::convertible_to<Arguments, FormatArgument> && ...)
std::string Format(std::string_view text, const Arguments&... arguments) {
    return Format(text, std::initializer_list<FormatArgument>{FormatArgument(arguments)...});
}

/// Replaces each invalid UTF-8 sequence with U+FFFD.
std::string RepairUtf8(std::string_view text);
bool IsValidUtf8(std::string_view text);

/// Returns the code point at `position` and advances `position` past it. The text must be valid
/// UTF-8.
char32_t ReadCodePoint(std::string_view text, std::size_t& position);
/// Returns the start of the code point before `position`, or 0 if there is none.
std::size_t PreviousCodePointStart(std::string_view text, std::size_t position);
/// Returns the end of the character that starts at `position`. An emoji sequence, such as a flag,
/// is a single character. Combining accents are separate characters.
std::size_t CharacterEnd(std::string_view text, std::size_t position);
/// Returns the start of the character before `position` (see `CharacterEnd`), or 0 if there is
/// none.
std::size_t PreviousCharacterStart(std::string_view text, std::size_t position);
/// Returns true if a code point is invisible on its own, such as a joiner or a variation selector.
bool IsInvisible(char32_t codePoint);
/// Returns true if the text contains visible characters. The text must be valid UTF-8.
bool HasVisibleCharacters(std::string_view text);
void AppendCodePoint(std::string& text, char32_t codePoint);

/// Returns the length in UTF-16 code units, the unit used for all text length limits.
int Utf16Length(std::string_view text);

/// Removes leading and trailing whitespace and invisible characters.
std::string_view Trim(std::string_view text);

/// Parses an integer entered by the player. Accepts surrounding whitespace, a sign and full-width
/// digits.
std::optional<int64_t> ParseInteger(std::string_view input);

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

}  // namespace ruvo
