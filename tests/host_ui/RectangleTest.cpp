#include <map>

#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "host/ui/SafeArea.h"
#include "host/ui/Text.h"
#include "host/ui/Tweens.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using RectLayout = UiTest;
using Panoramas = TemplateFiles;

TEST_F(RectLayout, CanvasScalesToReferenceHeight) {
    Service<Screen>().Resize({1080, 1920});
    auto& child = CreateNode("child", &canvas).Add<RectTransform>();
    child.SetAnchors({0, 0}, {1, 1});
    child.SetOffsets({0, 0}, {0, 0});
    ExpectNear(child.Size(), {705.375f, 1254});
    ExpectNear(child.LocalToScreen(), {540, 960});
    ExpectNear(child.ScreenToLocal({1080, 0}), {352.6875f, -627});
    Service<Screen>().Resize({1254, 1254});
    ExpectNear(child.Size(), {1254, 1254});
    // On a very tall screen, the canvas becomes taller instead of too narrow.
    Service<Screen>().Resize({1080, 2520});
    ExpectNear(child.Size(), {577.28f, 1346.987f});
}

TEST_F(RectLayout, PositionFollowsAnchorsPivotAndOffsets) {
    Node& parent = MakeNode("parent", &canvas, {200, 100});
    RectTransform& rect = *RectTransform::Of(&MakeNode("rect", &parent, {50, 20}));
    rect.SetAnchors({0, 1}, {1, 1});
    EXPECT_EQ(rect.Size(), Vector2(250, 20));
    rect.SetPivot({0, 1});
    rect.SetAnchoredPosition({10, -5});
    EXPECT_EQ(rect.OffsetMin(), Vector2(10, -25));
    EXPECT_EQ(rect.OffsetMax(), Vector2(60, -5));
    EXPECT_EQ(rect.LocalPosition(), Vector3(-90, 45, 0));
    rect.SetSize({100, 30});
    EXPECT_EQ(rect.SizeDelta(), Vector2(-100, 30));
    rect.GetNode().transform.SetPosition({-100, 50, 7});
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 0));
    EXPECT_EQ(rect.GetNode().transform.Position().z, 7);
    rect.SetSpan(0, 30, 40);
    EXPECT_EQ(rect.GetRect().Width(), 40);
    EXPECT_EQ(rect.LocalPosition().x, -70);
}

TEST_F(RectLayout, ImageStaysInRectangleWhenPivotMoves) {
    auto& rect = *RectTransform::Of(&MakeNode<Image>("Image", &canvas, {40, 20}));
    const auto getCorner = [] { return Service<Canvases>().UpdateDrawList().vertices[0].position; };
    ExpectNear(getCorner(), {352 - 20, 627 - 10});
    rect.SetPivot({0, 1});
    ExpectNear(getCorner(), {352, 627 - 20});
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
    RectTransform::Of(&node)->SetSizeDelta({20, 10});
    RectTransform::Of(&node)->SetSizeDelta({30, 10});
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(listener.calls, 2);
}

TEST_F(RectLayout, LayoutGroupsArrangeActiveChildren) {
    Node& column = MakeNode<VerticalGroup>("column", &canvas, {200, 300});
    column.Get<VerticalGroup>()->SetSpacing(10);
    column.Get<VerticalGroup>()->SetPadding({5, 6, 7, 8});
    const auto rect = [](Node& node) { return RectTransform::Of(&node); };
    Node& firstChild = MakeNode("first", &column, {50, 40});
    Node& hidden = MakeNode("hidden", &column, {50, 40});
    hidden.SetActive(false);
    Node& stretchedChild = MakeNode("rest", &column, {0, 0});
    rect(stretchedChild)->SetAnchors({0, 0}, {1, 1});
    app.AdvanceFrame();
    EXPECT_EQ(rect(firstChild)->LocalPosition(), Vector3(-1, 124, 0));
    EXPECT_EQ(rect(stretchedChild)->Size(), Vector2(188, 236));
    hidden.SetActive(true);
    app.AdvanceFrame();
    EXPECT_EQ(rect(stretchedChild)->Size(), Vector2(188, 186));
    stretchedChild.SetActive(false);
    const auto heightOf = [&](Node& node) { return rect(node)->LocalPosition().y; };
    EXPECT_EQ(heightOf(firstChild), 124);
    column.Get<VerticalGroup>()->SetAlignment(1);
    EXPECT_EQ(heightOf(hidden), -122);

    Node& grid = MakeNode<GridGroup>("grid", &canvas, {320, 300});
    std::vector<Node*> cells;
    for (int i = 0; i < 4; ++i) cells.push_back(&MakeNode("cell", &grid, {1, 1}));
    app.AdvanceFrame();
    EXPECT_EQ(rect(*cells[3])->Size(), Vector2(100, 100));
    EXPECT_EQ(rect(*cells[3])->LocalPosition(), Vector3(-100, 0, 0));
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
    Node& column = MakeNode<VerticalGroup>("column", &canvas, {520, 100});
    column.Get<VerticalGroup>()->SetPadding({10, 0, 10, 0});
    Node& innerGroup = MakeNode<VerticalGroup>("inner", &column, {0, 0});
    RectTransform::Of(&innerGroup)->SetAnchors({0, 0}, {1, 1});
    Node& label = MakeNode<Text>("label", &innerGroup, {600, 10});
    RectTransform& rect = *RectTransform::Of(&label);
    rect.SetAnchors({0, 0}, {1, 1});
    auto& text = *label.Get<Text>();
    text.SetText("An egg that is kept warm hatches sooner, so give it a nest of its own today.");
    const float height = text.PreferredHeight();
    EXPECT_EQ(rect.Width(), 500);
    EXPECT_EQ(rect.Height(), height);
    const Vector2 screenPosition = rect.LocalToScreen();
    app.AdvanceFrame();
    EXPECT_EQ(text.PreferredHeight(), height);
    EXPECT_EQ(rect.LocalToScreen(), screenPosition);

    text.SetText("Short.");
    EXPECT_LT(RectTransform::Of(&innerGroup)->Height(), height);
    RectTransform::Of(&column)->SetSize({320, 100});
    EXPECT_EQ(rect.Width(), 300);
}

TEST_F(RectLayout, SafeAreaAvoidsNotches) {
    auto& screen = Service<Screen>();
    screen.Resize({1408, 2508});
    screen.SetSafeAreaInsets({0, 100, 0, 40});
    Node& page = MakeNode("page", &canvas, {0, 0});
    Node& title = MakeNode("title", &canvas, {100, 50});
    RectTransform::Of(&page)->SetAnchors({0, 0}, {1, 1});
    RectTransform::Of(&title)->SetAnchors({0.5f, 1}, {0.5f, 1});
    page.Add<SafeArea>();
    title.Add<SafeArea>();
    EXPECT_EQ(RectTransform::Of(&page)->OffsetMin(), Vector2(0, 20));
    EXPECT_EQ(RectTransform::Of(&page)->OffsetMax(), Vector2(0, -50));
    EXPECT_EQ(RectTransform::Of(&title)->AnchoredPosition(), Vector2(0, -50));
    EXPECT_EQ(RectTransform::Of(&Clone(page, &canvas))->Height(), 1184);
    // Simulates turning the device upside down.
    screen.SetSafeAreaInsets({0, 40, 0, 100});
    EXPECT_EQ(RectTransform::Of(&page)->OffsetMin(), Vector2(0, 50));
    EXPECT_EQ(RectTransform::Of(&title)->AnchoredPosition(), Vector2(0, -20));
}

TEST_F(RectLayout, OnlyBackgroundsFillWideScreens) {
    auto& screen = Service<Screen>();
    screen.Resize({1254, 1254});
    screen.SetSafeAreaInsets({0, 0, 0, 30});
    Node& page = MakeNode("page", &canvas, {0, 0});
    RectTransform::Of(&page)->SetAnchors({0, 0}, {1, 1});
    Node& bottomBar = MakeNode("dock", &page, {0, 0});
    RectTransform& rect = *RectTransform::Of(&bottomBar);
    rect.SetAnchors({0, 0}, {1, 0});
    rect.SetOffsets({-4, -80}, {4, 130});
    page.Add<SafeArea>();
    bottomBar.Add<Bleed>();
    EXPECT_EQ(RectTransform::Of(&page)->Width(), 710);
    EXPECT_EQ(rect.Width(), 1262);
    EXPECT_EQ(rect.OffsetMin().y, -110);
    EXPECT_EQ(rect.OffsetMax().y, 130);
    EXPECT_EQ(RectTransform::Of(&Clone(bottomBar, &page))->Width(), 1262);
    screen.Resize({700, 1254});
    EXPECT_EQ(RectTransform::Of(&page)->Width(), 700);
    EXPECT_EQ(rect.Width(), 708);
}

TEST_F(RectLayout, ObjectsBesidePageAreHiddenUnlessTheyFit) {
    Node& page = MakeNode("page", &canvas, {0, 0});
    Node& sideObjects = MakeNode("company", &page, {0, 0});
    Node& nearObject = MakeNode("near", &sideObjects, {200, 200});
    Node& farObject = MakeNode("far", &sideObjects, {200, 200});
    for (Node* const object : {&nearObject, &farObject}) {
        RectTransform::Of(object)->SetAnchors({0, 0}, {0, 0});
        RectTransform::Of(object)->SetAnchoredPosition({object == &nearObject ? 110 : 300, 100});
    }
    page.Add<SafeArea>();
    sideObjects.Add<Bystanders>();
    for (const auto& [sideWidth, nearFits, farFits] :
         {std::tuple(209, false, false), std::tuple(210, true, false), std::tuple(400, true, true),
          std::tuple(0, false, false)}) {
        Service<Screen>().Resize({710 + 2 * sideWidth, 1254});
        EXPECT_EQ(nearObject.IsActive(), nearFits) << sideWidth;
        EXPECT_EQ(farObject.IsActive(), farFits) << sideWidth;
    }
}

TEST_F(Panoramas, TileSeamlessly) {
    Node& node = Load(R"({"size": [100, 20], "Image": {"panorama": true}})");
    node.Get<Image>()->SetSprite(
        std::make_shared<Sprite>("view", std::make_shared<Texture>(Bitmap(15, 10))));
    // Adjacent tiles must have the same texture coordinates at their common edge.
    std::map<float, float> uvByPosition;
    for (const Vertex& vertex : Service<Canvases>().UpdateDrawList().vertices) {
        EXPECT_EQ(uvByPosition.emplace(vertex.position.x, vertex.uv.x).first->second, vertex.uv.x);
    }
    EXPECT_EQ(uvByPosition.size(), 6);
    EXPECT_EQ(uvByPosition.rbegin()->first - uvByPosition.begin()->first, 100);
}

TEST_F(RectLayout, EmptiedListShrinksToItsPadding) {
    Node& scroll = CreateFromTemplate("Pieces/scroll", &canvas);
    Node& list = *scroll.Find("Content");
    list.Get<LayoutGroup>()->SetPadding({0, 5, 0, 6});
    for (int i = 0; i < 3; ++i) MakeNode("row", &list, {50, 40});
    app.AdvanceFrame();
    EXPECT_EQ(RectTransform::Of(&list)->Height(), 151);
    while (list.ChildCount() > 0) list.Child(0).DestroyImmediate();
    app.AdvanceFrame();
    EXPECT_EQ(RectTransform::Of(&list)->Height(), 11);
}

TEST_F(RectLayout, TweenedMovementCanSnapToWholeUnits) {
    auto& rect = *RectTransform::Of(&MakeNode("rect", &canvas, {10, 10}));
    Play(MoveY(rect, 100.4f, 1, Snapping::WholeUnits).Ease(Ease::Linear));
    app.AdvanceFrame(0.333);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 33));
    app.AdvanceFrame(1);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 100));
}

}  // namespace
}  // namespace ruvo::host
