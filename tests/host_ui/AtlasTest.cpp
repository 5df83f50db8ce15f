#include <algorithm>

#include "host/render/Atlas.h"
#include "host/render/UnusedSprites.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

struct AtlasTest : Interface {
    /// Adds five pages of new images, which is more than the atlas normally keeps.
    void Gather() {
        const Pixels picture(1000, 1000);
        for (int i = 0; i < 20; ++i) atlas.Add({NewResourceId(), 0}, picture);
    }
    /// Calls `ClearIfFull`, and returns whether the atlas was cleared.
    bool Tidy() {
        const uint32_t before = atlas.Generation();
        atlas.ClearIfFull();
        return atlas.Generation() != before;
    }
    Atlas& atlas = Service<Atlas>();
};

TEST_F(AtlasTest, OversizedAtlasIsCleared) {
    EXPECT_FALSE(Tidy());
    for (int round = 0; round < 3; ++round) {
        Gather();
        EXPECT_TRUE(Tidy()) << round;
        EXPECT_FALSE(Tidy());
    }
    Gather();
    atlas.Clear();
    Gather();
    EXPECT_FALSE(Tidy()) << "the current screen needs all pages";
}

TEST_F(AtlasTest, SpritesAreNotStoredLargerThanNeeded) {
    const Vector2 strip(3840, 200);
    const Atlas::Region fade = atlas.Get(*FindSprite("Frames/Fade"), strip);
    EXPECT_LE(fade.size.x * fade.size.y, strip.x * strip.y);
    EXPECT_GE(fade.size.y, strip.y) << "the resolution is still sufficient";
    const SpritePtr painting = FindSprite("Portraits/BigMantleaf");
    EXPECT_EQ(atlas.Get(*painting, {2000, 2000}).size.x, painting->Width());
}

TEST_F(AtlasTest, SpriteResolutionFollowsParentScale) {
    Node& holder = Make("Holder", &canvas, {400, 400});
    Node& cell = Make("Cell", &holder, {400, 400});
    cell.transform.SetScale(Vector3(0.6f));
    Make<Image>("Coin", &cell, {400, 400}).Get<Image>()->SetSprite(FindSprite("Icons/Coin"));
    const auto widthAt = [&](float scale) {
        holder.transform.SetScale(Vector3(scale));
        const auto& vertices = Service<Canvases>().Paint().vertices;
        const auto [left, right] =
            std::ranges::minmax(vertices, {}, [](const Vertex& vertex) { return vertex.uv.x; });
        return right.uv.x - left.uv.x;
    };
    const float small = widthAt(0.15f), popup = widthAt(0.7f);
    EXPECT_NEAR(popup / small, 4, 0.1f);
    EXPECT_EQ(widthAt(1), popup) << "the resolution doesn't change while a popup is opening";
}

TEST_F(AtlasTest, ReloadedSpriteKeepsItsId) {
    const uint64_t number = FindSprite("Icons/Coin")->Id();
    RemoveUnusedSprites();
    EXPECT_EQ(FindSprite("Icons/Coin")->Id(), number);
}

TEST_F(AtlasTest, HiddenObjectsReleaseTheirAtlasPages) {
    Node& coin = Make<Image>("Coin", &canvas, {64, 64});
    coin.Get<Image>()->SetSprite(FindSprite("Icons/Coin"));
    const std::weak_ptr<Texture> page = Service<Canvases>().Paint().steps.front().texture;
    coin.SetActive(false);
    Gather();
    Service<Canvases>().Paint();
    EXPECT_TRUE(page.expired());
}

struct SvgFiles : TemplateFiles {
    static constexpr const char* square =
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)";
};

TEST_F(SvgFiles, AreReloadedWhenFilesChange) {
    Write("Icons/Mine.svg", square);
    const auto sprite = FindSprite("Icons/Mine");
    const auto texture = FindTexture("Icons/Mine.svg");
    EXPECT_EQ(FindSprite("Icons/Mine"), sprite);
    EXPECT_EQ(FindTexture("Icons/Mine.svg"), texture);
    const auto file = folder / "Icons/Mine.svg";
    last_write_time(file, last_write_time(file) + std::chrono::seconds(1));
    EXPECT_NE(FindSprite("Icons/Mine")->Id(), sprite->Id());
    EXPECT_NE(FindTexture("Icons/Mine.svg"), texture);
}

TEST_F(SvgFiles, MayBeEmptyOrHaveXmlDeclaration) {
    // An editor may be in the middle of writing the file.
    Write("Icons/Empty.svg", "");
    EXPECT_EQ(Service<Atlas>().Get(*FindSprite("Icons/Empty"), {8, 8}).size, Vector2(1));
    Write("Icons/Headed.svg", std::string("<?xml version=\"1.0\"?>\n") + square);
    EXPECT_EQ(FindSprite("Icons/Headed")->Width(), 8);
}

}  // namespace
}  // namespace ruvo::host
