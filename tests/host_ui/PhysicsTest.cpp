#include <gmock/gmock.h>

#include <array>

#include "host/Application.h"
#include "host/motion/Physics.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;

struct Raycasts : testing::Test {
    template <class T>
    T& CreateCollider(std::string name, Vector3 position) {
        Node& node = CreateNode(std::move(name));
        node.transform.SetPosition(position);
        return node.Add<T>();
    }
    struct ExpectedHit {
        Vector3 normal{};
        float distance = 0;
    };
    /// Expects a ray to hit a single collider.
    void ExpectHit(const Ray& ray, const ExpectedHit& expected) {
        const auto results = physics.Raycast(ray, hits);
        ASSERT_EQ(results.size(), 1u);
        EXPECT_NEAR(results[0].distance, expected.distance, 1e-4);
        EXPECT_NEAR(glm::distance(results[0].normal, expected.normal), 0, 1e-4);
        const Vector3 point = ray.origin + ray.direction * expected.distance;
        EXPECT_NEAR(glm::distance(results[0].point, point), 0, 1e-4);
    }
    template <class Hit>
    static std::vector<std::string> GetNames(std::span<Hit> results) {
        std::vector<std::string> names;
        for (const Hit& hit : results) names.push_back(hit.collider->GetNode().Name());
        return names;
    }

    Application app;
    Physics& physics = Service<Physics>();
    std::array<RaycastHit, 3> hits;
    static constexpr Vector3 forward{0, 0, 1}, back{0, 0, -1}, up{0, 1, 0}, down{0, -1, 0};
    const Ray forwardRay{.origin = {0, 0, -10}, .direction = forward};
};

TEST_F(Raycasts, HitsAreSortedByDistanceThenCreationOrder) {
    CreateCollider<BoxCollider>("far", {0, 0, 9});
    CreateCollider<BoxCollider>("old", {0, 0, 5});
    CreateCollider<BoxCollider>("aside", {2, 0, 0});
    CreateCollider<BoxCollider>("young", {0, 0, 5});
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits)), ElementsAre("old", "young", "far"));
}

TEST_F(Raycasts, FullBufferContainsFirstHits) {
    CreateCollider<BoxCollider>("old", {0, 0, 5});
    CreateCollider<BoxCollider>("young", {0, 0, 5});
    CreateCollider<BoxCollider>("near", {0, 0, 2});
    const auto bufferForTwo = std::span(hits).first(2);
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, bufferForTwo)), ElementsAre("near", "old"));
}

TEST_F(Raycasts, OnlyCollidersWithinLengthAreHit) {
    CreateCollider<BoxCollider>("near", {0, 0, 2});
    CreateCollider<BoxCollider>("far", {0, 0, 5});
    constexpr float lengthToNearBox = 12;
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits, lengthToNearBox)), ElementsAre("near"));
}

TEST_F(Raycasts, OnlyCollidersOnLayerAreHit) {
    CreateCollider<BoxCollider>("default", {0, 0, 2});
    CreateCollider<BoxCollider>("creature", {0, 0, 5}).GetNode().layer = "Ruvo";
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits, Physics::infiniteLength, "Ruvo")),
                ElementsAre("creature"));
}

TEST_F(Raycasts, OnlyEnabledCollidersAheadAreHit) {
    CreateCollider<BoxCollider>("behind", {0, 0, -20});
    CreateCollider<BoxCollider>("disabled", {0, 0, 0}).SetEnabled(false);
    CreateCollider<BoxCollider>("destroyed", {0, 0, 0}).GetNode().DestroyImmediate();
    CreateCollider<BoxCollider>("ahead", {0, 0, 0});
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits)), ElementsAre("ahead"));
}

TEST_F(Raycasts, BoxCanBeTurnedAndScaled) {
    auto& box = CreateCollider<BoxCollider>("box", {0, 0, 0});
    box.size = {4, 1, 1};
    box.GetNode().transform.SetScale({2, 1, 1});
    // The box is now 8 units long. Turns it, so that it lies along the z axis.
    box.GetNode().transform.SetEulerAngles({0, 90, 0});
    ExpectHit({.origin = {0, 0, -10}, .direction = forward},
              {.normal = back, .distance = 10 - 8 / 2});
}

/// A fixture with an upright capsule. The centres of its hemispheres are at heights of -2 and 2.
struct CapsuleRaycasts : Raycasts {
    CapsuleRaycasts() {
        auto& capsule = CreateCollider<CapsuleCollider>("capsule", {0, 0, 0});
        capsule.radius = radius;
        capsule.height = height;
    }

    static constexpr float radius = 1, height = 6;
};

TEST_F(CapsuleRaycasts, HitSide) {
    ExpectHit({.origin = {0, 1.9f, -10}, .direction = forward},
              {.normal = back, .distance = 10 - radius});
}

TEST_F(CapsuleRaycasts, HitTop) {
    ExpectHit({.origin = {0, 10, 0}, .direction = down},
              {.normal = up, .distance = 10 - height / 2});
}

TEST_F(CapsuleRaycasts, HitHemisphere) {
    // 0.6 units below its centre, the hemisphere extends 0.8 units to the front.
    ExpectHit({.origin = {0, -2 - 0.6f, -10}, .direction = forward},
              {.normal = {0, -0.6f, -0.8f}, .distance = 10 - 0.8f});
}

TEST_F(CapsuleRaycasts, MissFromInside) {
    const Ray fromInside{.origin = {0, 2.9f, 0}, .direction = down};
    EXPECT_TRUE(physics.Raycast(fromInside, hits).empty());
}

TEST_F(CapsuleRaycasts, MissBesideHemisphere) {
    // The ray would hit a box of the same size.
    const Ray besideHemisphere{.origin = {0.9f, 2.9f, -10}, .direction = forward};
    EXPECT_TRUE(physics.Raycast(besideHemisphere, hits).empty());
}

/// A fixture with a large ball that covers part of a tile, and another tile to their right.
struct Raycasts2D : Raycasts {
    Raycasts2D() {
        const auto& ball = CreateCollider<CircleCollider2D>("ball", {1, 1, 50});
        ball.GetNode().transform.SetScale(Vector3(4));
        CreateCollider<BoxCollider2D>("tile", {0, 0, 0});
        CreateCollider<BoxCollider2D>("next", {5, 0, 0});
    }

    static constexpr float leftEdgeOfNext = 5 - 0.5f;
    std::array<RaycastHit2D, 3> hits2D;
};

TEST_F(Raycasts2D, ZeroLengthRayFindsCollidersAtPoint) {
    const Vector2 onBallAndTile(0.4f), onTile(-0.45f), besideBoth(-0.9f, 0);
    const Vector2 zero(0);
    EXPECT_THAT(GetNames(physics.Raycast2D(onBallAndTile, zero, hits2D)),
                ElementsAre("ball", "tile"));
    EXPECT_THAT(GetNames(physics.Raycast2D(onTile, zero, hits2D)), ElementsAre("tile"));
    EXPECT_THAT(GetNames(physics.Raycast2D(besideBoth, zero, hits2D)), ElementsAre());
}

TEST_F(Raycasts2D, RoundingErrorCountsAsZeroLength) {
    const Vector2 roundingError(1e-7f, 0);
    EXPECT_THAT(GetNames(physics.Raycast2D({0.4f, 0.4f}, roundingError, hits2D)),
                ElementsAre("ball", "tile"));
}

TEST_F(Raycasts2D, CollidersAroundOriginAreHitAtDistanceZero) {
    const auto results = physics.Raycast2D({0, 0}, {1, 0}, hits2D);
    ASSERT_THAT(GetNames(results), ElementsAre("ball", "tile", "next"));
    EXPECT_EQ(results[0].distance, 0);
    EXPECT_EQ(results[1].distance, 0);
    EXPECT_EQ(results[2].distance, leftEdgeOfNext);
}

TEST_F(Raycasts2D, HitDescribesWhereRayEntersCollider) {
    constexpr float start = 3, length = 6;
    const auto results = physics.Raycast2D({start, 0}, {1, 0}, hits2D, length);
    ASSERT_THAT(GetNames(results), ElementsAre("next"));
    EXPECT_EQ(results[0].point, Vector2(leftEdgeOfNext, 0));
    EXPECT_EQ(results[0].normal, Vector2(-1, 0));
    EXPECT_EQ(results[0].distance, leftEdgeOfNext - start);
    EXPECT_EQ(results[0].fraction, (leftEdgeOfNext - start) / length);
}

TEST_F(Raycasts2D, DirectionMayHaveAnyLength) {
    constexpr float start = 3;
    const auto results = physics.Raycast2D({start, 0}, {2, 0}, hits2D);
    ASSERT_THAT(GetNames(results), ElementsAre("next"));
    EXPECT_EQ(results[0].distance, leftEdgeOfNext - start);
}

}  // namespace
}  // namespace ruvo::host
