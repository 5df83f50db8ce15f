#pragma once

#include <deque>
#include <filesystem>
#include <memory>
#include <optional>

#include "core/SingletonBehaviour.h"
#include "host/device/Download.h"

namespace ruvo {

struct DownloadOperationResponse {
    /// From 0 to 1.
    float progress = 0;
    std::string data;
    /// The error of the last attempt, or empty if it succeeded.
    std::string error;
    /// True if the file was downloaded but couldn't be stored on the device.
    bool isStorageFull = false;
    /// The path of a downloaded bundle, or empty for other downloads.
    std::filesystem::path bundle;
};

/// A download and its listeners.
class DownloadOperation {
public:
    using Listener = std::function<void(DownloadOperation&)>;

    /// Specify `version` only for bundles. Other downloads are short texts, such as lists. Bundles
    /// are cached on the device, except version 0, which is downloaded every time.
    ///
    /// Throws std::invalid_argument if a listener is empty.
    DownloadOperation(std::string url, Listener onComplete, Listener onFail, Listener onProgress,
                      std::optional<int32_t> version = {});

    const std::string& Link() const { return link; }
    const DownloadOperationResponse& Response() const { return response; }
    /// The number of failed attempts.
    int32_t RetryCount() const { return retryCount; }

private:
    friend class DownloadHandler;

    std::string link;
    std::optional<int32_t> version;
    int32_t retryCount = 0;
    /// The earliest time for the next attempt, in real time.
    double dueTime = 0;
    DownloadOperationResponse response;
    Listener onCompleteEvent, onFailEvent, onProgressEvent;
};

/// A download queue. Runs up to three downloads at a time, in the order of the requests. Failed
/// downloads are retried with exponential backoff.
class DownloadHandler : public SingletonBehaviour<DownloadHandler> {
public:
    void OnInstanceCreated() override { GetNode().PersistAcrossScenes(); }
    void OnFrame() override;

    /// Queues a download, which starts in one of the next frames.
    void QueueDownload(DownloadOperation operation);
    /// Retries failed downloads immediately, skipping their backoff.
    void Retry();
    bool IsDownloading() const { return downloadingCount > 0; }

private:
    using Task = std::shared_ptr<DownloadOperation>;

    host::Routine Run(Task task);
    host::Routine Fetch(DownloadOperation& operation);

    std::deque<Task> waitingQueue;
    int downloadingCount = 0;
};

}  // namespace ruvo
