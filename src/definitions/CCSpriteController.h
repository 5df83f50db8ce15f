#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/OrderedMap.h"
#include "host/render/Sprite.h"

namespace ruvo {

/// The small pictures that all screens share, by name.
class CCSpriteController {
public:
    /// False when the name is taken: the first sprite stays.
    bool addSprite(host::SpritePtr sprite);
    void loadSpriteAltas(std::span<const host::SpritePtr> sprites);
    void removeCCTexture() { sprites.clear(); }

    bool CheckNameExist(std::string_view name) const { return sprites.contains(name); }
    /// The sprite, or none.
    host::SpritePtr getSpriteByName(std::string_view name) const;
    /// The sprite drawn for the current language, or else the one for all.
    host::SpritePtr getSpriteByName_Lang(std::string_view name) const;

private:
    std::unordered_map<std::string, host::SpritePtr, TextHash, std::equal_to<>> sprites;
};

}  // namespace ruvo
