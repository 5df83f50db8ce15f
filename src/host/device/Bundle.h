#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Functions for creating and reading bundles (archives of downloadable files).
namespace ruvo::host {

struct PackedBundle {
    std::string bytes;
    /// The paths of the files in the bundle, e.g. "Icons/Coin.svg".
    std::vector<std::string> paths;
};

/// Packs a folder and its subfolders into a bundle. `change` is called for each file and may modify
/// its content.
PackedBundle PackBundle(
    const std::filesystem::path& folder,
    const std::function<void(const std::string& path, std::string& bytes)>& change = {});

/// Returns the relative paths of all files in a bundle or folder. Throws if the bundle is invalid.
std::vector<std::string> ListBundleFiles(const std::filesystem::path& bundle);

/// Returns true if `bytes` is a complete and valid bundle.
bool IsBundle(std::string_view bytes);

/// Reads a file from a bundle. Returns `std::nullopt` if the file doesn't exist.
std::optional<std::string> ReadBundledFile(const std::filesystem::path& path);

}  // namespace ruvo::host
