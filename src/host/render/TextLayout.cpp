#include "host/render/TextLayout.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <string>
#include <utility>

#include "base/Text.h"
#include "host/render/LineEnds.h"

namespace ruvo::host {

namespace {

class Layouter {
public:
    /// Each paragraph may have a width of its own; the others have that of the style.
    Layouter(std::string_view text, const TextStyle& style, bool keepsPhrases,
             std::span<const float> widths)
        : text(text), style(style), keepsPhrases(keepsPhrases), widths(widths) {
        layout.letterSize = size;
        looks.push_back({size, style.bold, std::nullopt});
    }

    TextLayout Run() {
        std::size_t place = 0;
        while (place < text.size()) {
            if (style.isRich && text[place] == '<' && TakeMark(place)) continue;
            const auto source = static_cast<uint32_t>(place);
            const char32_t letter = NextCodePoint(text, place);
            if (letter == '\r') continue;
            if (letter == '\n') {
                EndLine(layout.letters.size(), place);
                ++paragraph;
                continue;
            }
            const std::size_t end = LetterEnd(text, source);
            if (end > place) {
                AddJoined(text.substr(source, end - source), source);
                place = end;
            } else if (!IsInvisible(letter)) {
                Add(style.font->Find(letter, looks.back().bold), source, IsBlank(letter));
            }
        }
        EndLine(layout.letters.size(), text.size());
        if (!layout.lines.empty()) {
            layout.size.y = -layout.lines.back().baseline + style.font->Descent() * size;
        }
        return std::move(layout);
    }
    bool BreaksPhrases() const { return breaksPhrases; }

private:
    struct Look {
        float size;
        bool bold;
        std::optional<Color> color;
    };

    /// Reads one mark at `place` and moves behind it. What is none stays as text.
    bool TakeMark(std::size_t& place) {
        const std::size_t end = text.find('>', place);
        if (end == text.npos) return false;
        const std::string_view mark = text.substr(place + 1, end - place - 1);
        Look look = looks.back();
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
                look.size *= style.share;
            } else if (mark.starts_with("color=")) {
                look.color = ParseColor(mark.substr(6));
                if (!look.color) return false;
            } else {
                return false;
            }
            looks.push_back(look);
        }
        place = end + 1;
        return true;
    }

    /// Adds the one picture of what is joined, or else each part that has its own.
    void AddJoined(std::string_view joined, uint32_t source) {
        const bool isBold = looks.back().bold;
        if (const auto glyph = style.font->FindJoined(joined, isBold)) {
            return Add(*glyph, source, false);
        }
        for (std::size_t place = 0; place < joined.size();) {
            const auto start = static_cast<uint32_t>(place);
            const char32_t letter = NextCodePoint(joined, place);
            if (!IsInvisible(letter)) Add(style.font->Find(letter, isBold), source + start, false);
        }
    }

    void Add(Font::Glyph glyph, uint32_t source, bool isBlank) {
        const Look& look = looks.back();
        TextLayout::Letter letter;
        letter.glyph = glyph;
        letter.size = look.size;
        letter.color = look.color;
        letter.source = source;
        letter.isBlank = isBlank;
        letter.advance = style.font->Advance(glyph) * look.size;
        if (layout.letters.size() > lineStart) {
            x += style.font->Kerning(layout.letters.back().glyph, glyph) * look.size;
        }
        letter.place.x = x;
        layout.letters.push_back(letter);
        x += letter.advance;
        // A little more than the width is a rounding error, not a reason for another line.
        const float width = paragraph < widths.size() ? widths[paragraph] : style.width;
        const bool isFull = width > 0 && x > width + 0.01f && !isBlank;
        if (isFull && layout.letters.size() - 1 > lineStart) Break(source);
    }

    /// Marks are no part of the words that they change.
    std::vector<LineEnd> FindEndsWithoutMarks() {
        std::string plain;
        std::vector<std::size_t> sources;
        std::vector<Look> present = std::exchange(looks, {looks.front()});
        for (std::size_t place = 0; place < text.size();) {
            if (text[place] == '<' && TakeMark(place)) continue;
            sources.push_back(place);
            plain += text[place++];
        }
        looks = std::move(present);
        const std::vector<LineEnd> inPlain = FindLineEnds(plain);
        std::vector<LineEnd> found(text.size(), LineEnd::Forbidden);
        for (std::size_t i = 0; i < sources.size(); ++i) found[sources[i]] = inPlain[i];
        return found;
    }

    /// Ends a line that has no room for its last letter.
    void Break(std::size_t source) {
        if (ends.empty()) ends = style.isRich ? FindEndsWithoutMarks() : FindLineEnds(text);
        const std::size_t last = layout.letters.size() - 1;
        const auto findLast = [&](LineEnd least) {
            std::size_t found = last;
            while (found > lineStart && ends[layout.letters[found].source] < least) --found;
            return found;
        };
        const std::size_t word = findLast(LineEnd::AfterWord);
        const std::size_t phrase = findLast(LineEnd::AfterPhrase);
        if (word == lineStart) {
            const std::size_t part = findLast(LineEnd::InWord);
            EndLine(part > lineStart ? part : last, source);
            layout.lines.back().endsInWord = true;
            return;
        }
        breaksPhrases = breaksPhrases || phrase != word;
        EndLine(keepsPhrases && phrase > lineStart ? phrase : word, source);
    }

    /// Ends the line before the letter `end`; those after it move to the next one.
    void EndLine(std::size_t end, std::size_t source) {
        TextLayout::Line line;
        line.firstLetter = static_cast<uint32_t>(lineStart);
        line.endLetter = static_cast<uint32_t>(end);
        line.sourceEnd = end < layout.letters.size() ? layout.letters[end].source
                                                     : static_cast<uint32_t>(source);
        float tallest = lineStart == end ? looks.back().size : 0;
        for (std::size_t i = lineStart; i < end; ++i) {
            const auto& letter = layout.letters[i];
            tallest = std::max(tallest, letter.size);
            if (!letter.isBlank) line.width = letter.place.x + letter.advance;
        }
        const bool isFirst = layout.lines.empty();
        const float ascent = style.font->Ascent() * tallest;
        const float step = style.font->LineHeight() * tallest * style.lineSpacing;
        line.baseline = isFirst ? -ascent : layout.lines.back().baseline - step;
        for (std::size_t i = lineStart; i < end; ++i) layout.letters[i].place.y = line.baseline;
        layout.size.x = std::max(layout.size.x, line.width);
        layout.lines.push_back(line);

        const float shift = end < layout.letters.size() ? layout.letters[end].place.x : x;
        for (std::size_t i = end; i < layout.letters.size(); ++i)
            layout.letters[i].place.x -= shift;
        x -= shift;
        lineStart = end;
    }

    std::string_view text;
    const TextStyle& style;
    const float size = style.size * style.share;
    TextLayout layout;
    std::vector<Look> looks;
    std::size_t lineStart = 0;
    /// Known once a line is full.
    std::vector<LineEnd> ends;
    const bool keepsPhrases;
    const std::span<const float> widths;
    std::size_t paragraph = 0;
    bool breaksPhrases = false;
    float x = 0;
};

TextLayout LayOut(std::string_view text, const TextStyle& style, std::span<const float> widths) {
    Layouter full(text, style, false, widths);
    TextLayout layout = full.Run();
    if (!full.BreaksPhrases()) return layout;
    // Whole phrases read better, where they take no more lines.
    TextLayout whole = Layouter(text, style, true, widths).Run();
    return whole.lines.size() > layout.lines.size() ? layout : whole;
}

/// Whether a line has a single word, which a blank parts from the line before.
bool IsOneWord(const TextLayout& layout, std::size_t index) {
    const TextLayout::Line& line = layout.lines[index];
    const std::span letters(layout.letters);
    const auto own = letters.subspan(line.firstLetter, line.endLetter - line.firstLetter);
    return line.firstLetter > 0 && letters[line.firstLetter - 1].isBlank &&
           std::ranges::none_of(own, &TextLayout::Letter::isBlank);
}

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style) {
    return LayOut(text, style, {});
}

TextLayout LayOutEvenly(std::string_view text, const TextStyle& style) {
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
        // The narrowest width that takes no more lines.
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
