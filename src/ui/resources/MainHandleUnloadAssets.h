#pragma once

#include <map>

#include "base/Services.h"
#include "host/render/UnusedSprites.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

/// Counts who shows large pictures, and frees them when nobody does any more. Exists once.
class MainHandleUnloadAssets {
public:
    static MainHandleUnloadAssets& Instance() { return Service<MainHandleUnloadAssets>(); }

    host::SpritePtr GetAsset(std::string_view resourcePath) {
        ++pathCountPair[std::string(resourcePath)];
        return GetAssetsUtils::GetSprite(resourcePath);
    }
    /// For each `GetAsset`.
    void UnloadAssetBundle(std::string_view path) {
        const auto counted = pathCountPair.find(path);
        if (counted == pathCountPair.end() || --counted->second > 0) return;
        pathCountPair.erase(counted);
        host::ForgetUnusedSprites();
    }

private:
    std::map<std::string, int32_t, std::less<>> pathCountPair;
};

}  // namespace ruvo
