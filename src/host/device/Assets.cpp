#include "host/device/Assets.h"

#include "base/Errors.h"
#include "base/LowerCase.h"
#include "host/Application.h"
#include "host/device/Bundle.h"

namespace ruvo::host {

namespace {

namespace fs = std::filesystem;

std::string_view FileName(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

}  // namespace

Assets::Assets() : builtInFolder(Application::Current().GetOptions().assetsFolder / "builtin") {
    if (fs::is_directory(builtInFolder)) Add(builtInFolder);
}

void Assets::Add(const fs::path& location) {
    Source source{location, {}};
    for (std::string& path : ListBundleFiles(location)) {
        const auto [other, isNew] = source.actualPaths.emplace(ToAsciiLowerCase(path), path);
        if (!isNew) {
            throw MalformedDataError(location.string() + ": " + path + " and " + other->second +
                                     " differ only in case");
        }
    }
    Remove(location);
    sources.push_back(std::move(source));
}

void Assets::Remove(const fs::path& location) {
    std::erase_if(sources, [&](const Source& source) { return source.path == location; });
}

fs::path Assets::Find(std::string_view path) const {
    const std::string key = ToAsciiLowerCase(path);
    fs::path found;
    for (const Source& source : sources) {
        const auto file = source.actualPaths.find(key);
        if (file == source.actualPaths.end() || FileName(file->second) != FileName(path)) continue;
        found = source.path / file->second;
        if (prefersBuiltIn && source.path == builtInFolder) break;
    }
    return found;
}

}  // namespace ruvo::host
