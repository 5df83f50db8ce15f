#pragma once

#include "app/Components.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/GridView.h"

namespace ruvo {

/// Reuses a recycled cell, or creates a new one.
inline GridViewItem& AcquireCell(GridView& grid) {
    if (GridViewItem* const unusedCell = grid.dequeGridItem()) return *unusedCell;
    host::Node& node = host::CreateNode<GridViewItem>("cell", &grid.containner->GetNode());
    return *node.Get<GridViewItem>();
}

/// A data source and delegate for grids that records most calls.
struct RecordingDataSource : host::Component,
                             IGridViewDataSourceDelegate,
                             IGridViewDelegate,
                             IScrollViewDelegate,
                             IGridViewDragViewDelegate {
    int numberOfItems(GridView&) override { return count; }
    Vector2 gridViewDidCreateItemSize(GridView&, int idx) override {
        measuredItems.push_back(idx);
        return sizes.at(static_cast<std::size_t>(idx) % sizes.size());
    }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override {
        createdItems.push_back(idx);
        if (idx == brokenItem) throw std::out_of_range("no such creature");
        return AcquireCell(grid);
    }
    void gridViewDidUpdateCell(GridView&, GridViewItem&, int idx, Vector2) override {
        updatedItems.push_back(idx);
    }
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override {
        events.push_back("click " + std::to_string(idx));
    }
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override {
        events.push_back("long press " + std::to_string(idx));
    }
    void gridViewScrollEnd(GridView&) override { events.push_back("scroll end"); }
    void gridViewOnBeginDrag(GridView&) override { events.push_back("drag start"); }
    void gridViewOnEndDrag(GridView&) override { events.push_back("drag end"); }

    int count = 0;
    /// The sizes of the cells. If there are more cells than sizes, the sizes repeat.
    std::vector<Vector2> sizes;
    /// The index of an item whose cell can't be created.
    std::optional<int> brokenItem;
    /// The items whose size or cell was requested, or whose cell was updated.
    std::vector<int> measuredItems, createdItems, updatedItems;
    std::vector<std::string> events;
};

/// A fixture with an empty grid. By default, it is a vertical list.
template <class Grid>
struct GridFixture : host::UiTest {
    static constexpr float viewWidth = 640, viewHeight = 250;
    static constexpr float cellWidth = 200, cellHeight = 100;
    /// Arguments for `GridView::reloadData`.
    static constexpr bool scrollToStart = true, keepOffset = false;

    GridFixture() {
        RegisterComponents();
        dataSource.sizes = {{cellWidth, cellHeight}};
        grid.setDataSourceDelegate(&dataSource);
        grid.setGridViewDelegate(&dataSource);
        grid.setScrollViewDelegate(&dataSource);
        grid.SetGridViewDragdelegate(&dataSource);
        grid.setViewSize({viewWidth, viewHeight});
    }
    void ShowItems(int count) {
        dataSource.count = count;
        grid.reloadData(scrollToStart);
        app.AdvanceFrame();
    }
    bool IsHorizontal() const { return grid.Direction() == GridViewDirection_Horizontal; }
    /// Returns how far the list has been scrolled from its start.
    float GetOffset() const {
        return IsHorizontal() ? -grid.ContentOffset().x : grid.ContentOffset().y;
    }
    void ScrollTo(float offset) {
        grid.containner->SetAnchoredPosition(IsHorizontal() ? Vector2(-offset, 0)
                                                            : Vector2(0, offset));
        app.AdvanceFrame();
    }
    /// Returns the indices of all items with a visible cell.
    std::vector<int> GetVisibleItems() const {
        std::vector<int> items;
        for (const auto* cell :
             grid.containner->GetNode().template GetAllInChildren<GridViewItem>()) {
            if (cell->GetNode().IsActive()) items.push_back(cell->GetIndex());
        }
        std::ranges::sort(items);
        return items;
    }

    RecordingDataSource& dataSource =
        *host::CreateNode<RecordingDataSource>("Shelf").Get<RecordingDataSource>();
    Grid& grid = host::CreateFromTemplate("Pieces/grid", &canvas).template Add<Grid>();
    host::Finger finger;
};

}  // namespace ruvo
