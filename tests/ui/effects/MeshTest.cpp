#include <gmock/gmock.h>

#include <set>

#include "tests/host_ui/Fixture.h"
#include "ui/effects/OutlinePlus.h"
#include "ui/effects/SkewUIImage.h"

namespace ruvo {
namespace {

using host::Outline;
using host::Vertex;
using testing::ElementsAre;
using UIExtension::OutlinePlus;

constexpr uint32_t opaqueWhite = 0xffffffff, opaqueRed = 0xff0000ff, translucentWhite = 0x80ffffff,
                   translucentRed = 0x800000ff;

/// A fixture for outlines of a square of 10 × 10 units. The mesh then consists of the outline's
/// copies of the square, followed by the square itself.
struct Outlines : host::UiTest {
    void Draw(Outline& outline, uint32_t squareColor = opaqueWhite) {
        mesh.Clear();
        mesh.AddQuad({{0, 0}, {10, 10}}, {{0, 0}, {1, 1}}, squareColor);
        outline.ModifyMesh(mesh);
    }
    void DrawOnWindow(Outline& outline, Vector2 windowSize) {
        Service<host::Screen>().Resize(windowSize);
        Draw(outline);
    }
    int CountCopies() const {
        return static_cast<int>(mesh.indices.size() / verticesPerSquare) - 1;
    }
    /// Returns the positions of all copies on the x axis (0) or the y axis (1).
    std::set<float> GetCopyPositions(int axis) const {
        std::set<float> positions;
        for (std::size_t i = 0; i + verticesPerSquare < mesh.vertices.size();
             i += verticesPerSquare) {
            positions.insert(mesh.vertices[i].position[axis]);
        }
        return positions;
    }
    /// Returns the combined opacity of the outline's copies at a point, from 0 to 1.
    static float GetOutlineOpacity(const std::vector<Vertex>& vertices, Vector2 point) {
        float transparency = 1;
        for (std::size_t i = 0; i + verticesPerSquare < vertices.size(); i += verticesPerSquare) {
            const Rect copy{vertices[i].position, vertices[i + 2].position};
            if (copy.Contains(point)) transparency *= 1 - GetOpacity(vertices[i]);
        }
        return 1 - transparency;
    }
    /// Returns the colour of each part of the interface, from bottom to top. Each part has a
    /// different texture than the one before.
    static std::vector<uint32_t> GetColorsOfDrawingSteps() {
        const host::DrawList& list = Service<host::Canvases>().UpdateDrawList();
        std::vector<uint32_t> colors;
        for (const auto& step : list.steps) {
            colors.push_back(list.vertices[list.indices[step.firstIndex]].color);
        }
        return colors;
    }
    static float GetOpacity(const Vertex& vertex) {
        return static_cast<float>(vertex.color >> 24) / 255;
    }

    /// Each square has two triangles with their own vertices.
    static constexpr std::size_t verticesPerSquare = 6;
    // Each window is twice as wide as the one before.
    static constexpr Vector2 smallWindow{540, 960}, mediumWindow{1080, 1920},
        largeWindow{2160, 3840};
    host::Mesh mesh;
};
struct ThinOutlines : Outlines {
    Outline& outline = MakeNode<host::Image>("image", &canvas, {10, 10}).Add<Outline>();
};
struct ThickOutlines : Outlines {
    OutlinePlus& outline = MakeNode<host::Image>("image", &canvas, {10, 10}).Add<OutlinePlus>();
};

TEST_F(ThickOutlines, AreGridsOfCopies) {
    outline.SetEffectDistance({4, -4});
    constexpr int copiesInEachDirection = 2;
    outline.SetIteration(copiesInEachDirection);
    Draw(outline);
    EXPECT_EQ(CountCopies(), 5 * 5);
    constexpr int x = 0, y = 1;
    EXPECT_THAT(GetCopyPositions(x), ElementsAre(-4, -2, 0, 2, 4));
    EXPECT_THAT(GetCopyPositions(y), ElementsAre(-4, -2, 0, 2, 4));
}

TEST_F(ThickOutlines, TakeOnlyTheOpacityFromTheGraphic) {
    outline.SetEffectColor({1, 0, 0, 1});
    Draw(outline, translucentWhite);
    const uint32_t outlineColor = mesh.vertices.front().color,
                   graphicColor = mesh.vertices.back().color;
    EXPECT_EQ(outlineColor, translucentRed);
    EXPECT_EQ(graphicColor, translucentWhite);
}

TEST_F(ThickOutlines, HaveMoreCopiesForLargerDistances) {
    // Half the distance, rounded up.
    constexpr Vector2 distanceOf5{3, -4}, distanceOf10{6, -8};
    outline.SetEffectDistance(distanceOf5);
    EXPECT_EQ(outline.CalculatedIteration(), 3);
    outline.SetEffectDistance(distanceOf10);
    EXPECT_EQ(outline.CalculatedIteration(), 5);
}

TEST_F(ThickOutlines, HaveFewerCopiesOfLargeMeshes) {
    outline.SetIteration(3);
    // All copies together may have 43,333 vertices.
    EXPECT_EQ(outline.CalculateIteration(500), 3) << "7 × 7 copies have 24,500 vertices";
    EXPECT_EQ(outline.CalculateIteration(1000), 2) << "7 × 7 copies would have 49,000 vertices";
    EXPECT_EQ(outline.CalculateIteration(5000), 0) << "3 × 3 copies would have 45,000 vertices";
}

TEST_F(ThickOutlines, HaveNoCopiesOfEmptyMeshes) {
    outline.SetIteration(3);
    EXPECT_EQ(outline.CalculateIteration(0), 0);
}

TEST_F(ThickOutlines, AreNotDrawnWhileDisabled) {
    outline.SetIteration(1);
    Draw(outline);
    EXPECT_EQ(CountCopies(), 3 * 3);
    outline.SetEnabled(false);
    Draw(outline);
    EXPECT_EQ(CountCopies(), 0);
}

TEST_F(ThickOutlines, HaveMoreOuterCopiesOnLargeWindows) {
    outline.SetEffectDistance({4, -4});
    outline.SetIteration(2);
    constexpr int innerCopies = 3 * 3, outerCopies = 5 * 5 - innerCopies;
    DrawOnWindow(outline, smallWindow);
    EXPECT_EQ(CountCopies(), innerCopies + outerCopies);
    DrawOnWindow(outline, mediumWindow);
    EXPECT_EQ(CountCopies(), innerCopies + 2 * outerCopies);
    DrawOnWindow(outline, largeWindow);
    EXPECT_EQ(CountCopies(), innerCopies + 4 * outerCopies);
}

TEST_F(ThickOutlines, FadeFasterThanTheGraphic) {
    outline.SetEffectColor({0, 0, 0, 1});
    Draw(outline);
    std::vector<Vertex> fadedVertices = mesh.vertices;
    mesh.Tint(fadedVertices, {1, 1, 1, 0.5f});
    const Vertex& cornerOfGraphic = fadedVertices.back();
    EXPECT_NEAR(GetOpacity(cornerOfGraphic), 0.5, 0.01);
    // The outline's opacity is the cube of the graphic's.
    constexpr Vector2 behindSquare{5, 5};
    EXPECT_NEAR(GetOutlineOpacity(fadedVertices, behindSquare), 0.5 * 0.5 * 0.5, 0.02);
}

TEST_F(ThinOutlines, HaveMoreCopiesOnLargeWindows) {
    outline.SetEffectDistance({2, -2});
    constexpr int corners = 4;
    DrawOnWindow(outline, smallWindow);
    EXPECT_EQ(CountCopies(), corners);
    DrawOnWindow(outline, mediumWindow);
    EXPECT_EQ(CountCopies(), 2 * corners);
    DrawOnWindow(outline, largeWindow);
    EXPECT_EQ(CountCopies(), 4 * corners);
}

TEST_F(ThinOutlines, AreEquallyDarkOnAllWindows) {
    outline.SetEffectDistance({2, -2});
    outline.SetEffectColor({0, 0, 0, 0.6f});
    // Looks like two layers with a transparency of 0.4 each.
    constexpr float opacity = 1 - 0.4f * 0.4f;
    constexpr Vector2 besideSquare{11.9f, 5};
    for (const Vector2 windowSize : {smallWindow, mediumWindow, largeWindow}) {
        DrawOnWindow(outline, windowSize);
        EXPECT_NEAR(GetOutlineOpacity(mesh.vertices, besideSquare), opacity, 0.01f)
            << "on a window that is " << windowSize.x << " pixels wide";
    }
}

/// Two white letters in different textures.
struct TwoLetters : host::Graphic {
    void Build(host::MeshSet& meshes) override {
        const Rect area{{0, 0}, {9, 9}}, uv{{0, 0}, {1, 1}};
        meshes.GetMeshForTexture(first).AddQuad(area, uv, opaqueWhite);
        meshes.GetMeshForTexture(second).AddQuad(area, uv, opaqueWhite);
    }
    const host::TexturePtr first = std::make_shared<host::Texture>(host::Bitmap(1, 1)),
                           second = std::make_shared<host::Texture>(host::Bitmap(1, 1));
};

TEST_F(Outlines, AreDrawnBelowAllLetters) {
    const host::Node& word = MakeNode<TwoLetters, Outline>("word", &canvas, {10, 10});
    word.Get<Outline>()->SetEffectColor({1, 0, 0, 1});
    EXPECT_THAT(GetColorsOfDrawingSteps(),
                ElementsAre(opaqueRed, opaqueRed, opaqueWhite, opaqueWhite));
}

struct SkewedImages : host::UiTest {
    struct OpenImage : SkewUIImage {
        using SkewUIImage::BuildMesh;
    };

    static constexpr uint32_t lowerLeft = 0, upperLeft = 1, upperRight = 2, lowerRight = 3;
    OpenImage& image = *MakeNode<OpenImage>("image", &canvas, {20, 10}).Get<OpenImage>();
    host::Mesh mesh;
};

TEST_F(SkewedImages, AreParallelograms) {
    image.GetRectTransform().SetSize({20, 10});
    image.skewX = 3;
    image.skewY = 1;
    image.BuildMesh(mesh);
    ASSERT_EQ(mesh.vertices.size(), 4u);
    host::ExpectNear(mesh.vertices[lowerLeft].position, {-10 - 3, -5 - 1});
    host::ExpectNear(mesh.vertices[upperLeft].position, {-10 + 3, 5 - 1});
    host::ExpectNear(mesh.vertices[upperRight].position, {10 + 3, 5 + 1});
    host::ExpectNear(mesh.vertices[lowerRight].position, {10 - 3, -5 + 1});
}

TEST_F(SkewedImages, ConsistOfTwoTriangles) {
    image.BuildMesh(mesh);
    EXPECT_THAT(mesh.indices,
                ElementsAre(lowerLeft, upperLeft, upperRight, upperRight, lowerRight, lowerLeft));
}

TEST_F(SkewedImages, ReplaceTheirPreviousMesh) {
    image.BuildMesh(mesh);
    image.BuildMesh(mesh);
    EXPECT_EQ(mesh.vertices.size(), 4u);
}

TEST_F(SkewedImages, ShowPartOfTheirTexture) {
    constexpr float left = 0.25f, bottom = 0.5f, width = 0.5f, height = 0.25f;
    image.SetUvRect({left, bottom, width, height});
    image.BuildMesh(mesh);
    ASSERT_EQ(mesh.vertices.size(), 4u);
    host::ExpectNear(mesh.vertices[lowerLeft].uv, {left, bottom});
    host::ExpectNear(mesh.vertices[upperLeft].uv, {left, bottom + height});
    host::ExpectNear(mesh.vertices[upperRight].uv, {left + width, bottom + height});
    host::ExpectNear(mesh.vertices[lowerRight].uv, {left + width, bottom});
}

}  // namespace
}  // namespace ruvo
