#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace ruvo::host {

/// The bytes of a file, which may lie in a bundle; none when there is no such file. Other failures
/// are errors.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

/// When a file was written, or the bundle that holds it.
std::filesystem::file_time_type WhenWritten(std::filesystem::path file);

enum class FileAccess { Normal, OwnerOnly };

/// Replaces the file as a whole: after a crash it holds either the old or the new bytes.
void WriteFile(const std::filesystem::path& path, std::string_view bytes,
               FileAccess access = FileAccess::Normal);

/// Puts a damaged file out of the way, with ".damaged" after its name. Somebody may still use it.
void SetAside(const std::filesystem::path& file);

}  // namespace ruvo::host
