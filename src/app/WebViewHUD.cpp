#include "app/WebViewHUD.h"

#include <filesystem>

#include "base/Log.h"
#include "base/Text.h"
#include "host/Application.h"
#include "host/device/Links.h"

namespace ruvo {

void WebViewHelper::LoadUrl(const std::string& link) {
    if (link.starts_with("http://") || link.starts_with("https://")) {
        return Service<host::Links>().Open(ReplaceAll(link, " ", "%20"));
    }
    namespace fs = std::filesystem;
    std::error_code missing;
    const fs::path folder =
        fs::canonical(host::Application::Current().GetOptions().assetsFolder, missing);
    const fs::path page = fs::canonical(folder / link, missing);
    const bool isInside = std::ranges::mismatch(folder, page).in1 == folder.end();
    if (missing || !isInside || page.extension() != ".html") {
        return Log::Warning("Can't open the page \"" + link + "\"");
    }
    Service<host::Links>().OpenLocalFile(page);
}

void WebViewHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnOpen->Clicked, [this] { WebViewHelper::LoadUrl(link); });
}

void WebViewHUD::setData(const Dictionary& data) {
    const auto address = data.Get(kWebViewLink);
    if (!address) return;
    link = *address;
    WebViewHelper::LoadUrl(link);
}

}  // namespace ruvo
