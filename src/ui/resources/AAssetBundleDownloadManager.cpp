#include "ui/resources/AAssetBundleDownloadManager.h"

#include "host/objects/Templates.h"
#include "ui/resources/AAssetBundleController.h"

namespace ruvo {

void AAssetBundleDownloadManager::addOperation(const std::string& url,
                                               const std::string& bundleName,
                                               int32_t productionVersion) {
    if (downloadQueue.Contains(url))
        return Log::Warning("Ignoring a second bundle with the address " + url);
    downloadQueue.Set(url, bundleName);
    ++totalDownloadCount;
    DownloadHandler::Instance().QueueDownload(
        {url, [this](const DownloadOperation& done) { Complete(done); },
         [this](const DownloadOperation& failed) {
             // Doesn't report the first failure, which may be due to a corrupt file in the cache.
             if (failed.FailureCount() >= 2) OnAssetBundleDownloadFailedEvent(failed.Response());
         },
         [this](const DownloadOperation& running) { ReportProgress(running); }, productionVersion});
}

void AAssetBundleDownloadManager::Complete(const DownloadOperation& operation) {
    const std::string* const name = downloadQueue.Find(operation.Url());
    if (!name) return;
    try {
        AAssetBundleController::Instance().addBundle(*name, operation.Response().bundle);
    } catch (...) {
        Log::CurrentException("Can't use the bundle \"" + *name + "\"");
    }
    downloadQueue.Remove(operation.Url());
    NotifyIfFinished();
}

void AAssetBundleDownloadManager::NotifyIfFinished() {
    if (downloadQueue.Count() > 0) return;
    totalDownloadCount = 0;
    // The bundles may contain newer versions of templates.
    Service<host::Templates>().ClearIfChanged();
    OnAssetBundleDownloadFinishedEvent("");
}

void AAssetBundleDownloadManager::ReportProgress(const DownloadOperation& operation) const {
    const std::size_t finishedCount = totalDownloadCount - downloadQueue.Count();
    OnAssetBundleDownloadProgessEvent(Format("({0}/{1})", finishedCount, totalDownloadCount),
                                      operation.Response().progress);
}

}  // namespace ruvo
