#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Functions for reading and writing files in the data folder. `fileName` must start with a slash.
/// `readFile` takes a full path, like `fileExists`.
namespace ruvo::FileUtils {

std::string getWriteAblePath();

/// Deletes a file in the data folder. Returns false if it doesn't exist.
bool deleteFile(std::string_view path, std::string_view filename);
/// Returns true if the file exists. `path` is an absolute path, not relative to the data folder.
bool fileExists(const std::string& path);

/// Writes a file encrypted for this device. Keeps the previous version as a backup.
void writeTextFile(std::string_view data, std::string_view fileName, std::string_view extention);
/// Reads a file written by `writeTextFile`. If the file is corrupt, restores and reads its backup.
/// Returns an empty string on failure.
std::string loadTextFile(std::string_view fileName, std::string_view extention);

void writeBytes(std::string_view data, std::string_view fileName, std::string_view extention);
std::optional<std::string> readFile(const std::string& path);

}  // namespace ruvo::FileUtils
