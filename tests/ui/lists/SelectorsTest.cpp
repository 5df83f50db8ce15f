#include <gmock/gmock.h>

#include "app/Components.h"
#include "host/ui/Tweens.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/SlideControl.h"
#include "ui/lists/UIRepeatSelector.h"
#include "ui/lists/UITwoHandleSlider.h"
#include "ui/lists/ValueSlider.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Selectors : host::UiTest {
    Selectors() { RegisterComponents(); }
    template <class T>
    T& Create(const char* piece) {
        return *host::CreateFromTemplate(std::string("Pieces/") + piece, &canvas).Get<T>();
    }
    host::Finger finger;
};

/// A fixture with a page control. Pages are numbered from 0, but their dots from 1.
struct PageDots : Selectors {
    struct PageRecorder : host::Component, ISlideControlDelegate {
        void slideControlDidChanged(int page) override { pages.push_back(page); }
        std::vector<int> pages;
    };
    /// Arguments for `SlideControl::SetDotEnable`.
    static constexpr bool silently = true, withReport = false;

    PageDots() { dots.SetControlDelegate(&pageRecorder); }
    /// Returns the numbers of the visible dots, with the selected one in brackets.
    std::string GetVisibleDots() {
        app.AdvanceFrame();
        std::string text;
        const host::Node& group = *dots.GetNode().Find("Dots");
        for (int i = 0; i < group.ChildCount(); ++i) {
            const host::Node& dot = group.Child(i);
            if (!dot.IsActive() || dot.Get<host::CanvasGroup>()->Alpha() == 0) continue;
            EXPECT_EQ(dot.Find("UIText")->Get<UIText>()->GetText(), dot.Name());
            if (!text.empty()) text += ' ';
            text += dot.Get<host::Toggle>()->IsOn() ? "[" + dot.Name() + "]" : dot.Name();
        }
        return text;
    }
    std::vector<int> TakeReportedPages() {
        app.AdvanceFrame();
        return std::exchange(pageRecorder.pages, {});
    }
    // These functions return the pages that are reported.
    std::vector<int> Select(int page) {
        dots.SetDotEnable(page, withReport);
        return TakeReportedPages();
    }
    std::vector<int> Tap(const char* path) {
        finger.Tap(*dots.GetNode().Find(path));
        return TakeReportedPages();
    }

    PageRecorder& pageRecorder = *host::CreateNode<PageRecorder>("Reader").Get<PageRecorder>();
    SlideControl& dots = Create<SlideControl>("pageDots");
};

TEST_F(PageDots, ShowPagesInGroupsOfFive) {
    dots.InitSlideControl(12);
    EXPECT_EQ(GetVisibleDots(), "1 2 3 4 5");
    dots.SetDotEnable(7, silently);
    EXPECT_EQ(GetVisibleDots(), "6 7 [8] 9 10");
    dots.SetDotEnable(11, silently);
    EXPECT_EQ(GetVisibleDots(), "11 [12]");
    EXPECT_THAT(TakeReportedPages(), IsEmpty());

    dots.InitSlideControl(2);
    EXPECT_EQ(GetVisibleDots(), "1 2") << "new pages replace all dots";
}

TEST_F(PageDots, SinglePageHasNoArrows) {
    const host::Node& nextButton = *dots.GetNode().Find("btnNext");
    dots.InitSlideControl(2);
    EXPECT_TRUE(nextButton.IsActive());
    dots.InitSlideControl(1);
    EXPECT_FALSE(nextButton.IsActive());
    EXPECT_EQ(GetVisibleDots(), "1");
}

TEST_F(PageDots, ReportEachChangeOnce) {
    EXPECT_THAT(Select(1), IsEmpty()) << "there are no pages yet";
    dots.InitSlideControl(12);
    EXPECT_THAT(Select(0), ElementsAre(0));
    EXPECT_THAT(Select(5), ElementsAre(5)) << "the same dot, but in another group";
    EXPECT_THAT(Select(5), IsEmpty()) << "the page hasn't changed";
}

TEST_F(PageDots, ArrowsWrapAround) {
    dots.InitSlideControl(12);
    EXPECT_THAT(Tap("btnPre"), ElementsAre(11));
    EXPECT_THAT(Tap("btnNext"), ElementsAre(0));
}

TEST_F(PageDots, TappedDotSelectsItsPage) {
    dots.InitSlideControl(12);
    dots.SetDotEnable(6, silently);
    EXPECT_THAT(TakeReportedPages(), IsEmpty());
    EXPECT_THAT(Tap("Dots/9"), ElementsAre(8));
}

struct RangeSliders : Selectors {
    RangeSliders() {
        range.onValueChanged = [this](UITwoHandleSlider&) { ++changeCount; };
    }
    UITwoHandleSlider& range = Create<UITwoHandleSlider>("rangeSlider");
    int changeCount = 0;
};

TEST_F(RangeSliders, BoundsAreIntegersThatCannotCross) {
    range.SetValueR(6);
    range.SetValueL(7.6f);
    EXPECT_EQ(range.ValueL(), 6);
    range.SetValueL(2.6f);
    range.SetValueR(2.4f);
    EXPECT_EQ(range.ValueR(), 3);
    EXPECT_EQ(changeCount, 4) << "each call reports a change";
}

TEST_F(RangeSliders, DraggedHandleSelectsValue) {
    // The handles are 74 units wide. Between them are 200 units for ten values.
    host::RectTransform::Of(&range.GetNode())->SetSize({200 + 2 * 74, 72});
    range.SetTotalL(2);
    range.SetTotalR(12);
    range.Init();
    const host::Node& left = *range.GetNode().Find("Container/LeftHandle");
    EXPECT_EQ(host::RectTransform::Of(&left)->AnchoredPosition(), Vector2(-100, 0));

    finger.Press(host::Finger::GetCenter(left));
    finger.MoveBy({5 * 20, 0});
    EXPECT_EQ(range.ValueL(), 2 + 5);
    finger.MoveBy({-300, 0});
    finger.Release();
    EXPECT_EQ(range.ValueL(), 2);
    EXPECT_EQ(range.ValueR(), 12);
}

TEST_F(RangeSliders, RangeOfOneValueReportsNoChange) {
    range.SetTotalL(2);
    range.SetTotalR(2);
    range.Init();
    EXPECT_EQ(changeCount, 0);
}

TEST_F(Selectors, ValueSliderShowsRoundedValue) {
    auto& slider = Create<ValueSlider>("valueSlider");
    const auto& text = *slider.GetNode().Find("Text")->Get<UIText>();
    EXPECT_EQ(text.GetText(), "0");
    slider.GetNode().Find("Slider")->Get<host::Slider>()->SetValue(42.5f);
    EXPECT_EQ(text.GetText(), "42") << "halves are rounded to even numbers";
    slider.SetMaxValue(10);
    EXPECT_EQ(slider.Value(), 10) << "the new maximum limits the value";
}

TEST_F(Selectors, SettingSliderShowsPercentage) {
    const host::Node& slider = Create<SettingSlider>("settingSlider").GetNode();
    const auto& text = *slider.Find("Handle Slide Area/Handle/UIText")->Get<UIText>();
    EXPECT_EQ(text.GetText(), "50");
    slider.Get<host::Slider>()->SetValue(0.35f);
    EXPECT_EQ(text.GetText(), "35");
}

TEST_F(Selectors, SelectionWrapsAround) {
    auto& selector = Create<UIRepeatSelector>("selector");
    std::optional<int> selectedIndex;
    selector.OnChangedSelection = [&](int index) { selectedIndex = index; };
    selector.OnChange(1);
    EXPECT_FALSE(selectedIndex) << "there are no options yet";
    selector.SetData({"Open", "Ask", "Closed"}, 0);
    finger.Tap(*selector.GetNode().Find("btnL"));
    EXPECT_EQ(selectedIndex, 2);
    EXPECT_EQ(selector.GetNode().Find("Current")->Get<UIText>()->GetText(), "Closed");
    finger.Tap(*selector.GetNode().Find("btnR"));
    EXPECT_EQ(selectedIndex, 0);
}

}  // namespace
}  // namespace ruvo
