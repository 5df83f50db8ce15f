#pragma once

#include <map>

#include "base/Services.h"
#include "host/render/UnusedSprites.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

/// Reference-counts large sprites and unloads those no longer in use.
class MainHandleUnloadAssets {
public:
    static MainHandleUnloadAssets& Instance() { return Service<MainHandleUnloadAssets>(); }

    /// Returns a sprite and increments its reference count.
    host::SpritePtr GetAsset(std::string_view resourcePath) {
        ++pathCountPair[std::string(resourcePath)];
        return GetAssetsUtils::GetSprite(resourcePath);
    }
    /// Decrements a sprite's reference count. When the count reaches 0, unloads all unused sprites.
    /// Must be called exactly once for each `GetAsset` call.
    void UnloadAssetBundle(std::string_view path) {
        const auto entry = pathCountPair.find(path);
        if (entry == pathCountPair.end() || --entry->second > 0) return;
        pathCountPair.erase(entry);
        host::RemoveUnusedSprites();
    }

private:
    std::map<std::string, int32_t, std::less<>> pathCountPair;
};

}  // namespace ruvo
