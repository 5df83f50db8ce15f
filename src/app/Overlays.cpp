#include "app/Overlays.h"

#include <cmath>

#include "app/MainApplication.h"
#include "app/model/Settings.h"
#include "host/device/Screen.h"
#include "host/time/Clock.h"

namespace ruvo {

void BuildOverlay::OnFrame() {
    const auto& config = MainApplication::Instance().appConfig;
    if (!config) return;
    txtBuild->SetText(
        Format("Asset : {0} /n Server : {1}", config->AssetsURL(), config->ServerDomain()));
    txtVersion->SetText(Service<Settings>().appVersion);
}

void FPSDrawer::OnFrame() {
    deltaTime += (Service<host::Clock>().UnscaledDeltaTime() - deltaTime) * 0.1f;
    if (deltaTime > 0) txtFPS->SetText(Format("FPS:{0}", std::lround(1 / deltaTime)));
    txtDPI->SetText(Format("DPI:{0}", std::lround(Service<host::Screen>().Density())));
    txtVersion->SetText(Service<Settings>().appVersion);
}

}  // namespace ruvo
