#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/presentation/Battlefield.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/EffectParts.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/device/AudioPlayer.h"
#include "host/device/Screen.h"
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
struct Attacks : host::UiTest {
    Attacks() {
        RegisterComponents();
        LoadGameData();
        BattleSetup setup = MakeRandomBattle(1);
        // At first, two small creatures face each other.
        constexpr int32_t pebblit = 7;
        setup.playerData[0].enermy.id = setup.enemyData[0].enermy.id = pebblit;
        StartBattle(setup);
    }
    void StartBattle(const BattleSetup& setup) {
        if (field) field->GetNode().DestroyImmediate();
        field = host::CreateFromTemplate("Prefab/Battle/Battlefield").Get<Battlefield>();
        battle.emplace(Service<StaticDataContainer>(), setup);
        field->Init(*battle, 1);
        app.AdvanceFrame();
    }

    ZeqCharacter& GetAlly(int32_t i) { return *battle->selfTeam.AllCharacters()[i]; }
    ZeqCharacter& GetEnemy(int32_t i) { return *battle->enemyTeam.AllCharacters()[i]; }
    static CharacterControl& Body(const ZeqCharacter& character) {
        return *ZeqCharacter3DManager::Instance().GetCharacter(character);
    }
    static Vector3 GetPosition(const ZeqCharacter& character) {
        return Body(character).GetNode().transform.WorldPosition();
    }
    static BattleDisplayATKDescript MakeAttack(ZeqCharacter& from, ZeqCharacter& target,
                                               bool isHit = true) {
        BattleDisplayATK attack;
        attack.skill = from.GetSkills()[0];
        attack.targets.push_back({&target, {target.HP(), target.HP() - 1, {}, {}}});
        attack.targets.back().change.damage.push_back({isHit ? 1.0f : 0, false, isHit});
        return {&from, {attack}};
    }

    host::Ref<Battlefield> field;
    std::optional<Battle> battle;
};

/// Records the events that are reported during a single attack.
struct AttackRecorder : host::Object, IZeqCharacterAnimHandler {
    void AnimEvent_OnHit(CharacterControl&) override { events.push_back("hit"); }
    void OnAnimationEnd(CharacterControl&) override { events.push_back("end"); }

    std::vector<std::string> events;
};

TEST_F(Attacks, EachAttackTypeHitsOnceAndReturns) {
    struct Case {
        SkillAnimType kind;
        Vector3 farthestPosition;
    };
    host::Transform& attackerTransform = Body(GetAlly(0)).GetNode().transform;
    host::Transform& rival = Body(GetEnemy(0)).GetNode().transform;
    attackerTransform.SetWorldPosition({-3, 0, -1});
    const Vector3 initialPosition = attackerTransform.WorldPosition();
    rival.SetWorldPosition({3, 0, 1});
    for (const auto& [kind, farthestPosition] :
         {Case{SkillAnimType::Melee, {2.445f, 0, -0.902f}},
          Case{SkillAnimType::Rush, {2.445f, 0, -0.902f}},
          Case{SkillAnimType::RushThrough, {4.897f, 0, 1.632f}},
          Case{SkillAnimType::Ranged, {-3, 0, -1}}, Case{SkillAnimType::RangedAOE, {-3, 0, -1}}}) {
        RuvoAnimStaticData animData;
        animData.charAnim = AnimatType::Attack02;
        animData.skillAnimType = kind;
        animData.animSpeed = 1;
        animData.moveTime = 0.4f;
        const bool isRush = kind == SkillAnimType::Rush || kind == SkillAnimType::RushThrough;
        if (isRush) animData.loopData = {{0.2f, 0.5f}};
        AttackRecorder reports;
        ASSERT_TRUE(
            Body(GetAlly(0)).AttackAnimMgr().PlayAttackAnim(animData, GetEnemy(0), reports));
        Vector3 reachedPosition = attackerTransform.WorldPosition();
        for (int i = 0; i < 600 && reports.events.size() < 2; ++i) {
            app.AdvanceFrame();
            const Vector3 position = attackerTransform.WorldPosition();
            if (position.x > reachedPosition.x) reachedPosition = position;
        }
        EXPECT_THAT(reports.events, ElementsAre("hit", "end")) << "kind " << int(kind);
        EXPECT_LT(glm::distance(reachedPosition, farthestPosition), 0.01f)
            << "kind " << int(kind) << " " << reachedPosition.x << " " << reachedPosition.z;
        EXPECT_EQ(attackerTransform.WorldPosition(), initialPosition);
        app.RunFor(2);
    }
}

TEST_F(Attacks, LoopingAttacksAlwaysEnd) {
    // Waits until all creatures have taken their starting poses.
    app.RunFor(5);
    for (const auto kind : {SkillAnimType::Melee, SkillAnimType::Ranged}) {
        for (const float endLoop : {0.5f, 1.0f}) {
            RuvoAnimStaticData animData;
            animData.charAnim = AnimatType::Attack02;
            animData.skillAnimType = kind;
            animData.moveTime = 0.4f;
            animData.loopData = {{0.2f, endLoop}};
            for (int attempt = 1; attempt <= 2; ++attempt) {
                AttackRecorder reports;
                ASSERT_TRUE(Body(GetAlly(0))
                                .AttackAnimMgr()
                                .PlayAttackAnim(animData, GetEnemy(0), reports));
                for (int i = 0; i < 600 && reports.events.size() < 2; ++i) app.AdvanceFrame();
                EXPECT_THAT(reports.events, ElementsAre("hit", "end"))
                    << "kind " << int(kind) << ", loop to " << endLoop << ", round " << attempt;
            }
        }
    }
}

/// Records when each sound is first played.
struct SoundRecorder : host::AudioOutput {
    SoundRecorder() { Service<host::AudioPlayer>().SetOutput(this); }
    ~SoundRecorder() override { Service<host::AudioPlayer>().SetOutput(nullptr); }
    void Play(const std::filesystem::path& file) override {
        startTimes.emplace(file.stem().string(), Service<host::Clock>().Time());
    }
    void PlayMusic(const std::filesystem::path&) override {}
    void StopMusic() override {}
    void SetVolumes(float, float) override {}

    std::map<std::string, double> startTimes;
};

TEST_F(Attacks, HitSoundsMatchTheAnimation) {
    const auto& data = Service<StaticDataContainer>();
    SoundRecorder recorder;
    for (const RuvoAnimStaticData& animData : data.RuvoAnimData()) {
        // A beam may still hit after its attacker has returned.
        for (int i = 0; i < 20; ++i) app.AdvanceFrame(0.1);
        recorder.startTimes.clear();
        AttackRecorder reports;
        ASSERT_TRUE(
            Body(GetAlly(0)).AttackAnimMgr().PlayAttackAnim(animData, GetEnemy(0), reports));
        double hitTime = 0;
        for (int i = 0; i < 600 && !std::ranges::count(reports.events, "end"); ++i) {
            app.AdvanceFrame();
            if (hitTime == 0 && !reports.events.empty()) hitTime = Service<host::Clock>().Time();
        }
        for (const auto type :
             {Def::SkillSoundEffectType::OnHit, Def::SkillSoundEffectType::GetHurt}) {
            const int32_t id = animData.GetSkillSoundEffect(type).soundID;
            if (id == -1) continue;
            const std::string& name = data.GetSoundData().Find(id)->fileName;
            const auto soundStart = recorder.startTimes.find(name);
            if (soundStart == recorder.startTimes.end()) {
                ADD_FAILURE() << "attack " << animData.id << " never plays the sound " << name;
            } else {
                EXPECT_NEAR(soundStart->second, hitTime, 0.05)
                    << "attack " << animData.id << ", " << name;
            }
        }
    }
}

TEST_F(Attacks, StepEndsOnceAfterAllAttacks) {
    // The first attacker no longer has a body, so the outcome of its attack is shown at once.
    Body(GetAlly(0)).GetNode().DestroyImmediate();
    BattleDisplayDetailData record{DisplayType::SingleAttack, {}, {}, {}};
    record.attacks = {MakeAttack(GetAlly(0), GetEnemy(0)), MakeAttack(GetAlly(1), GetEnemy(1)),
                      MakeAttack(GetAlly(2), GetEnemy(2))};
    int endCount = 0;
    field->Play(std::move(record), [&] { ++endCount; });
    EXPECT_EQ(endCount, 0);
    EXPECT_TRUE(Body(GetAlly(1)).AttackAnimMgr().CurrentAnimHandler());
    EXPECT_TRUE(Body(GetAlly(2)).AttackAnimMgr().CurrentAnimHandler());
    for (int i = 0; i < 600 && endCount == 0; ++i) app.AdvanceFrame();
    EXPECT_FALSE(Body(GetAlly(1)).AttackAnimMgr().CurrentAnimHandler());
    EXPECT_FALSE(Body(GetAlly(2)).AttackAnimMgr().CurrentAnimHandler());
    app.RunFor(3);
    EXPECT_EQ(endCount, 1);

    // Nobody can attack, so the step ends at once.
    record = {DisplayType::SingleAttack, {MakeAttack(GetAlly(0), GetEnemy(0))}, {}, {}};
    field->Play(std::move(record), [&] { ++endCount; });
    EXPECT_EQ(endCount, 2);

    // The attack of a deactivated creature never ends, so the step times out.
    record = {DisplayType::SingleAttack, {MakeAttack(GetAlly(1), GetEnemy(0))}, {}, {}};
    field->Play(std::move(record), [&] { ++endCount; });
    Body(GetAlly(1)).GetNode().SetActive(false);
    app.RunFor(35);
    EXPECT_EQ(endCount, 3);
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 1);
}

TEST_F(Attacks, OverviewCameraIsSteadyAndUsesFreedSpace) {
    auto& cameras = CameraMotionMgr::Instance();
    const host::Transform& cameraTransform = cameras.MainCam().GetNode().transform;
    cameras.clear.min.y = 0;
    cameras.PlayGameNormalClip();
    const float initialPitch = cameraTransform.Forward().y;
    for (int i = 0; i < 30; ++i) {
        app.RunFor(0.1);
        // The camera sways sideways, but doesn't follow the creatures' breathing.
        EXPECT_NEAR(cameraTransform.Forward().y, initialPitch, 0.001f);
    }
    // When panels disappear, the view uses their space, and no creature drops too low on the way.
    cameras.clear.min.y = -0.7f;
    float minHeight = 1;
    const auto height = [&] {
        return cameras.MainCam().WorldToViewport(GetPosition(GetAlly(0))).y;
    };
    for (int i = 0; i < 60; ++i) {
        app.AdvanceFrame();
        minHeight = std::min(minHeight, height());
    }
    EXPECT_GT(minHeight, height() - 0.005f);
}

TEST_F(Attacks, CameraShowsBothFightersCloseUp) {
    constexpr Vector2 windows[] = {{540, 960}, {420, 980}, {720, 960}};
    int fromAbove = 0, fromBehind = 0;
    for (int32_t seed = 1; seed <= 9; ++seed) {
        const Vector2 window = windows[seed % 3];
        Service<host::Screen>().Resize(window);
        StartBattle(MakeRandomBattle(seed));
        auto& cameras = CameraMotionMgr::Instance();
        for (const ZeqCharacter* from : battle->selfTeam.AllCharacters()) {
            for (const ZeqCharacter* defender : battle->enemyTeam.AllCharacters()) {
                CharacterControl &attacker = Body(*from), &target = Body(*defender);
                const Vector3 strikePosition = GetPosition(*defender) + Vector3(-1, 0, 0);
                cameras.PlayAttackClip({{{&attacker, strikePosition}}, {&target}});
                attacker.GetNode().transform.SetWorldPosition(strikePosition);
                app.RunFor(1);
                float width = 0;
                for (const CharacterBody* body : {&attacker, &target}) {
                    const ObjectBounds bounds = GetBounds(*body);
                    const Vector3 viewportPosition =
                        cameras.MainCam().WorldToViewport(bounds.center);
                    EXPECT_TRUE(viewportPosition.x > 0.1f && viewportPosition.x < 0.9f &&
                                viewportPosition.y > 0.15f && viewportPosition.y < 0.85f)
                        << from->ModelName() << " at " << defender->ModelName() << ": "
                        << viewportPosition.x << ", " << viewportPosition.y;
                    const float viewportScale =
                        window.y / window.x / cameras.MainCam().VisibleHeightAt(viewportPosition.z);
                    width += 2 * bounds.halfSize.x * viewportScale;
                }
                EXPECT_GT(width, 0.55f) << from->ModelName() << " at " << defender->ModelName();
                const Vector3 view = cameras.MainCam().GetNode().transform.Forward();
                fromAbove += view.y < -0.5f;
                fromBehind += glm::dot(view, target.GetNode().transform.Forward()) > 0;
                attacker.GetNode().transform.SetPosition(Vector3(0));
            }
        }
    }
    // Some creatures can't be seen from any other side.
    constexpr int maxExceptions = 24;
    EXPECT_LT(fromAbove, maxExceptions) << "of 81 attacks are seen from above";
    EXPECT_LT(fromBehind, maxExceptions) << "of 81 targets are seen from behind";
}

TEST_F(Attacks, RangedHitIsShownCloseUp) {
    auto& cameras = CameraMotionMgr::Instance();
    Service<host::Screen>().Resize({720, 960});
    // A closer view would only show half of this attacker.
    CharacterControl &attacker = Body(GetEnemy(1)), &target = Body(GetAlly(2));
    cameras.PlayAttackClip({{{&attacker, std::nullopt, &target}}, {&target}});
    app.RunFor(0.5);
    cameras.StopFramingAttacker(attacker);
    app.RunFor(0.6);
    const ObjectBounds bounds = GetBounds(target);
    const float distance = cameras.MainCam().WorldToViewport(bounds.center).z;
    EXPECT_GT(2 * bounds.halfSize.y / cameras.MainCam().VisibleHeightAt(distance), 0.5f);
}

TEST_F(Attacks, CameraStaysOnOneSideOfFight) {
    auto& cameras = CameraMotionMgr::Instance();
    std::set<bool> sides;
    for (int i = 0; i < 10; ++i) {
        CharacterControl& target = Body(GetEnemy(i % 3));
        cameras.PlayAttackClip({{{&Body(GetAlly(1)), std::nullopt, &target}}, {&target}});
        sides.insert(cameras.MainCam().GetNode().transform.Forward().z > 0);
    }
    EXPECT_EQ(sides.size(), 1);
}

TEST_F(Attacks, GroupAttackShowsAllFighters) {
    RuvoAnimStaticData animData;
    animData.charAnim = AnimatType::Attack01;
    animData.skillAnimType = SkillAnimType::Melee;
    animData.animSpeed = 1;
    animData.moveTime = 0.4f;
    AttackRecorder reports;
    CharacterControl& target = Body(GetEnemy(0));
    AttackParticipants participants{{}, {&target}};
    std::vector<const CharacterBody*> fighters{&target};
    for (int32_t i = 0; i < 3; ++i) {
        CharacterControl& attackerBody = Body(GetAlly(i));
        ASSERT_TRUE(attackerBody.AttackAnimMgr().PlayAttackAnim(animData, GetEnemy(0), reports));
        const auto strikePosition =
            attackerBody.AttackAnimMgr().CurrentAnimHandler()->StrikePosition();
        participants.attackers.push_back({&attackerBody, strikePosition, &target});
        fighters.push_back(&attackerBody);
    }
    auto& cameras = CameraMotionMgr::Instance();
    cameras.PlayAttackClip(std::move(participants));
    for (int i = 0; i < 600 && reports.events.empty(); ++i) app.AdvanceFrame();
    ASSERT_FALSE(reports.events.empty());
    const host::Transform& cameraTransform = cameras.MainCam().GetNode().transform;
    for (const CharacterBody* const fighter : fighters) {
        std::vector<BodyShape> otherShapes;
        for (const CharacterBody* const other : fighters) {
            if (other != fighter) otherShapes.push_back(GetBodyShape(*other));
        }
        const float hiddenFraction =
            GetHiddenFraction({cameraTransform.WorldPosition(), cameraTransform.WorldRotation()},
                              GetBodyShape(*fighter), otherShapes, cameras.clear);
        // The head of an attacker may be hidden more than that of the target.
        EXPECT_LT(hiddenFraction, fighter == &target ? 0.45f : 0.75f)
            << fighter->CharacterModelData()->ModelName();
    }
}

TEST_F(Attacks, MutualHitsAreShownInOverview) {
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl &firstBody = Body(GetAlly(0)), &other = Body(GetEnemy(0));
    const Vector3 strikePosition = GetPosition(GetEnemy(0)) + Vector3(-1, 0, 0);
    cameras.PlayAttackClip({{{&firstBody, strikePosition, &other}}, {&other, &firstBody}});
    firstBody.GetNode().transform.SetWorldPosition(strikePosition);
    app.RunFor(1);
    cameras.StopFramingAttacker(firstBody);
    app.RunFor(0.5);
    firstBody.GetNode().transform.SetPosition(Vector3(0));
    app.AdvanceFrame();
    // A close-up would show nothing but the ground between the two creatures that were hit.
    for (const CharacterBody* const body : GetVisibleBodies()) {
        EXPECT_EQ(body->GetNode().Get<host::ModelRenderer>()->opacity, 1);
        const Vector3 viewportPosition = cameras.MainCam().WorldToViewport(GetBounds(*body).center);
        EXPECT_TRUE(viewportPosition.x > 0.1f && viewportPosition.x < 0.9f &&
                    viewportPosition.y > 0.1f && viewportPosition.y < 0.9f)
            << viewportPosition.x << ", " << viewportPosition.y;
    }
}

TEST_F(Attacks, CameraStaysStillBetweenConsecutiveAttacks) {
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl &firstBody = Body(GetAlly(0)), &other = Body(GetEnemy(0));
    const Vector3 strikePosition = GetPosition(GetEnemy(0)) + Vector3(-1, 0, 0);
    cameras.PlayAttackClip({.attackers = {{&firstBody, strikePosition, &other}},
                            .targets = {&other, &firstBody},
                            .hasFollowUp = true});
    firstBody.GetNode().transform.SetWorldPosition(strikePosition);
    app.RunFor(1.5);
    const host::Transform& cameraTransform = cameras.MainCam().GetNode().transform;
    const Vector3 initialPosition = cameraTransform.WorldPosition();
    cameras.StopFramingAttacker(firstBody);
    firstBody.GetNode().transform.SetPosition(Vector3(0));
    app.RunFor(0.5);
    EXPECT_LT(glm::distance(cameraTransform.WorldPosition(), initialPosition), 0.1f);
}

TEST_F(Attacks, CameraMovesFromCasterToTargets) {
    const auto& camera = CameraMotionMgr::Instance().MainCam();
    const std::set<const ZeqCharacter*> affectedRuvos{&GetAlly(0), &GetAlly(1), &GetAlly(2)};
    BattleDisplayBuffDescript buff{&GetAlly(0), {}};
    for (ZeqCharacter* const caster : {&GetAlly(1), &GetAlly(2)}) {
        buff.record.push_back({GetAlly(0).GetSkills()[0], {caster, {}}});
    }
    field->Play({DisplayType::Buff, {}, {buff}, {}}, [] {});
    const auto getViewportPosition = [&](const CharacterBody& body) {
        return camera.WorldToViewport(GetBounds(body).center);
    };
    const Vector3 initialDirection = camera.GetNode().transform.Forward(),
                  initialPosition = getViewportPosition(Body(GetAlly(0)));
    EXPECT_NEAR(initialPosition.x, 0.5f, 0.1f);
    app.RunFor(1.1);
    EXPECT_GT(getViewportPosition(Body(GetAlly(0))).z, 1.2f * initialPosition.z);
    EXPECT_GT(glm::dot(camera.GetNode().transform.Forward(), initialDirection), 0.99f)
        << "the camera keeps its direction";
    for (const CharacterBody* const body : GetVisibleBodies()) {
        const bool isParticipant = affectedRuvos.contains(body->CharacterModelData());
        EXPECT_EQ(body->GetNode().Get<host::ModelRenderer>()->opacity, isParticipant);
        const Vector3 viewportPosition = getViewportPosition(*body);
        EXPECT_TRUE(!isParticipant || (viewportPosition.x > 0.1f && viewportPosition.x < 0.9f))
            << viewportPosition.x;
    }
}

TEST_F(Attacks, OverviewIncludesDistantFighters) {
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl& distantBody = Body(GetAlly(0));
    for (const float sideOffset : {-8.0f, 8.0f}) {
        distantBody.GetNode().transform.SetWorldPosition({0, 0, sideOffset});
        cameras.PlayGameNormalClip();
        const Vector3 viewportPosition =
            cameras.MainCam().WorldToViewport(GetBounds(distantBody).center);
        EXPECT_TRUE(viewportPosition.x > 0 && viewportPosition.x < 1) << viewportPosition.x;
    }
}

TEST_F(Attacks, BystandersDoNotFadeDuringAttacks) {
    auto& cameras = CameraMotionMgr::Instance();
    const auto getOpacity = [](const CharacterBody& body) {
        return body.GetNode().Get<host::ModelRenderer>()->opacity;
    };
    for (const ZeqCharacter* from : battle->selfTeam.AllCharacters()) {
        for (const ZeqCharacter* defender : battle->enemyTeam.AllCharacters()) {
            CharacterControl &attacker = Body(*from), &target = Body(*defender);
            const Vector3 strikePosition = GetPosition(*defender) + Vector3(-1, 0, 0);
            cameras.PlayAttackClip({{{&attacker, strikePosition, &target}}, {&target}});
            std::map<const CharacterBody*, float> initialOpacity;
            for (const CharacterBody* body : GetVisibleBodies())
                initialOpacity[body] = getOpacity(*body);
            attacker.GetNode().transform.SetWorldPosition(strikePosition);
            app.RunFor(0.5);
            cameras.StopFramingAttacker(attacker);
            app.RunFor(0.5);
            for (const auto& [body, opacity] : initialOpacity) {
                if (body == &attacker) continue;
                EXPECT_EQ(getOpacity(*body), opacity)
                    << from->ModelName() << " at " << defender->ModelName() << ", with "
                    << body->CharacterModelData()->ModelName();
            }
            attacker.GetNode().transform.SetPosition(Vector3(0));
        }
    }
}

TEST_F(Attacks, CreaturesBlockingTheCameraFadeTemporarily) {
    auto& cameras = CameraMotionMgr::Instance();
    host::Node& other = Body(GetAlly(0)).GetNode();
    auto& renderer = *other.Get<host::ModelRenderer>();
    renderer.SetEnabled(false);
    cameras.PlayAttackClip({{}, {&Body(GetEnemy(0))}});
    app.RunFor(0.5);
    renderer.SetEnabled(true);
    const host::Transform& cameraTransform = cameras.MainCam().GetNode().transform;
    other.transform.SetWorldPosition(cameraTransform.WorldPosition() +
                                     2.0f * cameraTransform.Forward());
    app.RunFor(0.08);
    EXPECT_TRUE(renderer.opacity > 0 && renderer.opacity < 1) << renderer.opacity;
    app.RunFor(0.2);
    EXPECT_EQ(renderer.opacity, 0);
    cameras.PlayGameNormalClip();
    EXPECT_EQ(renderer.opacity, 1);
}

TEST_F(Attacks, PartlyVisibleBystandersAreHidden) {
    struct Case {
        float hiddenPart;
        bool hasStruck;
        float opacity;
    };
    auto& cameras = CameraMotionMgr::Instance();
    CharacterControl& other = Body(GetAlly(2));
    auto& renderer = *other.GetNode().Get<host::ModelRenderer>();
    // Its head is always completely visible.
    for (const auto& [hiddenPart, hasStruck, opacity] :
         {Case{-0.3f, false, 1}, Case{0.5f, false, 0}, Case{0.5f, true, 1}}) {
        renderer.SetEnabled(false);
        AttackParticipants participants{{}, {&Body(GetEnemy(0))}};
        if (hasStruck) participants.attackers.push_back({&other, GetPosition(GetEnemy(0))});
        cameras.PlayAttackClip(std::move(participants));
        cameras.StopFramingAttacker(other);
        app.RunFor(0.8);
        renderer.SetEnabled(true);
        const host::Transform& cameraTransform = cameras.MainCam().GetNode().transform;
        constexpr float distance = 20;
        const float bottomEdge =
            cameras.clear.min.y * cameras.MainCam().VisibleHeightAt(distance) / 2;
        const ObjectBounds bounds = GetBounds(other, Vector3(0));
        const Vector3 feetPosition(2.5f, bottomEdge - hiddenPart * bounds.halfSize.y, distance);
        other.GetNode().transform.SetWorldPosition(cameraTransform.WorldPosition() +
                                                   cameraTransform.WorldRotation() * feetPosition);
        app.RunFor(0.4);
        EXPECT_EQ(renderer.opacity, opacity)
            << hiddenPart << (hasStruck ? " after its attack" : "");
    }
}

TEST_F(Attacks, OpeningShotShowsPlayersTeam) {
    auto& cameras = CameraMotionMgr::Instance();
    cameras.PlayGameStartClip([] {});
    app.RunFor(1.6);
    for (const ZeqCharacter* const character : battle->selfTeam.AllCharacters()) {
        EXPECT_EQ(Body(*character).GetNode().Get<host::ModelRenderer>()->opacity, 1)
            << character->ModelName();
        const Vector3 viewportPosition =
            cameras.MainCam().WorldToViewport(GetBounds(Body(*character)).center);
        EXPECT_TRUE(viewportPosition.x > 0 && viewportPosition.x < 1 && viewportPosition.y > 0 &&
                    viewportPosition.y < 1)
            << character->ModelName();
    }
}

TEST_F(Attacks, SceneryBlockingTheCameraIsHidden) {
    auto& cameras = CameraMotionMgr::Instance();
    cameras.PlayAttackClip({{}, {&Body(GetEnemy(0))}});
    app.RunFor(0.5);
    const host::Transform& cameraTransform = cameras.MainCam().GetNode().transform;
    const auto addTree = [&](float depth) {
        auto& tree = host::CreateNode<host::ModelRenderer>("Tree", cameras.GetNode().Parent());
        tree.Get<host::ModelRenderer>()->SetModel(host::LoadModel("Stages/Cherry"));
        const Vector3 treeOffset(-0.5f * depth - 1, 0, depth);
        tree.transform.SetWorldPosition(cameraTransform.WorldPosition() +
                                        cameraTransform.WorldRotation() * treeOffset);
        return host::Ref(tree.Get<host::ModelRenderer>());
    };
    const float distance = glm::distance(cameraTransform.WorldPosition(), GetPosition(GetEnemy(0)));
    const auto nearTree = addTree(4), besideTree = addTree(1.1f * distance), farTree = addTree(40);
    app.RunFor(0.3);
    EXPECT_EQ(nearTree->opacity, 0);
    EXPECT_EQ(besideTree->opacity, 0);
    EXPECT_EQ(farTree->opacity, 1);
}

TEST_F(Attacks, UltraIntroShowsOnlyItsAttacker) {
    auto& cameras = CameraMotionMgr::Instance();
    for (const ZeqCharacter* attacker : battle->selfTeam.AllCharacters()) {
        cameras.PlayUltraClip(Body(*attacker),
                              {{{&Body(*attacker), std::nullopt}}, {&Body(GetEnemy(1))}});
        app.AdvanceFrame();
        for (const ZeqCharacter* character : battle->selfTeam.AllCharacters()) {
            const auto& renderer = *Body(*character).GetNode().Get<host::ModelRenderer>();
            EXPECT_EQ(renderer.opacity, character == attacker)
                << character->ModelName() << " beside " << attacker->ModelName();
        }
    }
}

TEST_F(Attacks, UltraAttackTemporarilyReplacesEnvironment) {
    const auto& backgroundMgr = MainGameBackgroundMgr::Instance();
    const auto& skills = Service<StaticDataContainer>().SkillData();
    const auto ultraSkill = std::ranges::find(skills, true, &RuvoSkillData::isUltra);
    const auto play = [&](Callback onEnd) {
        BattleDisplayDetailData record{DisplayType::SingleAttack, {}, {}, {}};
        record.attacks = {MakeAttack(GetAlly(0), GetEnemy(0)), MakeAttack(GetAlly(1), GetEnemy(1))};
        record.attacks[1].attacks[0].skill = &*ultraSkill;
        field->Play(std::move(record), std::move(onEnd));
    };
    const auto isGlowing = [&] {
        return Body(GetAlly(1)).GetNode().GetInChildren<ParticlePlayDestroy>();
    };
    // At the start of a battle, all creatures glow for a while.
    Body(GetAlly(1)).OnReadyStart();
    app.RunFor(5);
    EXPECT_FALSE(isGlowing());
    int endCount = 0;
    play([&] { ++endCount; });
    app.RunFor(0.5);
    EXPECT_TRUE(isGlowing());
    ASSERT_TRUE(backgroundMgr.GetUltraEnv());
    EXPECT_FALSE(backgroundMgr.GetCurrentEnv()->GetNode().IsActive());
    EXPECT_EQ(Body(GetAlly(1)).AnimatControl().PlayingAnimation(), AnimatType::Ready);
    for (int i = 0; i < 900 && endCount == 0; ++i) app.AdvanceFrame();
    EXPECT_EQ(endCount, 1);
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 0);
    EXPECT_FALSE(backgroundMgr.GetUltraEnv());

    // The battle may end during the attack.
    play([&] { ++endCount; });
    app.RunFor(0.5);
    field->OnGameEnd();
    app.RunFor(0.5);
    EXPECT_FALSE(backgroundMgr.GetUltraEnv());
    EXPECT_TRUE(backgroundMgr.GetCurrentEnv()->GetNode().IsActive());
}

TEST_F(Attacks, MissedTargetsGuardUnlessAttacking) {
    BattleDisplayDetailData record{DisplayType::SingleAttack, {}, {}, {}};
    // Two creatures attack each other, and the third target doesn't attack.
    record.attacks = {MakeAttack(GetAlly(0), GetEnemy(0), false),
                      MakeAttack(GetEnemy(0), GetAlly(0), false),
                      MakeAttack(GetAlly(1), GetEnemy(1), false)};
    int endCount = 0;
    field->Play(std::move(record), [&] { ++endCount; });
    std::set<const ZeqCharacter*> guarded;
    for (int i = 0; i < 900 && endCount == 0; ++i) {
        app.AdvanceFrame();
        for (const ZeqCharacter* character : {&GetAlly(0), &GetEnemy(0), &GetEnemy(1)}) {
            const bool isAttacking = Body(*character).AttackAnimMgr().CurrentAnimHandler();
            const bool isGuarding =
                Body(*character).AnimatControl().PlayingAnimation() == AnimatType::Guard;
            EXPECT_FALSE(isAttacking && isGuarding);
            if (isGuarding) guarded.insert(character);
        }
    }
    EXPECT_TRUE(guarded.contains(&GetEnemy(1)));
    app.RunFor(1.5);
    EXPECT_EQ(Body(GetEnemy(1)).AnimatControl().PlayingAnimation(), AnimatType::Idle);
}

TEST_F(Attacks, FeverGathersFightersAndReturnsThem) {
    Service<host::Screen>().Resize({1366, 720});
    BattleDisplayDetailData fever{DisplayType::Fever, {}, {}, {}};
    BattleDisplayATKChar& changed = fever.changes.emplace_back();
    changed.ruvo = &GetEnemy(0);
    changed.change.damage.push_back({12, false, true});
    const Vector3 initialPosition = GetPosition(GetAlly(0));
    SoundRecorder recorder;
    double damageTime = 0;
    const auto subscription = field->DisplayPlaybackMgr().SetLogDetail.Subscribe(
        [&](const std::string&) { damageTime = Service<host::Clock>().Time(); });
    int endCount = 0;
    field->Play(std::move(fever), [&] { ++endCount; });
    app.RunFor(1.5);
    EXPECT_LT(glm::length(GetPosition(GetAlly(0))), 0.01f);
    EXPECT_LT(glm::length(GetPosition(GetEnemy(2))), 0.01f);
    const auto& cameras = CameraMotionMgr::Instance();
    EXPECT_LT(2 * cameras.MainCam().WorldToViewport({0, 4, 0}).y - 1, cameras.clear.max.y)
        << "the cloud's top is visible below the panels";
    EXPECT_EQ(endCount, 0);
    app.RunFor(3);
    EXPECT_EQ(endCount, 1);
    EXPECT_EQ(GetPosition(GetAlly(0)), initialPosition);
    EXPECT_GT(damageTime, 0);
    EXPECT_NEAR(recorder.startTimes["Fever_Burst"], damageTime, 0.05);
}

TEST_F(Attacks, DefeatedCreatureIsDazedBeforeItFalls) {
    ZeqCharacter& defeated = GetEnemy(0);
    const auto isDazed = [&] {
        return Body(defeated).AnimatControl().CurrentAnimator().GetParameter("idleType") == 2;
    };
    defeated.OnHurt(defeated.HP() - 1);
    BattleDisplayDetailData record{
        DisplayType::SingleAttack, {MakeAttack(GetAlly(0), defeated)}, {}, {}};
    defeated.OnHurt(1);
    bool hasEnded = false;
    field->Play(std::move(record), [&] { hasEnded = true; });
    EXPECT_FALSE(isDazed()) << "before the hit";
    for (int i = 0; i < 600 && !isDazed(); ++i) app.AdvanceFrame();
    EXPECT_FALSE(hasEnded || Body(defeated).IsDead());
    field->Resurrect(defeated);
    EXPECT_FALSE(isDazed());
}

TEST_F(Attacks, IdleFightersLookAtTheirTargets) {
    const ZeqCharacter& target = *GetEnemy(0).targetManager.GetTarget();
    const auto& model = *Body(GetEnemy(0)).GetNode().Get<host::ModelRenderer>();
    // Returns the horizontal angle between the creature's gaze and the creature that it watches.
    const auto angle = [&] {
        const host::Matrix worldMatrix = model.GetNode().transform.WorldMatrix();
        const auto toWorld = [&](Vector3 point) {
            return Vector3(worldMatrix *
                           Vector4(model.TransformPoint(host::Joint::Head, point), 1));
        };
        const Vector3 headPosition = toWorld({0, 0, 0});
        const auto level = [](Vector3 direction) {
            return glm::normalize(Vector3(direction.x, 0, direction.z));
        };
        return glm::degrees(std::acos(std::min(glm::dot(level(toWorld({0, 0, 1}) - headPosition),
                                                        level(GetPosition(target) - headPosition)),
                                               1.0f)));
    };
    // Turns the creature aside, so that it has to move its head.
    Body(GetEnemy(0)).GetNode().transform.SetEulerAngles({0, 40, 0});
    const float initialAngle = angle();
    app.RunFor(1.5);
    EXPECT_LT(angle(), initialAngle / 2);
}

TEST_F(Attacks, DefeatedEnemiesFadeOut) {
    ZeqCharacter& rival = GetEnemy(1);
    rival.OnHurt(rival.HP());
    GetAlly(1).OnHurt(GetAlly(1).HP());
    field->PlayDead(rival);
    field->PlayDead(GetAlly(1));
    int endCount = 0;
    field->FadeOut(rival, [&] { ++endCount; });
    app.RunFor(0.4);
    EXPECT_EQ(endCount, 0);
    app.RunFor(3);
    EXPECT_EQ(endCount, 1);
    const auto& bodies = ZeqCharacter3DManager::Instance();
    EXPECT_FALSE(bodies.GetCharacter(rival));
    field->Resurrect(rival);
    EXPECT_TRUE(bodies.GetCharacter(rival));
    EXPECT_TRUE(Body(GetAlly(1)).GetNode().IsActive());
    field->Resurrect(GetAlly(1));
    app.RunFor(0.3);
    EXPECT_EQ(Body(GetAlly(1)).AnimatControl().PlayingAnimation(), AnimatType::Idle);
}

}  // namespace
}  // namespace ruvo
