#include <gmock/gmock.h>

#include "app/Components.h"
#include "app/waiting/Components.h"
#include "base/Json.h"
#include "battle/hud/waiting/BallSlots.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::Gt;
using testing::Lt;

/// A fixture with a column of balls. The balls are 50 units high, with gaps of 10 units, so there
/// is one every 60 units.
struct BallColumns : host::TemplateFiles {
    BallColumns() {
        RegisterComponents();
        RegisterWaitingComponents();
    }

    /// Creates a column with the given layout component.
    void LoadColumn(const std::string& layout, float offset = 0) {
        const Json objectTemplate = {{"size", {100, columnHeight}},
                                     {"BattleMainBallColumn", {{"gridLayout", "."}}},
                                     {layout, {{"spacing", 10}, {"offset", {0, offset}}}}};
        column = &Load(objectTemplate.dump());
        slot = column->Get<BattleMainBallColumn>();
    }
    BallUIHandler& AddBall() {
        BallUIHandler& ball =
            *host::CreateNode<host::Image, BallUIHandler>("Ball", column->Parent())
                 .Get<BallUIHandler>();
        slot->AddNewBall(ball);
        return ball;
    }
    void AddBalls(int count) {
        for (int i = 0; i < count; ++i) AddBall();
    }
    const host::RectTransform& GetBallArea(int i) const {
        return *host::RectTransform::Of(&column->Child(i));
    }
    /// Returns the distances of all balls from the bottom of the column.
    std::vector<float> GetBallHeights() const {
        std::vector<float> heights;
        for (int i = 0; i < column->ChildCount(); ++i) {
            heights.push_back(GetBallArea(i).AnchoredPosition().y);
        }
        return heights;
    }

    static constexpr int capacity = 4;
    static constexpr float columnHeight = capacity * 60;
    /// The time after which a new ball is in its place, in seconds.
    static constexpr double slideTime = 0.25;

    host::Node* column = nullptr;
    BattleMainBallColumn* slot = nullptr;
};

TEST_F(BallColumns, NewBallSlidesFromTopToBottom) {
    LoadColumn("AnimatedGridLayout");
    AddBall();
    EXPECT_THAT(GetBallHeights(), ElementsAre(columnHeight));
    app.RunFor(slideTime / 2);
    EXPECT_THAT(GetBallHeights(), ElementsAre(AllOf(Gt(0), Lt(columnHeight))));
    app.RunFor(slideTime / 2);
    EXPECT_THAT(GetBallHeights(), ElementsAre(0));
}

TEST_F(BallColumns, SimultaneousBallsEnterOneBehindTheOther) {
    LoadColumn("AnimatedGridLayout");
    AddBalls(3);
    EXPECT_THAT(GetBallHeights(), ElementsAre(columnHeight, columnHeight + 60, columnHeight + 120));
    app.RunFor(slideTime);
    EXPECT_THAT(GetBallHeights(), ElementsAre(0, 60, 120));
}

TEST_F(BallColumns, OffsetRaisesAllBalls) {
    constexpr float offset = 7;
    LoadColumn("AnimatedGridLayout", offset);
    AddBalls(2);
    app.RunFor(slideTime);
    EXPECT_THAT(GetBallHeights(), ElementsAre(offset, offset + 60));
}

TEST_F(BallColumns, NextBallTakesPlaceOfRemovedOne) {
    LoadColumn("AnimatedGridLayout");
    AddBall();
    const BallUIHandler& second = AddBall();
    const BallUIHandler& third = AddBall();
    EXPECT_EQ(slot->GetBall(1), &second);

    EXPECT_EQ(&slot->Dequeue(1), &second);
    EXPECT_EQ(slot->GetBall(1), &third);
    EXPECT_EQ(slot->GetBall(2), nullptr);
}

TEST_F(BallColumns, FullColumnMovesDownForNewBalls) {
    LoadColumn("BattleInputGrid");
    AddBalls(capacity + 2);
    app.RunFor(slideTime);
    EXPECT_THAT(GetBallHeights(), ElementsAre(-120, -60, 0, 60, 120, 180));
}

TEST_F(BallColumns, BallBelowColumnIsHiddenWhenNextOneArrives) {
    LoadColumn("BattleInputGrid");
    AddBalls(capacity + 1);
    const host::Node& ballBelowColumn = column->Child(0);
    EXPECT_TRUE(ballBelowColumn.IsActive()) << "it should stay visible while it moves down";

    AddBall();
    EXPECT_FALSE(ballBelowColumn.IsActive());
    EXPECT_TRUE(column->Child(1).IsActive());
}

TEST_F(BallColumns, UpcomingBallIsLargest) {
    LoadColumn("BattlePrefillGrid");
    AddBalls(3);
    app.RunFor(slideTime);
    host::ExpectNear(GetBallArea(0).Size(), Vector2(90));
    host::ExpectNear(GetBallArea(1).Size(), Vector2(50));
    EXPECT_THAT(GetBallHeights(), ElementsAre(0, 100, 160)) << "the gaps should stay the same";
}

}  // namespace
}  // namespace ruvo
