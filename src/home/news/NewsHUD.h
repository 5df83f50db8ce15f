#pragma once

#include "home/news/NewsManager.h"
#include "ui/lists/GridView.h"
#include "ui/lists/SlideControl.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// A page of the news popup.
class NewLoopViewItem : public GridViewItem {
public:
    void SetData(const News& data);

private:
    host::Part<host::Image> pageImage{this, "Image"};
};

/// A popup that displays the current news pages.
class NewsHUD : public HUD,
                public host::ResizeHandler,
                public IGridViewDataSourceDelegate,
                public IGridViewDelegate,
                public IScrollViewDelegate,
                public ISlideControlDelegate {
public:
    static constexpr auto kTemplate = Def::GameNewsHUD;

    void OnCreated() override;
    void Show() override;
    void OnSizeChanged() override;

    int numberOfItems(GridView&) override { return static_cast<int>(dataSet.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int index, Vector2) override;
    void gridViewScrollEnd(GridView& grid) override;
    void slideControlDidChanged(int page) override;

private:
    std::vector<News> dataSet;
    host::Part<GridView> gridView{this, "Bg/Content/UI_GridView"};
    host::Part<SlideControl> slideControl{this, "Bg/Content/SlideControl"};
};

}  // namespace ruvo
