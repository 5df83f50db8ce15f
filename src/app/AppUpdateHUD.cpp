#include "app/AppUpdateHUD.h"

#include "app/MainApplication.h"
#include "host/device/Links.h"

namespace ruvo {

void AppUpdateHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [] {
        const auto& config = MainApplication::Instance().appConfig;
        if (config) Service<host::Links>().Open(config->AppstorePath());
    });
}

void AppUpdateHUD::setContent(std::string_view title, std::string_view desc) {
    txtTitle->SetText(title);
    txtContent->SetText(desc);
}

}  // namespace ruvo
