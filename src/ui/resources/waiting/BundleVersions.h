#pragma once

#include <span>

#include "ui/resources/AAssetBundleController.h"

namespace ruvo {

/// Which bundles the device had last, and from where.
struct AAssetBundleCacheVersion {
    static constexpr std::string_view kList = "CachedBuildList", kUrl = "CachedBundleURL";

    AAssetBundleCacheVersion();

    /// Under `kList` or `kUrl`, for the next run.
    static void Save(std::string_view key, std::string_view text);

    std::string list, url;
};

/// Makes assets known without a list and queues the downloads of their bundles.
void checkAssetsVersion(std::span<const AAssetBundleSource> sources);

}  // namespace ruvo
