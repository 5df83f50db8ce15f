#include "app/Components.h"
#include "app/waiting/Components.h"
#include "tests/host_ui/Fixture.h"
#include "ui/lists/VExpandGridView.h"

namespace ruvo {
namespace {

/// A data source whose rows all expand by the same height.
struct TestExpandable : host::Component, VExpandGridViewDelegate {
    void OnClickExpandView(VExpandGridView&, int idx, int inneridx) override {
        clicks.emplace_back(idx, inneridx);
    }
    float ExpandViewInnerContentHeight(VExpandGridView&, int) override { return innerHeight; }
    int numberOfItems(VExpandGridView&) override { return count; }
    VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int) override {
        return list.AcquireCell<VExpandableCell>("Row");
    }

    int count = 3;
    float innerHeight = 50;
    std::vector<std::pair<int, int>> clicks;
};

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
        list->ReloadData(true);
        app.RunFor(0.5);
    }
    std::vector<float> GetRowPositions() const {
        std::vector<float> positions;
        for (int i = 0; i < data.count; ++i) {
            const auto* const cell = list->GetCell(i);
            if (cell) positions.push_back(cell->rectTransform().AnchoredPosition().y);
        }
        return positions;
    }
    void Tap(int idx) { finger.Tap(list->GetCell(idx)->GetNode()); }
    host::RectTransform& Content() const { return *host::RectTransform::Of(node->Find("Content")); }

    TestExpandable& data = *host::CreateNode<TestExpandable>("Data").Get<TestExpandable>();
    host::Node* node;
    VExpandGridView* list;
    host::Finger finger;
};

using Floats = std::vector<float>;

TEST_F(ExpandableLists, ExpandedRowPushesOthersDown) {
    EXPECT_EQ(GetRowPositions(), (Floats{0, -110, -220}));
    EXPECT_EQ(Content().Height(), 350);
    Tap(0);
    EXPECT_GT(GetRowPositions().back(), -270);
    // Only one row expands at a time, but each tap is reported.
    Tap(1);
    EXPECT_FALSE(list->IsExpanded(1));
    EXPECT_EQ(data.clicks, (std::vector<std::pair<int, int>>{{0, -1}, {1, -1}}));
    app.RunFor(0.5);
    EXPECT_EQ(GetRowPositions(), (Floats{0, -160, -270}));
    EXPECT_EQ(Content().Height(), 400);
    const auto& innerTransform =
        *host::RectTransform::Of(list->GetCell(0)->GetNode().Find("Inner"));
    EXPECT_TRUE(innerTransform.GetNode().IsActive());
    EXPECT_EQ(innerTransform.Height(), 200);

    Tap(2);
    app.RunFor(0.5);
    EXPECT_TRUE(!list->IsExpanded(0) && list->IsExpanded(2));
    EXPECT_FALSE(innerTransform.GetNode().IsActive());
    EXPECT_EQ(GetRowPositions(), (Floats{0, -110, -220}));

    // A reload during the animation closes all rows and unlocks the list.
    Tap(0);
    Reload();
    EXPECT_EQ(GetRowPositions(), (Floats{0, -110, -220}));
    Tap(0);
    EXPECT_TRUE(list->IsExpanded(0));
}

TEST_F(ExpandableLists, ScrollingEndsAtTheLastRow) {
    list->ScrollToIdx(2);
    app.RunFor(0.5);
    EXPECT_EQ(Content().AnchoredPosition().y, 0) << "the content is shorter than the view";
    data.count = 100;
    Reload();
    EXPECT_EQ(GetRowPositions().size(), 5u);
    list->ScrollToIdx(20);
    app.RunFor(0.5);
    EXPECT_EQ(Content().AnchoredPosition().y, 2200);
    EXPECT_EQ(GetRowPositions(), (Floats{-2200, -2310, -2420, -2530, -2640}));
    list->ScrollToIdx(99);
    app.RunFor(0.5);
    EXPECT_EQ(Content().AnchoredPosition().y, 99 * 110 + 100 - 500);
    EXPECT_EQ(Content().GetNode().ChildCount(), 6);
}

}  // namespace
}  // namespace ruvo
