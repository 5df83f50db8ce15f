#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>
#include <vector>

#include "base/JsonSerializer.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// An RGBA image with premultiplied alpha. The rows are ordered from top to bottom.
struct Pixels {
    int width = 0, height = 0;
    std::vector<uint32_t> data;

    Pixels() = default;
    Pixels(int width, int height)
        : width(width), height(height), data(static_cast<std::size_t>(width) * height) {}

    uint32_t* Row(int y) { return data.data() + static_cast<std::size_t>(y) * width; }
    const uint32_t* Row(int y) const { return data.data() + static_cast<std::size_t>(y) * width; }
    /// Copies another image into this one at (x, y). The other image must fit.
    void CopyFrom(const Pixels& other, int x, int y);
};

/// True for vector images (SVG), which are rendered separately for each size.
bool IsVectorImage(const std::filesystem::path& file);

/// Loads an image file. SVG images are rendered at the given size, others are resized to it. A size
/// of 0 keeps the image's own size. Throws if the file can't be read.
Pixels LoadPixels(const std::filesystem::path& file, int width = 0, int height = 0);

/// The size and the nine-slice borders of an image file. Only SVG files can have borders.
struct ImageInfo {
    float width = 0, height = 0;
    Edges border;
};
ImageInfo ReadImageInfo(const std::filesystem::path& file);

/// Returns a new ID that is unique across textures, sprites, font files and models.
uint64_t NewResourceId();

/// An image that can be drawn. The renderer identifies it by its ID.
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
    /// Replaces a part of the image. The renderer only uploads changed rows.
    void ReplacePart(const Pixels& part, int x, int y);
    /// Replaces the whole image. The new one may have a different size.
    void Replace(Pixels image);

    struct Rows {
        int first = 0, end = 0;
    };
    Rows TakeChangedRows() const;
    /// True if there are changes that the renderer hasn't uploaded yet.
    bool HasChanged() const { return changed.end > changed.first; }

private:
    Pixels pixels;
    uint64_t id;
    bool repeats;
    mutable Rows changed;
};

using TexturePtr = std::shared_ptr<Texture>;

/// Returns the texture of an asset such as "Pictures/Sky.png", and loads it on first use. If this
/// fails, logs the error and returns null.
TexturePtr FindTexture(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::TexturePtr> {
    static void Read(const Json& json, host::TexturePtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
