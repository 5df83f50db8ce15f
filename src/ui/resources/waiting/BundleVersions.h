#pragma once

#include <span>

#include "ui/resources/AAssetBundleController.h"

namespace ruvo {

/// The last used bundle list and URL, as stored on the device.
struct AAssetBundleCacheVersion {
    static constexpr std::string_view kList = "CachedBuildList", kUrl = "CachedBundleURL";

    AAssetBundleCacheVersion();

    /// Stores a value under `kList` or `kUrl` for the next run.
    static void Save(std::string_view key, std::string_view text);

    std::string list, url;
};

/// Registers assets and queues the downloads of their bundles. An alternative to `loadAssetList`
/// that doesn't need a JSON list.
void checkAssetsVersion(std::span<const AAssetBundleSource> sources);

}  // namespace ruvo
