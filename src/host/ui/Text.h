#pragma once

#include <string>

#include "host/render/TextLayout.h"
#include "host/ui/Graphic.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

enum class FontStyle : uint8_t { Normal, Bold, Italic, BoldItalic };

/// A text in its rectangle.
class Text : public Graphic, public LayoutSource {
public:
    enum class Align : uint8_t { Left, Center, Right };
    enum class VerticalAlign : uint8_t { Top, Middle, Bottom };

    const std::string& GetText() const { return text; }
    /// Bad UTF-8 is repaired.
    void SetText(std::string_view value);
    const FontPtr& GetFont() const;
    void SetFont(FontPtr value);
    float FontSize() const { return fontSize; }
    void SetFontSize(float value);
    FontStyle GetFontStyle() const { return fontStyle; }
    void SetFontStyle(FontStyle value);
    void SetAlign(Align value);
    /// Whether lines end at the rectangle's edge or only where the text says so.
    void SetWrap(bool value);

    /// The room that the text needs: the width on one line, and the height at the rectangle's
    /// present width.
    float PreferredWidth() const;
    float PreferredHeight() const;
    Vector2 PreferredSize() const override { return {PreferredWidth(), PreferredHeight()}; }
    /// The width on one line once the text has shrunk as far as it may.
    float SmallestWidth() const { return PreferredWidth() * SmallestShare(); }

    /// The letters as they stand now.
    const TextLayout& Layout() const;
    /// Where a caret stands before the letter that begins at a byte: its foot, and its height.
    Rect CaretAt(std::size_t byte) const;
    /// The byte at which the letter nearest to a point begins, or the text's end.
    std::size_t FindByte(Vector2 local) const;

protected:
    void Build(Shapes& shapes) override;
    Snap GetSnap() const override { return Snap::Origin; }

private:
    TextStyle Style(float share, float width) const;
    bool IsBold() const {
        return fontStyle == FontStyle::Bold || fontStyle == FontStyle::BoldItalic;
    }
    float SmallestShare() const;
    void ForgetLayout();
    /// One line in half the size, with as many letters as have room.
    void CutOff(float width) const;
    /// Where the first line's top left corner is, relative to the pivot.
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
    /// Whether a text that is too large for its rectangle is set smaller, down to half its size. A
    /// word that is too long even then is cut off.
    bool shrink = false;
    /// Whether it shows what players write, which may be one long word. Before the text becomes
    /// smaller than two thirds, such a word goes on in the next line.
    bool hasName = false;
    bool rich = false;

    mutable TextLayout layout;
    mutable Vector2 layoutSize{-1};
    /// What was measured last, and the width for which the height holds. Layouts ask in every
    /// frame.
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
