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

/// A fixture with a new list, which loads data when the player pulls it beyond one of its ends.
struct NewPullableList : GridFixture<RefreshableGridview> {
    struct RequestCounter : host::Component, IRefreshGridView {
        void OnRefresh(RefreshableGridview&) override { ++count; }
        int count = 0;
    };
    /// Distances for pulls.
    static constexpr float tooShort = 120, farEnough = 121;
    /// The minimum time between two requests, in seconds.
    static constexpr float interval = 5;

    NewPullableList() {
        grid.setRefreshGridViewDelegate(&requests);
        // The list rounds this up to whole seconds.
        grid.SetReloadDuration(interval - 0.5f);
        ShowItems(10);
        // Only the tests may move the list.
        scrollArea.SetEnabled(false);
    }
    void PullTop(float distance) {
        ScrollTo(-distance);
        ScrollTo(0);
    }
    void PullBottom(float distance) {
        grid.ScrollToBottom();
        const float bottom = GetOffset();
        ScrollTo(bottom + distance);
        ScrollTo(bottom);
    }

    RequestCounter& requests = *host::CreateNode<RequestCounter>("Requests").Get<RequestCounter>();
    host::ScrollArea& scrollArea = *grid.GetNode().Get<host::ScrollArea>();
};

/// A fixture with a list that is old enough to load data.
struct PullableList : NewPullableList {
    PullableList() { app.RunFor(interval); }
};

TEST_F(PullableList, LoadsDataWhenTopIsPulledFarEnough) {
    PullTop(tooShort);
    EXPECT_EQ(requests.count, 0);
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 1);
}

TEST_F(PullableList, LoadsDataOnlyOnceItHasReturnedToTop) {
    ScrollTo(-farEnough);
    ScrollTo(-1);
    EXPECT_EQ(requests.count, 0);
    ScrollTo(0);
    EXPECT_EQ(requests.count, 1);
}

TEST_F(PullableList, LoadsDataWhenBottomIsPulledFarEnough) {
    PullBottom(tooShort);
    EXPECT_EQ(requests.count, 0);
    PullBottom(farEnough);
    EXPECT_EQ(requests.count, 1);
}

TEST_F(PullableList, BottomCanBePulledEvenIfListIsTooShortToScroll) {
    ShowItems(1);
    PullBottom(farEnough);
    EXPECT_EQ(requests.count, 1);
}

TEST_F(PullableList, LoadsNoDataFromDisabledTop) {
    grid.isTopRefreshEnable = false;
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 0);
    PullBottom(farEnough);
    EXPECT_EQ(requests.count, 1);
}

TEST_F(PullableList, LoadsNoDataFromDisabledBottom) {
    grid.isBottomRefreshEnable = false;
    PullBottom(farEnough);
    EXPECT_EQ(requests.count, 0);
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 1);
}

TEST_F(NewPullableList, LoadsNoDataDuringFirstInterval) {
    app.RunFor(interval - 0.1);
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 0);
    app.RunFor(0.1);
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 1);
}

TEST_F(PullableList, LoadsDataOnlyOncePerInterval) {
    PullTop(farEnough);
    app.RunFor(interval - 0.1);
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 1);
    app.RunFor(0.1);
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 2);
}

TEST_F(PullableList, TurningDeviceClockBackDoesNotExtendInterval) {
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow(clock.UtcNow() + TimeSpanAccurate::FromHour(-1));
    PullTop(farEnough);
    EXPECT_EQ(requests.count, 1);
}

/// A fixture with a list that is so high that the mouse wheel can pull it far enough.
struct MouseWheelList : PullableList {
    MouseWheelList() {
        scrollArea.SetEnabled(true);
        grid.setViewSize({viewWidth, highView});
        Service<host::Input>().Move(host::Finger::GetCenter(grid.GetNode()));
    }
    void TurnMouseWheelFarDown() {
        for (int notch = 0; notch < 40; ++notch) {
            Service<host::Input>().Scroll({0, -1});
            app.AdvanceFrame();
        }
        app.RunFor(2);
    }
    static constexpr float highView = 900;
};

TEST_F(MouseWheelList, IsPulledOnlyIfItIsAlreadyAtItsEnd) {
    ShowItems(30);
    TurnMouseWheelFarDown();
    EXPECT_NEAR(GetOffset(), 30 * cellHeight - highView, 1);
    EXPECT_EQ(requests.count, 0);
    TurnMouseWheelFarDown();
    EXPECT_EQ(requests.count, 1);
}

/// A fixture with three pages of two rows and four columns.
struct Pages : GridFixture<PageGridView> {
    Pages() {
        dataSource.sizes = {{viewWidth / 4, viewHeight / 2}};
        grid.SetRowCount(2);
        grid.SetItemCountPerPage(2 * 4);
        grid.SetDirection(GridViewDirection_Horizontal);
        ShowItems(20);
    }
    void Drag(float distance) {
        finger.Press("Canvas/grid");
        finger.MoveBy({distance, 0});
        finger.Release();
        app.RunFor(1);
    }
    static constexpr float left = -120, right = 120;
};

TEST_F(Pages, DragToTheLeftShowsNextPage) {
    Drag(left);
    EXPECT_EQ(grid.CurrentPage(), 1);
    EXPECT_EQ(GetOffset(), viewWidth);
}

TEST_F(Pages, DragToTheRightShowsPreviousPage) {
    Drag(left);
    Drag(left);
    Drag(right);
    EXPECT_EQ(grid.CurrentPage(), 1);
    EXPECT_EQ(GetOffset(), viewWidth);
}

TEST_F(Pages, ReportWhenTheyHaveTurned) {
    Drag(left);
    EXPECT_THAT(dataSource.events, ElementsAre("drag start", "drag end", "scroll end"));
}

/// A fixture with a strip of ten cells, which can be dragged to the nest above it.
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
        void OnDragingItem(DragDropGridView&, const host::PointerPtr&) override {
            events.push_back("move");
        }
        void OnDropedItem(DragDropGridView&, GridViewItem& cell, OnDropArea* area) override {
            const std::string event = "drop " + std::to_string(cell.GetIndex());
            events.push_back(event + (area ? " on nest" : " elsewhere"));
        }
        bool cancelsDrag = false;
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
        recorder.count = 10;
        recorder.sizes = {{100, 100}};
        grid->setDataSourceDelegate(&recorder);
        grid->setGridViewDelegate(&recorder);
        grid->SetDropDelegate(&recorder);
        grid->SetDirection(GridViewDirection_Horizontal);
        constexpr bool scrollToStart = true;
        grid->reloadData(scrollToStart);
        app.AdvanceFrame();
    }
    /// Starts dragging cell 3. The finger stays on the screen.
    void StartDrag(Vector2 direction) {
        finger.Press(host::Finger::GetCenter(grid->GetCell(3)->GetNode()));
        finger.MoveBy(direction, 0);
    }

    static constexpr Vector2 up{0, 100}, left{-100, 0};
    /// Drags of 29 pixels. Steep drags rise by at least 70% of their length.
    static constexpr Vector2 steep{-20, 21}, flat{-21, 20};
    DropRecorder& recorder = *host::CreateNode<DropRecorder>("Keeper").Get<DropRecorder>();
    DragDropGridView* grid;
    host::Finger finger;
};

TEST_F(DragAndDrop, CellCanBeDroppedOnNest) {
    StartDrag(up);
    finger.MoveTo(host::Finger::GetCenter("Canvas/Test/Nest"), 0);
    finger.Release();
    EXPECT_THAT(recorder.events,
                ElementsAre("take out 3", "move", "enter nest", "move", "drop 3 on nest"));
}

TEST_F(DragAndDrop, CellCanBeDroppedElsewhere) {
    StartDrag(up);
    finger.Release();
    EXPECT_THAT(recorder.events, ElementsAre("take out 3", "move", "drop 3 elsewhere"));
}

TEST_F(DragAndDrop, HoldingDraggedCellIsNotLongPress) {
    StartDrag(up);
    constexpr double longPressTime = 1;
    app.RunFor(longPressTime);
    EXPECT_THAT(recorder.events, ElementsAre("take out 3", "move"));
}

TEST_F(DragAndDrop, StripDoesNotFollowDraggedCell) {
    StartDrag(up);
    finger.MoveBy(left, 0);
    EXPECT_EQ(grid->ContentOffset().x, 0);
}

TEST_F(DragAndDrop, SteepDragTakesCellOut) {
    StartDrag(steep);
    EXPECT_THAT(recorder.events, ElementsAre("take out 3", "move"));
}

TEST_F(DragAndDrop, FlatDragScrollsStrip) {
    StartDrag(flat);
    EXPECT_THAT(recorder.events, IsEmpty());
    EXPECT_LT(grid->ContentOffset().x, 0);
}

TEST_F(DragAndDrop, CancelledDragReportsNoDrop) {
    recorder.cancelsDrag = true;
    StartDrag(up);
    finger.Release();
    EXPECT_THAT(recorder.events, ElementsAre("take out 3"));
}

TEST_F(DragAndDrop, StripCanBeScrolledAfterCancelledDrag) {
    recorder.cancelsDrag = true;
    StartDrag(up);
    finger.Release();
    StartDrag(left);
    EXPECT_LT(grid->ContentOffset().x, 0);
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

    static constexpr Vector2 aside{100, 0};
    static constexpr double longPressTime = 1;
    const std::map<EventType, std::string> names = {{EventType::PointerDown, "press"},
                                                    {EventType::Holding, "long press"},
                                                    {EventType::BeginDrag, "drag start"},
                                                    {EventType::Draging, "drag"},
                                                    {EventType::PointerUp, "release"}};
    std::vector<std::string> events;
    host::Finger finger;
};

TEST_F(DragAreas, ReportNoDragAfterLongPress) {
    finger.Press("Canvas/area");
    app.RunFor(longPressTime);
    finger.MoveBy(aside, 0);
    finger.Release();
    EXPECT_THAT(events, ElementsAre("press", "long press", "release"));
}

TEST_F(DragAreas, ReportNoLongPressAfterDrag) {
    finger.Press("Canvas/area");
    finger.MoveBy(aside, 0);
    app.RunFor(longPressTime);
    finger.Release();
    EXPECT_THAT(events, ElementsAre("press", "drag start", "drag", "release"));
}

/// A fixture with a cell that can show a creature or an item.
struct CommonCells : host::UiTest {
    CommonCells() {
        RegisterComponents();
        RegisterWaitingComponents();
        node = &host::CreateFromTemplate("Prefab/Cell/CommonGridViewItem", &canvas);
        cell = node->Get<CommonGridViewItem>();
    }
    std::vector<std::string> GetVisibleBackgrounds() const {
        std::vector<std::string> names;
        for (const char* const name : {"Frame", "RuvoBG", "EggBG"}) {
            if (node->Find(name)->IsActive()) names.emplace_back(name);
        }
        return names;
    }
    float GetIconScale() const { return node->Find("imgIcon")->transform.Scale().x; }

    static constexpr int anyId = 1;
    static constexpr bool creature = true, item = false;
    host::Node* node;
    CommonGridViewItem* cell;
};

TEST_F(CommonCells, CreaturesAndItemsHaveDifferentBackgrounds) {
    cell->SetData(anyId, item);
    EXPECT_THAT(GetVisibleBackgrounds(), ElementsAre("EggBG"));
    cell->SetData(anyId, creature);
    EXPECT_THAT(GetVisibleBackgrounds(), ElementsAre("Frame", "RuvoBG"));
}

TEST_F(CommonCells, IconsOfItemsAreSmaller) {
    cell->SetData(anyId, creature);
    EXPECT_EQ(GetIconScale(), 1);
    cell->SetData(anyId, item);
    EXPECT_EQ(GetIconScale(), 0.9f);
}

}  // namespace
}  // namespace ruvo
