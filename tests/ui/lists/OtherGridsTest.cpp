#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "core/waiting/TimeSpanAccurate.h"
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

using testing::ElementsAre;
using testing::IsEmpty;

/// A fixture with a list that requests new data when it is pulled beyond an end by more than 120
/// units, at most every five seconds.
struct RefreshableGrids : GridFixture<RefreshableGridview> {
    struct RequestCounter : host::Component, IRefreshGridView {
        void OnRefresh(RefreshableGridview&) override { ++count; }
        int count = 0;
    };
    /// The scroll offset at the end of the list.
    static constexpr float bottom = 10 * 100 - viewHeight;

    RefreshableGrids() {
        grid.setRefreshGridViewDelegate(&requests);
        grid.SetReloadDuration(4.5f);
        Reload();
        // Only the tests may move the list.
        scrollArea.SetEnabled(false);
    }
    void WaitForInterval() { app.RunFor(6); }
    /// Pulls the list to an offset and back. Returns the number of data requests that this caused.
    int Pull(float offset) {
        const int previousCount = requests.count;
        ScrollTo({0, offset});
        ScrollTo({0, 0});
        return requests.count - previousCount;
    }

    RequestCounter& requests = *host::CreateNode<RequestCounter>("Requests").Get<RequestCounter>();
    host::ScrollArea& scrollArea = *grid.GetNode().Get<host::ScrollArea>();
};

TEST_F(RefreshableGrids, PullingBeyondTopRequestsNewData) {
    WaitForInterval();
    EXPECT_EQ(Pull(-120), 0);
    ScrollTo({0, -121});
    ScrollTo({0, -1});
    EXPECT_EQ(requests.count, 0) << "the list hasn't returned to the top yet";
    ScrollTo({0, 0});
    EXPECT_EQ(requests.count, 1);
}

TEST_F(RefreshableGrids, PullingBeyondBottomRequestsNewData) {
    WaitForInterval();
    EXPECT_EQ(Pull(bottom + 120), 0);
    EXPECT_EQ(Pull(bottom + 121), 1);
}

TEST_F(RefreshableGrids, ShortListCanBePulled) {
    dataSource.count = 1;
    Reload();
    WaitForInterval();
    // The list can't be scrolled, so its bottom is at offset 0.
    EXPECT_EQ(Pull(121), 1);
}

TEST_F(RefreshableGrids, EachEndCanBeDisabled) {
    WaitForInterval();
    grid.isTopRefreshEnable = grid.isBottomRefreshEnable = false;
    EXPECT_EQ(Pull(-121), 0);
    EXPECT_EQ(Pull(bottom + 121), 0);
    grid.isBottomRefreshEnable = true;
    EXPECT_EQ(Pull(bottom + 121), 1);
}

TEST_F(RefreshableGrids, RequestsAreAtLeastFiveSecondsApart) {
    app.RunFor(3);
    EXPECT_EQ(Pull(-121), 0);
    app.RunFor(3);
    // Changing the device's date doesn't affect the interval.
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow(clock.UtcNow() + TimeSpanAccurate::FromHour(-1));
    EXPECT_EQ(Pull(-121), 1);
    EXPECT_EQ(Pull(-121), 0);
}

TEST_F(RefreshableGrids, MouseWheelRequestsDataOnlyAtEndOfList) {
    scrollArea.SetEnabled(true);
    // The wheel can pull a list further if its view is higher.
    grid.setViewSize({640, 900});
    dataSource.count = 30;
    Reload();
    WaitForInterval();
    auto& input = Service<host::Input>();
    input.Move(host::Finger::GetCenter("Canvas/grid"));
    const auto scrollToEnd = [&] {
        for (int i = 0; i < 40; ++i) {
            input.Scroll({0, -1});
            app.AdvanceFrame();
        }
        app.RunFor(2);
        EXPECT_NEAR(grid.ContentOffset().y, 30 * 100 - 900, 1);
    };
    scrollToEnd();
    EXPECT_EQ(requests.count, 0);
    scrollToEnd();
    EXPECT_EQ(requests.count, 1) << "the list was already at its end";
}

struct Pages : GridFixture<PageGridView> {
    void Drag(float distance) {
        finger.Press("Canvas/grid");
        finger.MoveBy({distance, 0});
        finger.Release();
        app.RunFor(1);
    }
};

TEST_F(Pages, DragTurnsWholePage) {
    // A page consists of two rows of four cells.
    dataSource.count = 20;
    dataSource.sizes = {{640 / 4, viewHeight / 2}};
    grid.SetRowCount(2);
    grid.SetItemCountPerPage(8);
    grid.SetDirection(GridViewDirection_Horizontal);
    Reload();

    Drag(-120);
    EXPECT_EQ(grid.CurrentPage(), 1);
    EXPECT_EQ(grid.ContentOffset().x, -640);
    EXPECT_THAT(dataSource.TakeEvents(), ElementsAre("drag start", "drag end", "scroll end"));

    Drag(120);
    EXPECT_EQ(grid.CurrentPage(), 0);
    EXPECT_EQ(grid.ContentOffset().x, 0);
    EXPECT_THAT(dataSource.TakeEvents(), ElementsAre("drag start", "drag end", "scroll end"));
}

/// A fixture with a strip of 100 × 100 cells that can be dropped on the nest above it.
struct DragAndDrop : host::TemplateFiles {
    struct DropRecorder : RecordingDataSource, IDragDropGridViewDelegate {
        void OnPointEnterArea(DragDropGridView&, OnDropArea&) override {
            events.push_back("enter nest");
        }
        void OnPointExitArea(DragDropGridView&, OnDropArea&) override {
            events.push_back("exit nest");
        }
        void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) override {
            events.push_back("take out " + std::to_string(cell.GetIndex()));
            if (cancelsDrag) grid.CancelDrag();
        }
        void OnDragingItem(DragDropGridView&, const host::PointerPtr&) override { ++moveCount; }
        void OnDropedItem(DragDropGridView&, GridViewItem& cell, OnDropArea* area) override {
            const std::string event = "drop " + std::to_string(cell.GetIndex());
            events.push_back(event + (area ? " on nest" : " elsewhere"));
        }
        bool cancelsDrag = false;
        int moveCount = 0;
    };
    static constexpr Vector2 up{0, 20}, toNest{0, 380};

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
    /// Drags cell 3 in two steps, and drops it after a pause. Returns the events.
    std::vector<std::string> Drag(Vector2 firstOffset, Vector2 secondOffset, double pause = 0) {
        constexpr bool scrollToStart = true;
        grid->reloadData(scrollToStart);
        app.AdvanceFrame();
        finger.Press(host::Finger::GetCenter(grid->GetCell(3)->GetNode()));
        finger.MoveBy(firstOffset, 0);
        finger.MoveBy(secondOffset, 0);
        app.RunFor(pause);
        finger.Release();
        app.AdvanceFrame();
        return dropRecorder.TakeEvents();
    }

    DropRecorder& dropRecorder = *host::CreateNode<DropRecorder>("Keeper").Get<DropRecorder>();
    DragDropGridView* grid;
    host::Finger finger;
};

TEST_F(DragAndDrop, CellCanBeDraggedUpToNest) {
    EXPECT_THAT(Drag(up, toNest), ElementsAre("take out 3", "enter nest", "drop 3 on nest"));
    EXPECT_EQ(dropRecorder.moveCount, 2);
    EXPECT_EQ(grid->ContentOffset(), Vector2(0, 0)) << "the strip doesn't scroll";
}

TEST_F(DragAndDrop, OnlySteepDragTakesCellOut) {
    constexpr Vector2 steep{64, 77}, flat{77, 64}, none{0, 0};
    constexpr double longPress = 1;
    EXPECT_THAT(Drag(steep, none, longPress), ElementsAre("take out 3", "drop 3 elsewhere"))
        << "holding the cell isn't reported as a long press";
    EXPECT_THAT(Drag(flat, toNest), IsEmpty());
}

TEST_F(DragAndDrop, CancelledDragReportsNoDrop) {
    dropRecorder.cancelsDrag = true;
    EXPECT_THAT(Drag(up, toNest), ElementsAre("take out 3"));
    EXPECT_EQ(dropRecorder.moveCount, 0);
    EXPECT_TRUE(grid->GetNode().Get<host::ScrollArea>()->IsEnabled());
}

/// A fixture with an area that records touches.
struct DragAreas : host::UiTest {
    using EventType = DragDropArea::EventType;

    DragAreas() {
        auto& area =
            *MakeNode<host::Image, DragDropArea>("area", &canvas, {300, 300}).Get<DragDropArea>();
        area.Listen(area.OnDragEvent, [this](const host::PointerPtr&, DragDropArea&,
                                             EventType type) { events.push_back(names.at(type)); });
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    const std::map<EventType, std::string> names = {{EventType::PointerDown, "press"},
                                                    {EventType::Holding, "long press"},
                                                    {EventType::BeginDrag, "drag start"},
                                                    {EventType::Draging, "drag"},
                                                    {EventType::PointerUp, "release"}};
    std::vector<std::string> events;
    host::Finger finger;
};

TEST_F(DragAreas, ReportEitherLongPressOrDrag) {
    constexpr double longPress = 1;
    finger.Press("Canvas/area");
    app.RunFor(longPress);
    finger.MoveBy({100, 0});
    finger.Release();
    EXPECT_THAT(TakeEvents(), ElementsAre("press", "long press", "release"));

    finger.Press("Canvas/area");
    finger.MoveBy({100, 0}, 0);
    app.RunFor(longPress);
    finger.Release();
    EXPECT_THAT(TakeEvents(), ElementsAre("press", "drag start", "drag", "release"));
}

struct CommonCells : host::UiTest {
    CommonCells() {
        RegisterComponents();
        RegisterWaitingComponents();
    }
};

TEST_F(CommonCells, CreaturesAndItemsHaveDifferentBackgrounds) {
    auto& cell = *host::CreateFromTemplate("Prefab/Cell/CommonGridViewItem", &canvas)
                      .Get<CommonGridViewItem>();
    const auto isVisible = [&](std::string_view part) {
        return cell.GetNode().Find(part)->IsActive();
    };
    const host::Transform& icon = cell.GetNode().Find("imgIcon")->transform;
    constexpr bool creature = true;
    constexpr bool item = false;

    cell.SetData(1, creature);
    EXPECT_TRUE(isVisible("Frame"));
    EXPECT_TRUE(isVisible("RuvoBG"));
    EXPECT_FALSE(isVisible("EggBG"));
    EXPECT_EQ(icon.Scale(), Vector3(1));

    cell.SetData(1, item);
    EXPECT_FALSE(isVisible("Frame"));
    EXPECT_FALSE(isVisible("RuvoBG"));
    EXPECT_TRUE(isVisible("EggBG"));
    EXPECT_EQ(icon.Scale(), Vector3(0.9f));
}

}  // namespace
}  // namespace ruvo
