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
        styleStack.push_back({size, style.isBold, std::nullopt});
    }

    TextLayout Run() {
        std::size_t position = 0;
        while (position < text.size()) {
            if (style.isRichText && text[position] == '<' && ParseTag(position)) continue;
            const auto source = static_cast<uint32_t>(position);
            const char32_t codePoint = ReadCodePoint(text, position);
            if (codePoint == '\r') continue;
            if (codePoint == '\n') {
                EndLine(layout.glyphs.size(), position);
                ++paragraph;
                continue;
            }
            const std::size_t end = CharacterEnd(text, source);
            if (end > position) {
                AddCluster(text.substr(source, end - source), source);
                position = end;
            } else if (!IsInvisible(codePoint)) {
                Add(style.font->Find(codePoint, styleStack.back().isBold), source,
                    IsBlank(codePoint));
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
        bool isBold;
        std::optional<Color> color;
    };

    /// Parses a rich text tag and moves `position` past it. Returns false if there is no valid tag,
    /// and the characters should be shown as text.
    bool ParseTag(std::size_t& position) {
        const std::size_t end = text.find('>', position);
        if (end == text.npos) return false;
        const std::string_view mark = text.substr(position + 1, end - position - 1);
        GlyphStyle glyphStyle = styleStack.back();
        if (mark == "/size" || mark == "/color" || mark == "/b") {
            if (styleStack.size() == 1) return false;
            styleStack.pop_back();
        } else {
            if (mark == "b") {
                glyphStyle.isBold = true;
            } else if (mark.starts_with("size=")) {
                const auto number = mark.substr(5);
                const auto [stop, error] =
                    std::from_chars(number.data(), number.data() + number.size(), glyphStyle.size);
                if (error != std::errc() || glyphStyle.size <= 0 || glyphStyle.size > 1000)
                    return false;
                glyphStyle.size *= style.scale;
            } else if (mark.starts_with("color=")) {
                glyphStyle.color = ParseColor(mark.substr(6));
                if (!glyphStyle.color) return false;
            } else {
                return false;
            }
            styleStack.push_back(glyphStyle);
        }
        position = end + 1;
        return true;
    }

    /// Adds a grapheme cluster, such as an emoji, as a single glyph if the font has one. Otherwise
    /// adds its characters separately.
    void AddCluster(std::string_view cluster, uint32_t source) {
        const bool isBold = styleStack.back().isBold;
        if (const auto glyph = style.font->FindEmojiGlyph(cluster, isBold)) {
            return Add(*glyph, source, false);
        }
        for (std::size_t position = 0; position < cluster.size();) {
            const auto start = static_cast<uint32_t>(position);
            const char32_t codePoint = ReadCodePoint(cluster, position);
            if (!IsInvisible(codePoint))
                Add(style.font->Find(codePoint, isBold), source + start, false);
        }
    }

    void Add(Font::Glyph glyph, uint32_t source, bool isBlank) {
        const GlyphStyle& glyphStyle = styleStack.back();
        TextLayout::PositionedGlyph positioned;
        positioned.glyph = glyph;
        positioned.size = glyphStyle.size;
        positioned.color = glyphStyle.color;
        positioned.source = source;
        positioned.isBlank = isBlank;
        positioned.advance = style.font->Advance(glyph) * glyphStyle.size;
        if (layout.glyphs.size() > lineStart) {
            x += style.font->Kerning(layout.glyphs.back().glyph, glyph) * glyphStyle.size;
        }
        positioned.position.x = x;
        layout.glyphs.push_back(positioned);
        x += positioned.advance;
        // The tolerance prevents line breaks due to rounding errors.
        const float width = paragraph < widths.size() ? widths[paragraph] : style.maxWidth;
        const bool isFull = width > 0 && x > width + 0.01f && !isBlank;
        if (isFull && layout.glyphs.size() - 1 > lineStart) Break(source);
    }

    /// Finds line breaks in the text without its tags, because a tag may be inside a word.
    std::vector<LineBreakQuality> FindBreaksWithoutTags() {
        std::string plain;
        std::vector<std::size_t> sources;
        std::vector<GlyphStyle> savedStyles = std::exchange(styleStack, {styleStack.front()});
        for (std::size_t position = 0; position < text.size();) {
            if (text[position] == '<' && ParseTag(position)) continue;
            sources.push_back(position);
            plain += text[position++];
        }
        styleStack = std::move(savedStyles);
        const std::vector<LineBreakQuality> plainBreaks = RateLineBreaks(plain);
        std::vector<LineBreakQuality> found(text.size(), LineBreakQuality::Forbidden);
        for (std::size_t i = 0; i < sources.size(); ++i) found[sources[i]] = plainBreaks[i];
        return found;
    }

    /// Wraps the current line, because its last glyph doesn't fit.
    void Break(std::size_t source) {
        if (breaks.empty())
            breaks = style.isRichText ? FindBreaksWithoutTags() : RateLineBreaks(text);
        const std::size_t last = layout.glyphs.size() - 1;
        const auto findLast = [&](LineBreakQuality minQuality) {
            std::size_t found = last;
            while (found > lineStart && breaks[layout.glyphs[found].source] < minQuality) --found;
            return found;
        };
        const std::size_t wordBreak = findLast(LineBreakQuality::AfterWord);
        const std::size_t phraseBreak = findLast(LineBreakQuality::AfterPhrase);
        if (wordBreak == lineStart) {
            const std::size_t characterBreak = findLast(LineBreakQuality::MidWord);
            EndLine(characterBreak > lineStart ? characterBreak : last, source);
            layout.lines.back().endsMidWord = true;
            return;
        }
        breaksPhrases = breaksPhrases || phraseBreak != wordBreak;
        EndLine(keepsPhrases && phraseBreak > lineStart ? phraseBreak : wordBreak, source);
    }

    /// Ends the line before the glyph with the index `end`, and moves the following glyphs to the
    /// next line.
    void EndLine(std::size_t end, std::size_t source) {
        TextLayout::Line line;
        line.glyphBegin = static_cast<uint32_t>(lineStart);
        line.glyphEnd = static_cast<uint32_t>(end);
        line.textEndOffset =
            end < layout.glyphs.size() ? layout.glyphs[end].source : static_cast<uint32_t>(source);
        float maxFontSize = lineStart == end ? styleStack.back().size : 0;
        for (std::size_t i = lineStart; i < end; ++i) {
            const auto& glyph = layout.glyphs[i];
            maxFontSize = std::max(maxFontSize, glyph.size);
            if (!glyph.isBlank) line.width = glyph.position.x + glyph.advance;
        }
        const bool isFirst = layout.lines.empty();
        const float ascent = style.font->Ascent() * maxFontSize;
        const float step = style.font->LineHeight() * maxFontSize * style.lineSpacing;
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
    std::vector<GlyphStyle> styleStack;
    std::size_t lineStart = 0;
    /// The result of `RateLineBreaks`. Empty until the first line break is needed.
    std::vector<LineBreakQuality> breaks;
    const bool keepsPhrases;
    const std::span<const float> widths;
    std::size_t paragraph = 0;
    bool breaksPhrases = false;
    float x = 0;
};

TextLayout LayOut(std::string_view text, const TextStyle& style, std::span<const float> widths) {
    TextLayoutBuilder builder(text, style, false, widths);
    TextLayout layout = builder.Run();
    if (!builder.BreaksPhrases()) return layout;
    // Prefers whole phrases if they don't take more lines.
    TextLayout phraseLayout = TextLayoutBuilder(text, style, true, widths).Run();
    return phraseLayout.lines.size() > layout.lines.size() ? layout : phraseLayout;
}

/// True if the line consists of a single word, separated from the previous line by a space.
bool IsOneWord(const TextLayout& layout, std::size_t index) {
    const TextLayout::Line& line = layout.lines[index];
    const std::span glyphs(layout.glyphs);
    const auto lineGlyphs = glyphs.subspan(line.glyphBegin, line.glyphEnd - line.glyphBegin);
    return line.glyphBegin > 0 && glyphs[line.glyphBegin - 1].isBlank &&
           std::ranges::none_of(lineGlyphs, &TextLayout::PositionedGlyph::isBlank);
}

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style) {
    return LayOut(text, style, {});
}

TextLayout LayOutBalancedText(std::string_view text, const TextStyle& style) {
    TextLayout layout = LayOutText(text, style);
    if (style.maxWidth <= 0) return layout;
    std::vector<float> widths;
    std::size_t first = 0;
    for (std::size_t i = 0; i < layout.lines.size(); ++i) {
        const TextLayout::Line& line = layout.lines[i];
        const bool endsParagraph =
            i + 1 == layout.lines.size() || text[line.textEndOffset - 1] == '\n';
        if (!endsParagraph) continue;
        const float minWidthRatio = IsOneWord(layout, i) ? 0.5f : 0.3f;
        const bool isTooShort = i > first && line.width < minWidthRatio * style.maxWidth;
        first = i + 1;
        float& width = widths.emplace_back(style.maxWidth);
        // A binary search for the narrowest width that doesn't take more lines.
        constexpr int steps = 5;
        float tooNarrow = style.maxWidth / 2, best = style.maxWidth;
        for (int step = 0; isTooShort && step < steps; ++step) {
            width = (tooNarrow + best) / 2;
            TextLayout narrower = LayOut(text, style, widths);
            const bool fits = narrower.lines.size() == layout.lines.size() &&
                              narrower.HasBrokenWords() == layout.HasBrokenWords();
            (fits ? best : tooNarrow) = width;
            if (fits) layout = std::move(narrower);
        }
        width = best;
    }
    return layout;
}

}  // namespace ruvo::host
