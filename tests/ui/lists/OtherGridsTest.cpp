#include "app/waiting/Components.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "host/ui/Image.h"
#include "tests/ui/lists/Fixture.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/lists/waiting/CommonGridViewItem.h"
#include "ui/lists/waiting/DragDropGridView.h"
#include "ui/lists/waiting/PageGridView.h"

namespace ruvo {
namespace {

struct RefreshableGrids : GridFixture<RefreshableGridview> {
    struct Counter : host::Component, IRefreshGridView {
        void OnRefresh(RefreshableGridview&) override { ++count; }
        int count = 0;
    };
    /// Pulls the list to a position and back. Returns the number of data requests that this caused.
    int Pull(float offset) {
        const int previousCount = counter.count;
        ScrollTo({0, offset});
        ScrollTo({0, -1});
        EXPECT_TRUE(counter.count == previousCount || offset > 0)
            << "the refresh waits until the list has returned";
        ScrollTo({0, 0});
        return counter.count - previousCount;
    }
    Counter& counter = *host::CreateNode<Counter>("Counter").Get<Counter>();
};

TEST_F(RefreshableGrids, PullingBeyondEitherEndRequestsNewData) {
    // Only the test may move the list.
    grid.GetNode().Get<host::ScrollArea>()->SetEnabled(false);
    grid.setRefreshGridViewDelegate(&counter);
    grid.SetReloadDuration(4.5f);
    dataSource.sizes = {{640, 100}};
    grid.reloadData(true);
    app.RunFor(3);
    EXPECT_EQ(Pull(-130), 0);
    app.RunFor(3);
    // Changing the device's date doesn't affect the interval.
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow({clock.UtcNow().ticks - 36'000'000'000, DateTime::Kind::Utc});
    EXPECT_EQ(Pull(-120), 0);
    EXPECT_EQ(Pull(-130), 1);
    EXPECT_EQ(Pull(-130), 0);
    const float bottom = 1000 - 250;
    app.RunFor(6);
    EXPECT_EQ(Pull(bottom + 120), 0);
    EXPECT_EQ(Pull(bottom + 121), 1);
    app.RunFor(6);
    grid.isTopRefreshEnable = grid.isBottomRefreshEnable = false;
    EXPECT_EQ(Pull(-130) + Pull(bottom + 130), 0);
    // A short list can't be scrolled, so its bottom is at offset 0.
    grid.isBottomRefreshEnable = true;
    dataSource.count = 1;
    grid.reloadData(true);
    EXPECT_EQ(Pull(121), 1);
}

TEST_F(RefreshableGrids, MouseWheelRequestsDataOnlyAtEndOfList) {
    grid.setRefreshGridViewDelegate(&counter);
    grid.SetReloadDuration(4.5f);
    grid.setViewSize({640, 900});
    dataSource.count = 30;
    dataSource.sizes = {{640, 100}};
    grid.reloadData(true);
    app.RunFor(6);
    auto& input = Service<host::Input>();
    input.Move(host::Finger::GetCenter("Canvas/grid"));
    for (const int expectedRequests : {0, 1}) {
        for (int i = 0; i < 40; ++i) {
            input.Scroll({0, -1});
            app.AdvanceFrame();
        }
        app.RunFor(2);
        EXPECT_NEAR(grid.ContentOffset().y, 3000 - 900, 1);
        EXPECT_EQ(counter.count, expectedRequests);
    }
}

struct Pages : GridFixture<PageGridView> {};

TEST_F(Pages, DragTurnsWholePage) {
    dataSource.count = 20;
    dataSource.sizes = {{160, 125}};
    grid.SetRowCount(2);
    grid.SetItemCountPerPage(8);
    grid.SetDirection(GridViewDirection_Horizontal);
    grid.reloadData(true);
    app.AdvanceFrame();
    const auto drag = [&](float offset) {
        finger.Press("Canvas/grid");
        finger.MoveBy({offset, 0}, 0.1);
        finger.Release();
        app.RunFor(1);
        return grid.ContentOffset().x;
    };
    EXPECT_EQ(drag(-120), -640);
    EXPECT_EQ(grid.CurrentPage(), 1);
    EXPECT_EQ(drag(120), 0);
    EXPECT_EQ(grid.CurrentPage(), 0);
    EXPECT_EQ(dataSource.TakeEvents(), "drag end rest drag end rest ");
}

/// A fixture with a strip of 100 × 100 cells that can be dropped on the nest above it.
struct DragAndDrop : host::TemplateFiles {
    struct DropRecorder : RecordingDataSource, IDragDropGridViewDelegate {
        void OnPointEnterArea(DragDropGridView&, OnDropArea&) override { eventLog += "enter "; }
        void OnPointExitArea(DragDropGridView&, OnDropArea&) override { eventLog += "exit "; }
        void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) override {
            Record("out", cell.GetIndex());
            if (cancelsDrag) grid.CancelDrag();
        }
        void OnDragingItem(DragDropGridView&, const host::PointerPtr&) override { ++moveCount; }
        void OnDropedItem(DragDropGridView&, GridViewItem& cell, OnDropArea* area) override {
            Record(area ? "nest" : "lost", cell.GetIndex());
        }
        bool cancelsDrag = false;
        int moveCount = 0;
    };
    DragAndDrop() {
        RegisterComponents();
        RegisterWaitingComponents();
        host::Node& screen = Load(R"({
            "margin": 0,
            "/Nest": { "size": [200, 200], "y": 400, "Image": {}, "OnDropArea": {} },
            "/Strip": { "is": "grid", "height": 100, "DragDropGridView": { "OnDropArea": ["Nest"] } }
        })");
        grid = screen.Find("Strip")->Get<DragDropGridView>();
        dropRecorder.sizes = {{100, 100}};
        grid->setDataSourceDelegate(&dropRecorder);
        grid->setGridViewDelegate(&dropRecorder);
        grid->SetDropDelegate(&dropRecorder);
        grid->SetDirection(GridViewDirection_Horizontal);
    }
    /// Drags the fourth cell in two steps, and returns the events.
    std::string Drag(Vector2 firstOffset, Vector2 secondOffset, double delay = 0) {
        grid->reloadData(true);
        app.AdvanceFrame();
        const host::Node& cell = grid->GetCell(3)->GetNode();
        finger.Press(host::Finger::GetCenter(cell));
        finger.MoveBy(firstOffset, 0);
        finger.MoveBy(secondOffset, 0);
        app.RunFor(delay);
        finger.Release();
        app.AdvanceFrame();
        return dropRecorder.TakeEvents();
    }
    DropRecorder& dropRecorder = *host::CreateNode<DropRecorder>("Keeper").Get<DropRecorder>();
    DragDropGridView* grid;
    host::Finger finger;
};

TEST_F(DragAndDrop, CellsCanBeDraggedUpAndDropped) {
    EXPECT_EQ(Drag({0, 20}, {0, 380}), "out3 enter nest3 ");
    EXPECT_EQ(dropRecorder.moveCount, 2);
    EXPECT_EQ(grid->ContentOffset(), Vector2(0, 0));
    EXPECT_EQ(Drag({64, 77}, {0, 0}, 1), "out3 lost3 ");
    EXPECT_EQ(Drag({77, 64}, {0, 336}), "") << "the drag is too horizontal";
    dropRecorder.cancelsDrag = true;
    dropRecorder.moveCount = 0;
    EXPECT_EQ(Drag({0, 20}, {0, 380}), "out3 ");
    EXPECT_EQ(dropRecorder.moveCount, 0);
    EXPECT_TRUE(grid->GetNode().Get<host::ScrollArea>()->IsEnabled());
}

TEST_F(DragAndDrop, AreaReportsLongPressOnce) {
    auto& area =
        *MakeNode<host::Image, DragDropArea>("area", &canvas, {300, 300}).Get<DragDropArea>();
    std::string events;
    area.Listen(area.OnDragEvent, [&](const host::PointerPtr&, DragDropArea&, auto type) {
        events += std::to_string(static_cast<int>(type));
    });
    finger.Press("Canvas/area");
    app.RunFor(1.2);
    finger.MoveBy({100, 0}, 0.1);
    finger.Release();
    EXPECT_EQ(events, "243");
    events.clear();
    finger.Press("Canvas/area");
    finger.MoveBy({100, 0}, 0);
    app.RunFor(1);
    finger.Release();
    EXPECT_EQ(events, "2013");
}

TEST_F(Pages, CellBackgroundMatchesItsKind) {
    RegisterWaitingComponents();
    auto& cell = *host::CreateFromTemplate("Prefab/Cell/CommonGridViewItem", &canvas)
                      .Get<CommonGridViewItem>();
    const host::Node& node = cell.GetNode();
    for (const bool isRuvo : {true, false}) {
        cell.SetData(1, isRuvo);
        EXPECT_EQ(node.Find("Frame")->IsActive(), isRuvo);
        EXPECT_EQ(node.Find("RuvoBG")->IsActive(), isRuvo);
        EXPECT_EQ(node.Find("EggBG")->IsActive(), !isRuvo);
        EXPECT_EQ(node.Find("imgIcon")->transform.Scale(), Vector3(isRuvo ? 1 : 0.9f));
    }
}

}  // namespace
}  // namespace ruvo
