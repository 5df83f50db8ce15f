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

[[noreturn]] void Fail(const std::string& action, const std::filesystem::path& path) {
    throw std::system_error(errno, std::generic_category(), action + " " + path.string());
}

/// An open file that closes itself.
struct Descriptor {
    ~Descriptor() {
        if (number >= 0) ::close(number);
    }
    int number;
};

}  // namespace

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
    const Descriptor file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    if (file.number < 0) {
        if (errno == ENOENT) return std::nullopt;
        if (errno == ENOTDIR) return ReadBundled(path);
        Fail("Cannot open", path);
    }
    struct stat status{};
    std::string bytes;
    if (::fstat(file.number, &status) == 0 && status.st_size > 0) {
        bytes.reserve(static_cast<std::size_t>(status.st_size));
    }
    char part[1 << 16];
    while (true) {
        const ssize_t count = ::read(file.number, part, sizeof part);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("Cannot read", path);
        if (count == 0) return bytes;
        bytes.append(part, static_cast<std::size_t>(count));
    }
}

std::filesystem::file_time_type WhenWritten(std::filesystem::path file) {
    std::error_code error;
    auto time = std::filesystem::last_write_time(file, error);
    while (error && file.has_relative_path()) {
        file = file.parent_path();
        time = std::filesystem::last_write_time(file, error);
    }
    return time;
}

void WriteFile(const std::filesystem::path& path, std::string_view bytes, FileAccess access) {
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    std::filesystem::path fresh = path;
    fresh += ".new";
    ::unlink(fresh.c_str());
    const mode_t mode = access == FileAccess::OwnerOnly ? 0600 : 0644;
    try {
        const Descriptor file{::open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode)};
        if (file.number < 0) Fail("Cannot create", fresh);
        while (!bytes.empty()) {
            const ssize_t count = ::write(file.number, bytes.data(), bytes.size());
            if (count < 0 && errno == EINTR) continue;
            if (count < 0) Fail("Cannot write", fresh);
            bytes.remove_prefix(static_cast<std::size_t>(count));
        }
        if (::fsync(file.number) != 0) Fail("Cannot write", fresh);
        std::filesystem::rename(fresh, path);
    } catch (...) {
        // On a full disk the half would take the room of others.
        ::unlink(fresh.c_str());
        throw;
    }
}

void SetAside(const std::filesystem::path& file) {
    const std::string name = file.string() + ".damaged";
    std::string free = name;
    for (int count = 2; std::filesystem::exists(free); ++count) free = name + std::to_string(count);
    std::error_code problem;
    std::filesystem::rename(file, free, problem);
    if (problem) Log::Error("No copy of " + file.string() + " is kept: " + problem.message());
}

}  // namespace ruvo::host
