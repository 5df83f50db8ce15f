#include <gtest/gtest.h>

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

    Application app;
    Node& room = CreateNode<Room2D>("Room");
};

TEST_F(PhysicsBodies, PileUpWithoutOverlapping) {
    std::vector<Body2D*> balls;
    for (int i = 0; i < 12; ++i) {
        balls.push_back(&AddBall({static_cast<float>(i % 5 * 2 - 4) * 0.9f, 6 + 2.1f * i}));
    }
    app.RunFor(8);
    for (const Body2D* const ball : balls) {
        const Vector2 position = GetPosition(*ball);
        EXPECT_LT(std::abs(position.x), 4.05f);
        EXPECT_GT(position.y, -4.05f);
        for (const Body2D* const other : balls) {
            if (ball != other) EXPECT_GT(glm::distance(position, GetPosition(*other)), 1.9f);
        }
    }
}

TEST_F(PhysicsBodies, InactiveBodyFreezesAndResumesFalling) {
    Body2D& lowerBall = AddBall({0, 0});
    Body2D& upperBall = AddBall({0, 3});
    app.RunFor(3);
    EXPECT_NEAR(GetPosition(upperBall).y, -2, 0.05);
    lowerBall.GetNode().SetActive(false);
    app.RunFor(2);
    EXPECT_NEAR(GetPosition(lowerBall).y, -4, 0.05);
    EXPECT_NEAR(GetPosition(upperBall).y, -4, 0.05);

    upperBall.Teleport({3, 4});
    room.SetActive(false);
    app.RunFor(1);
    EXPECT_EQ(GetPosition(upperBall), Vector2(3, 4));
    room.SetActive(true);
    app.RunFor(2);
    EXPECT_NEAR(GetPosition(upperBall).y, -4, 0.05);
    lowerBall.GetNode().DestroyImmediate();
    app.AdvanceFrame();
}

TEST_F(PhysicsBodies, MoveSmoothlyBetweenFixedSteps) {
    Service<Clock>().SetFixedDeltaTime(0.04f);
    const Body2D& ball = AddBall({0, 4});
    app.RunFor(0.3);
    for (int i = 0; i < 6; ++i) {
        const float previousHeight = GetPosition(ball).y;
        app.AdvanceFrame(0.01);
        EXPECT_LT(GetPosition(ball).y, previousHeight - 0.01f);
    }
}

}  // namespace
}  // namespace ruvo::host
