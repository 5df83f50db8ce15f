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
        ++sizeRequestCount;
        return sizes.at(static_cast<std::size_t>(idx) % sizes.size());
    }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override {
        createdIndices.push_back(idx);
        return AcquireCell(grid);
    }
    void gridViewDidUpdateCell(GridView&, GridViewItem&, int idx, Vector2) override {
        updatedIndices.push_back(idx);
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

    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    int count = 10, sizeRequestCount = 0;
    std::vector<Vector2> sizes{{200, 100}};
    std::vector<int> createdIndices, updatedIndices;
    std::vector<std::string> events;
};

/// A fixture with a grid that is 640 units wide. By default, it shows a column of ten cells, which
/// are 100 units high.
template <class Grid>
struct GridFixture : host::UiTest {
    static constexpr float viewHeight = 250;
    /// Arguments for `GridView::reloadData`.
    static constexpr bool scrollToStart = true, keepOffset = false;

    GridFixture() {
        RegisterComponents();
        grid.setDataSourceDelegate(&dataSource);
        grid.setGridViewDelegate(&dataSource);
        grid.setScrollViewDelegate(&dataSource);
        grid.SetGridViewDragdelegate(&dataSource);
        grid.setViewSize({640, viewHeight});
    }
    void Reload() {
        grid.reloadData(scrollToStart);
        app.AdvanceFrame();
    }
    void ScrollTo(Vector2 offset) {
        grid.containner->SetAnchoredPosition(offset);
        app.AdvanceFrame();
    }
    /// Returns the indices of all items that have a cell, such as "8 9 (10)". Inactive cells are in
    /// brackets.
    std::string GetCells() const {
        std::string text;
        for (int i = 0; i < 100; ++i) {
            const GridViewItem* const cell = grid.GetCell(i);
            if (!cell) continue;
            const std::string& name = cell->GetNode().Name();
            if (!text.empty()) text += ' ';
            text += cell->GetNode().IsActive() ? name : "(" + name + ")";
        }
        return text;
    }

    RecordingDataSource& dataSource =
        *host::CreateNode<RecordingDataSource>("Shelf").Get<RecordingDataSource>();
    Grid& grid = host::CreateFromTemplate("Pieces/grid", &canvas).template Add<Grid>();
    host::Finger finger;
};

}  // namespace ruvo
