#include "base/Text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>

namespace ruvo {

namespace {

template <class Number, class... Form>
std::string NumberToString(Number value, Form... format) {
    std::array<char, 400> buffer;
    auto [end, error] =
        std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, format...);
    return std::string(buffer.data(), end);
}

/// The decimal digits of a finite number, without its sign.
struct Digits {
    std::string integer;
    std::string fraction;
};

template <class Number>
Digits GetDigits(Number magnitude) {
    std::string text;
    if constexpr (std::is_floating_point_v<Number>) {
        text = NumberToString(magnitude, std::chars_format::fixed);
    } else {
        text = std::to_string(magnitude);
    }
    const std::size_t point = text.find('.');
    if (point == std::string::npos) return {text, ""};
    return {text.substr(0, point), text.substr(point + 1)};
}

/// Rounds the fraction to `places` digits, with ties away from zero.
void RoundDigits(Digits& digits, std::size_t places) {
    if (digits.fraction.size() <= places) return;
    const bool roundsUp = digits.fraction[places] >= '5';
    digits.fraction.resize(places);
    if (!roundsUp) return;
    std::string allDigits = digits.integer + digits.fraction;
    std::size_t i = allDigits.size();
    while (i > 0 && allDigits[i - 1] == '9') allDigits[--i] = '0';
    if (i > 0) {
        ++allDigits[i - 1];
    } else {
        allDigits.insert(allDigits.begin(), '1');
    }
    digits.integer = allDigits.substr(0, allDigits.size() - places);
    digits.fraction = allDigits.substr(allDigits.size() - places);
}

struct NumberPattern {
    std::size_t minIntegerDigits = 1;
    std::size_t minDecimals = 0;
    std::size_t maxDecimals = 0;
    bool isGrouped = false;
    std::string prefix;
    std::string suffix;
};

NumberPattern ParsePattern(std::string_view text) {
    NumberPattern pattern;
    const char specifier = text.empty() ? '\0' : text.front();
    if (std::string_view("NnFfDd").find(specifier) != std::string_view::npos && specifier != '\0') {
        const bool isInteger = specifier == 'D' || specifier == 'd';
        std::size_t count = isInteger ? 1 : 2;
        std::from_chars(text.data() + 1, text.data() + text.size(), count);
        count = std::min<std::size_t>(count, 99);
        pattern.isGrouped = specifier == 'N' || specifier == 'n';
        if (isInteger) {
            pattern.minIntegerDigits = count;
        } else {
            pattern.minDecimals = pattern.maxDecimals = count;
        }
        return pattern;
    }
    pattern.minIntegerDigits = 0;
    bool isAfterPoint = false;
    bool hasDigits = false;
    for (char c : text) {
        if (c == '0' || c == '#') {
            hasDigits = true;
            if (isAfterPoint) {
                ++pattern.maxDecimals;
                if (c == '0') pattern.minDecimals = pattern.maxDecimals;
            } else if (c == '0' || pattern.minIntegerDigits > 0) {
                ++pattern.minIntegerDigits;
            }
        } else if (c == '.' && !isAfterPoint) {
            isAfterPoint = hasDigits = true;
        } else if (c == ',' && hasDigits) {
            pattern.isGrouped = true;
        } else {
            (hasDigits ? pattern.suffix : pattern.prefix) += c;
        }
    }
    return pattern;
}

std::string FormatDigits(Digits digits, bool isNegative, const NumberPattern& pattern) {
    RoundDigits(digits, pattern.maxDecimals);
    while (digits.fraction.size() > pattern.minDecimals && digits.fraction.ends_with('0')) {
        digits.fraction.pop_back();
    }
    digits.fraction.resize(std::max(digits.fraction.size(), pattern.minDecimals), '0');
    digits.integer.erase(0, std::min(digits.integer.find_first_not_of('0'), digits.integer.size()));
    if (digits.integer.size() < pattern.minIntegerDigits) {
        digits.integer.insert(0, pattern.minIntegerDigits - digits.integer.size(), '0');
    }
    const bool isZero =
        (digits.integer + digits.fraction).find_first_not_of('0') == std::string::npos;
    if (pattern.isGrouped) {
        for (int i = static_cast<int>(digits.integer.size()) - 3; i > 0; i -= 3) {
            digits.integer.insert(static_cast<std::size_t>(i), ",");
        }
    }
    std::string text = isNegative && !isZero ? "-" : "";
    text += pattern.prefix + digits.integer;
    if (!digits.fraction.empty()) text += "." + digits.fraction;
    return text + pattern.suffix;
}

template <class Number>
std::string FormatNumber(Number value, std::string_view pattern) {
    if constexpr (std::is_floating_point_v<Number>) {
        if (std::isnan(value)) return "NaN";
        if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
        if (pattern.empty()) {
            if (value == 0) return "0";
            // Uses seven significant digits, so that 0.6f * 100 is shown as 60.
            if constexpr (std::is_same_v<Number, float>) {
                return NumberToString(value, std::chars_format::general, 7);
            }
            return NumberToString(value);
        }
        return FormatDigits(GetDigits(std::abs(value)), value < 0, ParsePattern(pattern));
    } else {
        if (pattern.empty()) return std::to_string(value);
        const uint64_t magnitude = value < 0 ? 0 - static_cast<uint64_t>(value) : value;
        return FormatDigits(GetDigits(magnitude), value < 0, ParsePattern(pattern));
    }
}

/// Returns the length of the valid UTF-8 sequence at the start of `text`, or 0.
std::size_t SequenceLength(std::string_view text) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    if (first < 0x80) return 1;
    const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || text.size() < length) return 0;
    for (std::size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return 0;
    }
    // Rejects overlong encodings, surrogates, and values above U+10FFFF.
    if ((first == 0xE0 && byte(1) < 0xA0) || (first == 0xED && byte(1) >= 0xA0) ||
        (first == 0xF0 && byte(1) < 0x90) || (first == 0xF4 && byte(1) >= 0x90)) {
        return 0;
    }
    return length;
}

}  // namespace

std::string FormatArgument::Show(std::string_view pattern) const {
    return std::visit(
        [&]<class T>(const T& shown) -> std::string {
            if constexpr (std::is_same_v<T, std::string>) {
                return shown;
            } else {
                return FormatNumber(shown, pattern);
            }
        },
        value);
}

std::string Format(std::string_view text, std::span<const FormatArgument> arguments) {
    std::string result;
    std::size_t i = 0;
    while (i < text.size()) {
        const char c = text[i];
        if ((c == '{' || c == '}') && i + 1 < text.size() && text[i + 1] == c) {
            result += c;
            i += 2;
            continue;
        }
        const std::size_t close = c == '{' ? text.find('}', i) : std::string_view::npos;
        if (close != std::string_view::npos) {
            const std::string_view placeholder = text.substr(i + 1, close - i - 1);
            std::size_t index = 0;
            auto [end, error] =
                std::from_chars(placeholder.data(), placeholder.data() + placeholder.size(), index);
            const std::string_view patternSuffix =
                placeholder.substr(static_cast<std::size_t>(end - placeholder.data()));
            if (error == std::errc() && index < arguments.size() &&
                (patternSuffix.empty() || patternSuffix.front() == ':')) {
                result += arguments[index].Show(patternSuffix.empty() ? patternSuffix
                                                                      : patternSuffix.substr(1));
                i = close + 1;
                continue;
            }
        }
        result += c;
        ++i;
    }
    return result;
}

std::string Format(std::string_view text, std::initializer_list<FormatArgument> arguments) {
    return Format(text, std::span(arguments.begin(), arguments.size()));
}

bool IsValidUtf8(std::string_view text) {
    while (!text.empty()) {
        const std::size_t length = SequenceLength(text);
        if (length == 0) return false;
        text.remove_prefix(length);
    }
    return true;
}

std::string RepairUtf8(std::string_view text) {
    std::string repaired;
    repaired.reserve(text.size());
    while (!text.empty()) {
        std::size_t length = SequenceLength(text);
        if (length > 0) {
            repaired.append(text.substr(0, length));
        } else {
            repaired += "\uFFFD";
            // A single U+FFFD replaces the invalid lead byte and its continuation bytes.
            length = 1;
            const auto first = static_cast<unsigned char>(text[0]);
            const std::size_t maxLength = first >= 0xF0   ? 4
                                          : first >= 0xE0 ? 3
                                          : first >= 0xC2 ? 2
                                                          : 1;
            while (length < maxLength && length < text.size() &&
                   (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80) {
                ++length;
            }
        }
        text.remove_prefix(length);
    }
    return repaired;
}

char32_t ReadCodePoint(std::string_view text, std::size_t& position) {
    const auto first = static_cast<unsigned char>(text[position++]);
    if (first < 0x80) return first;
    const int continuationCount = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    char32_t codePoint = first & (0x3F >> continuationCount);
    for (int i = 0; i < continuationCount && position < text.size(); ++i) {
        codePoint = codePoint << 6 | (static_cast<unsigned char>(text[position++]) & 0x3F);
    }
    return codePoint;
}

std::size_t PreviousCodePointStart(std::string_view text, std::size_t position) {
    while (position > 0 && (text[--position] & 0xC0) == 0x80) {
    }
    return position;
}

namespace {

constexpr char32_t joiner = 0x200D;

/// An inclusive range of code points.
using Range = std::pair<char32_t, char32_t>;
/// Code points that extend the preceding character, such as variation selectors and skin tones.
constexpr Range extenders[] = {
    {joiner, joiner}, {0x20E3, 0x20E3}, {0xFE00, 0xFE0F}, {0x1F3FB, 0x1F3FF}, {0xE0000, 0xE01EF},
};
/// Invisible code points, such as soft hyphens, joiners, bidirectional formatting characters and
/// fillers.
constexpr Range invisibleRanges[] = {
    {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160},
    {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x200B, 0x200F}, {0x202A, 0x202E},
    {0x2060, 0x206F}, {0x3164, 0x3164}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0},
};
constexpr Range blankRanges[] = {
    {0, ' '},         {0x7F, 0xA0},     {0x1680, 0x1680}, {0x2000, 0x200A}, {0x2028, 0x2029},
    {0x202F, 0x202F}, {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000},
};

bool IsInRanges(char32_t codePoint, std::span<const Range> ranges) {
    return std::ranges::any_of(ranges, [codePoint](const Range& range) {
        return codePoint >= range.first && codePoint <= range.second;
    });
}

bool IsRegionalIndicator(char32_t codePoint) {
    return codePoint >= 0x1F1E6 && codePoint <= 0x1F1FF;
}

}  // namespace

std::size_t CharacterEnd(std::string_view text, std::size_t position) {
    char32_t last = ReadCodePoint(text, position);
    bool isHalfFlag = IsRegionalIndicator(last);
    for (std::size_t next = position; next < text.size(); position = next) {
        const char32_t codePoint = ReadCodePoint(text, next);
        const bool isJoined = last == joiner && codePoint > ' ';
        const bool isSameCharacter = IsInRanges(codePoint, extenders) || isJoined ||
                                     (isHalfFlag && IsRegionalIndicator(codePoint));
        if (!isSameCharacter) break;
        isHalfFlag = false;
        last = codePoint;
    }
    return position;
}

std::size_t PreviousCharacterStart(std::string_view text, std::size_t position) {
    std::size_t start = 0;
    for (std::size_t end = 0; end < position; end = CharacterEnd(text, end)) start = end;
    return start;
}

bool IsInvisible(char32_t codePoint) {
    return IsInRanges(codePoint, extenders) || IsInRanges(codePoint, invisibleRanges);
}

bool HasVisibleCharacters(std::string_view text) {
    for (std::size_t position = 0; position < text.size();) {
        const char32_t codePoint = ReadCodePoint(text, position);
        if (!IsInvisible(codePoint) && !IsInRanges(codePoint, blankRanges)) return true;
    }
    return false;
}

void AppendCodePoint(std::string& text, char32_t codePoint) {
    const auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (codePoint < 0x80) {
        add(codePoint);
    } else if (codePoint < 0x800) {
        add(0xC0 | codePoint >> 6);
        add(0x80 | (codePoint & 0x3F));
    } else if (codePoint < 0x10000) {
        add(0xE0 | codePoint >> 12);
        add(0x80 | (codePoint >> 6 & 0x3F));
        add(0x80 | (codePoint & 0x3F));
    } else {
        add(0xF0 | codePoint >> 18);
        add(0x80 | (codePoint >> 12 & 0x3F));
        add(0x80 | (codePoint >> 6 & 0x3F));
        add(0x80 | (codePoint & 0x3F));
    }
}

int Utf16Length(std::string_view text) {
    int length = 0;
    for (char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if ((byte & 0xC0) != 0x80) length += byte >= 0xF0 ? 2 : 1;
    }
    return length;
}

std::string_view Trim(std::string_view text) {
    const auto isBlank = [](char32_t codePoint) {
        return IsInRanges(codePoint, blankRanges) || IsInRanges(codePoint, invisibleRanges);
    };
    while (!text.empty()) {
        std::size_t next = 0;
        if (!isBlank(ReadCodePoint(text, next))) break;
        text.remove_prefix(next);
    }
    while (!text.empty()) {
        const std::size_t last = PreviousCodePointStart(text, text.size());
        std::size_t end = last;
        if (!isBlank(ReadCodePoint(text, end))) break;
        text = text.substr(0, last);
    }
    return text;
}

std::optional<int64_t> ParseInteger(std::string_view input) {
    input = Trim(input);
    std::string text;
    for (std::size_t position = 0; position < input.size();) {
        const char32_t codePoint = ReadCodePoint(input, position);
        const bool isWideDigit = codePoint >= U'\uff10' && codePoint <= U'\uff19';
        AppendCodePoint(text, isWideDigit ? codePoint - U'\uff10' + U'0' : codePoint);
    }
    if (text.size() > 1 && text.front() == '+' && text[1] != '-') text.erase(0, 1);
    int64_t number = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string result;
    std::size_t position = 0;
    while (!from.empty()) {
        const std::size_t found = text.find(from, position);
        if (found == std::string_view::npos) break;
        result.append(text.substr(position, found - position)).append(to);
        position = found + from.size();
    }
    return result.append(text.substr(position));
}

}  // namespace ruvo
