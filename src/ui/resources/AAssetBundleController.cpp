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

/// A whole number, which may be written as a text.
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

/// The bundle and the name of an asset at a path.
std::pair<std::string, std::string> Split(std::string_view path) {
    const std::filesystem::path whole(path);
    return {LowerCase(whole.parent_path().filename().string()), whole.stem().string()};
}

}  // namespace

template <>
struct JsonForm<ListedVersion> {
    static void Read(const Json& json, ListedVersion& value, const JsonPlace& place) {
        if (!json.is_string()) return ReadJson(json, value.number, place);
        const auto& text = json.get_ref<const std::string&>();
        const char* const end = text.data() + text.size();
        const auto [stop, error] = std::from_chars(text.data(), end, value.number);
        if (error != std::errc() || stop != end) place.Expected("a whole number", json);
    }
};

void AAssetBundleController::loadAssetList(std::string_view assetjson,
                                           const std::string& downloadUrl, bool ignoreSceneBundle) {
    Log::Info("assetjson " + std::string(assetjson));
    auto& downloads = AAssetBundleDownloadManager::Instance();
    for (const auto& listed : ParseJsonAs<std::vector<ListedBundle>>(assetjson, "asset list")) {
        if (ignoreSceneBundle && listed.name.find("scene") != std::string::npos) continue;
        const std::string group = LowerCase(listed.name);
        OrderedMap<std::string, AAssetBundleSource> own;
        for (const ListedAsset& asset : listed.assets) {
            own.Set(asset.name,
                    {asset.name, downloadUrl, group, listed.relativePath + '/' + asset.filename,
                     listed.version.number});
        }
        for (const auto& [name, source] : own) AddSource(source);
        Log::Info("checkAssetsVersionv2 " + downloadUrl + listed.name);
        // Another version would take the file of the first one away, which stays.
        if (bundles.Contains(group)) continue;
        downloads.addOperation(downloadUrl + group, group, listed.version.number);
    }
    downloads.FinishIfDone();
}

void AAssetBundleController::AddSource(const AAssetBundleSource& source) {
    const AAssetBundleSource* const known = sources.Find(source.name);
    if (!known || known->isOld) sources.Set(source.name, source);
}

void AAssetBundleController::addBundle(const std::string& name, const std::filesystem::path& file) {
    if (bundles.Contains(name)) return;
    bundles.Set(name, {file, host::ListBundle(file)});
    Service<host::Assets>().Add(file);
}

void AAssetBundleController::ClearAssetBundle() {
    for (const auto& [name, bundle] : std::exchange(bundles, {})) {
        Service<host::Assets>().Remove(bundle.file);
    }
    for (auto& [name, source] : sources) source.isOld = true;
}

AAssetBundleController::Found AAssetBundleController::Find(std::string_view bundleName,
                                                           std::string_view fileName) const {
    const Bundle* const bundle = bundles.Find(bundleName);
    if (!bundle) return {"", Format("Bundle {0} not found", bundleName)};
    const AAssetBundleSource* const source = sources.Find(fileName);
    if (!source) return {"", Format("File {0} not found", fileName)};
    // Files at the top of a bundle have an empty folder.
    std::string path = LowerCase(source->rscPath);
    path.erase(0, path.find_first_not_of('/'));
    const auto found = std::ranges::find(bundle->paths, path, LowerCase);
    if (found != bundle->paths.end()) return {*found, ""};
    return {"", Format("Path {0} from {1} not found", path, bundleName)};
}

std::string AAssetBundleController::GetBundleAsset(std::string_view path) const {
    const auto [bundle, name] = Split(path);
    return GetBundleAsset(bundle, name);
}

std::string AAssetBundleController::GetBundleAsset(std::string_view bundleName,
                                                   std::string_view fileName) const {
    const Found found = Find(bundleName, fileName);
    if (!found.problem.empty()) Log::Error(found.problem);
    return found.path;
}

bool AAssetBundleController::HasBundleAsset(std::string_view path) const {
    const auto [bundle, name] = Split(path);
    return Find(bundle, name).problem.empty();
}

std::vector<host::SpritePtr> AAssetBundleController::GetBundleAllSprites(
    std::string_view bundleName) const {
    std::vector<host::SpritePtr> sprites;
    const Bundle* const bundle = bundles.Find(bundleName);
    if (!bundle) return sprites;
    for (const std::string& path : bundle->paths) {
        const auto sprite = host::FindSprite(path.substr(0, path.rfind('.')));
        if (sprite) sprites.push_back(sprite);
    }
    return sprites;
}

}  // namespace ruvo
