#pragma once

#include <span>

#include "ui/resources/AAssetBundleController.h"

namespace ruvo {

/// The bundle list and base URL that the previous run saved on the device.
struct AAssetBundleCacheVersion {
    static constexpr std::string_view kListKey = "CachedBuildList", kUrlKey = "CachedBundleURL";

    AAssetBundleCacheVersion();

    /// Saves `text` for the next run. `key` is `kListKey` or `kUrlKey`.
    static void Save(std::string_view key, std::string_view text);

    std::string list, baseUrl;
};

/// Registers assets and queues their bundles for download.
void checkAssetsVersion(std::span<const AAssetBundleSource> sources);

}  // namespace ruvo
