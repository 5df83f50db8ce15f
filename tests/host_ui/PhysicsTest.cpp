#include <gtest/gtest.h>

#include <array>

#include "host/Application.h"
#include "host/motion/Physics.h"

namespace ruvo::host {
namespace {

struct Raycasts : testing::Test {
    template <class T>
    T& CreateCollider(std::string name, Vector3 position) {
        Node& node = CreateNode(std::move(name));
        node.transform.SetPosition(position);
        return node.Add<T>();
    }
    template <class Hit>
    static std::string GetNames(std::span<Hit> results) {
        std::string names;
        for (const Hit& hit : results) names += hit.collider->GetNode().Name() + " ";
        return names;
    }

    Application app;
    Physics& physics = Service<Physics>();
    std::array<RaycastHit, 3> hits;
    std::array<RaycastHit2D, 3> hits2D;
    const Ray forwardRay{{0, 0, -10}, {0, 0, 1}};
};

TEST_F(Raycasts, HitsAreSortedByDistanceThenCreationOrder) {
    CreateCollider<BoxCollider>("far", {0, 0, 9});
    CreateCollider<BoxCollider>("old", {0, 0, 5});
    CreateCollider<BoxCollider>("aside", {2, 0, 0});
    CreateCollider<BoxCollider>("young", {0, 0, 5});
    EXPECT_EQ(GetNames(physics.Raycast(forwardRay, hits)), "old young far ");
    auto& nearCollider = CreateCollider<BoxCollider>("near", {0, 0, 2});
    EXPECT_EQ(GetNames(physics.Raycast(forwardRay, hits)), "near old young ");
    EXPECT_EQ(GetNames(physics.Raycast(forwardRay, hits, 12)), "near ");
    nearCollider.GetNode().layer = "Ruvo";
    EXPECT_EQ(GetNames(physics.Raycast(forwardRay, hits, Physics::infiniteLength, "Ruvo")),
              "near ");
    nearCollider.SetEnabled(false);
    EXPECT_EQ(GetNames(physics.Raycast(forwardRay, std::span(hits).first(1))), "old ");
    nearCollider.GetNode().DestroyImmediate();
    EXPECT_EQ(physics.Raycast({{0, 0, 0}, {0, 0, -1}}, hits).size(), 0u);
}

TEST_F(Raycasts, RaysHitTransformedShapes) {
    auto& box = CreateCollider<BoxCollider>("box", {0, 0, 0});
    box.size = {4, 2, 2};
    box.GetNode().transform.SetEulerAngles({0, 90, 0});
    box.GetNode().transform.SetScale({2, 1, 1});
    auto& capsule = CreateCollider<CapsuleCollider>("capsule", {20, 0, 0});
    capsule.radius = 1;
    capsule.height = 6;
    const struct {
        Ray ray;
        float distance;
        Vector3 normal;
    } cases[] = {
        {{{0, 0, -10}, {0, 0, 1}}, 6, {0, 0, -1}},
        {{{20, 1.9f, -10}, {0, 0, 1}}, 9, {0, 0, -1}},
        {{{20, 10, 0}, {0, -1, 0}}, 7, {0, 1, 0}},
        {{{20, -2.6f, -10}, {0, 0, 1}}, 9.2f, {0, -0.6f, -0.8f}},
    };
    for (const auto& [ray, distance, normal] : cases) {
        const auto results = physics.Raycast(ray, hits);
        ASSERT_EQ(results.size(), 1u) << distance;
        EXPECT_NEAR(results[0].distance, distance, 1e-4);
        EXPECT_NEAR(glm::distance(results[0].normal, normal), 0, 1e-4) << distance;
        EXPECT_NEAR(glm::distance(results[0].point, ray.origin + ray.direction * distance), 0,
                    1e-4);
    }
    // Rays don't hit a collider from the inside, and miss it beside its round end.
    EXPECT_TRUE(physics.Raycast({{20, 2.9f, 0}, {0, -1, 0}}, hits).empty());
    EXPECT_TRUE(physics.Raycast({{20.9f, 2.9f, -10}, {0, 0, 1}}, hits).empty());
}

TEST_F(Raycasts, ZeroLengthRayFindsCollidersAtPoint) {
    auto& ball = CreateCollider<CircleCollider2D>("ball", {1, 1, 50});
    ball.GetNode().transform.SetScale(Vector3(4));
    CreateCollider<BoxCollider2D>("tile", {0, 0, 0});
    CreateCollider<BoxCollider2D>("next", {5, 0, 0});
    EXPECT_EQ(GetNames(physics.Raycast2D({0.4f, 0.4f}, {0, 0}, hits2D)), "ball tile ");
    EXPECT_EQ(GetNames(physics.Raycast2D({0.4f, 0.4f}, {1e-7f, 0}, hits2D)), "ball tile ");
    EXPECT_EQ(GetNames(physics.Raycast2D({-0.9f, 0}, {0, 0}, hits2D)), "");

    const auto results = physics.Raycast2D({0, 0}, {2, 0}, hits2D, 9);
    EXPECT_EQ(GetNames(results), "ball tile next ");
    EXPECT_EQ(results[0].distance, 0);
    EXPECT_FLOAT_EQ(results[2].distance, 4.5f);
    EXPECT_FLOAT_EQ(results[2].fraction, 0.5f);
    EXPECT_EQ(results[2].normal, Vector2(-1, 0));
    EXPECT_EQ(results[2].point, Vector2(4.5f, 0));
}

}  // namespace
}  // namespace ruvo::host
