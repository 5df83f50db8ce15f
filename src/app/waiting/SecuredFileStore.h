#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

/// Functions for reading and writing compressed files that are encrypted for this device.
namespace ruvo::SecuredFileStore {

/// Atomically writes an encrypted file. If `createBackup` is true, keeps the previous version as a
/// ".bak" file.
void EncryptToFile(const std::filesystem::path& path, std::string_view plainContent,
                   bool createBackup);
/// Returns the decrypted content of a file, or an empty string if it doesn't exist. Throws if the
/// file is corrupt or was written on another device.
std::string DecryptFromFile(const std::filesystem::path& path);
/// Returns the decrypted content of a text file, with any byte order mark removed.
std::string DecryptFromFileAsString(const std::filesystem::path& path);

/// Restores a file from its backup, if any.
void RestoreBackupFile(const std::filesystem::path& path);

/// Returns true if encryption is enabled. If it is disabled, files are neither compressed nor
/// encrypted.
bool IsEnabled();
void SetEnabled(bool value);

}  // namespace ruvo::SecuredFileStore
