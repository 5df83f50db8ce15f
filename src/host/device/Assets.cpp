#include "host/device/Assets.h"

#include "base/Errors.h"
#include "host/Application.h"

namespace ruvo::host {

namespace {

std::string LowerCase(std::string_view path) {
    std::string lower(path);
    for (char& c : lower) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    return lower;
}

std::string_view NameOf(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

}  // namespace

Assets::Assets() {
    const auto builtin = Application::Current().GetOptions().assetsFolder / "builtin";
    if (std::filesystem::is_directory(builtin)) Add(builtin);
}

void Assets::Add(const std::filesystem::path& folder) {
    std::unordered_map<std::string, File> added;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        std::string path = entry.path().lexically_relative(folder).generic_string();
        const auto [other, isNew] = added.emplace(LowerCase(path), File{path, entry.path()});
        if (!isNew) {
            throw MalformedData(folder.string() + ": " + path + " and " + other->second.path +
                                " differ only in case");
        }
    }
    for (auto& [key, file] : added) files[key] = std::move(file);
}

std::filesystem::path Assets::Find(std::string_view path) const {
    const auto found = files.find(LowerCase(path));
    const bool isThere = found != files.end() && NameOf(found->second.path) == NameOf(path);
    return isThere ? found->second.place : std::filesystem::path();
}

}  // namespace ruvo::host
