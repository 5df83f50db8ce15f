#include "host/device/Download.h"

#include <arpa/inet.h>
#include <curl/curl.h>
#include <openssl/sha.h>

#include <atomic>
#include <optional>
#include <stdexcept>
#include <thread>

#include "base/Log.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/device/Machine.h"

namespace ruvo::host {

namespace fs = std::filesystem;

namespace {

struct CurlLibrary {
    CurlLibrary() { curl_global_init(CURL_GLOBAL_DEFAULT); }
    ~CurlLibrary() { curl_global_cleanup(); }
};

using UrlParts = std::unique_ptr<CURLU, decltype(&curl_url_cleanup)>;

/// Parses a URL, which may contain spaces and non-ASCII characters. Invalid URLs have no parts.
UrlParts ParseUrl(const std::string& url) {
    UrlParts parts(curl_url(), curl_url_cleanup);
    curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_ALLOW_SPACE | CURLU_URLENCODE);
    return parts;
}

/// True if the host is localhost or a private IPv4 address.
bool IsLocalAddress(const UrlParts& parts) {
    char* found = nullptr;
    if (curl_url_get(parts.get(), CURLUPART_HOST, &found, 0) != CURLUE_OK) return false;
    const std::unique_ptr<char, decltype(&curl_free)> host(found, curl_free);
    const std::string_view name = host.get();
    if (name == "localhost" || name == "[::1]") return true;
    in_addr number{};
    if (inet_pton(AF_INET, host.get(), &number) != 1) return false;
    const uint32_t ip = ntohl(number.s_addr);
    return ip >> 24 == 127 || ip >> 24 == 10 || ip >> 20 == 0xac1 || ip >> 16 == 0xc0a8;
}

}  // namespace

struct Download::Transfer {
    Transfer(const std::string& url, std::function<void(std::string)> onReceived, std::size_t limit,
             std::chrono::milliseconds timeout)
        : onReceived(std::move(onReceived)),
          limit(limit),
          parts(ParseUrl(url)),
          easyHandle(curl_easy_init(), curl_easy_cleanup),
          multiHandle(curl_multi_init(), curl_multi_cleanup) {
        if (!parts || !easyHandle || !multiHandle)
            throw std::runtime_error("Can't start the download");
        const auto set = [&](CURLoption option, auto value) {
            curl_easy_setopt(easyHandle.get(), option, value);
        };
        set(CURLOPT_CURLU, parts.get());
        const bool isLocal = IsLocalAddress(parts);
        set(CURLOPT_PROTOCOLS_STR, isLocal ? "http,https" : "https");
        // Bypasses proxies, because they can't reach the local network.
        if (isLocal) set(CURLOPT_NOPROXY, "*");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        // Requests uncompressed data, but decodes it if the server compresses it anyway.
        set(CURLOPT_ACCEPT_ENCODING, "identity");
        // Bypasses HTTP caches, because an outdated file would be stored as the new version.
        set(CURLOPT_HTTPHEADER, headers.get());
        set(CURLOPT_FAILONERROR, 1L);
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_CONNECTTIMEOUT, 15L);
        // Gives up if the server sends less than 16 bytes per second for 20 seconds.
        set(CURLOPT_LOW_SPEED_LIMIT, 16L);
        set(CURLOPT_LOW_SPEED_TIME, 20L);
        set(CURLOPT_TIMEOUT_MS, static_cast<long>(timeout.count()));
        // Prevents curl from waiting for an unresponsive DNS server after the timeout.
        if (timeout.count() > 0) set(CURLOPT_QUICK_EXIT, 1L);
        set(CURLOPT_ERRORBUFFER, message);
        set(CURLOPT_WRITEDATA, this);
        set(CURLOPT_WRITEFUNCTION, Append);
        thread = std::thread([this] { Run(); });
    }
    ~Transfer() {
        isCancelled = true;
        curl_multi_wakeup(multiHandle.get());
        thread.join();
    }

    static std::size_t Append(const char* bytes, std::size_t, std::size_t count, Transfer* self) {
        curl_off_t length = 0;
        curl_easy_getinfo(self->easyHandle.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        self->isTooLarge = count > self->limit - self->bytes.size() ||
                           length > static_cast<curl_off_t>(self->limit);
        // Any return value other than `count` aborts the transfer.
        if (self->isTooLarge) return 0;
        self->bytes.append(bytes, count);
        return count;
    }

    /// Updates the progress. Both sizes are measured before decompression.
    void UpdateProgress() {
        curl_off_t count = 0, length = 0;
        curl_easy_getinfo(easyHandle.get(), CURLINFO_SIZE_DOWNLOAD_T, &count);
        curl_easy_getinfo(easyHandle.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        if (length > 0) progress = static_cast<float>(count) / static_cast<float>(length);
    }

    /// Runs the transfer. Returns its result, or `std::nullopt` if it was cancelled.
    std::optional<CURLcode> Perform() {
        curl_multi_add_handle(multiHandle.get(), easyHandle.get());
        int runningCount = 1, left = 0;
        while (runningCount > 0 && !isCancelled) {
            curl_multi_perform(multiHandle.get(), &runningCount);
            UpdateProgress();
            if (runningCount > 0) curl_multi_poll(multiHandle.get(), nullptr, 0, 1000, nullptr);
        }
        const CURLMsg* const last = curl_multi_info_read(multiHandle.get(), &left);
        const auto result = last ? std::optional(last->data.result) : std::nullopt;
        curl_multi_remove_handle(multiHandle.get(), easyHandle.get());
        return result;
    }

    void Run() {
        auto result = Perform();
        if (result == CURLE_BAD_CONTENT_ENCODING) {
            // Retries without decoding, since some servers send the character set as
            // `Content-Encoding`.
            bytes.clear();
            curl_easy_setopt(easyHandle.get(), CURLOPT_ACCEPT_ENCODING, nullptr);
            result = Perform();
        }
        if (!result) {
            error = "The download was cancelled";
        } else if (isTooLarge) {
            error = "The file has more than " + std::to_string(limit) + " bytes";
        } else if (*result != CURLE_OK) {
            error = message[0] ? message : curl_easy_strerror(*result);
        } else {
            Deliver();
        }
        isFinished = true;
    }

    void Deliver() {
        try {
            onReceived(std::move(bytes));
        } catch (const std::exception& exception) {
            error = exception.what();
        }
    }

    const std::function<void(std::string)> onReceived;
    const std::size_t limit;
    bool isTooLarge = false;
    char message[CURL_ERROR_SIZE] = "";
    const UrlParts parts;
    const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers{
        curl_slist_append(nullptr, "Cache-Control: no-cache"), curl_slist_free_all};
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easyHandle;
    std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> multiHandle;
    std::string bytes, error;
    std::atomic<float> progress = 0;
    std::atomic<bool> isCancelled = false, isFinished = false;
    std::thread thread;
};

Download::Download(const std::string& url, std::function<void(std::string)> onReceived,
                   std::size_t limit, std::chrono::milliseconds timeout) {
    Service<CurlLibrary>();
    transfer = std::make_unique<Transfer>(url, std::move(onReceived), limit, timeout);
}

Download::~Download() = default;

bool Download::IsFinished() const {
    return transfer->isFinished;
}

float Download::Progress() const {
    return transfer->progress;
}

const std::string& Download::Error() const {
    return transfer->error;
}

namespace {

std::string ComputeSha256(std::string_view bytes) {
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest);
    std::string text;
    for (const unsigned char byte : digest) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

/// Returns the file name prefix for a URL. The URL is hashed, which prevents path traversal.
std::string FileNamePrefix(std::string_view url) {
    return ComputeSha256(url) + '-';
}

}  // namespace

DownloadCache::DownloadCache() {
    const fs::path& data = Application::Current().GetOptions().dataFolder;
    isTemporary = data.empty();
    cacheFolder =
        isTemporary ? fs::temp_directory_path() / ("ruvo-downloads-" + std::to_string(ProcessId()))
                    : data / "downloads";
}

DownloadCache::~DownloadCache() {
    if (isTemporary) Clear();
}

fs::path DownloadCache::Find(std::string_view url, int32_t version) const {
    fs::path file = cacheFolder / (FileNamePrefix(url) + std::to_string(version));
    return fs::is_regular_file(file) ? file : fs::path();
}

fs::path DownloadCache::Store(std::string_view url, int32_t version, std::string_view bytes) {
    const std::string name = FileNamePrefix(url);
    fs::path file =
        cacheFolder / (name + (version > 0 ? std::to_string(version) : ComputeSha256(bytes)));
    WriteFile(file, bytes);
    std::error_code ignored;
    for (const auto& entry : fs::directory_iterator(cacheFolder, ignored)) {
        if (entry.path() != file && entry.path().filename().string().starts_with(name)) {
            fs::remove(entry.path(), ignored);
        }
    }
    return file;
}

void DownloadCache::Remove(std::string_view url) {
    const std::string name = FileNamePrefix(url);
    std::error_code ignored;
    for (const auto& entry : fs::directory_iterator(cacheFolder, ignored)) {
        if (entry.path().filename().string().starts_with(name)) fs::remove(entry.path(), ignored);
    }
}

void DownloadCache::Clear() {
    std::error_code error;
    fs::remove_all(cacheFolder, error);
    if (error) Log::Warning("Can't delete all downloads: " + error.message());
}

}  // namespace ruvo::host
