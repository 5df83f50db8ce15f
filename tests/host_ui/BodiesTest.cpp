#include <gtest/gtest.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "base/Services.h"
#include "host/Application.h"
#include "host/motion/Bodies2D.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {
namespace {

/// A fixture with a room measuring 10 × 10 metres, for balls with a diameter of 2 metres.
struct PhysicsBodies : testing::Test {
    Body2D& AddBall(Vector2 position) {
        Node& node = CreateNode("Ball", &room);
        node.transform.SetPosition(Vector3(position, 0));
        Body2D& ball = node.Add<Body2D>();
        ball.SetRadius(1);
        return ball;
    }
    static Vector2 GetPosition(const Body2D& ball) {
        return Vector2(ball.GetNode().transform.Position());
    }
    void WaitUntilBallsRest() { app.RunFor(8); }

    /// The heights of balls that lie on the floor or on another ball.
    static constexpr float onFloor = -4;
    static constexpr float onBall = -2;
    static constexpr float tolerance = 0.05f;
    Application app;
    Node& room = CreateNode<Room2D>("Room");
};

TEST_F(PhysicsBodies, PileUpWithoutOverlapping) {
    // Drops the balls one after the other, in five columns.
    constexpr float columns[] = {-3.6f, -1.8f, 0, 1.8f, 3.6f};
    std::vector<Body2D*> balls;
    for (int i = 0; i < 12; ++i) balls.push_back(&AddBall({columns[i % 5], 6 + 2.1f * i}));
    WaitUntilBallsRest();

    for (const Body2D* const ball : balls) {
        const Vector2 position = GetPosition(*ball);
        EXPECT_LT(std::abs(position.x), 4 + tolerance) << "the ball is in a wall";
        EXPECT_GT(position.y, onFloor - tolerance) << "the ball is in the floor";
        const auto isOverlapping = [&](const Body2D* other) {
            return glm::distance(position, GetPosition(*other)) <= 2 - 2 * tolerance;
        };
        EXPECT_EQ(std::ranges::count_if(balls, isOverlapping), 1)
            << "the ball overlaps others, not only itself";
    }
}

TEST_F(PhysicsBodies, InactiveBallStaysButSupportsNoOthers) {
    Body2D& lowerBall = AddBall({0, 0});
    const Body2D& upperBall = AddBall({0, 3});
    WaitUntilBallsRest();
    EXPECT_NEAR(GetPosition(upperBall).y, onBall, tolerance);

    lowerBall.GetNode().SetActive(false);
    WaitUntilBallsRest();
    EXPECT_NEAR(GetPosition(lowerBall).y, onFloor, tolerance);
    EXPECT_NEAR(GetPosition(upperBall).y, onFloor, tolerance);

    // Only a crash or a sanitizer can fail this step.
    lowerBall.GetNode().DestroyImmediate();
    app.AdvanceFrame();
}

TEST_F(PhysicsBodies, BallsFallOnlyWhileRoomIsActive) {
    // Once the ball is at rest, the simulation ignores it until something wakes it.
    Body2D& ball = AddBall({0, 0});
    WaitUntilBallsRest();
    ball.Teleport({3, 4});
    room.SetActive(false);
    app.RunFor(1);
    EXPECT_EQ(GetPosition(ball), Vector2(3, 4));

    room.SetActive(true);
    WaitUntilBallsRest();
    EXPECT_LT(glm::distance(GetPosition(ball), Vector2(3, onFloor)), tolerance);
}

TEST_F(PhysicsBodies, MoveSmoothlyBetweenFixedSteps) {
    constexpr double frameTime = 0.01;
    Service<Clock>().SetFixedDeltaTime(4 * frameTime);
    const Body2D& ball = AddBall({0, 4});
    app.RunFor(0.3);
    // The ball now falls by more than 0.01 units per frame.
    for (int i = 0; i < 6; ++i) {
        const float previousHeight = GetPosition(ball).y;
        app.AdvanceFrame(frameTime);
        EXPECT_LT(GetPosition(ball).y, previousHeight - 0.01f);
    }
}

}  // namespace
}  // namespace ruvo::host
