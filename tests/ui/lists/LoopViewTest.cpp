#include <gmock/gmock.h>

#include "app/Components.h"
#include "host/device/Input.h"
#include "host/ui/Canvas.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/LoopView.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

/// A fixture with a carousel that has room for three cells. It has two more, one on each side.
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
        int count = 10;
        int scrollEndCount = 0;
    };
    /// The distance between the centres of two cells.
    static constexpr float step = 120;
    /// An argument for `LoopView::ReloadData`.
    static constexpr bool scrollToStart = true;

    Carousel() {
        RegisterComponents();
        view = CreateView(3 * step);
        view->OnClick = [this](int dataIdx) { clickedItem = dataIdx; };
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
    void ShowItems(int count) {
        items.count = count;
        view->ReloadData(scrollToStart);
    }
    /// Returns the items of all cells, from left to right.
    std::vector<int> GetItems() const {
        std::map<float, int> itemByPosition;
        for (const auto& cell : view->CurrentItems()) {
            itemByPosition[cell->RectTran().AnchoredPosition().x] = cell->GetIndex();
        }
        std::vector<int> sortedItems;
        for (const auto& [position, item] : itemByPosition) sortedItems.push_back(item);
        return sortedItems;
    }
    /// Returns the item whose cell is drawn above all others.
    int GetTopItem() const {
        const host::Node& container = GetContainer().GetNode();
        return container.Child(container.ChildCount() - 1).Get<LoopViewItem>()->GetIndex();
    }
    void Drag(float distance) {
        finger.Press(host::Finger::GetCenter(view->GetNode()));
        finger.MoveBy({distance, 0}, 0);
        finger.Release();
    }
    void TurnMouseWheel(float notches) {
        Service<host::Input>().Move(host::Finger::GetCenter(view->GetNode()));
        Service<host::Input>().Scroll({0, notches});
        app.RunFor(1);
    }
    void FinishScrolling() {
        constexpr double scrollTime = 0.5;
        app.RunFor(scrollTime + 0.1);
    }
    /// Scrolls to a position that is this number of cells after the first item.
    void ScrollForwardTo(int position) {
        // Positive arguments would scroll backwards.
        view->ScrollToIdx(-position);
        FinishScrolling();
    }
    const host::RectTransform& GetContainer() const {
        return *host::RectTransform::Of(view->GetNode().Find("Container"));
    }
    /// Returns how far the cells have moved to the right.
    float GetOffset() const { return GetContainer().AnchoredPosition().x; }

    ItemSource& items = *host::CreateNode<ItemSource>("Items").Get<ItemSource>();
    LoopView* view;
    std::optional<int> clickedItem;
    host::Finger finger;
};

TEST_F(Carousel, FirstItemIsBetweenLastAndSecondOne) {
    ShowItems(10);
    EXPECT_THAT(GetItems(), ElementsAre(8, 9, 0, 1, 2));
    EXPECT_EQ(view->DataMidIdx(), 0);
}

TEST_F(Carousel, RepeatsItemsIfThereAreFewerThanCells) {
    ShowItems(3);
    EXPECT_THAT(GetItems(), ElementsAre(1, 2, 0, 1, 2));
}

TEST_F(Carousel, CellsAreEvenlySpacedAroundCentre) {
    std::vector<float> positions;
    for (const auto& cell : view->CurrentItems()) {
        positions.push_back(cell->RectTran().AnchoredPosition().x);
    }
    EXPECT_THAT(positions, ElementsAre(-2 * step, -step, 0, step, 2 * step));
}

TEST_F(Carousel, ContainerIsAsWideAsItsCells) {
    EXPECT_EQ(GetContainer().Width(), static_cast<float>(view->CurrentItems().size()) * step);
}

TEST_F(Carousel, HasOneMoreCellOnEachSideThanFit) {
    EXPECT_EQ(CreateView(3 * step)->CurrentItems().size(), 3u + 2);
    EXPECT_EQ(CreateView(5 * step)->CurrentItems().size(), 5u + 2);
}

TEST_F(Carousel, HasOddNumberOfCellsSoThatOneIsCentred) {
    EXPECT_EQ(CreateView(4 * step)->CurrentItems().size(), 7u);
}

TEST_F(Carousel, ReturnsAfterDragOfLessThanThirtyPercentOfStep) {
    Drag(0.29f * step);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 0);
    Drag(-0.29f * step);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(Carousel, ScrollsOnAfterDragOfMoreThanThirtyPercentOfStep) {
    Drag(0.31f * step);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), step);
    Drag(-0.31f * step);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(Carousel, LongDragScrollsSeveralItems) {
    Drag(2.2f * step);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 2 * step);
    Drag(-2.9f * step);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 2 * step - 3 * step);
}

TEST_F(Carousel, CellsAreReplacedWhileScrolling) {
    ShowItems(10);
    Drag(-3 * step);
    FinishScrolling();
    EXPECT_THAT(GetItems(), ElementsAre(1, 2, 3, 4, 5));
    EXPECT_EQ(view->DataMidIdx(), 3);
}

TEST_F(Carousel, CentredCellIsDrawnOnTopAfterScrolling) {
    EXPECT_EQ(GetTopItem(), 2) << "initially, the last cell should be on top";
    Drag(-step);
    FinishScrolling();
    EXPECT_EQ(GetTopItem(), 1);
}

TEST_F(Carousel, DragReportsScrollEndInsteadOfClick) {
    Drag(step);
    EXPECT_EQ(items.scrollEndCount, 0);
    FinishScrolling();
    EXPECT_EQ(items.scrollEndCount, 1);
    EXPECT_EQ(clickedItem, std::nullopt);
}

TEST_F(Carousel, MouseWheelScrollsByOneItem) {
    constexpr float up = 1, down = -1;
    TurnMouseWheel(down);
    EXPECT_EQ(GetOffset(), -step);
    TurnMouseWheel(up);
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(Carousel, MouseWheelIsNotClick) {
    TurnMouseWheel(1);
    EXPECT_EQ(clickedItem, std::nullopt);
    finger.Tap(view->GetNode());
    EXPECT_NE(clickedItem, std::nullopt);
}

TEST_F(Carousel, ScrollToIdxContinuesWithFirstItemAfterLastOne) {
    ShowItems(10);
    ScrollForwardTo(10 + 3);
    EXPECT_EQ(view->DataMidIdx(), 3);
}

TEST_F(Carousel, ScrollToDataIdxDoesNotUndoWholeTurns) {
    constexpr int wholeTurn = 10;
    ShowItems(wholeTurn);
    ScrollForwardTo(wholeTurn + 3);
    view->ScrollToDataIdx(5);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), -(wholeTurn + 5) * step);
}

TEST_F(Carousel, TapOnAnyCellReportsCentredItem) {
    view->ScrollToDataIdx(2);
    FinishScrolling();
    constexpr Vector2 nextCell{step, 0};
    finger.Tap(host::Finger::GetCenter(view->GetNode()) + nextCell);
    EXPECT_EQ(clickedItem, 2);
}

TEST_F(Carousel, MovementOfLessThanTwentyPixelsIsTap) {
    Drag(20);
    EXPECT_EQ(clickedItem, std::nullopt);
    Drag(19);
    EXPECT_EQ(clickedItem, 0);
}

TEST_F(Carousel, DoesNotScrollWhileEmpty) {
    ShowItems(0);
    Drag(step);
    view->ScrollToIdx(3);
    FinishScrolling();
    EXPECT_EQ(GetOffset(), 0);
    EXPECT_EQ(items.scrollEndCount, 0);
}

TEST_F(Carousel, IgnoresTapsWhileEmpty) {
    ShowItems(0);
    finger.Tap(view->GetNode());
    EXPECT_EQ(clickedItem, std::nullopt);
    ShowItems(1);
    finger.Tap(view->GetNode());
    EXPECT_EQ(clickedItem, 0);
}

}  // namespace
}  // namespace ruvo
