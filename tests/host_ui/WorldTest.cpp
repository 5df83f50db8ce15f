#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "base/Errors.h"
#include "base/Text.h"
#include "host/motion/Animator.h"
#include "host/motion/ParticleRenderer.h"
#include "host/motion/Physics.h"
#include "host/motion/WorldTweens.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::IsEmpty;

/// A model of a block on two legs, with a nose at z = 0.5 and an arm on its left side. It is 1 unit
/// high, but shown at twice its size.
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
    Worlds() { Write("Fellow.json", modelJson); }

    const WorldDrawList& GetDrawList() const { return Service<World>().GetDrawList(camera); }

    const Camera& camera = CreateNode("eye").Add<Camera>();
};

/// A fixture with a model that can wave. It then raises its left arm and jumps.
struct WavingModel : Worlds {
    Node& CreateModel() {
        Write("Wave.json", R"({"seconds": 1, "tracks": [
            {"joint": "arm", "turn": [[0, 0, 0, 0], [1, 0, 0, 90]]},
            {"joint": "root", "move": [[0, 0, 0, 0], [0.5, 0, -1, 0], [1, 0, 1, 0]]}]})");
        Write("Moves.json",
              R"({"states": [{"name": "Rest"}, {"name": "Wave", "clips": ["Wave"]}]})");
        return Load(R"({"ModelRenderer": {"model": "Fellow"}, "Animator": {"controller": "Moves"},
            "/Hand": {"Locator": {"joint": "left arm", "place": [0, 0.6, 0.5]}},
            "/Nose": {"Locator": {"place": [0.5, 0.6, 1]}}})");
    }

    Node& node = CreateModel();
    const ModelRenderer& renderer = *node.Get<ModelRenderer>();
    const Transform& hand = node.Find("Hand")->transform;
};

TEST_F(WavingModel, HasLocatorsAtItsEdges) {
    // The model's left side has negative x.
    ExpectNear(renderer.GetModel().BoundsMin(), {-0.8f, 0, -0.4f}, 0.06f);
    EXPECT_LT(hand.Position().x, -1.3f);
    EXPECT_GT(node.Find("Nose")->transform.Position().z, 0.9f);
}

TEST_F(WavingModel, DoesNotSinkIntoGround) {
    // After half of the clip, its movement alone would put the leg into the ground.
    node.Get<Animator>()->Play("Wave");
    app.RunFor(0.52);
    const float footHeight = renderer.TransformPoint(Joint::LeftLeg, {-0.2f, 0, 0}).y;
    EXPECT_NEAR(footHeight, 0, 0.02f);
}

TEST_F(WavingModel, MovesLocatorWithItsArm) {
    node.Get<Animator>()->Play("Wave");
    app.RunFor(1.12);

    // The model is in the air, and its arm points up.
    constexpr float modelSize = 2;
    constexpr float height = 1 * modelSize;
    EXPECT_NEAR(renderer.TransformPoint(Joint::Root, Vector3(0)).y, height, 0.02f);
    EXPECT_GT(hand.Position().y, height + 0.8f * modelSize);
    EXPECT_NEAR(hand.Position().x, -1, 0.2f);
}

TEST_F(Worlds, UnknownModelsAndJointsAreRejected) {
    EXPECT_THROW(Load(R"({"ModelRenderer": {"model": "Nobody"}})"), MalformedDataError);
    Write("Wrong.json", R"({"tracks": [{"joint": "fin"}]})");
    Write("Moves.json", R"({"states": [{"name": "Rest", "clips": ["Wrong"]}]})");
    EXPECT_THROW(Load(R"({"Animator": {"controller": "Moves"}})"), MalformedDataError);
}

TEST_F(Worlds, ShadowsStayOnTheGroundAndFade) {
    Node& node = Load(R"({"ModelRenderer": {"model": "Fellow"}, "/Shadow": {"Shadow": {}}})");
    const auto initialShadow = GetDrawList().shadows.at(0);

    JointTransforms jumpForward{};
    jumpForward[Joint::Root].translation = {0, 1, 0.5f};
    node.Get<ModelRenderer>()->SetJointTransforms(jumpForward);

    const auto shadow = GetDrawList().shadows.at(0);
    EXPECT_EQ(shadow.center.y, initialShadow.center.y);
    EXPECT_GT(shadow.center.z, 0.9f);
    EXPECT_LT(shadow.strength, initialShadow.strength);
    EXPECT_LT(shadow.size.x, initialShadow.size.x);
}

TEST_F(Worlds, ObjectsFadeIndependently) {
    Write("Two.json", R"({"/A": {"ModelRenderer": {"model": "Fellow"}},
                          "/B": {"position": [0, 0, 9], "ModelRenderer": {"model": "Fellow"}}})");
    Node& objects = CreateFromTemplate("Two");
    const auto getDrawnModels = [&] {
        const WorldDrawList& list = GetDrawList();
        return Format("{0} opaque, {1} transparent", list.opaqueModels.size(),
                      list.transparentModels.size());
    };
    EXPECT_EQ(getDrawnModels(), "2 opaque, 0 transparent");

    Material& material = objects.Find("A")->Get<ModelRenderer>()->material;
    material.shader = Material::Shader::Transparent;
    material.color.a = 0.5f;
    EXPECT_EQ(getDrawnModels(), "1 opaque, 1 transparent");
    material.color.a = 0;
    EXPECT_EQ(getDrawnModels(), "1 opaque, 0 transparent");

    objects.Find("B")->SetActive(false);
    EXPECT_EQ(getDrawnModels(), "0 opaque, 0 transparent");
}

TEST_F(Worlds, TweensWorkInWorldSpace) {
    Write("Ship.json", R"({"position": [10, 0, 0], "rotation": [0, 90, 0],
                           "/Crew": {"ModelRenderer": {"model": "Fellow"}}})");
    Node& crew = *CreateFromTemplate("Ship").Find("Crew");
    auto& renderer = *crew.Get<ModelRenderer>();

    // The crew first moves, then turns, then fades.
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
    const auto& movingCamera = *CreateFromTemplate("Rig").GetInChildren<Camera>();
    const Transform& cameraTransform = movingCamera.GetNode().transform;
    // The animation starts in the first frame.
    app.AdvanceFrame();

    app.AdvanceFrame(0.5);
    EXPECT_LT(cameraTransform.Position().x, 5) << "the camera must start slowly";

    app.AdvanceFrame(0.5);
    ExpectNear(cameraTransform.Position(), {10, 1, 0});
    ExpectNear(cameraTransform.EulerAngles(), {20, 0, 0}, 0.1f);
    EXPECT_FLOAT_EQ(movingCamera.fieldOfView, 45);

    app.AdvanceFrame(0.1);
    EXPECT_NEAR(cameraTransform.Position().x, 11, 0.2f) << "the camera must not stop on the way";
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

    // Only the particle that "stays" in the world keeps its initial scale of 3.
    dust.transform.SetScale(Vector3(1));
    std::vector<float> widths;
    for (const auto& quad : GetDrawList().quads) {
        widths.push_back(glm::distance(quad.corners[0].position, quad.corners[3].position));
    }
    EXPECT_THAT(widths, testing::UnorderedElementsAre(testing::FloatEq(2), testing::FloatEq(6)));
}

TEST_F(Worlds, SurfaceMarksRequireKnownColourAndPiece) {
    const std::string modelStart = R"({"colors": {"red": "#ff0000"},
        "pieces": [{"name": "lid", "color": "red", "size": [1, 1, 1]}],
        "marks": [{"size": [0.1, 0.1], )";
    const auto loadModelWithMark = [&](const std::string& mark) {
        Write("Painted.json", modelStart + mark + "}]}");
        return LoadModel("Painted");
    };
    const struct {
        const char* mark;
        const char* message;
    } invalidMarks[] = {
        {R"("color": "rod", "on": "lid")", "Painted.json: Unknown colour \"rod\""},
        {R"("color": "red", "on": "cup")",
         "Painted.json: Can't paint on the unknown piece \"cup\""},
        {R"("color": "red", "on": "")", "Painted.json: Can't paint on the unknown piece \"\""},
    };
    for (const auto& [mark, message] : invalidMarks) {
        EXPECT_THAT([&] { loadModelWithMark(mark); },
                    testing::ThrowsMessage<MalformedDataError>(message));
    }
    const ModelPtr model = loadModelWithMark(R"("color": "red", "on": "lid")");
    EXPECT_FALSE(model->Mesh(Detail::Coarse).vertices.empty());
}

TEST_F(Worlds, SteepConesDoNotOccludeThemselves) {
    Write("Cone.json", R"({"colors": {"red": "#ff0000"}, "pieces": [{"color": "red",
        "path": [[0, 0, 0, 1], [0, 0.15, 0, 0.7], [0, 0.3, 0, 0.4], [0, 0.45, 0, 0.1]]}]})");
    const Model cone(ReadModelDescription("Cone"));
    for (const ModelVertex& vertex : cone.Mesh(Detail::Fine).vertices) {
        // Without occlusion, the value is 255.
        const int ambientOcclusion = vertex.color[3];
        EXPECT_GT(ambientOcclusion, 240) << "at height " << vertex.position.y;
    }
}

TEST_F(Worlds, CamerasCullInvisibleObjects) {
    Write("One.json", R"({"position": [0, 0, 10], "ModelRenderer": {"model": "Fellow"}})");
    Node& node = CreateFromTemplate("One");
    const auto isSeenAt = [&](Vector3 position) {
        node.transform.SetPosition(position);
        return !GetDrawList().opaqueModels.empty();
    };
    EXPECT_TRUE(isSeenAt({0, 0, 10}));
    EXPECT_FALSE(isSeenAt({0, 0, -10})) << "behind the camera";
    EXPECT_FALSE(isSeenAt({0, 0, 120})) << "too far away";

    // At this distance, the view reaches 3.2 units to each side, and the model is 2.4 units wide.
    EXPECT_TRUE(isSeenAt({4, 0, 10}));
    EXPECT_FALSE(isSeenAt({12, 0, 10}));
    EXPECT_FALSE(isSeenAt({0, 14, 10}));
}

/// A fixture with an upright capsule at x = 3, and a spherical trigger at the origin.
struct Triggers : TemplateFiles {
    Triggers() {
        for (Collider* const collider : {&target, &probe}) {
            subscriptions.push_back(collider->OverlapStarted.Subscribe([=, this](Collider& other) {
                overlaps.push_back(collider->GetNode().Name() + " meets " + other.GetNode().Name());
            }));
        }
    }

    Node& CreatePair() {
        Write("Pair.json", R"({
            "/Target": {"position": [3, 0, 0], "CapsuleCollider": {"radius": 0.5, "height": 2}},
            "/Probe": {"SphereCollider": {"radius": 0.5, "isTrigger": true}}})");
        return CreateFromTemplate("Pair");
    }
    void MoveProbe(Vector3 position) { probe.GetNode().transform.SetPosition(position); }
    /// Returns the overlaps that are reported within 0.1 seconds.
    std::vector<std::string> TakeNewOverlaps() {
        app.RunFor(0.1);
        return std::exchange(overlaps, {});
    }

    Node& pair = CreatePair();
    Collider& target = *pair.Find("Target")->Get<Collider>();
    Collider& probe = *pair.Find("Probe")->Get<Collider>();
    const Vector3 targetCenter{3, 0, 0};
    std::vector<std::string> overlaps;
    const std::vector<std::string> newOverlap = {"Target meets Probe", "Probe meets Target"};
    std::vector<Subscription> subscriptions;
};

TEST_F(Triggers, ReportEachOverlapOnce) {
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());

    // The probe touches the upper half of the capsule, not its middle.
    MoveProbe({2.2f, 0.9f, 0});
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
    MoveProbe(targetCenter);
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty()) << "they already overlap";

    const Vector3 aboveTarget(2.2f, 1.6f, 0);
    MoveProbe(aboveTarget);
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
    MoveProbe(targetCenter);
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
}

TEST_F(Triggers, IgnoreDisabledColliders) {
    target.SetEnabled(false);
    MoveProbe(targetCenter);
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
    target.SetEnabled(true);
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
}

TEST_F(Triggers, TakeScaleIntoAccount) {
    MoveProbe({1.2f, 0, 0});
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
    target.GetNode().transform.SetScale(Vector3(3));
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
}

TEST_F(Triggers, OtherCollidersReportNothing) {
    MoveProbe(targetCenter);
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
    probe.isTrigger = false;
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
    probe.isTrigger = true;
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
}

TEST_F(TemplateFiles, ParticlesCollideWithSolidObjects) {
    // The particles fly along the z axis at 10 units per second. The wall begins at 4.5 units.
    Write("Beam.json", R"({
        "/Gun": {"Particles": {"playsAtOnce": true, "loop": true, "collides": true, "kinds": [
            {"rate": 20, "seconds": [1, 1], "distance": [10, 10], "cone": 0, "slowing": 0}]}},
        "/Ghost": {"position": [0, 0, 2], "SphereCollider": {"isTrigger": true}},
        "/Wall": {"position": [0, 0, 5], "BoxCollider": {}}})");
    auto& particles = *CreateFromTemplate("Beam").Find("Gun")->Get<Particles>();
    std::vector<std::string> hitNames;
    const auto subscription =
        particles.Collided.Subscribe([&](Node& node) { hitNames.push_back(node.Name()); });
    app.RunFor(0.4);
    EXPECT_THAT(hitNames, IsEmpty());

    app.RunFor(0.17);
    EXPECT_THAT(hitNames, testing::AllOf(testing::Not(IsEmpty()), testing::Each("Wall")));
    for (const auto& particle : particles.LiveParticles()) {
        ExpectNear(particle.position, {0, 0, particle.age * 10});
        EXPECT_LT(particle.position.z, 4.6f) << "the particle is in the wall";
    }
}

TEST_F(TemplateFiles, ParticlesCanBeEmittedAfterStopping) {
    const Node& node = Load(R"({"Particles": {"playsAtOnce": true, "loop": true, "kinds": [
        {"rate": 20, "seconds": [0.5, 0.5]}]}})");
    auto& particles = *node.Get<Particles>();
    EXPECT_TRUE(particles.IsEmitting());
    app.RunFor(0.4);

    particles.StopEmitting();
    EXPECT_FALSE(particles.IsEmitting());
    EXPECT_FALSE(particles.IsStopped()) << "the existing particles remain";
    app.RunFor(1);
    EXPECT_TRUE(particles.IsStopped());

    particles.Emit(3);
    EXPECT_EQ(particles.LiveParticles().size(), 3u);
}

}  // namespace
}  // namespace ruvo::host
