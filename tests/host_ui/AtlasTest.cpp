#include <algorithm>

#include "host/render/Atlas.h"
#include "host/render/UnusedSprites.h"
#include "host/ui/Image.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

struct Pictures : Interface {
    /// Five pages of new pictures, which is more than usual.
    void Gather() {
        const Pixels picture(1000, 1000);
        for (int i = 0; i < 20; ++i) atlas.Add({NewPictureId(), 0}, picture);
    }
    /// Whether it has started afresh.
    bool Tidy() {
        const uint32_t before = atlas.Generation();
        atlas.Tidy();
        return atlas.Generation() != before;
    }
    Atlas& atlas = Service<Atlas>();
};

TEST_F(Pictures, GatherToTheSameAmountAgainAndAgain) {
    EXPECT_FALSE(Tidy());
    for (int round = 0; round < 3; ++round) {
        Gather();
        EXPECT_TRUE(Tidy()) << round;
        EXPECT_FALSE(Tidy());
    }
    Gather();
    atlas.Clear();
    Gather();
    EXPECT_FALSE(Tidy()) << "one screen needs them all";
}

TEST_F(Pictures, AreNotDrawnLargerThanTheyAreSeen) {
    const Vector2 strip(3840, 200);
    const Atlas::Region fade = atlas.Get(*FindSprite("Frames/Fade"), strip);
    EXPECT_LE(fade.size.x * fade.size.y, strip.x * strip.y);
    EXPECT_GE(fade.size.y, strip.y) << "nor do they become coarse";
    const SpritePtr painting = FindSprite("Portraits/BigMantleaf");
    EXPECT_EQ(atlas.Get(*painting, {2000, 2000}).size.x, painting->Width());
}

TEST_F(Pictures, AreDrawnFinerWhenWhatHoldsThemGrows) {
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
    EXPECT_EQ(widthAt(1), popup) << "but not while a popup appears";
}

TEST_F(Pictures, AreStoredOnceThoughTheirSpriteWasForgotten) {
    const uint64_t number = FindSprite("Icons/Coin")->Id();
    ForgetUnusedSprites();
    EXPECT_EQ(FindSprite("Icons/Coin")->Id(), number);
}

}  // namespace
}  // namespace ruvo::host
