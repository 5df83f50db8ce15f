#include "app/Components.h"
#include "host/device/Input.h"
#include "host/ui/Canvas.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/LoopView.h"

namespace ruvo {
namespace {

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
        newView.SetDelegate(&names);
        newView.ReloadData(true);
        return &newView;
    }
    std::string GetVisibleItems() const {
        std::map<int, int> itemByPosition;
        for (const auto& cell : view->CurrentItems())
            itemByPosition[cell->PosOffset()] = cell->GetIndex();
        std::string text = std::to_string(itemByPosition.begin()->first) + ":";
        for (const auto& [place, idx] : itemByPosition) text += " " + std::to_string(idx);
        return text;
    }
    void Drag(float offset) {
        finger.Press(host::Finger::GetCenter(view->GetNode()));
        finger.MoveBy({offset, 0}, 0);
        finger.Release();
    }
    Vector2 GetScrollPosition() const {
        return host::RectTransform::Of(view->GetNode().Find("Container"))->AnchoredPosition();
    }

    ItemSource& names = *host::CreateNode<ItemSource>("Names").Get<ItemSource>();
    LoopView* view;
    std::optional<int> clickedIndex;
    host::Finger finger;
};

TEST_F(Carousel, ItemsWrapAroundOnBothSides) {
    EXPECT_EQ(GetVisibleItems(), "-4: 2 0 1 2 0 1 2 0 1");
    EXPECT_EQ(view->CurrentItems().front()->RectTran().AnchoredPosition(), Vector2(-480, 0));
    EXPECT_EQ(host::RectTransform::Of(view->GetNode().Find("Container"))->Width(), 1080);
    EXPECT_EQ(CreateView(600)->CurrentItems().size(), 7u);
}

TEST_F(Carousel, DragSnapsToNearestItem) {
    const struct {
        float offset;
        int mid;
    } cases[] = {{1.2f * 120, 1}, {-0.35f * 120, 0}, {-0.25f * 120, 0}, {-2.9f * 120, -3}};
    for (const auto& [offset, mid] : cases) {
        Drag(offset);
        app.RunFor(0.6);
        EXPECT_EQ(view->MidIdx(), mid) << offset;
        EXPECT_EQ(GetScrollPosition(), Vector2(mid * 120, 0));
        EXPECT_EQ(view->CurrentItems().size(), 9u);
    }
    EXPECT_EQ(names.scrollEndCount, 4);
    EXPECT_EQ(GetVisibleItems(), "-1: 2 0 1 2 0 1 2 0 1");
    EXPECT_EQ(view->DataMidIdx(), 0);
    const host::Node& strip = *view->GetNode().Find("Container");
    EXPECT_EQ(strip.Child(strip.ChildCount() - 1).Name(), "3") << "the middle item is drawn on top";
    EXPECT_FALSE(clickedIndex);

    auto& input = Service<host::Input>();
    input.Move(host::Finger::GetCenter(view->GetNode()));
    for (const int mid : {-4, -3}) {
        input.Scroll({0, mid == -4 ? -1 : 1});
        app.RunFor(1);
        EXPECT_EQ(view->MidIdx(), mid);
    }
    EXPECT_FALSE(clickedIndex) << "scrolling isn't a click";

    view->ScrollToDataIdx(2);
    app.RunFor(0.6);
    EXPECT_EQ(view->MidIdx(), -5);
    EXPECT_EQ(view->DataMidIdx(), 2);
    Drag(19);
    EXPECT_EQ(clickedIndex, 2);
}

TEST_F(Carousel, EmptyCarouselIgnoresInput) {
    names.count = 0;
    view->ReloadData(true);
    Drag(200);
    Drag(0);
    view->ScrollToIdx(3);
    app.RunFor(1);
    EXPECT_FALSE(clickedIndex);
    EXPECT_EQ(names.scrollEndCount, 0);
    EXPECT_EQ(GetScrollPosition(), Vector2(0, 0));
}

}  // namespace
}  // namespace ruvo
