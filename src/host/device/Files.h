#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace ruvo::host {

/// Reads a file, which may be inside a bundle. Returns `std::nullopt` if the file doesn't exist.
/// Throws on other errors.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

/// Returns the modification time of a file, or of the bundle that contains it.
std::filesystem::file_time_type ModificationTime(std::filesystem::path file);

enum class FilePermissions { Normal, OwnerOnly };

/// Writes a file atomically: after a crash, it has either its old or its new content. Creates
/// missing folders. Throws on errors.
void WriteFile(const std::filesystem::path& path, std::string_view bytes,
               FilePermissions permissions = FilePermissions::Normal);

/// Backs up a corrupt file by appending ".damaged" to its name, plus a number if that name is
/// already taken.
void BackUpCorruptFile(const std::filesystem::path& file);

}  // namespace ruvo::host
