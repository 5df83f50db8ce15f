#pragma once

#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// Downloads asset bundles and reports the overall progress. A singleton.
class AAssetBundleDownloadManager {
public:
    static AAssetBundleDownloadManager& Instance() {
        return Service<AAssetBundleDownloadManager>();
    }

    /// Queues a download. Logs a warning and does nothing if this URL is already pending.
    void addOperation(const std::string& url, const std::string& bundleName,
                      int32_t productionVersion);
    /// Raises `OnAssetBundleDownloadFinishedEvent` if no download is pending.
    void FinishIfDone();

    /// Raised with the number of finished bundles, such as "(3/12)", and the progress of the
    /// current one from 0 to 1.
    Event<std::string_view, float> OnAssetBundleDownloadProgessEvent;
    /// Raised with the error each time a download fails, except the first time. The download is
    /// still retried.
    Event<const DownloadOperationResponse&> OnAssetBundleDownloadFailedEvent;
    /// Raised when all bundles have been downloaded.
    Event<std::string_view> OnAssetBundleDownloadFinishedEvent;

private:
    void Complete(const DownloadOperation& operation);
    void ReportProgress(const DownloadOperation& operation) const;

    /// The names of the pending bundles, keyed by URL.
    OrderedMap<std::string, std::string> downloadQueue;
    std::size_t totalDownloadCount = 0;
};

}  // namespace ruvo
