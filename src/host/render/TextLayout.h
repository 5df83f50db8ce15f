#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

#include "host/render/Font.h"

namespace ruvo::host {

struct TextStyle {
    const Font* font = nullptr;
    float size = 28;
    bool bold = false;
    /// The maximum line width. 0 disables word wrapping.
    float width = 0;
    /// A multiplier for the font's line height.
    float lineSpacing = 1;
    /// If true, the text may contain the tags <size=20>, <color=#ffcc00> and <b>, which end with
    /// </size>, </color> and </b>.
    bool isRich = false;
    /// A scale factor for the whole text, including the sizes from tags.
    float scale = 1;
};

/// The positions of a text's glyphs and lines. The origin is the top left corner of the first line,
/// and y points up.
struct TextLayout {
    struct PositionedGlyph {
        Font::Glyph glyph;
        /// The glyph's origin on the baseline.
        Vector2 position{0};
        float advance = 0;
        float size = 0;
        bool isBlank = false;
        /// The colour from a tag, if any.
        std::optional<Color> color;
        /// The byte offset of the character in the text.
        uint32_t source = 0;
    };
    struct Line {
        uint32_t firstGlyph = 0, endGlyph = 0;
        /// The byte offset of the end of the line, after any trailing space or line break.
        uint32_t sourceEnd = 0;
        float width = 0;
        float baseline = 0;
        /// True if the line ends in the middle of a word, because the word is too long.
        bool endsInWord = false;
    };

    std::vector<PositionedGlyph> glyphs;
    std::vector<Line> lines;
    Vector2 size{0};
    /// The font size outside of tags.
    float fontSize = 0;

    bool BreaksWords() const { return std::ranges::any_of(lines, &Line::endsInWord); }
};

/// Lays out a text. Lines are broken between phrases if this takes no additional lines, otherwise
/// between words.
TextLayout LayOutText(std::string_view text, const TextStyle& style);

/// Like `LayOutText`, but balances the line lengths if the last line would be very short.
TextLayout LayOutBalancedText(std::string_view text, const TextStyle& style);

}  // namespace ruvo::host
