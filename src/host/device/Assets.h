#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>

namespace ruvo::host {

/// The program's files, by paths such as "UILayer/ShopLayer.json".
///
/// Folder names are looked up without regard to case, file names letter for letter.
class Assets {
public:
    /// Begins with the program's own folder, "builtin" below its assets.
    Assets();

    /// Adds the files below a folder. Of two with the same path the one added last is found.
    void Add(const std::filesystem::path& folder);

    /// The file, or an empty path when there is none.
    std::filesystem::path Find(std::string_view path) const;
    bool Exists(std::string_view path) const { return !Find(path).empty(); }

private:
    struct File {
        std::string path;
        std::filesystem::path place;
    };

    /// By paths in lower case.
    std::unordered_map<std::string, File> files;
};

}  // namespace ruvo::host
