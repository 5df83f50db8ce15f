#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace ruvo::host {

/// Locates asset files in folders and bundles (archives).
///
/// Assets have paths such as "UILayer/ShopLayer.json". Folder names are case-insensitive, but file
/// names are case-sensitive.
class Assets {
public:
    /// Adds the built-in assets from the "builtin" subfolder of the assets folder.
    Assets();

    /// Adds a folder or bundle. Its files override previously added files with the same path.
    /// Throws if the folder or bundle is invalid.
    void Add(const std::filesystem::path& location);
    void Remove(const std::filesystem::path& location);
    /// Makes built-in assets take precedence over downloaded ones, e.g. after a corrupt download.
    void PreferBuiltIn() { prefersBuiltIn = true; }

    /// Returns the file system path of an asset, or an empty path if it doesn't exist. The file may
    /// be inside a bundle, so use `ReadFile` to read it.
    std::filesystem::path Find(std::string_view path) const;
    bool Exists(std::string_view path) const { return !Find(path).empty(); }

private:
    struct Source {
        std::filesystem::path path;
        /// Maps lower-case paths to the actual paths.
        std::unordered_map<std::string, std::string> actualPaths;
    };

    const std::filesystem::path builtInFolder;
    std::vector<Source> sources;
    bool prefersBuiltIn = false;
};

}  // namespace ruvo::host
