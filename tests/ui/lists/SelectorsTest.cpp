#include <gmock/gmock.h>

#include "app/Components.h"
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

    PageDots() { control.SetControlDelegate(&recorder); }
    void Select(int page) {
        constexpr bool silently = false;
        control.SetDotEnable(page, silently);
        app.AdvanceFrame();
    }
    void Tap(const std::string& path) {
        finger.Tap("Canvas/pageDots/" + path);
        app.AdvanceFrame();
    }
    static std::string GetLabel(const host::Toggle& dot) {
        return dot.GetNode().Find("UIText")->Get<UIText>()->GetText();
    }
    std::vector<std::string> GetVisibleDots() const {
        std::vector<std::string> labels;
        for (const auto* const dot : control.GetNode().GetAllInChildren<host::Toggle>()) {
            const host::Node& node = dot->GetNode();
            const bool isVisible = node.IsActive() && node.Get<host::CanvasGroup>()->Alpha() > 0;
            if (isVisible) labels.push_back(GetLabel(*dot));
        }
        return labels;
    }
    std::vector<std::string> GetSelectedDots() const {
        std::vector<std::string> labels;
        for (const auto* const dot : control.GetNode().GetAllInChildren<host::Toggle>()) {
            if (dot->IsOn()) labels.push_back(GetLabel(*dot));
        }
        return labels;
    }

    PageRecorder& recorder = *host::CreateNode<PageRecorder>("Reader").Get<PageRecorder>();
    SlideControl& control = Create<SlideControl>("pageDots");
};

TEST_F(PageDots, ShowGroupOfFivePages) {
    control.InitSlideControl(12);
    EXPECT_THAT(GetVisibleDots(), ElementsAre("1", "2", "3", "4", "5"));
    Select(7);
    EXPECT_THAT(GetVisibleDots(), ElementsAre("6", "7", "8", "9", "10"));
    Select(11);
    EXPECT_THAT(GetVisibleDots(), ElementsAre("11", "12"));
}

TEST_F(PageDots, HighlightSelectedPage) {
    control.InitSlideControl(12);
    EXPECT_THAT(GetSelectedDots(), IsEmpty());
    Select(1);
    EXPECT_THAT(GetSelectedDots(), ElementsAre("2"));
    Select(7);
    EXPECT_THAT(GetSelectedDots(), ElementsAre("8"));
}

TEST_F(PageDots, AreReplacedWithTheirPages) {
    control.InitSlideControl(12);
    Select(7);
    control.InitSlideControl(2);
    EXPECT_THAT(GetVisibleDots(), ElementsAre("1", "2"));
    EXPECT_THAT(GetSelectedDots(), IsEmpty());
}

TEST_F(PageDots, HaveArrowsOnlyForSeveralPages) {
    const host::Node& previousButton = *control.GetNode().Find("btnPre");
    const host::Node& nextButton = *control.GetNode().Find("btnNext");
    control.InitSlideControl(2);
    EXPECT_TRUE(previousButton.IsActive());
    EXPECT_TRUE(nextButton.IsActive());
    control.InitSlideControl(1);
    EXPECT_FALSE(previousButton.IsActive());
    EXPECT_FALSE(nextButton.IsActive());
}

TEST_F(PageDots, SinglePageHasDot) {
    control.InitSlideControl(1);
    EXPECT_THAT(GetVisibleDots(), ElementsAre("1"));
}

TEST_F(PageDots, IgnoreSelectionWhileThereAreNoPages) {
    Select(1);
    EXPECT_THAT(recorder.pages, IsEmpty());
}

TEST_F(PageDots, ReportOnlyChanges) {
    control.InitSlideControl(12);
    Select(3);
    Select(3);
    Select(4);
    EXPECT_THAT(recorder.pages, ElementsAre(3, 4));
}

TEST_F(PageDots, ReportFirstPageWhenItIsSelected) {
    control.InitSlideControl(12);
    Select(0);
    EXPECT_THAT(recorder.pages, ElementsAre(0));
}

TEST_F(PageDots, ReportPageWithSameDotInNextGroup) {
    control.InitSlideControl(12);
    constexpr int groupSize = 5;
    Select(1);
    Select(1 + groupSize);
    EXPECT_THAT(recorder.pages, ElementsAre(1, 1 + groupSize));
}

TEST_F(PageDots, CanBeSelectedSilently) {
    control.InitSlideControl(12);
    constexpr bool silently = true;
    control.SetDotEnable(6, silently);
    app.AdvanceFrame();
    EXPECT_THAT(GetSelectedDots(), ElementsAre("7"));
    EXPECT_THAT(recorder.pages, IsEmpty());
}

TEST_F(PageDots, ArrowsWrapAround) {
    constexpr int firstPage = 0, lastPage = 11;
    control.InitSlideControl(12);
    Tap("btnPre");
    Tap("btnNext");
    EXPECT_THAT(recorder.pages, ElementsAre(lastPage, firstPage));
}

TEST_F(PageDots, TappedDotSelectsItsPage) {
    control.InitSlideControl(12);
    Select(6);
    Tap("Dots/9");
    EXPECT_THAT(recorder.pages, ElementsAre(6, 8));
}

/// A fixture with a slider that selects a range of values.
struct RangeSliders : Selectors {
    RangeSliders() {
        constexpr float handleWidth = 74;
        host::RectTransform::Of(&range.GetNode())
            ->SetSize({(max - min) * unitsPerValue + 2 * handleWidth, 72});
        range.SetTotalL(min);
        range.SetTotalR(max);
        range.Init();
        range.onValueChanged = [this](UITwoHandleSlider&) { ++changeCount; };
    }
    void DragLeftHandle(float distance) {
        finger.Press("Canvas/rangeSlider/Container/LeftHandle");
        finger.MoveBy({distance, 0});
        finger.Release();
    }

    static constexpr float min = 2, max = 12;
    /// The distance between two neighbouring values.
    static constexpr float unitsPerValue = 20;
    UITwoHandleSlider& range = Create<UITwoHandleSlider>("rangeSlider");
    int changeCount = 0;
};

TEST_F(RangeSliders, BoundsAreRounded) {
    range.SetValueL(4.6f);
    EXPECT_EQ(range.ValueL(), 5);
    range.SetValueR(8.4f);
    EXPECT_EQ(range.ValueR(), 8);
}

TEST_F(RangeSliders, LowerBoundCannotExceedUpperOne) {
    range.SetValueR(6);
    range.SetValueL(7);
    EXPECT_EQ(range.ValueL(), 6);
}

TEST_F(RangeSliders, UpperBoundCannotFallBelowLowerOne) {
    range.SetValueL(4);
    range.SetValueR(3);
    EXPECT_EQ(range.ValueR(), 4);
}

TEST_F(RangeSliders, ReportChangesOfBothBounds) {
    range.SetValueL(3);
    EXPECT_EQ(changeCount, 1);
    range.SetValueR(6);
    EXPECT_EQ(changeCount, 2);
}

TEST_F(RangeSliders, LeftHandleStartsAtLeftEnd) {
    const host::Node& handle = *range.GetNode().Find("Container/LeftHandle");
    constexpr float width = (max - min) * unitsPerValue;
    EXPECT_EQ(host::RectTransform::Of(&handle)->AnchoredPosition().x, -width / 2);
}

TEST_F(RangeSliders, DraggedHandleChangesOnlyItsBound) {
    DragLeftHandle(5 * unitsPerValue);
    EXPECT_EQ(range.ValueL(), min + 5);
    EXPECT_EQ(range.ValueR(), max);
}

TEST_F(RangeSliders, HandleStopsAtEndOfRange) {
    range.SetValueL(min + 5);
    DragLeftHandle(-10 * unitsPerValue);
    EXPECT_EQ(range.ValueL(), min);
}

TEST_F(RangeSliders, RangeOfSingleValueReportsNoChange) {
    range.SetTotalR(min);
    range.Init();
    EXPECT_EQ(changeCount, 0);
}

TEST_F(Selectors, NewValueSliderShowsZero) {
    const host::Node& valueSlider = Create<ValueSlider>("valueSlider").GetNode();
    EXPECT_EQ(valueSlider.Find("Text")->Get<UIText>()->GetText(), "0");
}

TEST_F(Selectors, ValueSliderRoundsHalvesToEvenNumbers) {
    const host::Node& valueSlider = Create<ValueSlider>("valueSlider").GetNode();
    const auto& text = *valueSlider.Find("Text")->Get<UIText>();
    auto& slider = *valueSlider.Find("Slider")->Get<host::Slider>();
    slider.SetValue(41.5f);
    EXPECT_EQ(text.GetText(), "42");
    slider.SetValue(42.5f);
    EXPECT_EQ(text.GetText(), "42");
}

TEST_F(Selectors, NewMaximumLimitsValueOfSlider) {
    auto& slider = Create<ValueSlider>("valueSlider");
    slider.GetNode().Find("Slider")->Get<host::Slider>()->SetValue(42);
    slider.SetMaxValue(10);
    EXPECT_EQ(slider.Value(), 10);
}

TEST_F(Selectors, SettingSliderShowsPercentage) {
    const host::Node& slider = Create<SettingSlider>("settingSlider").GetNode();
    const auto& text = *slider.Find("Handle Slide Area/Handle/UIText")->Get<UIText>();
    EXPECT_EQ(text.GetText(), "50");
    slider.Get<host::Slider>()->SetValue(0.35f);
    EXPECT_EQ(text.GetText(), "35");
}

/// A fixture with a selector that still has no options.
struct OptionSelector : Selectors {
    OptionSelector() {
        selector.OnChangedSelection = [this](int index) { selectedIndex = index; };
    }
    std::string GetText() const {
        return selector.GetNode().Find("Current")->Get<UIText>()->GetText();
    }
    UIRepeatSelector& selector = Create<UIRepeatSelector>("selector");
    std::optional<int> selectedIndex;
};

TEST_F(OptionSelector, ArrowsWrapAround) {
    selector.SetData({"Open", "Ask", "Closed"}, 0);
    EXPECT_EQ(GetText(), "Open");
    finger.Tap("Canvas/selector/btnL");
    EXPECT_EQ(GetText(), "Closed");
    EXPECT_EQ(selectedIndex, 2);
    finger.Tap("Canvas/selector/btnR");
    EXPECT_EQ(GetText(), "Open");
    EXPECT_EQ(selectedIndex, 0);
}

TEST_F(OptionSelector, IgnoresArrowsWithoutOptions) {
    finger.Tap("Canvas/selector/btnR");
    EXPECT_EQ(selectedIndex, std::nullopt);
}

}  // namespace
}  // namespace ruvo
