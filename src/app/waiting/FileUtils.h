#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Reads and writes files in the data folder. `fileName` must start with a slash, since it is
/// appended to the folder without a separator.
namespace ruvo::FileUtils {

std::string getWriteAblePath();

/// Returns false if the file doesn't exist.
bool deleteFile(std::string_view path, std::string_view filename);
/// `path` is a full path, not relative to the data folder.
bool isFileExist(const std::string& path);

/// Writes an encrypted file that only this device can read, and keeps the previous version as a
/// backup.
void writeTextFile(std::string_view data, std::string_view fileName, std::string_view extention);
/// Reads a file written by `writeTextFile`, or its backup if the file is damaged. Returns an empty
/// string if neither is readable or there is no file.
std::string loadTextFile(std::string_view fileName, std::string_view extention);

void writeBytes(std::string_view data, std::string_view fileName, std::string_view extention);
std::optional<std::string> getFileData(const std::string& path);

}  // namespace ruvo::FileUtils
