#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "base/Errors.h"
#include "host/motion/Animator.h"
#include "host/motion/ParticleRenderer.h"
#include "host/motion/Physics.h"
#include "host/motion/WorldTweens.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;

/// A model of a block on two legs, 1 unit high, with a nose at z = 0.5 and an arm on its left side.
constexpr const char* modelJson = R"({
    "element": "fire", "size": 2, "colors": {"red": "#ff0000"},
    "joints": {"body": [0, 0.2, 0], "leg": [0.2, 0.2, 0], "arm": [0.5, 0.6, 0]},
    "body": [{"color": "red", "at": [0, 0.6, 0], "size": [0.4, 0.4, 0.4], "corner": 0.05}],
    "pieces": [
        {"joint": "leg", "color": "red", "path": [[0.2, 0.3, 0, 0.1], [0.2, 0.1, 0, 0.1]]},
        {"color": "red", "at": [0, 0.6, 0.45], "size": [0.05, 0.05, 0.05]},
        {"joint": "arm", "color": "red", "at": [0.6, 0.6, 0], "size": [0.2, 0.1, 0.1], "alone": true}
    ]
})";

struct Worlds : TemplateFiles {
    Worlds() {
        Write("Fellow.json", modelJson);
        Write("Wave.json", R"({"seconds": 1, "tracks": [
            {"joint": "arm", "turn": [[0, 0, 0, 0], [1, 0, 0, 90]]},
            {"joint": "root", "move": [[0, 0, 0, 0], [0.5, 0, -1, 0], [1, 0, 1, 0]]}]})");
    }
};

TEST_F(Worlds, ModelStaysOnGroundAndMovesItsLocators) {
    Write("Moves.json", R"({"states": [{"name": "Rest"}, {"name": "Wave", "clips": ["Wave"]}]})");
    Node& node = Load(R"({"ModelRenderer": {"model": "Fellow"}, "Animator": {"controller": "Moves"},
        "/Hand": {"Locator": {"joint": "left arm", "place": [0, 0.6, 0.5]}},
        "/Nose": {"Locator": {"place": [0.5, 0.6, 1]}}})");
    const auto& renderer = *node.Get<ModelRenderer>();
    ExpectNear(renderer.GetModel().BoundsMin(), {-0.8f, 0, -0.4f}, 0.06f);
    const auto getPosition = [&](std::string_view name) {
        return node.Find(name)->transform.Position();
    };
    // The model's left side has negative x.
    EXPECT_LT(getPosition("Hand").x, -1.3f);
    EXPECT_GT(getPosition("Nose").z, 0.9f);

    auto& animator = *node.Get<Animator>();
    animator.Play("Wave");
    app.RunFor(0.52);
    // The clip alone would move the leg into the ground.
    const float footHeight = renderer.TransformPoint(Joint::LeftLeg, {-0.2f, 0, 0}).y;
    EXPECT_NEAR(footHeight, 0, 0.02f);
    app.RunFor(0.6);
    EXPECT_NEAR(renderer.TransformPoint(Joint::Root, Vector3(0)).y, 2, 0.02f);
    // The arm points up, and the hand's locator has followed it.
    EXPECT_GT(getPosition("Hand").y, 2 + 2 * 0.8f);
    EXPECT_NEAR(getPosition("Hand").x, -1, 0.2f);

    EXPECT_THROW(Load(R"({"ModelRenderer": {"model": "Nobody"}})"), MalformedDataError);
    Write("Wrong.json", R"({"tracks": [{"joint": "fin"}]})");
    Write("Moves.json", R"({"states": [{"name": "Rest", "clips": ["Wrong"]}]})");
    EXPECT_THROW(Load(R"({"Animator": {"controller": "Moves"}})"), MalformedDataError);
}

TEST_F(Worlds, ShadowsStayOnTheGroundAndFade) {
    Node& node = Load(R"({"ModelRenderer": {"model": "Fellow"}, "/Shadow": {"Shadow": {}}})");
    const auto& camera = CreateNode("eye").Add<Camera>();
    const auto getShadow = [&] { return Service<World>().GetDrawList(camera).shadows.at(0); };
    const auto initialShadow = getShadow();
    JointTransforms jump{};
    jump[Joint::Root].translation = {0, 1, 0.5f};
    node.Get<ModelRenderer>()->SetJointTransforms(jump);
    const auto raisedShadow = getShadow();
    EXPECT_EQ(raisedShadow.center.y, initialShadow.center.y);
    EXPECT_GT(raisedShadow.center.z, 0.9f);
    EXPECT_LT(raisedShadow.strength, initialShadow.strength);
    EXPECT_LT(raisedShadow.size.x, initialShadow.size.x);
}

TEST_F(Worlds, ObjectsFadeIndependently) {
    Write("Two.json", R"({"/A": {"ModelRenderer": {"model": "Fellow"}},
                          "/B": {"position": [0, 0, 9], "ModelRenderer": {"model": "Fellow"}}})");
    Node& objects = CreateFromTemplate("Two");
    Material& fadedMaterial = objects.Find("A")->Get<ModelRenderer>()->material;
    const auto& camera = CreateNode("eye").Add<Camera>();
    const auto count = [&] {
        const WorldDrawList& list = Service<World>().GetDrawList(camera);
        return std::pair(list.opaqueModels.size(), list.transparentModels.size());
    };
    EXPECT_EQ(count(), std::pair(2ul, 0ul));
    fadedMaterial.shader = Material::Shader::Transparent;
    fadedMaterial.color.a = 0.5f;
    EXPECT_EQ(count(), std::pair(1ul, 1ul));
    fadedMaterial.color.a = 0;
    EXPECT_EQ(count(), std::pair(1ul, 0ul));
    objects.Find("B")->SetActive(false);
    EXPECT_EQ(count(), std::pair(0ul, 0ul));
}

TEST_F(Worlds, TweensWorkInWorldSpace) {
    Write("Ship.json", R"({"position": [10, 0, 0], "rotation": [0, 90, 0],
                           "/Crew": {"ModelRenderer": {"model": "Fellow"}}})");
    Node& crew = *CreateFromTemplate("Ship").Find("Crew");
    auto& renderer = *crew.Get<ModelRenderer>();
    Play(MoveToWorldPosition(crew, {0, 2, 0}, 0.2f), RotateTowards(crew, {-5, 2, 0}, 0.2f),
         FadeTo(renderer, 0.25f, 0.2f));
    app.RunFor(0.7);
    ExpectNear(crew.transform.WorldPosition(), {0, 2, 0});
    ExpectNear(crew.transform.Forward(), {-1, 0, 0});
    EXPECT_FLOAT_EQ(renderer.material.color.a, 0.25f);
}

TEST_F(Worlds, AnimatorsMoveCamerasSmoothly) {
    Write("Flight.json", R"({"states": [{"name": "Fly", "moves": {"/Eye": {
        "position": [[0, [0, 0, 0]], [1, [10, 1, 0]], [2, [20, 0, 0]]],
        "rotation": [[0, [20, 350, 0]], [2, [20, 370, 0]]],
        "fieldOfView": [[0, 60], [2, 30]]}}}]})");
    Write("Rig.json", R"({"Animator": {"controller": "Flight"}, "/Eye": {"Camera": {}}})");
    auto& camera = *CreateFromTemplate("Rig").GetInChildren<Camera>();
    const Transform& cameraTransform = camera.GetNode().transform;
    app.AdvanceFrame();
    app.AdvanceFrame(0.5);
    // The camera starts slowly, and doesn't stop at the second point.
    EXPECT_LT(cameraTransform.Position().x, 5);
    app.AdvanceFrame(0.5);
    ExpectNear(cameraTransform.Position(), {10, 1, 0});
    ExpectNear(cameraTransform.EulerAngles(), {20, 0, 0}, 0.1f);
    EXPECT_FLOAT_EQ(camera.fieldOfView, 45);
    app.AdvanceFrame(0.1);
    EXPECT_NEAR(cameraTransform.Position().x, 11, 0.2f);
}

TEST_F(Worlds, AnimatorsScaleAndColourModels) {
    Write("Glow.json", R"({"states": [{"name": "Glow", "moves": {
        "scale": [[0, 1], [1, 3]], "color": [[0, "#ffffff"], [1, "#ff000080"]]}}]})");
    Write("Thing.json",
          R"({"Animator": {"controller": "Glow"}, "ModelRenderer": {"model": "Fellow"}})");
    const Node& modelNode = CreateFromTemplate("Thing");
    app.RunFor(1.1);
    EXPECT_EQ(modelNode.transform.Scale(), Vector3(3));
    const Color color = modelNode.Get<ModelRenderer>()->material.color;
    EXPECT_FLOAT_EQ(color.g, 0);
    EXPECT_NEAR(color.a, 0.5f, 0.01f);
}

TEST_F(Worlds, ParticleSizeFollowsObjectScale) {
    Write("Dust.json", R"({"scale": [3, 3, 3], "ParticleRenderer": {}, "Particles": {"kinds": [
        {"sprite": "Dot", "burst": 1, "seconds": [9, 9], "startSize": 2, "endSize": 2},
        {"sprite": "Dot", "burst": 1, "seconds": [9, 9], "startSize": 2, "endSize": 2, "stays": true}
    ]}})");
    Write("Dot.svg", R"(<svg width="4" height="4"><rect width="4" height="4"/></svg>)");
    Node& dust = CreateFromTemplate("Dust");
    dust.Get<Particles>()->Play();
    app.AdvanceFrame();
    dust.transform.SetScale(Vector3(1));
    const auto& camera = CreateNode("eye").Add<Camera>();
    std::vector<float> widths;
    for (const auto& quad : Service<World>().GetDrawList(camera).quads) {
        widths.push_back(glm::distance(quad.corners[0].position, quad.corners[3].position));
    }
    EXPECT_THAT(widths, testing::UnorderedElementsAre(testing::FloatEq(2), testing::FloatEq(6)));
}

TEST_F(Worlds, SurfaceMarksRequireKnownColourAndPiece) {
    const auto getModelError = [&](const std::string& color,
                                   const std::string& pieceName) -> std::string {
        Write("Painted.json", R"({"colors": {"red": "#ff0000"}, "pieces": [
            {"name": "lid", "color": "red", "size": [1, 1, 1]}], "marks": [
            {"color": ")" + color +
                                  R"(", "size": [0.1, 0.1], "on": ")" + pieceName + R"("}]})");
        Service<Templates>().ClearIfChanged();
        try {
            EXPECT_FALSE(LoadModel("Painted")->Mesh(Detail::Coarse).vertices.empty());
        } catch (const std::exception& error) {
            return error.what();
        }
        return "none";
    };
    EXPECT_EQ(getModelError("rod", "lid"), "Painted.json: Unknown colour \"rod\"");
    EXPECT_EQ(getModelError("red", "cup"),
              "Painted.json: Can't paint on the unknown piece \"cup\"");
    EXPECT_EQ(getModelError("red", ""), "Painted.json: Can't paint on the unknown piece \"\"");
    EXPECT_EQ(getModelError("red", "lid"), "none");
}

TEST_F(Worlds, SteepConesDoNotOccludeThemselves) {
    Write("Cone.json", R"({"colors": {"red": "#ff0000"}, "pieces": [{"color": "red",
        "path": [[0, 0, 0, 1], [0, 0.15, 0, 0.7], [0, 0.3, 0, 0.4], [0, 0.45, 0, 0.1]]}]})");
    const Model cone(ReadModelDescription("Cone"));
    for (const ModelVertex& vertex : cone.Mesh(Detail::Fine).vertices) {
        EXPECT_GT(vertex.color[3], 240) << vertex.position.y;
    }
}

TEST_F(Worlds, CamerasCullInvisibleObjects) {
    Write("One.json", R"({"position": [0, 0, 10], "ModelRenderer": {"model": "Fellow"}})");
    Node& node = CreateFromTemplate("One");
    const auto& camera = CreateNode("eye").Add<Camera>();
    const auto isSeenAt = [&](Vector3 position) {
        node.transform.SetPosition(position);
        return !Service<World>().GetDrawList(camera).opaqueModels.empty();
    };
    EXPECT_TRUE(isSeenAt({0, 0, 10}));
    EXPECT_FALSE(isSeenAt({0, 0, -10}));
    EXPECT_FALSE(isSeenAt({0, 0, 120}));
    // At this distance, the view reaches 3.2 units to each side, and the model is 2 units wide.
    EXPECT_TRUE(isSeenAt({4, 0, 10}));
    EXPECT_FALSE(isSeenAt({12, 0, 10}));
    EXPECT_FALSE(isSeenAt({0, 14, 10}));
}

TEST_F(Worlds, TriggersReportEachOverlapOnce) {
    Write("Pair.json", R"({
        "/Target": {"position": [3, 0, 0], "CapsuleCollider": {"radius": 0.5, "height": 2}},
        "/Probe": {"SphereCollider": {"radius": 0.5, "isTrigger": true}}})");
    Node& pair = CreateFromTemplate("Pair");
    Node &target = *pair.Find("Target"), &probe = *pair.Find("Probe");
    std::string events;
    const auto probeSubscription = probe.Get<Collider>()->OverlapStarted.Subscribe(
        [&](Collider& other) { events += "probe>" + other.GetNode().Name() + " "; });
    const auto targetSubscription = target.Get<Collider>()->OverlapStarted.Subscribe(
        [&](Collider& other) { events += "target>" + other.GetNode().Name() + " "; });
    const auto takeEventsAfterDelay = [&] {
        app.RunFor(0.1);
        return std::exchange(events, "");
    };
    EXPECT_EQ(takeEventsAfterDelay(), "");
    // The probe touches the upper half of the capsule, not its middle.
    probe.transform.SetPosition({2.2f, 0.9f, 0});
    EXPECT_EQ(takeEventsAfterDelay(), "target>Probe probe>Target ");
    EXPECT_EQ(takeEventsAfterDelay(), "");
    probe.transform.SetPosition({2.2f, 1.6f, 0});
    EXPECT_EQ(takeEventsAfterDelay(), "");
    target.Get<Collider>()->SetEnabled(false);
    probe.transform.SetPosition({3, 0, 0});
    EXPECT_EQ(takeEventsAfterDelay(), "");
    target.Get<Collider>()->SetEnabled(true);
    EXPECT_EQ(takeEventsAfterDelay(), "target>Probe probe>Target ");
    target.transform.SetScale(Vector3(3));
    probe.transform.SetPosition({1.2f, 0, 0});
    EXPECT_EQ(takeEventsAfterDelay(), "");
    probe.Get<Collider>()->isTrigger = false;
    EXPECT_EQ(takeEventsAfterDelay(), "");
    probe.Get<Collider>()->isTrigger = true;
    EXPECT_EQ(takeEventsAfterDelay(), "target>Probe probe>Target ");
}

TEST_F(Worlds, ParticlesCollideWithSolidObjects) {
    Write("Beam.json", R"({
        "/Gun": {"Particles": {"playsAtOnce": true, "loop": true, "collides": true, "kinds": [
            {"rate": 20, "seconds": [1, 1], "distance": [10, 10], "cone": 0, "slowing": 0}]}},
        "/Ghost": {"position": [0, 0, 2], "SphereCollider": {"isTrigger": true}},
        "/Wall": {"position": [0, 0, 5], "BoxCollider": {}}})");
    Node& beam = CreateFromTemplate("Beam");
    auto& particles = *beam.Find("Gun")->Get<Particles>();
    std::vector<std::string> hitNames;
    const auto subscription =
        particles.Collided.Subscribe([&](Node& node) { hitNames.push_back(node.Name()); });
    EXPECT_TRUE(particles.IsEmitting());
    app.RunFor(0.4);
    EXPECT_THAT(hitNames, ElementsAre());
    app.RunFor(0.17);
    EXPECT_GE(hitNames.size(), 1u);
    EXPECT_THAT(hitNames, testing::Each("Wall"));
    for (const auto& particle : particles.LiveParticles()) {
        ExpectNear(particle.position, {0, 0, particle.age * 10});
        EXPECT_LT(particle.position.z, 4.6f);
    }
    particles.StopEmitting();
    EXPECT_FALSE(particles.IsEmitting());
    EXPECT_FALSE(particles.IsStopped());
    app.RunFor(1);
    EXPECT_TRUE(particles.IsStopped());
    particles.Emit(3);
    EXPECT_EQ(particles.LiveParticles().size(), 3u);
}

}  // namespace
}  // namespace ruvo::host
