#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

/// Files that are compressed, and encrypted so that only this device can read them.
namespace ruvo::SecuredFileStore {

/// Replaces the file as a whole. The backup is the file before, with ".bak" after its name.
void EncryptToFile(const std::filesystem::path& file, std::string_view rawContent,
                   bool createBackup);
/// Empty when there is no such file. One of another device, or a damaged one, is an error.
std::string DecryptFromFile(const std::filesystem::path& file);
/// The same without a byte-order mark.
std::string DecryptFromFileAsString(const std::filesystem::path& file);

/// Puts the backup, if there is one, in the file's place.
void RestoreBackupFile(const std::filesystem::path& file);

/// Off, files hold the plain content.
bool IsEnabled();
void SetEnabled(bool value);

}  // namespace ruvo::SecuredFileStore
