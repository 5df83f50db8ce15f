#pragma once

#include <filesystem>

#include "base/OrderedMap.h"
#include "base/Services.h"
#include "host/render/Sprite.h"

namespace ruvo {

/// A downloadable asset.
struct AAssetBundleSource {
    /// The name used for lookups.
    std::string name;
    /// The base URL of its bundle.
    std::string sourcePath;
    std::string group;
    /// Its path in the bundle.
    std::string rscPath;
    int32_t version = 0;
    /// True if it was registered before the last `ClearAssetBundle`.
    bool isOld = false;
};

/// The registry of downloadable assets and downloaded bundles. A singleton.
///
/// Maps asset names to paths in the downloaded bundles.
class AAssetBundleController {
public:
    static AAssetBundleController& Instance() { return Service<AAssetBundleController>(); }

    /// Reads a JSON list of bundles and queues their downloads from `downloadUrl`. If the list is
    /// invalid, throws without changing anything.
    void loadAssetList(std::string_view assetjson, const std::string& downloadUrl,
                       bool ignoreSceneBundle = false);

    /// Registers an asset. An existing asset with the same name is only replaced if it is old.
    void AddSource(const AAssetBundleSource& source);
    /// Adds the files of a bundle. Does nothing if a bundle with this name is already loaded.
    void addBundle(const std::string& name, const std::filesystem::path& file);
    /// Removes all bundles. Assets that are already in use stay valid.
    void ClearAssetBundle();

    /// Returns the path of an asset, or logs an error and returns an empty string. For example,
    /// "Prefab/Cell/SkillCell" refers to the asset "SkillCell" in the bundle "cell".
    std::string GetBundleAsset(std::string_view path) const;
    std::string GetBundleAsset(std::string_view bundleName, std::string_view fileName) const;
    /// True if `GetBundleAsset` would find the asset.
    bool HasBundleAsset(std::string_view path) const;
    std::vector<host::SpritePtr> GetBundleAllSprites(std::string_view bundleName) const;

    const OrderedMap<std::string, AAssetBundleSource>& Sources() const { return sources; }

private:
    struct Bundle {
        std::filesystem::path file;
        std::vector<std::string> paths;
    };
    /// An asset's path, or the reason why it wasn't found.
    struct LookupResult {
        std::string path, problem;
    };

    LookupResult Find(std::string_view bundleName, std::string_view fileName) const;

    OrderedMap<std::string, AAssetBundleSource> sources;
    OrderedMap<std::string, Bundle> bundles;
};

}  // namespace ruvo
