#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/render/Texture.h"

namespace ruvo::host {

/// A picture for a canvas or the world. On a canvas, drawings stay sharp at every size.
class Sprite {
public:
    /// A picture file. A drawing may name the edges that keep their size when it is stretched:
    /// <svg … data-border="left top right bottom">, or one number for all.
    Sprite(std::string name, std::filesystem::path file);
    /// A whole texture, which may change later.
    Sprite(std::string name, TexturePtr texture);

    const std::string& Name() const { return name; }
    float Width() const { return texture ? static_cast<float>(texture->Width()) : head.width; }
    float Height() const { return texture ? static_cast<float>(texture->Height()) : head.height; }
    const Edges& Border() const { return head.border; }

    /// None when the sprite comes from a file.
    const TexturePtr& GetTexture() const { return texture; }
    const std::filesystem::path& File() const { return file; }
    uint64_t Id() const { return id; }

private:
    std::string name;
    std::filesystem::path file;
    TexturePtr texture;
    PictureHead head;
    uint64_t id;
};

using SpritePtr = std::shared_ptr<const Sprite>;

/// The sprite of an asset, such as "Icons/Coin" for "Icons/Coin.svg" or ".png"; none when there is
/// no such file.
SpritePtr FindSprite(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonForm<host::SpritePtr> {
    static void Read(const Json& json, host::SpritePtr& value, const JsonPlace& place);
};

}  // namespace ruvo
