#include "app/waiting/FileUtils.h"

#include <filesystem>

#include "app/waiting/SecuredFileStore.h"
#include "base/Log.h"
#include "base/Text.h"
#include "host/Application.h"
#include "host/device/Files.h"

namespace ruvo {

namespace fs = std::filesystem;

namespace {

std::string GetFullPath(std::string_view name, std::string_view extension) {
    return FileUtils::getWriteAblePath().append(name).append(extension);
}

}  // namespace

std::string FileUtils::getWriteAblePath() {
    return host::Application::Current().GetOptions().dataFolder.string();
}

bool FileUtils::deleteFile(std::string_view path, std::string_view filename) {
    const std::string name = GetFullPath(path, filename);
    Log::Info("fullpath" + name);
    return fs::remove(name);
}

bool FileUtils::fileExists(const std::string& path) {
    return fs::is_regular_file(path);
}

void FileUtils::writeTextFile(std::string_view data, std::string_view fileName,
                              std::string_view extention) {
    const std::string name = GetFullPath(fileName, extention);
    Log::Info("path " + name);
    SecuredFileStore::EncryptToFile(name, data, true);
}

std::string FileUtils::loadTextFile(std::string_view fileName, std::string_view extention) {
    const std::string name = GetFullPath(fileName, extention);
    try {
        return SecuredFileStore::DecryptFromFileAsString(name);
    } catch (const std::exception&) {
        Log::Warning(
            Format("Attempt to load {0} failed, trying to restore backup one...", fileName));
    }
    std::string text;
    try {
        text = SecuredFileStore::DecryptFromFileAsString(name + ".bak");
    } catch (const std::exception& error) {
        Log::Exception("Can't read the backup either", error);
        host::BackUpCorruptFile(name);
        return "";
    }
    host::BackUpCorruptFile(name);
    SecuredFileStore::RestoreBackupFile(name);
    return text;
}

void FileUtils::writeBytes(std::string_view data, std::string_view fileName,
                           std::string_view extention) {
    host::WriteFile(GetFullPath(fileName, extention), data);
}

std::optional<std::string> FileUtils::readFile(const std::string& path) {
    return host::ReadFile(path);
}

}  // namespace ruvo
