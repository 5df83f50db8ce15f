#pragma once

#include "creatures/picker/RuvoSelectHUD.h"
#include "ui/lists/GridView.h"
#include "ui/lists/SlideControl.h"

namespace ruvo {

/// The alliance's nests, on pages that can be swiped.
class AllianceHatchLayerTop : public host::Component,
                              public IGridViewDataSourceDelegate,
                              public IGridViewDelegate,
                              public IScrollViewDelegate,
                              public ISlideControlDelegate,
                              public IRuvoSelect {
public:
    void OnCreated() override;

    /// Sets the eggs and the number of nests, and shows the first page.
    void Init(RuvoList eggs, int nests);
    void RefreshData(RuvoList eggs);
    /// Sets the holder onto which creature details are pushed.
    void SetHolder(UIHolder* value) { holder = value; }

    int numberOfItems(GridView&) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void gridViewItemDidClick(GridView& grid, GridViewItem& cell, int idx, Vector2 point) override;
    void gridViewScrollEnd(GridView& grid) override;
    void slideControlDidChanged(int page) override { uiGridView->MoveToIndex(page); }

    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& egg) override;
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override;

private:
    void OnClickEgg(const Ruvo& egg) const;
    void OpenEggPicker();

    host::Part<GridView> uiGridView{this, "Nests/UI_GridView"};
    host::Part<SlideControl> slideControl{this, "Nests/PageControl"};
    /// The placeholder for the second row of nests, shown until the alliance has one.
    host::Part<host::Node> placeholder{this, "Company"};
    host::Part<host::Node> btnL{this, "Nests/PageControl/btnPre"};
    host::Part<host::Node> btnR{this, "Nests/PageControl/btnNext"};
    RuvoList datasources;
    int maxHatch = 0;
    host::Ref<UIHolder> holder;
};

}  // namespace ruvo
