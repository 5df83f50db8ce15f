#pragma once

#include <string>

#include "host/render/TextLayout.h"
#include "host/ui/Graphic.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

enum class FontStyle : uint8_t { Normal, Bold, Italic, BoldItalic };

/// Draws text in the object's rectangle.
class Text : public Graphic, public PreferredSizeProvider {
public:
    enum class Alignment : uint8_t { Left, Center, Right };
    enum class VerticalAlignment : uint8_t { Top, Middle, Bottom };

    const std::string& GetText() const { return text; }
    /// Sets the text. Invalid UTF-8 sequences are replaced with U+FFFD.
    void SetText(std::string_view value);
    const FontPtr& GetFont() const;
    void SetFont(FontPtr value);
    float FontSize() const { return fontSize; }
    void SetFontSize(float value);
    FontStyle GetFontStyle() const { return fontStyle; }
    void SetFontStyle(FontStyle value);
    void SetAlignment(Alignment value);
    /// Enables or disables word wrap. If disabled, lines only end at explicit line breaks.
    void SetWordWrap(bool value);

    /// Returns the width of the text without word wrap at full size.
    float PreferredWidth() const;
    /// Returns the height of the text at full size, wrapped to the rectangle's current width.
    float PreferredHeight() const;
    Vector2 PreferredSize() const override { return {PreferredWidth(), PreferredHeight()}; }
    /// Returns the width of the text without word wrap at the minimum scale.
    float MinWidth() const { return PreferredWidth() * MinScale(); }

    /// Returns the text layout for the current rectangle.
    const TextLayout& Layout() const;
    /// Returns the caret's zero-width rectangle at a byte offset, relative to the pivot.
    Rect GetCaretRect(std::size_t byteOffset) const;
    /// Returns the byte offset of the caret position nearest to a point in local coordinates.
    std::size_t FindByteOffset(Vector2 localPoint) const;

protected:
    void Build(MeshSet& meshes) override;
    PixelSnapping GetPixelSnapping() const override { return PixelSnapping::Pivot; }

private:
    TextStyle MakeStyle(float scale, float width) const;
    bool IsBold() const {
        return fontStyle == FontStyle::Bold || fontStyle == FontStyle::BoldItalic;
    }
    float MinScale() const;
    void InvalidateLayout();
    /// Lays out the text without word wrap at half size. If it is wider than `width`, truncates it
    /// with an ellipsis.
    void Truncate(float width) const;
    /// Returns the top-left corner of the text layout, relative to the pivot.
    Vector2 LayoutOrigin() const;
    float LineIndent(const TextLayout::Line& line) const;

    std::string text;
    mutable FontPtr font;
    float fontSize = 28;
    FontStyle fontStyle = FontStyle::Normal;
    Alignment alignment = Alignment::Center;
    VerticalAlignment verticalAlignment = VerticalAlignment::Middle;
    float lineSpacing = 1;
    bool hasWordWrap = true;
    /// Whether to shrink text that doesn't fit its rectangle. Text that is still too wide at half
    /// size is truncated.
    bool shrinksToFit = false;
    /// Whether the text contains player names or messages. If true, long words are broken across
    /// lines if the text would otherwise shrink by more than a third or become unreadable.
    bool hasPlayerText = false;
    bool isRichText = false;

    mutable TextLayout layout;
    mutable Vector2 layoutSize{-1};
    /// The cached preferred size. `height` is only valid for text wrapped at `wrapWidth`.
    struct PreferredSizeCache {
        float width = -1, height = -1, wrapWidth = -1;
    };
    mutable PreferredSizeCache preferredSizeCache;

public:
    static constexpr auto fields = Fields(
        Field("text", &Text::text), Field("font", &Text::font), Field("size", &Text::fontSize),
        Field("style", &Text::fontStyle), Field("align", &Text::alignment),
        Field("verticalAlign", &Text::verticalAlignment), Field("lineSpacing", &Text::lineSpacing),
        Field("wrap", &Text::hasWordWrap), Field("shrink", &Text::shrinksToFit),
        Field("hasName", &Text::hasPlayerText), Field("rich", &Text::isRichText), Graphic::fields);
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::FontStyle> = {"normal", "bold", "italic", "boldItalic"};
template <>
inline constexpr std::array enumNames<host::Text::Alignment> = {"left", "center", "right"};
template <>
inline constexpr std::array enumNames<host::Text::VerticalAlignment> = {"top", "middle", "bottom"};

}  // namespace ruvo
