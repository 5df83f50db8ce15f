#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "base/Services.h"
#include "host/Application.h"
#include "host/motion/Bodies2D.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {
namespace {

/// A room of 10 by 10 metres, with balls 2 metres wide.
struct Bodies : testing::Test {
    Body2D& Add(Vector2 position) {
        Node& node = CreateNode("Ball", &room);
        node.transform.SetPosition(Vector3(position, 0));
        Body2D& ball = node.Add<Body2D>();
        ball.SetRadius(1);
        return ball;
    }
    static Vector2 At(const Body2D& ball) { return Vector2(ball.GetNode().transform.Position()); }

    Application app;
    Node& room = CreateNode<Room2D>("Room");
};

TEST_F(Bodies, PileUpBetweenTheWalls) {
    std::vector<Body2D*> balls;
    for (int i = 0; i < 12; ++i) {
        balls.push_back(&Add({static_cast<float>(i % 5 * 2 - 4) * 0.9f, 6 + 2.1f * i}));
    }
    app.RunFor(8);
    for (const Body2D* const one : balls) {
        const Vector2 place = At(*one);
        EXPECT_LT(std::abs(place.x), 4.05f);
        EXPECT_GT(place.y, -4.05f);
        for (const Body2D* const other : balls) {
            if (one != other) EXPECT_GT(glm::distance(place, At(*other)), 1.9f);
        }
    }
}

TEST_F(Bodies, InactiveBodyFreezesAndResumesFalling) {
    Body2D& lower = Add({0, 0});
    Body2D& upper = Add({0, 3});
    app.RunFor(3);
    EXPECT_NEAR(At(upper).y, -2, 0.05);
    lower.GetNode().SetActive(false);
    app.RunFor(2);
    EXPECT_NEAR(At(lower).y, -4, 0.05);
    EXPECT_NEAR(At(upper).y, -4, 0.05);

    upper.Teleport({3, 4});
    room.SetActive(false);
    app.RunFor(1);
    EXPECT_EQ(At(upper), Vector2(3, 4));
    room.SetActive(true);
    app.RunFor(2);
    EXPECT_NEAR(At(upper).y, -4, 0.05);
    lower.GetNode().DestroyImmediate();
    app.AdvanceFrame();
}

TEST_F(Bodies, MoveSmoothlyBetweenFixedSteps) {
    Service<Clock>().SetFixedDelta(0.04f);
    const Body2D& ball = Add({0, 4});
    app.RunFor(0.3);
    for (int i = 0; i < 6; ++i) {
        const float before = At(ball).y;
        app.AdvanceFrame(0.01);
        EXPECT_LT(At(ball).y, before - 0.01f);
    }
}

}  // namespace
}  // namespace ruvo::host
