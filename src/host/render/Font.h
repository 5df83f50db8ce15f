#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/render/Atlas.h"

namespace ruvo::host {

/// A font with a normal and a bold weight. Each weight is a list of font files. Later files are
/// fallbacks for missing characters.
class Font {
public:
    struct FontFiles {
        std::vector<std::string> normal, bold;
        static constexpr auto fields =
            Fields(Field("normal", &FontFiles::normal), Field("bold", &FontFiles::bold));
    };
    /// File names may include the index of a font in a collection, e.g. "NotoSansCJK-Bold.ttc#2".
    Font(std::string name, const FontFiles& files);
    ~Font();

    const std::string& Name() const { return name; }

    /// A glyph in one of the font files. `codePoint` is the character that it represents, or 0 if
    /// the glyph is missing or represents several characters.
    struct Glyph {
        uint16_t face = 0;
        uint32_t index = 0;
        char32_t codePoint = 0;
    };
    Glyph Find(char32_t codePoint, bool bold) const;
    /// Returns the glyph for an emoji that consists of several code points, or `std::nullopt` if no
    /// file contains one.
    std::optional<Glyph> FindEmoji(std::string_view emoji, bool bold) const;

    // Metrics for a font size of 1. They scale linearly with the size.
    float Advance(Glyph glyph) const;
    /// Returns the kerning between two adjacent glyphs. Negative for pairs that move closer
    /// together, such as "To".
    float Kerning(Glyph left, Glyph right) const;
    float Ascent() const { return ascent; }
    float Descent() const { return descent; }
    float LineHeight() const { return ascent + descent; }

    /// Returns a glyph's image, and renders it on first use. `shift` is the subpixel offset to the
    /// right, from 0 to 1.
    const Atlas::Region& Draw(Glyph glyph, float pixelSize, float shift) const;

private:
    struct Face;
    /// Returns the range of indices in `faces` for a weight.
    std::pair<std::size_t, std::size_t> FaceRange(bool bold) const;

    std::string name;
    std::vector<std::unique_ptr<Face>> faces;
    std::size_t firstBoldFace = 0;
    float ascent = 0, descent = 0;
};

using FontPtr = std::shared_ptr<const Font>;

/// Returns a font by its name in "Fonts.json", or null if there is none. An empty name selects the
/// first font.
FontPtr FindFont(std::string_view name = "");

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::FontPtr> {
    static void Read(const Json& json, host::FontPtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
