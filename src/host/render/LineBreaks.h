#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace ruvo::host {

/// The quality of a line-break opportunity, from worst to best.
enum class LineBreakQuality : uint8_t { Forbidden, MidWord, AfterWord, AfterPhrase };

/// Rates all line-break opportunities in a text. Element `i` of the result rates a break before the
/// character at byte offset `i`.
std::vector<LineBreakQuality> RateLineBreaks(std::string_view text);

bool IsBlank(char32_t codePoint);

}  // namespace ruvo::host
