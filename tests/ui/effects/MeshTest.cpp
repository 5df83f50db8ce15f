#include "tests/host_ui/Fixture.h"
#include "ui/effects/OutlinePlus.h"
#include "ui/effects/SkewUIImage.h"

namespace ruvo {
namespace {

using host::Mesh;
using host::Vertex;
using UIExtension::OutlinePlus;

struct Meshes : host::UiTest {
    Meshes() { mesh.AddQuad({{0, 0}, {10, 10}}, {{0, 0}, {1, 1}}, 0x80ffffff); }

    OutlinePlus& outline =
        *MakeNode<host::Image, OutlinePlus>("image", &canvas, {10, 10}).Get<OutlinePlus>();
    Mesh mesh;
};

TEST_F(Meshes, OutlineDrawsCopiesBelowTheGraphic) {
    outline.SetEffectDistance({2, -2});
    outline.SetEffectColor({1, 0, 0, 1});
    EXPECT_EQ(outline.CalculatedIteration(), 2);
    outline.ModifyMesh(mesh);
    ASSERT_EQ(mesh.vertices.size(), 156u);
    EXPECT_EQ(mesh.vertices.front().position, Vector2(-2, 2));
    EXPECT_EQ(mesh.vertices[6].position, Vector2(-1, 2));
    EXPECT_EQ(mesh.vertices[12 * 6].position, Vector2(0, 0));
    EXPECT_EQ(mesh.vertices[24 * 6].position, Vector2(2, -2));
    EXPECT_EQ(mesh.vertices[24 * 6].color, 0x800000ffu);
    EXPECT_EQ(mesh.vertices.back().color, 0x80ffffffu);
    EXPECT_EQ(mesh.vertices[150].position, Vector2(0, 0));
}

TEST_F(Meshes, OutlineRespectsVertexLimit) {
    const struct {
        int iteration;
        Vector2 distance;
        int vertices, expected;
    } cases[] = {
        {0, {1, -1}, 6, 1},   {9, {1, -1}, 1000, 2}, {1, {9, 9}, 1000, 1},
        {3, {1, 1}, 5000, 0}, {3, {1, 1}, 0, 0},
    };
    for (const auto& [iteration, distance, vertices, expected] : cases) {
        outline.SetIteration(iteration);
        outline.SetEffectDistance(distance);
        EXPECT_EQ(outline.CalculateIteration(vertices), expected) << vertices;
    }
    outline.SetEnabled(false);
    outline.ModifyMesh(mesh);
    EXPECT_EQ(mesh.vertices.size(), 4u);
}

TEST_F(Meshes, LetterOutlinesDoNotCoverOtherLetters) {
    struct MultiTextureGraphic : host::Graphic {
        void Build(host::MeshSet& shapes) override {
            for (const auto& texture : textures) {
                shapes.GetMeshForTexture(texture).AddQuad({{0, 0}, {9, 9}}, {{0, 0}, {1, 1}},
                                                          0xffffffff);
            }
        }
        host::TexturePtr textures[2] = {std::make_shared<host::Texture>(host::Bitmap(1, 1)),
                                        std::make_shared<host::Texture>(host::Bitmap(1, 1))};
    };
    outline.GetNode().SetActive(false);
    MakeNode<MultiTextureGraphic, OutlinePlus>("word", &canvas, {10, 10});
    const host::DrawList& list = Service<host::Canvases>().UpdateDrawList();
    ASSERT_EQ(list.steps.size(), 4u);
    for (const auto& step : std::span(list.steps).last(2)) {
        EXPECT_EQ(list.vertices[list.indices[step.firstIndex]].color, 0xffffffffu);
    }
}

TEST_F(Meshes, OutlineHasMoreCopiesOnLargeWindows) {
    const struct {
        Vector2 window;
        std::size_t outlineCopies, outlinePlusCopies;
    } cases[] = {{{540, 960}, 4, 25}, {{1080, 1920}, 8, 41}, {{2160, 3840}, 16, 73}};
    auto& simpleOutline =
        *MakeNode<host::Image, host::Outline>("plain", &canvas, {10, 10}).Get<host::Outline>();
    simpleOutline.SetEffectColor({0, 0, 0, 0.6f});
    outline.SetIteration(2);
    for (host::Outline* const one : {&simpleOutline, static_cast<host::Outline*>(&outline)}) {
        one->SetEffectDistance(Vector2(one == &simpleOutline ? 2 : 4));
        for (const auto& [window, few, many] : cases) {
            Service<host::Screen>().Resize(window);
            mesh.Clear();
            mesh.AddQuad({{0, 0}, {10, 10}}, {{0, 0}, {1, 1}}, 0xffffffff);
            one->ModifyMesh(mesh);
            EXPECT_EQ(mesh.vertices.size() / 6 - 1, one == &simpleOutline ? few : many) << window.x;
            if (one != &simpleOutline) continue;
            // Calculates the transparency next to the middle of a side.
            float clear = 1;
            for (std::size_t i = 0; i + 6 < mesh.vertices.size(); i += 6) {
                const Rect copy{mesh.vertices[i].position, mesh.vertices[i + 2].position};
                if (!copy.Contains({11.9f, 5})) continue;
                clear *= 1 - static_cast<float>(mesh.vertices[i].color >> 24) / 255;
            }
            EXPECT_NEAR(clear, 0.16f, 0.01f) << window.x;
        }
    }
}

TEST_F(Meshes, OutlineFadesFasterThanGraphic) {
    outline.SetEffectColor({0, 0, 0, 1});
    outline.ModifyMesh(mesh);
    std::vector<Vertex> tintedVertices = mesh.vertices;
    mesh.Tint(tintedVertices, {1, 1, 1, 0.5f});
    EXPECT_EQ(tintedVertices.back().color, 0x40ffffffu);
    float clear = 1;
    for (std::size_t i = 0; i + 6 < tintedVertices.size(); i += 6) {
        clear *= 1 - static_cast<float>(tintedVertices[i].color >> 24) / 255;
    }
    EXPECT_GT(clear, 0.85f) << "the combined transparency of all copies";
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
