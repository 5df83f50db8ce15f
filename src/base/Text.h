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

/// A value that a place in a text can show.
class TextArgument {
public:
    template <std::integral Whole>
    TextArgument(Whole value) : value(static_cast<int64_t>(value)) {}
    /// A single shows its seven significant digits, not those of its double.
    TextArgument(float value) : value(value) {}
    TextArgument(double value) : value(value) {}
    TextArgument(std::string value) : value(std::move(value)) {}
    TextArgument(std::string_view value) : value(std::string(value)) {}
    TextArgument(const char* value) : value(std::string(value)) {}

    /// The value in a number pattern: "00", "0.##", "#,0", or "N" or "F" with the digits after the
    /// point, or "D" with the least number of digits. No pattern gives the shortest form. Texts
    /// ignore the pattern.
    std::string Show(std::string_view pattern = {}) const;

private:
    std::variant<int64_t, float, double, std::string> value;
};

/// Fills the places of a text: "{0}", "{1:00}", "{0:N0}". A place without an argument stays as it
/// is written; "{{" and "}}" stand for single braces. The same in every locale.
std::string Format(std::string_view text, std::span<const TextArgument> arguments);
std::string Format(std::string_view text, std::initializer_list<TextArgument> arguments);

template <class... Arguments>
    requires(std::convertible_to<Arguments, TextArgument> && ...)
std::string Format(std::string_view text, const Arguments&... arguments) {
    return Format(text, std::initializer_list<TextArgument>{TextArgument(arguments)...});
}

/// UTF-8 with every bad sequence replaced by U+FFFD.
std::string RepairUtf8(std::string_view text);
bool IsValidUtf8(std::string_view text);

/// Reads the code point at `place` and moves behind it. The text must be valid.
char32_t NextCodePoint(std::string_view text, std::size_t& place);
/// Where the code point before `place` begins; 0 at the start of the text.
std::size_t PreviousCodePoint(std::string_view text, std::size_t place);
/// Where the letter that begins at `place` ends, with all that is joined to it: an emoji's colour,
/// the other half of a flag, the rest of a family.
std::size_t LetterEnd(std::string_view text, std::size_t place);
/// Where the letter before `place` begins.
std::size_t LetterBefore(std::string_view text, std::size_t place);
/// Whether a code point only changes others, joins them or tells how to write them.
bool IsInvisible(char32_t codePoint);
/// Whether there is anything to see in a text. It must be valid.
bool HasVisible(std::string_view text);
void AppendCodePoint(std::string& text, char32_t codePoint);

/// The length in UTF-16 units, by which texts are limited.
int Utf16Length(std::string_view text);

/// Without the blanks and the signs that nobody sees around it, which come along when somebody
/// copies.
std::string_view Trim(std::string_view text);

/// A whole number as players type it: with blanks around it and a sign, also in the digits of East
/// Asian keyboards.
std::optional<int64_t> ReadWholeNumber(std::string_view typed);

/// Replaces every occurrence of `from`.
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

}  // namespace ruvo
