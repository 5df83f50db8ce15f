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

struct Refreshing : GridFixture<RefreshableGridview> {
    struct Counter : host::Component, IRefreshGridView {
        void OnRefresh(RefreshableGridview&) override { ++count; }
        int count = 0;
    };
    /// How often it asks for new data while the list is pulled there and comes back.
    int Pull(float place) {
        const int before = counter.count;
        Scroll({0, place});
        Scroll({0, -1});
        EXPECT_TRUE(counter.count == before || place > 0) << "waits until the list is back";
        Scroll({0, 0});
        return counter.count - before;
    }
    Counter& counter = *host::CreateNode<Counter>("Counter").Get<Counter>();
};

TEST_F(Refreshing, APullBeyondTheEndsAsksForNewData) {
    // Nothing else may move the list.
    grid.GetNode().Get<host::ScrollArea>()->SetEnabled(false);
    grid.setRefreshGridViewDelegate(&counter);
    grid.SetReloadDuration(4.5f);
    shelf.sizes = {{640, 100}};
    grid.reloadData(true);
    app.PlayFor(3);
    EXPECT_EQ(Pull(-130), 0);
    app.PlayFor(3);
    // Dates play no part in it.
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow({clock.UtcNow().ticks - 36'000'000'000, DateTime::Kind::Utc});
    EXPECT_EQ(Pull(-120), 0);
    EXPECT_EQ(Pull(-130), 1);
    EXPECT_EQ(Pull(-130), 0);
    const float bottom = 1000 - 250;
    app.PlayFor(6);
    EXPECT_EQ(Pull(bottom + 120), 0);
    EXPECT_EQ(Pull(bottom + 121), 1);
    app.PlayFor(6);
    grid.isTopRefreshEnable = grid.isBottomRefreshEnable = false;
    EXPECT_EQ(Pull(-130) + Pull(bottom + 130), 0);
    // A short list has its bottom at the top.
    grid.isBottomRefreshEnable = true;
    shelf.count = 1;
    grid.reloadData(true);
    EXPECT_EQ(Pull(121), 1);
}

TEST_F(Refreshing, TheWheelAsksForNewDataOnlyWhenItBeginsAtTheEnd) {
    grid.setRefreshGridViewDelegate(&counter);
    grid.SetReloadDuration(4.5f);
    grid.setViewSize({640, 900});
    shelf.count = 30;
    shelf.sizes = {{640, 100}};
    grid.reloadData(true);
    app.PlayFor(6);
    auto& input = Service<host::Input>();
    input.Move(host::Finger::MiddleOf("Canvas/grid"));
    for (const int asked : {0, 1}) {
        for (int i = 0; i < 40; ++i) {
            input.Turn({0, -1});
            app.Frame();
        }
        app.PlayFor(2);
        EXPECT_NEAR(grid.ContentOffset().y, 3000 - 900, 1);
        EXPECT_EQ(counter.count, asked);
    }
}

struct Pages : GridFixture<PageGridView> {};

TEST_F(Pages, ADragTurnsAWholePage) {
    shelf.count = 20;
    shelf.sizes = {{160, 125}};
    grid.SetRow(2);
    grid.SetItemCountPerPage(8);
    grid.SetDirection(GridViewDirection_Horizontal);
    grid.reloadData(true);
    app.Frame();
    const auto drag = [&](float way) {
        finger.Press("Canvas/grid");
        finger.MoveBy({way, 0}, 0.1);
        finger.Release();
        app.PlayFor(1);
        return grid.ContentOffset().x;
    };
    EXPECT_EQ(drag(-120), -640);
    EXPECT_EQ(grid.CurrentPage(), 1);
    EXPECT_EQ(drag(120), 0);
    EXPECT_EQ(grid.CurrentPage(), 0);
    EXPECT_EQ(shelf.TakeDiary(), "drag end rest drag end rest ");
}

/// A strip of cells of 100 × 100 below a nest that they can be dropped on.
struct Dropping : host::TemplateFiles {
    struct Keeper : Shelf, IDragDropGridViewDelegate {
        void OnPointEnterArea(DragDropGridView&, OnDropArea&) override { diary += "enter "; }
        void OnPointExitArea(DragDropGridView&, OnDropArea&) override { diary += "exit "; }
        void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) override {
            Write("out", cell.idx());
            if (refuses) grid.CancelDrag();
        }
        void OnDragingItem(DragDropGridView&, const host::PointerPtr&) override { ++moves; }
        void OnDropedItem(DragDropGridView&, GridViewItem& cell, OnDropArea* area) override {
            Write(area ? "nest" : "lost", cell.idx());
        }
        bool refuses = false;
        int moves = 0;
    };
    Dropping() {
        RegisterComponents();
        RegisterWaitingComponents();
        host::Node& screen = Load(R"({
            "margin": 0,
            "/Nest": { "size": [200, 200], "y": 400, "Image": {}, "OnDropArea": {} },
            "/Strip": { "is": "grid", "height": 100, "DragDropGridView": { "OnDropArea": ["Nest"] } }
        })");
        grid = screen.Find("Strip")->Get<DragDropGridView>();
        keeper.sizes = {{100, 100}};
        grid->setDataSourceDelegate(&keeper);
        grid->setGridViewDelegate(&keeper);
        grid->SetDropDelegate(&keeper);
        grid->SetDirection(GridViewDirection_Horizontal);
    }
    /// What is heard when the fourth cell is dragged, first by one step and then further.
    std::string Drag(Vector2 first, Vector2 then, double rest = 0) {
        grid->reloadData(true);
        app.Frame();
        const host::Node& cell = grid->GetCell(3)->GetNode();
        finger.Press(host::Finger::MiddleOf(cell));
        finger.MoveBy(first, 0);
        finger.MoveBy(then, 0);
        app.PlayFor(rest);
        finger.Release();
        app.Frame();
        return keeper.TakeDiary();
    }
    Keeper& keeper = *host::CreateNode<Keeper>("Keeper").Get<Keeper>();
    DragDropGridView* grid;
    host::Finger finger;
};

TEST_F(Dropping, ACellIsPulledOutUpwardsAndDroppedOnce) {
    EXPECT_EQ(Drag({0, 20}, {0, 380}), "out3 enter nest3 ");
    EXPECT_EQ(keeper.moves, 2);
    EXPECT_EQ(grid->ContentOffset(), Vector2(0, 0));
    EXPECT_EQ(Drag({64, 77}, {0, 0}, 1), "out3 lost3 ");
    EXPECT_EQ(Drag({77, 64}, {0, 336}), "") << "too flat";
    keeper.refuses = true;
    keeper.moves = 0;
    EXPECT_EQ(Drag({0, 20}, {0, 380}), "out3 ");
    EXPECT_EQ(keeper.moves, 0);
    EXPECT_TRUE(grid->GetNode().Get<host::ScrollArea>()->IsEnabled());
}

TEST_F(Dropping, AnAreaTellsOnceThatAFingerRestsOnIt) {
    auto& area = *Make<host::Image, DragDropArea>("area", &canvas, {300, 300}).Get<DragDropArea>();
    std::string heard;
    area.Listen(area.OnDragEvent, [&](const host::PointerPtr&, DragDropArea&, auto type) {
        heard += std::to_string(static_cast<int>(type));
    });
    finger.Press("Canvas/area");
    app.PlayFor(1.2);
    finger.MoveBy({100, 0}, 0.1);
    finger.Release();
    EXPECT_EQ(heard, "243");
    heard.clear();
    finger.Press("Canvas/area");
    finger.MoveBy({100, 0}, 0);
    app.PlayFor(1);
    finger.Release();
    EXPECT_EQ(heard, "2013");
}

TEST_F(Pages, TheCommonCellShowsCreaturesAndItemsOnTheirOwnGrounds) {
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
