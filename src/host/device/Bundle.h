#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Many files in one, as they are downloaded. A file in a bundle has a path below the bundle's own,
/// and `ReadFile` reads it without the rest.
namespace ruvo::host {

struct PackedBundle {
    std::string bytes;
    /// What it holds, as paths such as "Icons/Coin.svg".
    std::vector<std::string> paths;
};

/// All files below a folder. `change` may give them other contents.
PackedBundle PackBundle(
    const std::filesystem::path& folder,
    const std::function<void(const std::string& path, std::string& bytes)>& change = {});

/// The paths in a bundle, or below a folder that could become one. Fails when a file is no whole
/// bundle.
std::vector<std::string> ListBundle(const std::filesystem::path& bundle);

/// Whether these bytes are a whole bundle.
bool IsBundle(std::string_view bytes);

/// A file by its path below its bundle's; none when there is no such file.
std::optional<std::string> ReadBundled(const std::filesystem::path& path);

}  // namespace ruvo::host
