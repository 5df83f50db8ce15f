#include "host/device/Assets.h"

#include "base/Errors.h"
#include "base/LowerCase.h"
#include "host/Application.h"
#include "host/device/Bundle.h"

namespace ruvo::host {

namespace {

namespace fs = std::filesystem;

std::string_view NameOf(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

}  // namespace

Assets::Assets() : own(Application::Current().GetOptions().assetsFolder / "builtin") {
    if (fs::is_directory(own)) Add(own);
}

void Assets::Add(const fs::path& place) {
    Source source{place, {}};
    for (std::string& path : ListBundle(place)) {
        const auto [other, isNew] = source.files.emplace(LowerCase(path), path);
        if (!isNew) {
            throw MalformedData(place.string() + ": " + path + " and " + other->second +
                                " differ only in case");
        }
    }
    Remove(place);
    sources.push_back(std::move(source));
}

void Assets::Remove(const fs::path& place) {
    std::erase_if(sources, [&](const Source& source) { return source.place == place; });
}

fs::path Assets::Find(std::string_view path) const {
    const std::string key = LowerCase(path);
    fs::path found;
    for (const Source& source : sources) {
        const auto file = source.files.find(key);
        if (file == source.files.end() || NameOf(file->second) != NameOf(path)) continue;
        found = source.place / file->second;
        if (isOwnFirst && source.place == own) break;
    }
    return found;
}

}  // namespace ruvo::host
