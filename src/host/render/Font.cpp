#include "host/render/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ft.h>

#include <algorithm>
#include <array>
#include <span>
#include <stdexcept>
#include <unordered_map>

#include "base/Json.h"
#include "base/Numbers.h"
#include "base/OrderedMap.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"

namespace ruvo::host {

namespace {

namespace fs = std::filesystem;

/// The FreeType library. Fonts share ownership of it, because they may outlive this service.
struct FreeTypeLibrary {
    FreeTypeLibrary() {
        FT_Library library = nullptr;
        if (FT_Init_FreeType(&library)) throw std::runtime_error("Can't initialise FreeType");
        handle.reset(library, FT_Done_FreeType);
    }
    std::shared_ptr<FT_LibraryRec_> handle;
};

/// Searches for a font file in the program's assets, then in the system fonts. Returns an empty
/// path if it isn't found.
fs::path FindFontFile(const std::string& file) {
    if (const fs::path own = Service<Assets>().Find("Fonts/" + file); !own.empty()) return own;
    std::error_code error;
    constexpr auto readable = fs::directory_options::skip_permission_denied;
    for (fs::recursive_directory_iterator it("/usr/share/fonts", readable, error), end; it != end;
         it.increment(error)) {
        if (it->path().filename() == file) return it->path();
    }
    return {};
}

/// A closed contour of a glyph's outline.
struct Contour {
    std::span<FT_Vector> points;
    /// Twice the signed area. The sign depends on the direction of the contour.
    double area = 0;

    explicit Contour(std::span<FT_Vector> points) : points(points) {
        for (FT_Vector last = points.back(); const FT_Vector& point : points) {
            area += static_cast<double>(last.x) * point.y - static_cast<double>(point.x) * last.y;
            last = point;
        }
    }
    bool Contains(const FT_Vector& position) const {
        bool isInside = false;
        for (FT_Vector last = points.back(); const FT_Vector& point : points) {
            if ((point.y > position.y) != (last.y > position.y)) {
                const double fraction = static_cast<double>(position.y - point.y) /
                                        static_cast<double>(last.y - point.y);
                isInside ^= point.x + fraction * static_cast<double>(last.x - point.x) > position.x;
            }
            last = point;
        }
        return isInside;
    }
};

/// Fills the holes that appear in some fonts where strokes with opposite winding directions
/// overlap.
///
/// Reverses contours that wind like a hole, but only partly overlap other contours. Real holes are
/// mostly inside another contour.
void FillOverlapHoles(FT_Outline& outline) {
    std::vector<Contour> contours;
    double totalArea = 0;
    for (int i = 0, start = 0; i < outline.n_contours; start = outline.contours[i++] + 1) {
        const std::span points(outline.points + start, outline.points + outline.contours[i] + 1);
        if (!points.empty()) totalArea += contours.emplace_back(points).area;
    }
    for (const Contour& contour : contours) {
        if (contour.area * totalArea >= 0) continue;
        const auto innerPointCount =
            std::ranges::count_if(contour.points, [&](const FT_Vector& point) {
                return std::ranges::any_of(contours, [&](const Contour& other) {
                    return other.area * totalArea > 0 && other.Contains(point);
                });
            });
        if (innerPointCount == 0 || innerPointCount * 2 >= std::ssize(contour.points)) continue;
        // A contour can't start with a cubic control point, so the first point stays in place.
        const auto start = contour.points.data() - outline.points;
        std::ranges::reverse(contour.points.subspan(1));
        std::ranges::reverse(std::span(outline.tags + start, contour.points.size()).subspan(1));
    }
}

/// The result of text shaping, which may combine or move glyphs.
struct ShapedText {
    ShapedText(hb_font_t* font, std::string_view text) {
        hb_buffer_set_flags(buffer.get(), HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES);
        hb_buffer_add_utf8(buffer.get(), text.data(), static_cast<int>(text.size()), 0, -1);
        hb_buffer_guess_segment_properties(buffer.get());
        hb_shape(font, buffer.get(), nullptr, 0);
        unsigned int count = 0;
        const hb_glyph_info_t* const first = hb_buffer_get_glyph_infos(buffer.get(), &count);
        glyphs = {first, count};
        positions = hb_buffer_get_glyph_positions(buffer.get(), nullptr);
    }
    const std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)> buffer{hb_buffer_create(),
                                                                            hb_buffer_destroy};
    std::span<const hb_glyph_info_t> glyphs;
    const hb_glyph_position_t* positions = nullptr;
};

constexpr uint64_t fontOwnerFlag = uint64_t{1} << 63;
constexpr int subpixelStepsPerPixel = 4;

}  // namespace

/// A font file with cached glyph metrics.
struct Font::Face {
    struct FontDeleter {
        void operator()(hb_font_t* font) const { hb_font_destroy(font); }
    };

    explicit Face(const std::string& file) {
        const std::size_t mark = file.find('#');
        const fs::path path = FindFontFile(file.substr(0, mark));
        const long faceIndex = mark == file.npos ? 0 : std::stol(file.substr(mark + 1));
        if (path.empty() || FT_New_Face(library.get(), path.c_str(), faceIndex, &face)) {
            throw std::runtime_error("Can't load the font file " + file);
        }
        hb_face_t* const tables = hb_ft_face_create_referenced(face);
        shaper.reset(hb_font_create(tables));
        hb_face_destroy(tables);
    }
    ~Face() { FT_Done_Face(face); }
    float UnitsToEm(FT_Pos units) const { return static_cast<float>(units) / face->units_per_EM; }

    const std::shared_ptr<FT_LibraryRec_> library = Service<FreeTypeLibrary>().handle;
    FT_Face face = nullptr;
    std::unique_ptr<hb_font_t, FontDeleter> shaper;
    const uint64_t id = GenerateResourceId();
    std::unordered_map<uint32_t, float> advances;
    /// Keyed by the indices of the left and the right glyph.
    std::unordered_map<uint64_t, float> kernings;
};

Font::Font(std::string name, const FontFiles& files) : name(std::move(name)) {
    for (const std::string& file : files.normal) faces.push_back(std::make_unique<Face>(file));
    firstBoldFaceIndex = faces.size();
    for (const std::string& file : files.bold) faces.push_back(std::make_unique<Face>(file));
    if (faces.empty()) throw std::runtime_error("The font " + this->name + " has no files");
    ascent = faces.front()->UnitsToEm(faces.front()->face->ascender);
    descent = -faces.front()->UnitsToEm(faces.front()->face->descender);
}

Font::~Font() = default;

std::pair<std::size_t, std::size_t> Font::GetFaceRange(bool isBold) const {
    const bool hasBold = firstBoldFaceIndex < faces.size();
    if (isBold && hasBold) return {firstBoldFaceIndex, faces.size()};
    return {0, firstBoldFaceIndex > 0 ? firstBoldFaceIndex : faces.size()};
}

Font::Glyph Font::Find(char32_t codePoint, bool isBold) const {
    const auto [start, end] = GetFaceRange(isBold);
    for (std::size_t i = start; i < end; ++i) {
        const uint32_t index = FT_Get_Char_Index(faces[i]->face, codePoint);
        if (index != 0) return {static_cast<uint16_t>(i), index, codePoint};
    }
    return {static_cast<uint16_t>(start)};
}

std::optional<Font::Glyph> Font::FindEmojiGlyph(std::string_view emoji, bool isBold) const {
    const auto [start, end] = GetFaceRange(isBold);
    for (std::size_t i = start; i < end; ++i) {
        const ShapedText shaped(faces[i]->shaper.get(), emoji);
        if (shaped.glyphs.size() == 1 && shaped.glyphs[0].codepoint != 0) {
            return Glyph{static_cast<uint16_t>(i), shaped.glyphs[0].codepoint};
        }
    }
    return std::nullopt;
}

float Font::Advance(Glyph glyph) const {
    Face& face = *faces[glyph.faceIndex];
    const auto known = face.advances.find(glyph.index);
    if (known != face.advances.end()) return known->second;
    const bool isLoaded = !FT_Load_Glyph(face.face, glyph.index, FT_LOAD_NO_SCALE);
    return face.advances[glyph.index] =
               isLoaded ? face.UnitsToEm(face.face->glyph->metrics.horiAdvance) : 0;
}

float Font::Kerning(Glyph left, Glyph right) const {
    if (left.faceIndex != right.faceIndex || !left.codePoint || !right.codePoint) return 0;
    // Full-width characters, e.g. in Chinese and Japanese, aren't kerned.
    if (Advance(left) == 1) return 0;
    Face& face = *faces[left.faceIndex];
    const auto [kerning, isNew] =
        face.kernings.try_emplace(uint64_t{left.index} << 32 | right.index);
    if (!isNew) return kerning->second;
    std::string pair;
    AppendCodePoint(pair, left.codePoint);
    AppendCodePoint(pair, right.codePoint);
    hb_font_t* const shaper = face.shaper.get();
    const ShapedText shaped(shaper, pair);
    const std::array glyphIndices{left.index, right.index};
    if (!std::ranges::equal(shaped.glyphs, glyphIndices, {}, &hb_glyph_info_t::codepoint)) return 0;
    // Older kerning tables split the kerning between the two glyphs, so both changes are added up.
    FT_Pos kerningUnits = 0;
    for (std::size_t i = 0; i < glyphIndices.size(); ++i) {
        kerningUnits +=
            shaped.positions[i].x_advance - hb_font_get_glyph_h_advance(shaper, glyphIndices[i]);
    }
    return kerning->second = face.UnitsToEm(kerningUnits);
}

const Atlas::Region& Font::Draw(Glyph glyph, float pixelSize, float subpixelOffset) const {
    auto& atlas = Service<Atlas>();
    Face& face = *faces[glyph.faceIndex];
    const auto size = RoundHalfAway<uint32_t>(pixelSize * 4);
    const auto subpixelStep =
        Floor<uint32_t>(subpixelOffset * subpixelStepsPerPixel) % subpixelStepsPerPixel;
    const Atlas::Key key{fontOwnerFlag | face.id << 32 | glyph.index,
                         uint64_t{size} << 8 | subpixelStep};
    if (const auto* known = atlas.Find(key)) return *known;

    const FT_GlyphSlot slot = face.face->glyph;
    const bool isLoaded =
        !FT_Set_Char_Size(face.face, 0, static_cast<FT_F26Dot6>(size) * 16, 72, 72) &&
        !FT_Load_Glyph(face.face, glyph.index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
    if (!isLoaded) return atlas.Add(key, Bitmap());
    FillOverlapHoles(slot->outline);
    FT_Outline_Translate(&slot->outline,
                         static_cast<FT_Pos>(subpixelStep * 64 / subpixelStepsPerPixel), 0);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return atlas.Add(key, Bitmap());

    const FT_Bitmap& bitmap = slot->bitmap;
    Bitmap pixels(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows));
    for (int y = 0; y < pixels.height; ++y) {
        const unsigned char* row = bitmap.buffer + std::ptrdiff_t{y} * bitmap.pitch;
        for (int x = 0; x < pixels.width; ++x) pixels.Row(y)[x] = row[x] * 0x01010101u;
    }
    return atlas.Add(key, pixels, {slot->bitmap_left, slot->bitmap_top - pixels.height});
}

FontPtr FindFont(std::string_view name) {
    struct FontCache {
        FontCache() {
            const auto file = Service<Assets>().Find("Fonts.json");
            const auto text = file.empty() ? std::nullopt : ReadFile(file);
            if (!text) throw std::runtime_error("Fonts.json not found");
            const JsonPath jsonPath = JsonPath::HandWritten("Fonts.json");
            const OrderedJson fonts = ParseOrderedJson(*text, "Fonts.json");
            for (const auto& [font, files] : fonts.items()) {
                ReadJson(Json(files), fontFiles[font], JsonPath(jsonPath, font));
            }
        }
        OrderedMap<std::string, Font::FontFiles> fontFiles;
        std::unordered_map<std::string, FontPtr> fonts;
    };
    auto& [fontFiles, fonts] = Service<FontCache>();
    const std::string key(name.empty() && !fontFiles.IsEmpty() ? fontFiles.begin()->first : name);
    if (const auto found = fonts.find(key); found != fonts.end()) return found->second;
    const Font::FontFiles* files = fontFiles.Find(key);
    return fonts[key] = files ? std::make_shared<Font>(key, *files) : nullptr;
}

}  // namespace ruvo::host

namespace ruvo {

void JsonSerializer<host::FontPtr>::Read(const Json& json, host::FontPtr& value,
                                         const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.ThrowMismatch("the name of a font", json);
    value = host::FindFont(json.get_ref<const std::string&>());
    if (!value) jsonPath.ThrowMismatch("a font from Fonts.json", json);
}

}  // namespace ruvo
