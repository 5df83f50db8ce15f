#include "app/Components.h"
#include "host/ui/Tweens.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/SlideControl.h"
#include "ui/lists/UIRepeatSelector.h"
#include "ui/lists/UITwoHandleSlider.h"
#include "ui/lists/ValueSlider.h"

namespace ruvo {
namespace {

struct Selectors : host::UiTest {
    Selectors() { RegisterComponents(); }
    template <class T>
    T& Create(const char* piece) {
        return *host::CreateFromTemplate(std::string("Pieces/") + piece, &canvas).Get<T>();
    }
    host::Finger finger;
};

struct PageDots : Selectors {
    struct PageRecorder : host::Component, ISlideControlDelegate {
        void slideControlDidChanged(int page) override { pages.push_back(page); }
        std::vector<int> pages;
    };
    PageDots() { dots.SetControlDelegate(&pageRecorder); }
    /// Returns the numbers of the visible dots, with "!" after the selected one.
    std::string GetVisibleDots() {
        app.AdvanceFrame();
        std::string dotNames;
        const host::Node& group = *dots.GetNode().Find("Dots");
        for (int i = 0; i < group.ChildCount(); ++i) {
            const host::Node& dot = group.Child(i);
            if (!dot.IsActive() || dot.Get<host::CanvasGroup>()->Alpha() == 0) continue;
            EXPECT_EQ(dot.Find("UIText")->Get<UIText>()->GetText(), dot.Name());
            dotNames += dot.Name() + (dot.Get<host::Toggle>()->IsOn() ? "! " : " ");
        }
        return dotNames;
    }
    std::vector<int> TakeReportedPages() {
        app.AdvanceFrame();
        return std::exchange(pageRecorder.pages, {});
    }
    PageRecorder& pageRecorder = *host::CreateNode<PageRecorder>("Reader").Get<PageRecorder>();
    SlideControl& dots = Create<SlideControl>("pageDots");
};

TEST_F(PageDots, ShowPagesInGroupsOfFive) {
    dots.InitSlideControl(12);
    EXPECT_EQ(GetVisibleDots(), "1 2 3 4 5 ");
    dots.SetDotEnable(7, true);
    EXPECT_EQ(GetVisibleDots(), "6 7 8! 9 10 ");
    dots.SetDotEnable(11, true);
    EXPECT_EQ(GetVisibleDots(), "11 12! ");
    EXPECT_EQ(TakeReportedPages(), std::vector<int>());
    for (const int pages : {2, 1}) {
        dots.InitSlideControl(pages);
        EXPECT_EQ(GetVisibleDots(), pages == 2 ? "1 2 " : "1 ");
        EXPECT_EQ(dots.GetNode().Find("btnNext")->IsActive(), pages == 2)
            << "the button is hidden if there is only one page";
    }
}

TEST_F(PageDots, ReportEveryChangeUnlessSuppressed) {
    dots.SetDotEnable(1, false);
    EXPECT_EQ(TakeReportedPages(), std::vector<int>()) << "there are no pages yet";
    dots.InitSlideControl(12);
    dots.SetDotEnable(0, false);
    EXPECT_EQ(TakeReportedPages(), std::vector{0});
    finger.Tap(*dots.GetNode().Find("btnPre"));
    EXPECT_EQ(TakeReportedPages(), std::vector{11});
    finger.Tap(*dots.GetNode().Find("btnNext"));
    EXPECT_EQ(TakeReportedPages(), std::vector{0});
    dots.SetDotEnable(5, false);
    EXPECT_EQ(TakeReportedPages(), std::vector{5}) << "the same dot, but in another group";
    dots.SetDotEnable(5, false);
    EXPECT_EQ(TakeReportedPages(), std::vector<int>());
    dots.SetDotEnable(6, true);
    EXPECT_EQ(TakeReportedPages(), std::vector<int>());
    finger.Tap(*dots.GetNode().Find("Dots/9"));
    EXPECT_EQ(TakeReportedPages(), std::vector{8});
}

TEST_F(Selectors, RangeHandlesStayIntegerAndOrdered) {
    auto& range = Create<UITwoHandleSlider>("rangeSlider");
    int changes = 0;
    range.onValueChanged = [&](UITwoHandleSlider&) { ++changes; };
    range.SetValueR(6);
    range.SetValueL(7.6f);
    EXPECT_EQ(range.ValueL(), 6);
    range.SetValueL(3);
    range.SetValueR(2.4f);
    EXPECT_EQ(range.ValueR(), 3);
    EXPECT_EQ(changes, 4);

    host::RectTransform::Of(&range.GetNode())->SetSize({348, 72});
    range.SetTotalL(2);
    range.SetTotalR(12);
    range.Init();
    const host::Node& left = *range.GetNode().Find("Container/LeftHandle");
    EXPECT_EQ(host::RectTransform::Of(&left)->AnchoredPosition(), Vector2(-100, 0));
    finger.Press(host::Finger::GetCenter(left));
    finger.MoveBy({100, 0}, 0.1);
    EXPECT_EQ(range.ValueL(), 7);
    finger.MoveBy({-300, 0}, 0.1);
    finger.Release();
    EXPECT_EQ(range.ValueL(), 2);
    EXPECT_EQ(range.ValueR(), 12);

    range.SetTotalR(2);
    changes = 0;
    range.Init();
    EXPECT_EQ(changes, 0);
}

TEST_F(Selectors, SlidersShowTheirValues) {
    auto& value = Create<ValueSlider>("valueSlider");
    const auto& text = *value.GetNode().Find("Text")->Get<UIText>();
    EXPECT_EQ(text.GetText(), "0");
    value.GetNode().Find("Slider")->Get<host::Slider>()->SetValue(42.5f);
    EXPECT_EQ(text.GetText(), "42");
    value.SetMaxValue(10);
    EXPECT_EQ(value.Value(), 10);

    const host::Node& setting = Create<SettingSlider>("settingSlider").GetNode();
    const auto& count = *setting.Find("Handle Slide Area/Handle/UIText")->Get<UIText>();
    EXPECT_EQ(count.GetText(), "50");
    setting.Get<host::Slider>()->SetValue(0.35f);
    EXPECT_EQ(count.GetText(), "35");
}

TEST_F(Selectors, SelectionWrapsAround) {
    auto& selector = Create<UIRepeatSelector>("selector");
    int selectedIndex = -1;
    selector.OnChangedSelection = [&](int index) { selectedIndex = index; };
    selector.OnChange(1);
    EXPECT_EQ(selectedIndex, -1);
    selector.SetData({"Open", "Ask", "Closed"}, 0);
    finger.Tap(*selector.GetNode().Find("btnL"));
    EXPECT_EQ(selectedIndex, 2);
    EXPECT_EQ(selector.GetNode().Find("Current")->Get<UIText>()->GetText(), "Closed");
    finger.Tap(*selector.GetNode().Find("btnR"));
    EXPECT_EQ(selectedIndex, 0);
}

}  // namespace
}  // namespace ruvo
