#include "app/Components.h"
#include "host/device/Input.h"
#include "host/ui/Canvas.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/LoopView.h"

namespace ruvo {
namespace {

/// A fixture with a carousel of three items.
struct Carousel : host::TemplateFiles {
    struct ItemSource : host::Component, ILoopViewDelegate {
        LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) override {
            LoopViewItem* cell = view.PopItem();
            if (!cell) cell = host::CreateNode<LoopViewItem>("cell").Get<LoopViewItem>();
            cell->SetIndex(dataIdx);
            return *cell;
        }
        int GetTotalCell() override { return count; }
        void OnScrollEnd(LoopView&) override { ++scrollEndCount; }
        int count = 3;
        int scrollEndCount = 0;
    };
    /// The distance between two cells, which are 100 units wide.
    static constexpr float step = 120;
    /// An argument for `LoopView::ReloadData`.
    static constexpr bool scrollToStart = true;

    Carousel() {
        RegisterComponents();
        view = CreateView(700);
        view->OnClick = [this](int dataIdx) { clickedIndex = dataIdx; };
    }
    LoopView* CreateView(float width) {
        host::Node& node = Load(
            R"({ "is": "carousel", "LoopView": { "cellSize": [100, 80], "padding": [20, 0] } })");
        host::RectTransform::Of(&node)->SetSize({width, 100});
        auto& newView = *node.Get<LoopView>();
        newView.SetDelegate(&items);
        newView.ReloadData(scrollToStart);
        return &newView;
    }
    /// Returns the items from left to right, with the centred one in brackets.
    std::string GetVisibleItems() const {
        std::map<int, int> itemByPosition;
        for (const auto& cell : view->CurrentItems())
            itemByPosition[cell->PosOffset()] = cell->GetIndex();
        std::string text;
        for (const auto& [position, idx] : itemByPosition) {
            const std::string item = std::to_string(idx);
            if (!text.empty()) text += ' ';
            text += position == -view->MidIdx() ? "[" + item + "]" : item;
        }
        return text;
    }
    void Drag(float offset) {
        finger.Press(host::Finger::GetCenter(view->GetNode()));
        finger.MoveBy({offset, 0}, 0);
        finger.Release();
    }
    void FinishScrolling() { app.RunFor(0.6); }
    const host::RectTransform& GetContainer() const {
        return *host::RectTransform::Of(view->GetNode().Find("Container"));
    }

    ItemSource& items = *host::CreateNode<ItemSource>("Items").Get<ItemSource>();
    LoopView* view;
    std::optional<int> clickedIndex;
    host::Finger finger;
};

TEST_F(Carousel, ItemsWrapAroundOnBothSides) {
    EXPECT_EQ(GetVisibleItems(), "2 0 1 2 [0] 1 2 0 1");
    EXPECT_EQ(view->CurrentItems().front()->RectTran().AnchoredPosition(), Vector2(-4 * step, 0));
    EXPECT_EQ(GetContainer().Width(), 9 * step);
}

TEST_F(Carousel, NarrowViewNeedsFewerCells) {
    EXPECT_EQ(CreateView(600)->CurrentItems().size(), 7u);
}

TEST_F(Carousel, DragSnapsToNearestItem) {
    // The carousel moves on after 30% of a step. Each drag starts where the previous one ended.
    const struct {
        float steps;
        int expectedOffset;
    } cases[] = {{1.2f, 1}, {-0.35f, 0}, {-0.25f, 0}, {-2.9f, -3}};
    for (const auto& [steps, expectedOffset] : cases) {
        SCOPED_TRACE(steps);
        Drag(steps * step);
        FinishScrolling();
        EXPECT_EQ(view->MidIdx(), expectedOffset);
        EXPECT_EQ(GetContainer().AnchoredPosition(), Vector2(expectedOffset * step, 0));
        EXPECT_EQ(view->CurrentItems().size(), 9u);
    }
    EXPECT_EQ(items.scrollEndCount, 4);
    EXPECT_FALSE(clickedIndex) << "a drag isn't a click";
}

TEST_F(Carousel, CellsFollowScrolling) {
    Drag(-2 * step);
    FinishScrolling();
    EXPECT_EQ(GetVisibleItems(), "1 2 0 1 [2] 0 1 2 0");
    EXPECT_EQ(view->DataMidIdx(), 2);
    const host::Node& container = GetContainer().GetNode();
    EXPECT_EQ(container.Child(container.ChildCount() - 1).Name(), "2")
        << "the centred cell is drawn on top";
}

TEST_F(Carousel, MouseWheelScrollsByOneItem) {
    auto& input = Service<host::Input>();
    input.Move(host::Finger::GetCenter(view->GetNode()));
    constexpr float up = 1, down = -1;
    input.Scroll({0, down});
    app.RunFor(1);
    EXPECT_EQ(view->MidIdx(), -1);
    input.Scroll({0, up});
    app.RunFor(1);
    EXPECT_EQ(view->MidIdx(), 0);
    EXPECT_FALSE(clickedIndex) << "scrolling isn't a click";
}

TEST_F(Carousel, ScrollsToItemFromAnyOffset) {
    view->ScrollToIdx(-3);
    FinishScrolling();
    view->ScrollToDataIdx(2);
    FinishScrolling();
    EXPECT_EQ(view->MidIdx(), -3 - 2) << "item 0 was centred before";
    EXPECT_EQ(view->DataMidIdx(), 2);
}

TEST_F(Carousel, TapReportsCentredItem) {
    view->ScrollToDataIdx(2);
    FinishScrolling();
    // Movements of less than 20 pixels are taps.
    Drag(19);
    EXPECT_EQ(clickedIndex, 2);
}

TEST_F(Carousel, EmptyCarouselIgnoresInput) {
    items.count = 0;
    view->ReloadData(scrollToStart);
    Drag(200);
    finger.Tap(view->GetNode());
    view->ScrollToIdx(3);
    app.RunFor(1);
    EXPECT_FALSE(clickedIndex);
    EXPECT_EQ(items.scrollEndCount, 0);
    EXPECT_EQ(GetContainer().AnchoredPosition(), Vector2(0, 0));
}

}  // namespace
}  // namespace ruvo
