#pragma once

#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// Downloads asset bundles and reports the overall progress.
class AAssetBundleDownloadManager {
public:
    static AAssetBundleDownloadManager& Instance() {
        return Service<AAssetBundleDownloadManager>();
    }

    /// Queues a download. Logs a warning and does nothing if the URL is already queued.
    void addOperation(const std::string& url, const std::string& bundleName,
                      int32_t productionVersion);
    /// Raises `OnAssetBundleDownloadFinishedEvent` if all downloads have finished.
    void NotifyIfFinished();

    /// Raised every frame for each running download. Receives the number of finished bundles, such
    /// as "(3/12)", and the download's progress, from 0 to 1.
    Event<std::string_view, float> OnAssetBundleDownloadProgessEvent;
    /// Raised each time a download retry fails. Failed downloads are retried indefinitely.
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
