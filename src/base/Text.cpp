#include "base/Text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>

namespace ruvo {

namespace {

template <class Number, class... Form>
std::string NumberText(Number value, Form... form) {
    std::array<char, 400> buffer;
    auto [end, error] = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, form...);
    return std::string(buffer.data(), end);
}

/// A finite number's digits, without sign and exponent: whole part and fraction.
struct Digits {
    std::string whole;
    std::string fraction;
};

template <class Number>
Digits ExactDigits(Number magnitude) {
    std::string text;
    if constexpr (std::is_floating_point_v<Number>) {
        text = NumberText(magnitude, std::chars_format::fixed);
    } else {
        text = std::to_string(magnitude);
    }
    const std::size_t point = text.find('.');
    if (point == std::string::npos) return {text, ""};
    return {text.substr(0, point), text.substr(point + 1)};
}

/// Cuts the fraction to `places` digits, halves away from zero.
void RoundDigits(Digits& digits, std::size_t places) {
    if (digits.fraction.size() <= places) return;
    const bool up = digits.fraction[places] >= '5';
    digits.fraction.resize(places);
    if (!up) return;
    std::string all = digits.whole + digits.fraction;
    std::size_t i = all.size();
    while (i > 0 && all[i - 1] == '9') all[--i] = '0';
    if (i > 0) {
        ++all[i - 1];
    } else {
        all.insert(all.begin(), '1');
    }
    digits.whole = all.substr(0, all.size() - places);
    digits.fraction = all.substr(all.size() - places);
}

struct NumberPattern {
    std::size_t leastWhole = 1;
    std::size_t leastFraction = 0;
    std::size_t mostFraction = 0;
    bool grouped = false;
    std::string before;
    std::string after;
};

NumberPattern ReadPattern(std::string_view text) {
    NumberPattern pattern;
    const char letter = text.empty() ? '\0' : text.front();
    if (std::string_view("NnFfDd").find(letter) != std::string_view::npos && letter != '\0') {
        const bool whole = letter == 'D' || letter == 'd';
        std::size_t count = whole ? 1 : 2;
        std::from_chars(text.data() + 1, text.data() + text.size(), count);
        count = std::min<std::size_t>(count, 99);
        pattern.grouped = letter == 'N' || letter == 'n';
        if (whole) {
            pattern.leastWhole = count;
        } else {
            pattern.leastFraction = pattern.mostFraction = count;
        }
        return pattern;
    }
    pattern.leastWhole = 0;
    bool afterPoint = false;
    bool begun = false;
    for (char c : text) {
        if (c == '0' || c == '#') {
            begun = true;
            if (afterPoint) {
                ++pattern.mostFraction;
                if (c == '0') pattern.leastFraction = pattern.mostFraction;
            } else if (c == '0' || pattern.leastWhole > 0) {
                ++pattern.leastWhole;
            }
        } else if (c == '.' && !afterPoint) {
            afterPoint = begun = true;
        } else if (c == ',' && begun) {
            pattern.grouped = true;
        } else {
            (begun ? pattern.after : pattern.before) += c;
        }
    }
    return pattern;
}

std::string ShowDigits(Digits digits, bool negative, const NumberPattern& pattern) {
    RoundDigits(digits, pattern.mostFraction);
    while (digits.fraction.size() > pattern.leastFraction && digits.fraction.ends_with('0')) {
        digits.fraction.pop_back();
    }
    digits.fraction.resize(std::max(digits.fraction.size(), pattern.leastFraction), '0');
    digits.whole.erase(0, std::min(digits.whole.find_first_not_of('0'), digits.whole.size()));
    if (digits.whole.size() < pattern.leastWhole) {
        digits.whole.insert(0, pattern.leastWhole - digits.whole.size(), '0');
    }
    const bool isZero =
        (digits.whole + digits.fraction).find_first_not_of('0') == std::string::npos;
    if (pattern.grouped) {
        for (int i = static_cast<int>(digits.whole.size()) - 3; i > 0; i -= 3) {
            digits.whole.insert(static_cast<std::size_t>(i), ",");
        }
    }
    std::string text = negative && !isZero ? "-" : "";
    text += pattern.before + digits.whole;
    if (!digits.fraction.empty()) text += "." + digits.fraction;
    return text + pattern.after;
}

template <class Number>
std::string ShowNumber(Number value, std::string_view pattern) {
    if constexpr (std::is_floating_point_v<Number>) {
        if (std::isnan(value)) return "NaN";
        if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
        if (pattern.empty()) {
            if (value == 0) return "0";
            // A single is shown by the digits that it surely has, so that 0.6f * 100 is 60.
            if constexpr (std::is_same_v<Number, float>) {
                return NumberText(value, std::chars_format::general, 7);
            }
            return NumberText(value);
        }
        return ShowDigits(ExactDigits(std::abs(value)), value < 0, ReadPattern(pattern));
    } else {
        if (pattern.empty()) return std::to_string(value);
        const uint64_t magnitude = value < 0 ? 0 - static_cast<uint64_t>(value) : value;
        return ShowDigits(ExactDigits(magnitude), value < 0, ReadPattern(pattern));
    }
}

/// The length of the valid sequence at the start of `text`, or 0.
std::size_t SequenceLength(std::string_view text) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    if (first < 0x80) return 1;
    const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || text.size() < length) return 0;
    for (std::size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return 0;
    }
    // Overlong forms, surrogates and what lies beyond the last code point.
    if ((first == 0xE0 && byte(1) < 0xA0) || (first == 0xED && byte(1) >= 0xA0) ||
        (first == 0xF0 && byte(1) < 0x90) || (first == 0xF4 && byte(1) >= 0x90)) {
        return 0;
    }
    return length;
}

}  // namespace

std::string TextArgument::Show(std::string_view pattern) const {
    return std::visit(
        [&]<class T>(const T& shown) -> std::string {
            if constexpr (std::is_same_v<T, std::string>) {
                return shown;
            } else {
                return ShowNumber(shown, pattern);
            }
        },
        value);
}

std::string Format(std::string_view text, std::span<const TextArgument> arguments) {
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
            const std::string_view place = text.substr(i + 1, close - i - 1);
            std::size_t index = 0;
            auto [end, error] = std::from_chars(place.data(), place.data() + place.size(), index);
            const std::string_view rest =
                place.substr(static_cast<std::size_t>(end - place.data()));
            if (error == std::errc() && index < arguments.size() &&
                (rest.empty() || rest.front() == ':')) {
                result += arguments[index].Show(rest.empty() ? rest : rest.substr(1));
                i = close + 1;
                continue;
            }
        }
        result += c;
        ++i;
    }
    return result;
}

std::string Format(std::string_view text, std::initializer_list<TextArgument> arguments) {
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
            // One replacement stands for the broken lead byte and the continuations after it.
            length = 1;
            const auto first = static_cast<unsigned char>(text[0]);
            const std::size_t most = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC2 ? 2 : 1;
            while (length < most && length < text.size() &&
                   (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80) {
                ++length;
            }
        }
        text.remove_prefix(length);
    }
    return repaired;
}

char32_t NextCodePoint(std::string_view text, std::size_t& place) {
    const auto first = static_cast<unsigned char>(text[place++]);
    if (first < 0x80) return first;
    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    char32_t codePoint = first & (0x3F >> more);
    for (int i = 0; i < more && place < text.size(); ++i) {
        codePoint = codePoint << 6 | (static_cast<unsigned char>(text[place++]) & 0x3F);
    }
    return codePoint;
}

std::size_t PreviousCodePoint(std::string_view text, std::size_t place) {
    while (place > 0 && (text[--place] & 0xC0) == 0x80) {
    }
    return place;
}

namespace {

constexpr char32_t joiner = 0x200D;

/// From the first to the last one.
using Range = std::pair<char32_t, char32_t>;
/// They belong to the code point before them.
constexpr Range following[] = {
    {joiner, joiner}, {0x20E3, 0x20E3}, {0xFE00, 0xFE0F}, {0x1F3FB, 0x1F3FF}, {0xE0000, 0xE01EF},
};
/// They say where words part, letters join or the writing turns, or fill a place with nothing.
constexpr Range unseen[] = {
    {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160},
    {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x200B, 0x200F}, {0x202A, 0x202E},
    {0x2060, 0x206F}, {0x3164, 0x3164}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0},
};
constexpr Range blanks[] = {
    {0, ' '},         {0x7F, 0xA0},     {0x1680, 0x1680}, {0x2000, 0x200A}, {0x2028, 0x2029},
    {0x202F, 0x202F}, {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000},
};

bool IsAmong(char32_t codePoint, std::span<const Range> ranges) {
    return std::ranges::any_of(ranges, [codePoint](const Range& range) {
        return codePoint >= range.first && codePoint <= range.second;
    });
}

bool IsHalfFlag(char32_t codePoint) {
    return codePoint >= 0x1F1E6 && codePoint <= 0x1F1FF;
}

}  // namespace

std::size_t LetterEnd(std::string_view text, std::size_t place) {
    char32_t last = NextCodePoint(text, place);
    bool isHalfFlag = IsHalfFlag(last);
    for (std::size_t next = place; next < text.size(); place = next) {
        const char32_t codePoint = NextCodePoint(text, next);
        const bool isJoined = last == joiner && codePoint > ' ';
        const bool belongs =
            IsAmong(codePoint, following) || isJoined || (isHalfFlag && IsHalfFlag(codePoint));
        if (!belongs) break;
        isHalfFlag = false;
        last = codePoint;
    }
    return place;
}

std::size_t LetterBefore(std::string_view text, std::size_t place) {
    std::size_t start = 0;
    for (std::size_t end = 0; end < place; end = LetterEnd(text, end)) start = end;
    return start;
}

bool IsInvisible(char32_t codePoint) {
    return IsAmong(codePoint, following) || IsAmong(codePoint, unseen);
}

bool HasVisible(std::string_view text) {
    for (std::size_t place = 0; place < text.size();) {
        const char32_t codePoint = NextCodePoint(text, place);
        if (!IsInvisible(codePoint) && !IsAmong(codePoint, blanks)) return true;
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
        return IsAmong(codePoint, blanks) || IsAmong(codePoint, unseen);
    };
    while (!text.empty()) {
        std::size_t next = 0;
        if (!isBlank(NextCodePoint(text, next))) break;
        text.remove_prefix(next);
    }
    while (!text.empty()) {
        const std::size_t last = PreviousCodePoint(text, text.size());
        std::size_t end = last;
        if (!isBlank(NextCodePoint(text, end))) break;
        text = text.substr(0, last);
    }
    return text;
}

std::optional<int64_t> ReadWholeNumber(std::string_view typed) {
    typed = Trim(typed);
    std::string text;
    for (std::size_t place = 0; place < typed.size();) {
        const char32_t sign = NextCodePoint(typed, place);
        const bool isWideDigit = sign >= U'\uff10' && sign <= U'\uff19';
        AppendCodePoint(text, isWideDigit ? sign - U'\uff10' + U'0' : sign);
    }
    if (text.size() > 1 && text.front() == '+' && text[1] != '-') text.erase(0, 1);
    int64_t number = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string result;
    std::size_t place = 0;
    while (!from.empty()) {
        const std::size_t found = text.find(from, place);
        if (found == std::string_view::npos) break;
        result.append(text.substr(place, found - place)).append(to);
        place = found + from.size();
    }
    return result.append(text.substr(place));
}

}  // namespace ruvo
