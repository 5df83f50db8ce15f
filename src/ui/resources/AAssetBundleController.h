#pragma once

#include <filesystem>

#include "base/OrderedMap.h"
#include "base/Services.h"
#include "host/render/Sprite.h"

namespace ruvo {

/// An asset that can be downloaded.
struct AAssetBundleSource {
    /// The name by which it is looked up.
    std::string name;
    /// The start of its bundle's address.
    std::string sourcePath;
    std::string group;
    /// Its path in the bundle.
    std::string rscPath;
    int32_t version = 0;
    /// Whether its list is older than the last time that all bundles were forgotten.
    bool isOld = false;
};

/// Knows what can be downloaded and what has been. Exists once.
///
/// An asset is found by the bundle and the name that its list gives it, and answered as the path by
/// which the host knows it.
class AAssetBundleController {
public:
    static AAssetBundleController& Instance() { return Service<AAssetBundleController>(); }

    /// Reads a list of bundles and queues their downloads, from addresses that begin with
    /// `downloadUrl`. A list that is damaged changes nothing and is an error.
    void loadAssetList(std::string_view assetjson, const std::string& downloadUrl,
                       bool ignoreSceneBundle = false);

    /// The first asset of a name stays, unless it is old.
    void AddSource(const AAssetBundleSource& source);
    /// The first bundle of a name stays.
    void addBundle(const std::string& name, const std::filesystem::path& file);
    /// Forgets all bundles. Who shows something from them goes on showing it.
    void ClearAssetBundle();

    /// "Prefab/Cell/SkillCell" is the asset "SkillCell" of the bundle "cell". Empty, with a log
    /// entry, when there is none.
    std::string GetBundleAsset(std::string_view path) const;
    std::string GetBundleAsset(std::string_view bundleName, std::string_view fileName) const;
    /// Whether `GetBundleAsset` would find it.
    bool HasBundleAsset(std::string_view path) const;
    std::vector<host::SpritePtr> GetBundleAllSprites(std::string_view bundleName) const;

    const OrderedMap<std::string, AAssetBundleSource>& Sources() const { return sources; }

private:
    struct Bundle {
        std::filesystem::path file;
        std::vector<std::string> paths;
    };
    /// The path of an asset, or why there is none.
    struct Found {
        std::string path, problem;
    };

    Found Find(std::string_view bundleName, std::string_view fileName) const;

    OrderedMap<std::string, AAssetBundleSource> sources;
    OrderedMap<std::string, Bundle> bundles;
};

}  // namespace ruvo
