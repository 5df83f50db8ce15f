#pragma once

#include <map>

#include "base/Services.h"
#include "host/render/UnusedSprites.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

/// Counts references to large sprites and frees them when they are no longer used. A singleton.
class MainHandleUnloadAssets {
public:
    static MainHandleUnloadAssets& Instance() { return Service<MainHandleUnloadAssets>(); }

    host::SpritePtr GetAsset(std::string_view resourcePath) {
        ++pathCountPair[std::string(resourcePath)];
        return GetAssetsUtils::GetSprite(resourcePath);
    }
    /// Releases a sprite. Must be called once for each `GetAsset`.
    void UnloadAssetBundle(std::string_view path) {
        const auto counted = pathCountPair.find(path);
        if (counted == pathCountPair.end() || --counted->second > 0) return;
        pathCountPair.erase(counted);
        host::RemoveUnusedSprites();
    }

private:
    std::map<std::string, int32_t, std::less<>> pathCountPair;
};

}  // namespace ruvo
