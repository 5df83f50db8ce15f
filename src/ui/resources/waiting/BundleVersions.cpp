#include "ui/resources/waiting/BundleVersions.h"

#include "host/device/Preferences.h"
#include "ui/resources/AAssetBundleDownloadManager.h"

namespace ruvo {

AAssetBundleCacheVersion::AAssetBundleCacheVersion()
    : list(Service<host::Preferences>().GetString(kListKey)),
      baseUrl(Service<host::Preferences>().GetString(kUrlKey)) {}

void AAssetBundleCacheVersion::Save(std::string_view key, std::string_view text) {
    auto& stored = Service<host::Preferences>();
    stored.SetString(key, text);
    stored.Save();
}

void checkAssetsVersion(std::span<const AAssetBundleSource> sources) {
    for (const AAssetBundleSource& source : sources) {
        AAssetBundleController::Instance().AddSource(source);
        const std::string& bundle = source.group.empty() ? source.name : source.group;
        AAssetBundleDownloadManager::Instance().addOperation(source.baseUrl + bundle, bundle,
                                                             source.version);
    }
}

}  // namespace ruvo
