#include "base/Log.h"
#include "host/render/Atlas.h"
#include "host/render/UnusedSprites.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

struct AtlasTest : UiTest {
    /// Adds five pages of new images. An atlas normally keeps four.
    void FillAtlas() {
        const Bitmap pixels(1000, 1000);
        for (int i = 0; i < 20; ++i) atlas.Add({GenerateResourceId(), 0}, pixels);
    }
    /// Returns whether the atlas was full, and has therefore been cleared.
    bool ClearIfFull() {
        const uint32_t previousGeneration = atlas.Generation();
        atlas.ClearIfFull();
        return atlas.Generation() != previousGeneration;
    }
    Atlas& atlas = Service<Atlas>();
};

TEST_F(AtlasTest, OversizedAtlasIsCleared) {
    EXPECT_FALSE(ClearIfFull()) << "the atlas is still empty";
    FillAtlas();
    EXPECT_TRUE(ClearIfFull());
    EXPECT_FALSE(ClearIfFull()) << "the atlas is empty again";
    FillAtlas();
    EXPECT_TRUE(ClearIfFull()) << "the limit must still be the same";
}

TEST_F(AtlasTest, PagesNeededByCurrentScreenAreKept) {
    FillAtlas();
    atlas.Clear();
    // The current screen adds its images again.
    FillAtlas();
    EXPECT_FALSE(ClearIfFull());
}

TEST_F(AtlasTest, StretchedSpriteNeedsNoMorePixelsThanItsTarget) {
    const Vector2 targetSize(3840, 200);
    const Atlas::Region fade = atlas.Get(*FindSprite("Frames/Fade"), targetSize);
    EXPECT_LE(fade.size.x * fade.size.y, targetSize.x * targetSize.y);
    EXPECT_GE(fade.size.y, targetSize.y) << "the resolution must still be sufficient";
}

TEST_F(AtlasTest, BitmapsAreNeverEnlarged) {
    const SpritePtr portrait = FindSprite("Portraits/BigMantleaf");
    const auto width = static_cast<float>(portrait->Width());
    EXPECT_EQ(atlas.Get(*portrait, Vector2(2 * width)).size.x, width);
}

/// A fixture with a coin in a popup. The cell around the coin is also scaled down.
struct ScaledCoin : AtlasTest {
    ScaledCoin() {
        cell.transform.SetScale(Vector3(0.6f));
        coin.SetSprite(FindSprite("Icons/Coin"));
    }
    /// Draws the popup at the given scale, and returns the width of the coin's image in the atlas.
    float DrawAtScale(float popupScale) {
        popup.transform.SetScale(Vector3(popupScale));
        // The coin's corners, clockwise from the bottom left.
        const std::vector<Vertex>& corners = Service<Canvases>().UpdateDrawList().vertices;
        return corners.at(2).uv.x - corners.at(0).uv.x;
    }

    Node& popup = MakeNode("Popup", &canvas, {400, 400});
    Node& cell = MakeNode("Cell", &popup, {400, 400});
    Image& coin = *MakeNode<Image>("Coin", &cell, {400, 400}).Get<Image>();
};

TEST_F(ScaledCoin, NeedsOnlyQuarterOfResolutionInThumbnail) {
    // The resolution is halved twice at most.
    constexpr float thumbnailScale = 0.15f;
    const float thumbnailWidth = DrawAtScale(thumbnailScale);
    EXPECT_NEAR(DrawAtScale(1) / thumbnailWidth, 4, 0.1f);
}

TEST_F(ScaledCoin, HasFullResolutionWhilePopupIsOpening) {
    const float openingWidth = DrawAtScale(0.7f);
    EXPECT_EQ(DrawAtScale(1), openingWidth);
}

TEST_F(AtlasTest, ReloadedSpriteKeepsItsId) {
    const uint64_t id = FindSprite("Icons/Coin")->Id();
    RemoveUnusedSprites();
    EXPECT_EQ(FindSprite("Icons/Coin")->Id(), id);
}

TEST_F(AtlasTest, ClearedAtlasFreesPagesOfHiddenObjects) {
    auto& canvases = Service<Canvases>();
    Node& coin = MakeNode<Image>("Coin", &canvas, {64, 64});
    coin.Get<Image>()->SetSprite(FindSprite("Icons/Coin"));
    const std::weak_ptr<Texture> page = canvases.UpdateDrawList().steps.at(0).texture;
    ASSERT_FALSE(page.expired());

    coin.SetActive(false);
    // The atlas is cleared once it is full.
    FillAtlas();
    canvases.UpdateDrawList();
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

    SimulateLaterChange("Icons/Mine.svg");
    EXPECT_NE(FindSprite("Icons/Mine"), sprite);
    EXPECT_NE(FindTexture("Icons/Mine.svg"), texture);
}

TEST_F(SvgFiles, MayBeEmptyWhileEditorIsWriting) {
    const Log::Capture log;
    Write("Icons/Empty.svg", "");
    const Vector2 placeholderSize(1);
    EXPECT_EQ(Service<Atlas>().Get(*FindSprite("Icons/Empty"), {8, 8}).size, placeholderSize);
    EXPECT_EQ(log.Count("Empty.svg is empty"), 1);
}

TEST_F(SvgFiles, MayHaveXmlDeclaration) {
    Write("Icons/Headed.svg", std::string("<?xml version=\"1.0\"?>\n") + square);
    EXPECT_EQ(FindSprite("Icons/Headed")->Width(), 8);
}

}  // namespace
}  // namespace ruvo::host
