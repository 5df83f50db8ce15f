#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

/// Reads and writes compressed files that are encrypted for this device.
namespace ruvo::SecuredFileStore {

/// Replaces the file atomically. The backup is the previous version, with ".bak" appended to its
/// name.
void EncryptToFile(const std::filesystem::path& file, std::string_view rawContent,
                   bool createBackup);
/// Returns an empty string if the file doesn't exist. Throws if it is damaged or from another
/// device.
std::string DecryptFromFile(const std::filesystem::path& file);
/// Like `DecryptFromFile`, but removes the byte order mark.
std::string DecryptFromFileAsString(const std::filesystem::path& file);

/// Replaces the file with its backup, if any.
void RestoreBackupFile(const std::filesystem::path& file);

/// If disabled, files are neither compressed nor encrypted.
bool IsEnabled();
void SetEnabled(bool value);

}  // namespace ruvo::SecuredFileStore
