#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/presentation/BattleSkillEffectMgr.h"
#include "battle/presentation/MovementCurve.h"
#include "battle/presentation/ParticleMgr.h"
#include "battle/presentation/RangedObjectMgr.h"
#include "battle/presentation/waiting/BezierSplinePreview.h"
#include "definitions/rows/Battles.h"
#include "tests/battle/Arena.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo {
namespace {

using host::Node;
using testing::ElementsAre;
using enum Def::TeamSide;

/// A creature's body without a model.
struct Body : CharacterBody {
    void Show(ZeqCharacter& character) { mModelData = &character; }
};

struct Bodies : host::Component, IBodyRegistry {
    CharacterBody* GetBody(const ZeqCharacter& character) const override {
        for (Body* const body : all) {
            if (body->CharacterModelData() == &character) return body;
        }
        return nullptr;
    }
    CharacterBody& GetTeamMidPoint(Def::TeamSide) const override { return *all.front(); }
    std::vector<CharacterBody*> GetBodies() const override { return {all.begin(), all.end()}; }

    std::vector<Body*> all;
};

/// A fixture with an attacker at the origin and three targets in front of it.
struct Effects : host::UiTest {
    Effects() {
        RegisterComponents();
        Service<StaticDataContainer>().Load(ParseJson(R"({
                "effectDatas": [{}, {"id": 1, "effectName": "hit"},
                                {"id": 2, "effectName": "bolt_fire", "type": 1, "speed": 24},
                                {"id": 3, "effectName": "hit", "type": 1, "speed": 1},
                                {"id": 4, "effectName": "beam_water", "type": 3, "damageDelay": 2},
                                {"id": 5, "effectName": "blaze", "type": 2, "damageDelay": 0.4},
                                {"id": 6, "effectName": "unknown", "type": 1, "speed": 1}],
                "motionPaths": [{}, {"data": [{"point": {}}, {"percent": 0.25, "point": {"y": 2}},
                                              {"percent": 0.75, "point": {"y": 2}},
                                              {"percent": 1, "point": {"z": 1}}]},
                                {"data": [{"point": {"y": 9}}]}]
            })",
                                                      "the effects"));
        arena.AddCreature(Player);
        for (int i = 0; i < 3; ++i) arena.AddCreature(Enemy);
        Battle& battle = arena.StartBattle();
        attacker = &Add(*battle.selfTeam.AllCharacters()[0], {0, 0, 0});
        for (ZeqCharacter* const one : battle.enemyTeam.AllCharacters()) {
            Add(*one, {3, 0, static_cast<float>(bodies.all.size()) - 1});
        }
        target = bodies.all[1];
        BattleSkillEffectMgr::Instance().Init(bodies);
    }
    Body& Add(ZeqCharacter& character, Vector3 position) {
        Node& node = host::CreateNode<host::CapsuleCollider, Body>("Body");
        node.transform.SetPosition(position);
        bodies.all.push_back(node.Get<Body>());
        bodies.all.back()->Show(character);
        return *bodies.all.back();
    }
    /// Returns the data of an attack that triggers the given effect on hit.
    const RuvoAnimStaticData& AddAttackData(Def::SkillAnimType type, LocatorObjectPair pair) {
        RuvoAnimStaticData& row = *rows.emplace_back(std::make_unique<RuvoAnimStaticData>());
        row.skillAnimType = type;
        row.soundEffect.assign(4, {-1, 0});
        row.effectList = {{std::string(Def::AnimatorEventKeyOnHit), pair}};
        return row;
    }
    /// Returns the data of an attack with a beam that hits three times, at intervals of three
    /// frames.
    const RuvoAnimStaticData& AddTripleBeam() {
        return AddAttackData(Def::SkillAnimType::Ranged,
                             {.objType = object, .objectId = beam, .delay = 0.3f, .loopCount = 2});
    }
    static ParticleHandle PlaceParticles(int32_t id, Node* parent = nullptr) {
        constexpr float delay = 0;
        return ParticleMgr::Instance().PlaceParticle(id, {}, parent, delay);
    }
    /// Fires a bolt at the target without an attack.
    const baseRangedAttackObject& FireBolt(const std::function<void()>& onHit) {
        const RuvoAnimStaticData& row =
            AddAttackData(Def::SkillAnimType::Ranged, {.objType = object, .objectId = bolt});
        constexpr float delay = 0;
        return *RangedObjectMgr::Instance().FireRangedObject(
            row, row.effectList[0].objectPair, *attacker, *target, [onHit](auto&) { onHit(); },
            delay);
    }
    /// Returns the indices of the frames in which the attack reports a hit. Each frame lasts 0.1
    /// seconds.
    std::vector<int> GetHitFrames(const RuvoAnimStaticData& row, int frames) {
        std::vector<int> hits;
        int frame = 0;
        BattleSkillEffectMgr::Instance().ReceiveAttackAnimEvent(row, *attacker, *target,
                                                                [&] { hits.push_back(frame); });
        while (frame < frames) {
            ++frame;
            app.AdvanceFrame(0.1);
        }
        return hits;
    }

    static constexpr auto particle = Def::SkillObjectType::Effect;
    static constexpr auto object = Def::SkillObjectType::KillableObject;
    /// IDs of the effects above. The particles of `weakBolt` end before it reaches its target, and
    /// `unknownBolt` has no template.
    static constexpr int32_t sparks = 1, bolt = 2, weakBolt = 3, beam = 4, blaze = 5,
                             unknownBolt = 6, missingEffect = 99;

    Arena arena;
    Bodies& bodies = *host::CreateNode<Bodies>("Bodies").Get<Bodies>();
    std::vector<std::unique_ptr<RuvoAnimStaticData>> rows;
    Body* attacker = nullptr;
    Body* target = nullptr;
};

TEST_F(Effects, EveryAttackReportsItsHits) {
    using enum Def::SkillAnimType;
    struct Case {
        const char* name;
        Def::SkillAnimType type;
        LocatorObjectPair effect;
        std::size_t hitCount;
    };
    for (const auto& [name, type, effect, hitCount] : {
             Case{"melee", Melee, {}, 1},
             Case{"rush with sparks", Rush, {.objType = particle, .objectId = sparks}, 1},
             Case{"ranged without effect", Ranged, {}, 1},
             Case{"ranged with sparks", Ranged, {.objType = particle, .objectId = sparks}, 1},
             Case{"beam that isn't launched", Ranged, {.objectId = beam}, 1},
             Case{"bolt", Ranged, {.objType = object, .objectId = bolt}, 1},
             Case{"blaze", Ranged, {.objType = object, .objectId = blaze}, 1},
             // Effects that can't be shown, or that end on their way, still hit.
             Case{"unknown bolt", Ranged, {.objType = object, .objectId = unknownBolt}, 1},
             Case{"missing effect", Ranged, {.objType = object, .objectId = missingEffect}, 1},
             Case{"weak bolt", Ranged, {.objType = object, .objectId = weakBolt}, 1},
             Case{"team without effect", RangedAOE, {}, 3},
             Case{"team with bolts", RangedAOE, {.objType = object, .objectId = bolt}, 3},
             Case{"fever", Fever, {}, 0},
         }) {
        EXPECT_EQ(GetHitFrames(AddAttackData(type, effect), 20).size(), hitCount) << name;
    }
    EXPECT_TRUE(RangedObjectMgr::Instance().OnSceneObjectList().empty());
}

TEST_F(Effects, FadedCreaturesAreNotHit) {
    bodies.all.pop_back();
    EXPECT_EQ(GetHitFrames(AddAttackData(Def::SkillAnimType::RangedAOE, {}), 3).size(), 2);
}

TEST_F(Effects, BoltFliesToItsTargetAndHitsOnce) {
    target->GetNode().transform.SetPosition({3, 0, 0});
    int hitCount = 0;
    const host::Transform& flight = FireBolt([&] { ++hitCount; }).GetNode().transform;
    constexpr double frame = 0.05;
    app.AdvanceFrame(frame);

    // The bolt moves 24 units per second, so 1.2 units per frame.
    app.AdvanceFrame(frame);
    EXPECT_NEAR(flight.WorldPosition().x, 1.2f, 1e-4f);
    app.AdvanceFrame(frame);
    EXPECT_NEAR(flight.WorldPosition().x, 2.4f, 1e-4f);
    EXPECT_EQ(hitCount, 0);
    app.AdvanceFrame(frame);
    EXPECT_NEAR(flight.WorldPosition().x, 3, 1e-4f);

    app.RunFor(1);
    EXPECT_EQ(hitCount, 1);
}

TEST_F(Effects, ClearedProjectilesHitNothing) {
    int hitCount = 0;
    const auto clearProjectiles = [&] {
        ++hitCount;
        RangedObjectMgr::Instance().ClearOnSceneObject();
    };
    FireBolt(clearProjectiles);
    FireBolt(clearProjectiles);
    app.RunFor(2);
    EXPECT_EQ(hitCount, 1);
}

TEST_F(Effects, BeamHitsRepeatedlyAfterItArrives) {
    const std::vector<int> hits = GetHitFrames(AddTripleBeam(), 40);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_LT(hits[0], 10) << "the first hit is too late";
    EXPECT_EQ(hits[1] - hits[0], 3);
    EXPECT_EQ(hits[2] - hits[1], 3);
}

TEST_F(Effects, BeamThatMissesHitsAfterTwoSeconds) {
    target->GetNode().transform.SetPosition({0, 50, 0});
    EXPECT_THAT(GetHitFrames(AddTripleBeam(), 40), ElementsAre(21, 24, 27));
}

TEST_F(Effects, BeamOnlyEnablesCollidersOfLivingAttackers) {
    GetHitFrames(AddTripleBeam(), 40);
    EXPECT_TRUE(attacker->OnHitCollider()->IsEnabled());

    attacker->CharacterModelData()->OnHurt(1000);
    attacker->OnHitCollider()->SetEnabled(false);
    GetHitFrames(AddTripleBeam(), 40);
    EXPECT_FALSE(attacker->OnHitCollider()->IsEnabled());
}

TEST_F(Effects, MissingParticlesAreIgnored) {
    EXPECT_FALSE(PlaceParticles(0));
    EXPECT_FALSE(PlaceParticles(missingEffect));
}

TEST_F(Effects, ReusedParticlesForgetTheirFirstUse) {
    struct EndCounter : host::Component, IOnParticleStop {
        void OnParticleStop(BaseParticle&) override { ++count; }
        int count = 0;
    };
    auto& ends = host::CreateNode().Add<EndCounter>();
    const ParticleHandle firstHandle = PlaceParticles(sparks);
    BaseParticle* const particles = firstHandle.Get();
    particles->SetListener(&ends);
    app.RunFor(2);
    EXPECT_FALSE(firstHandle);
    EXPECT_EQ(ends.count, 1);

    const ParticleHandle secondHandle = PlaceParticles(sparks);
    EXPECT_EQ(secondHandle.Get(), particles);
    EXPECT_FALSE(firstHandle) << "the particles now belong to another handle";
    EXPECT_NE(PlaceParticles(sparks).Get(), particles) << "they are in use";
    app.RunFor(2);
    EXPECT_FALSE(secondHandle);
    EXPECT_EQ(ends.count, 1) << "the particles have kept their listener";
}

TEST_F(Effects, StoppedParticlesOutliveTheirParent) {
    auto& mgr = ParticleMgr::Instance();
    Node& parent = target->GetNode();
    const BaseParticle* const particles = PlaceParticles(sparks, &parent).Get();
    app.AdvanceFrame();
    EXPECT_TRUE(particles->GetNode().IsInSubtreeOf(parent));

    mgr.StopAllInChildren(parent);
    parent.Destroy();
    app.AdvanceFrame();
    EXPECT_EQ(PlaceParticles(sparks).Get(), particles);
}

TEST_F(Effects, CurveIsScaledToItsEndpoints) {
    constexpr float tolerance = 1e-5f;
    constexpr int32_t arc = 1;
    MovementCurve& curve = *BezierCurveMgr::Instance().GetMoveCurve(arc);
    // The control points are (0, 0, 0), (1, 2, 0), (3, 2, 0) and (4, 0, 0).
    curve.Reset({0, 0, 0}, {4, 0, 0});
    host::ExpectNear(curve.GetPoint(-1), {0, 0, 0}, tolerance);
    host::ExpectNear(curve.GetPoint(0.25f), {0.90625f, 1.125f, 0}, tolerance);
    host::ExpectNear(curve.GetPoint(0.5f), {2, 1.5f, 0}, tolerance);
    host::ExpectNear(curve.GetDirection(0.5f), {1, 0, 0}, tolerance);
    host::ExpectNear(curve.GetPoint(1), {4, 0, 0}, tolerance);
}

TEST_F(Effects, CurveWithTooFewPointsIsStraight) {
    constexpr int32_t singlePoint = 2;
    MovementCurve& line = *BezierCurveMgr::Instance().GetMoveCurve(singlePoint);
    line.Reset({0, 2, 0}, {4, 0, 0});
    host::ExpectNear(line.GetPoint(0.5f), {2, 1, 0}, 1e-5f);
}

TEST_F(Effects, CurveZeroDoesNotExist) {
    EXPECT_FALSE(BezierCurveMgr::Instance().GetMoveCurve(0));
}

TEST_F(Effects, ReturnedCurvesAreReused) {
    auto& mgr = BezierCurveMgr::Instance();
    MovementCurve* const first = mgr.GetMoveCurve(1);
    MovementCurve* const second = mgr.GetMoveCurve(2);
    EXPECT_NE(first, second);

    mgr.ReturnMoveCurve(first);
    EXPECT_EQ(mgr.GetMoveCurve(1), first);

    mgr.ReturnMoveCurve(first);
    mgr.ReturnMoveCurve(second);
    EXPECT_EQ(mgr.GetMoveCurve(1), second) << "a curve can be reused for another path";
}

/// A fixture with two curves, which meet at the joint between two handles.
struct SplineJoint : testing::Test {
    SplineJoint() { spline.AddCurve(); }

    static constexpr int32_t before = 2, joint = 3, after = 4;
    BezierSplinePreview spline;
};

TEST_F(SplineJoint, MirroredHandlesMoveTogether) {
    spline.SetControlPointMode(joint, BezierControlPointMode::Mirrored);
    spline.SetControlPoint(after, {1, 1, 4});
    EXPECT_EQ(spline.GetControlPoint(before), Vector3(-1, -1, 2));

    spline.SetControlPoint(joint, {0, 2, 3});
    EXPECT_EQ(spline.GetControlPoint(after), Vector3(1, 3, 4));
}

TEST_F(SplineJoint, AlignedHandlesKeepTheirLengths) {
    spline.SetControlPoint(after, {0, 0, 6});
    spline.SetControlPointMode(joint, BezierControlPointMode::Aligned);
    spline.SetControlPoint(before, {0, 2, 3});
    EXPECT_EQ(spline.GetControlPoint(after), Vector3(0, -3, 3));
}

TEST(BezierSplinePreview, PathCanBeSavedAndLoaded) {
    BezierSplinePreview spline;
    spline.AddCurve();
    spline.SetControlPoint(0, {1, 0, 0});
    spline.SetControlPoint(3, {0, 2, 3});
    // The length of the path can't be changed, so the last point stays at z = 6.
    spline.SetControlPoint(6, {0, 0, 0});
    const std::vector<BezierPointData> data = spline.CreateData();
    EXPECT_EQ(data[0].point, spline.GetControlPoint(0));
    EXPECT_EQ(data[3].percent, 0.5f);
    EXPECT_EQ(data[6].percent, 1);

    BezierSplinePreview copy;
    copy.LoadData(data);
    EXPECT_EQ(copy.GetPoint(0.3f), spline.GetPoint(0.3f));
    EXPECT_THROW(copy.LoadData({}), std::invalid_argument);
}

TEST(BezierSplinePreview, KeepsItsLastCurve) {
    BezierSplinePreview spline;
    spline.AddCurve();
    spline.RemoveCurve();
    spline.RemoveCurve();
    EXPECT_EQ(spline.ControlPointCount(), 4);
}

}  // namespace
}  // namespace ruvo
