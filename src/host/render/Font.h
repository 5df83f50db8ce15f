#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/render/Atlas.h"

namespace ruvo::host {

/// A font family with a regular and a bold weight. Each weight consists of a font file and fallback
/// fonts for missing glyphs.
class Font {
public:
    struct FontFiles {
        std::vector<std::string> normal, bold;
        static constexpr auto fields =
            Fields(Field("normal", &FontFiles::normal), Field("bold", &FontFiles::bold));
    };
    /// Loads the font files. Fonts in a font collection are selected by index, e.g.
    /// "NotoSansCJK-Bold.ttc#2". Throws if a file can't be loaded.
    Font(std::string name, const FontFiles& files);
    ~Font();

    const std::string& Name() const { return name; }

    /// A glyph in one of the font files. `codePoint` is 0 if the glyph is missing or represents
    /// several characters.
    struct Glyph {
        uint16_t faceIndex = 0;
        uint32_t index = 0;
        char32_t codePoint = 0;
    };
    Glyph Find(char32_t codePoint, bool isBold) const;
    /// Returns the glyph for an emoji that consists of several code points, or `std::nullopt` if no
    /// font file contains it.
    std::optional<Glyph> FindEmojiGlyph(std::string_view emoji, bool isBold) const;

    // Metrics at font size 1. They scale linearly with the font size.
    float Advance(Glyph glyph) const;
    /// Returns the kerning between two adjacent glyphs. Negative values move them closer together.
    float Kerning(Glyph left, Glyph right) const;
    float Ascent() const { return ascent; }
    float Descent() const { return descent; }
    float LineHeight() const { return ascent + descent; }

    /// Returns a glyph's region in the atlas, rasterising the glyph on first use. `subpixelOffset`
    /// shifts the glyph to the right by a fraction of a pixel.
    const Atlas::Region& Draw(Glyph glyph, float pixelSize, float subpixelOffset) const;

private:
    struct Face;
    /// Returns the index range [begin, end) of a weight's font files in `faces`.
    std::pair<std::size_t, std::size_t> GetFaceRange(bool isBold) const;

    std::string name;
    std::vector<std::unique_ptr<Face>> faces;
    std::size_t firstBoldFaceIndex = 0;
    float ascent = 0, descent = 0;
};

using FontPtr = std::shared_ptr<const Font>;

/// Returns a font by its name in "Fonts.json", or null if there is none. An empty name selects the
/// first font. Throws if the font's files can't be loaded.
FontPtr FindFont(std::string_view name = "");

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::FontPtr> {
    static void Read(const Json& json, host::FontPtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
