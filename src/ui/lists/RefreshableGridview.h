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

/// A grid that asks for new data when it is pulled beyond its top or bottom. `Pieces/pullableGrid`
/// is its template.
class RefreshableGridview : public GridView {
public:
    void OnCreated() override;
    void OnFrame() override;

    void setRefreshGridViewDelegate(IRefreshGridView* value) { refreshDelegate = value; }
    /// What is pulled earlier after a refresh counts for nothing.
    void SetReloadDuration(float seconds) { reloadDuration = seconds; }
    /// Asks for new data now.
    void FireEvent();

    bool isTopRefreshEnable = true;
    bool isBottomRefreshEnable = true;

private:
    /// Tells the player what pulling does. `way` is the share of what counts.
    void ShowPull(float way);

    host::Ref<IRefreshGridView> refreshDelegate;
    host::Ref<PullSign> rectRefresh;
    bool isTopFire = false;
    bool isBottomFire = false;
    /// The data that it has asked for are under way.
    bool isWaiting = false;
    double lastReload = 0;
    float reloadDuration = 0;

public:
    static constexpr auto fields =
        Fields(Field("rectRefresh", &RefreshableGridview::rectRefresh), GridView::fields);
};

}  // namespace ruvo
