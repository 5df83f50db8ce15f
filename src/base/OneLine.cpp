#include "base/OneLine.h"

#include <algorithm>
#include <utility>

#include "base/Text.h"

namespace ruvo {

namespace {

constexpr std::pair<char32_t, char32_t> replacedRanges[] = {
    {0, 0x1F}, {0x7F, 0x9F}, {0x61C, 0x61C}, {0x200E, 0x200F}, {0x2028, 0x202E}, {0x2066, 0x2069},
};

}  // namespace

std::string ToOneLine(std::string_view text) {
    std::string line;
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t begin = position;
        const char32_t codePoint = ReadCodePoint(text, position);
        const bool isAllowed = std::ranges::none_of(replacedRanges, [&](const auto& range) {
            return codePoint >= range.first && codePoint <= range.second;
        });
        line += isAllowed ? text.substr(begin, position - begin) : " ";
    }
    return line;
}

}  // namespace ruvo
