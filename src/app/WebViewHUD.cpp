#include "app/WebViewHUD.h"

#include <filesystem>

#include "base/Log.h"
#include "base/Text.h"
#include "host/Application.h"
#include "host/device/Links.h"

namespace ruvo {

void WebViewHelper::OpenUrl(const std::string& link) {
    if (link.starts_with("http://") || link.starts_with("https://")) {
        return Service<host::Links>().Open(ReplaceAll(link, " ", "%20"));
    }
    namespace fs = std::filesystem;
    std::error_code error;
    const fs::path assetsFolder =
        fs::canonical(host::Application::Current().GetOptions().assetsFolder, error);
    const fs::path page = fs::canonical(assetsFolder / link, error);
    const bool isInAssetsFolder =
        std::ranges::mismatch(assetsFolder, page).in1 == assetsFolder.end();
    if (error || !isInAssetsFolder || page.extension() != ".html") {
        return Log::Warning("Can't open the page \"" + link + "\"");
    }
    Service<host::Links>().OpenLocalFile(page);
}

void WebViewHUD::OnCreated() {
    HUD::OnCreated();
    Listen(openButton->Clicked, [this] { WebViewHelper::OpenUrl(link); });
}

void WebViewHUD::setData(const Dictionary& data) {
    const auto url = data.Get(kWebViewLink);
    if (!url) return;
    link = *url;
    WebViewHelper::OpenUrl(link);
}

}  // namespace ruvo
