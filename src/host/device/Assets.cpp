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

std::vector<std::string> ListFiles(const fs::path& place) {
    if (!fs::is_directory(place)) return ListBundle(place);
    std::vector<std::string> paths;
    for (const auto& entry : fs::recursive_directory_iterator(place)) {
        if (!entry.is_regular_file()) continue;
        paths.push_back(entry.path().lexically_relative(place).generic_string());
    }
    return paths;
}

}  // namespace

Assets::Assets() {
    const auto builtin = Application::Current().GetOptions().assetsFolder / "builtin";
    if (fs::is_directory(builtin)) Add(builtin);
}

void Assets::Add(const fs::path& place) {
    Source source{place, {}};
    for (std::string& path : ListFiles(place)) {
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
    for (auto source = sources.rbegin(); source != sources.rend(); ++source) {
        const auto found = source->files.find(key);
        if (found == source->files.end()) continue;
        return NameOf(found->second) == NameOf(path) ? source->place / found->second : fs::path();
    }
    return {};
}

}  // namespace ruvo::host
