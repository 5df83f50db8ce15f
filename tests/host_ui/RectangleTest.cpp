#include <gmock/gmock.h>

#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "host/ui/SafeArea.h"
#include "host/ui/Text.h"
#include "host/ui/Tweens.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::SizeIs;

struct RectLayout : UiTest {
    /// Creates an object that fills its parent.
    template <class... Components>
    RectTransform& MakeFillingRect(std::string name, Node* parent) {
        RectTransform& rect = MakeRect<Components...>(std::move(name), parent, {0, 0});
        rect.SetAnchors({0, 0}, {1, 1});
        return rect;
    }
};

/// A fixture with an object that fills the canvas.
struct CanvasScale : RectLayout {
    /// The canvas's height in units, unless the screen is very narrow.
    static constexpr int height = 1254;
    const RectTransform& page = MakeFillingRect("page", &canvas);
};

TEST_F(CanvasScale, KeepsHeightOnWideScreens) {
    constexpr int pixelsPerUnit = 2;
    Service<Screen>().Resize({pixelsPerUnit * 1000, pixelsPerUnit * height});
    ExpectNear(page.Size(), {1000, height});
}

TEST_F(CanvasScale, AffectsConversionsFromAndToScreen) {
    constexpr int pixelsPerUnit = 2;
    Service<Screen>().Resize({pixelsPerUnit * 1000, pixelsPerUnit * height});
    const Vector2 bottomRight(1000 / 2, -height / 2), screenBottomRight(pixelsPerUnit * 1000, 0);
    ExpectNear(page.LocalToScreen(bottomRight), screenBottomRight);
    ExpectNear(page.ScreenToLocal(screenBottomRight), bottomRight);
}

TEST_F(CanvasScale, KeepsMinimumWidthOnNarrowScreens) {
    Service<Screen>().Resize({1000, 3000});
    constexpr float minWidth = 0.82f * 704;
    ExpectNear(page.Size(), {minWidth, 3 * minWidth});
}

/// A fixture with a rectangle that is anchored to the whole top edge of its parent. Its pivot is
/// its top-left corner.
struct StretchedRect : RectLayout {
    StretchedRect() {
        rect.SetAnchors({0, 1}, {1, 1});
        rect.SetPivot({0, 1});
    }

    static constexpr float parentWidth = 200, parentHeight = 100;
    /// The parent's edges, relative to its centre.
    static constexpr float left = -parentWidth / 2, top = parentHeight / 2;
    Node& parent = MakeNode("parent", &canvas, {parentWidth, parentHeight});
    RectTransform& rect = MakeRect("rect", &parent, {0, 0});
};

TEST_F(StretchedRect, SizeIncludesDistanceBetweenAnchors) {
    rect.SetSizeDelta({50, 20});
    EXPECT_EQ(rect.Size(), Vector2(parentWidth + 50, 20));
    rect.SetSize({150, 30});
    EXPECT_EQ(rect.SizeDelta(), Vector2(150 - parentWidth, 30));
}

TEST_F(StretchedRect, PositionIsRelativeToAnchors) {
    rect.SetAnchoredPosition({10, -5});
    EXPECT_EQ(rect.LocalPosition(), Vector3(left + 10, top - 5, 0));
}

TEST_F(StretchedRect, OffsetsAreDistancesFromAnchorsToCorners) {
    rect.SetAnchoredPosition({10, -5});
    rect.SetSizeDelta({50, 20});
    EXPECT_EQ(rect.OffsetMin(), Vector2(10, -5 - 20));
    EXPECT_EQ(rect.OffsetMax(), Vector2(10 + 50, -5));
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

TEST_F(RectLayout, ImageFollowsItsRectangleWhenPivotChanges) {
    RectTransform& rect = MakeRect<Image>("Image", &canvas, {40, 20});
    const auto getBottomLeft = [] {
        return Service<Canvases>().UpdateDrawList().vertices.at(0).position;
    };
    ExpectNear(getBottomLeft(), screenCenter - Vector2(20, 10));
    const Vector2 topLeft(0, 1);
    rect.SetPivot(topLeft);
    ExpectNear(getBottomLeft(), screenCenter - Vector2(0, 20));
}

/// A fixture with a rectangle that counts the reports about its size.
struct SizeReports : RectLayout {
    struct Listener : Component, ResizeHandler {
        void OnSizeChanged() override { ++reportCount; }
        int reportCount = 0;
    };
    /// Returns the number of reports in the next frame.
    int AdvanceAndCount() {
        listener.reportCount = 0;
        app.AdvanceFrame();
        return listener.reportCount;
    }

    RectTransform& rect = MakeRect<Listener>("rect", &canvas, {10, 10});
    Listener& listener = *rect.GetNode().Get<Listener>();
};

TEST_F(SizeReports, IncludeInitialSize) {
    EXPECT_EQ(AdvanceAndCount(), 1);
    EXPECT_EQ(AdvanceAndCount(), 0) << "the size hasn't changed since";
}

TEST_F(SizeReports, CombineChangesOfOneFrame) {
    AdvanceAndCount();
    rect.SetSizeDelta({20, 10});
    rect.SetSizeDelta({30, 10});
    EXPECT_EQ(AdvanceAndCount(), 1);
}

/// A fixture with a column that contains two rectangles.
struct Columns : RectLayout {
    Columns() {
        group.SetSpacing(spacing);
        group.SetPadding(padding);
    }

    static constexpr float width = 200, height = 300;
    /// The column's edges, relative to its centre.
    static constexpr float top = height / 2, bottom = -height / 2;
    static constexpr EdgeInsets padding{.left = 5, .top = 6, .right = 7, .bottom = 8};
    static constexpr float childHeight = 40, spacing = 10;
    Node& column = MakeNode<VerticalGroup>("column", &canvas, {width, height});
    VerticalGroup& group = *column.Get<VerticalGroup>();
    const RectTransform& first = MakeRect("first", &column, {50, childHeight});
    const RectTransform& second = MakeRect("second", &column, {50, childHeight});
};

TEST_F(Columns, StartAtTop) {
    EXPECT_EQ(first.LocalPosition().y, top - padding.top - childHeight / 2);
}

TEST_F(Columns, CenterChildrenBetweenPadding) {
    EXPECT_EQ(first.LocalPosition().x, (padding.left - padding.right) / 2);
}

TEST_F(Columns, CanBeAlignedToBottom) {
    constexpr float atBottom = 1;
    group.SetAlignment(atBottom);
    EXPECT_EQ(second.LocalPosition().y, bottom + padding.bottom + childHeight / 2);
}

TEST_F(Columns, StretchedChildFillsSpaceLeftByActiveChildren) {
    const Vector2 innerSize(width - padding.left - padding.right,
                            height - padding.top - padding.bottom);
    constexpr float occupiedByChild = childHeight + spacing;
    const RectTransform& filler = MakeFillingRect("filler", &column);
    EXPECT_EQ(filler.Size(), innerSize - Vector2(0, 2 * occupiedByChild));
    second.GetNode().SetActive(false);
    EXPECT_EQ(filler.Size(), innerSize - Vector2(0, occupiedByChild));
}

/// A fixture with four cells in a grid that has room for three in each row, and 10 units at each
/// side.
struct Grids : OwnTemplates {
    Vector2 GetPosition(const char* cell) const {
        return RectTransform::Of(grid.Find(cell))->LocalPosition();
    }

    static constexpr float top = 300 / 2;
    const Node& grid = Load(R"({
        "size": [340, 300], "GridGroup": {"cellSize": [100, 80], "spacing": 10},
        "/Cell*": {"repeat": 4, "size": [1, 1]}
    })");
};

TEST_F(Grids, ResizeTheirCells) {
    EXPECT_EQ(RectTransform::Of(grid.Find("Cell0"))->Size(), Vector2(100, 80));
}

TEST_F(Grids, CenterFullRowsAtTop) {
    const float y = top - 80 / 2;
    EXPECT_EQ(GetPosition("Cell0"), Vector2(-100 - 10, y));
    EXPECT_EQ(GetPosition("Cell1"), Vector2(0, y));
    EXPECT_EQ(GetPosition("Cell2"), Vector2(100 + 10, y));
}

TEST_F(Grids, ContinueInNextRow) {
    EXPECT_EQ(GetPosition("Cell3"), GetPosition("Cell0") - Vector2(0, 80 + 10));
}

TEST_F(TemplateFiles, TextWithFixedWidthIsCenteredInRow) {
    const Node& row = Load(R"({
        "size": [300, 50], "HorizontalGroup": {},
        "/Text": {"width": 200, "margin": 0, "Text": {"text": "An uncommonly long name"}}
    })");
    const RectTransform& text = *RectTransform::Of(row.Find("Text"));
    EXPECT_EQ(text.Width(), 200);
    EXPECT_EQ(text.LocalToScreen(), screenCenter);
}

/// A fixture with a text that fills a group, which fills a column.
struct NestedGroups : RectLayout {
    NestedGroups() {
        column.GetNode().Get<VerticalGroup>()->SetPadding({.left = padding, .right = padding});
        // The group must replace this size.
        label.SetSizeDelta({600, 10});
        text.SetText("An egg that is kept warm hatches sooner, so give it a nest of its own.");
    }

    static constexpr float initialWidth = 520, padding = 10;
    RectTransform& column = MakeRect<VerticalGroup>("column", &canvas, {initialWidth, 100});
    RectTransform& group = MakeFillingRect<VerticalGroup>("group", &column.GetNode());
    RectTransform& label = MakeFillingRect<Text>("label", &group.GetNode());
    Text& text = *label.GetNode().Get<Text>();
};

TEST_F(NestedGroups, AreArrangedImmediately) {
    EXPECT_EQ(label.Width(), initialWidth - 2 * padding);
    EXPECT_EQ(label.Height(), text.PreferredHeight());
    column.SetSize({320, 100});
    EXPECT_EQ(label.Width(), 320 - 2 * padding);
}

TEST_F(NestedGroups, DoNotMoveInNextFrame) {
    const float height = label.Height();
    const Vector2 position = label.LocalToScreen();
    app.AdvanceFrame();
    EXPECT_EQ(label.Height(), height);
    EXPECT_EQ(label.LocalToScreen(), position);
}

TEST_F(NestedGroups, ShrinkWithTheirText) {
    const float height = group.Height();
    text.SetText("Short.");
    EXPECT_LT(group.Height(), height);
}

/// A fixture with a page in the safe area of a screen with notches.
struct NotchedScreen : RectLayout {
    NotchedScreen() {
        screen.Resize({pixelsPerUnit * 704, pixelsPerUnit * 1254});
        SetNotches({.top = topNotch, .bottom = bottomNotch});
        page.GetNode().Add<SafeArea>();
    }
    /// Sets the heights of the notches in canvas units.
    void SetNotches(EdgeInsets notches) {
        screen.SetSafeAreaInsets(
            {.top = pixelsPerUnit * notches.top, .bottom = pixelsPerUnit * notches.bottom});
    }

    static constexpr int pixelsPerUnit = 2;
    static constexpr float topNotch = 50, bottomNotch = 20;
    Screen& screen = Service<Screen>();
    RectTransform& page = MakeFillingRect("page", &canvas);
};

TEST_F(NotchedScreen, PageAvoidsNotches) {
    EXPECT_EQ(page.OffsetMin(), Vector2(0, bottomNotch));
    EXPECT_EQ(page.OffsetMax(), Vector2(0, -topNotch));
}

TEST_F(NotchedScreen, PageFollowsRotationOfDevice) {
    SetNotches({.top = 30, .bottom = 60});
    EXPECT_EQ(page.OffsetMin(), Vector2(0, 60));
    EXPECT_EQ(page.OffsetMax(), Vector2(0, -30));
}

TEST_F(NotchedScreen, CopyOfPageIsNotInsetAgain) {
    EXPECT_EQ(Clone(page, &canvas).Height(), page.Height());
}

TEST_F(NotchedScreen, ObjectAtTopMovesBelowNotch) {
    RectTransform& title = MakeRect("title", &canvas, {100, 40});
    title.SetAnchors({0.5f, 1}, {0.5f, 1});
    title.GetNode().Add<SafeArea>();
    EXPECT_EQ(title.AnchoredPosition(), Vector2(0, -topNotch));
    EXPECT_EQ(title.Size(), Vector2(100, 40));
}

/// A fixture with a page on a screen that is wider than the safe area. The page's background is
/// already larger than the page at each side and at the bottom.
struct WideScreen : RectLayout {
    WideScreen() {
        screen.Resize({screenWidth, 1254});
        screen.SetSafeAreaInsets({.bottom = bottomNotch});
        background.SetAnchors({0, 0}, {1, 0});
        background.SetOffsets({-overhang, -bottomOverhang}, {overhang, backgroundTop});
        page.GetNode().Add<SafeArea>();
        background.GetNode().Add<Bleed>();
    }

    static constexpr float screenWidth = 1254, maxPageWidth = 710, bottomNotch = 30;
    static constexpr float overhang = 4, bottomOverhang = 80, backgroundTop = 130;
    Screen& screen = Service<Screen>();
    RectTransform& page = MakeFillingRect("page", &canvas);
    RectTransform& background = MakeRect("background", &page.GetNode(), {0, 0});
};

TEST_F(WideScreen, IsFilledOnlyByBackground) {
    EXPECT_EQ(page.Width(), maxPageWidth);
    EXPECT_EQ(background.Width(), screenWidth + 2 * overhang);
}

TEST_F(WideScreen, IsFilledByPageOnceItIsNarrow) {
    screen.Resize({700, 1254});
    EXPECT_EQ(page.Width(), 700);
    EXPECT_EQ(background.Width(), 700 + 2 * overhang);
}

TEST_F(WideScreen, BackgroundIsExtendedOnlyWhereItLeavesPage) {
    EXPECT_EQ(background.OffsetMin().y, -bottomOverhang - bottomNotch);
    EXPECT_EQ(background.OffsetMax().y, backgroundTop);
}

TEST_F(WideScreen, CopyOfBackgroundIsNotExtendedAgain) {
    EXPECT_EQ(Clone(background, &page.GetNode()).Width(), background.Width());
}

/// A fixture with two figures beside the page, which need different margins.
struct FiguresBesidePage : WideScreen {
    FiguresBesidePage() { figures.Add<Bystanders>(); }

    /// Adds a figure that only fits if there are `margin` units beside the page.
    const Node& AddFigure(float margin) {
        constexpr float width = 200;
        RectTransform& rect = MakeRect("figure", &figures, {width, 200});
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetAnchoredPosition({margin - width / 2, 0});
        return rect.GetNode();
    }
    void ResizeMargins(float margin) { screen.Resize({margin + maxPageWidth + margin, 1254}); }

    Node& figures = MakeNode("figures", &page.GetNode(), {0, 0});
    const Node& nearFigure = AddFigure(210);
    const Node& farFigure = AddFigure(400);
};

TEST_F(FiguresBesidePage, AreHiddenUnlessTheyFit) {
    ResizeMargins(209);
    EXPECT_FALSE(nearFigure.IsActive());
    ResizeMargins(210);
    EXPECT_TRUE(nearFigure.IsActive());
    ResizeMargins(0);
    EXPECT_FALSE(nearFigure.IsActive());
}

TEST_F(FiguresBesidePage, AreHiddenSeparately) {
    ResizeMargins(399);
    EXPECT_TRUE(nearFigure.IsActive());
    EXPECT_FALSE(farFigure.IsActive());
    ResizeMargins(400);
    EXPECT_TRUE(farFigure.IsActive());
}

/// A fixture with a panorama, which repeats its sprite until it is filled.
struct Panorama : TemplateFiles {
    struct Tile {
        Vertex left, right;
    };
    /// Returns the bottom corners of the rendered tiles.
    std::vector<Tile> Draw() {
        Node& node = Load(R"({"size": [100, 20], "Image": {"panorama": true}})");
        node.Get<Image>()->SetSprite(
            std::make_shared<Sprite>("view", std::make_shared<Texture>(Bitmap(15, 10))));
        const std::vector<Vertex>& corners = Service<Canvases>().UpdateDrawList().vertices;
        std::vector<Tile> tiles;
        // Each tile has four corners, clockwise from the bottom left.
        for (std::size_t i = 3; i < corners.size(); i += 4)
            tiles.push_back({.left = corners[i - 3], .right = corners[i]});
        return tiles;
    }
};

TEST_F(Panorama, IsFilledWithTiles) {
    const std::vector<Tile> tiles = Draw();
    // The sprite is scaled to a width of 30. There are three complete tiles between two parts.
    ASSERT_THAT(tiles, SizeIs(5));
    EXPECT_EQ(tiles.back().right.position.x - tiles.front().left.position.x, 100);
}

TEST_F(Panorama, HasNoSeams) {
    const std::vector<Tile> tiles = Draw();
    ASSERT_THAT(tiles, SizeIs(5));
    for (std::size_t i = 1; i < tiles.size(); ++i) {
        EXPECT_EQ(tiles[i].left.position.x, tiles[i - 1].right.position.x);
        // Every second tile is mirrored, so that both show the same part of the sprite here.
        EXPECT_EQ(tiles[i].left.uv.x, tiles[i - 1].right.uv.x);
    }
}

TEST_F(RectLayout, EmptiedListShrinksToItsPadding) {
    Node& list = *CreateFromTemplate("Pieces/scroll", &canvas).Find("Content");
    const RectTransform& rect = *RectTransform::Of(&list);
    constexpr float gap = 10;
    list.Get<LayoutGroup>()->SetSpacing(gap);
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
    app.AdvanceFrame(0.5);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 50));
    app.AdvanceFrame(0.5);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 100));
}

}  // namespace
}  // namespace ruvo::host
