#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>
#include <vector>

#include "base/JsonForm.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// Pixels in rows from top to bottom: red, green, blue, alpha, the colours multiplied by alpha.
struct Pixels {
    int width = 0, height = 0;
    std::vector<uint32_t> data;

    Pixels() = default;
    Pixels(int width, int height)
        : width(width), height(height), data(static_cast<std::size_t>(width) * height) {}

    uint32_t* Row(int y) { return data.data() + static_cast<std::size_t>(y) * width; }
    const uint32_t* Row(int y) const { return data.data() + static_cast<std::size_t>(y) * width; }
    /// Puts another picture in; it must fit.
    void Place(const Pixels& other, int x, int y);
};

/// Whether a picture file is drawn anew for each size.
bool IsDrawing(const std::filesystem::path& file);

/// A picture file. A drawing (SVG) is drawn at `width` × `height`, other pictures are resized to
/// it; 0 keeps their own size. Fails with the reason.
Pixels LoadPicture(const std::filesystem::path& file, int width = 0, int height = 0);

/// What a picture file tells about itself. Only drawings name a border.
struct PictureHead {
    float width = 0, height = 0;
    Edges border;
};
PictureHead ReadPictureHead(const std::filesystem::path& file);

/// A number that no other texture, sprite or font file of the running program has.
uint64_t NewPictureId();

/// A picture that can be drawn. Its number tells the drawing side which one it is.
class Texture {
public:
    explicit Texture(Pixels pixels, bool repeats = false);
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return pixels.width; }
    int Height() const { return pixels.height; }
    uint64_t Id() const { return id; }
    bool Repeats() const { return repeats; }

    const Pixels& GetPixels() const { return pixels; }
    /// Changes a part. The drawing side takes over the rows that have changed since it last looked.
    void Place(const Pixels& part, int x, int y);
    /// Becomes another picture, which may have another size.
    void Replace(Pixels picture);

    struct Rows {
        int first = 0, end = 0;
    };
    Rows TakeChangedRows() const;
    /// Whether the drawing side has still to look.
    bool HasChanged() const { return changed.end > changed.first; }

private:
    Pixels pixels;
    uint64_t id;
    bool repeats;
    mutable Rows changed;
};

using TexturePtr = std::shared_ptr<Texture>;

/// The texture of an asset, such as "Pictures/Sky.png"; loaded at its first use. A missing one is
/// logged and gives none.
TexturePtr FindTexture(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonForm<host::TexturePtr> {
    static void Read(const Json& json, host::TexturePtr& value, const JsonPlace& place);
};

}  // namespace ruvo
