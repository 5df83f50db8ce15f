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
    /// The width at which lines break; 0 breaks only where the text does.
    float width = 0;
    /// Times the font's own line height.
    float lineSpacing = 1;
    /// Whether <size=20>, <color=#ffcc00> and <b> change the look of what follows, up to </size>,
    /// </color> and </b>.
    bool isRich = false;
    /// How much of its size the whole text gets, marks included.
    float share = 1;
};

/// Where the letters of a text stand. The first line's top left corner is (0, 0); y grows upwards.
struct TextLayout {
    struct Letter {
        Font::Glyph glyph;
        /// Its start on the line it stands on.
        Vector2 place{0};
        float advance = 0;
        float size = 0;
        bool isBlank = false;
        /// What a markup says; no colour otherwise.
        std::optional<Color> color;
        /// The byte of the text at which it begins.
        uint32_t source = 0;
    };
    struct Line {
        uint32_t firstLetter = 0, endLetter = 0;
        /// The first byte of the text after the line, with the blank that it ends on.
        uint32_t sourceEnd = 0;
        float width = 0;
        float baseline = 0;
        /// Whether it ends inside a word that was too long for it.
        bool endsInWord = false;
    };

    std::vector<Letter> letters;
    std::vector<Line> lines;
    Vector2 size{0};
    /// Of letters that no mark changes.
    float letterSize = 0;

    bool BreaksWords() const { return std::ranges::any_of(lines, &Line::endsInWord); }
};

/// Places a text. Lines break between phrases where that takes no more lines, else between words.
TextLayout LayOutText(std::string_view text, const TextStyle& style);

/// The same, but lines become shorter where otherwise a word or a syllable would be left alone on
/// the last one.
TextLayout LayOutEvenly(std::string_view text, const TextStyle& style);

}  // namespace ruvo::host
