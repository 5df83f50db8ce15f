#pragma once

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Functions for opening web pages in the system browser.
namespace WebViewHelper {

/// Opens a web page or a local HTML page. Local paths are relative to the assets folder. Logs a
/// warning for any other input.
void OpenUrl(const std::string& link);

}  // namespace WebViewHelper

/// A popup that opens a web page in the system browser.
class WebViewHUD : public HUD {
public:
    static constexpr std::string_view kTemplate = "WebViewHUD";
    static constexpr DataKey<std::string> kWebViewLink{"webviewURL"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;

private:
    std::string link;
    host::Part<UIButton> openButton{this, "Bg/BtnOpen"};
};

}  // namespace ruvo
