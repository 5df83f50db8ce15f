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

    Arena arena;
    Bodies& bodies = *host::CreateNode<Bodies>("Bodies").Get<Bodies>();
    std::vector<std::unique_ptr<RuvoAnimStaticData>> rows;
    Body* attacker = nullptr;
    Body* target = nullptr;
};

TEST_F(Effects, EveryAttackReportsItsHits) {
    using enum Def::SkillAnimType;
    const std::tuple<Def::SkillAnimType, LocatorObjectPair, std::size_t> cases[] = {
        {Melee, {}, 1},
        {Rush, {.objType = particle, .objectId = 1}, 1},
        {Ranged, {}, 1},
        {Ranged, {.objType = particle, .objectId = 1}, 1},
        {Ranged, {.objectId = 4}, 1},
        {Ranged, {.objType = object, .objectId = 2}, 1},
        {Ranged, {.objType = object, .objectId = 5}, 1},
        // Effects that can't be shown, or that end on their way, still hit.
        {Ranged, {.objType = object, .objectId = 6}, 1},
        {Ranged, {.objType = object, .objectId = 99}, 1},
        {Ranged, {.objType = object, .objectId = 3}, 1},
        {RangedAOE, {}, 3},
        {RangedAOE, {.objType = object, .objectId = 2}, 3},
        {Fever, {}, 0},
    };
    for (const auto& [type, pair, count] : cases) {
        EXPECT_EQ(GetHitFrames(AddAttackData(type, pair), 20).size(), count)
            << static_cast<int>(type) << " with " << pair.objectId;
    }
    EXPECT_TRUE(RangedObjectMgr::Instance().OnSceneObjectList().empty());
    // Creatures that have faded out aren't hit.
    bodies.all.pop_back();
    EXPECT_EQ(GetHitFrames(AddAttackData(RangedAOE, {}), 3).size(), 2);
}

TEST_F(Effects, ProjectileHitsItsTargetOnce) {
    const auto& row = AddAttackData(Def::SkillAnimType::Ranged, {.objType = object, .objectId = 2});
    target->GetNode().transform.SetPosition({3, 0, 0});
    int hits = 0;
    const auto* const projectile = RangedObjectMgr::Instance().FireRangedObject(
        row, row.effectList[0].objectPair, *attacker, *target, [&](auto&) { ++hits; }, 0);
    app.AdvanceFrame(0.05);
    std::vector<float> left;
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(hits, 0);
        app.AdvanceFrame(0.05);
        left.push_back(3 - projectile->GetNode().transform.WorldPosition().x);
    }
    EXPECT_THAT(left, ElementsAre(testing::FloatNear(1.8f, 1e-4f), testing::FloatNear(0.6f, 1e-4f),
                                  testing::FloatNear(0, 1e-4f)));
    app.RunFor(1);
    EXPECT_EQ(hits, 1);
}

TEST_F(Effects, BeamHitsRepeatedlyAfterItArrives) {
    const auto& row =
        AddAttackData(Def::SkillAnimType::Ranged,
                      {.objType = object, .objectId = 4, .delay = 0.3f, .loopCount = 2});
    const std::vector<int> hits = GetHitFrames(row, 40);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_LT(hits[0], 10) << "the first hit is too late";
    EXPECT_EQ(hits[1] - hits[0], 3);
    EXPECT_EQ(hits[2] - hits[1], 3);
    EXPECT_TRUE(attacker->OnHitCollider()->IsEnabled());

    target->GetNode().transform.SetPosition({0, 50, 0});
    EXPECT_THAT(GetHitFrames(row, 40), ElementsAre(21, 24, 27));
    attacker->CharacterModelData()->OnHurt(1000);
    attacker->OnHitCollider()->SetEnabled(false);
    GetHitFrames(row, 40);
    EXPECT_FALSE(attacker->OnHitCollider()->IsEnabled())
        << "defeated creatures must not be changed";
}

TEST_F(Effects, ClearedProjectilesHitNothing) {
    const auto& row = AddAttackData(Def::SkillAnimType::Ranged, {.objType = object, .objectId = 2});
    int hits = 0;
    for (int i = 0; i < 2; ++i) {
        RangedObjectMgr::Instance().FireRangedObject(
            row, row.effectList[0].objectPair, *attacker, *target,
            [&](auto&) {
                ++hits;
                RangedObjectMgr::Instance().ClearOnSceneObject();
            },
            0);
    }
    app.RunFor(2);
    EXPECT_EQ(hits, 1);
}

TEST_F(Effects, HandlesExpireWhenEffectsEnd) {
    struct Listener : host::Component, IOnParticleStop {
        void OnParticleStop(BaseParticle&) override { ++stopCount; }
        int stopCount = 0;
    };
    auto& listener = host::CreateNode().Add<Listener>();
    auto& mgr = ParticleMgr::Instance();
    EXPECT_FALSE(mgr.PlaceParticle(0, {}, nullptr, 0));
    EXPECT_FALSE(mgr.PlaceParticle(99, {}, nullptr, 0));

    const ParticleHandle firstHandle = mgr.PlaceParticle(1, {}, nullptr, 0);
    BaseParticle* const particle = firstHandle.Get();
    particle->SetListener(&listener);
    app.RunFor(2);
    EXPECT_FALSE(firstHandle);
    EXPECT_EQ(listener.stopCount, 1);

    const ParticleHandle second = mgr.PlaceParticle(1, {}, &target->GetNode(), 0);
    EXPECT_EQ(second.Get(), particle);
    EXPECT_NE(mgr.PlaceParticle(1, {}, nullptr, 0).Get(), particle) << "the first effect is in use";
    EXPECT_FALSE(firstHandle) << "the effect now belongs to another handle";
    app.AdvanceFrame();
    EXPECT_TRUE(particle->GetNode().IsInSubtreeOf(target->GetNode()));
    mgr.StopAllInChildren(target->GetNode());
    target->GetNode().Destroy();
    app.AdvanceFrame();
    EXPECT_EQ(listener.stopCount, 1);
    EXPECT_EQ(mgr.PlaceParticle(1, {}, nullptr, 0).Get(), particle);
}

TEST_F(Effects, CurveIsScaledToItsEndpoints) {
    auto& mgr = BezierCurveMgr::Instance();
    EXPECT_FALSE(mgr.GetMoveCurve(0));
    MovementCurve& curve = *mgr.GetMoveCurve(1);
    curve.Reset({0, 0, 0}, {4, 0, 0});
    const auto expectNear = [](Vector3 actual, Vector3 expected) {
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(actual[i], expected[i], 1e-5f);
    };
    expectNear(curve.GetPoint(-1), {0, 0, 0});
    expectNear(curve.GetPoint(0.25f), {0.90625f, 1.125f, 0});
    expectNear(curve.GetPoint(0.5f), {2, 1.5f, 0});
    expectNear(curve.GetDirection(0.5f), {1, 0, 0});
    expectNear(curve.GetPoint(1), {4, 0, 0});

    // With too few points, the curve is a straight line.
    MovementCurve& straightCurve = *mgr.GetMoveCurve(2);
    straightCurve.Reset({0, 2, 0}, {4, 0, 0});
    expectNear(straightCurve.GetPoint(0.5f), {2, 1, 0});
    mgr.ReturnMoveCurve(&curve);
    EXPECT_EQ(mgr.GetMoveCurve(1), &curve);
    mgr.ReturnMoveCurve(&curve);
    mgr.ReturnMoveCurve(&straightCurve);
    EXPECT_EQ(mgr.GetMoveCurve(1), &straightCurve);
}

TEST(BezierSplinePreview, ControlPointsStayAlignedAtJoints) {
    BezierSplinePreview spline;
    spline.AddCurve();
    spline.SetControlPointMode(3, BezierControlPointMode::Mirrored);
    spline.SetControlPoint(4, {1, 1, 4});
    EXPECT_EQ(spline.GetControlPoint(2), Vector3(-1, -1, 2));
    spline.SetControlPoint(3, {0, 2, 3});
    EXPECT_EQ(spline.GetControlPoint(4), Vector3(1, 3, 4));
    spline.SetControlPointMode(3, BezierControlPointMode::Aligned);
    spline.SetControlPoint(2, {0, 2, 1});
    EXPECT_NEAR(spline.GetControlPoint(4).z, 3 + std::sqrt(3.0f), 1e-5f);
    spline.SetControlPoint(6, {0, 0, 0});
    spline.SetControlPoint(0, {1, 0, 0});
    const std::vector<BezierPointData> data = spline.CreateData();
    EXPECT_EQ(data[3].percent, 0.5f);
    EXPECT_EQ(data[6].percent, 1);
    EXPECT_EQ(data[0].point, spline.GetControlPoint(0));
    BezierSplinePreview copy;
    copy.LoadData(data);
    EXPECT_EQ(copy.GetPoint(0.3f), spline.GetPoint(0.3f));
    copy.RemoveCurve();
    copy.RemoveCurve();
    EXPECT_EQ(copy.ControlPointCount(), 4);
    EXPECT_THROW(copy.LoadData({}), std::invalid_argument);
}

}  // namespace
}  // namespace ruvo
