#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace ruvo::host {

/// How well a line ends at a place in a text.
enum class LineEnd : uint8_t { Forbidden, InWord, AfterWord, AfterPhrase };

/// For each byte of the text, how a line ends before the letter that begins there. Words that no
/// blank parts, as in Chinese and Japanese, are found with a dictionary. "Words.json" lists those
/// of the game that it doesn't know.
std::vector<LineEnd> FindLineEnds(std::string_view text);

bool IsBlank(char32_t letter);

}  // namespace ruvo::host
