#include <gmock/gmock.h>

#include "app/Components.h"
#include "app/waiting/Components.h"
#include "battle/hud/waiting/BallSlots.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

/// A fixture with a ball column 220 units high. Its cells are 50 units high, with gaps of 5 units.
struct BallColumns : host::TemplateFiles {
    BallColumns() {
        RegisterComponents();
        RegisterWaitingComponents();
    }

    void LoadColumn(const std::string& layout, const std::string& members = "") {
        column = &Load(R"({ "size": [100, 220], "BattleMainBallColumn": { "gridLayout": "." }, ")" +
                       layout + R"(": { "spacing": 5)" + members + R"( } })");
        slot = column->Get<BattleMainBallColumn>();
    }
    BallUIHandler& AddBall() {
        BallUIHandler& ball =
            *host::CreateNode<host::Image, BallUIHandler>("Ball", column->Parent())
                 .Get<BallUIHandler>();
        slot->AddNewBall(ball);
        return ball;
    }
    std::vector<float> GetBallHeights() const {
        std::vector<float> heights;
        for (int i = 0; i < column->ChildCount(); ++i) {
            heights.push_back(host::RectTransform::Of(&column->Child(i))->AnchoredPosition().y);
        }
        return heights;
    }

    host::Node* column = nullptr;
    BattleMainBallColumn* slot = nullptr;
};

TEST_F(BallColumns, NewBallsSlideIntoTheirPlaces) {
    LoadColumn("AnimatedGridLayout", R"(, "offset": [0, 10])");
    AddBall();
    EXPECT_THAT(GetBallHeights(), ElementsAre(220));
    app.RunFor(0.1);
    EXPECT_LT(GetBallHeights()[0], 219);
    app.RunFor(0.12);
    AddBall();
    AddBall();
    // The second ball waits behind the first.
    EXPECT_THAT(GetBallHeights(), ElementsAre(10, 220, 275));
    app.RunFor(0.25);
    EXPECT_THAT(GetBallHeights(), ElementsAre(10, 65, 120));
    BallUIHandler& removedBall = slot->Dequeue(1);
    EXPECT_NE(slot->GetBall(1), &removedBall);
    EXPECT_EQ(slot->GetBall(2), nullptr);
}

TEST_F(BallColumns, FullColumnRemovesOldestBall) {
    LoadColumn("BattleInputGrid");
    for (int i = 0; i < 6; ++i) AddBall();
    app.RunFor(0.25);
    EXPECT_THAT(GetBallHeights(), ElementsAre(-110, -55, 0, 55, 110, 165));
    EXPECT_FALSE(column->Child(0).IsActive());
    EXPECT_TRUE(column->Child(1).IsActive());
}

TEST_F(BallColumns, NextBallIsLargest) {
    LoadColumn("BattlePrefillGrid");
    for (int i = 0; i < 3; ++i) AddBall();
    app.RunFor(0.25);
    EXPECT_THAT(GetBallHeights(), ElementsAre(0, 95, 150));
    EXPECT_EQ(host::RectTransform::Of(&column->Child(0))->Size(), Vector2(90));
    EXPECT_EQ(host::RectTransform::Of(&column->Child(1))->Size(), Vector2(50));
}

}  // namespace
}  // namespace ruvo
