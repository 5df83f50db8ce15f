#pragma once

#include "ui/lists/GridView.h"
#include "ui/lists/PullSign.h"

namespace ruvo {

class RefreshableGridview;

class IRefreshGridView {
public:
    virtual ~IRefreshGridView() = default;
    virtual void OnRefresh(RefreshableGridview& grid) = 0;
};

/// A grid with pull-to-refresh at its top and bottom. Its template is `Pieces/pullableGrid`.
class RefreshableGridview : public GridView {
public:
    void OnCreated() override;
    void OnFrame() override;

    void setRefreshGridViewDelegate(IRefreshGridView* value) { refreshDelegate = value; }
    /// Sets the minimum time between two refreshes. Earlier pulls are ignored.
    void SetReloadDuration(float seconds) { reloadDuration = seconds; }
    /// Triggers a refresh immediately.
    void FireEvent();

    bool isTopRefreshEnable = true;
    bool isBottomRefreshEnable = true;

private:
    /// Updates the pull-to-refresh indicator. For `pull`, see `PullSign::Show`.
    void UpdatePullIndicator(float pull);

    host::Ref<IRefreshGridView> refreshDelegate;
    host::Ref<PullSign> rectRefresh;
    bool isTopFire = false;
    bool isBottomFire = false;
    /// True while the response to a refresh is pending.
    bool isWaiting = false;
    double lastReloadTime = 0;
    float reloadDuration = 0;

public:
    static constexpr auto fields =
        Fields(Field("rectRefresh", &RefreshableGridview::rectRefresh), GridView::fields);
};

}  // namespace ruvo
