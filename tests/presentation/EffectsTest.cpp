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
using testing::IsEmpty;
using enum Def::SkillAnimType;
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
        // The types are 1 for projectiles, 2 for effects that appear at the target, and 3 for
        // beams.
        const Json tables = ParseJson(R"({"effectDatas": [
                {}, {"id": 1, "effectName": "hit"},
                {"id": 2, "effectName": "bolt_fire", "type": 1, "speed": 20},
                {"id": 3, "effectName": "hit", "type": 1, "speed": 1},
                {"id": 4, "effectName": "beam_water", "type": 3, "damageDelay": 2},
                {"id": 5, "effectName": "blaze", "type": 2, "damageDelay": 0.4},
                {"id": 6, "effectName": "unknown", "type": 1, "speed": 1}]})",
                                      "the effects");
        Service<StaticDataContainer>().Load(tables);
        arena.AddCreature(Player);
        for (int i = 0; i < 3; ++i) arena.AddCreature(Enemy);
        Battle& battle = arena.StartBattle();
        attacker = &AddBody(*battle.selfTeam.AllCharacters()[0], {0, 0, 0});
        float z = 0;
        for (ZeqCharacter* const enemy : battle.enemyTeam.AllCharacters()) {
            AddBody(*enemy, {3, 0, z++});
        }
        target = bodies.all[1];
        BattleSkillEffectMgr::Instance().Init(bodies);
    }
    Body& AddBody(ZeqCharacter& character, Vector3 position) {
        Node& node = host::CreateNode<host::CapsuleCollider, Body>("Body");
        node.transform.SetPosition(position);
        bodies.all.push_back(node.Get<Body>());
        bodies.all.back()->Show(character);
        return *bodies.all.back();
    }
    /// Returns the data of an attack that triggers the given effect on hit.
    const RuvoAnimStaticData& MakeAttack(Def::SkillAnimType type, LocatorObjectPair effect) {
        RuvoAnimStaticData& row = *rows.emplace_back(std::make_unique<RuvoAnimStaticData>());
        row.skillAnimType = type;
        row.soundEffect.assign(4, {-1, 0});
        row.effectList = {{std::string(Def::AnimatorEventKeyOnHit), effect}};
        return row;
    }
    /// Returns the data of an attack with a beam that hits three times, at intervals of three
    /// frames.
    const RuvoAnimStaticData& MakeTripleBeam() {
        return MakeAttack(Ranged,
                          {.objType = object, .objectId = beam, .delay = 0.3f, .loopCount = 2});
    }
    void StartAttack(const RuvoAnimStaticData& attack) {
        hitFrames.clear();
        frame = 0;
        BattleSkillEffectMgr::Instance().ReceiveAttackAnimEvent(
            attack, *attacker, *target, [this] { hitFrames.push_back(frame); });
    }
    /// Runs frames of 0.1 seconds.
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) {
            ++frame;
            app.AdvanceFrame(0.1);
        }
    }
    /// Fires a bolt at the target without an attack.
    Node& FireBolt(const std::function<void()>& onHit) {
        const RuvoAnimStaticData& row = MakeAttack(Ranged, {.objType = object, .objectId = bolt});
        constexpr float delay = 0;
        return RangedObjectMgr::Instance()
            .FireRangedObject(
                row, row.effectList[0].objectPair, *attacker, *target, [onHit](auto&) { onHit(); },
                delay)
            ->GetNode();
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
    /// The frames in which the current attack has hit, counted from its start.
    std::vector<int> hitFrames;
    int frame = 0;
};

TEST_F(Effects, EveryAttackHitsItsTargetOnce) {
    struct Case {
        const char* name;
        Def::SkillAnimType type;
        LocatorObjectPair effect;
    };
    for (const auto& [name, type, effect] : {
             Case{"melee", Melee, {}},
             Case{"rush with sparks", Rush, {.objType = particle, .objectId = sparks}},
             Case{"ranged without effect", Ranged, {}},
             Case{"ranged with sparks", Ranged, {.objType = particle, .objectId = sparks}},
             Case{"beam that isn't launched", Ranged, {.objectId = beam}},
             Case{"bolt", Ranged, {.objType = object, .objectId = bolt}},
             Case{"blaze", Ranged, {.objType = object, .objectId = blaze}},
             // Effects that can't be shown, or that end on their way, still hit.
             Case{"unknown bolt", Ranged, {.objType = object, .objectId = unknownBolt}},
             Case{"missing effect", Ranged, {.objType = object, .objectId = missingEffect}},
             Case{"weak bolt", Ranged, {.objType = object, .objectId = weakBolt}},
         }) {
        StartAttack(MakeAttack(type, effect));
        RunFrames(20);
        EXPECT_EQ(hitFrames.size(), 1u) << name;
        EXPECT_THAT(RangedObjectMgr::Instance().OnSceneObjectList(), IsEmpty()) << name;
    }
}

TEST_F(Effects, TeamAttackHitsEachTargetOnce) {
    for (const LocatorObjectPair& effect :
         {LocatorObjectPair(), LocatorObjectPair{.objType = object, .objectId = bolt}}) {
        StartAttack(MakeAttack(RangedAOE, effect));
        RunFrames(20);
        EXPECT_EQ(hitFrames.size(), 3u) << "with effect " << effect.objectId;
    }
}

TEST_F(Effects, TeamAttackIgnoresFadedCreatures) {
    bodies.all.pop_back();
    StartAttack(MakeAttack(RangedAOE, {}));
    RunFrames(20);
    EXPECT_EQ(hitFrames.size(), 2u);
}

TEST_F(Effects, FeverReportsNoHits) {
    StartAttack(MakeAttack(Fever, {}));
    RunFrames(20);
    EXPECT_THAT(hitFrames, IsEmpty());
}

TEST_F(Effects, BoltFliesToItsTarget) {
    const host::Transform& flight = FireBolt([] {}).transform;
    // The bolt moves 20 units per second, so one unit per frame. It is launched in the first frame.
    for (const float x : {0.0f, 1.0f, 2.0f, 3.0f}) {
        app.AdvanceFrame(0.05);
        EXPECT_NEAR(flight.WorldPosition().x, x, 1e-4f);
    }
}

TEST_F(Effects, BoltHitsOnceWhenItArrives) {
    int hitCount = 0;
    FireBolt([&] { ++hitCount; });
    constexpr double halfOfFlight = 0.07;
    app.RunFor(halfOfFlight);
    EXPECT_EQ(hitCount, 0);
    app.RunFor(1);
    EXPECT_EQ(hitCount, 1);
}

TEST_F(Effects, ClearedProjectilesHitNothing) {
    int hitCount = 0;
    const auto clearProjectiles = [&] {
        ++hitCount;
        RangedObjectMgr::Instance().ClearOnSceneObject();
    };
    // The first hit removes the other bolt.
    FireBolt(clearProjectiles);
    FireBolt(clearProjectiles);
    app.RunFor(2);
    EXPECT_EQ(hitCount, 1);
}

TEST_F(Effects, BeamHitsRepeatedlyAfterItArrives) {
    StartAttack(MakeTripleBeam());
    RunFrames(40);
    ASSERT_EQ(hitFrames.size(), 3u);
    EXPECT_LT(hitFrames[0], 10) << "the beam should arrive within a second";
    EXPECT_EQ(hitFrames[1], hitFrames[0] + 3);
    EXPECT_EQ(hitFrames[2], hitFrames[1] + 3);
}

TEST_F(Effects, BeamThatMissesHitsAfterTwoSeconds) {
    target->GetNode().transform.SetPosition({0, 50, 0});
    StartAttack(MakeTripleBeam());
    RunFrames(40);
    // The beam is launched in the first frame.
    EXPECT_THAT(hitFrames, ElementsAre(21, 24, 27));
}

TEST_F(Effects, AttackerHasNoColliderDuringItsBeam) {
    StartAttack(MakeTripleBeam());
    EXPECT_FALSE(attacker->OnHitCollider()->IsEnabled());
    RunFrames(40);
    EXPECT_TRUE(attacker->OnHitCollider()->IsEnabled());
}

TEST_F(Effects, DefeatedAttackerHasNoColliderAfterItsBeam) {
    StartAttack(MakeTripleBeam());
    attacker->CharacterModelData()->OnHurt(1000);
    RunFrames(40);
    EXPECT_EQ(hitFrames.size(), 3u);
    EXPECT_FALSE(attacker->OnHitCollider()->IsEnabled());
}

/// Counts how often particles have ended.
struct EndCounter : host::Component, IOnParticleStop {
    void OnParticleStop(BaseParticle&) override { ++count; }
    int count = 0;
};

/// A fixture for the pool of particle effects.
struct ParticlePool : Effects {
    /// Places particles, which last between 0.25 and 2 seconds.
    static ParticleHandle Place(int32_t id, Node* parent = nullptr) {
        constexpr float delay = 0;
        return ParticleMgr::Instance().PlaceParticle(id, {}, parent, delay);
    }
};

TEST_F(ParticlePool, MissingEffectsAreIgnored) {
    EXPECT_FALSE(Place(0));
    EXPECT_FALSE(Place(missingEffect));
}

TEST_F(ParticlePool, ParticlesAreReusedAfterTheirEnd) {
    const BaseParticle* const particles = Place(sparks).Get();
    app.RunFor(2);
    EXPECT_EQ(Place(sparks).Get(), particles);
    EXPECT_NE(Place(sparks).Get(), particles) << "they should be in use again";
}

TEST_F(ParticlePool, HandleExpiresWhenParticlesEnd) {
    const ParticleHandle handle = Place(sparks);
    app.RunFor(0.2);
    EXPECT_TRUE(handle) << "the particles should still be visible";
    app.RunFor(2);
    EXPECT_FALSE(handle);
}

TEST_F(ParticlePool, ExpiredHandleDoesNotReferToReusedParticles) {
    const ParticleHandle expired = Place(sparks);
    app.RunFor(2);
    EXPECT_TRUE(Place(sparks));
    EXPECT_FALSE(expired);
}

TEST_F(ParticlePool, ReusedParticlesHaveNoListener) {
    auto& ends = host::CreateNode().Add<EndCounter>();
    Place(sparks)->SetListener(&ends);
    app.RunFor(2);
    EXPECT_EQ(ends.count, 1);

    Place(sparks);
    app.RunFor(2);
    EXPECT_EQ(ends.count, 1);
}

TEST_F(ParticlePool, StoppedParticlesOutliveTheirParent) {
    Node& parent = target->GetNode();
    const BaseParticle* const particles = Place(sparks, &parent).Get();
    app.AdvanceFrame();
    EXPECT_TRUE(particles->GetNode().IsInSubtreeOf(parent));

    ParticleMgr::Instance().StopAllInChildren(parent);
    ASSERT_FALSE(particles->GetNode().IsInSubtreeOf(parent));
    parent.Destroy();
    app.AdvanceFrame();
    EXPECT_EQ(Place(sparks).Get(), particles) << "they should be reused";
}

/// A fixture with the paths of an arc and a straight line.
struct Curves : host::UiTest {
    Curves() {
        const Json tables = ParseJson(R"({"motionPaths": [
                {}, {"data": [{"point": {}}, {"percent": 0.25, "point": {"y": 2}},
                              {"percent": 0.5, "point": {"y": 2}}, {"percent": 1, "point": {}}]},
                {"data": [{"point": {"y": 9}}]}]})",
                                      "the curves");
        Service<StaticDataContainer>().Load(tables);
    }

    /// IDs of the paths above. A path with fewer than four points is a straight line.
    static constexpr int32_t arc = 1, line = 2;
    BezierCurveMgr& curves = BezierCurveMgr::Instance();
};

TEST_F(Curves, PathIsStretchedBetweenItsEndpoints) {
    MovementCurve& curve = *curves.GetMoveCurve(arc);
    for (const float length : {8.0f, 16.0f}) {
        const Vector3 start(1, 0, 0), end(1 + length, 0, 0);
        curve.Reset(start, end);
        host::ExpectNear(curve.GetPoint(0), start);
        // The control points are at 0, 1/4, 1/2 and 1 of the length. The two in the middle have a
        // height of 2, which doesn't depend on the length.
        const float middle = (0 + 3 / 4.0f + 3 / 2.0f + 1) / 8, height = (3 * 2 + 3 * 2) / 8.0f;
        host::ExpectNear(curve.GetPoint(0.5f), start + Vector3(middle * length, height, 0));
        host::ExpectNear(curve.GetPoint(1), end);
    }
}

TEST_F(Curves, PathDoesNotExtendBeyondItsEndpoints) {
    MovementCurve& curve = *curves.GetMoveCurve(arc);
    curve.Reset({0, 0, 0}, {8, 0, 0});
    host::ExpectNear(curve.GetPoint(-1), {0, 0, 0});
    host::ExpectNear(curve.GetPoint(2), {8, 0, 0});
}

TEST_F(Curves, DirectionHasLengthOne) {
    MovementCurve& curve = *curves.GetMoveCurve(line);
    curve.Reset({0, 0, 0}, {8, 0, 0});
    host::ExpectNear(curve.GetDirection(0.5f), {1, 0, 0});
}

TEST_F(Curves, PathWithTooFewPointsIsStraight) {
    MovementCurve& curve = *curves.GetMoveCurve(line);
    curve.Reset({0, 2, 0}, {4, 0, 0});
    host::ExpectNear(curve.GetPoint(0.5f), {2, 1, 0});
}

TEST_F(Curves, PathZeroDoesNotExist) {
    EXPECT_FALSE(curves.GetMoveCurve(0));
}

TEST_F(Curves, ReturnedCurveCanBeReusedForAnotherPath) {
    MovementCurve* const curve = curves.GetMoveCurve(arc);
    EXPECT_NE(curves.GetMoveCurve(line), curve);
    curves.ReturnMoveCurve(curve);
    EXPECT_EQ(curves.GetMoveCurve(line), curve);
}

/// A fixture with a path of two curves from z = 0 to z = 6. They meet at a joint at z = 3, between
/// the handles `before` (z = 2) and `after` (z = 4).
struct PathEditor : testing::Test {
    PathEditor() { path.AddCurve(); }

    static constexpr int32_t before = 2, joint = 3, after = 4, end = 6;
    BezierSplinePreview path;
};

TEST_F(PathEditor, MirroredHandlesMoveInOppositeDirections) {
    path.SetControlPointMode(joint, BezierControlPointMode::Mirrored);
    path.SetControlPoint(after, {1, 1, 4});
    host::ExpectNear(path.GetControlPoint(before), {-1, -1, 2});
}

TEST_F(PathEditor, HandlesFollowTheirJoint) {
    path.SetControlPoint(joint, {0, 2, 3});
    host::ExpectNear(path.GetControlPoint(before), {0, 2, 2});
    host::ExpectNear(path.GetControlPoint(after), {0, 2, 4});
}

TEST_F(PathEditor, AlignedHandlesKeepTheirLengths) {
    constexpr float length = 3;
    path.SetControlPoint(after, {0, 0, 3 + length});
    path.SetControlPointMode(joint, BezierControlPointMode::Aligned);
    path.SetControlPoint(before, {0, 2, 3});
    host::ExpectNear(path.GetControlPoint(after), {0, -length, 3});
}

TEST_F(PathEditor, LengthOfPathCannotBeChanged) {
    path.SetControlPoint(end, {1, 2, 0});
    host::ExpectNear(path.GetControlPoint(end), {1, 2, 6});
}

TEST_F(PathEditor, LastCurveCannotBeRemoved) {
    path.RemoveCurve();
    EXPECT_EQ(path.CurveCount(), 1);
    path.RemoveCurve();
    EXPECT_EQ(path.CurveCount(), 1);
}

TEST_F(PathEditor, SavedPathCanBeLoaded) {
    path.SetControlPoint(0, {1, 0, 0});
    path.SetControlPoint(joint, {0, 2, 3});
    BezierSplinePreview copy;
    copy.LoadData(path.CreateData());
    host::ExpectNear(copy.GetPoint(0.3f), path.GetPoint(0.3f));
}

TEST_F(PathEditor, SavedPointsIncludeTheirProgress) {
    const std::vector<BezierPointData> data = path.CreateData();
    ASSERT_EQ(data.size(), 7u);
    EXPECT_EQ(data[0].percent, 0);
    EXPECT_EQ(data[joint].percent, 0.5f);
    EXPECT_EQ(data[end].percent, 1);
}

TEST_F(PathEditor, EmptyPathCannotBeLoaded) {
    EXPECT_THROW(path.LoadData({}), std::invalid_argument);
}

}  // namespace
}  // namespace ruvo
