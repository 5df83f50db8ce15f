#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/OrderedMap.h"
#include "host/render/Sprite.h"

namespace ruvo {

/// A registry of shared sprites, keyed by name.
class CCSpriteController {
public:
    /// Adds a sprite. If its name is already taken, keeps the existing sprite and returns false.
    bool addSprite(host::SpritePtr sprite);
    void loadSpriteAltas(std::span<const host::SpritePtr> sprites);
    void removeCCTexture() { sprites.clear(); }

    bool CheckNameExist(std::string_view name) const { return sprites.contains(name); }
    /// Returns the sprite with this name, or null if there is none.
    host::SpritePtr getSpriteByName(std::string_view name) const;
    /// Returns the sprite's variant for the current language, else the sprite with the plain name,
    /// or null if neither exists.
    host::SpritePtr getSpriteByName_Lang(std::string_view name) const;

private:
    std::unordered_map<std::string, host::SpritePtr, StringHash, std::equal_to<>> sprites;
};

}  // namespace ruvo
