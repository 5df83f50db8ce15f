#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/presentation/Battlefield.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/EffectParts.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/device/Screen.h"
#include "host/device/Sounds.h"
#include "host/time/Clock.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"
#include "tools/gallery/BattleShow.h"

namespace ruvo {
namespace {

using Def::AnimatType;
using Def::SkillAnimType;
using testing::ElementsAre;

/// A fixture with two teams on the battlefield, but without a running battle.
struct Attacks : host::Interface {
    Attacks() {
        RegisterComponents();
        LoadGameData();
        BattleSetup setup = RandomBattle(1);
        // At first, two small creatures face each other.
        constexpr int32_t pebblit = 7;
        setup.playerData[0].enermy.id = setup.enemyData[0].enermy.id = pebblit;
        Begin(setup);
    }
    void Begin(const BattleSetup& setup) {
        if (field) field->GetNode().DestroyImmediate();
        field = host::CreateFromTemplate("Prefab/Battle/Battlefield").Get<Battlefield>();
        battle.emplace(Service<StaticDataContainer>(), setup);
        field->Init(*battle, 1);
        app.AdvanceFrame();
    }

    ZeqCharacter& Own(int32_t i) { return *battle->selfTeam.AllCharacters()[i]; }
    ZeqCharacter& Rival(int32_t i) { return *battle->enemyTeam.AllCharacters()[i]; }
    static CharacterControl& Body(const ZeqCharacter& character) {
        return *ZeqCharacter3DManager::Instance().GetCharacter(character);
    }
    static Vector3 PlaceOf(const ZeqCharacter& character) {
        return Body(character).GetNode().transform.WorldPosition();
    }
    static BattleDisplayATKDescript Hit(ZeqCharacter& from, ZeqCharacter& to, bool isHit = true) {
        BattleDisplayATK attack;
        attack.skill = from.GetSkills()[0];
        attack.to.push_back({&to, {to.HP(), to.HP() - 1, {}, {}}});
        attack.to.back().change.damage.push_back({isHit ? 1.0f : 0, false, isHit});
        return {&from, {attack}};
    }

    host::Ref<Battlefield> field;
    std::optional<Battle> battle;
};

/// Records the reports of a single attack.
struct Reports : host::Object, IZeqCharacterAnimHandler {
    void AnimEvent_OnHit(CharacterControl&) override { lines.push_back("hit"); }
    void OnAnimationEnd(CharacterControl&) override { lines.push_back("end"); }

    std::vector<std::string> lines;
};

TEST_F(Attacks, EachKindHitsOnceAndReturns) {
    struct Case {
        SkillAnimType kind;
        Vector3 farthest;
    };
    host::Transform& own = Body(Own(0)).GetNode().transform;
    host::Transform& rival = Body(Rival(0)).GetNode().transform;
    own.SetWorldPosition({-3, 0, -1});
    const Vector3 home = own.WorldPosition();
    rival.SetWorldPosition({3, 0, 1});
    for (const auto& [kind, farthest] :
         {Case{SkillAnimType::Melee, {2.445f, 0, -0.902f}},
          Case{SkillAnimType::Rush, {2.445f, 0, -0.902f}},
          Case{SkillAnimType::RushThrough, {4.897f, 0, 1.632f}},
          Case{SkillAnimType::Ranged, {-3, 0, -1}}, Case{SkillAnimType::RangedAOE, {-3, 0, -1}}}) {
        RuvoAnimStaticData row;
        row.charAnim = AnimatType::Attack02;
        row.skillAnimType = kind;
        row.animSpeed = 1;
        row.moveTime = 0.4f;
        const bool isRush = kind == SkillAnimType::Rush || kind == SkillAnimType::RushThrough;
        if (isRush) row.loopData = {{0.2f, 0.5f}};
        Reports reports;
        ASSERT_TRUE(Body(Own(0)).AttackAnimMgr().PlayAttackAnim(row, Rival(0), reports));
        Vector3 reached = own.WorldPosition();
        for (int i = 0; i < 600 && reports.lines.size() < 2; ++i) {
            app.AdvanceFrame();
            const Vector3 now = own.WorldPosition();
            if (now.x > reached.x) reached = now;
        }
        EXPECT_THAT(reports.lines, ElementsAre("hit", "end")) << "kind " << int(kind);
        EXPECT_LT(glm::distance(reached, farthest), 0.01f)
            << "kind " << int(kind) << " " << reached.x << " " << reached.z;
        EXPECT_EQ(own.WorldPosition(), home);
        app.RunFor(2);
    }
}

TEST_F(Attacks, LoopingAttacksAlwaysEnd) {
    // Waits until all creatures have taken their starting poses.
    app.RunFor(5);
    for (const auto kind : {SkillAnimType::Melee, SkillAnimType::Ranged}) {
        for (const float endLoop : {0.5f, 1.0f}) {
            RuvoAnimStaticData row;
            row.charAnim = AnimatType::Attack02;
            row.skillAnimType = kind;
            row.moveTime = 0.4f;
            row.loopData = {{0.2f, endLoop}};
            for (int round = 1; round <= 2; ++round) {
                Reports reports;
                ASSERT_TRUE(Body(Own(0)).AttackAnimMgr().PlayAttackAnim(row, Rival(0), reports));
                for (int i = 0; i < 600 && reports.lines.size() < 2; ++i) app.AdvanceFrame();
                EXPECT_THAT(reports.lines, ElementsAre("hit", "end"))
                    << "kind " << int(kind) << ", loop to " << endLoop << ", round " << round;
            }
        }
    }
}

/// Records when each sound is first played.
struct SoundRecorder : host::AudioOutput {
    SoundRecorder() { Service<host::Sounds>().SetOutput(this); }
    ~SoundRecorder() override { Service<host::Sounds>().SetOutput(nullptr); }
    void Play(const std::filesystem::path& file) override {
        begins.emplace(file.stem().string(), Service<host::Clock>().Time());
    }
    void PlayMusic(const std::filesystem::path&) override {}
    void StopMusic() override {}
    void SetVolumes(float, float) override {}

    std::map<std::string, double> begins;
};

TEST_F(Attacks, HitSoundsMatchTheAnimation) {
    const auto& data = Service<StaticDataContainer>();
    SoundRecorder recorder;
    for (const RuvoAnimStaticData& row : data.RuvoAnimData()) {
        // A beam may still hit after its attacker has returned.
        for (int i = 0; i < 20; ++i) app.AdvanceFrame(0.1);
        recorder.begins.clear();
        Reports reports;
        ASSERT_TRUE(Body(Own(0)).AttackAnimMgr().PlayAttackAnim(row, Rival(0), reports));
        double seen = 0;
        for (int i = 0; i < 600 && !std::ranges::count(reports.lines, "end"); ++i) {
            app.AdvanceFrame();
            if (seen == 0 && !reports.lines.empty()) seen = Service<host::Clock>().Time();
        }
        for (const auto type :
             {Def::SkillSoundEffectType::OnHit, Def::SkillSoundEffectType::GetHurt}) {
            const int32_t id = row.GetSkillSoundEffect(type).soundID;
            if (id == -1) continue;
            const std::string& name = data.GetSoundData().Find(id)->fileName;
            const auto heard = recorder.begins.find(name);
            if (heard == recorder.begins.end()) {
                ADD_FAILURE() << "attack " << row.id << " never plays the sound " << name;
            } else {
                EXPECT_NEAR(heard->second, seen, 0.05) << "attack " << row.id << ", " << name;
            }
        }
    }
}

TEST_F(Attacks, StepEndsOnceAfterAllAttacks) {
    // The first attacker no longer has a body, so the outcome of its attack is shown at once.
    Body(Own(0)).GetNode().DestroyImmediate();
    BattleDisplayDetailData record{DisplayType::SingleAttack, {}, {}, {}};
    record.attacks = {Hit(Own(0), Rival(0)), Hit(Own(1), Rival(1)), Hit(Own(2), Rival(2))};
    int ends = 0;
    field->Play(std::move(record), [&] { ++ends; });
    EXPECT_EQ(ends, 0);
    EXPECT_TRUE(Body(Own(1)).AttackAnimMgr().CurrentAnimHandler());
    EXPECT_TRUE(Body(Own(2)).AttackAnimMgr().CurrentAnimHandler());
    for (int i = 0; i < 600 && ends == 0; ++i) app.AdvanceFrame();
    EXPECT_FALSE(Body(Own(1)).AttackAnimMgr().CurrentAnimHandler());
    EXPECT_FALSE(Body(Own(2)).AttackAnimMgr().CurrentAnimHandler());
    app.RunFor(3);
    EXPECT_EQ(ends, 1);

    // Nobody can attack, so the step ends at once.
    record = {DisplayType::SingleAttack, {Hit(Own(0), Rival(0))}, {}, {}};
    field->Play(std::move(record), [&] { ++ends; });
    EXPECT_EQ(ends, 2);

    // The attack of a deactivated creature never ends, so the step times out.
    record = {DisplayType::SingleAttack, {Hit(Own(1), Rival(0))}, {}, {}};
    field->Play(std::move(record), [&] { ++ends; });
    Body(Own(1)).GetNode().SetActive(false);
    app.RunFor(35);
    EXPECT_EQ(ends, 3);
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 1);
}

TEST_F(Attacks, OverviewIsSteadyAndUsesFreedSpace) {
    auto& cameras = CameraMotionMgr::Instance();
    const host::Transform& eye = cameras.MainCam().GetNode().transform;
    cameras.clear.min.y = 0;
    cameras.PlayGameNormalClip();
    const float before = eye.Forward().y;
    for (int i = 0; i < 30; ++i) {
        app.RunFor(0.1);
        // The camera sways sideways, but doesn't follow the creatures' breathing.
        EXPECT_NEAR(eye.Forward().y, before, 0.001f);
    }
    // When panels disappear, the view uses their space, and no creature drops too low on the way.
    cameras.clear.min.y = -0.7f;
    float lowest = 1;
    const auto height = [&] { return cameras.MainCam().ToViewport(PlaceOf(Own(0))).y; };
    for (int i = 0; i < 60; ++i) {
        app.AdvanceFrame();
        lowest = std::min(lowest, height());
    }
    EXPECT_GT(lowest, height() - 0.005f);
}

TEST_F(Attacks, CameraShowsBothFightersCloseUp) {
    constexpr Vector2 windows[] = {{540, 960}, {420, 980}, {720, 960}};
    int fromAbove = 0, averted = 0;
    for (int32_t seed = 1; seed <= 9; ++seed) {
        const Vector2 window = windows[seed % 3];
        Service<host::Screen>().Resize(window);
        Begin(RandomBattle(seed));
        auto& cameras = CameraMotionMgr::Instance();
        for (const ZeqCharacter* from : battle->selfTeam.AllCharacters()) {
            for (const ZeqCharacter* to : battle->enemyTeam.AllCharacters()) {
                CharacterControl &attacker = Body(*from), &target = Body(*to);
                const Vector3 strikesAt = PlaceOf(*to) + Vector3(-1, 0, 0);
                cameras.PlayAttackClip({{{&attacker, strikesAt}}, {&target}});
                attacker.GetNode().transform.SetWorldPosition(strikesAt);
                app.RunFor(1);
                float width = 0;
                for (const CharacterBody* body : {&attacker, &target}) {
                    const ObjectBounds extent = GetBounds(*body);
                    const Vector3 seen = cameras.MainCam().ToViewport(extent.center);
                    EXPECT_TRUE(seen.x > 0.1f && seen.x < 0.9f && seen.y > 0.15f && seen.y < 0.85f)
                        << from->Src() << " at " << to->Src() << ": " << seen.x << ", " << seen.y;
                    const float part = window.y / window.x / cameras.MainCam().HeightAt(seen.z);
                    width += 2 * extent.halfSize.x * part;
                }
                EXPECT_GT(width, 0.55f) << from->Src() << " at " << to->Src();
                const Vector3 view = cameras.MainCam().GetNode().transform.Forward();
                fromAbove += view.y < -0.5f;
                averted += glm::dot(view, target.GetNode().transform.Forward()) > 0;
                attacker.GetNode().transform.SetPosition(Vector3(0));
            }
        }
    }
    // Some creatures can't be seen from any other side.
    constexpr int some = 24;
    EXPECT_LT(fromAbove, some) << "of 81 attacks are seen from above";
    EXPECT_LT(averted, some) << "of 81 targets are seen from behind";
}

TEST_F(Attacks, RangedHitIsShownCloseUp) {
    auto& cameras = CameraMotionMgr::Instance();
    Service<host::Screen>().Resize({720, 960});
    // A closer view would only show half of this attacker.
    CharacterControl &attacker = Body(Rival(1)), &target = Body(Own(2));
    cameras.PlayAttackClip({{{&attacker, std::nullopt, &target}}, {&target}});
    app.RunFor(0.5);
    cameras.OnAttackerStruck(attacker);
    app.RunFor(0.6);
    const ObjectBounds extent = GetBounds(target);
    const float away = cameras.MainCam().ToViewport(extent.center).z;
    EXPECT_GT(2 * extent.halfSize.y / cameras.MainCam().HeightAt(away), 0.5f);
}

TEST_F(Attacks, CameraStaysOnOneSideOfFight) {
    auto& cameras = CameraMotionMgr::Instance();
    std::set<bool> sides;
    for (int i = 0; i < 10; ++i) {
        CharacterControl& target = Body(Rival(i % 3));
        cameras.PlayAttackClip({{{&Body(Own(1)), std::nullopt, &target}}, {&target}});
        sides.insert(cameras.MainCam().GetNode().transform.Forward().z > 0);
    }
    EXPECT_EQ(sides.size(), 1);
}

TEST_F(Attacks, GroupAttackShowsAllFighters) {
    RuvoAnimStaticData row;
    row.charAnim = AnimatType::Attack01;
    row.skillAnimType = SkillAnimType::Melee;
    row.animSpeed = 1;
    row.moveTime = 0.4f;
    Reports reports;
    CharacterControl& target = Body(Rival(0));
    AttackParticipants cast{{}, {&target}};
    std::vector<const CharacterBody*> fighters{&target};
    for (int32_t i = 0; i < 3; ++i) {
        CharacterControl& body = Body(Own(i));
        ASSERT_TRUE(body.AttackAnimMgr().PlayAttackAnim(row, Rival(0), reports));
        const auto place = body.AttackAnimMgr().CurrentAnimHandler()->StrikePosition();
        cast.attackers.push_back({&body, place, &target});
        fighters.push_back(&body);
    }
    auto& cameras = CameraMotionMgr::Instance();
    cameras.PlayAttackClip(std::move(cast));
    for (int i = 0; i < 600 && reports.lines.empty(); ++i) app.AdvanceFrame();
    ASSERT_FALSE(reports.lines.empty());
    const host::Transform& eye = cameras.MainCam().GetNode().transform;
    for (const CharacterBody* const one : fighters) {
        std::vector<BodyShape> others;
        for (const CharacterBody* const other : fighters) {
            if (other != one) others.push_back(GetBodyShape(*other));
        }
        const float unseen = HiddenFraction({eye.WorldPosition(), eye.WorldRotation()},
                                            GetBodyShape(*one), others, cameras.clear);
        // The head of an attacker may be hidden more than that of the target.
        EXPECT_LT(unseen, one == &target ? 0.45f : 0.75f) << one->CharacterModelData()->Src();
    }
}

TEST_F(Attacks, MutualHitsAreShownInOverview) {
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl &one = Body(Own(0)), &other = Body(Rival(0));
    const Vector3 strikesAt = PlaceOf(Rival(0)) + Vector3(-1, 0, 0);
    cameras.PlayAttackClip({{{&one, strikesAt, &other}}, {&other, &one}});
    one.GetNode().transform.SetWorldPosition(strikesAt);
    app.RunFor(1);
    cameras.OnAttackerStruck(one);
    app.RunFor(0.5);
    one.GetNode().transform.SetPosition(Vector3(0));
    app.AdvanceFrame();
    // A close-up would show nothing but the ground between the two creatures that were hit.
    for (const CharacterBody* const body : GetVisibleBodies()) {
        EXPECT_EQ(body->GetNode().Get<host::ModelRenderer>()->opacity, 1);
        const Vector3 seen = cameras.MainCam().ToViewport(GetBounds(*body).center);
        EXPECT_TRUE(seen.x > 0.1f && seen.x < 0.9f && seen.y > 0.1f && seen.y < 0.9f)
            << seen.x << ", " << seen.y;
    }
}

TEST_F(Attacks, CameraStaysBetweenConsecutiveAttacks) {
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl &one = Body(Own(0)), &other = Body(Rival(0));
    const Vector3 strikesAt = PlaceOf(Rival(0)) + Vector3(-1, 0, 0);
    cameras.PlayAttackClip(
        {.attackers = {{&one, strikesAt, &other}}, .targets = {&other, &one}, .hasFollowUp = true});
    one.GetNode().transform.SetWorldPosition(strikesAt);
    app.RunFor(1.5);
    const host::Transform& eye = cameras.MainCam().GetNode().transform;
    const Vector3 before = eye.WorldPosition();
    cameras.OnAttackerStruck(one);
    one.GetNode().transform.SetPosition(Vector3(0));
    app.RunFor(0.5);
    EXPECT_LT(glm::distance(eye.WorldPosition(), before), 0.1f);
}

TEST_F(Attacks, CameraMovesFromCasterToTargets) {
    const auto& camera = CameraMotionMgr::Instance().MainCam();
    const std::set<const ZeqCharacter*> cast{&Own(0), &Own(1), &Own(2)};
    BattleDisplayBuffDescript spell{&Own(0), {}};
    for (ZeqCharacter* const one : {&Own(1), &Own(2)}) {
        spell.record.push_back({Own(0).GetSkills()[0], {one, {}}});
    }
    field->Play({DisplayType::Buff, {}, {spell}, {}}, [] {});
    const auto placeOf = [&](const CharacterBody& body) {
        return camera.ToViewport(GetBounds(body).center);
    };
    const Vector3 way = camera.GetNode().transform.Forward(), before = placeOf(Body(Own(0)));
    EXPECT_NEAR(before.x, 0.5f, 0.1f);
    app.RunFor(1.1);
    EXPECT_GT(placeOf(Body(Own(0))).z, 1.2f * before.z);
    EXPECT_GT(glm::dot(camera.GetNode().transform.Forward(), way), 0.99f)
        << "the camera keeps its direction";
    for (const CharacterBody* const body : GetVisibleBodies()) {
        const bool hasPart = cast.contains(body->CharacterModelData());
        EXPECT_EQ(body->GetNode().Get<host::ModelRenderer>()->opacity, hasPart);
        const Vector3 seen = placeOf(*body);
        EXPECT_TRUE(!hasPart || (seen.x > 0.1f && seen.x < 0.9f)) << seen.x;
    }
}

TEST_F(Attacks, OverviewIncludesDistantFighters) {
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl& one = Body(Own(0));
    for (const float aside : {-8.0f, 8.0f}) {
        one.GetNode().transform.SetWorldPosition({0, 0, aside});
        cameras.PlayGameNormalClip();
        const Vector3 seen = cameras.MainCam().ToViewport(GetBounds(one).center);
        EXPECT_TRUE(seen.x > 0 && seen.x < 1) << seen.x;
    }
}

TEST_F(Attacks, BystandersDoNotFadeDuringAttacks) {
    auto& cameras = CameraMotionMgr::Instance();
    const auto presenceOf = [](const CharacterBody& body) {
        return body.GetNode().Get<host::ModelRenderer>()->opacity;
    };
    for (const ZeqCharacter* from : battle->selfTeam.AllCharacters()) {
        for (const ZeqCharacter* to : battle->enemyTeam.AllCharacters()) {
            CharacterControl &attacker = Body(*from), &target = Body(*to);
            const Vector3 strikesAt = PlaceOf(*to) + Vector3(-1, 0, 0);
            cameras.PlayAttackClip({{{&attacker, strikesAt, &target}}, {&target}});
            std::map<const CharacterBody*, float> atTheCut;
            for (const CharacterBody* body : GetVisibleBodies()) atTheCut[body] = presenceOf(*body);
            attacker.GetNode().transform.SetWorldPosition(strikesAt);
            app.RunFor(0.5);
            cameras.OnAttackerStruck(attacker);
            app.RunFor(0.5);
            for (const auto& [body, presence] : atTheCut) {
                if (body == &attacker) continue;
                EXPECT_EQ(presenceOf(*body), presence)
                    << from->Src() << " at " << to->Src() << ", with "
                    << body->CharacterModelData()->Src();
            }
            attacker.GetNode().transform.SetPosition(Vector3(0));
        }
    }
}

TEST_F(Attacks, CreaturesBlockingTheCameraFadeTemporarily) {
    auto& cameras = CameraMotionMgr::Instance();
    host::Node& other = Body(Own(0)).GetNode();
    auto& shape = *other.Get<host::ModelRenderer>();
    shape.SetEnabled(false);
    cameras.PlayAttackClip({{}, {&Body(Rival(0))}});
    app.RunFor(0.5);
    shape.SetEnabled(true);
    const host::Transform& eye = cameras.MainCam().GetNode().transform;
    other.transform.SetWorldPosition(eye.WorldPosition() + 2.0f * eye.Forward());
    app.RunFor(0.08);
    EXPECT_TRUE(shape.opacity > 0 && shape.opacity < 1) << shape.opacity;
    app.RunFor(0.2);
    EXPECT_EQ(shape.opacity, 0);
    cameras.PlayGameNormalClip();
    EXPECT_EQ(shape.opacity, 1);
}

TEST_F(Attacks, PartlyVisibleBystandersAreHidden) {
    struct Case {
        float sunk;
        bool hasStruck;
        float presence;
    };
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl& other = Body(Own(2));
    auto& shape = *other.GetNode().Get<host::ModelRenderer>();
    // Its head is always completely visible.
    for (const auto& [sunk, hasStruck, presence] :
         {Case{-0.3f, false, 1}, Case{0.5f, false, 0}, Case{0.5f, true, 1}}) {
        shape.SetEnabled(false);
        AttackParticipants cast{{}, {&Body(Rival(0))}};
        if (hasStruck) cast.attackers.push_back({&other, PlaceOf(Rival(0))});
        cameras.PlayAttackClip(std::move(cast));
        cameras.OnAttackerStruck(other);
        app.RunFor(0.8);
        shape.SetEnabled(true);
        const host::Transform& eye = cameras.MainCam().GetNode().transform;
        constexpr float away = 20;
        const float edge = cameras.clear.min.y * cameras.MainCam().HeightAt(away) / 2;
        const ObjectBounds extent = GetBounds(other, Vector3(0));
        const Vector3 feet(2.5f, edge - sunk * extent.halfSize.y, away);
        other.GetNode().transform.SetWorldPosition(eye.WorldPosition() +
                                                   eye.WorldRotation() * feet);
        app.RunFor(0.4);
        EXPECT_EQ(shape.opacity, presence) << sunk << (hasStruck ? " after its attack" : "");
    }
}

TEST_F(Attacks, OpeningShotShowsPlayersTeam) {
    auto& cameras = CameraMotionMgr::Instance();
    cameras.PlayGameStartClip([] {});
    app.RunFor(1.6);
    for (const ZeqCharacter* const one : battle->selfTeam.AllCharacters()) {
        EXPECT_EQ(Body(*one).GetNode().Get<host::ModelRenderer>()->opacity, 1) << one->Src();
        const Vector3 seen = cameras.MainCam().ToViewport(GetBounds(Body(*one)).center);
        EXPECT_TRUE(seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1) << one->Src();
    }
}

TEST_F(Attacks, SceneryBlockingTheCameraIsHidden) {
    auto& cameras = CameraMotionMgr::Instance();
    cameras.PlayAttackClip({{}, {&Body(Rival(0))}});
    app.RunFor(0.5);
    const host::Transform& eye = cameras.MainCam().GetNode().transform;
    const auto stand = [&](float away) {
        auto& tree = host::CreateNode<host::ModelRenderer>("Tree", cameras.GetNode().Parent());
        tree.Get<host::ModelRenderer>()->SetModel(host::FindModel("Stages/Cherry"));
        const Vector3 beside(-0.5f * away - 1, 0, away);
        tree.transform.SetWorldPosition(eye.WorldPosition() + eye.WorldRotation() * beside);
        return host::Ref(tree.Get<host::ModelRenderer>());
    };
    const float distance = glm::distance(eye.WorldPosition(), PlaceOf(Rival(0)));
    const auto near = stand(4), beside = stand(1.1f * distance), far = stand(40);
    app.RunFor(0.3);
    EXPECT_EQ(near->opacity, 0);
    EXPECT_EQ(beside->opacity, 0);
    EXPECT_EQ(far->opacity, 1);
}

TEST_F(Attacks, UltraIntroShowsOnlyItsAttacker) {
    auto& cameras = CameraMotionMgr::Instance();
    for (const ZeqCharacter* hero : battle->selfTeam.AllCharacters()) {
        cameras.PlayUltraClip(Body(*hero), {{{&Body(*hero), std::nullopt}}, {&Body(Rival(1))}});
        app.AdvanceFrame();
        for (const ZeqCharacter* one : battle->selfTeam.AllCharacters()) {
            const auto& shape = *Body(*one).GetNode().Get<host::ModelRenderer>();
            EXPECT_EQ(shape.opacity, one == hero) << one->Src() << " beside " << hero->Src();
        }
    }
}

TEST_F(Attacks, UltraAttackSwitchesEnvironmentAndBack) {
    const auto& worlds = MainGameBackgroundMgr::Instance();
    const auto& skills = Service<StaticDataContainer>().SkillData();
    const auto great = std::ranges::find(skills, true, &RuvoSkillData::isUltra);
    const auto play = [&](Callback onEnd) {
        BattleDisplayDetailData record{DisplayType::SingleAttack, {}, {}, {}};
        record.attacks = {Hit(Own(0), Rival(0)), Hit(Own(1), Rival(1))};
        record.attacks[1].atkList[0].skill = &*great;
        field->Play(std::move(record), std::move(onEnd));
    };
    const auto isGlowing = [&] {
        return Body(Own(1)).GetNode().GetInChildren<ParticlePlayDestroy>();
    };
    // At the start of a battle, all creatures glow for a while.
    Body(Own(1)).OnReadyStart();
    app.RunFor(5);
    EXPECT_FALSE(isGlowing());
    int ends = 0;
    play([&] { ++ends; });
    app.RunFor(0.5);
    EXPECT_TRUE(isGlowing());
    ASSERT_TRUE(worlds.GetUltraEnv());
    EXPECT_FALSE(worlds.GetCurrentEnv()->GetNode().IsActive());
    EXPECT_EQ(Body(Own(1)).AnimatControl().PlayingAnimation(), AnimatType::Ready);
    for (int i = 0; i < 900 && ends == 0; ++i) app.AdvanceFrame();
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 0);
    EXPECT_FALSE(worlds.GetUltraEnv());

    // The battle may end during the attack.
    play([&] { ++ends; });
    app.RunFor(0.5);
    field->OnGameEnd();
    app.RunFor(0.5);
    EXPECT_FALSE(worlds.GetUltraEnv());
    EXPECT_TRUE(worlds.GetCurrentEnv()->GetNode().IsActive());
}

TEST_F(Attacks, MissedTargetsGuardUnlessAttacking) {
    BattleDisplayDetailData record{DisplayType::SingleAttack, {}, {}, {}};
    // Two creatures attack each other, and the third target doesn't attack.
    record.attacks = {Hit(Own(0), Rival(0), false), Hit(Rival(0), Own(0), false),
                      Hit(Own(1), Rival(1), false)};
    int ends = 0;
    field->Play(std::move(record), [&] { ++ends; });
    std::set<const ZeqCharacter*> guarded;
    for (int i = 0; i < 900 && ends == 0; ++i) {
        app.AdvanceFrame();
        for (const ZeqCharacter* one : {&Own(0), &Rival(0), &Rival(1)}) {
            const bool isAttacking = Body(*one).AttackAnimMgr().CurrentAnimHandler();
            const bool isGuarding =
                Body(*one).AnimatControl().PlayingAnimation() == AnimatType::Guard;
            EXPECT_FALSE(isAttacking && isGuarding);
            if (isGuarding) guarded.insert(one);
        }
    }
    EXPECT_TRUE(guarded.contains(&Rival(1)));
    app.RunFor(1.5);
    EXPECT_EQ(Body(Rival(1)).AnimatControl().PlayingAnimation(), AnimatType::Idle);
}

TEST_F(Attacks, FeverGathersFightersAndReturnsThem) {
    Service<host::Screen>().Resize({1366, 720});
    BattleDisplayDetailData fever{DisplayType::Fever, {}, {}, {}};
    BattleDisplayATKChar& changed = fever.changes.emplace_back();
    changed.ruvo = &Rival(0);
    changed.change.damage.push_back({12, false, true});
    const Vector3 home = PlaceOf(Own(0));
    SoundRecorder recorder;
    double damageShown = 0;
    const auto lines = field->DisplayPlaybackMgr().SetLogDetail.Subscribe(
        [&](const std::string&) { damageShown = Service<host::Clock>().Time(); });
    int ends = 0;
    field->Play(std::move(fever), [&] { ++ends; });
    app.RunFor(1.5);
    EXPECT_LT(glm::length(PlaceOf(Own(0))), 0.01f);
    EXPECT_LT(glm::length(PlaceOf(Rival(2))), 0.01f);
    const auto& cameras = CameraMotionMgr::Instance();
    EXPECT_LT(2 * cameras.MainCam().ToViewport({0, 4, 0}).y - 1, cameras.clear.max.y)
        << "the cloud's top is visible below the panels";
    EXPECT_EQ(ends, 0);
    app.RunFor(3);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(PlaceOf(Own(0)), home);
    EXPECT_GT(damageShown, 0);
    EXPECT_NEAR(recorder.begins["Fever_Burst"], damageShown, 0.05);
}

TEST_F(Attacks, DefeatedCreatureIsDazedBeforeItFalls) {
    ZeqCharacter& beaten = Rival(0);
    const auto isDazed = [&] {
        return Body(beaten).AnimatControl().CurrentAnimator().GetParameter("idleType") == 2;
    };
    beaten.OnHurt(beaten.HP() - 1);
    BattleDisplayDetailData record{DisplayType::SingleAttack, {Hit(Own(0), beaten)}, {}, {}};
    beaten.OnHurt(1);
    bool isOver = false;
    field->Play(std::move(record), [&] { isOver = true; });
    EXPECT_FALSE(isDazed()) << "before the hit";
    for (int i = 0; i < 600 && !isDazed(); ++i) app.AdvanceFrame();
    EXPECT_FALSE(isOver || Body(beaten).IsDead());
    field->Resurrect(beaten);
    EXPECT_FALSE(isDazed());
}

TEST_F(Attacks, FightersAtRestLookAtTheirRivals) {
    const ZeqCharacter& watched = *Rival(0).targetManager.GetTarget();
    const auto& model = *Body(Rival(0)).GetNode().Get<host::ModelRenderer>();
    // Returns the horizontal angle between the creature's gaze and the creature that it watches.
    const auto angle = [&] {
        const host::Matrix place = model.GetNode().transform.WorldMatrix();
        const auto at = [&](Vector3 point) {
            return Vector3(place * Vector4(model.TransformPoint(host::Joint::Head, point), 1));
        };
        const Vector3 neck = at({0, 0, 0});
        const auto level = [](Vector3 way) { return glm::normalize(Vector3(way.x, 0, way.z)); };
        return glm::degrees(std::acos(
            std::min(glm::dot(level(at({0, 0, 1}) - neck), level(PlaceOf(watched) - neck)), 1.0f)));
    };
    // Turns the creature aside, so that it has to move its head.
    Body(Rival(0)).GetNode().transform.SetEulerAngles({0, 40, 0});
    const float before = angle();
    app.RunFor(1.5);
    EXPECT_LT(angle(), before / 2);
}

TEST_F(Attacks, DefeatedEnemiesFadeOut) {
    ZeqCharacter& rival = Rival(1);
    rival.OnHurt(rival.HP());
    Own(1).OnHurt(Own(1).HP());
    field->PlayDead(rival);
    field->PlayDead(Own(1));
    int ends = 0;
    field->FadeOut(rival, [&] { ++ends; });
    app.RunFor(0.4);
    EXPECT_EQ(ends, 0);
    app.RunFor(3);
    EXPECT_EQ(ends, 1);
    const auto& bodies = ZeqCharacter3DManager::Instance();
    EXPECT_FALSE(bodies.GetCharacter(rival));
    field->Resurrect(rival);
    EXPECT_TRUE(bodies.GetCharacter(rival));
    EXPECT_TRUE(Body(Own(1)).GetNode().IsActive());
    field->Resurrect(Own(1));
    app.RunFor(0.3);
    EXPECT_EQ(Body(Own(1)).AnimatControl().PlayingAnimation(), AnimatType::Idle);
}

}  // namespace
}  // namespace ruvo
