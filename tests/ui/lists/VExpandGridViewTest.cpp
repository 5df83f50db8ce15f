#include <gmock/gmock.h>

#include "app/Components.h"
#include "app/waiting/Components.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/VExpandGridView.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::Pair;

/// A data source whose rows all expand by 50 units.
struct TestExpandable : host::Component, VExpandGridViewDelegate {
    void OnClickExpandView(VExpandGridView&, int idx, int inneridx) override {
        clicks.emplace_back(idx, inneridx);
    }
    float ExpandViewInnerContentHeight(VExpandGridView&, int) override { return 50; }
    int numberOfItems(VExpandGridView&) override { return count; }
    VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int) override {
        return list.AcquireCell<VExpandableCell>("Row");
    }

    int count = 3;
    /// The row and the item inside it, or -1 for the row itself.
    std::vector<std::pair<int, int>> clicks;
};

/// A fixture with a list of three rows. They are 100 units high, with gaps of 10.
struct ExpandableLists : host::TemplateFiles {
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
        Reload();
    }
    void Reload() {
        constexpr bool resetPosition = true;
        list->ReloadData(resetPosition);
        FinishAnimation();
    }
    void FinishAnimation() { app.RunFor(0.5); }
    /// Returns the tops of all rows that have a cell. The y-axis points up.
    std::vector<float> GetRowPositions() const {
        std::vector<float> positions;
        for (int i = 0; i < data.count; ++i) {
            const auto* const cell = list->GetCell(i);
            if (cell) positions.push_back(cell->rectTransform().AnchoredPosition().y);
        }
        return positions;
    }
    void Tap(int idx) { finger.Tap(list->GetCell(idx)->GetNode()); }
    /// Returns the area inside a row that is only visible while the row is expanded.
    const host::Node& GetInnerArea(int idx) const {
        return *list->GetCell(idx)->GetNode().Find("Inner");
    }
    void ScrollToRow(int idx) {
        list->ScrollToIdx(idx);
        FinishAnimation();
    }
    host::RectTransform& Content() const { return *host::RectTransform::Of(node->Find("Content")); }

    TestExpandable& data = *host::CreateNode<TestExpandable>("Data").Get<TestExpandable>();
    host::Node* node;
    VExpandGridView* list;
    host::Finger finger;
};

TEST_F(ExpandableLists, ExpandedRowPushesOthersDown) {
    EXPECT_THAT(GetRowPositions(), ElementsAre(0, -110, -220));
    const float initialHeight = Content().Height();
    EXPECT_EQ(initialHeight, 3 * 110 + 20);

    Tap(0);
    EXPECT_GT(GetRowPositions().back(), -220 - 50) << "the rows move gradually";
    FinishAnimation();
    EXPECT_THAT(GetRowPositions(), ElementsAre(0, -110 - 50, -220 - 50));
    EXPECT_EQ(Content().Height(), initialHeight + 50);
    EXPECT_TRUE(GetInnerArea(0).IsActive());
    EXPECT_EQ(host::RectTransform::Of(&GetInnerArea(0))->Height(), 200)
        << "the template specifies this height";
}

TEST_F(ExpandableLists, ExpandingRowClosesPreviousOne) {
    Tap(0);
    FinishAnimation();
    Tap(2);
    FinishAnimation();
    EXPECT_FALSE(list->IsExpanded(0));
    EXPECT_FALSE(GetInnerArea(0).IsActive());
    EXPECT_TRUE(list->IsExpanded(2));
    EXPECT_THAT(GetRowPositions(), ElementsAre(0, -110, -220));
}

TEST_F(ExpandableLists, TapDuringAnimationIsOnlyReported) {
    Tap(0);
    Tap(1);
    EXPECT_FALSE(list->IsExpanded(1));
    constexpr int rowItself = -1;
    EXPECT_THAT(data.clicks, ElementsAre(Pair(0, rowItself), Pair(1, rowItself)));

    FinishAnimation();
    EXPECT_TRUE(GetInnerArea(0).IsActive());
    EXPECT_THAT(GetRowPositions(), ElementsAre(0, -110 - 50, -220 - 50));
}

TEST_F(ExpandableLists, ReloadDuringAnimationClosesAllRows) {
    Tap(0);
    Reload();
    EXPECT_THAT(GetRowPositions(), ElementsAre(0, -110, -220));
    Tap(0);
    EXPECT_TRUE(list->IsExpanded(0));
}

TEST_F(ExpandableLists, ShortListDoesNotScroll) {
    ScrollToRow(2);
    EXPECT_EQ(Content().AnchoredPosition().y, 0);
}

TEST_F(ExpandableLists, ScrollingEndsAtTheLastRow) {
    data.count = 100;
    Reload();
    EXPECT_EQ(GetRowPositions().size(), 5u) << "only visible rows have cells";
    ScrollToRow(20);
    EXPECT_EQ(Content().AnchoredPosition().y, 20 * 110);
    EXPECT_THAT(GetRowPositions(), ElementsAre(-2200, -2310, -2420, -2530, -2640));
    ScrollToRow(99);
    constexpr float lastRowEnd = 99 * 110 + 100, viewHeight = 500;
    EXPECT_EQ(Content().AnchoredPosition().y, lastRowEnd - viewHeight);
    EXPECT_EQ(Content().GetNode().ChildCount(), 6) << "cells are reused";
}

}  // namespace
}  // namespace ruvo
