#include "ui/lists/RefreshableGridview.h"

#include <cmath>

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

void RefreshableGridview::OnCreated() {
    GridView::OnCreated();
    lastReload = Service<host::Clock>().RealTime();
}

void RefreshableGridview::OnFrame() {
    GridView::OnFrame();
    if (scrollDelegate) scrollDelegate->gridViewOnScroll(*this, ContentOffset());

    constexpr float pull = 120;
    const float place = ContentOffset().y;
    isTopFire |= isTopRefreshEnable && place < -pull;
    isBottomFire |= isBottomRefreshEnable && place > Bottom() + pull;

    const double elapsed = std::floor(Service<host::Clock>().RealTime() - lastReload);
    if (elapsed <= reloadDuration) {
        isTopFire = isBottomFire = false;
    } else if (isBottomFire || (isTopFire && place > -0.1f)) {
        // At the top the list springs back first.
        FireEvent();
    }
}

void RefreshableGridview::FireEvent() {
    isTopFire = isBottomFire = false;
    lastReload = Service<host::Clock>().RealTime();
    if (refreshDelegate) refreshDelegate->OnRefresh(*this);
}

}  // namespace ruvo
