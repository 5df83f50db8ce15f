#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace ruvo::host {

/// An HTTP download that runs on its own thread. The destructor cancels it.
///
/// URLs must use HTTPS with a valid certificate. Plain HTTP is only allowed for localhost and
/// private IPv4 addresses.
class Download {
public:
    static constexpr std::size_t defaultMaxSize = std::size_t{128} << 20;

    /// Starts the download. On success, `take` receives the data on the download's thread.
    ///
    /// The download fails if `take` throws, if the data exceeds `limit` bytes, or if it takes
    /// longer than `timeout`. A `timeout` of 0 means no time limit while data keeps arriving.
    Download(const std::string& address, std::function<void(std::string bytes)> take,
             std::size_t limit = defaultMaxSize, std::chrono::milliseconds timeout = {});
    ~Download();
    Download(const Download&) = delete;
    Download& operator=(const Download&) = delete;

    bool IsFinished() const;
    /// From 0 to 1, or 0 while the size is unknown.
    float Progress() const;

    /// The error message, or an empty string on success. Only valid once `IsFinished` returns true.
    const std::string& Error() const;

private:
    struct Transfer;
    std::unique_ptr<Transfer> transfer;
};

/// A disk cache for downloaded files, keyed by address and version. Files are written atomically.
class DownloadCache {
public:
    DownloadCache();
    ~DownloadCache();

    /// Returns the path of a cached file, or an empty path if it isn't cached. Versions start at 1.
    std::filesystem::path Find(std::string_view address, int32_t version) const;
    /// Stores a file, deletes all other versions of it, and returns its path.
    ///
    /// Version 0 is for unversioned files. Their path contains a hash of the content, and `Find`
    /// never returns them.
    std::filesystem::path Store(std::string_view address, int32_t version, std::string_view bytes);
    /// Deletes all versions of a file, e.g. because it is damaged.
    void Remove(std::string_view address);
    void Clear();

private:
    std::filesystem::path folder;
    /// True if the program has no data folder. The destructor then deletes the cache.
    bool isTemporary = false;
};

}  // namespace ruvo::host
