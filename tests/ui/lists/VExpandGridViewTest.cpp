#include <gmock/gmock.h>

#include "app/Components.h"
#include "app/waiting/Components.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/VExpandGridView.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::Gt;
using testing::Lt;

struct TestExpandable : host::Component, VExpandGridViewDelegate {
    void OnClickExpandView(VExpandGridView&, int idx, int inneridx) override {
        constexpr int rowItself = -1;
        const std::string row = "row " + std::to_string(idx);
        clicks.push_back(inneridx == rowItself ? row : "inside " + row);
    }
    float ExpandViewInnerContentHeight(VExpandGridView&, int) override { return innerHeight; }
    int numberOfItems(VExpandGridView&) override { return count; }
    VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int) override {
        return list.AcquireCell<VExpandableCell>("Row");
    }

    /// The height that is added to an expanded row.
    static constexpr float innerHeight = 50;
    int count = 0;
    std::vector<std::string> clicks;
};

/// A fixture with an empty list whose rows expand when they are tapped.
struct ExpandableLists : host::TemplateFiles {
    static constexpr float viewHeight = 500, rowHeight = 100;
    /// The distance between the tops of two rows.
    static constexpr float rowStep = rowHeight + 10;
    static constexpr float innerHeight = TestExpandable::innerHeight;
    /// The space below the last row.
    static constexpr float endOffset = 20;

    ExpandableLists() {
        RegisterComponents();
        RegisterWaitingComponents();
        std::filesystem::copy_file("assets/builtin/Pieces/Look.json", folder / "Pieces/Look.json",
                                   std::filesystem::copy_options::overwrite_existing);
        Write("Row.json",
              R"({ "is": "expandableRow", "VExpandableCell": { "subContent": "Inner" } })");
        node = &Load(R"({ "is": "expandableList", "height": 500,
                          "VExpandGridView": { "endOffset": 20, "paddingY": 10, "rowHeight": 100 } })");
        list = node->Get<VExpandGridView>();
        list->SetDelegate(&data);
    }
    void ShowRows(int count) {
        data.count = count;
        constexpr bool resetPosition = true;
        list->ReloadData(resetPosition);
        app.AdvanceFrame();
    }
    void FinishAnimation() { app.RunFor(0.5); }
    void TapRow(int idx) { finger.Tap("Canvas/Test/Content/" + std::to_string(idx)); }
    void Expand(int idx) {
        TapRow(idx);
        FinishAnimation();
    }
    void ScrollToRow(int idx) {
        list->ScrollToIdx(idx);
        FinishAnimation();
    }
    /// Returns the tops of all visible rows, measured from the start of the list.
    std::vector<float> GetRowTops() const {
        std::vector<float> tops;
        for (int i = 0; i < data.count; ++i) {
            const auto* const cell = list->GetCell(i);
            if (cell) tops.push_back(-cell->rectTransform().AnchoredPosition().y);
        }
        return tops;
    }
    /// Returns the area inside a row that is only visible while the row is expanded.
    const host::Node& GetInnerArea(int idx) const {
        return *list->GetCell(idx)->GetNode().Find("Inner");
    }
    const host::RectTransform& GetContent() const {
        return *host::RectTransform::Of(node->Find("Content"));
    }
    float GetOffset() const { return GetContent().AnchoredPosition().y; }

    TestExpandable& data = *host::CreateNode<TestExpandable>("Data").Get<TestExpandable>();
    host::Node* node;
    VExpandGridView* list;
    host::Finger finger;
};

TEST_F(ExpandableLists, ExpandedRowPushesOthersDown) {
    ShowRows(3);
    EXPECT_THAT(GetRowTops(), ElementsAre(0, rowStep, 2 * rowStep));
    Expand(0);
    EXPECT_THAT(GetRowTops(), ElementsAre(0, rowStep + innerHeight, 2 * rowStep + innerHeight));
}

TEST_F(ExpandableLists, RowsMoveGradually) {
    ShowRows(2);
    TapRow(0);
    app.AdvanceFrame();
    EXPECT_THAT(GetRowTops(), ElementsAre(0, AllOf(Gt(rowStep), Lt(rowStep + innerHeight))));
}

TEST_F(ExpandableLists, ContentGrowsWithExpandedRow) {
    ShowRows(3);
    EXPECT_EQ(GetContent().Height(), 3 * rowStep + endOffset);
    Expand(0);
    EXPECT_EQ(GetContent().Height(), 3 * rowStep + endOffset + innerHeight);
}

TEST_F(ExpandableLists, OnlyExpandedRowShowsItsInnerArea) {
    ShowRows(2);
    EXPECT_FALSE(GetInnerArea(0).IsActive());
    Expand(0);
    EXPECT_TRUE(GetInnerArea(0).IsActive());
    Expand(1);
    EXPECT_FALSE(GetInnerArea(0).IsActive());
}

TEST_F(ExpandableLists, InnerAreaKeepsHeightOfItsTemplate) {
    ShowRows(1);
    Expand(0);
    constexpr float heightInTemplate = 200;
    EXPECT_EQ(host::RectTransform::Of(&GetInnerArea(0))->Height(), heightInTemplate);
}

TEST_F(ExpandableLists, ExpandingRowClosesPreviousOne) {
    ShowRows(3);
    Expand(0);
    EXPECT_TRUE(list->IsExpanded(0));
    Expand(1);
    EXPECT_FALSE(list->IsExpanded(0));
    EXPECT_TRUE(list->IsExpanded(1));
    EXPECT_THAT(GetRowTops(), ElementsAre(0, rowStep, 2 * rowStep + innerHeight));
}

TEST_F(ExpandableLists, TapDuringAnimationDoesNotExpandRow) {
    ShowRows(2);
    TapRow(0);
    TapRow(1);  // The first row is still expanding.
    FinishAnimation();
    EXPECT_TRUE(list->IsExpanded(0));
    EXPECT_FALSE(list->IsExpanded(1));
    EXPECT_THAT(GetRowTops(), ElementsAre(0, rowStep + innerHeight));
}

TEST_F(ExpandableLists, TapDuringAnimationIsReported) {
    ShowRows(2);
    TapRow(0);
    TapRow(1);
    EXPECT_THAT(data.clicks, ElementsAre("row 0", "row 1"));
}

TEST_F(ExpandableLists, ReloadDuringAnimationClosesAllRows) {
    ShowRows(2);
    TapRow(0);
    EXPECT_TRUE(list->IsExpanded(0));
    ShowRows(2);
    EXPECT_FALSE(list->IsExpanded(0));
    EXPECT_THAT(GetRowTops(), ElementsAre(0, rowStep));
}

TEST_F(ExpandableLists, RowCanBeExpandedRightAfterReload) {
    ShowRows(2);
    TapRow(0);
    ShowRows(2);
    TapRow(1);
    EXPECT_TRUE(list->IsExpanded(1));
}

TEST_F(ExpandableLists, ShortListDoesNotScroll) {
    ShowRows(3);
    ScrollToRow(2);
    EXPECT_EQ(GetOffset(), 0);
}

TEST_F(ExpandableLists, ScrollMovesRowToTop) {
    ShowRows(100);
    ScrollToRow(20);
    EXPECT_EQ(GetOffset(), 20 * rowStep);
}

TEST_F(ExpandableLists, ScrollingEndsAtLastRow) {
    ShowRows(100);
    ScrollToRow(99);
    EXPECT_EQ(GetOffset(), 99 * rowStep + rowHeight - viewHeight);
}

TEST_F(ExpandableLists, OnlyVisibleRowsHaveCells) {
    ShowRows(100);
    EXPECT_THAT(GetRowTops(), ElementsAre(0, rowStep, 2 * rowStep, 3 * rowStep, 4 * rowStep));
    ScrollToRow(20);
    EXPECT_THAT(GetRowTops(),
                ElementsAre(20 * rowStep, 21 * rowStep, 22 * rowStep, 23 * rowStep, 24 * rowStep));
}

TEST_F(ExpandableLists, CellsAreReusedWhileScrolling) {
    ShowRows(100);
    ScrollToRow(99);
    constexpr int maxVisibleRows = 6;
    EXPECT_EQ(GetContent().GetNode().ChildCount(), maxVisibleRows);
}

}  // namespace
}  // namespace ruvo
