#include "ui/lists/RefreshableGridview.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "host/time/Clock.h"

namespace ruvo {

void RefreshableGridview::OnCreated() {
    GridView::OnCreated();
    lastReloadTime = Service<host::Clock>().RealTime();
}

void RefreshableGridview::OnFrame() {
    GridView::OnFrame();
    if (scrollDelegate) scrollDelegate->gridViewOnScroll(*this, ContentOffset());

    constexpr float pull = 120;
    const float place = ContentOffset().y, below = place - MaxScrollOffset();
    isTopFire |= isTopRefreshEnable && place < -pull;
    isBottomFire |= isBottomRefreshEnable && below > pull;

    const double elapsed = std::floor(Service<host::Clock>().RealTime() - lastReloadTime);
    const bool mayRefresh = elapsed > reloadDuration;
    const float above = isTopRefreshEnable ? std::max(0.0f, -place) : 0;
    const float beneath = isBottomRefreshEnable ? std::max(0.0f, below) : 0;
    UpdatePullIndicator(mayRefresh ? (above - beneath) / pull : 0);
    if (!mayRefresh) {
        isTopFire = isBottomFire = false;
    } else if (isBottomFire || (isTopFire && place > -0.1f)) {
        // At the top, waits until the list has sprung back before refreshing.
        FireEvent();
    }
}

void RefreshableGridview::FireEvent() {
    isTopFire = isBottomFire = false;
    lastReloadTime = Service<host::Clock>().RealTime();
    if (refreshDelegate) refreshDelegate->OnRefresh(*this);
    isWaiting = true;
}

void RefreshableGridview::UpdatePullIndicator(float pull) {
    isWaiting = isWaiting && Service<ServerLink>().pendingRequests.IsPlayerWaiting();
    if (!rectRefresh) return;
    using enum PullSign::State;
    rectRefresh->Show(pull, isWaiting ? Waiting : isTopFire || isBottomFire ? Triggered : Pulled);
}

}  // namespace ruvo
