#include "host/ui/Text.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "host/ui/InputField.h"

namespace ruvo::host {

namespace {

/// The minimum scale for text that is shrunk to fit.
constexpr float minShrinkScale = 0.5f;

}  // namespace

void Text::SetText(std::string_view value) {
    std::string repaired = RepairUtf8(value);
    if (repaired == text) return;
    text = std::move(repaired);
    InvalidateLayout();
}

const FontPtr& Text::GetFont() const {
    if (!font) font = FindFont();
    return font;
}

void Text::SetFont(FontPtr value) {
    font = std::move(value);
    InvalidateLayout();
}

void Text::SetFontSize(float value) {
    if (std::exchange(fontSize, value) != value) InvalidateLayout();
}

void Text::SetFontStyle(FontStyle value) {
    if (std::exchange(fontStyle, value) != value) InvalidateLayout();
}

void Text::SetAlignment(Alignment value) {
    if (std::exchange(alignment, value) != value) MarkDirty();
}

void Text::SetWordWrap(bool value) {
    if (std::exchange(hasWordWrap, value) != value) InvalidateLayout();
}

void Text::InvalidateLayout() {
    layoutSize = Vector2(-1);
    preferredSizeCache = {};
    MarkDirty();
}

TextStyle Text::MakeStyle(float scale, float width) const {
    return {GetFont().get(), fontSize, IsBold(), width, lineSpacing, isRichText, scale};
}

float Text::MinScale() const {
    // The smallest readable font size, about nine pixels on a small phone.
    constexpr float minReadableSize = 17;
    if (!shrinksToFit) return 1;
    return hasPlayerText ? std::clamp(minReadableSize / fontSize, 2.0f / 3, 1.0f) : minShrinkScale;
}

float Text::PreferredWidth() const {
    if (preferredSizeCache.width < 0) {
        // Rounded up, so that the text doesn't wrap if its rectangle gets exactly this width.
        preferredSizeCache.width = std::ceil(LayOutText(text, MakeStyle(1, 0)).size.x);
    }
    return preferredSizeCache.width;
}

float Text::PreferredHeight() const {
    const float width = hasWordWrap ? GetRectTransform().Width() : 0;
    if (std::exchange(preferredSizeCache.wrapWidth, width) != width) {
        preferredSizeCache.height = LayOutText(text, MakeStyle(1, width)).size.y;
    }
    return preferredSizeCache.height;
}

const TextLayout& Text::Layout() const {
    const Vector2 size = GetRectTransform().Size();
    if (layoutSize == size) return layout;
    layoutSize = size;
    const float width = hasWordWrap ? std::max(size.x, 1.0f) : 0;
    // Balancing the lines of an input field would move words while the player types.
    const auto layOut = GetNode().GetInParents<InputField>() ? LayOutText : LayOutBalancedText;
    const auto tryToFit = [&](float minScale, bool mayBreakWords) {
        for (float scale = 1;; scale = std::max(scale - 0.05f, minScale)) {
            layout = layOut(text, MakeStyle(scale, width));
            const bool isTooLarge = layout.size.x > size.x + 0.5f || layout.size.y > size.y;
            if (!isTooLarge && (mayBreakWords || !layout.HasBrokenWords())) return true;
            if (scale <= minScale) return false;
        }
    };
    if (tryToFit(MinScale(), false) || !shrinksToFit) return layout;
    if (hasPlayerText && (tryToFit(MinScale(), true) || tryToFit(minShrinkScale, true)))
        return layout;
    if (layout.HasBrokenWords() || (!hasWordWrap && layout.size.x > size.x + 0.5f))
        Truncate(size.x);
    return layout;
}

void Text::Truncate(float width) const {
    constexpr std::string_view ellipsis = "…";
    const TextStyle style = MakeStyle(minShrinkScale, 0);
    const float maxWidth = width - LayOutText(ellipsis, style).size.x;
    layout = LayOutText(text, style);
    const auto last = std::ranges::find_if(layout.glyphs, [maxWidth](const auto& glyph) {
        return glyph.position.x + glyph.advance > maxWidth;
    });
    if (last == layout.glyphs.end()) return;
    layout = LayOutText(text.substr(0, last->source) + std::string(ellipsis), style);
}

Vector2 Text::LayoutOrigin() const {
    const Rect rect = GetRectTransform().GetRect();
    const float freeHeight = rect.Height() - Layout().size.y;
    return {rect.min.x, rect.max.y - freeHeight * static_cast<float>(verticalAlignment) / 2};
}

float Text::LineIndent(const TextLayout::Line& line) const {
    return (GetRectTransform().Width() - line.width) * static_cast<float>(alignment) / 2;
}

Rect Text::GetCaretRect(std::size_t byteOffset) const {
    const TextLayout& textLayout = Layout();
    auto line = textLayout.lines.begin();
    while (line + 1 != textLayout.lines.end() && byteOffset >= line->textEndOffset) ++line;
    float x = 0;
    for (uint32_t i = line->glyphBegin; i < line->glyphEnd; ++i) {
        const TextLayout::PositionedGlyph& glyph = textLayout.glyphs[i];
        x = glyph.position.x;
        if (glyph.source >= byteOffset) break;
        x += glyph.advance;
    }
    const Vector2 baselinePoint = LayoutOrigin() + Vector2(LineIndent(*line) + x, line->baseline);
    return {baselinePoint - Vector2(0, GetFont()->Descent() * textLayout.fontSize),
            baselinePoint + Vector2(0, GetFont()->Ascent() * textLayout.fontSize)};
}

std::size_t Text::FindByteOffset(Vector2 localPoint) const {
    const TextLayout& textLayout = Layout();
    const Vector2 point = localPoint - LayoutOrigin();
    const float descent = GetFont()->Descent() * textLayout.fontSize;
    auto line = textLayout.lines.begin();
    while (line + 1 != textLayout.lines.end() && point.y < line->baseline - descent) ++line;
    for (uint32_t i = line->glyphBegin; i < line->glyphEnd; ++i) {
        const TextLayout::PositionedGlyph& glyph = textLayout.glyphs[i];
        if (point.x < LineIndent(*line) + glyph.position.x + glyph.advance / 2) return glyph.source;
    }
    if (line + 1 == textLayout.lines.end()) return text.size();
    // Returns the position before the line's last character, which may be a space or a line break.
    return PreviousCharacterStart(text, line->textEndOffset);
}

void Text::Build(MeshSet& meshes) {
    if (text.empty()) return;
    const float scale = PixelsPerUnit();
    const Vector2 origin = LayoutOrigin();
    const bool isItalic = fontStyle == FontStyle::Italic || fontStyle == FontStyle::BoldItalic;
    const uint32_t color = GetColor().Pack();
    const TextLayout& textLayout = Layout();
    for (const TextLayout::Line& line : textLayout.lines) {
        const float indent = LineIndent(line);
        for (uint32_t i = line.glyphBegin; i < line.glyphEnd; ++i) {
            const TextLayout::PositionedGlyph& glyph = textLayout.glyphs[i];
            if (glyph.isBlank) continue;
            // Snaps the glyph to whole pixels. The horizontal subpixel offset is rendered into its
            // image.
            const Vector2 exactPosition = (origin + Vector2(indent, 0) + glyph.position) * scale;
            const Vector2 pixel(std::floor(exactPosition.x), std::round(exactPosition.y));
            const Atlas::Region& region =
                GetFont()->Draw(glyph.glyph, glyph.size * scale, exactPosition.x - pixel.x);
            if (region.size.x == 0) continue;
            const Vector2 corner = pixel + region.offset;
            Mesh& mesh = meshes.GetMeshForTexture(region.texture);
            mesh.AddQuad({corner / scale, (corner + region.size) / scale}, region.uv,
                         glyph.color ? glyph.color->WithAlpha(GetColor().a).Pack() : color);
            if (!isItalic) continue;
            constexpr float slant = 0.2f;
            for (auto vertex = mesh.vertices.end() - 4; vertex != mesh.vertices.end(); ++vertex) {
                vertex->position.x += (vertex->position.y - pixel.y / scale) * slant;
            }
        }
    }
}

}  // namespace ruvo::host
