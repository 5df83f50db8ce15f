#include "base/OneLine.h"

#include <algorithm>
#include <utility>

#include "base/Text.h"

namespace ruvo {

namespace {

constexpr std::pair<char32_t, char32_t> notPlain[] = {
    {0, 0x1F}, {0x7F, 0x9F}, {0x61C, 0x61C}, {0x200E, 0x200F}, {0x2028, 0x202E}, {0x2066, 0x2069},
};

}  // namespace

std::string OnOneLine(std::string_view text) {
    std::string line;
    for (std::size_t place = 0; place < text.size();) {
        const std::size_t begin = place;
        const char32_t letter = NextCodePoint(text, place);
        const bool isPlain = std::ranges::none_of(notPlain, [&](const auto& range) {
            return letter >= range.first && letter <= range.second;
        });
        line += isPlain ? text.substr(begin, place - begin) : " ";
    }
    return line;
}

}  // namespace ruvo
