#pragma once

#include "ui/resources/AAssetBundleController.h"

namespace ruvo {

/// A bundle and its assets, as specified in an asset list.
struct AAssetBundleGroup {
    std::string groupName;
    std::string downloadURL;
    int32_t version = 0;
    OrderedMap<std::string, AAssetBundleSource> sources;
};

}  // namespace ruvo
