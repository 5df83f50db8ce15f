#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace ruvo::host {

/// The suitability of a position for a line break, from worst to best.
enum class LineBreak : uint8_t { Forbidden, InWord, AfterWord, AfterPhrase };

/// Rates all possible line breaks in a text. The result has one element per byte, which rates a
/// break before the character that starts there.
///
/// In languages without spaces between words, such as Chinese and Japanese, words are found with a
/// dictionary. "Words.json" adds the game's own words.
std::vector<LineBreak> FindLineBreaks(std::string_view text);

bool IsBlank(char32_t codePoint);

}  // namespace ruvo::host
