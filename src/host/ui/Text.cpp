#include "host/ui/Text.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "host/ui/InputField.h"

namespace ruvo::host {

namespace {

/// The minimum scale for text that is shrunk to fit.
constexpr float half = 0.5f;

}  // namespace

void Text::SetText(std::string_view value) {
    std::string repaired = RepairUtf8(value);
    if (repaired == text) return;
    text = std::move(repaired);
    ClearLayout();
}

const FontPtr& Text::GetFont() const {
    if (!font) font = FindFont();
    return font;
}

void Text::SetFont(FontPtr value) {
    font = std::move(value);
    ClearLayout();
}

void Text::SetFontSize(float value) {
    if (std::exchange(fontSize, value) != value) ClearLayout();
}

void Text::SetFontStyle(FontStyle value) {
    if (std::exchange(fontStyle, value) != value) ClearLayout();
}

void Text::SetAlign(Align value) {
    if (std::exchange(align, value) != value) MarkDirty();
}

void Text::SetWrap(bool value) {
    if (std::exchange(wrap, value) != value) ClearLayout();
}

void Text::ClearLayout() {
    layoutSize = Vector2(-1);
    measured = {};
    MarkDirty();
}

TextStyle Text::Style(float scale, float width) const {
    return {GetFont().get(), fontSize, IsBold(), width, lineSpacing, rich, scale};
}

float Text::MinScale() const {
    // The smallest readable font size, about nine pixels on a small phone.
    constexpr float readable = 17;
    if (!shrink) return 1;
    return hasName ? std::clamp(readable / fontSize, 2.0f / 3, 1.0f) : half;
}

float Text::PreferredWidth() const {
    if (measured.width < 0) {
        // Rounded up, so that the text doesn't wrap if its rectangle gets exactly this width.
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
    // Balancing the lines of an input field would move words while the player types.
    const auto layOut = GetNode().GetInParents<InputField>() ? LayOutText : LayOutBalancedText;
    const auto tryToFit = [&](float smallest, bool mayBreakWords) {
        for (float scale = 1;; scale = std::max(scale - 0.05f, smallest)) {
            layout = layOut(text, Style(scale, width));
            const bool isTooLarge = layout.size.x > size.x + 0.5f || layout.size.y > size.y;
            if (!isTooLarge && (mayBreakWords || !layout.BreaksWords())) return true;
            if (scale <= smallest) return false;
        }
    };
    if (tryToFit(MinScale(), false) || !shrink) return layout;
    if (hasName && (tryToFit(MinScale(), true) || tryToFit(half, true))) return layout;
    if (layout.BreaksWords() || (!wrap && layout.size.x > size.x + 0.5f)) Truncate(size.x);
    return layout;
}

void Text::Truncate(float width) const {
    constexpr std::string_view dots = "…";
    const TextStyle style = Style(half, 0);
    const float maxWidth = width - LayOutText(dots, style).size.x;
    layout = LayOutText(text, style);
    const auto last = std::ranges::find_if(layout.glyphs, [maxWidth](const auto& glyph) {
        return glyph.position.x + glyph.advance > maxWidth;
    });
    if (last == layout.glyphs.end()) return;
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
    for (uint32_t i = line->firstGlyph; i < line->endGlyph; ++i) {
        const TextLayout::PositionedGlyph& glyph = placed.glyphs[i];
        x = glyph.position.x;
        if (glyph.source >= byte) break;
        x += glyph.advance;
    }
    const Vector2 foot = LayoutOrigin() + Vector2(Indent(*line) + x, line->baseline);
    return {foot - Vector2(0, GetFont()->Descent() * placed.fontSize),
            foot + Vector2(0, GetFont()->Ascent() * placed.fontSize)};
}

std::size_t Text::FindByteOffset(Vector2 local) const {
    const TextLayout& placed = Layout();
    const Vector2 point = local - LayoutOrigin();
    const float descent = GetFont()->Descent() * placed.fontSize;
    auto line = placed.lines.begin();
    while (line + 1 != placed.lines.end() && point.y < line->baseline - descent) ++line;
    for (uint32_t i = line->firstGlyph; i < line->endGlyph; ++i) {
        const TextLayout::PositionedGlyph& glyph = placed.glyphs[i];
        if (point.x < Indent(*line) + glyph.position.x + glyph.advance / 2) return glyph.source;
    }
    if (line + 1 == placed.lines.end()) return text.size();
    // Returns the position before the line's last character, which may be a space or a line break.
    return PreviousCharacter(text, line->sourceEnd);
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
        for (uint32_t i = line.firstGlyph; i < line.endGlyph; ++i) {
            const TextLayout::PositionedGlyph& glyph = placed.glyphs[i];
            if (glyph.isBlank) continue;
            // Snaps the glyph to whole pixels. The horizontal remainder is rendered into its image.
            const Vector2 exact = (origin + Vector2(indent, 0) + glyph.position) * scale;
            const Vector2 pixel(std::floor(exact.x), std::round(exact.y));
            const Atlas::Region& region =
                GetFont()->Draw(glyph.glyph, glyph.size * scale, exact.x - pixel.x);
            if (region.size.x == 0) continue;
            const Vector2 corner = pixel + region.offset;
            Mesh& mesh = shapes.GetMeshForTexture(region.texture);
            mesh.AddQuad({corner / scale, (corner + region.size) / scale}, region.uv,
                         glyph.color ? glyph.color->WithAlpha(GetColor().a).Packed() : color);
            if (!isItalic) continue;
            constexpr float slant = 0.2f;
            for (auto vertex = mesh.vertices.end() - 4; vertex != mesh.vertices.end(); ++vertex) {
                vertex->position.x += (vertex->position.y - pixel.y / scale) * slant;
            }
        }
    }
}

}  // namespace ruvo::host
