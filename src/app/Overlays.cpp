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
    buildText->SetText(
        Format("Asset : {0} /n Server : {1}", config->AssetsURL(), config->ServerDomain()));
    versionText->SetText(Service<Settings>().appVersion);
}

void FPSDrawer::OnFrame() {
    deltaTime += (Service<host::Clock>().UnscaledDeltaTime() - deltaTime) * 0.1f;
    if (deltaTime > 0) fpsText->SetText(Format("FPS:{0}", std::lround(1 / deltaTime)));
    dpiText->SetText(Format("DPI:{0}", std::lround(Service<host::Screen>().PixelDensity())));
    versionText->SetText(Service<Settings>().appVersion);
}

}  // namespace ruvo
