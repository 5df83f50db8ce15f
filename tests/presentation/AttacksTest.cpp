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

auto IsBetween(float low, float high) {
    return testing::AllOf(testing::Gt(low), testing::Lt(high));
}

/// Records the events that are reported during a single attack.
struct AttackRecorder : host::Object, IZeqCharacterAnimHandler {
    void AnimEvent_OnHit(CharacterControl&) override { events.push_back("hit"); }
    void OnAnimationEnd(CharacterControl&) override { events.push_back("end"); }
    bool HasEnded() const { return std::ranges::count(events, "end") > 0; }

    std::vector<std::string> events;
};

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
    /// Ends the opening shot, in which the creatures would get ready for the battle.
    static void SkipOpening() { CameraMotionMgr::Instance().PlayGameNormalClip(); }
    /// Advances frames until the condition holds, but for at most 15 seconds.
    void RunUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 900 && !condition(); ++i) app.AdvanceFrame();
    }

    ZeqCharacter& GetAlly(int32_t i) { return *battle->selfTeam.AllCharacters()[i]; }
    ZeqCharacter& GetEnemy(int32_t i) { return *battle->enemyTeam.AllCharacters()[i]; }
    static CharacterControl& Body(const ZeqCharacter& character) {
        return *ZeqCharacter3DManager::Instance().GetCharacter(character);
    }
    static Vector3 GetPosition(const ZeqCharacter& character) {
        return Body(character).GetNode().transform.WorldPosition();
    }
    static AnimatType GetAnimation(const ZeqCharacter& character) {
        return Body(character).AnimatControl().PlayingAnimation();
    }
    static bool IsAttacking(const ZeqCharacter& character) {
        return Body(character).AttackAnimMgr().CurrentAnimHandler() != nullptr;
    }

    // Attacks without a battle step

    static RuvoAnimStaticData MakeAnimation(SkillAnimType type,
                                            std::vector<AnimLoopData> loops = {}) {
        RuvoAnimStaticData animation;
        animation.charAnim = AnimatType::Attack02;
        animation.skillAnimType = type;
        animation.moveTime = 0.4f;
        animation.loopData = std::move(loops);
        return animation;
    }
    /// Lets the first ally attack the first enemy. `animation` must outlive the attack.
    void StartAttack(const RuvoAnimStaticData& animation) {
        attack.events.clear();
        ASSERT_TRUE(
            Body(GetAlly(0)).AttackAnimMgr().PlayAttackAnim(animation, GetEnemy(0), attack));
    }

    // Battle steps

    static constexpr bool hit = true, missed = false;

    static BattleDisplayATKDescript MakeAttack(ZeqCharacter& from, ZeqCharacter& target,
                                               bool isHit = hit) {
        BattleDisplayATK skillUse;
        skillUse.skill = from.GetSkills()[0];
        skillUse.targets.push_back({&target, {target.HP(), target.HP() - 1, {}, {}}});
        skillUse.targets.back().change.damage.push_back({isHit ? 1.0f : 0, false, isHit});
        return {&from, {skillUse}};
    }
    /// Starts a step with the given attacks. At its end, `endedStepCount` increases.
    void PlayStep(std::vector<BattleDisplayATKDescript> attacks) {
        field->Play({DisplayType::SingleAttack, std::move(attacks), {}, {}},
                    [this] { ++endedStepCount; });
    }
    /// Starts a fever in which the first enemy is hit. At its end, `endedStepCount` increases.
    void PlayFever() {
        BattleDisplayATKChar changed{&GetEnemy(0), {}};
        constexpr bool isCritical = false;
        changed.change.damage.push_back({12, isCritical, hit});
        field->Play({DisplayType::Fever, {}, {}, {changed}}, [this] { ++endedStepCount; });
    }

    host::Ref<Battlefield> field;
    std::optional<Battle> battle;
    AttackRecorder attack;
    int endedStepCount = 0;
};

TEST_F(Attacks, EachAttackTypeHitsOnceAndReturns) {
    SkipOpening();
    host::Transform& attacker = Body(GetAlly(0)).GetNode().transform;
    attacker.SetWorldPosition({-3, 0, -1});
    Body(GetEnemy(0)).GetNode().transform.SetWorldPosition({3, 0, 1});
    const Vector3 initialPosition = attacker.WorldPosition();
    constexpr Vector3 besideTarget(2.445f, 0, -0.902f);
    constexpr Vector3 behindTarget(4.897f, 0, 1.632f);
    constexpr AnimLoopData runUp{0.2f, 0.5f};
    struct Case {
        const char* name;
        SkillAnimType type;
        std::vector<AnimLoopData> loops;
        Vector3 farthestPosition;
    };
    for (const auto& [name, type, loops, farthestPosition] :
         {Case{"melee", SkillAnimType::Melee, {}, besideTarget},
          Case{"rush", SkillAnimType::Rush, {runUp}, besideTarget},
          Case{"rush through", SkillAnimType::RushThrough, {runUp}, behindTarget},
          Case{"ranged", SkillAnimType::Ranged, {}, initialPosition},
          Case{"ranged, against a team", SkillAnimType::RangedAOE, {}, initialPosition}}) {
        SCOPED_TRACE(name);
        const RuvoAnimStaticData animation = MakeAnimation(type, loops);
        StartAttack(animation);
        std::vector<Vector3> path;
        RunUntil([&] {
            path.push_back(attacker.WorldPosition());
            return attack.HasEnded();
        });

        EXPECT_THAT(attack.events, ElementsAre("hit", "end"));
        host::ExpectNear(std::ranges::max(path, {}, &Vector3::x), farthestPosition);
        EXPECT_EQ(path.back(), initialPosition);
        RunUntil([&] { return GetAnimation(GetAlly(0)) == AnimatType::Idle; });
    }
}

TEST_F(Attacks, LoopingAttacksAlwaysEnd) {
    SkipOpening();
    const auto playAttack = [&](const RuvoAnimStaticData& animation) {
        StartAttack(animation);
        RunUntil([&] { return attack.HasEnded(); });
        return attack.events;
    };
    struct Case {
        const char* name;
        SkillAnimType type;
        float loopEnd;
    };
    for (const auto& [name, type, loopEnd] :
         {Case{"melee, with a loop in the middle", SkillAnimType::Melee, 0.5f},
          Case{"melee, with a loop at the end", SkillAnimType::Melee, 1},
          Case{"ranged, with a loop in the middle", SkillAnimType::Ranged, 0.5f},
          Case{"ranged, with a loop at the end", SkillAnimType::Ranged, 1}}) {
        const RuvoAnimStaticData animation = MakeAnimation(type, {{0.2f, loopEnd}});
        EXPECT_THAT(playAttack(animation), ElementsAre("hit", "end")) << name;
        EXPECT_THAT(playAttack(animation), ElementsAre("hit", "end")) << name << ", repeated";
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

/// Matches `SoundRecorder::startTimes` if the sound starts at the given time.
auto HasSoundAt(const std::string& name, double time) {
    return testing::Contains(testing::Pair(name, testing::DoubleNear(time, 0.05)));
}

/// Returns the names of the sounds that belong to the hit of an attack.
std::vector<std::string> GetHitSounds(const RuvoAnimStaticData& animation) {
    using enum Def::SkillSoundEffectType;
    constexpr int32_t noSound = -1;
    std::vector<std::string> names;
    for (const auto type : {OnHit, GetHurt}) {
        const int32_t id = animation.GetSkillSoundEffect(type).soundID;
        if (id == noSound) continue;
        names.push_back(Service<StaticDataContainer>().GetSoundData().Find(id)->fileName);
    }
    return names;
}

TEST_F(Attacks, HitSoundsStartAtTheHit) {
    SoundRecorder sounds;
    for (const RuvoAnimStaticData& animation : Service<StaticDataContainer>().RuvoAnimData()) {
        // A beam may still hit after its attacker has returned.
        for (int i = 0; i < 20; ++i) app.AdvanceFrame(0.1);
        sounds.startTimes.clear();
        StartAttack(animation);
        RunUntil([&] { return !attack.events.empty(); });
        const double hitTime = Service<host::Clock>().Time();
        RunUntil([&] { return attack.HasEnded(); });

        for (const std::string& sound : GetHitSounds(animation)) {
            EXPECT_THAT(sounds.startTimes, HasSoundAt(sound, hitTime)) << "attack " << animation.id;
        }
    }
}

TEST_F(Attacks, StepEndsOnceAfterAllAttacks) {
    // The first attacker no longer has a body, so the outcome of its attack is shown at once.
    Body(GetAlly(0)).GetNode().DestroyImmediate();
    PlayStep({MakeAttack(GetAlly(0), GetEnemy(0)), MakeAttack(GetAlly(1), GetEnemy(1)),
              MakeAttack(GetAlly(2), GetEnemy(2))});
    EXPECT_EQ(endedStepCount, 0);
    EXPECT_TRUE(IsAttacking(GetAlly(1)));
    EXPECT_TRUE(IsAttacking(GetAlly(2)));

    RunUntil([&] { return endedStepCount > 0; });
    EXPECT_FALSE(IsAttacking(GetAlly(1)));
    EXPECT_FALSE(IsAttacking(GetAlly(2)));

    app.RunFor(3);
    EXPECT_EQ(endedStepCount, 1);
}

TEST_F(Attacks, StepWithoutAttackersEndsAtOnce) {
    Body(GetAlly(0)).GetNode().DestroyImmediate();
    PlayStep({MakeAttack(GetAlly(0), GetEnemy(0))});
    EXPECT_EQ(endedStepCount, 1);
}

TEST_F(Attacks, EndlessStepTimesOut) {
    PlayStep({MakeAttack(GetAlly(1), GetEnemy(0))});
    // The attack of a deactivated creature never ends.
    Body(GetAlly(1)).GetNode().SetActive(false);
    constexpr double timeout = 30;
    app.RunFor(timeout + 5);
    EXPECT_EQ(endedStepCount, 1);
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 1);
}

TEST_F(Attacks, MissedTargetGuardsForAMoment) {
    PlayStep({MakeAttack(GetAlly(1), GetEnemy(1), missed)});
    RunUntil([&] { return GetAnimation(GetEnemy(1)) == AnimatType::Guard; });
    EXPECT_EQ(GetAnimation(GetEnemy(1)), AnimatType::Guard);

    constexpr double guardTime = 0.8;
    app.RunFor(guardTime + 0.5);
    EXPECT_EQ(GetAnimation(GetEnemy(1)), AnimatType::Idle);
}

TEST_F(Attacks, MissedTargetsDoNotGuardWhileAttacking) {
    const auto isGuardingInAttack = [](const ZeqCharacter& character) {
        return IsAttacking(character) && GetAnimation(character) == AnimatType::Guard;
    };
    PlayStep(
        {MakeAttack(GetAlly(0), GetEnemy(0), missed), MakeAttack(GetEnemy(0), GetAlly(0), missed)});
    RunUntil([&] {
        EXPECT_FALSE(isGuardingInAttack(GetAlly(0)));
        EXPECT_FALSE(isGuardingInAttack(GetEnemy(0)));
        return endedStepCount > 0;
    });
}

TEST_F(Attacks, FeverGathersFightersAndReturnsThem) {
    const Vector3 initialPosition = GetPosition(GetAlly(0));
    PlayFever();
    constexpr double untilFight = 1.5;
    constexpr Vector3 center(0);
    app.RunFor(untilFight);
    host::ExpectNear(GetPosition(GetAlly(0)), center);
    host::ExpectNear(GetPosition(GetEnemy(2)), center);
    EXPECT_EQ(endedStepCount, 0);

    constexpr double untilEnd = 3;
    app.RunFor(untilEnd);
    EXPECT_EQ(GetPosition(GetAlly(0)), initialPosition);
    EXPECT_EQ(endedStepCount, 1);
}

TEST_F(Attacks, FeverBurstsWhenDamageIsShown) {
    SoundRecorder sounds;
    // The last log entry of the step describes the damage.
    double damageTime = 0;
    const auto subscription = field->DisplayPlaybackMgr().SetLogDetail.Subscribe(
        [&](const std::string&) { damageTime = Service<host::Clock>().Time(); });
    PlayFever();
    RunUntil([&] { return endedStepCount > 0; });
    EXPECT_THAT(sounds.startTimes, HasSoundAt("Fever_Burst", damageTime));
}

TEST_F(Attacks, DefeatedCreatureIsDazedBeforeItFalls) {
    ZeqCharacter& target = GetEnemy(0);
    const auto isDazed = [&] {
        constexpr float dazed = 2;
        return Body(target).AnimatControl().CurrentAnimator().GetParameter("idleType") == dazed;
    };
    target.OnHurt(target.HP() - 1);
    const BattleDisplayATKDescript lethalAttack = MakeAttack(GetAlly(0), target);
    // The rules defeat the creature before the attack is shown.
    target.OnHurt(1);
    PlayStep({lethalAttack});
    EXPECT_FALSE(isDazed()) << "before the hit";

    RunUntil(isDazed);
    EXPECT_EQ(endedStepCount, 0);
    EXPECT_FALSE(Body(target).IsDead());

    field->Resurrect(target);
    EXPECT_FALSE(isDazed());
}

TEST_F(Attacks, DefeatedEnemyFadesOutUntilItIsRevived) {
    ZeqCharacter& ally = GetAlly(1);
    ZeqCharacter& enemy = GetEnemy(1);
    for (ZeqCharacter* const character : {&ally, &enemy}) {
        character->OnHurt(character->HP());
        field->PlayDead(*character);
    }
    int fadeOutCount = 0;
    field->FadeOut(enemy, [&] { ++fadeOutCount; });
    constexpr double middleOfFall = 0.4;
    app.RunFor(middleOfFall);
    EXPECT_EQ(fadeOutCount, 0) << "the body is still visible";

    app.RunFor(3);
    EXPECT_EQ(fadeOutCount, 1);
    EXPECT_FALSE(ZeqCharacter3DManager::Instance().GetCharacter(enemy));
    EXPECT_TRUE(Body(ally).GetNode().IsActive()) << "allies don't fade out";

    field->Resurrect(enemy);
    field->Resurrect(ally);
    EXPECT_TRUE(ZeqCharacter3DManager::Instance().GetCharacter(enemy));
    app.RunFor(0.3);
    EXPECT_EQ(GetAnimation(ally), AnimatType::Idle);
}

/// Returns the horizontal angle between a fighter's gaze and its target, in radians.
float GetGazeError(const ZeqCharacter& fighter) {
    const auto& model = *Attacks::Body(fighter).GetNode().Get<host::ModelRenderer>();
    const auto headToWorld = [&](Vector3 point) {
        return Vector3(model.GetNode().transform.WorldMatrix() *
                       Vector4(model.TransformPoint(host::Joint::Head, point), 1));
    };
    const auto getDirection = [&](Vector3 point) {
        const Vector3 offset = point - headToWorld({0, 0, 0});
        return glm::normalize(Vector2(offset.x, offset.z));
    };
    const Vector3 target = Attacks::GetPosition(*fighter.targetManager.GetTarget());
    const float cosine = glm::dot(getDirection(headToWorld({0, 0, 1})), getDirection(target));
    return std::acos(std::min(cosine, 1.0f));
}

TEST_F(Attacks, IdleFightersLookAtTheirTargets) {
    // Turns the fighter aside, so that it has to move its head.
    Body(GetEnemy(0)).GetNode().transform.SetEulerAngles({0, 40, 0});
    const float initialError = GetGazeError(GetEnemy(0));
    app.RunFor(1.5);
    EXPECT_LT(GetGazeError(GetEnemy(0)), initialError / 2);
}

/// A fixture with an attack that has its own environment.
struct UltraAttack : Attacks {
    /// Starts a step in which the first two allies attack, the second one with an ultra skill.
    void PlayUltraStep() {
        const auto& skills = Service<StaticDataContainer>().SkillData();
        BattleDisplayATKDescript ultraAttack = MakeAttack(GetAlly(1), GetEnemy(1));
        ultraAttack.attacks[0].skill = &*std::ranges::find(skills, true, &RuvoSkillData::isUltra);
        PlayStep({MakeAttack(GetAlly(0), GetEnemy(0)), ultraAttack});
        app.RunFor(environmentChange);
    }

    /// The time in which one environment replaces another, in seconds.
    static constexpr double environmentChange = 0.5;
    const MainGameBackgroundMgr& environments = MainGameBackgroundMgr::Instance();
};

TEST_F(UltraAttack, TemporarilyReplacesEnvironment) {
    PlayUltraStep();
    EXPECT_TRUE(environments.GetUltraEnv());
    EXPECT_FALSE(environments.GetCurrentEnv()->GetNode().IsActive());

    RunUntil([&] { return endedStepCount > 0; });
    EXPECT_EQ(endedStepCount, 1);
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 0);
    EXPECT_FALSE(environments.GetUltraEnv());
}

TEST_F(UltraAttack, EnvironmentIsRestoredIfBattleEnds) {
    PlayUltraStep();
    field->OnGameEnd();
    app.RunFor(environmentChange);
    EXPECT_FALSE(environments.GetUltraEnv());
    EXPECT_TRUE(environments.GetCurrentEnv()->GetNode().IsActive());
}

TEST_F(UltraAttack, AttackerGlowsAgain) {
    CharacterControl& attacker = Body(GetAlly(1));
    const auto isGlowing = [&] {
        return attacker.GetNode().GetInChildren<ParticlePlayDestroy>() != nullptr;
    };
    // At the start of a battle, all creatures glow for a while.
    attacker.OnReadyStart();
    app.RunFor(5);
    EXPECT_FALSE(isGlowing());

    PlayUltraStep();
    EXPECT_TRUE(isGlowing());
    EXPECT_EQ(GetAnimation(GetAlly(1)), AnimatType::Ready);
}

/// A fixture for the camera's view of the battlefield.
struct BattleCamera : Attacks {
    static CameraMotionMgr& Cameras() { return CameraMotionMgr::Instance(); }
    static const host::Transform& CameraTransform() {
        return Cameras().MainCam().GetNode().transform;
    }
    /// Converts a position relative to the camera: x points right, y up and z forward.
    static Vector3 CameraToWorld(Vector3 position) {
        return CameraTransform().WorldPosition() + CameraTransform().WorldRotation() * position;
    }
    /// Returns the part of the screen that the creature covers. The screen's corners are (0, 0) and
    /// (1, 1).
    static Rect GetScreenArea(const CharacterBody& body) {
        const host::Camera& camera = Cameras().MainCam();
        const ObjectBounds bounds = GetBounds(body);
        const Vector3 center = camera.WorldToViewport(bounds.center);
        const Vector2 screen = Service<host::Screen>().Size();
        const Vector2 halfSize =
            bounds.halfSize * Vector2(screen.y / screen.x, 1) / camera.VisibleHeightAt(center.z);
        return {Vector2(center) - halfSize, Vector2(center) + halfSize};
    }
    /// Returns the fraction of the creature's head that is hidden by the other fighters or outside
    /// the visible area.
    static float GetCurrentHiddenHeadFraction(const CharacterBody& body,
                                              const std::vector<const CharacterBody*>& fighters) {
        std::vector<BodyShape> others;
        for (const CharacterBody* const fighter : fighters) {
            if (fighter != &body) others.push_back(GetBodyShape(*fighter));
        }
        return GetHiddenHeadFraction(
            {CameraTransform().WorldPosition(), CameraTransform().WorldRotation()},
            GetBodyShape(body), others, Cameras().clear);
    }
    static float GetOpacity(const CharacterBody& body) {
        return body.GetNode().Get<host::ModelRenderer>()->opacity;
    }
    static std::string GetName(const CharacterBody& body) {
        return body.CharacterModelData()->ModelName();
    }
    /// Returns all pairs of an ally and an enemy.
    std::vector<std::pair<CharacterControl*, CharacterControl*>> GetOpponents() const {
        std::vector<std::pair<CharacterControl*, CharacterControl*>> opponents;
        for (const ZeqCharacter* const ally : battle->selfTeam.AllCharacters()) {
            for (const ZeqCharacter* const enemy : battle->enemyTeam.AllCharacters())
                opponents.emplace_back(&Body(*ally), &Body(*enemy));
        }
        return opponents;
    }

    // Shots of attacks without an animation

    /// Returns the position from which an ally strikes the enemy.
    static Vector3 GetStrikePosition(const CharacterBody& enemy) {
        return enemy.GetNode().transform.WorldPosition() + Vector3(-1, 0, 0);
    }
    /// Shows a melee attack, and moves the attacker to its strike position.
    static void ShowStrike(const AttackParticipants& participants) {
        Cameras().PlayAttackClip(participants);
        const AttackParticipants::Attacker& attacker = participants.attackers[0];
        attacker.body->GetNode().transform.SetWorldPosition(*attacker.strikePosition);
    }
    static void ReturnToSlot(const CharacterBody& body) {
        body.GetNode().transform.SetPosition(Vector3(0));
    }
    static AttackParticipants MakeRangedAttack(CharacterControl& attacker,
                                               CharacterControl& target) {
        return {.attackers = {{&attacker, std::nullopt, &target}}, .targets = {&target}};
    }
    /// Shows only the first enemy.
    void ShowTarget() {
        Cameras().PlayAttackClip({.attackers = {}, .targets = {&Body(GetEnemy(0))}});
        app.RunFor(0.5);
    }
    /// Lets all allies strike the first enemy. Returns the fighters, starting with the enemy.
    std::vector<const CharacterBody*> StartGroupAttack(const RuvoAnimStaticData& animation) {
        CharacterControl& target = Body(GetEnemy(0));
        std::vector<const CharacterBody*> fighters{&target};
        AttackParticipants participants{.attackers = {}, .targets = {&target}};
        for (const ZeqCharacter* const ally : battle->selfTeam.AllCharacters()) {
            CharacterControl& attacker = Body(*ally);
            EXPECT_TRUE(attacker.AttackAnimMgr().PlayAttackAnim(animation, GetEnemy(0), attack));
            const auto strikePosition =
                attacker.AttackAnimMgr().CurrentAnimHandler()->StrikePosition();
            participants.attackers.push_back({&attacker, strikePosition, &target});
            fighters.push_back(&attacker);
        }
        Cameras().PlayAttackClip(std::move(participants));
        return fighters;
    }
    /// Lets the first ally cast a buff on the other two.
    void CastTeamBuff() {
        BattleDisplayBuffDescript buff{&GetAlly(0), {}};
        for (ZeqCharacter* const target : {&GetAlly(1), &GetAlly(2)})
            buff.record.push_back({GetAlly(0).GetSkills()[0], {target, {}}});
        field->Play({DisplayType::Buff, {}, {buff}, {}}, [] {});
    }

    /// The time in which an attacker returns to its slot, in seconds.
    static constexpr double jumpBack = 0.5;
};

TEST_F(BattleCamera, OpeningShowsPlayersTeamAfterEnemies) {
    Cameras().PlayGameStartClip([] {});
    constexpr double enemyShot = 1.1;
    app.RunFor(enemyShot + 0.5);
    for (const ZeqCharacter* const ally : battle->selfTeam.AllCharacters()) {
        SCOPED_TRACE(ally->ModelName());
        EXPECT_EQ(GetOpacity(Body(*ally)), 1);
        EXPECT_THAT(GetScreenArea(Body(*ally)).Center().x, IsBetween(0, 1));
        EXPECT_THAT(GetScreenArea(Body(*ally)).Center().y, IsBetween(0, 1));
    }
}

TEST_F(BattleCamera, OverviewIgnoresBreathing) {
    // Panels cover the lower half of the screen.
    Cameras().clear.min.y = 0;
    Cameras().PlayGameNormalClip();
    const float initialPitch = CameraTransform().Forward().y;
    for (int i = 0; i < 30; ++i) {
        app.RunFor(0.1);
        EXPECT_NEAR(CameraTransform().Forward().y, initialPitch, 0.001f);
    }
}

TEST_F(BattleCamera, OverviewUsesFreedSpace) {
    const auto getHeight = [&] {
        return Cameras().MainCam().WorldToViewport(GetPosition(GetAlly(0))).y;
    };
    // Panels cover the lower half of the screen.
    Cameras().clear.min.y = 0;
    Cameras().PlayGameNormalClip();
    // The camera is already swaying when the panels disappear.
    app.RunFor(3);
    const float initialHeight = getHeight();

    Cameras().clear.min.y = -0.7f;
    float minHeight = initialHeight;
    for (int i = 0; i < 60; ++i) {
        app.AdvanceFrame();
        minHeight = std::min(minHeight, getHeight());
    }
    EXPECT_LT(getHeight(), initialHeight - 0.1f) << "the creatures don't use the space";
    EXPECT_GT(minHeight, getHeight() - 0.005f) << "a creature drops too low on the way";
}

TEST_F(BattleCamera, OverviewIncludesDistantFighters) {
    CharacterControl& distantBody = Body(GetAlly(0));
    for (const float sideOffset : {-8.0f, 8.0f}) {
        distantBody.GetNode().transform.SetWorldPosition({0, 0, sideOffset});
        Cameras().PlayGameNormalClip();
        EXPECT_THAT(GetScreenArea(distantBody).Center().x, IsBetween(0, 1)) << sideOffset;
    }
}

TEST_F(BattleCamera, OverviewFitsIntoEveryWindow) {
    StartBattle(MakeRandomBattle(7));
    // Panels cover the lower half of the window.
    Cameras().clear.min.y = 0;
    for (const Vector2 window : {Vector2(540, 960), Vector2(420, 980), Vector2(720, 960)}) {
        Service<host::Screen>().Resize(window);
        Cameras().PlayGameNormalClip();
        app.RunFor(0.1);
        for (const CharacterBody* const body : GetBodies()) {
            SCOPED_TRACE(testing::Message()
                         << GetName(*body) << " in a window " << window.x << " pixels wide");
            const Rect area = GetScreenArea(*body);
            EXPECT_GT(area.min.x, 0);
            EXPECT_LT(area.max.x, 1);
            EXPECT_GT(area.min.y, 0.49f);
            EXPECT_LT(area.max.y, 0.85f);
        }
    }
}

TEST_F(BattleCamera, OverviewIncludesFeverCloud) {
    Service<host::Screen>().Resize({1366, 720});
    PlayFever();
    app.RunFor(1.5);
    constexpr Vector3 cloudTop(0, 4, 0);
    EXPECT_LT(2 * Cameras().MainCam().WorldToViewport(cloudTop).y - 1, Cameras().clear.max.y)
        << "panels cover the cloud";
}

TEST_F(BattleCamera, ShowsBothFightersCloseUp) {
    constexpr Vector2 screens[] = {{540, 960}, {420, 980}, {720, 960}};
    int viewsFromAbove = 0;
    int targetsFromBehind = 0;
    for (int32_t seed = 1; seed <= 9; ++seed) {
        Service<host::Screen>().Resize(screens[seed % 3]);
        StartBattle(MakeRandomBattle(seed));
        for (const auto& [attacker, target] : GetOpponents()) {
            SCOPED_TRACE(GetName(*attacker) + " attacks " + GetName(*target));
            ShowStrike(
                {.attackers = {{attacker, GetStrikePosition(*target)}}, .targets = {target}});
            app.RunFor(1);

            const Rect attackerArea = GetScreenArea(*attacker);
            const Rect targetArea = GetScreenArea(*target);
            for (const Rect& area : {attackerArea, targetArea}) {
                EXPECT_THAT(area.Center().x, IsBetween(0.1f, 0.9f));
                EXPECT_THAT(area.Center().y, IsBetween(0.15f, 0.85f));
            }
            EXPECT_GT(attackerArea.Width() + targetArea.Width(), 0.55f) << "of the screen's width";
            const Vector3 view = CameraTransform().Forward();
            viewsFromAbove += view.y < -0.5f;
            targetsFromBehind += glm::dot(view, target->GetNode().transform.Forward()) > 0;
            ReturnToSlot(*attacker);
        }
    }
    // Some creatures can't be seen from any other side.
    constexpr int maxExceptions = 24;
    EXPECT_LT(viewsFromAbove, maxExceptions) << "of 81 attacks are seen from above";
    EXPECT_LT(targetsFromBehind, maxExceptions) << "of 81 targets are seen from behind";
}

TEST_F(BattleCamera, ShowsRangedHitCloseUp) {
    Service<host::Screen>().Resize({720, 960});
    // The close-up cuts off half of this attacker, but shows its target much larger.
    CharacterControl& attacker = Body(GetEnemy(1));
    CharacterControl& target = Body(GetAlly(2));
    Cameras().PlayAttackClip(MakeRangedAttack(attacker, target));
    constexpr double cameraMove = 0.6;
    app.RunFor(cameraMove);
    Cameras().StopFramingAttacker(attacker);
    app.RunFor(cameraMove);
    EXPECT_GT(GetScreenArea(target).Height(), 0.5f);
}

TEST_F(BattleCamera, StaysOnOneSideOfFight) {
    std::set<bool> sides;
    for (int i = 0; i < 10; ++i) {
        Cameras().PlayAttackClip(MakeRangedAttack(Body(GetAlly(1)), Body(GetEnemy(i % 3))));
        sides.insert(CameraTransform().Forward().z > 0);
    }
    EXPECT_EQ(sides.size(), 1) << "the camera has changed sides";
}

TEST_F(BattleCamera, ShowsAllHeadsInGroupAttack) {
    RuvoAnimStaticData animation = MakeAnimation(SkillAnimType::Melee);
    animation.charAnim = AnimatType::Attack01;
    const std::vector<const CharacterBody*> fighters = StartGroupAttack(animation);
    RunUntil([&] { return !attack.events.empty(); });
    ASSERT_FALSE(attack.events.empty());

    EXPECT_LT(GetCurrentHiddenHeadFraction(*fighters[0], fighters), 0.45f) << "the target";
    // The head of an attacker may be hidden more than that of the target.
    for (const CharacterBody* const attacker : fighters | std::views::drop(1)) {
        EXPECT_LT(GetCurrentHiddenHeadFraction(*attacker, fighters), 0.75f) << GetName(*attacker);
    }
}

TEST_F(BattleCamera, ShowsMutualHitsInOverview) {
    CharacterControl& ally = Body(GetAlly(0));
    CharacterControl& enemy = Body(GetEnemy(0));
    ShowStrike(
        {.attackers = {{&ally, GetStrikePosition(enemy), &enemy}}, .targets = {&enemy, &ally}});
    app.RunFor(1);
    Cameras().StopFramingAttacker(ally);
    app.RunFor(jumpBack);
    ReturnToSlot(ally);
    app.AdvanceFrame();

    // A close-up would show nothing but the ground between the two creatures that were hit.
    for (const CharacterBody* const body : GetBodies()) {
        SCOPED_TRACE(GetName(*body));
        EXPECT_EQ(GetOpacity(*body), 1);
        EXPECT_THAT(GetScreenArea(*body).Center().x, IsBetween(0.1f, 0.9f));
        EXPECT_THAT(GetScreenArea(*body).Center().y, IsBetween(0.1f, 0.9f));
    }
}

TEST_F(BattleCamera, StaysStillBetweenConsecutiveAttacks) {
    CharacterControl& ally = Body(GetAlly(0));
    CharacterControl& enemy = Body(GetEnemy(0));
    ShowStrike({.attackers = {{&ally, GetStrikePosition(enemy), &enemy}},
                .targets = {&enemy, &ally},
                .hasFollowUp = true});
    app.RunFor(1.5);
    const Vector3 initialPosition = CameraTransform().WorldPosition();

    Cameras().StopFramingAttacker(ally);
    ReturnToSlot(ally);
    app.RunFor(jumpBack);
    EXPECT_LT(glm::distance(CameraTransform().WorldPosition(), initialPosition), 0.1f);
}

TEST_F(BattleCamera, BystandersDoNotFadeDuringAttacks) {
    // The attacker itself may fade out after its strike.
    const auto getOpacitiesExcept = [](const CharacterBody& attacker) {
        std::vector<std::pair<std::string, float>> opacities;
        for (const CharacterBody* const body : GetBodies()) {
            if (body != &attacker) opacities.emplace_back(GetName(*body), GetOpacity(*body));
        }
        return opacities;
    };
    for (const auto& [attacker, target] : GetOpponents()) {
        ShowStrike(
            {.attackers = {{attacker, GetStrikePosition(*target), target}}, .targets = {target}});
        const auto initialOpacities = getOpacitiesExcept(*attacker);
        app.RunFor(0.5);
        Cameras().StopFramingAttacker(*attacker);
        app.RunFor(jumpBack);
        EXPECT_EQ(getOpacitiesExcept(*attacker), initialOpacities)
            << GetName(*attacker) << " attacks " << GetName(*target);
        ReturnToSlot(*attacker);
    }
}

TEST_F(BattleCamera, MovesBackFromCasterToTargets) {
    const CharacterBody& caster = Body(GetAlly(0));
    const auto getDistance = [&] { return Cameras().MainCam().GetDepth(GetBounds(caster).center); };
    CastTeamBuff();
    const float initialDistance = getDistance();
    const Vector3 initialDirection = CameraTransform().Forward();
    EXPECT_NEAR(GetScreenArea(caster).Center().x, 0.5f, 0.1f);

    constexpr double untilTargetsAreShown = 1.1;
    app.RunFor(untilTargetsAreShown);
    EXPECT_GT(getDistance(), 1.2f * initialDistance);
    EXPECT_GT(glm::dot(CameraTransform().Forward(), initialDirection), 0.99f)
        << "the camera keeps its direction";
    for (const ZeqCharacter* const ally : battle->selfTeam.AllCharacters()) {
        EXPECT_EQ(GetOpacity(Body(*ally)), 1) << ally->ModelName();
        EXPECT_THAT(GetScreenArea(Body(*ally)).Center().x, IsBetween(0.1f, 0.9f))
            << ally->ModelName();
    }
    for (const ZeqCharacter* const enemy : battle->enemyTeam.AllCharacters()) {
        EXPECT_EQ(GetOpacity(Body(*enemy)), 0) << enemy->ModelName() << " isn't involved";
    }
}

TEST_F(BattleCamera, CreaturesBlockingTheViewFadeTemporarily) {
    host::Node& blocker = Body(GetAlly(0)).GetNode();
    auto& renderer = *blocker.Get<host::ModelRenderer>();
    // The creature is ignored until it moves in front of the camera.
    renderer.SetEnabled(false);
    ShowTarget();
    renderer.SetEnabled(true);
    blocker.transform.SetWorldPosition(CameraToWorld({0, 0, 2}));

    constexpr double halfOfFade = 0.08;
    app.RunFor(halfOfFade);
    EXPECT_THAT(renderer.opacity, IsBetween(0, 1));
    app.RunFor(0.2);
    EXPECT_EQ(renderer.opacity, 0);

    Cameras().PlayGameNormalClip();
    EXPECT_EQ(renderer.opacity, 1);
}

TEST_F(BattleCamera, HidesPartlyVisibleBystanders) {
    CharacterControl& bystander = Body(GetAlly(2));
    auto& renderer = *bystander.GetNode().Get<host::ModelRenderer>();
    // Shows the first enemy, with the bystander at the lower edge of the visible area. Returns its
    // opacity. `hiddenFraction` is the part of its height below the edge.
    const auto getOpacityAtEdge = [&](float hiddenFraction,
                                      std::vector<AttackParticipants::Attacker> attackers = {}) {
        // The creature is ignored until it has its final position.
        renderer.SetEnabled(false);
        Cameras().PlayAttackClip({std::move(attackers), {&Body(GetEnemy(0))}});
        Cameras().StopFramingAttacker(bystander);
        app.RunFor(0.8);
        renderer.SetEnabled(true);
        constexpr float distance = 20;
        const float edge =
            Cameras().clear.min.y * Cameras().MainCam().VisibleHeightAt(distance) / 2;
        const float height = 2 * GetBounds(bystander).halfSize.y;
        bystander.GetNode().transform.SetWorldPosition(
            CameraToWorld({2.5f, edge - hiddenFraction * height, distance}));
        app.RunFor(0.4);
        return renderer.opacity;
    };
    constexpr float completelyVisible = -0.15f;
    constexpr float partlyVisible = 0.25f;
    EXPECT_EQ(getOpacityAtEdge(completelyVisible), 1);
    EXPECT_EQ(getOpacityAtEdge(partlyVisible), 0);
    EXPECT_EQ(getOpacityAtEdge(partlyVisible, {{&bystander, GetPosition(GetEnemy(0))}}), 1)
        << "after its own attack";
}

TEST_F(BattleCamera, HidesNearbyScenery) {
    ShowTarget();
    const auto addTree = [&](float distance) {
        host::Node& tree =
            host::CreateNode<host::ModelRenderer>("Tree", Cameras().GetNode().Parent());
        tree.Get<host::ModelRenderer>()->SetModel(host::LoadModel("Stages/Cherry"));
        tree.transform.SetWorldPosition(CameraToWorld({-0.5f * distance - 1, 0, distance}));
        return host::Ref(tree.Get<host::ModelRenderer>());
    };
    const float targetDistance =
        glm::distance(CameraTransform().WorldPosition(), GetPosition(GetEnemy(0)));
    const auto nearTree = addTree(4);
    const auto treeBesideTarget = addTree(1.1f * targetDistance);
    const auto farTree = addTree(40);
    app.RunFor(0.3);
    EXPECT_EQ(nearTree->opacity, 0);
    EXPECT_EQ(treeBesideTarget->opacity, 0);
    EXPECT_EQ(farTree->opacity, 1);
}

TEST_F(BattleCamera, UltraIntroShowsOnlyItsAttacker) {
    const auto getOpacitiesInIntro = [&](const ZeqCharacter& attacker) {
        CharacterControl& body = Body(attacker);
        Cameras().PlayUltraClip(body, MakeRangedAttack(body, Body(GetEnemy(1))));
        app.AdvanceFrame();
        return std::vector{GetOpacity(Body(GetAlly(0))), GetOpacity(Body(GetAlly(1))),
                           GetOpacity(Body(GetAlly(2)))};
    };
    EXPECT_THAT(getOpacitiesInIntro(GetAlly(0)), ElementsAre(1, 0, 0));
    EXPECT_THAT(getOpacitiesInIntro(GetAlly(1)), ElementsAre(0, 1, 0));
    EXPECT_THAT(getOpacitiesInIntro(GetAlly(2)), ElementsAre(0, 0, 1));
}

}  // namespace
}  // namespace ruvo
