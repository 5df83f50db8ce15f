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

struct Grids : GridFixture<GridView> {
    /// Shows ten cells of 200 × 100 in three columns.
    void ShowThreeColumns() {
        grid.SetColumnCount(3);
        grid.paddingSize = {20, 20};
        grid.reloadData(true);
        app.AdvanceFrame();
    }
    /// Shows a row of 200 × 250 cells to which swipes snap.
    void ShowSnappingRow() {
        dataSource.sizes = {{200, 250}};
        grid.SetAutoScrollEnabled(true);
        grid.SetDirection(GridViewDirection_Horizontal);
        grid.reloadData(true);
        app.AdvanceFrame();
    }
    std::vector<Vector2> GetCellPositions() {
        std::vector<Vector2> positions;
        for (int i = 0; const auto* cell = grid.GetCell(i); ++i) {
            positions.push_back(cell->rectTransform().AnchoredPosition());
        }
        return positions;
    }
};

TEST_F(Grids, OnlyVisibleRowsHaveCells) {
    ShowThreeColumns();
    EXPECT_EQ(grid.MaxinumContentSize(), Vector2(640, 430));
    EXPECT_THAT(GetCellPositions(),
                ElementsAre(Vector2(110, 0), Vector2(320, 0), Vector2(530, 0), Vector2(110, -110),
                            Vector2(320, -110), Vector2(530, -110), Vector2(110, -220),
                            Vector2(320, -220), Vector2(530, -220)));
    EXPECT_EQ(VisibleCellNames(), "0 1 2 3 4 5 6 7 8 ");
    ScrollTo({0, 110});
    EXPECT_EQ(VisibleCellNames(), "3 4 5 6 7 8 9 (10) (11) ");
    EXPECT_THAT(dataSource.createdIndices, ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11));
    // The cells of the first row are reused for the last one, and scrolling back creates no new
    // ones.
    EXPECT_EQ(grid.containner->GetNode().ChildCount(), 9);
    ScrollTo({0, 0});
    EXPECT_EQ(VisibleCellNames(), "0 1 2 3 4 5 6 7 8 ");
    EXPECT_EQ(grid.containner->GetNode().ChildCount(), 9);
    EXPECT_EQ(grid.GetCell(0)->rectTransform().AnchoredPosition(), Vector2(110, 0));
}

TEST_F(Grids, AreNeverDrawnEmptyDuringReload) {
    ShowThreeColumns();
    // This runs after the grid's own update in the frame.
    host::Play(host::MoveY(*grid.containner, 0, 0.1f).Then([this] { grid.reloadData(true); }));
    int emptyFrames = 0;
    const auto subscription = app.Subscribe(host::FramePhase::Drawing,
                                            [&] { emptyFrames += VisibleCellNames().empty(); });
    app.RunFor(0.5);
    EXPECT_EQ(emptyFrames, 0);
}

TEST_F(Grids, ColumnStacksCellsOfAnyHeight) {
    dataSource.count = 3;
    dataSource.sizes = {{640, 100}, {640, 50}, {640, 800}};
    grid.SetColumnCount(0);
    grid.paddingSize = {0, 20};
    grid.cellStartOffset = {0, -50};
    grid.cellEndOffset = {0, 60};
    grid.reloadData(false);
    app.AdvanceFrame();
    EXPECT_THAT(GetCellPositions(),
                ElementsAre(Vector2(320, -60), Vector2(320, -170), Vector2(320, -230)));
    EXPECT_EQ(grid.MaxinumContentSize(), Vector2(640, 990));
    // A tall cell stays active while any part of it is visible.
    ScrollTo({0, 700});
    EXPECT_EQ(VisibleCellNames(), "2 ");
}

TEST_F(Grids, ScrollingEndsAtTheLastRow) {
    grid.reloadData(true);
    grid.MoveToIndex(3);
    app.RunFor(0.35);
    EXPECT_EQ(grid.ContentOffset().y, 300);
    grid.MoveToIndex(9);
    app.RunFor(0.35);
    EXPECT_EQ(grid.ContentOffset().y, 750);
    // New data is shown from the top.
    grid.MoveToIndex(3);
    grid.reloadData(true);
    app.RunFor(0.35);
    EXPECT_EQ(grid.ContentOffset().y, 0);
}

TEST_F(Grids, AreCentredInWideViews) {
    dataSource.count = 2;
    grid.SetColumnCount(2);
    grid.paddingSize = {20, 0};
    grid.reloadData(true);
    app.AdvanceFrame();
    EXPECT_THAT(GetCellPositions(), ElementsAre(Vector2(215, 0), Vector2(425, 0)));
    grid.setViewSize({700, 250});
    app.AdvanceFrame();
    EXPECT_THAT(GetCellPositions(), ElementsAre(Vector2(245, 0), Vector2(455, 0)));
    grid.setViewSize({640, 250});
    // A screen can specify the offset itself.
    grid.cellStartOffset = {30, 0};
    grid.reloadData(true);
    app.AdvanceFrame();
    EXPECT_THAT(GetCellPositions(), ElementsAre(Vector2(140, 0), Vector2(350, 0)));
}

TEST_F(Grids, InsertedCellsDoNotMoveVisibleOnes) {
    dataSource.count = 0;
    dataSource.sizes = {{640, 100}};
    grid.reloadData(true);
    const auto insertCell = [&](int idx) {
        ++dataSource.count;
        grid.insertItem(idx);
        app.AdvanceFrame();
    };
    insertCell(0);
    grid.ScrollToBottom();
    EXPECT_EQ(grid.ContentOffset().y, 0) << "a short list stays at the top";
    // Inserts cells above the others while the end of the list is visible.
    for (int i = 0; i < 9; ++i) insertCell(0);
    EXPECT_EQ(grid.ContentOffset().y, 750);
    ScrollTo({0, 300});
    EXPECT_EQ(VisibleCellNames(), "3 4 5 ");
    insertCell(10);
    EXPECT_EQ(VisibleCellNames(), "3 4 5 ");
    insertCell(2);
    EXPECT_EQ(VisibleCellNames(), "4 5 6 ");
    EXPECT_EQ(dataSource.sizeRequestCount, 12);
}

TEST_F(Grids, BrokenCellIsReportedOnceAndSkipped) {
    struct Broken : RecordingDataSource {
        Vector2 gridViewDidCreateItemSize(GridView&, int) override { return {640, 50}; }
        GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override {
            // The root of this template has no `GridViewItem`.
            if (idx == 0) return grid.AcquireCell<GridViewItem>("Pieces/button");
            GridViewItem& cell = AcquireCell(grid);
            if (idx == 2 && isBroken) throw std::out_of_range("no such creature");
            return cell;
        }
        bool isBroken = true;
    };
    auto& delegate = *host::CreateNode<Broken>("Broken").Get<Broken>();
    dataSource.count = 4;
    const Log::Capture log;
    grid.setGridViewDelegate(&delegate);
    grid.reloadData(true);
    for (int i = 0; i < 5; ++i) app.AdvanceFrame();
    EXPECT_EQ(VisibleCellNames(), "1 3 ");
    EXPECT_EQ(log.Count("has no GridViewItem"), 1);
    EXPECT_EQ(log.Count("no such creature"), 1);
    delegate.isBroken = false;
    grid.reloadData(true);
    app.AdvanceFrame();
    EXPECT_EQ(VisibleCellNames(), "0 1 2 3 ");
}

TEST_F(Grids, HorizontalGridsFillByColumn) {
    dataSource.count = 5;
    grid.SetRowCount(2);
    grid.paddingSize = {0, -42.5f};
    grid.SetDirection(GridViewDirection_Horizontal);
    grid.reloadData(true);
    app.AdvanceFrame();
    EXPECT_THAT(GetCellPositions(),
                ElementsAre(Vector2(100, -21.25f), Vector2(100, -142.5f), Vector2(300, -21.25f),
                            Vector2(300, -142.5f), Vector2(500, -21.25f), Vector2(500, -142.5f)));
    EXPECT_EQ(grid.MaxinumContentSize(), Vector2(600, 242.5f));
    EXPECT_EQ(grid.Column(), 3);
    ScrollTo({-250, 0});
    EXPECT_EQ(VisibleCellNames(), "2 3 4 (5) ");
}

TEST_F(Grids, EmptyGridsKeepTheirOffsetUnlessReset) {
    ShowThreeColumns();
    ScrollTo({0, 100});
    dataSource.count = 0;
    grid.reloadData(false);
    EXPECT_EQ(grid.ContentOffset(), Vector2(0, 100));
    EXPECT_EQ(grid.MaxinumContentSize(), Vector2(640, 430));
    grid.reloadData(true);
    EXPECT_EQ(grid.ContentOffset(), Vector2(0, 0));
    app.AdvanceFrame();
    EXPECT_EQ(VisibleCellNames(), "");
    ShowSnappingRow();
    finger.Press("Canvas/grid");
    finger.MoveBy({-100, 0});
    finger.Release();
    EXPECT_TRUE(grid.isSrolling());
}

TEST_F(Grids, ClickMustBeShortAndStationary) {
    ShowThreeColumns();
    ScrollTo({0, 110});
    TapCell(4);
    EXPECT_EQ(dataSource.TakeEvents(), "click4 ");
    app.AdvanceFrame();
    EXPECT_THAT(dataSource.updatedIndices, ElementsAre(3, 4, 5, 6, 7, 8, 9))
        << "each visible cell is updated once";
    // Only the upper edge of the last row is visible.
    finger.Tap(host::Finger::GetCenter(grid.GetCell(9)->GetNode()) + Vector2(420, 35));
    EXPECT_EQ(dataSource.TakeEvents(), "") << "the cell has no item";

    const Vector2 cell = host::Finger::GetCenter(grid.GetCell(4)->GetNode());
    const struct {
        Vector2 offset;
        double seconds;
        std::string expected;
    } cases[] = {
        {{9, 0}, 0.3, "click4 "}, {{62, 0}, 0.1, "drag end click4 "}, {{64, 0}, 0.1, "drag end "},
        {{0, 0}, 0.6, "long4 "},  {{64, 0}, 0.6, "drag end "},
    };
    for (const auto& [offset, seconds, expected] : cases) {
        app.RunFor(0.5);
        finger.Press(cell - Vector2(3, 0));
        finger.MoveBy(offset, offset == Vector2(0) ? 0 : 0.02);
        app.RunFor(seconds);
        finger.Release();
        app.AdvanceFrame();
        EXPECT_EQ(dataSource.TakeEvents(), expected) << offset.x << ", " << seconds;
    }
}

TEST_F(Grids, SwipeSnapsToNearestCell) {
    ShowSnappingRow();
    host::Node& button =
        MakeNode<host::Image, host::Button>("button", &grid.GetCell(1)->GetNode(), {100, 100});
    const auto swipe = [&](float offset) {
        finger.Press(host::Finger::GetCenter(button));
        finger.MoveBy({offset, 0}, 0.1);
        finger.Release();
        app.RunFor(0.5);
        return grid.ContentOffset().x;
    };
    EXPECT_EQ(swipe(-60), -200);
    EXPECT_EQ(dataSource.TakeEvents(), "drag end rest ");
    EXPECT_EQ(grid.currentScrollIndex(), 1);
    EXPECT_TRUE(grid.isSrolling());
    EXPECT_EQ(swipe(60), 0);
    grid.setMaxScrollIndex(1);
    EXPECT_EQ(swipe(-60), 0);
    dataSource.TakeEvents();

    // After a drag of only 20 pixels, the grid moves back.
    const Vector2 start = host::Finger::GetCenter(grid.GetCell(0)->GetNode());
    finger.Press(start);
    finger.MoveBy({-20, 0}, 0.1);
    finger.Release();
    app.RunFor(0.5);
    EXPECT_EQ(dataSource.TakeEvents(), "drag end click0 rest ");
    EXPECT_EQ(grid.ContentOffset().x, 0);

    // The mouse wheel turns pages, too.
    dataSource.sizes = {{640, 250}};
    grid.setMaxScrollIndex(0);
    grid.reloadData(true);
    auto& input = Service<host::Input>();
    input.Move(start);
    for (const int page : {1, 2, 1}) {
        input.Scroll({0, page < grid.currentScrollIndex() ? 1 : -1});
        app.RunFor(1);
        EXPECT_EQ(grid.ContentOffset().x, -640 * page);
        // A light touch of a touchpad has no effect.
        input.Scroll({0, -0.05f});
        app.RunFor(1);
        EXPECT_EQ(grid.ContentOffset().x, -640 * page);
    }
}

TEST_F(Grids, CancelledTouchDoesNotClick) {
    ShowThreeColumns();
    finger.Press(host::Finger::GetCenter(grid.GetCell(4)->GetNode()));
    Service<host::Input>().Cancel(1);
    app.RunFor(1);
    EXPECT_EQ(dataSource.TakeEvents(), "");
}

TEST_F(Grids, CoveredCellIsNotClicked) {
    ShowThreeColumns();
    for (const double seconds : {0.1, 1.0}) {
        finger.Press(host::Finger::GetCenter(grid.GetCell(4)->GetNode()));
        host::Node& popup = host::CreateNode<host::Canvas, host::Image>("popup");
        app.RunFor(seconds);
        finger.Release();
        app.AdvanceFrame();
        EXPECT_EQ(dataSource.TakeEvents(), "") << seconds;
        popup.DestroyImmediate();
        app.RunFor(0.5);
    }
}

TEST_F(Grids, UseAsManyColumnsAsFit) {
    const struct {
        float availableWidth;
        int columns;
        float width;
    } cases[] = {{500, 4, 450}, {440, 4, 450}, {439, 3, 340}, {50, 1, 120}};
    for (const auto& [availableWidth, columns, width] : cases) {
        Def::SetGridViewSizeX(grid, availableWidth, {100, 80}, {20, 0});
        EXPECT_EQ(grid.Column(), columns);
        EXPECT_EQ(grid.getViewSize(), Vector2(width, 250));
    }
}

TEST_F(Grids, DestroyTheirCellsAndIgnoreDestroyedDelegates) {
    ShowThreeColumns();
    dataSource.GetNode().DestroyImmediate();
    grid.reloadData(true);
    ScrollTo({0, 110});
    const host::Ref<host::Node> content = &grid.containner->GetNode();
    grid.Destroy();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(content->ChildCount(), 0);
}

}  // namespace
}  // namespace ruvo
