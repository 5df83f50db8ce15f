#pragma once

#include <filesystem>

#include "base/OrderedMap.h"
#include "base/Services.h"
#include "host/render/Sprite.h"

namespace ruvo {

/// A downloadable asset.
struct AAssetBundleSource {
    /// The unique name used to look up the asset.
    std::string name;
    /// The base URL for downloading the asset's bundle.
    std::string baseUrl;
    std::string group;
    /// The asset's path in the bundle.
    std::string assetPath;
    int32_t version = 0;
    /// True if the asset was registered before the last `ClearAssetBundle` call. Stale assets can
    /// be replaced.
    bool isStale = false;
};

/// The registry of downloadable assets and downloaded bundles.
class AAssetBundleController {
public:
    static AAssetBundleController& Instance() { return Service<AAssetBundleController>(); }

    /// Parses a JSON list of bundles and queues them for download from `downloadUrl`. If the list
    /// is invalid, throws without changing anything.
    void loadAssetList(std::string_view assetListJson, const std::string& downloadUrl,
                       bool ignoreSceneBundle = false);

    /// Registers an asset. Replaces an existing asset with the same name only if that asset is
    /// stale.
    void AddSource(const AAssetBundleSource& source);
    /// Registers a downloaded bundle. Does nothing if the name is already registered. Throws if the
    /// file isn't a valid bundle.
    void addBundle(const std::string& name, const std::filesystem::path& file);
    /// Unregisters all bundles. Assets already in use remain valid.
    void ClearAssetBundle();

    /// Returns the path of a downloaded asset. For example, "Prefab/Cell/SkillCell" refers to the
    /// asset "SkillCell" in the bundle "cell". If the asset doesn't exist, logs an error and
    /// returns an empty string.
    std::string GetBundleAsset(std::string_view path) const;
    std::string GetBundleAsset(std::string_view bundleName, std::string_view fileName) const;
    /// Returns true if the asset exists in a downloaded bundle.
    bool HasBundleAsset(std::string_view path) const;
    std::vector<host::SpritePtr> GetBundleSprites(std::string_view bundleName) const;

    const OrderedMap<std::string, AAssetBundleSource>& Sources() const { return sources; }

private:
    struct Bundle {
        std::filesystem::path filePath;
        std::vector<std::string> assetPaths;
    };
    /// The result of an asset lookup: a path or an error message.
    struct LookupResult {
        std::string path, error;
    };

    LookupResult Find(std::string_view bundleName, std::string_view fileName) const;

    OrderedMap<std::string, AAssetBundleSource> sources;
    OrderedMap<std::string, Bundle> bundles;
};

}  // namespace ruvo
