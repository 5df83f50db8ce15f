#include <gmock/gmock.h>

#include <map>
#include <set>

#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "host/ui/SafeArea.h"
#include "host/ui/Text.h"
#include "host/ui/Tweens.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::_;
using testing::Each;
using testing::Pair;
using testing::SizeIs;

struct RectLayout : UiTest {
    /// Creates an object with the given components and returns its rectangle.
    template <class... Components>
    RectTransform& MakeRect(std::string name, Node* parent, Vector2 size) {
        return *RectTransform::Of(&MakeNode<Components...>(std::move(name), parent, size));
    }
    /// Creates an object that fills its parent.
    template <class... Components>
    RectTransform& MakeFillingRect(std::string name, Node* parent) {
        RectTransform& rect = MakeRect<Components...>(std::move(name), parent, {0, 0});
        rect.SetAnchors({0, 0}, {1, 1});
        return rect;
    }
};

TEST_F(RectLayout, CanvasScalesToReferenceHeight) {
    const RectTransform& page = MakeFillingRect("page", &canvas);
    Service<Screen>().Resize({1080, 1920});
    constexpr float width = 1254 * 1080 / 1920.0f;
    ExpectNear(page.Size(), {width, 1254});
    ExpectNear(page.LocalToScreen(), {1080 / 2, 1920 / 2});
    ExpectNear(page.ScreenToLocal({1080, 0}), {width / 2, -1254 / 2});

    Service<Screen>().Resize({1254, 1254});
    ExpectNear(page.Size(), {1254, 1254});
}

TEST_F(RectLayout, CanvasOnNarrowScreenBecomesTallerInsteadOfTooNarrow) {
    const RectTransform& page = MakeFillingRect("page", &canvas);
    Service<Screen>().Resize({1080, 2520});
    constexpr float minWidth = 0.82f * 704;
    ExpectNear(page.Size(), {minWidth, minWidth * 2520 / 1080});
}

/// A fixture with a rectangle at the top edge of its parent, which measures 200 × 100. The
/// rectangle is 50 units wider than its parent, and its pivot is its top-left corner.
struct StretchedRect : RectLayout {
    StretchedRect() {
        rect.SetAnchors({0, 1}, {1, 1});
        rect.SetPivot({0, 1});
    }

    /// The parent's edges, relative to its centre.
    static constexpr float left = -100;
    static constexpr float top = 50;
    Node& parent = MakeNode("parent", &canvas, {200, 100});
    RectTransform& rect = MakeRect("rect", &parent, {50, 20});
};

TEST_F(StretchedRect, SizeIncludesDistanceBetweenAnchors) {
    EXPECT_EQ(rect.Size(), Vector2(200 + 50, 20));
    rect.SetSize({100, 30});
    EXPECT_EQ(rect.SizeDelta(), Vector2(100 - 200, 30));
}

TEST_F(StretchedRect, PositionIsRelativeToAnchors) {
    rect.SetAnchoredPosition({10, -5});
    EXPECT_EQ(rect.OffsetMin(), Vector2(10, -5 - 20));
    EXPECT_EQ(rect.OffsetMax(), Vector2(10 + 50, -5));
    EXPECT_EQ(rect.LocalPosition(), Vector3(left + 10, top - 5, 0));
}

TEST_F(StretchedRect, MovingObjectChangesAnchoredPosition) {
    Transform& transform = rect.GetNode().transform;
    transform.SetPosition({left + 10, top - 5, 7});
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(10, -5));
    EXPECT_EQ(transform.Position().z, 7);
}

TEST_F(StretchedRect, SpanStartsAtParentsEdge) {
    constexpr int xAxis = 0;
    rect.SetSpan(xAxis, 30, 40);
    EXPECT_EQ(rect.GetRect().Width(), 40);
    EXPECT_EQ(rect.LocalPosition().x, left + 30);
}

TEST_F(RectLayout, ImageStaysInRectangleWhenPivotMoves) {
    RectTransform& rect = MakeRect<Image>("Image", &canvas, {40, 20});
    const auto getBottomLeft = [] {
        return Service<Canvases>().UpdateDrawList().vertices[0].position;
    };
    ExpectNear(getBottomLeft(), screenCenter - Vector2(20, 10));
    rect.SetPivot({0, 1});
    ExpectNear(getBottomLeft(), screenCenter - Vector2(0, 20));
}

TEST_F(RectLayout, SizeChangeIsReportedOnce) {
    struct Listener : Component, ResizeHandler {
        void OnSizeChanged() override { ++calls; }
        int calls = 0;
    };
    Node& node = MakeNode("node", &canvas, {10, 10});
    auto& listener = node.Add<Listener>();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(listener.calls, 1);

    // Changes in the same frame are reported together.
    RectTransform::Of(&node)->SetSizeDelta({20, 10});
    RectTransform::Of(&node)->SetSizeDelta({30, 10});
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(listener.calls, 2);
}

/// A fixture with a column that measures 200 × 300, and contains two rectangles of 50 × 40.
struct Columns : RectLayout {
    Columns() {
        group.SetSpacing(10);
        group.SetPadding({.left = 5, .top = 6, .right = 7, .bottom = 8});
    }

    /// The column's edges, relative to its centre.
    static constexpr float top = 150;
    static constexpr float bottom = -150;
    Node& column = MakeNode<VerticalGroup>("column", &canvas, {200, 300});
    VerticalGroup& group = *column.Get<VerticalGroup>();
    const RectTransform& first = MakeRect("first", &column, {50, 40});
    const RectTransform& second = MakeRect("second", &column, {50, 40});
};

TEST_F(Columns, StartAtTopUnlessAligned) {
    EXPECT_EQ(first.LocalPosition(), Vector3((5 - 7) / 2, top - 6 - 40 / 2, 0));
    constexpr float atBottom = 1;
    group.SetAlignment(atBottom);
    EXPECT_EQ(second.LocalPosition().y, bottom + 8 + 40 / 2);
}

TEST_F(Columns, StretchedChildFillsSpaceBesideActiveChildren) {
    const RectTransform& filler = MakeFillingRect("filler", &column);
    second.GetNode().SetActive(false);
    app.AdvanceFrame();
    EXPECT_EQ(filler.Size(), Vector2(200 - 5 - 7, 300 - 6 - 40 - 10 - 8));

    second.GetNode().SetActive(true);
    app.AdvanceFrame();
    EXPECT_EQ(filler.Size(), Vector2(200 - 5 - 7, 300 - 6 - 40 - 10 - 40 - 10 - 8));
}

TEST_F(RectLayout, GridFitsCellsIntoRows) {
    Node& grid = MakeNode<GridGroup>("grid", &canvas, {320, 300});
    for (int i = 0; i < 3; ++i) MakeNode("cell", &grid, {1, 1});
    const RectTransform& fourthCell = MakeRect("cell", &grid, {1, 1});
    app.AdvanceFrame();
    EXPECT_EQ(fourthCell.Size(), Vector2(100, 100));
    EXPECT_EQ(fourthCell.LocalPosition(), Vector3(-100, 0, 0))
        << "only three cells fit into the first row";
}

TEST_F(TemplateFiles, TextInRowKeepsSpecifiedWidth) {
    const Node& row = Load(R"({
        "size": [300, 50], "HorizontalGroup": {},
        "/Text": { "width": 200, "margin": 0, "Text": { "text": "An uncommonly long name" } }
    })");
    const RectTransform& text = *RectTransform::Of(row.Find("Text"));
    EXPECT_EQ(text.Width(), 200);
    EXPECT_EQ(text.LocalToScreen(), RectTransform::Of(&row)->LocalToScreen());
}

TEST_F(RectLayout, NestedGroupSizesAreCorrectImmediately) {
    RectTransform& column = MakeRect<VerticalGroup>("column", &canvas, {520, 100});
    column.GetNode().Get<VerticalGroup>()->SetPadding({.left = 10, .right = 10});
    RectTransform& innerGroup = MakeFillingRect<VerticalGroup>("inner", &column.GetNode());
    RectTransform& label = MakeRect<Text>("label", &innerGroup.GetNode(), {600, 10});
    label.SetAnchors({0, 0}, {1, 1});
    auto& text = *label.GetNode().Get<Text>();

    text.SetText("An egg that is kept warm hatches sooner, so give it a nest of its own today.");
    const float height = text.PreferredHeight();
    EXPECT_EQ(label.Width(), 520 - 10 - 10);
    EXPECT_EQ(label.Height(), height);
    const Vector2 screenPosition = label.LocalToScreen();

    app.AdvanceFrame();
    EXPECT_EQ(text.PreferredHeight(), height) << "the layout must not change later";
    EXPECT_EQ(label.LocalToScreen(), screenPosition);

    text.SetText("Short.");
    EXPECT_LT(innerGroup.Height(), height);
    column.SetSize({320, 100});
    EXPECT_EQ(label.Width(), 320 - 10 - 10);
}

TEST_F(RectLayout, SafeAreaAvoidsNotches) {
    auto& screen = Service<Screen>();
    // There are two pixels per canvas unit.
    screen.Resize({2 * 704, 2 * 1254});
    screen.SetSafeAreaInsets({.top = 100, .bottom = 40});
    RectTransform& page = MakeFillingRect("page", &canvas);
    page.GetNode().Add<SafeArea>();
    RectTransform& title = MakeRect("title", &canvas, {100, 50});
    title.SetAnchors({0.5f, 1}, {0.5f, 1});
    title.GetNode().Add<SafeArea>();
    EXPECT_EQ(page.OffsetMin(), Vector2(0, 20));
    EXPECT_EQ(page.OffsetMax(), Vector2(0, -50));
    EXPECT_EQ(title.AnchoredPosition(), Vector2(0, -50));
    EXPECT_EQ(Clone(page, &canvas).Height(), 1254 - 50 - 20) << "a copy isn't inset again";

    // Turns the device upside down.
    screen.SetSafeAreaInsets({.top = 40, .bottom = 100});
    EXPECT_EQ(page.OffsetMin(), Vector2(0, 50));
    EXPECT_EQ(title.AnchoredPosition(), Vector2(0, -20));
}

TEST_F(RectLayout, OnlyBackgroundsFillWideScreens) {
    auto& screen = Service<Screen>();
    screen.Resize({1254, 1254});
    screen.SetSafeAreaInsets({.bottom = 30});
    RectTransform& page = MakeFillingRect("page", &canvas);
    // The dock is already 4 units wider than the page on each side, and reaches 80 units below it.
    RectTransform& dock = MakeRect("dock", &page.GetNode(), {0, 0});
    dock.SetAnchors({0, 0}, {1, 0});
    dock.SetOffsets({-4, -80}, {4, 130});
    page.GetNode().Add<SafeArea>();
    dock.GetNode().Add<Bleed>();
    EXPECT_EQ(page.Width(), 710);
    EXPECT_EQ(dock.Width(), 4 + 1254 + 4);
    EXPECT_EQ(dock.OffsetMin().y, -80 - 30);
    EXPECT_EQ(dock.OffsetMax().y, 130);
    EXPECT_EQ(Clone(dock, &page.GetNode()).Width(), 4 + 1254 + 4) << "a copy isn't extended again";

    screen.Resize({700, 1254});
    EXPECT_EQ(page.Width(), 700);
    EXPECT_EQ(dock.Width(), 4 + 700 + 4);
}

TEST_F(RectLayout, ObjectsBesidePageAreHiddenUnlessTheyFit) {
    Node& page = MakeNode("page", &canvas, {0, 0});
    Node& bystanders = MakeNode("bystanders", &page, {0, 0});
    const auto addFigure = [&](std::string name, float rightEdge) -> const Node& {
        RectTransform& rect = MakeRect(std::move(name), &bystanders, {200, 200});
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetAnchoredPosition({rightEdge - 100, 100});
        return rect.GetNode();
    };
    const Node& nearFigure = addFigure("near", 210);
    const Node& farFigure = addFigure("far", 400);
    page.Add<SafeArea>();
    bystanders.Add<Bystanders>();
    const struct {
        int sideWidth;
        bool showsNearFigure, showsFarFigure;
    } cases[] = {{209, false, false}, {210, true, false}, {400, true, true}, {0, false, false}};
    for (const auto& [sideWidth, showsNearFigure, showsFarFigure] : cases) {
        Service<Screen>().Resize({sideWidth + 710 + sideWidth, 1254});
        EXPECT_EQ(nearFigure.IsActive(), showsNearFigure) << sideWidth;
        EXPECT_EQ(farFigure.IsActive(), showsFarFigure) << sideWidth;
    }
}

TEST_F(TemplateFiles, PanoramaTilesSeamlessly) {
    Node& node = Load(R"({"size": [100, 20], "Image": {"panorama": true}})");
    node.Get<Image>()->SetSprite(
        std::make_shared<Sprite>("view", std::make_shared<Texture>(Bitmap(15, 10))));
    std::map<float, std::set<float>> textureCoordinates;
    for (const Vertex& vertex : Service<Canvases>().UpdateDrawList().vertices)
        textureCoordinates[vertex.position.x].insert(vertex.uv.x);

    EXPECT_EQ(textureCoordinates.size(), 6u) << "the edges of five tiles";
    EXPECT_THAT(textureCoordinates, Each(Pair(_, SizeIs(1))))
        << "adjacent tiles must show the same part of the sprite at their common edge";
    const float leftEdge = textureCoordinates.begin()->first;
    const float rightEdge = textureCoordinates.rbegin()->first;
    EXPECT_EQ(rightEdge - leftEdge, 100);
}

TEST_F(RectLayout, EmptiedListShrinksToItsPadding) {
    Node& list = *CreateFromTemplate("Pieces/scroll", &canvas).Find("Content");
    const RectTransform& rect = *RectTransform::Of(&list);
    constexpr int gap = 10;
    list.Get<LayoutGroup>()->SetPadding({.top = 5, .bottom = 6});
    for (int i = 0; i < 3; ++i) MakeNode("row", &list, {50, 40});
    app.AdvanceFrame();
    EXPECT_EQ(rect.Height(), 5 + 40 + gap + 40 + gap + 40 + 6);

    while (list.ChildCount() > 0) list.Child(0).DestroyImmediate();
    app.AdvanceFrame();
    EXPECT_EQ(rect.Height(), 5 + 6);
}

TEST_F(RectLayout, TweenedMovementCanSnapToWholeUnits) {
    RectTransform& rect = MakeRect("rect", &canvas, {10, 10});
    Play(MoveY(rect, 100.4f, 1, Snapping::WholeUnits).Ease(Ease::Linear));
    app.AdvanceFrame(0.333);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 33));
    app.AdvanceFrame(1);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 100));
}

}  // namespace
}  // namespace ruvo::host
