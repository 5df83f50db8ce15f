#pragma once

#include "ui/lists/GridView.h"

namespace ruvo {

class RefreshableGridview;

class IRefreshGridView {
public:
    virtual ~IRefreshGridView() = default;
    virtual void OnRefresh(RefreshableGridview& grid) = 0;
};

/// A grid that asks for new data when it is pulled beyond its top or bottom.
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
    host::Ref<IRefreshGridView> refreshDelegate;
    bool isTopFire = false;
    bool isBottomFire = false;
    double lastReload = 0;
    float reloadDuration = 0;
};

}  // namespace ruvo
