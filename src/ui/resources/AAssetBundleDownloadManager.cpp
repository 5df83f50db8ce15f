#include "ui/resources/AAssetBundleDownloadManager.h"

#include "host/objects/Templates.h"
#include "ui/resources/AAssetBundleController.h"

namespace ruvo {

void AAssetBundleDownloadManager::addOperation(const std::string& url,
                                               const std::string& bundleName,
                                               int32_t productionVersion) {
    if (downloadQueue.Contains(url)) return Log::Warning("Two bundles have the address " + url);
    downloadQueue.Set(url, bundleName);
    ++totalDownloadCount;
    DownloadHandler::Instance().Get(
        {url, [this](const DownloadOperation& done) { Complete(done); },
         [this](const DownloadOperation& failed) {
             // The first time it may have been a damaged copy on the device.
             if (failed.RetryCount() >= 2) OnAssetBundleDownloadFailedEvent(failed.Response());
         },
         [this](const DownloadOperation& running) { TellProgress(running); }, productionVersion});
}

void AAssetBundleDownloadManager::Complete(const DownloadOperation& operation) {
    const std::string* const name = downloadQueue.Find(operation.Link());
    if (!name) return;
    try {
        AAssetBundleController::Instance().addBundle(*name, operation.Response().bundle);
    } catch (...) {
        Log::CurrentException("The bundle \"" + *name + "\" cannot be used");
    }
    downloadQueue.Remove(operation.Link());
    FinishIfDone();
}

void AAssetBundleDownloadManager::FinishIfDone() {
    if (downloadQueue.Count() > 0) return;
    totalDownloadCount = 0;
    // Some templates may have come in a newer version.
    Service<host::Templates>().ForgetChanged();
    OnAssetBundleDownloadFinishedEvent("");
}

void AAssetBundleDownloadManager::TellProgress(const DownloadOperation& operation) const {
    const std::size_t done = totalDownloadCount - downloadQueue.Count();
    OnAssetBundleDownloadProgessEvent(Format("({0}/{1})", done, totalDownloadCount),
                                      operation.Response().progress);
}

}  // namespace ruvo
