#include "app/DownloadForPlayer.h"

#include "definitions/LanguageMgr.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/HUD.h"

namespace ruvo {

void TellDownloadProblem(const std::string& text) {
    struct Told {
        host::Ref<HUD> popup;
    };
    auto& told = Service<Told>().popup;
    if (told) return;
    told = Service<PopupLink>().show({.title = LanguageMgr::getText("common/error"),
                                      .text = text,
                                      .onYes = [] { DownloadHandler::Instance().TryAgainNow(); }});
}

void DownloadForPlayer(std::string url, std::string_view problemText,
                       std::function<void(const DownloadOperation&)> complete,
                       std::function<void(float)> progress) {
    DownloadHandler::Instance().Get(
        {std::move(url), std::move(complete),
         [text = std::string(problemText)](const DownloadOperation&) {
             TellDownloadProblem(Format(text, LanguageMgr::getText("error/connection")));
         },
         [progress = std::move(progress)](const DownloadOperation& operation) {
             if (progress) progress(operation.Response().progress);
         }});
}

}  // namespace ruvo
