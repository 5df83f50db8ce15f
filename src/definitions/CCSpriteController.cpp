#include "definitions/CCSpriteController.h"

#include "definitions/LanguageMgr.h"

namespace ruvo {

bool CCSpriteController::addSprite(host::SpritePtr sprite) {
    const std::string& name = sprite->Name();
    return sprites.emplace(name, std::move(sprite)).second;
}

void CCSpriteController::loadSpriteAltas(std::span<const host::SpritePtr> atlasSprites) {
    for (const host::SpritePtr& sprite : atlasSprites) addSprite(sprite);
}

host::SpritePtr CCSpriteController::getSpriteByName(std::string_view name) const {
    const auto found = sprites.find(name);
    return found == sprites.end() ? nullptr : found->second;
}

host::SpritePtr CCSpriteController::getSpriteByName_Lang(std::string_view name) const {
    const std::string localizedName = std::string(name) + std::string(LanguageMgr::getSuffix());
    return getSpriteByName(CheckNameExist(localizedName) ? std::string_view(localizedName) : name);
}

}  // namespace ruvo
