#include "app/DownloadWithErrorPopup.h"

#include "definitions/LanguageMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUD.h"

namespace ruvo {

void ShowDownloadError(const std::string& text) {
    struct CurrentErrorPopup {
        host::Ref<HUD> popup;
    };
    auto& openPopup = Service<CurrentErrorPopup>().popup;
    if (openPopup) return;
    openPopup = Service<PopupPresenter>().show(
        {.title = LanguageMgr::getText("common/error"), .text = text, .onYes = [] {
             DownloadHandler::Instance().Retry();
         }});
}

void DownloadWithErrorPopup(std::string url, std::string_view problemText,
                            std::function<void(const DownloadOperation&)> complete,
                            std::function<void(float)> progress) {
    DownloadHandler::Instance().QueueDownload(
        {std::move(url), std::move(complete),
         [text = std::string(problemText)](const DownloadOperation&) {
             ShowDownloadError(Format(text, LanguageMgr::getText("error/connection")));
         },
         [progress = std::move(progress)](const DownloadOperation& operation) {
             if (progress) progress(operation.Response().progress);
         }});
}

}  // namespace ruvo
