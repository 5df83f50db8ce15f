#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>
#include <vector>

#include "base/JsonSerializer.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// An RGBA image with premultiplied alpha. Rows are stored from top to bottom.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint32_t> data;

    Bitmap() = default;
    Bitmap(int width, int height)
        : width(width), height(height), data(static_cast<std::size_t>(width) * height) {}

    uint32_t* Row(int y) { return data.data() + static_cast<std::size_t>(y) * width; }
    const uint32_t* Row(int y) const { return data.data() + static_cast<std::size_t>(y) * width; }
    /// Copies `other` into this image at (x, y). `other` must fit within this image.
    void CopyFrom(const Bitmap& other, int x, int y);
};

/// Returns true if the file is a vector image (SVG).
bool IsVectorImage(const std::filesystem::path& file);

/// Loads an image file at the given size. If `width` is 0, the image keeps its original size.
/// Throws if the file can't be read.
Bitmap LoadBitmap(const std::filesystem::path& file, int width = 0, int height = 0);

/// The size and nine-slice borders of an image file. Only SVG files can have borders.
struct ImageInfo {
    float width = 0, height = 0;
    EdgeInsets border;
};
ImageInfo ReadImageInfo(const std::filesystem::path& file);

/// Returns a new ID that is unique among textures, sprites, font files and models.
uint64_t GenerateResourceId();

/// An image that is uploaded to the GPU on first use and re-uploaded after changes.
class Texture {
public:
    explicit Texture(Bitmap pixels, bool isRepeating = false);
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return pixels.width; }
    int Height() const { return pixels.height; }
    uint64_t Id() const { return id; }
    bool IsRepeating() const { return isRepeating; }

    const Bitmap& GetBitmap() const { return pixels; }
    /// Copies `region` into the image at (x, y).
    void ReplaceRegion(const Bitmap& region, int x, int y);
    /// Replaces the entire image. The new image may have a different size.
    void Replace(Bitmap image);

    struct RowRange {
        int begin = 0, end = 0;
    };
    /// Returns the range of rows changed since the last call, then resets it.
    RowRange ConsumeChangedRows() const;
    /// Returns true if changes to the image have yet to be uploaded to the GPU.
    bool HasPendingChanges() const { return changed.end > changed.begin; }

private:
    Bitmap pixels;
    uint64_t id;
    bool isRepeating;
    mutable RowRange changed;
};

using TexturePtr = std::shared_ptr<Texture>;

/// Returns the texture at an asset path such as "Pictures/Sky.png", loading it unless it is already
/// in use. If loading fails, logs the error and returns null.
TexturePtr FindTexture(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::TexturePtr> {
    static void Read(const Json& json, host::TexturePtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
