#pragma once

#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// Downloads bundles and tells how far they are. Exists once.
class AAssetBundleDownloadManager {
public:
    static AAssetBundleDownloadManager& Instance() {
        return Service<AAssetBundleDownloadManager>();
    }

    /// Does nothing when this address is on its way already.
    void addOperation(const std::string& url, const std::string& bundleName,
                      int32_t productionVersion);
    /// Tells that all is done, when there is nothing to download.
    void FinishIfDone();

    /// With "(3/12)" for three bundles of twelve, and with the progress of the current one.
    Event<std::string_view, float> OnAssetBundleDownloadProgessEvent;
    /// A bundle could not be had again and again, and why. It is tried on.
    Event<const DownloadOperationResponse&> OnAssetBundleDownloadFailedEvent;
    /// All bundles are there.
    Event<std::string_view> OnAssetBundleDownloadFinishedEvent;

private:
    void Complete(const DownloadOperation& operation);
    void TellProgress(const DownloadOperation& operation) const;

    /// The names of the bundles that are on their way, by address.
    OrderedMap<std::string, std::string> downloadQueue;
    std::size_t totalDownloadCount = 0;
};

}  // namespace ruvo
