#include "tests/host_ui/Fixture.h"
#include "ui/effects/OutlinePlus.h"
#include "ui/effects/SkewUIImage.h"

namespace ruvo {
namespace {

using host::Mesh;
using host::Vertex;
using UIExtension::OutlinePlus;

/// Outlined meshes consist of the outline's copies, followed by the graphic itself. Each quad then
/// has two triangles with their own vertices.
constexpr std::size_t verticesPerQuad = 6;

/// Returns how much of the background shines through the outline's copies at `point`, from 0 to 1.
float GetOutlineTransparency(const std::vector<Vertex>& vertices, Vector2 point) {
    float transparency = 1;
    for (std::size_t i = 0; i + verticesPerQuad < vertices.size(); i += verticesPerQuad) {
        const Rect copy{vertices[i].position, vertices[i + 2].position};
        if (!copy.Contains(point)) continue;
        transparency *= 1 - static_cast<float>(vertices[i].color >> 24) / 255;
    }
    return transparency;
}

/// A fixture with a semi-transparent white square of 10 × 10 units.
struct Meshes : host::UiTest {
    Meshes() { AddSquare(translucentWhite); }

    void AddSquare(uint32_t color) { mesh.AddQuad({{0, 0}, {10, 10}}, {{0, 0}, {1, 1}}, color); }
    host::Outline& CreateThinOutline() {
        host::Node& node = MakeNode<host::Image, host::Outline>("plain", &canvas, {10, 10});
        node.Get<host::Outline>()->SetEffectDistance(Vector2(2));
        return *node.Get<host::Outline>();
    }
    /// Outlines an opaque square on a window of the given size.
    void DrawOutline(host::Outline& effect, Vector2 windowSize) {
        Service<host::Screen>().Resize(windowSize);
        mesh.Clear();
        AddSquare(opaqueWhite);
        effect.ModifyMesh(mesh);
    }

    static constexpr uint32_t opaqueWhite = 0xffffffff, translucentWhite = 0x80ffffff,
                              translucentRed = 0x800000ff;
    static constexpr Vector2 smallWindow{540, 960}, mediumWindow{1080, 1920},
        largeWindow{2160, 3840};
    OutlinePlus& outline =
        *MakeNode<host::Image, OutlinePlus>("image", &canvas, {10, 10}).Get<OutlinePlus>();
    Mesh mesh;
};

TEST_F(Meshes, OutlineDrawsCopiesBelowTheGraphic) {
    outline.SetEffectDistance({2, -2});
    outline.SetEffectColor({1, 0, 0, 1});
    EXPECT_EQ(outline.CalculatedIteration(), 2);
    outline.ModifyMesh(mesh);

    // 5 rows of 5 copies each.
    constexpr std::size_t copyCount = 25;
    ASSERT_EQ(mesh.vertices.size(), (copyCount + 1) * verticesPerQuad);
    const auto getQuad = [&](std::size_t i) { return mesh.vertices[i * verticesPerQuad]; };
    EXPECT_EQ(getQuad(0).position, Vector2(-2, 2));
    EXPECT_EQ(getQuad(1).position, Vector2(-1, 2));
    EXPECT_EQ(getQuad(copyCount / 2).position, Vector2(0, 0));
    EXPECT_EQ(getQuad(copyCount - 1).position, Vector2(2, -2));
    EXPECT_EQ(getQuad(copyCount - 1).color, translucentRed);
    EXPECT_EQ(getQuad(copyCount).position, Vector2(0, 0));
    EXPECT_EQ(getQuad(copyCount).color, translucentWhite);
}

TEST_F(Meshes, OutlineRespectsVertexLimit) {
    const struct {
        const char* name;
        int requestedIteration;
        Vector2 distance;
        int vertexCount, iteration;
    } cases[] = {
        {"derived from the distance", 0, {1, -1}, 6, 1},
        {"as requested", 1, {9, 9}, 1000, 1},
        {"reduced", 9, {1, -1}, 1000, 2},
        {"too many vertices", 3, {1, 1}, 5000, 0},
        {"no vertices", 3, {1, 1}, 0, 0},
    };
    for (const auto& [name, requestedIteration, distance, vertexCount, iteration] : cases) {
        outline.SetIteration(requestedIteration);
        outline.SetEffectDistance(distance);
        EXPECT_EQ(outline.CalculateIteration(vertexCount), iteration) << name;
    }
}

TEST_F(Meshes, DisabledOutlineIsNotDrawn) {
    outline.SetEnabled(false);
    outline.ModifyMesh(mesh);
    EXPECT_EQ(mesh.vertices.size(), 4u) << "only the square's own corners";
}

TEST_F(Meshes, LetterOutlinesDoNotCoverOtherLetters) {
    struct MultiTextureGraphic : host::Graphic {
        void Build(host::MeshSet& shapes) override {
            for (const auto& texture : textures) {
                shapes.GetMeshForTexture(texture).AddQuad({{0, 0}, {9, 9}}, {{0, 0}, {1, 1}},
                                                          opaqueWhite);
            }
        }
        host::TexturePtr textures[2] = {std::make_shared<host::Texture>(host::Bitmap(1, 1)),
                                        std::make_shared<host::Texture>(host::Bitmap(1, 1))};
    };
    outline.GetNode().SetActive(false);
    MakeNode<MultiTextureGraphic, OutlinePlus>("word", &canvas, {10, 10});
    const host::DrawList& list = Service<host::Canvases>().UpdateDrawList();

    // Draws the outlines of both letters first, and then the white letters.
    ASSERT_EQ(list.steps.size(), 4u);
    for (const auto& step : std::span(list.steps).last(2)) {
        EXPECT_EQ(list.vertices[list.indices[step.firstIndex]].color, opaqueWhite);
    }
}

TEST_F(Meshes, OutlinesHaveMoreCopiesOnLargeWindows) {
    host::Outline& thinOutline = CreateThinOutline();
    outline.SetEffectDistance(Vector2(4));
    outline.SetIteration(2);
    const auto countCopies = [&](host::Outline& effect, Vector2 windowSize) {
        DrawOutline(effect, windowSize);
        return mesh.vertices.size() / verticesPerQuad - 1;
    };
    EXPECT_EQ(countCopies(thinOutline, smallWindow), 4u);
    EXPECT_EQ(countCopies(thinOutline, mediumWindow), 8u);
    EXPECT_EQ(countCopies(thinOutline, largeWindow), 16u);
    EXPECT_EQ(countCopies(outline, smallWindow), 25u);
    EXPECT_EQ(countCopies(outline, mediumWindow), 41u);
    EXPECT_EQ(countCopies(outline, largeWindow), 73u);
}

TEST_F(Meshes, ThinOutlineIsEquallyDarkOnAllWindows) {
    host::Outline& thinOutline = CreateThinOutline();
    thinOutline.SetEffectColor({0, 0, 0, 0.6f});
    for (const Vector2 windowSize : {smallWindow, mediumWindow, largeWindow}) {
        DrawOutline(thinOutline, windowSize);
        // Looks like two layers with a transparency of 0.4 each.
        constexpr Vector2 besideSquare{11.9f, 5};
        EXPECT_NEAR(GetOutlineTransparency(mesh.vertices, besideSquare), 0.16f, 0.01f)
            << "on a window that is " << windowSize.x << " pixels wide";
    }
}

TEST_F(Meshes, OutlineFadesFasterThanGraphic) {
    outline.SetEffectColor({0, 0, 0, 1});
    outline.ModifyMesh(mesh);
    std::vector<Vertex> tintedVertices = mesh.vertices;
    mesh.Tint(tintedVertices, {1, 1, 1, 0.5f});
    EXPECT_EQ(tintedVertices.back().color, 0x40ffffffu) << "the graphic's opacity is halved";
    EXPECT_GT(GetOutlineTransparency(tintedVertices, {5, 5}), 0.85f);
}

TEST_F(Meshes, SkewedImageUsesSlantedQuad) {
    struct Open : SkewUIImage {
        using SkewUIImage::BuildMesh;
    };
    auto& image = *MakeNode<Open>("skew", &canvas, {20, 10}).Get<Open>();
    image.skewX = 3;
    image.skewY = 1;
    image.SetUvRect({0.25f, 0.5f, 0.5f, 0.25f});
    image.BuildMesh(mesh);
    const Vertex expected[] = {{{-13, -6}, {0.25f, 0.5f}},
                               {{-7, 4}, {0.25f, 0.75f}},
                               {{13, 6}, {0.75f, 0.75f}},
                               {{7, -4}, {0.75f, 0.5f}}};
    ASSERT_EQ(mesh.vertices.size(), 4u);
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(mesh.vertices[i].position, expected[i].position) << i;
        EXPECT_EQ(mesh.vertices[i].uv, expected[i].uv) << i;
    }
    EXPECT_EQ(mesh.indices, (std::vector<uint32_t>{0, 1, 2, 2, 3, 0}));
}

}  // namespace
}  // namespace ruvo
