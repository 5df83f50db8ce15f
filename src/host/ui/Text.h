#pragma once

#include <string>

#include "host/render/TextLayout.h"
#include "host/ui/Graphic.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

enum class FontStyle : uint8_t { Normal, Bold, Italic, BoldItalic };

/// Draws text in the object's rectangle.
class Text : public Graphic, public LayoutSource {
public:
    enum class Align : uint8_t { Left, Center, Right };
    enum class VerticalAlign : uint8_t { Top, Middle, Bottom };

    const std::string& GetText() const { return text; }
    /// Sets the text, and repairs invalid UTF-8.
    void SetText(std::string_view value);
    const FontPtr& GetFont() const;
    void SetFont(FontPtr value);
    float FontSize() const { return fontSize; }
    void SetFontSize(float value);
    FontStyle GetFontStyle() const { return fontStyle; }
    void SetFontStyle(FontStyle value);
    void SetAlign(Align value);
    /// Whether lines wrap at the rectangle's edge. If false, they only end at explicit line breaks.
    void SetWrap(bool value);

    /// The size of the text before it is scaled down to fit: the width on a single line, and the
    /// height at the rectangle's current width.
    float PreferredWidth() const;
    float PreferredHeight() const;
    Vector2 PreferredSize() const override { return {PreferredWidth(), PreferredHeight()}; }
    /// Returns the width of the text on a single line at its minimum scale.
    float MinWidth() const { return PreferredWidth() * MinScale(); }

    /// Returns the glyph positions for the current rectangle.
    const TextLayout& Layout() const;
    /// Returns the zero-width rectangle of a caret at a byte offset.
    Rect CaretAt(std::size_t byte) const;
    /// Returns the byte offset of the caret position nearest to a point.
    std::size_t FindByteOffset(Vector2 local) const;

protected:
    void Build(Shapes& shapes) override;
    Snap GetSnap() const override { return Snap::Origin; }

private:
    TextStyle Style(float scale, float width) const;
    bool IsBold() const {
        return fontStyle == FontStyle::Bold || fontStyle == FontStyle::BoldItalic;
    }
    float MinScale() const;
    void ClearLayout();
    /// Lays out the text on one line at half size, truncated with an ellipsis if necessary.
    void Truncate(float width) const;
    /// Returns the top left corner of the first line, relative to the pivot.
    Vector2 LayoutOrigin() const;
    float Indent(const TextLayout::Line& line) const;

    std::string text;
    mutable FontPtr font;
    float fontSize = 28;
    FontStyle fontStyle = FontStyle::Normal;
    Align align = Align::Center;
    VerticalAlign verticalAlign = VerticalAlign::Middle;
    float lineSpacing = 1;
    bool wrap = true;
    /// Whether text that is too large for its rectangle is scaled down, by at most half. If a word
    /// is still too long, the text is truncated.
    bool shrink = false;
    /// Whether the text contains player names or messages. Very long words are then broken across
    /// lines before the text is scaled down by more than a third.
    bool hasName = false;
    bool rich = false;

    mutable TextLayout layout;
    mutable Vector2 layoutSize{-1};
    /// The cached preferred size, and the width for which the height is valid.
    struct Measured {
        float width = -1, height = -1, heightAt = -1;
    };
    mutable Measured measured;

public:
    static constexpr auto fields = Fields(
        Field("text", &Text::text), Field("font", &Text::font), Field("size", &Text::fontSize),
        Field("style", &Text::fontStyle), Field("align", &Text::align),
        Field("verticalAlign", &Text::verticalAlign), Field("lineSpacing", &Text::lineSpacing),
        Field("wrap", &Text::wrap), Field("shrink", &Text::shrink),
        Field("hasName", &Text::hasName), Field("rich", &Text::rich), Graphic::fields);
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::FontStyle> = {"normal", "bold", "italic", "boldItalic"};
template <>
inline constexpr std::array enumNames<host::Text::Align> = {"left", "center", "right"};
template <>
inline constexpr std::array enumNames<host::Text::VerticalAlign> = {"top", "middle", "bottom"};

}  // namespace ruvo
