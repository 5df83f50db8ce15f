#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/render/Texture.h"

namespace ruvo::host {

/// An image for a canvas or the world. On a canvas, SVG images are sharp at every size.
class Sprite {
public:
    /// Creates a sprite from an image file.
    ///
    /// An SVG file may have nine-slice borders, which keep their size when the image is stretched:
    /// <svg … data-border="left top right bottom">, or one number for all.
    Sprite(std::string name, std::filesystem::path file);
    /// Creates a sprite that shows an entire texture. The texture's content may change later.
    Sprite(std::string name, TexturePtr texture);

    const std::string& Name() const { return name; }
    float Width() const { return texture ? static_cast<float>(texture->Width()) : info.width; }
    float Height() const { return texture ? static_cast<float>(texture->Height()) : info.height; }
    const Edges& Border() const { return info.border; }

    /// The texture, or null if the sprite is from a file.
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

/// Returns the sprite of an asset, or null if it doesn't exist. The path has no extension:
/// "Icons/Coin" finds "Icons/Coin.svg" or "Icons/Coin.png".
SpritePtr FindSprite(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::SpritePtr> {
    static void Read(const Json& json, host::SpritePtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
