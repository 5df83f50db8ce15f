#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace ruvo::host {

/// Finds asset files in a list of folders and bundles.
///
/// Assets have paths such as "UILayer/ShopLayer.json". Folder names are case-insensitive, but file
/// names are case-sensitive.
class Assets {
public:
    /// Adds the built-in assets from the "builtin" subfolder of the assets folder.
    Assets();

    /// Adds a folder or bundle. Its files override earlier ones with the same path.
    void Add(const std::filesystem::path& place);
    void Remove(const std::filesystem::path& place);
    /// Gives the built-in assets permanent precedence, e.g. because a downloaded file is unusable.
    void PreferBuiltIn() { prefersBuiltIn = true; }

    /// Returns the path of a file, or an empty path if it doesn't exist. Use `ReadFile` to read the
    /// file, since it may be inside a bundle.
    std::filesystem::path Find(std::string_view path) const;
    bool Exists(std::string_view path) const { return !Find(path).empty(); }

private:
    struct Source {
        std::filesystem::path path;
        /// Maps lower-case paths to the actual paths.
        std::unordered_map<std::string, std::string> files;
    };

    const std::filesystem::path builtInFolder;
    std::vector<Source> sources;
    bool prefersBuiltIn = false;
};

}  // namespace ruvo::host
