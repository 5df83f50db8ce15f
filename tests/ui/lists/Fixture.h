#pragma once

#include "app/Components.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/GridView.h"

namespace ruvo {

/// Returns an unused cell, or creates one.
inline GridViewItem& NewCell(GridView& grid) {
    if (GridViewItem* const free = grid.dequeGridItem()) return *free;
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
        ++measured;
        return sizes.at(static_cast<std::size_t>(idx) % sizes.size());
    }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override {
        created.push_back(idx);
        return NewCell(grid);
    }
    void gridViewDidUpdateCell(GridView&, GridViewItem&, int idx, Vector2) override {
        updated.push_back(idx);
    }
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override {
        Write("click", idx);
    }
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override {
        Write("long", idx);
    }
    void gridViewScrollEnd(GridView&) override { diary += "rest "; }
    void gridViewOnBeginDrag(GridView&) override { diary += "drag "; }
    void gridViewOnEndDrag(GridView&) override { diary += "end "; }

    void Write(const char* what, int idx) { diary += what + std::to_string(idx) + " "; }
    std::string TakeDiary() { return std::exchange(diary, ""); }

    int count = 10, measured = 0;
    std::vector<Vector2> sizes{{200, 100}};
    std::vector<int> created, updated;
    std::string diary;
};

/// A fixture with a grid whose view is 640 × 250.
template <class Grid>
struct GridFixture : host::Interface {
    GridFixture() {
        RegisterComponents();
        grid.setDataSourceDelegate(&dataSource);
        grid.setGridViewDelegate(&dataSource);
        grid.setScrollViewDelegate(&dataSource);
        grid.SetGridViewDragdelegate(&dataSource);
        grid.setViewSize({640, 250});
    }
    void Scroll(Vector2 offset) {
        grid.containner->SetAnchoredPosition(offset);
        app.AdvanceFrame();
    }
    /// Returns the names of all cells, with the inactive ones in brackets.
    std::string Shown() const {
        std::string shown;
        for (int i = 0; i < 100; ++i) {
            const GridViewItem* const cell = grid.GetCell(i);
            if (!cell) continue;
            const std::string name = cell->GetNode().Name();
            shown += cell->GetNode().IsActive() ? name + " " : "(" + name + ") ";
        }
        return shown;
    }
    void Tap(int idx) { finger.Tap(grid.GetCell(idx)->GetNode()); }

    RecordingDataSource& dataSource =
        *host::CreateNode<RecordingDataSource>("Shelf").Get<RecordingDataSource>();
    Grid& grid = host::CreateFromTemplate("Pieces/grid", &canvas).template Add<Grid>();
    host::Finger finger;
};

}  // namespace ruvo
