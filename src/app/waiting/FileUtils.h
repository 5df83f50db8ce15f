#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Files in the folder of the program's data. Names are joined as they are, so `fileName` begins
/// with a slash.
namespace ruvo::FileUtils {

std::string getWriteAblePath();

/// False when there is no such file.
bool deleteFile(std::string_view path, std::string_view filename);
/// At exactly this path.
bool isFileExist(const std::string& path);

/// Writes a text that only this device can read, and keeps the one before.
void writeTextFile(std::string_view data, std::string_view fileName, std::string_view extention);
/// The text or, when it can't be read, the one before. Empty without a file, or when neither can be
/// read.
std::string loadTextFile(std::string_view fileName, std::string_view extention);

void writeBytes(std::string_view data, std::string_view fileName, std::string_view extention);
std::optional<std::string> getFileData(const std::string& path);

}  // namespace ruvo::FileUtils
