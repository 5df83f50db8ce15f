#include "host/render/Atlas.h"
#include "host/render/UnusedSprites.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

struct AtlasTest : UiTest {
    /// Adds five pages of new images, which is more than the atlas normally keeps.
    void FillAtlas() {
        const Bitmap pixels(1000, 1000);
        for (int i = 0; i < 20; ++i) atlas.Add({GenerateResourceId(), 0}, pixels);
    }
    /// Calls `ClearIfFull`, and returns whether the atlas was cleared.
    bool TryClear() {
        const uint32_t previousGeneration = atlas.Generation();
        atlas.ClearIfFull();
        return atlas.Generation() != previousGeneration;
    }
    Atlas& atlas = Service<Atlas>();
};

TEST_F(AtlasTest, OversizedAtlasIsCleared) {
    EXPECT_FALSE(TryClear()) << "the atlas is still empty";
    for (int i = 0; i < 3; ++i) {
        FillAtlas();
        EXPECT_TRUE(TryClear()) << "in round " << i;
        EXPECT_FALSE(TryClear()) << "the atlas is empty again";
    }
}

TEST_F(AtlasTest, PagesAddedAfterClearingAreKept) {
    FillAtlas();
    atlas.Clear();
    FillAtlas();
    EXPECT_FALSE(TryClear()) << "the current screen needs all pages";
}

TEST_F(AtlasTest, StretchedSpriteNeedsNoMorePixelsThanItsTarget) {
    const Vector2 targetSize(3840, 200);
    const Atlas::Region fade = atlas.Get(*FindSprite("Frames/Fade"), targetSize);
    EXPECT_LE(fade.size.x * fade.size.y, targetSize.x * targetSize.y);
    EXPECT_GE(fade.size.y, targetSize.y) << "the resolution must still be sufficient";
}

TEST_F(AtlasTest, BitmapsAreNeverEnlarged) {
    const SpritePtr portrait = FindSprite("Portraits/BigMantleaf");
    EXPECT_EQ(atlas.Get(*portrait, {2000, 2000}).size.x, portrait->Width());
}

TEST_F(AtlasTest, ThumbnailsNeedLessResolutionThanOpeningPopups) {
    Node& popup = MakeNode("Popup", &canvas, {400, 400});
    Node& cell = MakeNode("Cell", &popup, {400, 400});
    cell.transform.SetScale(Vector3(0.6f));
    MakeNode<Image>("Coin", &cell, {400, 400}).Get<Image>()->SetSprite(FindSprite("Icons/Coin"));
    const auto getWidthInAtlas = [&](float popupScale) {
        popup.transform.SetScale(Vector3(popupScale));
        // The coin's corners, clockwise from the bottom left.
        const std::vector<Vertex>& corners = Service<Canvases>().UpdateDrawList().vertices;
        return corners[2].uv.x - corners[0].uv.x;
    };

    const float thumbnailWidth = getWidthInAtlas(0.15f);
    const float openingWidth = getWidthInAtlas(0.7f);
    const float fullWidth = getWidthInAtlas(1);
    EXPECT_NEAR(fullWidth / thumbnailWidth, 4, 0.1f) << "a quarter of the resolution is enough";
    EXPECT_EQ(openingWidth, fullWidth) << "the resolution must not change while a popup is opening";
}

TEST_F(AtlasTest, ReloadedSpriteKeepsItsId) {
    const uint64_t id = FindSprite("Icons/Coin")->Id();
    RemoveUnusedSprites();
    EXPECT_EQ(FindSprite("Icons/Coin")->Id(), id);
}

TEST_F(AtlasTest, HiddenObjectsReleaseTheirAtlasPages) {
    Node& coin = MakeNode<Image>("Coin", &canvas, {64, 64});
    coin.Get<Image>()->SetSprite(FindSprite("Icons/Coin"));
    const std::weak_ptr<Texture> page = Service<Canvases>().UpdateDrawList().steps.front().texture;
    coin.SetActive(false);

    // Drawing clears the full atlas.
    FillAtlas();
    Service<Canvases>().UpdateDrawList();

    EXPECT_TRUE(page.expired());
}

struct SvgFiles : TemplateFiles {
    static constexpr const char* square =
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)";
};

TEST_F(SvgFiles, AreCachedUntilTheyChange) {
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
