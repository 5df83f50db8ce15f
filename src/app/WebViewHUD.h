#pragma once

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Opens web pages in the system's browser.
namespace WebViewHelper {

/// Opens a URL, or a local HTML page whose path is relative to the assets folder. Ignores anything
/// else.
void LoadUrl(const std::string& link);

}  // namespace WebViewHelper

/// A popup that opens a web page in the browser. Its button opens the page again.
class WebViewHUD : public HUD {
public:
    static constexpr std::string_view kTemplate = "WebViewHUD";
    static constexpr DataKey<std::string> kWebViewLink{"webviewURL"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;

private:
    std::string link;
    host::Part<UIButton> btnOpen{this, "Bg/BtnOpen"};
};

}  // namespace ruvo
