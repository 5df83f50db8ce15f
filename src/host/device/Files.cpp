#include "host/device/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

#include "base/Log.h"
#include "host/device/Bundle.h"

namespace ruvo::host {

namespace {

[[noreturn]] void ThrowSystemError(const std::string& action, const std::filesystem::path& path) {
    throw std::system_error(errno, std::generic_category(), action + " " + path.string());
}

/// An RAII wrapper for a file descriptor.
struct FileDescriptor {
    ~FileDescriptor() {
        if (number >= 0) ::close(number);
    }
    int number;
};

}  // namespace

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
    const FileDescriptor file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.number < 0) {
        if (errno == ENOENT) return std::nullopt;
        if (errno == ENOTDIR) return ReadBundledFile(path);
        ThrowSystemError("Can't open", path);
    }
    struct stat status{};
    std::string bytes;
    if (::fstat(file.number, &status) == 0 && status.st_size > 0) {
        bytes.reserve(static_cast<std::size_t>(status.st_size));
    }
    char buffer[1 << 16];
    while (true) {
        const ssize_t count = ::read(file.number, buffer, sizeof buffer);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) ThrowSystemError("Can't read", path);
        if (count == 0) return bytes;
        bytes.append(buffer, static_cast<std::size_t>(count));
    }
}

std::filesystem::file_time_type ModificationTime(std::filesystem::path file) {
    std::error_code error;
    auto time = std::filesystem::last_write_time(file, error);
    while (error && file.has_relative_path()) {
        file = file.parent_path();
        time = std::filesystem::last_write_time(file, error);
    }
    return time;
}

void WriteFile(const std::filesystem::path& path, std::string_view bytes,
               FilePermissions permissions) {
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    std::filesystem::path temporaryPath = path;
    temporaryPath += ".new";
    ::unlink(temporaryPath.c_str());
    const mode_t mode = permissions == FilePermissions::OwnerOnly ? 0600 : 0644;
    try {
        const FileDescriptor file{
            ::open(temporaryPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode)};
        if (file.number < 0) ThrowSystemError("Can't create", temporaryPath);
        while (!bytes.empty()) {
            const ssize_t count = ::write(file.number, bytes.data(), bytes.size());
            if (count < 0 && errno == EINTR) continue;
            if (count < 0) ThrowSystemError("Can't write", temporaryPath);
            bytes.remove_prefix(static_cast<std::size_t>(count));
        }
        if (::fsync(file.number) != 0) ThrowSystemError("Can't write", temporaryPath);
        std::filesystem::rename(temporaryPath, path);
    } catch (...) {
        // Removes the incomplete file, which would waste space on a full disk.
        ::unlink(temporaryPath.c_str());
        throw;
    }
}

void BackUpCorruptFile(const std::filesystem::path& file) {
    const std::string name = file.string() + ".damaged";
    std::string backupPath = name;
    for (int count = 2; std::filesystem::exists(backupPath); ++count)
        backupPath = name + std::to_string(count);
    std::error_code error;
    std::filesystem::rename(file, backupPath, error);
    if (error) Log::Error("Can't back up " + file.string() + ": " + error.message());
}

}  // namespace ruvo::host
