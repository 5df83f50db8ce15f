#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

#include "host/render/Font.h"

namespace ruvo::host {

struct TextStyle {
    const Font* font = nullptr;
    float size = 28;
    bool isBold = false;
    /// The maximum line width for word wrapping, or 0 to disable wrapping.
    float maxWidth = 0;
    /// A multiplier for the font's line height.
    float lineSpacing = 1;
    /// Whether to interpret the tags <size=20>…</size>, <color=#ffcc00>…</color> and <b>…</b>.
    bool isRichText = false;
    /// A multiplier for the size of all text, including sizes specified by tags.
    float scale = 1;
};

/// The positions of the glyphs and lines in a text. The origin is the top-left corner of the first
/// line, and y points up.
struct TextLayout {
    struct PositionedGlyph {
        Font::Glyph glyph;
        /// The glyph's origin on the baseline.
        Vector2 position{0};
        float advance = 0;
        float size = 0;
        bool isBlank = false;
        /// The colour specified by a <color> tag, or `std::nullopt`.
        std::optional<Color> color;
        /// The byte offset of the glyph's character in the text.
        uint32_t source = 0;
    };
    struct Line {
        uint32_t glyphBegin = 0, glyphEnd = 0;
        /// The byte offset after the line's last character, including any trailing space or line
        /// break.
        uint32_t textEndOffset = 0;
        float width = 0;
        float baseline = 0;
        /// True if the line ends in the middle of a word that is too long for a single line.
        bool endsMidWord = false;
    };

    std::vector<PositionedGlyph> glyphs;
    std::vector<Line> lines;
    Vector2 size{0};
    /// The font size of text without <size> tags.
    float fontSize = 0;

    bool HasBrokenWords() const { return std::ranges::any_of(lines, &Line::endsMidWord); }
};

/// Lays out text. Prefers line breaks between phrases, unless they would require additional lines.
TextLayout LayOutText(std::string_view text, const TextStyle& style);

/// Lays out text, balancing the lines of each paragraph whose last line would be very short.
TextLayout LayOutBalancedText(std::string_view text, const TextStyle& style);

}  // namespace ruvo::host
