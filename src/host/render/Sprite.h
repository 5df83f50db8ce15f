#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/render/Texture.h"

namespace ruvo::host {

/// A 2D image for canvases and the world.
class Sprite {
public:
    /// Creates a sprite from an image file. Throws if the file can't be read.
    ///
    /// An SVG file may have nine-slice borders, which keep their size when the image is stretched:
    /// <svg … data-border="left top right bottom">, or a single number for all four.
    Sprite(std::string name, std::filesystem::path file);
    /// Creates a sprite that shows an entire texture, including later changes to it.
    Sprite(std::string name, TexturePtr texture);

    const std::string& Name() const { return name; }
    float Width() const { return texture ? static_cast<float>(texture->Width()) : info.width; }
    float Height() const { return texture ? static_cast<float>(texture->Height()) : info.height; }
    const EdgeInsets& Border() const { return info.border; }

    /// Returns the texture, or null if the sprite was created from a file.
    const TexturePtr& GetTexture() const { return texture; }
    const std::filesystem::path& File() const { return file; }
    uint64_t Id() const { return id; }

private:
    std::string name;
    std::filesystem::path file;
    TexturePtr texture;
    ImageInfo info;
    uint64_t id;
};

using SpritePtr = std::shared_ptr<const Sprite>;

/// Returns the sprite at an asset path without an extension, e.g. "Icons/Coin", or null if it
/// doesn't exist. Throws if the file can't be read.
SpritePtr FindSprite(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::SpritePtr> {
    static void Read(const Json& json, host::SpritePtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
