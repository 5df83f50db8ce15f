#include <openssl/sha.h>

#include <algorithm>
#include <set>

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

constexpr std::string_view tablesFileName = "data.json~";

/// Returns a positive hash of the bytes.
int32_t ComputeVersion(const std::string& bytes) {
    unsigned char hash[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), hash);
    return (hash[0] & 0x7f) << 24 | hash[1] << 16 | hash[2] << 8 | hash[3] | 1;
}

/// Returns the deepest folder that contains all files.
std::string FindCommonFolder(const std::vector<std::string>& paths) {
    fs::path folder = fs::path(paths.front()).parent_path();
    for (const std::string& path : paths) {
        while (!folder.empty() && !path.starts_with(folder.string() + "/")) {
            folder = folder.parent_path();
        }
    }
    return folder.string();
}

/// Returns the asset list entry for a bundle.
Json MakeAssetListEntry(const std::string& group, const std::string& bytes,
                        const std::vector<std::string>& paths) {
    const std::string folder = FindCommonFolder(paths);
    Json assets = Json::array();
    for (const std::string& path : paths) {
        const std::string file = folder.empty() ? path : path.substr(folder.size() + 1);
        // Data files are requested by their full names, all others without the extension.
        const fs::path name = fs::path(file).filename();
        assets.push_back({{"filename", file},
                          {"name", file.ends_with('~') ? name.string() : name.stem().string()}});
    }
    return {{"version", ComputeVersion(bytes)},
            {"name", group},
            {"relativePath", folder},
            {"assets", std::move(assets)}};
}

}  // namespace

WebFiles PackAssets(const fs::path& bundles, const std::string& baseUrl, Json version) {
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
                if (path == tablesFileName) bytes = AddEventSchedule(bytes, Now());
            });
        if (bundle.paths.empty()) continue;
        if (bundle.bytes.size() > host::Download::defaultMaxSize) {
            Log::Error("The bundle " + group + " is too large, so clients can't download it");
        }
        std::set<std::string> lowerCasePaths;
        for (const std::string& path : bundle.paths) {
            if (lowerCasePaths.insert(ToAsciiLowerCase(path)).second) continue;
            Log::Error("Clients reject the bundle " + group + ", because the path " + path +
                       " differs from another only in case");
        }
        Json& list = group == "staticdata" ? data : art;
        list.push_back(MakeAssetListEntry(group, bundle.bytes, bundle.paths));
        files["bundles/" + ToAsciiLowerCase(group)] = bundle.bytes;
    }
    files["lists/data.json"] = data.dump(1);
    files["lists/art.json"] = art.dump(1);
    version.update({{"appversion_android", "1.0.3"},
                    {"dataVersion_android", baseUrl + "lists/data.json"},
                    {"dataUrl_android", baseUrl + "bundles/"},
                    {"assetsVersion_android", baseUrl + "lists/art.json"},
                    {"assetsUrl_android", baseUrl + "bundles/"},
                    {"appstore_android", baseUrl},
                    {"webUrl", baseUrl},
                    {"serverStatus", "alive"}});
    files[versionFilePath] = version.dump(1);
    return files;
}

}  // namespace ruvo::practice
