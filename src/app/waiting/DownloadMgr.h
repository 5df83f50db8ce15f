#pragma once

#include "host/ui/Image.h"
#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// A progress bar for downloads.
class DownloadUi : public host::Component {
public:
    void SetProgress(float progress) const;

private:
    host::Ref<host::Image> imgProgressBar;

public:
    static constexpr auto fields = Fields(Field("imgProgressBar", &DownloadUi::imgProgressBar));
};

/// Downloads files and shows their progress.
class DownloadMgr : public host::Component {
public:
    void OnStarted() override;

    /// Downloads a file, retrying until it succeeds. Shows an error popup after a failure, unless
    /// one is already open.
    void DownloadFile(const std::string& url,
                      std::function<void(const DownloadOperation&)> complete);

    /// Called when all bundles have been downloaded, or by `DownloadFile` if downloads are off.
    std::function<void()> OnDownloadFinish;

private:
    void Finish(std::string_view name) const;

    host::Ref<DownloadUi> progressDisplay;

public:
    static constexpr auto fields = Fields(Field("_ui", &DownloadMgr::progressDisplay));
};

}  // namespace ruvo
