#pragma once

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Web pages, which the system's browser shows.
namespace WebViewHelper {

/// A web address, or a page in the folder of the program's assets. Whatever else is refused.
void LoadUrl(const std::string& link);

}  // namespace WebViewHelper

/// Opens a page, and lets the player open it again.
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
