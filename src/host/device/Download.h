#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace ruvo::host {

/// A file on its way from a web address, on a thread of its own. It ends when this object goes.
///
/// Addresses begin with https, and the server must prove who it is. Only this computer and the
/// others of a home's network, called by their numbers, may be asked by plain http.
class Download {
public:
    static constexpr std::size_t largest = std::size_t{128} << 20;

    /// What has arrived goes to `take`, on that thread. If it fails, so does the download, and so
    /// it does when more than `limit` bytes come, or when it takes longer than `patience`. Without
    /// one, it may take as long as something comes.
    Download(const std::string& address, std::function<void(std::string bytes)> take,
             std::size_t limit = largest, std::chrono::milliseconds patience = {});
    ~Download();
    Download(const Download&) = delete;
    Download& operator=(const Download&) = delete;

    bool IsOver() const;
    /// From 0 to 1.
    float Progress() const;

    /// Once it is over: the problem, or an empty text.
    const std::string& Error() const;

private:
    struct Transfer;
    std::unique_ptr<Transfer> transfer;
};

/// Downloaded files that stay on the device. They are known by their address and version, and are
/// there as a whole or not at all.
class DownloadCache {
public:
    DownloadCache();
    ~DownloadCache();

    /// The file of an earlier download, or an empty path. Versions begin at 1.
    std::filesystem::path Find(std::string_view address, int32_t version) const;
    /// Keeps a download in place of the address's other versions. Without a version, other contents
    /// are another file, too, and `Find` gives none of them.
    std::filesystem::path Store(std::string_view address, int32_t version, std::string_view bytes);
    /// What turned out to be damaged is fetched again the next time.
    void Remove(std::string_view address);
    void Clear();

private:
    std::filesystem::path folder;
    /// Without a folder for the program's data, the files go with the program.
    bool isTemporary = false;
};

}  // namespace ruvo::host
