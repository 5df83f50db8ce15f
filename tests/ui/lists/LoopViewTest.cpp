#include "app/Components.h"
#include "host/device/Input.h"
#include "host/ui/Canvas.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/LoopView.h"

namespace ruvo {
namespace {

struct Carousel : host::TemplateFiles {
    struct Names : host::Component, ILoopViewDelegate {
        LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) override {
            LoopViewItem* cell = view.PopItem();
            if (!cell) cell = host::CreateNode<LoopViewItem>("cell").Get<LoopViewItem>();
            cell->SetIdx(dataIdx);
            return *cell;
        }
        int GetTotalCell() override { return count; }
        void OnScrollEnd(LoopView&) override { ++stops; }
        int count = 3;
        int stops = 0;
    };
    Carousel() {
        RegisterComponents();
        view = MakeView(700);
        view->OnClick = [this](int dataIdx) { clicked = dataIdx; };
    }
    LoopView* MakeView(float width) {
        host::Node& node = Load(
            R"({ "is": "carousel", "LoopView": { "cellSize": [100, 80], "padding": [20, 0] } })");
        host::RectTransform::Of(&node)->SetSize({width, 100});
        auto& made = *node.Get<LoopView>();
        made.SetDelegate(&names);
        made.ReloadData(true);
        return &made;
    }
    std::string Shown() const {
        std::map<int, int> shown;
        for (const auto& cell : view->CurrentItems()) shown[cell->PosOffset()] = cell->idx();
        std::string text = std::to_string(shown.begin()->first) + ":";
        for (const auto& [place, idx] : shown) text += " " + std::to_string(idx);
        return text;
    }
    void Drag(float way) {
        finger.Press(host::Finger::GetCenter(view->GetNode()));
        finger.MoveBy({way, 0}, 0);
        finger.Release();
    }
    Vector2 Place() const {
        return host::RectTransform::Of(view->GetNode().Find("Container"))->AnchoredPosition();
    }

    Names& names = *host::CreateNode<Names>("Names").Get<Names>();
    LoopView* view;
    std::optional<int> clicked;
    host::Finger finger;
};

TEST_F(Carousel, ItemsWrapAroundOnBothSides) {
    EXPECT_EQ(Shown(), "-4: 2 0 1 2 0 1 2 0 1");
    EXPECT_EQ(view->CurrentItems().front()->RectTran().AnchoredPosition(), Vector2(-480, 0));
    EXPECT_EQ(host::RectTransform::Of(view->GetNode().Find("Container"))->Width(), 1080);
    EXPECT_EQ(MakeView(600)->CurrentItems().size(), 7u);
}

TEST_F(Carousel, DragSnapsToACell) {
    const struct {
        float way;
        int mid;
    } cases[] = {{1.2f * 120, 1}, {-0.35f * 120, 0}, {-0.25f * 120, 0}, {-2.9f * 120, -3}};
    for (const auto& [way, mid] : cases) {
        Drag(way);
        app.RunFor(0.6);
        EXPECT_EQ(view->MidIdx(), mid) << way;
        EXPECT_EQ(Place(), Vector2(mid * 120, 0));
        EXPECT_EQ(view->CurrentItems().size(), 9u);
    }
    EXPECT_EQ(names.stops, 4);
    EXPECT_EQ(Shown(), "-1: 2 0 1 2 0 1 2 0 1");
    EXPECT_EQ(view->DataMidIdx(), 0);
    const host::Node& strip = *view->GetNode().Find("Container");
    EXPECT_EQ(strip.Child(strip.ChildCount() - 1).Name(), "3") << "the middle item is drawn on top";
    EXPECT_FALSE(clicked);

    auto& input = Service<host::Input>();
    input.Move(host::Finger::GetCenter(view->GetNode()));
    for (const int mid : {-4, -3}) {
        input.Scroll({0, mid == -4 ? -1 : 1});
        app.RunFor(1);
        EXPECT_EQ(view->MidIdx(), mid);
    }
    EXPECT_FALSE(clicked) << "scrolling isn't a click";

    view->ScrollToDataIdx(2);
    app.RunFor(0.6);
    EXPECT_EQ(view->MidIdx(), -5);
    EXPECT_EQ(view->DataMidIdx(), 2);
    Drag(19);
    EXPECT_EQ(clicked, 2);
}

TEST_F(Carousel, EmptyCarouselIgnoresInput) {
    names.count = 0;
    view->ReloadData(true);
    Drag(200);
    Drag(0);
    view->ScrollToIdx(3);
    app.RunFor(1);
    EXPECT_FALSE(clicked);
    EXPECT_EQ(names.stops, 0);
    EXPECT_EQ(Place(), Vector2(0, 0));
}

}  // namespace
}  // namespace ruvo
