#include "app/DownloadWithErrorPopup.h"

#include "definitions/LanguageMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUD.h"

namespace ruvo {

void ShowDownloadError(const std::string& text) {
    struct CurrentErrorPopup {
        host::Ref<HUD> popup;
    };
    auto& currentPopup = Service<CurrentErrorPopup>().popup;
    if (currentPopup) return;
    currentPopup = Service<PopupPresenter>().show(
        {.title = LanguageMgr::getText("common/error"), .text = text, .onYes = [] {
             DownloadHandler::Instance().RetryFailedDownloads();
         }});
}

void DownloadWithErrorPopup(std::string url, std::string_view errorText,
                            std::function<void(const DownloadOperation&)> complete,
                            std::function<void(float)> progress) {
    DownloadHandler::Instance().QueueDownload(
        {std::move(url), std::move(complete),
         [text = std::string(errorText)](const DownloadOperation&) {
             ShowDownloadError(Format(text, LanguageMgr::getText("error/connection")));
         },
         [progress = std::move(progress)](const DownloadOperation& operation) {
             if (progress) progress(operation.Response().progress);
         }});
}

}  // namespace ruvo
