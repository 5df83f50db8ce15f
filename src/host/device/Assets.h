#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace ruvo::host {

/// The program's files, by paths such as "UILayer/ShopLayer.json".
///
/// Folder names are looked up without regard to case, file names letter for letter.
class Assets {
public:
    /// Begins with the program's own folder, "builtin" below its assets.
    Assets();

    /// Adds the files below a folder or in a bundle. Of two with the same path the one added last
    /// is found.
    void Add(const std::filesystem::path& place);
    /// Takes back what was added.
    void Remove(const std::filesystem::path& place);
    /// Once something that was added can't be used: from now on the program's own files are found
    /// before all others.
    void PreferOwn() { isOwnFirst = true; }

    /// The file, or an empty path when there is none. It may lie in a bundle, where only `ReadFile`
    /// can read it.
    std::filesystem::path Find(std::string_view path) const;
    bool Exists(std::string_view path) const { return !Find(path).empty(); }

private:
    struct Source {
        std::filesystem::path place;
        /// The paths of its files, by the same in lower case.
        std::unordered_map<std::string, std::string> files;
    };

    const std::filesystem::path own;
    std::vector<Source> sources;
    bool isOwnFirst = false;
};

}  // namespace ruvo::host
