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

    constexpr float triggerDistance = 120;
    const float offset = ContentOffset().y, bottomOverscroll = offset - MaxScrollOffset();
    isTopFire |= isTopRefreshEnable && offset < -triggerDistance;
    isBottomFire |= isBottomRefreshEnable && bottomOverscroll > triggerDistance;

    const double elapsed = std::floor(Service<host::Clock>().RealTime() - lastReloadTime);
    const bool canRefresh = elapsed > reloadDuration;
    const float topPull = isTopRefreshEnable ? std::max(0.0f, -offset) : 0;
    const float bottomPull = isBottomRefreshEnable ? std::max(0.0f, bottomOverscroll) : 0;
    UpdatePullIndicator(canRefresh ? (topPull - bottomPull) / triggerDistance : 0);
    if (!canRefresh) {
        isTopFire = isBottomFire = false;
    } else if (isBottomFire || (isTopFire && offset > -0.1f)) {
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
    rectRefresh->Show(pull, isWaiting ? Loading : isTopFire || isBottomFire ? Triggered : Pulling);
}

}  // namespace ruvo
