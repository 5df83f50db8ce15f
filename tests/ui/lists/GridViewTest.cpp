#include <gmock/gmock.h>

#include "base/Log.h"
#include "host/device/Input.h"
#include "host/ui/Selectable.h"
#include "host/ui/Tweens.h"
#include "tests/ui/lists/Fixture.h"
#include "ui/lists/waiting/GridViewSize.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::ThrowsMessage;

struct Grids : GridFixture<GridView> {
    /// Shows ten cells of 200 × 100 in three columns, with gaps of 10. The last row has two empty
    /// slots.
    void ShowThreeColumns() {
        grid.SetColumnCount(3);
        grid.paddingSize = {20, 20};
        Reload();
    }
    void ScrollToSecondRow() { ScrollTo({0, 110}); }
    /// Shows a row of ten cells to which swipes snap.
    void ShowSnappingRow(float cellWidth = 200) {
        dataSource.sizes = {{cellWidth, viewHeight}};
        grid.SetAutoScrollEnabled(true);
        grid.SetDirection(GridViewDirection_Horizontal);
        Reload();
    }
    void InsertItem(int idx) {
        ++dataSource.count;
        grid.insertItem(idx);
        app.AdvanceFrame();
    }
    /// Returns the position of each cell's top centre. The y-axis points up.
    std::vector<std::pair<float, float>> GetCellPositions() const {
        std::vector<std::pair<float, float>> positions;
        for (int i = 0; const auto* cell = grid.GetCell(i); ++i) {
            const Vector2 position = cell->rectTransform().AnchoredPosition();
            positions.emplace_back(position.x, position.y);
        }
        return positions;
    }

    Vector2 GetCellCenter(int idx) const {
        return host::Finger::GetCenter(grid.GetCell(idx)->GetNode());
    }
    void Swipe(Vector2 start, float distance) {
        finger.Press(start);
        finger.MoveBy({distance, 0});
        finger.Release();
    }
    void FinishScrolling() { app.RunFor(0.35); }
    /// `isSrolling` returns true while the grid doesn't scroll, despite its name.
    bool IsIdle() const { return grid.isSrolling(); }

    /// Distances for `Swipe`.
    static constexpr float left = -60, right = 60;
};

TEST_F(Grids, ColumnsAndRowsHaveGaps) {
    ShowThreeColumns();
    EXPECT_THAT(GetCellPositions(),
                ElementsAre(Pair(110, 0), Pair(320, 0), Pair(530, 0),           // first row
                            Pair(110, -110), Pair(320, -110), Pair(530, -110),  // second row
                            Pair(110, -220), Pair(320, -220), Pair(530, -220)));
    constexpr float rows = 4, gaps = 3;
    EXPECT_EQ(grid.MaxinumContentSize(), Vector2(640, rows * 100 + gaps * 10));
}

TEST_F(Grids, OnlyVisibleRowsHaveCells) {
    ShowThreeColumns();
    EXPECT_EQ(GetCells(), "0 1 2 3 4 5 6 7 8");
    ScrollToSecondRow();
    EXPECT_EQ(GetCells(), "3 4 5 6 7 8 9 (10) (11)");
    EXPECT_THAT(dataSource.createdIndices, ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11))
        << "each slot that becomes visible requests one cell";
}

TEST_F(Grids, CellsAreReusedWhileScrolling) {
    ShowThreeColumns();
    const auto initialPositions = GetCellPositions();
    const host::Node& content = grid.containner->GetNode();
    ScrollToSecondRow();
    EXPECT_EQ(content.ChildCount(), 9);
    ScrollTo({0, 0});
    EXPECT_EQ(content.ChildCount(), 9);
    EXPECT_EQ(GetCells(), "0 1 2 3 4 5 6 7 8");
    EXPECT_EQ(GetCellPositions(), initialPositions);
}

TEST_F(Grids, AreNeverDrawnEmptyDuringReload) {
    ShowThreeColumns();
    int emptyFrames = 0;
    const auto subscription =
        app.Subscribe(host::FramePhase::Drawing, [&] { emptyFrames += GetCells().empty(); });
    // When a tween ends, the grid has already updated its cells for this frame.
    host::Play(host::Pause(grid, 0.1f).Then([this] { grid.reloadData(scrollToStart); }));
    app.RunFor(0.5);
    EXPECT_EQ(emptyFrames, 0);
}

TEST_F(Grids, ColumnStacksCellsOfAnyHeight) {
    dataSource.count = 3;
    dataSource.sizes = {{640, 100}, {640, 50}, {640, 800}};
    grid.SetColumnCount(0);  // same as 1
    grid.paddingSize = {0, 20};
    grid.cellStartOffset = {0, -50};
    grid.cellEndOffset = {0, 60};
    grid.reloadData(keepOffset);
    app.AdvanceFrame();
    EXPECT_THAT(GetCellPositions(), ElementsAre(Pair(320, -60), Pair(320, -170), Pair(320, -230)));
    EXPECT_EQ(grid.MaxinumContentSize(), Vector2(640, 230 + 800 - 2 * 50 + 60))
        << "the start offset shortens the content twice";
}

TEST_F(Grids, TallCellStaysActiveWhileAnyPartIsVisible) {
    dataSource.sizes = {{640, 100}, {640, 800}};
    Reload();
    ScrollTo({0, 300});
    EXPECT_EQ(GetCells(), "1") << "its top and its bottom are outside the view";
}

TEST_F(Grids, ScrollingEndsAtTheLastRow) {
    grid.reloadData(scrollToStart);
    grid.MoveToIndex(3);
    FinishScrolling();
    EXPECT_EQ(grid.ContentOffset().y, 300);
    grid.MoveToIndex(9);
    FinishScrolling();
    EXPECT_EQ(grid.ContentOffset().y, 10 * 100 - viewHeight);
}

TEST_F(Grids, ReloadStopsScrollingAndReturnsToTop) {
    grid.reloadData(scrollToStart);
    grid.ScrollToBottom();
    grid.MoveToIndex(3);
    grid.reloadData(scrollToStart);
    FinishScrolling();
    EXPECT_EQ(grid.ContentOffset().y, 0);
}

TEST_F(Grids, AreCentredUnlessTheyHaveStartOffset) {
    dataSource.count = 2;
    grid.SetColumnCount(2);
    grid.paddingSize = {20, 0};
    Reload();
    constexpr float cellWidth = 200, gap = 10;
    constexpr float distanceFromCenter = (cellWidth + gap) / 2;
    EXPECT_THAT(GetCellPositions(), ElementsAre(Pair(640 / 2 - distanceFromCenter, 0),
                                                Pair(640 / 2 + distanceFromCenter, 0)));
    grid.setViewSize({700, viewHeight});
    app.AdvanceFrame();
    EXPECT_THAT(GetCellPositions(), ElementsAre(Pair(700 / 2 - distanceFromCenter, 0),
                                                Pair(700 / 2 + distanceFromCenter, 0)));

    grid.cellStartOffset = {30, 0};
    Reload();
    constexpr float firstCenter = 30 + gap + cellWidth / 2;
    EXPECT_THAT(GetCellPositions(),
                ElementsAre(Pair(firstCenter, 0), Pair(firstCenter + cellWidth + gap, 0)));
}

TEST_F(Grids, InsertedCellsDoNotMoveVisibleOnes) {
    Reload();
    ScrollTo({0, 300});
    EXPECT_EQ(GetCells(), "3 4 5");
    dataSource.sizeRequestCount = 0;
    InsertItem(10);
    EXPECT_EQ(GetCells(), "3 4 5");
    InsertItem(2);
    EXPECT_EQ(GetCells(), "4 5 6") << "the same items have new indices";
    EXPECT_EQ(dataSource.sizeRequestCount, 2) << "only the sizes of the new items are requested";
}

TEST_F(Grids, EndOfListStaysVisibleDuringInsertions) {
    dataSource.count = 0;
    Reload();
    InsertItem(0);
    grid.ScrollToBottom();
    EXPECT_EQ(grid.ContentOffset().y, 0) << "a short list stays at the top";
    for (int i = 0; i < 9; ++i) InsertItem(0);
    EXPECT_EQ(grid.ContentOffset().y, 10 * 100 - viewHeight);
}

TEST_F(Grids, BrokenCellsAreReportedOnceAndSkipped) {
    struct FaultyDelegate : RecordingDataSource {
        GridViewItem& gridViewDidCreateItem(GridView& view, int idx) override {
            if (idx != 1 && isFaulty) throw std::out_of_range("no such creature");
            return AcquireCell(view);
        }
        bool isFaulty = true;
    };
    auto& delegate = *host::CreateNode<FaultyDelegate>("Faulty").Get<FaultyDelegate>();
    grid.setGridViewDelegate(&delegate);
    dataSource.count = 3;
    const Log::Capture log;

    Reload();
    for (int i = 0; i < 5; ++i) app.AdvanceFrame();
    EXPECT_EQ(GetCells(), "1");
    EXPECT_EQ(log.Count("no such creature"), 2) << "the grid tries only once for each cell";

    delegate.isFaulty = false;
    Reload();
    EXPECT_EQ(GetCells(), "0 1 2");
}

TEST_F(Grids, CellTemplateNeedsGridViewItem) {
    EXPECT_THAT([&] { grid.AcquireCell<GridViewItem>("Pieces/button"); },
                ThrowsMessage<std::invalid_argument>(HasSubstr("has no GridViewItem")));
}

TEST_F(Grids, RecycledCellIsUsedInsteadOfTemplate) {
    dataSource.count = 1;
    Reload();
    const GridViewItem* const cell = grid.GetCell(0);
    grid.removeAllItem();
    EXPECT_EQ(&grid.AcquireCell<GridViewItem>("Pieces/button"), cell);
}

TEST_F(Grids, HorizontalGridsFillByColumn) {
    dataSource.count = 5;
    grid.SetRowCount(2);
    // The y-axis points up, so a negative padding separates the rows, here by 20.5.
    grid.paddingSize = {0, -41};
    grid.SetDirection(GridViewDirection_Horizontal);
    Reload();
    EXPECT_THAT(GetCellPositions(),
                ElementsAre(Pair(100, -20.5), Pair(100, -141), Pair(300, -20.5), Pair(300, -141),
                            Pair(500, -20.5), Pair(500, -141)));
    EXPECT_EQ(grid.MaxinumContentSize(), Vector2(3 * 200, 2 * (100 + 20.5f)));
    EXPECT_EQ(grid.Column(), 3);
    ScrollTo({-250, 0});
    EXPECT_EQ(GetCells(), "2 3 4 (5)");
}

TEST_F(Grids, EmptyGridsKeepTheirOffsetUnlessReset) {
    ShowThreeColumns();
    ScrollTo({0, 100});
    const Vector2 contentSize = grid.MaxinumContentSize();
    dataSource.count = 0;
    grid.reloadData(keepOffset);
    EXPECT_EQ(grid.ContentOffset(), Vector2(0, 100));
    EXPECT_EQ(grid.MaxinumContentSize(), contentSize);
    grid.reloadData(scrollToStart);
    EXPECT_EQ(grid.ContentOffset(), Vector2(0, 0));
    app.AdvanceFrame();
    EXPECT_EQ(GetCells(), "");
}

TEST_F(Grids, ClickUpdatesEachVisibleCellOnce) {
    ShowThreeColumns();
    ScrollToSecondRow();
    finger.Tap(GetCellCenter(4));
    EXPECT_THAT(dataSource.TakeEvents(), ElementsAre("click 4"));
    app.AdvanceFrame();
    EXPECT_THAT(dataSource.updatedIndices, ElementsAre(3, 4, 5, 6, 7, 8, 9));
}

TEST_F(Grids, EmptySlotIsNotClicked) {
    ShowThreeColumns();
    grid.ScrollToBottom();
    app.AdvanceFrame();
    constexpr Vector2 nextColumn{210, 0};
    finger.Tap(GetCellCenter(9) + nextColumn);
    EXPECT_THAT(dataSource.TakeEvents(), IsEmpty());
}

TEST_F(Grids, ClickMustBeShortAndStationary) {
    ShowThreeColumns();
    const struct {
        float distance;
        double seconds;
        std::vector<std::string> expectedEvents;
    } cases[] = {
        {9, 0.3, {"click 4"}},
        // The limit is 5% of the screen's height, i.e. 62.7 pixels.
        {62, 0.1, {"drag start", "drag end", "click 4"}},
        {64, 0.1, {"drag start", "drag end"}},
        {0, 0.6, {"long press 4"}},
        {64, 0.6, {"drag start", "drag end"}},
    };
    for (const auto& [distance, seconds, expectedEvents] : cases) {
        finger.Press(GetCellCenter(4));
        finger.MoveBy({distance, 0}, 0);
        app.RunFor(seconds);
        finger.Release();
        app.AdvanceFrame();
        EXPECT_EQ(dataSource.TakeEvents(), expectedEvents)
            << "after moving " << distance << " pixels in " << seconds << " seconds";
        // Otherwise, the next touch would be ignored as a double tap.
        app.RunFor(0.5);
    }
}

TEST_F(Grids, CancelledTouchDoesNotClick) {
    ShowThreeColumns();
    finger.Press(GetCellCenter(4));
    Service<host::Input>().CancelAllTouches();
    app.RunFor(1);
    EXPECT_THAT(dataSource.TakeEvents(), IsEmpty());
}

TEST_F(Grids, CoveredCellIsNotClicked) {
    ShowThreeColumns();
    constexpr double click = 0.1, longPress = 1;
    for (const double seconds : {click, longPress}) {
        finger.Press(GetCellCenter(4));
        host::Node& popup = host::CreateNode<host::Canvas, host::Image>("popup");
        app.RunFor(seconds);
        finger.Release();
        app.AdvanceFrame();
        EXPECT_THAT(dataSource.TakeEvents(), IsEmpty())
            << "after a touch of " << seconds << " seconds";
        popup.DestroyImmediate();
        app.RunFor(0.5);
    }
}

TEST_F(Grids, SwipeSnapsToNextCell) {
    ShowSnappingRow();
    // A swipe may also begin on a button, which then receives the press instead of the grid.
    const host::Node& button =
        MakeNode<host::Image, host::Button>("button", &grid.GetCell(1)->GetNode(), {100, 100});

    Swipe(host::Finger::GetCenter(button), left);
    FinishScrolling();
    EXPECT_EQ(grid.ContentOffset().x, -200);
    EXPECT_EQ(grid.currentScrollIndex(), 1);
    EXPECT_THAT(dataSource.TakeEvents(), ElementsAre("drag start", "drag end", "scroll end"));
    EXPECT_TRUE(IsIdle());

    Swipe(host::Finger::GetCenter(button), right);
    FinishScrolling();
    EXPECT_EQ(grid.ContentOffset().x, 0);
}

TEST_F(Grids, SwipesCanBeLimitedToTheFirstCells) {
    ShowSnappingRow();
    const auto swipeTwice = [&] {
        for (int swipe = 0; swipe < 2; ++swipe) {
            Swipe(GetCellCenter(1), left);
            FinishScrolling();
        }
        return grid.ContentOffset().x;
    };
    grid.setMaxScrollIndex(1);
    EXPECT_EQ(swipeTwice(), 0);
    grid.setMaxScrollIndex(2);
    EXPECT_EQ(swipeTwice(), -200);
}

TEST_F(Grids, ShortDragSnapsBack) {
    ShowSnappingRow();
    Swipe(GetCellCenter(0), -15);
    FinishScrolling();
    EXPECT_EQ(grid.ContentOffset().x, 0);
    EXPECT_THAT(dataSource.TakeEvents(),
                ElementsAre("drag start", "drag end", "click 0", "scroll end"));
}

TEST_F(Grids, EmptyRowIgnoresSwipes) {
    dataSource.count = 0;
    ShowSnappingRow();
    Swipe(host::Finger::GetCenter(grid.GetNode()), left);
    EXPECT_TRUE(IsIdle());
}

TEST_F(Grids, MouseWheelTurnsPages) {
    constexpr float pageWidth = 640;
    ShowSnappingRow(pageWidth);
    auto& input = Service<host::Input>();
    input.Move(host::Finger::GetCenter(grid.GetNode()));
    const auto scroll = [&](float notches) {
        input.Scroll({0, notches});
        app.RunFor(1);
        return grid.ContentOffset().x;
    };
    constexpr float up = 1, down = -1, lightTouch = -0.05f;
    EXPECT_EQ(scroll(down), -pageWidth);
    EXPECT_EQ(scroll(down), -2 * pageWidth);
    EXPECT_EQ(scroll(up), -pageWidth);
    EXPECT_EQ(scroll(lightTouch), -pageWidth) << "a light touch of a touchpad has no effect";
}

TEST_F(Grids, UseAsManyColumnsAsFit) {
    // A column takes 110 units, and there is a gap of 10 before the first one.
    constexpr Vector2 cellSize{100, 80}, padding{20, 0};
    const struct {
        float availableWidth;
        int columns;
        float width;
    } cases[] = {{500, 4, 450}, {440, 4, 450}, {439, 3, 340}, {50, 1, 120}};
    for (const auto& [availableWidth, columns, width] : cases) {
        SCOPED_TRACE(availableWidth);
        Def::SetGridViewSizeX(grid, availableWidth, cellSize, padding);
        EXPECT_EQ(grid.Column(), columns);
        EXPECT_EQ(grid.getViewSize(), Vector2(width, viewHeight));
    }
}

TEST_F(Grids, IgnoreDestroyedDelegates) {
    ShowThreeColumns();
    dataSource.GetNode().DestroyImmediate();
    // Only a crash can fail these steps.
    grid.reloadData(scrollToStart);
    ScrollToSecondRow();
}

TEST_F(Grids, DestroyVisibleAndRecycledCells) {
    ShowThreeColumns();
    const host::Ref<host::Node> content = &grid.containner->GetNode();
    // Only the first row keeps its cells. The others are recycled.
    dataSource.count = 3;
    Reload();
    grid.Destroy();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(content->ChildCount(), 0);
}

}  // namespace
}  // namespace ruvo
