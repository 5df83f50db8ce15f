#include "app/DownloadForPlayer.h"

#include "definitions/LanguageMgr.h"
#include "ui/model/PopupLink.h"

namespace ruvo {

void DownloadForPlayer(std::string url, std::string_view problemText,
                       std::function<void(const DownloadOperation&)> complete,
                       std::function<void(float)> progress) {
    DownloadHandler::Instance().Get(
        {std::move(url), std::move(complete),
         [text = std::string(problemText)](const DownloadOperation& failed) {
             if (failed.RetryCount() > 1) return;
             Log::Warning("The download " + failed.Link() +
                          " has failed: " + failed.Response().error);
             Tell("common/error", Format(text, LanguageMgr::getText("error/connection")));
         },
         [progress = std::move(progress)](const DownloadOperation& operation) {
             if (progress) progress(operation.Response().progress);
         }});
}

}  // namespace ruvo
