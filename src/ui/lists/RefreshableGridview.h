#pragma once

#include "ui/lists/GridView.h"
#include "ui/lists/PullSign.h"

namespace ruvo {

class RefreshableGridview;

/// Handles pull-to-refresh events from a `RefreshableGridview`.
class IRefreshGridView {
public:
    virtual ~IRefreshGridView() = default;
    virtual void OnRefresh(RefreshableGridview& grid) = 0;
};

/// A grid with pull-to-refresh at the top and bottom.
class RefreshableGridview : public GridView {
public:
    void OnCreated() override;
    void OnFrame() override;

    void setRefreshGridViewDelegate(IRefreshGridView* value) { refreshDelegate = value; }
    /// Ignores pulls for at least `seconds` after each refresh.
    void SetReloadDuration(float seconds) { reloadDuration = seconds; }
    /// Triggers a refresh immediately.
    void FireEvent();

    bool isTopRefreshEnable = true;
    bool isBottomRefreshEnable = true;

private:
    /// Updates the pull-to-refresh indicator. `pull` is the normalised pull distance: positive at
    /// the top of the list, negative at the bottom. A refresh is triggered at 1 or -1.
    void UpdatePullIndicator(float pull);

    host::Ref<IRefreshGridView> refreshDelegate;
    host::Ref<PullSign> rectRefresh;
    /// Whether the top of the list has been pulled far enough to trigger a refresh.
    bool isTopFire = false;
    /// Whether the bottom of the list has been pulled far enough to trigger a refresh.
    bool isBottomFire = false;
    /// True while waiting for the server's response to a refresh.
    bool isWaiting = false;
    double lastReloadTime = 0;
    float reloadDuration = 0;

public:
    static constexpr auto fields =
        Fields(Field("rectRefresh", &RefreshableGridview::rectRefresh), GridView::fields);
};

}  // namespace ruvo
