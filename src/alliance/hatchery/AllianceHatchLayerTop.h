#pragma once

#include "creatures/picker/RuvoSelectHUD.h"
#include "ui/lists/GridView.h"
#include "ui/lists/SlideControl.h"

namespace ruvo {

/// The nests in the alliance hatchery, shown on swipeable pages.
class AllianceHatchLayerTop : public host::Component,
                              public IGridViewDataSourceDelegate,
                              public IGridViewDelegate,
                              public IScrollViewDelegate,
                              public ISlideControlDelegate,
                              public IRuvoSelect {
public:
    void OnCreated() override;

    /// Sets the eggs and the number of nests, and shows the first page.
    void Init(RuvoList eggs, int nestCount);
    void RefreshData(RuvoList eggs);
    /// Sets the `UIHolder` used to open creature details.
    void SetHolder(UIHolder* value) { holder = value; }

    int numberOfItems(GridView&) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int pageIndex) override;
    void gridViewItemDidClick(GridView& grid, GridViewItem& cell, int pageIndex,
                              Vector2 point) override;
    void gridViewScrollEnd(GridView& grid) override;
    void slideControlDidChanged(int page) override { uiGridView->MoveToIndex(page); }

    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& egg) override;
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override;

private:
    void OnClickEgg(const Ruvo& egg) const;
    void OpenEggPicker();

    host::Part<GridView> uiGridView{this, "Nests/UI_GridView"};
    host::Part<SlideControl> slideControl{this, "Nests/PageControl"};
    /// Shown in place of the second row of nests until the alliance unlocks it.
    host::Part<host::Node> secondRowPlaceholder{this, "Company"};
    host::Part<host::Node> btnL{this, "Nests/PageControl/btnPre"};
    host::Part<host::Node> btnR{this, "Nests/PageControl/btnNext"};
    RuvoList datasources;
    int maxHatch = 0;
    host::Ref<UIHolder> holder;
};

}  // namespace ruvo
