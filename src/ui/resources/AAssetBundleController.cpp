#include "ui/resources/AAssetBundleController.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "base/Json.h"
#include "base/LowerCase.h"
#include "base/Text.h"
#include "host/device/Assets.h"
#include "host/device/Bundle.h"
#include "ui/resources/AAssetBundleDownloadManager.h"

namespace ruvo {

namespace {

/// A version number. Asset lists may store it as a number or a string.
struct ListedVersion {
    int32_t number = 0;
};

struct ListedAsset {
    std::string filename, name;

    static constexpr auto fields =
        Fields(Field("filename", &ListedAsset::filename), Field("name", &ListedAsset::name));
};

struct ListedBundle {
    ListedVersion version;
    std::string name, relativePath;
    std::vector<ListedAsset> assets;

    static constexpr auto fields = Fields(
        Field("version", &ListedBundle::version), Field("name", &ListedBundle::name),
        Field("relativePath", &ListedBundle::relativePath), Field("assets", &ListedBundle::assets));
};

/// Splits a path into the bundle's name and the asset's name.
std::pair<std::string, std::string> SplitAssetPath(std::string_view path) {
    const std::filesystem::path whole(path);
    return {ToAsciiLowerCase(whole.parent_path().filename().string()), whole.stem().string()};
}

}  // namespace

template <>
struct JsonSerializer<ListedVersion> {
    static void Read(const Json& json, ListedVersion& value, const JsonPath& jsonPath) {
        if (!json.is_string()) return ReadJson(json, value.number, jsonPath);
        const auto& text = json.get_ref<const std::string&>();
        const char* const end = text.data() + text.size();
        const auto [stop, error] = std::from_chars(text.data(), end, value.number);
        if (error != std::errc() || stop != end) jsonPath.ThrowMismatch("an integer", json);
    }
};

void AAssetBundleController::loadAssetList(std::string_view assetListJson,
                                           const std::string& downloadUrl, bool ignoreSceneBundle) {
    Log::Info("assetjson " + std::string(assetListJson));
    auto& downloads = AAssetBundleDownloadManager::Instance();
    for (const auto& listed : ParseJsonAs<std::vector<ListedBundle>>(assetListJson, "asset list")) {
        if (ignoreSceneBundle && listed.name.find("scene") != std::string::npos) continue;
        const std::string group = ToAsciiLowerCase(listed.name);
        OrderedMap<std::string, AAssetBundleSource> bundleAssets;
        for (const ListedAsset& asset : listed.assets) {
            bundleAssets.Set(asset.name,
                             {asset.name, downloadUrl, group,
                              listed.relativePath + '/' + asset.filename, listed.version.number});
        }
        for (const auto& [name, source] : bundleAssets) AddSource(source);
        Log::Info("checkAssetsVersionv2 " + downloadUrl + listed.name);
        // Downloading another version would delete the file of the loaded bundle, which stays in
        // use.
        if (bundles.Contains(group)) continue;
        downloads.addOperation(downloadUrl + group, group, listed.version.number);
    }
    downloads.NotifyIfFinished();
}

void AAssetBundleController::AddSource(const AAssetBundleSource& source) {
    const AAssetBundleSource* const existing = sources.Find(source.name);
    if (!existing || existing->isStale) sources.Set(source.name, source);
}

void AAssetBundleController::addBundle(const std::string& name, const std::filesystem::path& file) {
    if (bundles.Contains(name)) return;
    bundles.Set(name, {file, host::ListBundleFiles(file)});
    Service<host::Assets>().Add(file);
}

void AAssetBundleController::ClearAssetBundle() {
    for (const auto& [name, bundle] : std::exchange(bundles, {})) {
        Service<host::Assets>().Remove(bundle.filePath);
    }
    for (auto& [name, source] : sources) source.isStale = true;
}

AAssetBundleController::LookupResult AAssetBundleController::Find(std::string_view bundleName,
                                                                  std::string_view fileName) const {
    const Bundle* const bundle = bundles.Find(bundleName);
    if (!bundle) return {"", Format("Bundle {0} not found", bundleName)};
    const AAssetBundleSource* const source = sources.Find(fileName);
    if (!source) return {"", Format("File {0} not found", fileName)};
    // The path starts with a slash if the file is at the top of its bundle.
    std::string path = ToAsciiLowerCase(source->assetPath);
    path.erase(0, path.find_first_not_of('/'));
    const auto found = std::ranges::find(bundle->assetPaths, path, ToAsciiLowerCase);
    if (found != bundle->assetPaths.end()) return {*found, ""};
    return {"", Format("Path {0} from {1} not found", path, bundleName)};
}

std::string AAssetBundleController::GetBundleAsset(std::string_view path) const {
    const auto [bundle, name] = SplitAssetPath(path);
    return GetBundleAsset(bundle, name);
}

std::string AAssetBundleController::GetBundleAsset(std::string_view bundleName,
                                                   std::string_view fileName) const {
    const LookupResult found = Find(bundleName, fileName);
    if (!found.error.empty()) Log::Error(found.error);
    return found.path;
}

bool AAssetBundleController::HasBundleAsset(std::string_view path) const {
    const auto [bundle, name] = SplitAssetPath(path);
    return Find(bundle, name).error.empty();
}

std::vector<host::SpritePtr> AAssetBundleController::GetBundleSprites(
    std::string_view bundleName) const {
    std::vector<host::SpritePtr> sprites;
    const Bundle* const bundle = bundles.Find(bundleName);
    if (!bundle) return sprites;
    for (const std::string& path : bundle->assetPaths) {
        const auto sprite = host::FindSprite(path.substr(0, path.rfind('.')));
        if (sprite) sprites.push_back(sprite);
    }
    return sprites;
}

}  // namespace ruvo
