#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace ruvo::host {

/// An HTTP download that runs on its own thread. Destroying it cancels the download.
///
/// URLs must use HTTPS with a valid certificate. Plain HTTP is only allowed for localhost and
/// private IPv4 addresses.
class Download {
public:
    static constexpr std::size_t defaultMaxSize = std::size_t{128} << 20;

    /// Starts the download. On success, calls `onReceived` on the download thread.
    ///
    /// The download fails if `onReceived` throws, if the data exceeds `limit` bytes, or if the
    /// download takes longer than `timeout`. If `timeout` is 0, there is no time limit as long as
    /// data keeps arriving.
    Download(const std::string& url, std::function<void(std::string bytes)> onReceived,
             std::size_t limit = defaultMaxSize, std::chrono::milliseconds timeout = {});
    ~Download();
    Download(const Download&) = delete;
    Download& operator=(const Download&) = delete;

    bool IsFinished() const;
    /// Returns the progress from 0 to 1, or 0 while the total size is unknown.
    float Progress() const;

    /// Returns the error message, or an empty string on success. Only valid once `IsFinished`
    /// returns true.
    const std::string& Error() const;

private:
    struct Transfer;
    std::unique_ptr<Transfer> transfer;
};

/// A disk cache for downloaded files, keyed by URL and version. Files are written atomically.
class DownloadCache {
public:
    DownloadCache();
    ~DownloadCache();

    /// Returns the path of a file's cached copy, or an empty path if it isn't cached. Version
    /// numbers start at 1.
    std::filesystem::path Find(std::string_view url, int32_t version) const;
    /// Stores a file and returns its path. Deletes its other cached versions. Throws on failure.
    ///
    /// Use version 0 for unversioned files. `Find` never returns them, and their path depends on
    /// the content.
    std::filesystem::path Store(std::string_view url, int32_t version, std::string_view bytes);
    /// Deletes all cached versions of a file, e.g. because it is corrupt.
    void Remove(std::string_view url);
    void Clear();

private:
    std::filesystem::path cacheFolder;
    /// Whether the destructor deletes the cache. True if the program has no data folder.
    bool isTemporary = false;
};

}  // namespace ruvo::host
