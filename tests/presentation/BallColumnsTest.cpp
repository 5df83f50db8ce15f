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

    /// The time after which a new ball is in its place, in seconds.
    static constexpr double slideTime = 0.25;

    host::Node* column = nullptr;
    BattleMainBallColumn* slot = nullptr;
};

TEST_F(BallColumns, NewBallsSlideIntoTheirPlaces) {
    LoadColumn("AnimatedGridLayout", R"(, "offset": [0, 10])");
    AddBall();
    EXPECT_THAT(GetBallHeights(), ElementsAre(220));
    app.RunFor(slideTime / 2);
    EXPECT_THAT(GetBallHeights(), ElementsAre(testing::Lt(219)));
    app.RunFor(slideTime / 2);

    // The third ball waits behind the second.
    AddBall();
    AddBall();
    EXPECT_THAT(GetBallHeights(), ElementsAre(10, 220, 275));
    app.RunFor(slideTime);
    EXPECT_THAT(GetBallHeights(), ElementsAre(10, 65, 120));
}

TEST_F(BallColumns, LaterBallsReplaceRemovedBall) {
    LoadColumn("AnimatedGridLayout");
    AddBall();
    const BallUIHandler& second = AddBall();
    const BallUIHandler& third = AddBall();
    EXPECT_EQ(&slot->Dequeue(1), &second);
    EXPECT_EQ(slot->GetBall(1), &third);
    EXPECT_EQ(slot->GetBall(2), nullptr);
}

TEST_F(BallColumns, BallsMoveDownIfColumnIsFull) {
    LoadColumn("BattleInputGrid");
    constexpr int capacity = 4;
    for (int i = 0; i < capacity + 2; ++i) AddBall();
    app.RunFor(slideTime);
    EXPECT_THAT(GetBallHeights(), ElementsAre(-110, -55, 0, 55, 110, 165));
    EXPECT_FALSE(column->Child(0).IsActive());
    EXPECT_TRUE(column->Child(1).IsActive()) << "it is hidden when the next ball arrives";
}

TEST_F(BallColumns, NextBallIsLargest) {
    LoadColumn("BattlePrefillGrid");
    for (int i = 0; i < 3; ++i) AddBall();
    app.RunFor(slideTime);
    EXPECT_THAT(GetBallHeights(), ElementsAre(0, 95, 150));
    EXPECT_EQ(host::RectTransform::Of(&column->Child(0))->Size(), Vector2(90));
    EXPECT_EQ(host::RectTransform::Of(&column->Child(1))->Size(), Vector2(50));
}

}  // namespace
}  // namespace ruvo
