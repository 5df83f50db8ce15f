#pragma once

#include <deque>
#include <filesystem>
#include <memory>
#include <optional>

#include "core/SingletonBehaviour.h"
#include "host/device/Download.h"

namespace ruvo {

/// The progress and result of a download.
struct DownloadOperationResponse {
    /// The download's progress, from 0 to 1.
    float progress = 0;
    std::string data;
    /// The error message from the last attempt, or empty if the attempt succeeded.
    std::string error;
    /// True if the file was downloaded but couldn't be stored on the device.
    bool hasStorageError = false;
    /// The path of the downloaded bundle. Empty for other downloads.
    std::filesystem::path bundle;
};

/// A download and its listeners.
class DownloadOperation {
public:
    using Listener = std::function<void(DownloadOperation&)>;

    /// Creates a download. If `version` is specified, the file is treated as a bundle. Bundles are
    /// cached on the device unless their version is 0. Other downloads are kept in memory and
    /// limited to 16 MiB.
    ///
    /// Throws `std::invalid_argument` if a listener is empty.
    DownloadOperation(std::string url, Listener onComplete, Listener onFail, Listener onProgress,
                      std::optional<int32_t> version = {});

    const std::string& Url() const { return link; }
    const DownloadOperationResponse& Response() const { return response; }
    /// Returns the number of failed attempts.
    int32_t FailureCount() const { return retryCount; }

private:
    friend class DownloadHandler;

    std::string link;
    std::optional<int32_t> version;
    int32_t retryCount = 0;
    /// The earliest time of the next attempt, as a `Clock::RealTime` value in seconds.
    double nextAttemptTime = 0;
    DownloadOperationResponse response;
    Listener onCompleteEvent, onFailEvent, onProgressEvent;
};

/// A FIFO queue that runs up to three concurrent downloads. Failed downloads are retried with
/// exponential backoff.
class DownloadHandler : public SingletonBehaviour<DownloadHandler> {
public:
    void OnInstanceCreated() override { GetNode().PersistAcrossScenes(); }
    void OnFrame() override;

    /// Queues a download. The download starts only after this function has returned.
    void QueueDownload(DownloadOperation operation);
    /// Retries failed downloads immediately, skipping their backoff.
    void RetryFailedDownloads();
    bool IsDownloading() const { return activeDownloadCount > 0; }

private:
    using Task = std::shared_ptr<DownloadOperation>;

    host::Coroutine Run(Task task);
    host::Coroutine Fetch(DownloadOperation& operation);

    std::deque<Task> waitingQueue;
    int activeDownloadCount = 0;
};

}  // namespace ruvo
