#include <openssl/sha.h>

#include <algorithm>

#include "base/Json.h"
#include "base/Log.h"
#include "base/LowerCase.h"
#include "host/device/Bundle.h"
#include "host/device/Download.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/FileServer.h"
#include "practice-server/GameObjects.h"

namespace ruvo::practice {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view tablesFile = "data.json~";

/// Returns a positive hash of the bytes.
int32_t VersionOf(const std::string& bytes) {
    unsigned char sum[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), sum);
    return (sum[0] & 0x7f) << 24 | sum[1] << 16 | sum[2] << 8 | sum[3] | 1;
}

/// Returns the deepest folder that contains all files.
std::string CommonFolder(const std::vector<std::string>& paths) {
    fs::path common = fs::path(paths.front()).parent_path();
    for (const std::string& path : paths) {
        while (!common.empty() && !path.starts_with(common.string() + "/")) {
            common = common.parent_path();
        }
    }
    return common.string();
}

/// Returns the asset list entry for a bundle.
Json MakeAssetListEntry(const std::string& group, const std::string& bytes,
                        const std::vector<std::string>& paths) {
    const std::string folder = CommonFolder(paths);
    Json assets = Json::array();
    for (const std::string& path : paths) {
        const std::string file = folder.empty() ? path : path.substr(folder.size() + 1);
        // Data files are requested by their full names, all others without the extension.
        const fs::path name = fs::path(file).filename();
        assets.push_back({{"filename", file},
                          {"name", file.ends_with('~') ? name.string() : name.stem().string()}});
    }
    return {{"version", VersionOf(bytes)},
            {"name", group},
            {"relativePath", folder},
            {"assets", std::move(assets)}};
}

}  // namespace

WebFiles PackAssets(const fs::path& bundles, const std::string& address, Json version) {
    WebFiles files;
    Json data = Json::array(), art = Json::array();
    std::vector<fs::path> folders;
    for (const auto& entry : fs::directory_iterator(bundles)) {
        if (entry.is_directory()) folders.push_back(entry.path());
    }
    std::ranges::sort(folders);
    for (const fs::path& folder : folders) {
        const std::string group = folder.filename().string();
        const host::PackedBundle bundle =
            host::PackBundle(folder, [&](const std::string& path, std::string& bytes) {
                if (path == tablesFile) bytes = ScheduleEvents(bytes, Now());
            });
        if (bundle.paths.empty()) continue;
        if (bundle.bytes.size() > host::Download::defaultMaxSize) {
            Log::Error("The bundle " + group + " is too large, so clients can't download it");
        }
        Json& list = group == "staticdata" ? data : art;
        list.push_back(MakeAssetListEntry(group, bundle.bytes, bundle.paths));
        files["bundles/" + ToLowerCase(group)] = bundle.bytes;
    }
    files["lists/data.json"] = data.dump(1);
    files["lists/art.json"] = art.dump(1);
    version.update({{"appversion_android", "1.0.3"},
                    {"dataVersion_android", address + "lists/data.json"},
                    {"dataUrl_android", address + "bundles/"},
                    {"assetsVersion_android", address + "lists/art.json"},
                    {"assetsUrl_android", address + "bundles/"},
                    {"appstore_android", address},
                    {"webUrl", address},
                    {"serverStatus", "alive"}});
    files[versionFile] = version.dump(1);
    return files;
}

}  // namespace ruvo::practice
