#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/render/Atlas.h"

namespace ruvo::host {

/// Letters of one kind, in a normal and a bold cut. What the first file lacks is taken from the
/// next.
class Font {
public:
    struct Cut {
        std::vector<std::string> normal, bold;
        static constexpr auto fields =
            Fields(Field("normal", &Cut::normal), Field("bold", &Cut::bold));
    };
    /// Files are named as in "NotoSansCJK-Bold.ttc#2", the number being the font's place in it.
    Font(std::string name, const Cut& files);
    ~Font();

    const std::string& Name() const { return name; }

    /// A letter of a certain cut. What is joined of several has no letter of its own.
    struct Glyph {
        uint16_t face = 0;
        uint32_t index = 0;
        char32_t letter = 0;
    };
    Glyph Find(char32_t letter, bool bold) const;
    /// The one picture of an emoji that is joined of several, if there is any.
    std::optional<Glyph> FindJoined(std::string_view emoji, bool bold) const;

    // All for a size of 1. They do not depend on the size in pixels.
    float Advance(Glyph glyph) const;
    /// How much farther apart two neighbours stand. It is below 0 in "To", whose "o" moves under
    /// the "T".
    float Kerning(Glyph left, Glyph right) const;
    float Ascent() const { return ascent; }
    float Descent() const { return descent; }
    float LineHeight() const { return ascent + descent; }

    /// The picture of a letter. `shift` moves it right by a part of a pixel.
    const Atlas::Region& Draw(Glyph glyph, float pixelSize, float shift) const;

private:
    struct Face;
    /// The places of the faces of a cut, in which letters are looked for.
    std::pair<std::size_t, std::size_t> FacesOf(bool bold) const;

    std::string name;
    std::vector<std::unique_ptr<Face>> faces;
    std::size_t boldStart = 0;
    float ascent = 0, descent = 0;
};

using FontPtr = std::shared_ptr<const Font>;

/// The font of a name in "Fonts.json"; an empty name gives the first one, an unknown one none.
FontPtr FindFont(std::string_view name = "");

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonForm<host::FontPtr> {
    static void Read(const Json& json, host::FontPtr& value, const JsonPlace& place);
};

}  // namespace ruvo
