#include <gtest/gtest.h>

#include <cmath>
#include <glm/geometric.hpp>
#include <vector>

#include "base/Services.h"
#include "host/Application.h"
#include "host/motion/Bodies2D.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {
namespace {

/// A fixture with a room measuring 10 × 10 metres, for balls with a radius of 1 metre.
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
    /// Advances a frame, and returns the ball's average speed downwards.
    float AdvanceAndGetSpeed(const Body2D& ball, float frameTime) {
        const float previousHeight = GetPosition(ball).y;
        app.AdvanceFrame(frameTime);
        return (previousHeight - GetPosition(ball).y) / frameTime;
    }

    /// The heights of balls that lie on the floor or on another ball.
    static constexpr float onFloor = -5 + 1;
    static constexpr float onBall = onFloor + 2;
    static constexpr float tolerance = 0.05f;
    Application app;
    Node& room = CreateNode<Room2D>("Room");
};

/// A fixture with a pile of balls, which were dropped one after the other in five columns.
struct BallPile : PhysicsBodies {
    BallPile() {
        constexpr float columns[] = {-3.6f, -1.8f, 0, 1.8f, 3.6f};
        for (int i = 0; i < 12; ++i) balls.push_back(&AddBall({columns[i % 5], 6 + 2.1f * i}));
        WaitUntilBallsRest();
    }

    std::vector<const Body2D*> balls;
};

TEST_F(BallPile, StaysInRoom) {
    constexpr float atWall = 5 - 1;
    for (const Body2D* const ball : balls) {
        const Vector2 position = GetPosition(*ball);
        EXPECT_LT(std::abs(position.x), atWall + tolerance) << "the ball is in a wall";
        EXPECT_GT(position.y, onFloor - tolerance) << "the ball is in the floor";
    }
}

TEST_F(BallPile, HasNoOverlappingBalls) {
    for (std::size_t i = 0; i < balls.size(); ++i) {
        for (std::size_t j = 0; j < i; ++j) {
            const float distance = glm::distance(GetPosition(*balls[i]), GetPosition(*balls[j]));
            EXPECT_GT(distance, 2 - 2 * tolerance) << "balls " << i << " and " << j << " overlap";
        }
    }
}

TEST_F(PhysicsBodies, InactiveBallStaysInPlace) {
    const Body2D& ball = AddBall({0, 0});
    ball.GetNode().SetActive(false);
    app.RunFor(1);
    EXPECT_EQ(GetPosition(ball), Vector2(0, 0));
}

TEST_F(PhysicsBodies, InactiveBallSupportsNoOthers) {
    const Body2D& lowerBall = AddBall({0, 0});
    const Body2D& upperBall = AddBall({0, 3});
    WaitUntilBallsRest();
    EXPECT_NEAR(GetPosition(upperBall).y, onBall, tolerance);

    lowerBall.GetNode().SetActive(false);
    WaitUntilBallsRest();
    EXPECT_NEAR(GetPosition(upperBall).y, onFloor, tolerance);
}

TEST_F(PhysicsBodies, InactiveBallCanBeDestroyed) {
    Node& ball = AddBall({0, 0}).GetNode();
    ball.SetActive(false);
    // Only a crash or a sanitizer can fail this test.
    ball.DestroyImmediate();
    app.AdvanceFrame();
}

TEST_F(PhysicsBodies, TeleportedBallFallsAgain) {
    Body2D& ball = AddBall({0, 0});
    WaitUntilBallsRest();
    ball.Teleport({3, 4});
    EXPECT_EQ(GetPosition(ball), Vector2(3, 4));
    WaitUntilBallsRest();
    EXPECT_NEAR(GetPosition(ball).x, 3, tolerance);
    EXPECT_NEAR(GetPosition(ball).y, onFloor, tolerance);
}

TEST_F(PhysicsBodies, BallsFallOnlyWhileRoomIsActive) {
    const Body2D& ball = AddBall({0, 0});
    room.SetActive(false);
    app.RunFor(1);
    EXPECT_EQ(GetPosition(ball), Vector2(0, 0));

    room.SetActive(true);
    WaitUntilBallsRest();
    EXPECT_NEAR(GetPosition(ball).y, onFloor, tolerance);
}

TEST_F(PhysicsBodies, BallsMoveSmoothlyBetweenFixedSteps) {
    constexpr float frameTime = 0.01f, fallTime = 0.3f, gravity = 9.81f;
    constexpr int framesPerStep = 4;
    Service<Clock>().SetFixedDeltaTime(framesPerStep * frameTime);
    const Body2D& ball = AddBall({0, 4});
    app.RunFor(fallTime);

    for (int frame = 0; frame < 2 * framesPerStep; ++frame)
        EXPECT_NEAR(AdvanceAndGetSpeed(ball, frameTime), gravity * fallTime, 1);
}

}  // namespace
}  // namespace ruvo::host
