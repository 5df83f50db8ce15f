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

using testing::AllOf;
using testing::Each;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::ThrowsMessage;

/// A fixture with a camera that looks along the z axis.
struct Worlds : OwnTemplates {
    /// Creates a cube that is 2 units wide.
    Node& CreateCube(Vector3 position = {0, 0, 10}) {
        Write("Cube.json", R"({"colors": {"red": "#ff0000"},
                               "pieces": [{"color": "red", "size": [1, 1, 1], "corner": 0.1}]})");
        Node& cube = CreateNode<ModelRenderer>("cube");
        cube.Get<ModelRenderer>()->SetModel(LoadModel("Cube"));
        cube.transform.SetPosition(position);
        return cube;
    }
    const WorldDrawList& GetDrawList() const { return Service<World>().GetDrawList(camera); }
    bool IsCubeDrawnAt(Vector3 position) {
        Node& cube = CreateCube(position);
        const bool isDrawn = !GetDrawList().opaqueModels.empty();
        cube.DestroyImmediate();
        return isDrawn;
    }

    const Camera& camera = CreateNode("eye").Add<Camera>();
};

/// A model of a block on two legs, with a nose at z = 0.5 and an arm on its left side. It is 1 unit
/// high, but shown at twice its size.
constexpr const char* fellowJson = R"({
    "element": "fire", "size": 2, "colors": {"red": "#ff0000"},
    "joints": {"body": [0, 0.2, 0], "leg": [0.2, 0.2, 0], "arm": [0.5, 0.6, 0]},
    "body": [{"color": "red", "at": [0, 0.6, 0], "size": [0.4, 0.4, 0.4], "corner": 0.05}],
    "pieces": [
        {"joint": "leg", "color": "red", "path": [[0.2, 0.3, 0, 0.1], [0.2, 0.1, 0, 0.1]]},
        {"color": "red", "at": [0, 0.6, 0.45], "size": [0.05, 0.05, 0.05]},
        {"joint": "arm", "color": "red", "at": [0.6, 0.6, 0], "size": [0.2, 0.1, 0.1], "alone": true}
    ]
})";

/// A fixture with a model that can wave. It then raises its left arm, crouches and jumps.
struct WavingModel : OwnTemplates {
    Node& CreateModel() {
        Write("Fellow.json", fellowJson);
        Write("Wave.json", R"({"seconds": 1, "tracks": [
            {"joint": "arm", "turn": [[0, 0, 0, 0], [1, 0, 0, 90]]},
            {"joint": "root", "move": [[0, 0, 0, 0], [0.5, 0, -1, 0], [1, 0, 1, 0]]}]})");
        Write("Moves.json",
              R"({"states": [{"name": "Rest"}, {"name": "Wave", "clips": ["Wave"]}]})");
        return Load(R"({"ModelRenderer": {"model": "Fellow"}, "Animator": {"controller": "Moves"},
            "/Hand": {"Locator": {"joint": "left arm", "place": [0, 0.6, 0.5]}},
            "/Nose": {"Locator": {"place": [0.5, 0.6, 1]}}})");
    }

    /// Plays the animation, which takes a second, for the given time.
    void Wave(double seconds) {
        node.Get<Animator>()->Play("Wave");
        // The first frame only starts the animation.
        app.AdvanceFrame();
        app.AdvanceFrame(seconds);
    }

    static constexpr float modelSize = 2;
    Node& node = CreateModel();
    const ModelRenderer& renderer = *node.Get<ModelRenderer>();
    const Transform& hand = node.Find("Hand")->transform;
    const Transform& nose = node.Find("Nose")->transform;
};

TEST_F(WavingModel, BoundsReachFromLeftHandToNose) {
    // The model's left side has negative x.
    ExpectNear(renderer.GetModel().BoundsMin(), {-0.8f, 0, -0.4f}, 0.06f);
    EXPECT_NEAR(renderer.GetModel().BoundsMax().z, 0.5f, 0.06f);
}

TEST_F(WavingModel, HasLocatorsAtEdgesOfItsBounds) {
    EXPECT_NEAR(hand.Position().x, renderer.GetModel().BoundsMin().x * modelSize, 0.01f);
    EXPECT_NEAR(nose.Position().z, renderer.GetModel().BoundsMax().z * modelSize, 0.01f);
}

TEST_F(WavingModel, DoesNotSinkIntoGround) {
    // Here, the animation moves the model down, which would put its feet into the ground.
    Wave(0.5);
    const float footHeight = renderer.TransformPoint(Joint::LeftLeg, {-0.2f, 0, 0}).y;
    EXPECT_NEAR(footHeight, 0, 0.02f);
}

TEST_F(WavingModel, Jumps) {
    Wave(1);
    constexpr float jumpHeight = 1 * modelSize;
    EXPECT_NEAR(renderer.TransformPoint(Joint::Root, Vector3(0)).y, jumpHeight, 0.02f);
}

TEST_F(WavingModel, ArmTurnsAroundShoulder) {
    Wave(1);
    const Vector3 shoulder(-0.5f, 0.6f, 0);
    ExpectNear(renderer.TransformPoint(Joint::LeftArm, shoulder),
               renderer.TransformPoint(Joint::Body, shoulder));
}

TEST_F(WavingModel, LocatorFollowsRaisedHand) {
    Wave(1);
    const Vector3 shoulder = renderer.TransformPoint(Joint::LeftArm, {-0.5f, 0.6f, 0});
    constexpr float armLength = 0.3f * modelSize;
    ExpectNear(hand.Position(), shoulder + Vector3(0, armLength, 0), 0.1f);
}

TEST_F(OwnTemplates, UnknownModelIsRejected) {
    EXPECT_THROW(Load(R"({"ModelRenderer": {"model": "Nobody"}})"), MalformedDataError);
}

TEST_F(OwnTemplates, UnknownJointInClipIsRejected) {
    Write("Wrong.json", R"({"tracks": [{"joint": "fin"}]})");
    Write("Moves.json", R"({"states": [{"name": "Rest", "clips": ["Wrong"]}]})");
    EXPECT_THROW(Load(R"({"Animator": {"controller": "Moves"}})"), MalformedDataError);
}

/// A fixture with a cube that casts a shadow.
struct CubeShadow : Worlds {
    CubeShadow() { CreateNode<Shadow>("Shadow", &cube); }

    /// Moves the model relative to its object, and returns its shadow.
    WorldDrawList::Shadow MoveModel(Vector3 offset) {
        JointTransforms pose{};
        pose[Joint::Root].translation = offset;
        cube.Get<ModelRenderer>()->SetJointTransforms(pose);
        return GetDrawList().shadows.at(0);
    }

    Node& cube = CreateCube();
};

TEST_F(CubeShadow, StaysOnGroundWhenModelJumps) {
    ExpectNear(MoveModel({0, 0, 0}).center, {0, 0, 10});
    ExpectNear(MoveModel({0, 1, 5}).center, {0, 0, 15});
}

TEST_F(CubeShadow, FadesWhileModelRises) {
    const WorldDrawList::Shadow onGround = MoveModel({0, 0, 0}), inAir = MoveModel({0, 1, 0});
    EXPECT_LT(inAir.strength, onGround.strength);
    EXPECT_LT(inAir.size.x, onGround.size.x);
}

/// A fixture with an opaque cube, and another one that is half transparent.
struct TransparentCube : Worlds {
    TransparentCube() {
        CreateCube();
        material.shader = Material::Shader::Transparent;
        material.color.a = 0.5f;
    }

    Material& material = CreateCube().Get<ModelRenderer>()->material;
};

TEST_F(TransparentCube, DoesNotMakeOtherCubeTransparent) {
    EXPECT_THAT(GetDrawList().opaqueModels, SizeIs(1));
    EXPECT_THAT(GetDrawList().transparentModels, SizeIs(1));
}

TEST_F(TransparentCube, IsNotDrawnOnceInvisible) {
    material.color.a = 0;
    EXPECT_THAT(GetDrawList().opaqueModels, SizeIs(1)) << "the other cube should still be drawn";
    EXPECT_THAT(GetDrawList().transparentModels, IsEmpty());
}

TEST_F(Worlds, InactiveModelIsNotDrawn) {
    Node& cube = CreateCube();
    EXPECT_THAT(GetDrawList().opaqueModels, SizeIs(1));
    cube.SetActive(false);
    EXPECT_THAT(GetDrawList().opaqueModels, IsEmpty());
}

/// A fixture with an object on a ship, which has its own position and direction.
struct WorldTweens : testing::Test {
    WorldTweens() {
        ship.transform.SetPosition({10, 0, 0});
        ship.transform.SetEulerAngles({0, 90, 0});
    }

    Application app;
    Node& ship = CreateNode("ship");
    Node& sailor = CreateNode("sailor", &ship);
};

TEST_F(WorldTweens, MoveToPositionInWorld) {
    Play(MoveToWorldPosition(sailor, {0, 2, 0}, 1));
    app.AdvanceFrame(1);
    ExpectNear(sailor.transform.WorldPosition(), {0, 2, 0});
}

TEST_F(WorldTweens, TurnTowardsPositionInWorld) {
    const Vector3 aheadInWorld(10, 0, 5);
    Play(RotateTowards(sailor, aheadInWorld, 1));
    app.AdvanceFrame(1);
    ExpectNear(sailor.transform.Forward(), {0, 0, 1});
}

TEST_F(WorldTweens, FadeModel) {
    auto& renderer = sailor.Add<ModelRenderer>();
    Play(FadeTo(renderer, 0.25f, 1));
    app.AdvanceFrame(1);
    EXPECT_FLOAT_EQ(renderer.material.color.a, 0.25f);
}

/// A fixture with a camera that flies along the x axis and turns, within two seconds.
struct CameraFlight : OwnTemplates {
    Camera& CreateCamera() {
        Write("Flight.json", R"({"states": [{"name": "Fly", "moves": {
            "position": [[0, [0, 0, 0]], [1, [10, 1, 0]], [2, [20, 0, 0]]],
            "rotation": [[0, [20, 350, 0]], [2, [20, 370, 0]]],
            "fieldOfView": [[0, 60], [2, 30]]}}]})");
        Write("Rig.json", R"({"Animator": {"controller": "Flight"}, "Camera": {}})");
        Node& node = CreateFromTemplate("Rig");
        // The animation starts in the first frame.
        app.AdvanceFrame();
        return *node.Get<Camera>();
    }

    const Camera& camera = CreateCamera();
    const Transform& cameraTransform = camera.GetNode().transform;
};

TEST_F(CameraFlight, StartsSlowly) {
    app.AdvanceFrame(0.1);
    EXPECT_LT(cameraTransform.Position().x, 0.5f) << "at constant speed, it would be at 1";
}

TEST_F(CameraFlight, DoesNotStopAtKeyframe) {
    app.AdvanceFrame(1);
    ExpectNear(cameraTransform.Position(), {10, 1, 0});
    app.AdvanceFrame(0.1);
    EXPECT_NEAR(cameraTransform.Position().x, 11, 0.2f);
}

TEST_F(CameraFlight, TurnsAcrossZeroDegrees) {
    app.AdvanceFrame(1);
    ExpectNear(cameraTransform.EulerAngles(), {20, 0, 0}, 0.1f);
}

TEST_F(CameraFlight, ChangesFieldOfView) {
    app.AdvanceFrame(1);
    EXPECT_FLOAT_EQ(camera.fieldOfView, 45);
}

TEST_F(OwnTemplates, AnimatorScalesWorldObjectsAlongAllAxes) {
    Write("Grow.json", R"({"states": [{"name": "Grow", "moves": {"scale": [[0, 1], [1, 3]]}}]})");
    Write("Thing.json", R"({"Animator": {"controller": "Grow"}})");
    const Node& node = CreateFromTemplate("Thing");
    app.RunFor(1.1);
    EXPECT_EQ(node.transform.Scale(), Vector3(3));
}

TEST_F(OwnTemplates, AnimatorCanColourModel) {
    Write("Glow.json", R"({"states": [{"name": "Glow", "moves": {
        "color": [[0, "#ffffff"], [1, "#ff000080"]]}}]})");
    const Node& node = Load(R"({"Animator": {"controller": "Glow"}, "ModelRenderer": {}})");
    app.RunFor(1.1);
    const Color color = node.Get<ModelRenderer>()->material.color;
    EXPECT_FLOAT_EQ(color.g, 0);
    EXPECT_NEAR(color.a, 0.5f, 0.01f);
}

/// A fixture with an object that emits a particle at a scale of 3. The particle's own width is 2.
struct ScaledParticle : Worlds {
    /// Returns the particle's width after the object has shrunk to its normal size.
    float GetWidthAfterShrinking(bool staysInWorld) {
        Write("Dot.svg", R"(<svg width="4" height="4"><rect width="4" height="4"/></svg>)");
        Write("Dust.json", R"({"scale": [3, 3, 3], "ParticleRenderer": {}, "Particles": {"kinds": [
            {"sprite": "Dot", "burst": 1, "seconds": [9, 9], "startSize": 2, "endSize": 2,
             "stays": )" + std::string(staysInWorld ? "true" : "false") +
                               "}]}}");
        Node& dust = CreateFromTemplate("Dust");
        dust.Get<Particles>()->Play();
        app.AdvanceFrame();
        dust.transform.SetScale(Vector3(1));
        const auto& corners = GetDrawList().quads.at(0).corners;
        return glm::distance(corners[0].position, corners[3].position);
    }
};

TEST_F(ScaledParticle, FollowsScaleOfItsObject) {
    constexpr bool staysInWorld = false;
    EXPECT_FLOAT_EQ(GetWidthAfterShrinking(staysInWorld), 2);
}

TEST_F(ScaledParticle, KeepsInitialScaleIfItStaysInWorld) {
    constexpr bool staysInWorld = true;
    EXPECT_FLOAT_EQ(GetWidthAfterShrinking(staysInWorld), 2 * 3);
}

/// A fixture for marks that are painted on the surface of a model with one piece, "lid".
struct SurfaceMarks : OwnTemplates {
    ModelPtr LoadWithMark(const std::string& color, const std::string& piece) {
        Write("Painted.json", R"({"colors": {"red": "#ff0000"},
            "pieces": [{"name": "lid", "color": "red", "size": [1, 1, 1]}],
            "marks": [{"size": [0.1, 0.1], "color": ")" +
                                  color + R"(", "on": ")" + piece + R"("}]})");
        return LoadModel("Painted");
    }
};

TEST_F(SurfaceMarks, CanBeOnPiece) {
    EXPECT_FALSE(LoadWithMark("red", "lid")->Mesh(Detail::Coarse).vertices.empty());
}

TEST_F(SurfaceMarks, RequireKnownColour) {
    EXPECT_THAT([this] { LoadWithMark("rod", "lid"); },
                ThrowsMessage<MalformedDataError>("Painted.json: Unknown colour \"rod\""));
}

TEST_F(SurfaceMarks, RequireKnownPiece) {
    EXPECT_THAT([this] { LoadWithMark("red", "cup"); },
                ThrowsMessage<MalformedDataError>(
                    "Painted.json: Can't paint on the unknown piece \"cup\""));
    EXPECT_THAT(
        [this] { LoadWithMark("red", ""); },
        ThrowsMessage<MalformedDataError>("Painted.json: Can't paint on the unknown piece \"\""));
}

TEST_F(Worlds, SteepConesDoNotOccludeThemselves) {
    Write("Cone.json", R"({"colors": {"red": "#ff0000"}, "pieces": [{"color": "red",
        "path": [[0, 0, 0, 1], [0, 0.15, 0, 0.7], [0, 0.3, 0, 0.4], [0, 0.45, 0, 0.1]]}]})");
    const Model cone(ReadModelDescription("Cone"));
    const auto& vertices = cone.Mesh(Detail::Fine).vertices;
    ASSERT_THAT(vertices, Not(IsEmpty()));
    for (const ModelVertex& vertex : vertices) {
        const int ambientLight = vertex.color[3];  // 255 without occlusion
        EXPECT_GT(ambientLight, 240) << "at height " << vertex.position.y;
    }
}

TEST_F(Worlds, OnlyModelsInViewAreDrawn) {
    EXPECT_TRUE(IsCubeDrawnAt({0, 0, 10}));
    EXPECT_FALSE(IsCubeDrawnAt({0, 0, -10})) << "the cube is behind the camera";
    EXPECT_FALSE(IsCubeDrawnAt({0, 0, 120})) << "the cube is too far away";
    EXPECT_FALSE(IsCubeDrawnAt({12, 0, 10})) << "the cube is beside the view";
    EXPECT_FALSE(IsCubeDrawnAt({0, 14, 10})) << "the cube is above the view";
}

TEST_F(Worlds, PartlyVisibleModelIsDrawn) {
    // At a distance of 10, the view reaches 3.2 units to each side. The cube begins at 3.
    EXPECT_TRUE(IsCubeDrawnAt({4, 0, 10}));
}

/// A fixture with an upright capsule, which is 1 unit wide and 2 units high, and a spherical
/// trigger with a diameter of 1.
struct Triggers : testing::Test {
    Triggers() {
        target.GetNode().transform.SetPosition(targetCenter);
        probe.isTrigger = true;
        for (Collider* const collider : {&target, &probe}) {
            subscriptions.push_back(collider->OverlapStarted.Subscribe([=, this](Collider& other) {
                overlaps.push_back(collider->GetNode().Name() + " meets " + other.GetNode().Name());
            }));
        }
    }

    void MoveProbe(Vector3 position) { probe.GetNode().transform.SetPosition(position); }
    /// Returns the overlaps that are reported within 0.1 seconds.
    std::vector<std::string> TakeNewOverlaps() {
        app.RunFor(0.1);
        return std::exchange(overlaps, {});
    }

    Application app;
    const Vector3 targetCenter{3, 0, 0};
    Collider& target = CreateNode("Target").Add<CapsuleCollider>();
    Collider& probe = CreateNode("Probe").Add<SphereCollider>();
    std::vector<std::string> overlaps;
    const std::vector<std::string> newOverlap = {"Target meets Probe", "Probe meets Target"};
    std::vector<Subscription> subscriptions;
};

TEST_F(Triggers, ReportStartOfOverlapOnce) {
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
    MoveProbe(targetCenter);
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
    MoveProbe(targetCenter + Vector3(0.1f, 0, 0));
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
}

TEST_F(Triggers, ReportNextOverlapAfterSeparation) {
    MoveProbe(targetCenter);
    TakeNewOverlaps();
    MoveProbe({0, 0, 0});
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
    MoveProbe(targetCenter);
    EXPECT_EQ(TakeNewOverlaps(), newOverlap);
}

TEST_F(Triggers, UseHeightOfCapsule) {
    const Vector3 besideUpperHalf(-0.8f, 0.9f, 0), aboveCapsule(-0.8f, 1.6f, 0);
    MoveProbe(targetCenter + aboveCapsule);
    EXPECT_THAT(TakeNewOverlaps(), IsEmpty());
    MoveProbe(targetCenter + besideUpperHalf);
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
    MoveProbe(targetCenter - Vector3(1.8f, 0, 0));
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

/// A fixture with a gun that shoots particles along the z axis. They pass through a ghost, and hit
/// a wall after half a second.
struct ParticleBeam : OwnTemplates {
    Particles& CreateBeam() {
        Write("Beam.json", R"({
            "/Gun": {"Particles": {"playsAtOnce": true, "loop": true, "collides": true, "kinds": [
                {"rate": 20, "seconds": [1, 1], "distance": [10, 10], "cone": 0, "slowing": 0}]}},
            "/Ghost": {"position": [0, 0, 2], "SphereCollider": {"isTrigger": true}},
            "/Wall": {"position": [0, 0, 5.5], "BoxCollider": {}}})");
        return *CreateFromTemplate("Beam").Find("Gun")->Get<Particles>();
    }

    static constexpr float speed = 10, wallSurface = 5.5f - 0.5f;
    Particles& particles = CreateBeam();
};

TEST_F(ParticleBeam, HitsOnlySolidObjects) {
    std::vector<std::string> hitNames;
    const auto subscription =
        particles.Collided.Subscribe([&](Node& node) { hitNames.push_back(node.Name()); });
    app.RunFor(0.6);
    EXPECT_THAT(hitNames, AllOf(Not(IsEmpty()), Each("Wall")));
}

TEST_F(ParticleBeam, EndsAtWall) {
    app.RunFor(1);
    ASSERT_THAT(particles.LiveParticles(), Not(IsEmpty()));
    for (const auto& particle : particles.LiveParticles()) {
        ExpectNear(particle.position, {0, 0, speed * particle.age});
        EXPECT_LT(particle.position.z, wallSurface + 0.1f);
    }
}

}  // namespace
}  // namespace ruvo::host
