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
    /// Creates an upright capsule with a radius of 1 and a height of 6.
    void CreateCapsule(Vector3 position) {
        auto& capsule = CreateCollider<CapsuleCollider>("capsule", position);
        capsule.radius = 1;
        capsule.height = 6;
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
    /// A ray along the z axis.
    const Ray forwardRay{{0, 0, -10}, {0, 0, 1}};
};

TEST_F(Raycasts, HitsAreSortedByDistanceThenCreationOrder) {
    CreateCollider<BoxCollider>("far", {0, 0, 9});
    CreateCollider<BoxCollider>("old", {0, 0, 5});
    CreateCollider<BoxCollider>("aside", {2, 0, 0});
    CreateCollider<BoxCollider>("young", {0, 0, 5});
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits)), ElementsAre("old", "young", "far"));

    // If the buffer is full, it keeps the first hits in this order.
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, std::span(hits).first(1))),
                ElementsAre("old"));
    CreateCollider<BoxCollider>("near", {0, 0, 2});
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits)), ElementsAre("near", "old", "young"));
}

TEST_F(Raycasts, LengthAndLayerRestrictHits) {
    CreateCollider<BoxCollider>("near", {0, 0, 2}).GetNode().layer = "Ruvo";
    CreateCollider<BoxCollider>("far", {0, 0, 5});
    constexpr float lengthToNearBox = 12;
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits, lengthToNearBox)), ElementsAre("near"));
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits, Physics::infiniteLength, "Ruvo")),
                ElementsAre("near"));
}

TEST_F(Raycasts, OnlyEnabledCollidersAheadAreHit) {
    CreateCollider<BoxCollider>("behind", {0, 0, -20});
    CreateCollider<BoxCollider>("disabled", {0, 0, 0}).SetEnabled(false);
    CreateCollider<BoxCollider>("destroyed", {0, 0, 0}).GetNode().DestroyImmediate();
    EXPECT_THAT(GetNames(physics.Raycast(forwardRay, hits)), ElementsAre());
}

TEST_F(Raycasts, RaysHitTransformedShapes) {
    // The box is 8 units long and lies along the z axis.
    auto& box = CreateCollider<BoxCollider>("box", {0, 0, 0});
    box.size = {4, 2, 2};
    box.GetNode().transform.SetEulerAngles({0, 90, 0});
    box.GetNode().transform.SetScale({2, 1, 1});
    CreateCapsule({20, 0, 0});
    const struct {
        const char* target;
        Ray ray;
        float distance;
        Vector3 normal;
    } cases[] = {
        {"end of the box", {{0, 0, -10}, {0, 0, 1}}, 6, {0, 0, -1}},
        {"side of the capsule", {{20, 1.9f, -10}, {0, 0, 1}}, 9, {0, 0, -1}},
        {"top of the capsule", {{20, 10, 0}, {0, -1, 0}}, 7, {0, 1, 0}},
        {"round end of the capsule", {{20, -2.6f, -10}, {0, 0, 1}}, 9.2f, {0, -0.6f, -0.8f}},
    };
    for (const auto& [target, ray, distance, normal] : cases) {
        SCOPED_TRACE(target);
        const auto results = physics.Raycast(ray, hits);
        ASSERT_EQ(results.size(), 1u);
        EXPECT_NEAR(results[0].distance, distance, 1e-4);
        EXPECT_NEAR(glm::distance(results[0].normal, normal), 0, 1e-4);
        EXPECT_NEAR(glm::distance(results[0].point, ray.origin + ray.direction * distance), 0,
                    1e-4);
    }
}

TEST_F(Raycasts, RaysFromInsideOrBesideCapsuleMissIt) {
    CreateCapsule({0, 0, 0});
    const Ray fromInside{{0, 2.9f, 0}, {0, -1, 0}};
    EXPECT_TRUE(physics.Raycast(fromInside, hits).empty());
    const Ray besideRoundEnd{{0.9f, 2.9f, -10}, {0, 0, 1}};
    EXPECT_TRUE(physics.Raycast(besideRoundEnd, hits).empty());
}

/// A fixture with a large ball that covers part of a tile, and another tile to their right.
struct Raycasts2D : Raycasts {
    Raycasts2D() {
        const auto& ball = CreateCollider<CircleCollider2D>("ball", {1, 1, 50});
        ball.GetNode().transform.SetScale(Vector3(4));
        CreateCollider<BoxCollider2D>("tile", {0, 0, 0});
        CreateCollider<BoxCollider2D>("next", {5, 0, 0});
    }

    std::array<RaycastHit2D, 3> hits2D;
};

TEST_F(Raycasts2D, ZeroLengthRayFindsCollidersAtPoint) {
    const Vector2 onBallAndTile(0.4f);
    const Vector2 besideBoth(-0.9f, 0);
    const Vector2 zero(0);
    const Vector2 roundingError(1e-7f, 0);
    EXPECT_THAT(GetNames(physics.Raycast2D(onBallAndTile, zero, hits2D)),
                ElementsAre("ball", "tile"));
    EXPECT_THAT(GetNames(physics.Raycast2D(onBallAndTile, roundingError, hits2D)),
                ElementsAre("ball", "tile"));
    EXPECT_THAT(GetNames(physics.Raycast2D(besideBoth, zero, hits2D)), ElementsAre());
}

TEST_F(Raycasts2D, LongerRayAlsoHitsCollidersAhead) {
    constexpr float length = 9;
    const auto results = physics.Raycast2D({0, 0}, {2, 0}, hits2D, length);
    ASSERT_THAT(GetNames(results), ElementsAre("ball", "tile", "next"));
    EXPECT_EQ(results[0].distance, 0);
    EXPECT_FLOAT_EQ(results[2].distance, 4.5f);
    EXPECT_FLOAT_EQ(results[2].fraction, 4.5f / length);
    EXPECT_EQ(results[2].normal, Vector2(-1, 0));
    EXPECT_EQ(results[2].point, Vector2(4.5f, 0));
}

}  // namespace
}  // namespace ruvo::host
