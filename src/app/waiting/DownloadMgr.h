#pragma once

#include "host/ui/Image.h"
#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// A bar that fills while something is downloaded.
class DownloadUi : public host::Component {
public:
    void SetProgress(float share) const;

private:
    host::Ref<host::Image> imgProgressBar;

public:
    static constexpr auto fields = Fields(Field("imgProgressBar", &DownloadUi::imgProgressBar));
};

/// Downloads single files for a screen, whose bar shows how far it is.
class DownloadMgr : public host::Component {
public:
    void OnStarted() override;

    /// A problem is told once; the download goes on trying.
    void DoDownload(const std::string& url, std::function<void(const DownloadOperation&)> complete);

    /// All bundles have arrived.
    std::function<void()> OnDownloadFinish;

private:
    void Finish(std::string_view name) const;

    host::Ref<DownloadUi> _ui;

public:
    static constexpr auto fields = Fields(Field("_ui", &DownloadMgr::_ui));
};

}  // namespace ruvo
