#include "host/ui/Text.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "host/ui/InputField.h"

namespace ruvo::host {

namespace {

/// The share of its size to which a text shrinks.
constexpr float half = 0.5f;

}  // namespace

void Text::SetText(std::string_view value) {
    std::string repaired = RepairUtf8(value);
    if (repaired == text) return;
    text = std::move(repaired);
    ForgetLayout();
}

const FontPtr& Text::GetFont() const {
    if (!font) font = FindFont();
    return font;
}

void Text::SetFont(FontPtr value) {
    font = std::move(value);
    ForgetLayout();
}

void Text::SetFontSize(float value) {
    if (std::exchange(fontSize, value) != value) ForgetLayout();
}

void Text::SetFontStyle(FontStyle value) {
    if (std::exchange(fontStyle, value) != value) ForgetLayout();
}

void Text::SetAlign(Align value) {
    if (std::exchange(align, value) != value) MarkDirty();
}

void Text::SetWrap(bool value) {
    if (std::exchange(wrap, value) != value) ForgetLayout();
}

void Text::ForgetLayout() {
    layoutSize = Vector2(-1);
    measured = {};
    MarkDirty();
}

TextStyle Text::Style(float share, float width) const {
    return {GetFont().get(), fontSize, IsBold(), width, lineSpacing, rich, share};
}

float Text::SmallestShare() const {
    // Nine pixels on a small phone.
    constexpr float readable = 17;
    if (!shrink) return 1;
    return hasName ? std::clamp(readable / fontSize, 2.0f / 3, 1.0f) : half;
}

float Text::PreferredWidth() const {
    if (measured.width < 0) {
        // Rounded up, so that the text does not break when it gets just this width.
        measured.width = std::ceil(LayOutText(text, Style(1, 0)).size.x);
    }
    return measured.width;
}

float Text::PreferredHeight() const {
    const float width = wrap ? GetRectTransform().Width() : 0;
    if (std::exchange(measured.heightAt, width) != width) {
        measured.height = LayOutText(text, Style(1, width)).size.y;
    }
    return measured.height;
}

const TextLayout& Text::Layout() const {
    const Vector2 size = GetRectTransform().Size();
    if (layoutSize == size) return layout;
    layoutSize = size;
    const float width = wrap ? std::max(size.x, 1.0f) : 0;
    // While somebody types, lines that are full stay as they are.
    const auto layOut = GetNode().GetAbove<InputField>() ? LayOutText : LayOutEvenly;
    const auto tryToFit = [&](float smallest, bool mayBreakWords) {
        for (float share = 1;; share = std::max(share - 0.05f, smallest)) {
            layout = layOut(text, Style(share, width));
            const bool isTooLarge = layout.size.x > size.x + 0.5f || layout.size.y > size.y;
            if (!isTooLarge && (mayBreakWords || !layout.BreaksWords())) return true;
            if (share <= smallest) return false;
        }
    };
    if (tryToFit(SmallestShare(), false) || !shrink) return layout;
    if (hasName && (tryToFit(SmallestShare(), true) || tryToFit(half, true))) return layout;
    if (layout.BreaksWords() || (!wrap && layout.size.x > size.x + 0.5f)) CutOff(size.x);
    return layout;
}

void Text::CutOff(float width) const {
    constexpr std::string_view dots = "…";
    const TextStyle style = Style(half, 0);
    const float room = width - LayOutText(dots, style).size.x;
    layout = LayOutText(text, style);
    const auto last = std::ranges::find_if(layout.letters, [room](const auto& letter) {
        return letter.place.x + letter.advance > room;
    });
    if (last == layout.letters.end()) return;
    layout = LayOutText(text.substr(0, last->source) + std::string(dots), style);
}

Vector2 Text::LayoutOrigin() const {
    const Rect rect = GetRectTransform().GetRect();
    const float rest = rect.Height() - Layout().size.y;
    return {rect.min.x, rect.max.y - rest * static_cast<float>(verticalAlign) / 2};
}

float Text::Indent(const TextLayout::Line& line) const {
    return (GetRectTransform().Width() - line.width) * static_cast<float>(align) / 2;
}

Rect Text::CaretAt(std::size_t byte) const {
    const TextLayout& placed = Layout();
    auto line = placed.lines.begin();
    while (line + 1 != placed.lines.end() && byte >= line->sourceEnd) ++line;
    float x = 0;
    for (uint32_t i = line->firstLetter; i < line->endLetter; ++i) {
        const TextLayout::Letter& letter = placed.letters[i];
        x = letter.place.x;
        if (letter.source >= byte) break;
        x += letter.advance;
    }
    const Vector2 foot = LayoutOrigin() + Vector2(Indent(*line) + x, line->baseline);
    return {foot - Vector2(0, GetFont()->Descent() * placed.letterSize),
            foot + Vector2(0, GetFont()->Ascent() * placed.letterSize)};
}

std::size_t Text::FindByte(Vector2 local) const {
    const TextLayout& placed = Layout();
    const Vector2 point = local - LayoutOrigin();
    const float descent = GetFont()->Descent() * placed.letterSize;
    auto line = placed.lines.begin();
    while (line + 1 != placed.lines.end() && point.y < line->baseline - descent) ++line;
    for (uint32_t i = line->firstLetter; i < line->endLetter; ++i) {
        const TextLayout::Letter& letter = placed.letters[i];
        if (point.x < Indent(*line) + letter.place.x + letter.advance / 2) return letter.source;
    }
    if (line + 1 == placed.lines.end()) return text.size();
    // Before the blank, the line break or the letter that ends the line.
    return LetterBefore(text, line->sourceEnd);
}

void Text::Build(Shapes& shapes) {
    if (text.empty()) return;
    const float scale = PixelsPerUnit();
    const Vector2 origin = LayoutOrigin();
    const bool isItalic = fontStyle == FontStyle::Italic || fontStyle == FontStyle::BoldItalic;
    const uint32_t color = GetColor().Packed();
    const TextLayout& placed = Layout();
    for (const TextLayout::Line& line : placed.lines) {
        const float indent = Indent(line);
        for (uint32_t i = line.firstLetter; i < line.endLetter; ++i) {
            const TextLayout::Letter& letter = placed.letters[i];
            if (letter.isBlank) continue;
            // Letters stand on whole pixels, and are drawn for the part of a pixel that is left.
            const Vector2 exact = (origin + Vector2(indent, 0) + letter.place) * scale;
            const Vector2 pixel(std::floor(exact.x), std::round(exact.y));
            const Atlas::Region& picture =
                GetFont()->Draw(letter.glyph, letter.size * scale, exact.x - pixel.x);
            if (picture.size.x == 0) continue;
            const Vector2 corner = pixel + picture.offset;
            Mesh& mesh = shapes.For(picture.texture);
            mesh.AddQuad({corner / scale, (corner + picture.size) / scale}, picture.uv,
                         letter.color ? letter.color->WithAlpha(GetColor().a).Packed() : color);
            if (!isItalic) continue;
            constexpr float slant = 0.2f;
            for (auto vertex = mesh.vertices.end() - 4; vertex != mesh.vertices.end(); ++vertex) {
                vertex->position.x += (vertex->position.y - pixel.y / scale) * slant;
            }
        }
    }
}

}  // namespace ruvo::host
