#include "host/render/TextLayout.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <string>
#include <utility>

#include "base/Text.h"
#include "host/render/LineBreaks.h"

namespace ruvo::host {

namespace {

class TextLayoutBuilder {
public:
    /// `widths` overrides the maximum line width of the first paragraphs.
    TextLayoutBuilder(std::string_view text, const TextStyle& style, bool keepsPhrases,
                      std::span<const float> widths)
        : text(text), style(style), keepsPhrases(keepsPhrases), widths(widths) {
        layout.fontSize = size;
        looks.push_back({size, style.bold, std::nullopt});
    }

    TextLayout Run() {
        std::size_t position = 0;
        while (position < text.size()) {
            if (style.isRich && text[position] == '<' && ParseTag(position)) continue;
            const auto source = static_cast<uint32_t>(position);
            const char32_t codePoint = NextCodePoint(text, position);
            if (codePoint == '\r') continue;
            if (codePoint == '\n') {
                EndLine(layout.glyphs.size(), position);
                ++paragraph;
                continue;
            }
            const std::size_t end = CharacterEnd(text, source);
            if (end > position) {
                AddJoined(text.substr(source, end - source), source);
                position = end;
            } else if (!IsInvisible(codePoint)) {
                Add(style.font->Find(codePoint, looks.back().bold), source, IsBlank(codePoint));
            }
        }
        EndLine(layout.glyphs.size(), text.size());
        if (!layout.lines.empty()) {
            layout.size.y = -layout.lines.back().baseline + style.font->Descent() * size;
        }
        return std::move(layout);
    }
    bool BreaksPhrases() const { return breaksPhrases; }

private:
    struct GlyphStyle {
        float size;
        bool bold;
        std::optional<Color> color;
    };

    /// Parses a tag and moves `position` past it. Returns false if there is no valid tag, and the
    /// text should be shown as it is.
    bool ParseTag(std::size_t& position) {
        const std::size_t end = text.find('>', position);
        if (end == text.npos) return false;
        const std::string_view mark = text.substr(position + 1, end - position - 1);
        GlyphStyle look = looks.back();
        if (mark == "/size" || mark == "/color" || mark == "/b") {
            if (looks.size() == 1) return false;
            looks.pop_back();
        } else {
            if (mark == "b") {
                look.bold = true;
            } else if (mark.starts_with("size=")) {
                const auto number = mark.substr(5);
                const auto [stop, error] =
                    std::from_chars(number.data(), number.data() + number.size(), look.size);
                if (error != std::errc() || look.size <= 0 || look.size > 1000) return false;
                look.size *= style.scale;
            } else if (mark.starts_with("color=")) {
                look.color = ParseColor(mark.substr(6));
                if (!look.color) return false;
            } else {
                return false;
            }
            looks.push_back(look);
        }
        position = end + 1;
        return true;
    }

    /// Adds combined characters as a single glyph if the font has one, otherwise one by one.
    void AddJoined(std::string_view joined, uint32_t source) {
        const bool isBold = looks.back().bold;
        if (const auto glyph = style.font->FindEmoji(joined, isBold)) {
            return Add(*glyph, source, false);
        }
        for (std::size_t position = 0; position < joined.size();) {
            const auto start = static_cast<uint32_t>(position);
            const char32_t codePoint = NextCodePoint(joined, position);
            if (!IsInvisible(codePoint))
                Add(style.font->Find(codePoint, isBold), source + start, false);
        }
    }

    void Add(Font::Glyph glyph, uint32_t source, bool isBlank) {
        const GlyphStyle& look = looks.back();
        TextLayout::PositionedGlyph positioned;
        positioned.glyph = glyph;
        positioned.size = look.size;
        positioned.color = look.color;
        positioned.source = source;
        positioned.isBlank = isBlank;
        positioned.advance = style.font->Advance(glyph) * look.size;
        if (layout.glyphs.size() > lineStart) {
            x += style.font->Kerning(layout.glyphs.back().glyph, glyph) * look.size;
        }
        positioned.position.x = x;
        layout.glyphs.push_back(positioned);
        x += positioned.advance;
        // The tolerance prevents line breaks due to rounding errors.
        const float width = paragraph < widths.size() ? widths[paragraph] : style.width;
        const bool isFull = width > 0 && x > width + 0.01f && !isBlank;
        if (isFull && layout.glyphs.size() - 1 > lineStart) Break(source);
    }

    /// Finds line breaks in the text without its tags, because a tag may be inside a word.
    std::vector<LineBreak> FindBreaksWithoutTags() {
        std::string plain;
        std::vector<std::size_t> sources;
        std::vector<GlyphStyle> present = std::exchange(looks, {looks.front()});
        for (std::size_t position = 0; position < text.size();) {
            if (text[position] == '<' && ParseTag(position)) continue;
            sources.push_back(position);
            plain += text[position++];
        }
        looks = std::move(present);
        const std::vector<LineBreak> inPlain = FindLineBreaks(plain);
        std::vector<LineBreak> found(text.size(), LineBreak::Forbidden);
        for (std::size_t i = 0; i < sources.size(); ++i) found[sources[i]] = inPlain[i];
        return found;
    }

    /// Inserts a line break, because the last glyph doesn't fit.
    void Break(std::size_t source) {
        if (breaks.empty()) breaks = style.isRich ? FindBreaksWithoutTags() : FindLineBreaks(text);
        const std::size_t last = layout.glyphs.size() - 1;
        const auto findLast = [&](LineBreak least) {
            std::size_t found = last;
            while (found > lineStart && breaks[layout.glyphs[found].source] < least) --found;
            return found;
        };
        const std::size_t word = findLast(LineBreak::AfterWord);
        const std::size_t phrase = findLast(LineBreak::AfterPhrase);
        if (word == lineStart) {
            const std::size_t part = findLast(LineBreak::InWord);
            EndLine(part > lineStart ? part : last, source);
            layout.lines.back().endsInWord = true;
            return;
        }
        breaksPhrases = breaksPhrases || phrase != word;
        EndLine(keepsPhrases && phrase > lineStart ? phrase : word, source);
    }

    /// Ends the line before the glyph with the index `end`, and moves the following glyphs to the
    /// next line.
    void EndLine(std::size_t end, std::size_t source) {
        TextLayout::Line line;
        line.firstGlyph = static_cast<uint32_t>(lineStart);
        line.endGlyph = static_cast<uint32_t>(end);
        line.sourceEnd =
            end < layout.glyphs.size() ? layout.glyphs[end].source : static_cast<uint32_t>(source);
        float tallest = lineStart == end ? looks.back().size : 0;
        for (std::size_t i = lineStart; i < end; ++i) {
            const auto& glyph = layout.glyphs[i];
            tallest = std::max(tallest, glyph.size);
            if (!glyph.isBlank) line.width = glyph.position.x + glyph.advance;
        }
        const bool isFirst = layout.lines.empty();
        const float ascent = style.font->Ascent() * tallest;
        const float step = style.font->LineHeight() * tallest * style.lineSpacing;
        line.baseline = isFirst ? -ascent : layout.lines.back().baseline - step;
        for (std::size_t i = lineStart; i < end; ++i) layout.glyphs[i].position.y = line.baseline;
        layout.size.x = std::max(layout.size.x, line.width);
        layout.lines.push_back(line);

        const float shift = end < layout.glyphs.size() ? layout.glyphs[end].position.x : x;
        for (std::size_t i = end; i < layout.glyphs.size(); ++i)
            layout.glyphs[i].position.x -= shift;
        x -= shift;
        lineStart = end;
    }

    std::string_view text;
    const TextStyle& style;
    const float size = style.size * style.scale;
    TextLayout layout;
    std::vector<GlyphStyle> looks;
    std::size_t lineStart = 0;
    /// The result of `FindLineBreaks`. Empty until the first line break is needed.
    std::vector<LineBreak> breaks;
    const bool keepsPhrases;
    const std::span<const float> widths;
    std::size_t paragraph = 0;
    bool breaksPhrases = false;
    float x = 0;
};

TextLayout LayOut(std::string_view text, const TextStyle& style, std::span<const float> widths) {
    TextLayoutBuilder full(text, style, false, widths);
    TextLayout layout = full.Run();
    if (!full.BreaksPhrases()) return layout;
    // Prefers whole phrases if they don't take more lines.
    TextLayout whole = TextLayoutBuilder(text, style, true, widths).Run();
    return whole.lines.size() > layout.lines.size() ? layout : whole;
}

/// True if the line consists of a single whole word.
bool IsOneWord(const TextLayout& layout, std::size_t index) {
    const TextLayout::Line& line = layout.lines[index];
    const std::span letters(layout.glyphs);
    const auto own = letters.subspan(line.firstGlyph, line.endGlyph - line.firstGlyph);
    return line.firstGlyph > 0 && letters[line.firstGlyph - 1].isBlank &&
           std::ranges::none_of(own, &TextLayout::PositionedGlyph::isBlank);
}

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style) {
    return LayOut(text, style, {});
}

TextLayout LayOutBalancedText(std::string_view text, const TextStyle& style) {
    TextLayout layout = LayOutText(text, style);
    if (style.width <= 0) return layout;
    std::vector<float> widths;
    std::size_t first = 0;
    for (std::size_t i = 0; i < layout.lines.size(); ++i) {
        const TextLayout::Line& line = layout.lines[i];
        const bool endsParagraph = i + 1 == layout.lines.size() || text[line.sourceEnd - 1] == '\n';
        if (!endsParagraph) continue;
        const float alone = IsOneWord(layout, i) ? 0.5f : 0.3f;
        const bool isAlone = i > first && line.width < alone * style.width;
        first = i + 1;
        float& width = widths.emplace_back(style.width);
        // A binary search for the narrowest width that doesn't take more lines.
        constexpr int steps = 5;
        float tooNarrow = style.width / 2, best = style.width;
        for (int step = 0; isAlone && step < steps; ++step) {
            width = (tooNarrow + best) / 2;
            TextLayout narrower = LayOut(text, style, widths);
            const bool fits = narrower.lines.size() == layout.lines.size() &&
                              narrower.BreaksWords() == layout.BreaksWords();
            (fits ? best : tooNarrow) = width;
            if (fits) layout = std::move(narrower);
        }
        width = best;
    }
    return layout;
}

}  // namespace ruvo::host
