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

/// A data source and delegate for grids that records all calls.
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
        Record("click", idx);
    }
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override {
        Record("long", idx);
    }
    void gridViewScrollEnd(GridView&) override { eventLog += "rest "; }
    void gridViewOnBeginDrag(GridView&) override { eventLog += "drag "; }
    void gridViewOnEndDrag(GridView&) override { eventLog += "end "; }

    void Record(const char* event, int idx) { eventLog += event + std::to_string(idx) + " "; }
    std::string TakeEvents() { return std::exchange(eventLog, ""); }

    int count = 10, sizeRequestCount = 0;
    std::vector<Vector2> sizes{{200, 100}};
    std::vector<int> createdIndices, updatedIndices;
    std::string eventLog;
};

/// A fixture with a grid whose viewport measures 640 × 250 units.
template <class Grid>
struct GridFixture : host::UiTest {
    GridFixture() {
        RegisterComponents();
        grid.setDataSourceDelegate(&dataSource);
        grid.setGridViewDelegate(&dataSource);
        grid.setScrollViewDelegate(&dataSource);
        grid.SetGridViewDragdelegate(&dataSource);
        grid.setViewSize({640, 250});
    }
    void ScrollTo(Vector2 offset) {
        grid.containner->SetAnchoredPosition(offset);
        app.AdvanceFrame();
    }
    /// Returns the names of all cells. The names of inactive cells are in brackets.
    std::string VisibleCellNames() const {
        std::string names;
        for (int i = 0; i < 100; ++i) {
            const GridViewItem* const cell = grid.GetCell(i);
            if (!cell) continue;
            const std::string name = cell->GetNode().Name();
            names += cell->GetNode().IsActive() ? name + " " : "(" + name + ") ";
        }
        return names;
    }
    void TapCell(int idx) { finger.Tap(grid.GetCell(idx)->GetNode()); }

    RecordingDataSource& dataSource =
        *host::CreateNode<RecordingDataSource>("Shelf").Get<RecordingDataSource>();
    Grid& grid = host::CreateFromTemplate("Pieces/grid", &canvas).template Add<Grid>();
    host::Finger finger;
};

}  // namespace ruvo
