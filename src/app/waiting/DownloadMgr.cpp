#include "app/waiting/DownloadMgr.h"

#include "app/DownloadWithErrorPopup.h"
#include "app/MainApplication.h"
#include "ui/resources/AAssetBundleDownloadManager.h"

namespace ruvo {

void DownloadUi::SetProgress(float progress) const {
    if (imgProgressBar) imgProgressBar->SetFillAmount(progress);
}

void DownloadMgr::OnStarted() {
    auto& bundles = AAssetBundleDownloadManager::Instance();
    Listen(bundles.OnAssetBundleDownloadProgessEvent,
           [this](std::string_view, float progress) { progressDisplay->SetProgress(progress); });
    Listen(bundles.OnAssetBundleDownloadFinishedEvent,
           [this](std::string_view name) { Finish(name); });
}

void DownloadMgr::Finish(std::string_view name) const {
    Log::Info("Download Complete " + std::string(name));
    if (OnDownloadFinish) OnDownloadFinish();
}

void DownloadMgr::DownloadFile(const std::string& url,
                               std::function<void(const DownloadOperation&)> complete) {
    if (MainApplication::Instance().useLocalData) return Finish("");
    const host::Ref<DownloadMgr> self = this;
    DownloadWithErrorPopup(
        url, "Download Fail:{0}",
        [self, complete = std::move(complete)](const DownloadOperation& operation) {
            Log::Info("Download Complete");
            if (self) complete(operation);
        },
        [self](float progress) {
            if (self) self->progressDisplay->SetProgress(progress);
        });
}

}  // namespace ruvo
