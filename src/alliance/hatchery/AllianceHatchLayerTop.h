#pragma once

#include "creatures/picker/RuvoSelectHUD.h"
#include "ui/lists/GridView.h"
#include "ui/lists/SlideControl.h"

namespace ruvo {

/// The alliance's nests, in pages that are swiped.
class AllianceHatchLayerTop : public host::Component,
                              public IGridViewDataSourceDelegate,
                              public IGridViewDelegate,
                              public IScrollViewDelegate,
                              public ISlideControlDelegate,
                              public IRuvoSelect {
public:
    void OnCreated() override;

    /// Begins at the first page.
    void Init(RuvoList eggs, int nests);
    void RefreshData(RuvoList eggs);
    /// Where a creature's page opens.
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
    void ChooseEgg();

    host::Part<GridView> uiGridView{this, "Nests/UI_GridView"};
    host::Part<SlideControl> slideControl{this, "Nests/PageControl"};
    /// In place of the nests that the alliance doesn't have yet.
    host::Part<host::Node> company{this, "Company"};
    host::Part<host::Node> btnL{this, "Nests/PageControl/btnPre"};
    host::Part<host::Node> btnR{this, "Nests/PageControl/btnNext"};
    RuvoList datasources;
    int maxHatch = 0;
    host::Ref<UIHolder> holder;
};

}  // namespace ruvo
