#include <gmock/gmock.h>

#include "base/Log.h"
#include "host/device/Input.h"
#include "host/ui/Selectable.h"
#include "tests/ui/lists/Fixture.h"
#include "ui/lists/waiting/GridViewSize.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

struct Grids : GridFixture<GridView> {
    void ShowCellsWithHeights(const std::vector<float>& heights) {
        dataSource.sizes.clear();
        for (const float height : heights) dataSource.sizes.emplace_back(cellWidth, height);
        ShowItems(static_cast<int>(heights.size()));
    }
    void InsertItem(int idx) {
        ++dataSource.count;
        grid.insertItem(idx);
        app.AdvanceFrame();
    }
    /// Sets the gaps between cells. They are half the padding.
    void SetGap(Vector2 gap) { grid.paddingSize = 2.0f * gap; }
    void SetViewWidth(float width) {
        grid.setViewSize({width, viewHeight});
        app.AdvanceFrame();
    }

    /// Returns the left edges of all visible cells, measured from the start of the list.
    std::vector<float> GetCellLefts() const {
        std::vector<float> lefts;
        for (const int idx : GetVisibleItems()) {
            const host::RectTransform& cell = grid.GetCell(idx)->rectTransform();
            lefts.push_back(cell.AnchoredPosition().x - cell.Width() / 2);
        }
        return lefts;
    }
    /// Returns the top edges of all visible cells, measured from the start of the list.
    std::vector<float> GetCellTops() const {
        std::vector<float> tops;
        for (const int idx : GetVisibleItems()) {
            tops.push_back(-grid.GetCell(idx)->rectTransform().AnchoredPosition().y);
        }
        return tops;
    }
    float GetContentWidth() const { return grid.MaxinumContentSize().x; }
    float GetContentHeight() const { return grid.MaxinumContentSize().y; }

    static Vector2 GetCellCenter(int idx) {
        return host::Finger::GetCenter("Canvas/grid/Content/" + std::to_string(idx));
    }
    void FinishScrolling() {
        constexpr double scrollTime = 0.3;
        app.RunFor(scrollTime + 0.05);
    }
    /// Runs a frame, and returns the items that were visible when it was drawn.
    std::vector<int> DrawItemsOfNextFrame() {
        std::vector<int> items;
        const auto drawing =
            app.Subscribe(host::FramePhase::Drawing, [&] { items = GetVisibleItems(); });
        app.AdvanceFrame();
        return items;
    }
};

TEST_F(Grids, CellsCanHaveDifferentHeights) {
    ShowCellsWithHeights({100, 50, 200});
    EXPECT_THAT(GetCellTops(), ElementsAre(0, 100, 100 + 50));
    EXPECT_EQ(GetContentHeight(), 100 + 50 + 200);
}

TEST_F(Grids, EachCellInColumnHasGapAboveIt) {
    SetGap({0, 10});
    ShowCellsWithHeights({100, 50, 200});
    EXPECT_THAT(GetCellTops(), ElementsAre(10, 10 + 100 + 10, 10 + 100 + 10 + 50 + 10));
    EXPECT_EQ(GetContentHeight(), 100 + 50 + 200 + 3 * 10);
}

TEST_F(Grids, TallCellStaysVisibleWhileItsEndsAreNot) {
    ShowCellsWithHeights({100, 3 * viewHeight, 100});
    ScrollTo(100 + viewHeight);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(1));
}

TEST_F(Grids, ZeroColumnsCountAsOne) {
    grid.SetColumnCount(0);
    ShowItems(3);
    EXPECT_THAT(GetCellTops(), ElementsAre(0, cellHeight, 2 * cellHeight));
}

TEST_F(Grids, ColumnsStayCentredWhenViewGrows) {
    grid.SetColumnCount(2);
    SetViewWidth(50 + 2 * cellWidth + 50);
    ShowItems(2);
    EXPECT_THAT(GetCellLefts(), ElementsAre(50, 50 + cellWidth));
    SetViewWidth(80 + 2 * cellWidth + 80);
    EXPECT_THAT(GetCellLefts(), ElementsAre(80, 80 + cellWidth));
}

TEST_F(Grids, HorizontalStartOffsetReplacesCentring) {
    grid.SetColumnCount(2);
    SetViewWidth(50 + 2 * cellWidth + 50);
    grid.cellStartOffset = {30, 0};
    ShowItems(2);
    EXPECT_THAT(GetCellLefts(), ElementsAre(30, 30 + cellWidth));
}

TEST_F(Grids, StartOffsetMovesCellsDownButShortensContent) {
    grid.cellStartOffset = {0, -50};
    ShowItems(2);
    EXPECT_THAT(GetCellTops(), ElementsAre(50, 50 + cellHeight));
    // Templates compensate for this with the end offset.
    EXPECT_EQ(GetContentHeight(), 2 * cellHeight - 50);
}

TEST_F(Grids, EndOffsetExtendsContent) {
    grid.cellEndOffset = {0, 70};
    ShowItems(2);
    EXPECT_EQ(GetContentHeight(), 2 * cellHeight + 70);
}

TEST_F(Grids, LastItemStaysVisibleWhileOthersAreInsertedAboveIt) {
    ShowItems(0);
    for (int count = 1; count <= 10; ++count) InsertItem(0);
    EXPECT_EQ(GetOffset(), 10 * cellHeight - viewHeight);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(7, 8, 9));
}

TEST_F(Grids, InsertingIntoShortListDoesNotScroll) {
    ShowItems(0);
    InsertItem(0);
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(Grids, OnlyLongListCanBeScrolledToBottom) {
    ShowItems(10);
    grid.ScrollToBottom();
    EXPECT_EQ(GetOffset(), 10 * cellHeight - viewHeight);
    ShowItems(1);
    grid.ScrollToBottom();
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(Grids, CellTemplateNeedsGridViewItem) {
    constexpr auto otherTemplate = "Pieces/button";
    EXPECT_THAT([&] { grid.AcquireCell<GridViewItem>(otherTemplate); },
                ThrowsMessage<std::invalid_argument>(HasSubstr("has no GridViewItem")));
}

TEST_F(Grids, RecycledCellIsUsedInsteadOfTemplate) {
    ShowItems(1);
    const GridViewItem* const cell = grid.GetCell(0);
    grid.removeAllItem();
    EXPECT_EQ(&grid.AcquireCell<GridViewItem>("any template"), cell);
}

TEST_F(Grids, MoveToIndexScrollsRowToTop) {
    ShowItems(10);
    grid.MoveToIndex(3);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 3 * cellHeight);
}

TEST_F(Grids, MoveToIndexDoesNotScrollBeyondLastRow) {
    ShowItems(10);
    grid.MoveToIndex(9);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 10 * cellHeight - viewHeight);
}

TEST_F(Grids, ReloadCancelsScrolling) {
    ShowItems(10);
    grid.MoveToIndex(3);
    grid.reloadData(scrollToStart);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(Grids, ReloadReturnsToTopOnlyOnRequest) {
    ShowItems(10);
    ScrollTo(300);
    grid.reloadData(keepOffset);
    EXPECT_EQ(GetOffset(), 300);
    grid.reloadData(scrollToStart);
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(Grids, ScrolledListKeepsItsPlaceWhileTemporarilyEmpty) {
    ShowItems(10);
    ScrollTo(300);
    dataSource.count = 0;
    grid.reloadData(keepOffset);
    EXPECT_EQ(GetOffset(), 300);
    EXPECT_EQ(GetContentHeight(), 10 * cellHeight);
}

TEST_F(Grids, LoseTheirCellsWithTheirItems) {
    ShowItems(3);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(0, 1, 2));
    ShowItems(0);
    EXPECT_THAT(GetVisibleItems(), IsEmpty());
}

TEST_F(Grids, ListReloadedLateInFrameIsNotDrawnEmpty) {
    ShowItems(3);
    // In this phase, the grid has already updated its cells for the current frame.
    const auto reload =
        app.Subscribe(host::FramePhase::Tweens, [this] { grid.reloadData(scrollToStart); });
    EXPECT_THAT(DrawItemsOfNextFrame(), ElementsAre(0, 1, 2));
}

TEST_F(Grids, ItemInsertedAboveViewDoesNotMoveVisibleCells) {
    ShowItems(10);
    ScrollTo(3 * cellHeight);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(3, 4, 5));
    InsertItem(2);
    // The same items have new indices.
    EXPECT_THAT(GetVisibleItems(), ElementsAre(4, 5, 6));
    EXPECT_EQ(GetOffset(), 4 * cellHeight);
}

TEST_F(Grids, ItemInsertedBelowViewDoesNotScroll) {
    ShowItems(10);
    ScrollTo(3 * cellHeight);
    InsertItem(10);
    EXPECT_EQ(GetOffset(), 3 * cellHeight);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(3, 4, 5));
}

TEST_F(Grids, EachItemIsMeasuredOnceWhenListAppears) {
    ShowItems(3);
    EXPECT_THAT(dataSource.measuredItems, ElementsAre(0, 1, 2));
}

TEST_F(Grids, InsertionMeasuresOnlyNewItem) {
    ShowItems(10);
    dataSource.measuredItems.clear();
    InsertItem(2);
    InsertItem(11);
    EXPECT_THAT(dataSource.measuredItems, ElementsAre(2, 11));
}

TEST_F(Grids, ScrolledListReportsClickOnCellBelowFinger) {
    ShowItems(10);
    ScrollTo(3 * cellHeight);
    finger.Tap(GetCellCenter(4));
    app.AdvanceFrame();
    EXPECT_THAT(dataSource.events, ElementsAre("click 4"));
}

TEST_F(Grids, VisibleCellsAreUpdatedOnceInFrameAfterClick) {
    ShowItems(10);
    ScrollTo(3 * cellHeight);
    finger.Tap(GetCellCenter(4));
    EXPECT_THAT(dataSource.updatedItems, IsEmpty());
    app.AdvanceFrame();
    EXPECT_THAT(dataSource.updatedItems, ElementsAre(3, 4, 5));
    app.AdvanceFrame();
    EXPECT_THAT(dataSource.updatedItems, ElementsAre(3, 4, 5));
}

TEST_F(Grids, SurviveTheirDelegates) {
    ShowItems(10);
    dataSource.GetNode().DestroyImmediate();
    // Only a crash can fail these steps.
    grid.reloadData(scrollToStart);
    ScrollTo(300);
}

TEST_F(Grids, DestroyVisibleAndRecycledCells) {
    // The cells' parent outlives the grid component.
    const host::Node& content = grid.containner->GetNode();
    ShowItems(3);
    ShowItems(1);
    EXPECT_EQ(content.ChildCount(), 3) << "two of the cells should be recycled";
    grid.Destroy();
    app.AdvanceFrame();
    EXPECT_EQ(content.ChildCount(), 0);
}

/// A fixture with a grid whose columns are 100 units wide, with gaps of 10 units.
struct FittedColumns : Grids {
    void FitInto(float availableWidth) {
        constexpr Vector2 cellSize{100, 80}, gapsOnBothSides{2 * 10, 0};
        Def::SetGridViewSizeX(grid, availableWidth, cellSize, gapsOnBothSides);
    }
};

TEST_F(FittedColumns, AreAsManyAsFit) {
    constexpr float fourColumns = 4 * (100 + 10);
    FitInto(fourColumns);
    EXPECT_EQ(grid.Column(), 4);
    FitInto(fourColumns - 1);
    EXPECT_EQ(grid.Column(), 3);
}

TEST_F(FittedColumns, IncludeOneThatIsTooWide) {
    FitInto(50);
    EXPECT_EQ(grid.Column(), 1);
}

TEST_F(FittedColumns, DetermineWidthOfGrid) {
    FitInto(500);
    EXPECT_EQ(grid.getViewSize().x, 4 * 100 + 5 * 10);
    EXPECT_EQ(grid.getViewSize().y, viewHeight);
}

/// A fixture with a list of three items. The cell of the first one can't be created.
struct ListWithBrokenItem : Grids {
    ListWithBrokenItem() {
        dataSource.brokenItem = 0;
        ShowItems(3);
    }
    const Log::Capture log;
};

TEST_F(ListWithBrokenItem, ShowsRemainingItems) {
    EXPECT_THAT(GetVisibleItems(), ElementsAre(1, 2));
}

TEST_F(ListWithBrokenItem, LogsErrorOnlyOnce) {
    app.AdvanceFrame();
    EXPECT_EQ(log.Count("no such creature"), 1);
}

TEST_F(ListWithBrokenItem, RetriesOnceItIsReloaded) {
    dataSource.brokenItem = {};
    ShowItems(3);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(0, 1, 2));
}

/// A fixture that touches the second cell of a list.
struct CellTouches : Grids {
    CellTouches() { ShowItems(3); }
    void Press() { finger.Press(GetCellCenter(1)); }
    void ReleaseAfter(double seconds) {
        app.RunFor(seconds);
        finger.Release();
        app.AdvanceFrame();
    }
    void Drag(float distance, double seconds) {
        Press();
        finger.MoveBy({distance, 0}, 0);
        ReleaseAfter(seconds);
    }
    static void CoverWithPopup() { host::CreateNode<host::Canvas, host::Image>("popup"); }

    /// A long press takes more than half a second.
    static constexpr double clickTime = 0.3, longPressTime = 0.6;
    /// The longest drag that still counts as a click: 5% of the screen's height of 1254 pixels,
    /// rounded down.
    static constexpr float maxClickDistance = 62;
};

TEST_F(CellTouches, MovementBelowDragThresholdIsOnlyClick) {
    constexpr float dragThreshold = 10;
    Drag(dragThreshold - 1, clickTime);
    EXPECT_THAT(dataSource.events, ElementsAre("click 1"));
}

TEST_F(CellTouches, ShortDragCountsAsClick) {
    Drag(maxClickDistance, clickTime);
    EXPECT_THAT(dataSource.events, ElementsAre("drag start", "drag end", "click 1"));
}

TEST_F(CellTouches, LongDragIsNotClick) {
    Drag(maxClickDistance + 1, clickTime);
    EXPECT_THAT(dataSource.events, ElementsAre("drag start", "drag end"));
}

TEST_F(CellTouches, LongPressIsNotClick) {
    Press();
    ReleaseAfter(longPressTime);
    EXPECT_THAT(dataSource.events, ElementsAre("long press 1"));
}

TEST_F(CellTouches, SlowDragIsNotLongPress) {
    Drag(maxClickDistance + 1, longPressTime);
    EXPECT_THAT(dataSource.events, ElementsAre("drag start", "drag end"));
}

TEST_F(CellTouches, CancelledTouchIsNotLongPress) {
    Press();
    Service<host::Input>().CancelAllTouches();
    app.RunFor(longPressTime);
    EXPECT_THAT(dataSource.events, IsEmpty());
    Press();
    app.RunFor(longPressTime);
    EXPECT_THAT(dataSource.events, ElementsAre("long press 1"));
}

TEST_F(CellTouches, CellCoveredByPopupIsNotClicked) {
    Press();
    ReleaseAfter(clickTime);
    EXPECT_THAT(dataSource.events, ElementsAre("click 1"));
    Press();
    CoverWithPopup();
    ReleaseAfter(clickTime);
    EXPECT_THAT(dataSource.events, ElementsAre("click 1")) << "there should be no second click";
}

TEST_F(CellTouches, CellCoveredByPopupReportsNoLongPress) {
    Press();
    ReleaseAfter(longPressTime);
    EXPECT_THAT(dataSource.events, ElementsAre("long press 1"));
    Press();
    CoverWithPopup();
    ReleaseAfter(longPressTime);
    EXPECT_THAT(dataSource.events, ElementsAre("long press 1"))
        << "there should be no second long press";
}

/// A fixture with a grid that has three columns, and shows two rows at a time.
struct ThreeColumns : Grids {
    static constexpr Vector2 gap{10, 20};
    /// The distances between the starts of neighbouring columns or rows.
    static constexpr float columnStep = cellWidth + gap.x, rowStep = cellHeight + gap.y;

    ThreeColumns() {
        grid.SetColumnCount(3);
        grid.setViewSize({gap.x + 3 * columnStep, 2 * rowStep});
        SetGap(gap);
    }
};

TEST_F(ThreeColumns, CellsAreSeparatedByGaps) {
    ShowItems(4);
    EXPECT_THAT(GetCellLefts(),
                ElementsAre(gap.x, gap.x + columnStep, gap.x + 2 * columnStep, gap.x));
    EXPECT_THAT(GetCellTops(), ElementsAre(0, 0, 0, rowStep));
}

TEST_F(ThreeColumns, ContentIncludesIncompleteRow) {
    ShowItems(7);
    EXPECT_EQ(GetContentWidth(), gap.x + 3 * columnStep);
    EXPECT_EQ(GetContentHeight(), 3 * cellHeight + 2 * gap.y);
}

TEST_F(ThreeColumns, OnlyVisibleRowsHaveCells) {
    ShowItems(7);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(0, 1, 2, 3, 4, 5));
    ScrollTo(rowStep);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(3, 4, 5, 6));
}

TEST_F(ThreeColumns, CellsAreRequestedWhenTheirRowBecomesVisible) {
    ShowItems(7);
    EXPECT_THAT(dataSource.createdItems, ElementsAre(0, 1, 2, 3, 4, 5));
    dataSource.createdItems.clear();
    ScrollTo(rowStep);
    // The last row also requests cells for its two empty slots.
    EXPECT_THAT(dataSource.createdItems, ElementsAre(6, 7, 8));
}

TEST_F(ThreeColumns, CellsAreReusedWhileScrolling) {
    ShowItems(7);
    EXPECT_EQ(grid.containner->GetNode().ChildCount(), 6);
    ScrollTo(rowStep);
    ScrollTo(0);
    EXPECT_EQ(grid.containner->GetNode().ChildCount(), 6);
}

TEST_F(ThreeColumns, ReusedCellsMoveToTheirNewSlots) {
    ShowItems(7);
    ScrollTo(rowStep);
    EXPECT_THAT(GetCellLefts(),
                ElementsAre(gap.x, gap.x + columnStep, gap.x + 2 * columnStep, gap.x));
    EXPECT_THAT(GetCellTops(), ElementsAre(rowStep, rowStep, rowStep, 2 * rowStep));
}

TEST_F(ThreeColumns, EmptySlotIsNotClicked) {
    ShowItems(1);
    const Vector2 onlyCell = GetCellCenter(0);
    constexpr Vector2 nextColumn{columnStep, 0};
    finger.Tap(onlyCell + nextColumn);
    EXPECT_THAT(dataSource.events, IsEmpty());
    finger.Tap(onlyCell);
    EXPECT_THAT(dataSource.events, ElementsAre("click 0"));
}

/// A fixture with a grid that has two rows and scrolls horizontally.
struct TwoRows : Grids {
    TwoRows() {
        grid.SetRowCount(2);
        grid.SetDirection(GridViewDirection_Horizontal);
    }
};

TEST_F(TwoRows, AreFilledColumnByColumn) {
    ShowItems(5);
    EXPECT_THAT(GetCellLefts(), ElementsAre(0, 0, cellWidth, cellWidth, 2 * cellWidth));
    EXPECT_THAT(GetCellTops(), ElementsAre(0, cellHeight, 0, cellHeight, 0));
}

TEST_F(TwoRows, HaveEnoughColumnsForAllItems) {
    ShowItems(5);
    EXPECT_EQ(grid.Column(), 3);
    EXPECT_EQ(GetContentWidth(), 3 * cellWidth);
}

TEST_F(TwoRows, AreSeparatedByNegativePadding) {
    SetGap({0, -10});
    ShowItems(2);
    EXPECT_THAT(GetCellTops(), ElementsAre(10, 10 + cellHeight + 10));
    EXPECT_EQ(GetContentHeight(), 2 * (cellHeight + 10));
}

TEST_F(TwoRows, OnlyVisibleColumnsHaveCells) {
    SetViewWidth(2 * cellWidth);
    ShowItems(6);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(0, 1, 2, 3));
    ScrollTo(cellWidth);
    EXPECT_THAT(GetVisibleItems(), ElementsAre(2, 3, 4, 5));
}

/// A fixture with a row of ten cells. Swipes snap to the next cell.
struct SnappingRow : Grids {
    SnappingRow() {
        grid.SetAutoScrollEnabled(true);
        grid.SetDirection(GridViewDirection_Horizontal);
        ShowItems(10);
    }
    void SwipeFrom(Vector2 start, float distance) {
        finger.Press(start);
        finger.MoveBy({distance, 0});
        finger.Release();
    }
    void Swipe(float distance) { SwipeFrom(host::Finger::GetCenter(grid.GetNode()), distance); }
    /// `isSrolling` returns true while the grid doesn't scroll, despite its name.
    bool IsIdle() const { return grid.isSrolling(); }

    /// Distances for swipes.
    static constexpr float left = -100, right = 100, tooShort = -20;
};

TEST_F(SnappingRow, SwipeToTheLeftShowsNextCell) {
    Swipe(left);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), cellWidth);
    EXPECT_EQ(grid.currentScrollIndex(), 1);
}

TEST_F(SnappingRow, SwipeToTheRightShowsPreviousCell) {
    ScrollTo(2 * cellWidth);
    Swipe(right);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), cellWidth);
}

TEST_F(SnappingRow, SwipeCanBeginOnButton) {
    const host::Node& button =
        MakeNode<host::Image, host::Button>("button", &grid.GetCell(1)->GetNode(), {100, 100});
    SwipeFrom(host::Finger::GetCenter(button), left);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), cellWidth);
}

TEST_F(SnappingRow, ReportsScrollEndOnceItHasSnapped) {
    Swipe(left);
    EXPECT_THAT(dataSource.events, ElementsAre("drag start", "drag end"));
    FinishScrolling();
    EXPECT_THAT(dataSource.events, ElementsAre("drag start", "drag end", "scroll end"));
}

TEST_F(SnappingRow, IsIdleOnceItHasSnapped) {
    Swipe(left);
    EXPECT_FALSE(IsIdle());
    FinishScrolling();
    EXPECT_TRUE(IsIdle());
}

TEST_F(SnappingRow, ShortDragSnapsBack) {
    Swipe(tooShort);
    EXPECT_GT(GetOffset(), 0);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(SnappingRow, ShortDragCountsAsClick) {
    SwipeFrom(GetCellCenter(0), tooShort);
    EXPECT_THAT(dataSource.events, ElementsAre("drag start", "drag end", "click 0"));
}

TEST_F(SnappingRow, SwipesStopAtLastAllowedCell) {
    constexpr int allowedCells = 2;
    grid.setMaxScrollIndex(allowedCells);
    Swipe(left);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), cellWidth);
    Swipe(left);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), cellWidth);
}

TEST_F(SnappingRow, CanBeLimitedToFirstCell) {
    constexpr int allowedCells = 1;
    grid.setMaxScrollIndex(allowedCells);
    Swipe(left);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(SnappingRow, IgnoresSwipesWhileEmpty) {
    ShowItems(0);
    Swipe(left);
    EXPECT_TRUE(IsIdle());
}

/// A fixture with a row of cells that are as wide as the view. The mouse cursor is above them.
struct WheelPages : SnappingRow {
    WheelPages() {
        dataSource.sizes = {{viewWidth, viewHeight}};
        ShowItems(10);
        Service<host::Input>().Move(host::Finger::GetCenter(grid.GetNode()));
    }
    void TurnWheel(float notches) {
        Service<host::Input>().Scroll({0, notches});
        app.RunFor(1);
    }
    static constexpr float up = 1, down = -1;
};

TEST_F(WheelPages, WheelTurnsOnePage) {
    TurnWheel(down);
    EXPECT_EQ(GetOffset(), viewWidth);
    TurnWheel(down);
    EXPECT_EQ(GetOffset(), 2 * viewWidth);
    TurnWheel(up);
    EXPECT_EQ(GetOffset(), viewWidth);
}

TEST_F(WheelPages, LightTouchOfTouchpadTurnsNoPage) {
    TurnWheel(down);
    TurnWheel(0.05f * down);
    EXPECT_EQ(GetOffset(), viewWidth);
}

}  // namespace
}  // namespace ruvo
