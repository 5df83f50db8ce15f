#include <gmock/gmock.h>

#include "app/Components.h"
#include "battle/presentation/Battlefield.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/EffectParts.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/Random.h"
#include "host/device/AudioPlayer.h"
#include "host/device/Screen.h"
#include "host/time/Clock.h"
#include "tests/StaticData.h"
#include "tests/host_ui/Fixture.h"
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
        // Reading the file for each test would take longer than most tests.
        static const Json tables = ReadStaticData();
        Service<StaticDataContainer>().Load(tables);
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
    /// Advances frames until the condition holds. Fails if it doesn't within 15 seconds.
    void RunUntil(const std::function<bool()>& condition,
                  std::source_location location = std::source_location::current()) {
        for (int i = 0; i < 900; ++i) {
            if (condition()) return;
            app.AdvanceFrame();
        }
        ADD_FAILURE_AT(location.file_name(), static_cast<int>(location.line()))
            << "the condition should hold within 15 seconds";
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
    static bool IsGuardingInAttack(const ZeqCharacter& character) {
        return IsAttacking(character) && GetAnimation(character) == AnimatType::Guard;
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
    /// Lets the first ally attack the first enemy, and returns the attacker's path.
    std::vector<Vector3> PlayAttack(const RuvoAnimStaticData& animation) {
        StartAttack(animation);
        std::vector<Vector3> path;
        RunUntil([&] {
            path.push_back(GetPosition(GetAlly(0)));
            return attack.HasEnded();
        });
        return path;
    }

    /// Waits until the attack hits, and returns the time.
    double WaitForHit() {
        RunUntil([&] { return !attack.events.empty(); });
        return Service<host::Clock>().Time();
    }
    /// Waits until the beam of an earlier attack no longer hits. Takes long frames to save time.
    void WaitForPreviousBeam() {
        for (int i = 0; i < 5; ++i) app.AdvanceFrame(0.4);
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
    /// Starts a step in which the first ally defeats an enemy.
    void PlayLethalAttack(ZeqCharacter& target) {
        target.OnHurt(target.HP() - 1);
        const BattleDisplayATKDescript lethalAttack = MakeAttack(GetAlly(0), target);
        // The rules defeat the creature before the attack is shown.
        target.OnHurt(1);
        PlayStep({lethalAttack});
    }
    static bool IsDazed(const ZeqCharacter& character) {
        constexpr float dazed = 2;
        return Body(character).AnimatControl().CurrentAnimator().GetParameter("idleType") == dazed;
    }
    /// Starts a fever in which the first enemy is hit. At its end, `endedStepCount` increases.
    void PlayFever() {
        BattleDisplayATKChar changed{&GetEnemy(0), {}};
        constexpr bool isCritical = false;
        changed.change.damage.push_back({12, isCritical, hit});
        field->Play({DisplayType::Fever, {}, {}, {changed}}, [this] { ++endedStepCount; });
    }

    /// Waits until the damage of a fever is shown, and returns the time.
    double WaitForFeverDamage() {
        bool isShown = false;
        const auto subscription =
            field->DisplayPlaybackMgr().SetLogDetail.Subscribe([&](const std::string& entry) {
                isShown |= entry.find("Fever End") != std::string::npos;
            });
        RunUntil([&] { return isShown; });
        return Service<host::Clock>().Time();
    }

    host::Ref<Battlefield> field;
    std::optional<Battle> battle;
    AttackRecorder attack;
    int endedStepCount = 0;
};

TEST_F(Attacks, EveryAttackHitsOnceBeforeItEnds) {
    SkipOpening();
    using enum SkillAnimType;
    constexpr AnimLoopData loopInTheMiddle{0.2f, 0.5f}, loopAtTheEnd{0.2f, 1};
    struct Case {
        const char* name;
        SkillAnimType type;
        std::vector<AnimLoopData> loops;
    };
    for (const auto& [name, type, loops] :
         {Case{"melee", Melee, {}},
          Case{"melee, with a loop in the middle", Melee, {loopInTheMiddle}},
          Case{"melee, with a loop at the end", Melee, {loopAtTheEnd}},
          Case{"rush", Rush, {loopInTheMiddle}},
          Case{"rush through", RushThrough, {loopInTheMiddle}}, Case{"ranged", Ranged, {}},
          Case{"ranged, with a loop in the middle", Ranged, {loopInTheMiddle}},
          Case{"ranged, with a loop at the end", Ranged, {loopAtTheEnd}},
          Case{"ranged, against a team", RangedAOE, {}}}) {
        const RuvoAnimStaticData animation = MakeAnimation(type, loops);
        PlayAttack(animation);
        EXPECT_THAT(attack.events, ElementsAre("hit", "end")) << name;
        PlayAttack(animation);
        EXPECT_THAT(attack.events, ElementsAre("hit", "end")) << name << ", repeated";
    }
}

/// A fixture with an attacker and its target, six units apart.
struct AttackPaths : Attacks {
    AttackPaths() {
        SkipOpening();
        PlaceFighters({-3, 0, 0}, {3, 0, 0});
    }
    void PlaceFighters(Vector3 attacker, Vector3 target) {
        Body(GetAlly(0)).GetNode().transform.SetWorldPosition(attacker);
        Body(GetEnemy(0)).GetNode().transform.SetWorldPosition(target);
    }

    /// The distance from which the attacker strikes.
    static constexpr float reach = 1.982f;
};

TEST_F(AttackPaths, MeleeAttackersReturnFromTheirTargets) {
    constexpr float start = -3, target = 3, behindTarget = target + 2;
    constexpr AnimLoopData runUp{0.2f, 0.5f};
    struct Case {
        const char* name;
        SkillAnimType type;
        std::vector<AnimLoopData> loops;
        float farthestX;
    };
    for (const auto& [name, type, loops, farthestX] :
         {Case{"melee", SkillAnimType::Melee, {}, target - reach},
          Case{"rush", SkillAnimType::Rush, {runUp}, target - reach},
          Case{"rush through", SkillAnimType::RushThrough, {runUp}, behindTarget}}) {
        SCOPED_TRACE(name);
        const std::vector<Vector3> path = PlayAttack(MakeAnimation(type, loops));
        host::ExpectNear(std::ranges::max(path, {}, &Vector3::x), {farthestX, 0, 0});
        host::ExpectNear(path.back(), {start, 0, 0});
    }
}

TEST_F(AttackPaths, RangedAttackersStayInTheirPlaces) {
    for (const auto type : {SkillAnimType::Ranged, SkillAnimType::RangedAOE}) {
        for (const Vector3 position : PlayAttack(MakeAnimation(type))) {
            host::ExpectNear(position, {-3, 0, 0});
        }
    }
}

TEST_F(AttackPaths, AttackerFromAnotherRowStrikesFromTheSide) {
    PlaceFighters({-3, 0, -1}, {3, 0, 1});
    const std::vector<Vector3> path = PlayAttack(MakeAnimation(SkillAnimType::Melee));
    // When the attacker strikes, it is at four times its original angle to the target.
    const float angle = 4 * std::atan(2 / 6.0f);
    host::ExpectNear(std::ranges::max(path, {}, &Vector3::x),
                     Vector3(3, 0, 1) - reach * Vector3(std::cos(angle), 0, std::sin(angle)));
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
        names.push_back(Service<StaticDataContainer>().GetSoundData()[id].fileName);
    }
    return names;
}

TEST_F(Attacks, EveryAttackHasSoundsThatStartAtItsHit) {
    for (const RuvoAnimStaticData& animation : Service<StaticDataContainer>().RuvoAnimData()) {
        SCOPED_TRACE("attack " + std::to_string(animation.id));
        WaitForPreviousBeam();
        SoundRecorder sounds;
        StartAttack(animation);
        const double hitTime = WaitForHit();
        app.RunFor(0.1);
        EXPECT_FALSE(GetHitSounds(animation).empty());
        for (const std::string& sound : GetHitSounds(animation)) {
            EXPECT_THAT(sounds.startTimes, HasSoundAt(sound, hitTime));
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
    constexpr int timeout = 30;
    for (int seconds = 0; seconds <= timeout; ++seconds) app.AdvanceFrame(1);
    EXPECT_EQ(endedStepCount, 1);
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 1);
}

TEST_F(Attacks, MissedTargetGuardsForAMoment) {
    PlayStep({MakeAttack(GetAlly(1), GetEnemy(1), missed)});
    RunUntil([&] { return GetAnimation(GetEnemy(1)) == AnimatType::Guard; });
    constexpr double guardTime = 0.8;
    app.RunFor(guardTime + 0.5);
    EXPECT_EQ(GetAnimation(GetEnemy(1)), AnimatType::Idle);
}

TEST_F(Attacks, MissedTargetsDoNotGuardWhileAttacking) {
    PlayStep(
        {MakeAttack(GetAlly(0), GetEnemy(0), missed), MakeAttack(GetEnemy(0), GetAlly(0), missed)});
    RunUntil([&] { return IsAttacking(GetAlly(0)) && IsAttacking(GetEnemy(0)); });
    bool hasGuardedInAttack = false;
    RunUntil([&] {
        hasGuardedInAttack |= IsGuardingInAttack(GetAlly(0)) || IsGuardingInAttack(GetEnemy(0));
        return endedStepCount > 0;
    });
    EXPECT_FALSE(hasGuardedInAttack);
}

TEST_F(Attacks, FeverGathersFightersInCentre) {
    PlayFever();
    constexpr double untilFight = 1.5;
    constexpr Vector3 center(0);
    app.RunFor(untilFight);
    host::ExpectNear(GetPosition(GetAlly(0)), center);
    host::ExpectNear(GetPosition(GetEnemy(2)), center);
    EXPECT_EQ(endedStepCount, 0);
}

TEST_F(Attacks, FightersReturnToTheirPlacesAfterFever) {
    const Vector3 initialPosition = GetPosition(GetAlly(0));
    PlayFever();
    RunUntil([&] { return endedStepCount > 0; });
    host::ExpectNear(GetPosition(GetAlly(0)), initialPosition);
}

TEST_F(Attacks, FeverBurstsWhenDamageIsShown) {
    SoundRecorder sounds;
    PlayFever();
    const double damageTime = WaitForFeverDamage();
    RunUntil([&] { return endedStepCount > 0; });
    EXPECT_THAT(sounds.startTimes, HasSoundAt("Fever_Burst", damageTime));
}

TEST_F(Attacks, DefeatedCreatureIsDazedBetweenHitAndFall) {
    PlayLethalAttack(GetEnemy(0));
    EXPECT_FALSE(IsDazed(GetEnemy(0))) << "it should stay awake until the attacker arrives";
    RunUntil([&] { return IsDazed(GetEnemy(0)); });
    EXPECT_FALSE(Body(GetEnemy(0)).IsDead());
    EXPECT_EQ(endedStepCount, 0);
}

TEST_F(Attacks, RevivedCreatureIsNotDazed) {
    PlayLethalAttack(GetEnemy(0));
    RunUntil([&] { return IsDazed(GetEnemy(0)); });
    field->Resurrect(GetEnemy(0));
    EXPECT_FALSE(IsDazed(GetEnemy(0)));
}

/// A fixture with an ally and an enemy that have just been defeated.
struct DefeatedFighters : Attacks {
    DefeatedFighters() {
        for (ZeqCharacter* const character : {&ally, &enemy}) {
            character->OnHurt(character->HP());
            field->PlayDead(*character);
        }
        field->FadeOut(enemy, [this] { ++fadeOutCount; });
    }

    ZeqCharacter& ally = GetAlly(1);
    ZeqCharacter& enemy = GetEnemy(1);
    int fadeOutCount = 0;
};

TEST_F(DefeatedFighters, EnemyFadesOutAfterItsFall) {
    constexpr double halfOfFall = 0.4;
    app.RunFor(halfOfFall);
    EXPECT_EQ(fadeOutCount, 0);
    EXPECT_TRUE(ZeqCharacter3DManager::Instance().GetCharacter(enemy));

    app.RunFor(3);
    EXPECT_EQ(fadeOutCount, 1);
    EXPECT_FALSE(ZeqCharacter3DManager::Instance().GetCharacter(enemy));
}

TEST_F(DefeatedFighters, RevivedEnemyReturns) {
    app.RunFor(3);
    EXPECT_FALSE(ZeqCharacter3DManager::Instance().GetCharacter(enemy));
    field->Resurrect(enemy);
    EXPECT_TRUE(ZeqCharacter3DManager::Instance().GetCharacter(enemy));
}

TEST_F(DefeatedFighters, AllyStaysUntilItIsRevived) {
    app.RunFor(3);
    EXPECT_TRUE(Body(ally).GetNode().IsActive());
    EXPECT_EQ(GetAnimation(ally), AnimatType::Dead);

    field->Resurrect(ally);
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

    bool IsAttackerGlowing() {
        return Body(GetAlly(1)).GetNode().GetInChildren<ParticlePlayDestroy>() != nullptr;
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
    app.RunFor(environmentChange);
    EXPECT_FALSE(environments.GetUltraEnv());
    EXPECT_TRUE(environments.GetCurrentEnv()->GetNode().IsActive());
    EXPECT_EQ(field->DisplayPlaybackMgr().TimedOutStepCount(), 0);
}

TEST_F(UltraAttack, EnvironmentIsRestoredIfBattleEnds) {
    PlayUltraStep();
    field->OnGameEnd();
    app.RunFor(environmentChange);
    EXPECT_FALSE(environments.GetUltraEnv());
    EXPECT_TRUE(environments.GetCurrentEnv()->GetNode().IsActive());
}

TEST_F(UltraAttack, AttackerGetsReady) {
    PlayUltraStep();
    EXPECT_EQ(GetAnimation(GetAlly(1)), AnimatType::Ready);
}

TEST_F(UltraAttack, AttackerGlowsAgainAfterItsFirstGlowHasEnded) {
    // Each creature glows at the start of a battle.
    Body(GetAlly(1)).OnReadyStart();
    EXPECT_TRUE(IsAttackerGlowing());
    constexpr double glow = 5;
    app.RunFor(glow);
    EXPECT_FALSE(IsAttackerGlowing());

    PlayUltraStep();
    EXPECT_TRUE(IsAttackerGlowing());
}

/// A fixture for the camera's view of the battlefield.
struct BattleCamera : Attacks {
    // Among similar views, the camera chooses at random.
    BattleCamera() { Service<host::Random>().Seed(1); }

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
    /// Expects that the creature is opaque, and that its centre is on the screen. `margin` is the
    /// minimum distance from the edges.
    static void ExpectVisible(const CharacterBody& body, float margin) {
        SCOPED_TRACE(GetName(body));
        EXPECT_EQ(GetOpacity(body), 1);
        EXPECT_THAT(GetScreenArea(body).Center().x, IsBetween(margin, 1 - margin));
        EXPECT_THAT(GetScreenArea(body).Center().y, IsBetween(margin, 1 - margin));
    }
    /// Returns the fraction of the creature's head that is hidden by the other participants of a
    /// group attack, or outside the visible area.
    float GetCurrentHiddenHeadFraction(const ZeqCharacter& character) {
        const CharacterBody& body = Body(character);
        std::vector<BodyShape> others;
        for (const ZeqCharacter* const participant :
             {&GetAlly(0), &GetAlly(1), &GetAlly(2), &GetEnemy(0)}) {
            if (participant != &character) others.push_back(GetBodyShape(Body(*participant)));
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

    /// Shows the battlefield while panels cover the lower half of the screen.
    static void ShowOverviewAbovePanels() {
        Cameras().clear.min.y = 0;
        Cameras().PlayGameNormalClip();
    }
    /// Lets the camera use the screen almost down to its lower edge.
    static void HidePanels() { Cameras().clear.min.y = -0.7f; }
    static float GetHeightOnScreen(const ZeqCharacter& character) {
        return Cameras().MainCam().WorldToViewport(GetPosition(character)).y;
    }
    /// Returns the creature's distance from the camera.
    static float GetDistance(const ZeqCharacter& character) {
        return Cameras().MainCam().GetDepth(GetBounds(Body(character)).center);
    }
    /// Returns the opacities of all creatures, except for the given one.
    static auto GetOpacitiesExcept(const CharacterBody& excluded) {
        std::vector<std::pair<std::string, float>> opacities;
        for (const CharacterBody* const body : GetBodies()) {
            if (body != &excluded) opacities.emplace_back(GetName(*body), GetOpacity(*body));
        }
        return opacities;
    }

    // Shots of attacks without an animation

    /// Returns an attack in which the attacker strikes from directly in front of its target.
    static AttackParticipants MakeMeleeAttack(CharacterControl& attacker,
                                              CharacterControl& target) {
        const Vector3 strikePosition =
            target.GetNode().transform.WorldPosition() - Vector3(1, 0, 0);
        return {.attackers = {{&attacker, strikePosition, &target}}, .targets = {&target}};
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
    /// Shows the strikes of each ally against each enemy in nine random battles, on screens of
    /// different shapes. Calls the function during each strike.
    void ForEachRandomStrike(const std::function<void(const CharacterBody& attacker,
                                                      const CharacterBody& target)>& check) {
        constexpr Vector2 screens[] = {{540, 960}, {420, 980}, {720, 960}};
        for (int32_t seed = 1; seed <= 9; ++seed) {
            const Vector2 screen = screens[seed % 3];
            Service<host::Screen>().Resize(screen);
            StartBattle(MakeRandomBattle(seed));
            for (const auto& [attacker, target] : GetOpponents()) {
                SCOPED_TRACE(Format("seed {0}: {1} attacks {2}, screen width {3}", seed,
                                    GetName(*attacker), GetName(*target), screen.x));
                ShowStrike(MakeMeleeAttack(*attacker, *target));
                check(*attacker, *target);
                ReturnToSlot(*attacker);
            }
        }
    }
    /// Waits until the camera has reached its target. Takes long frames to save time.
    void FinishCameraMove() {
        for (int i = 0; i < 10; ++i) app.AdvanceFrame(0.1);
    }
    /// Returns an attack in which the first ally and the first enemy hit each other.
    AttackParticipants MakeMutualHits() {
        AttackParticipants participants = MakeMeleeAttack(Body(GetAlly(0)), Body(GetEnemy(0)));
        participants.targets.push_back(&Body(GetAlly(0)));
        return participants;
    }
    /// Lets the attacker jump back into its slot.
    void FinishStrike(CharacterControl& attacker) {
        Cameras().StopFramingAttacker(attacker);
        app.RunFor(jumpBack);
        ReturnToSlot(attacker);
        app.AdvanceFrame();
    }
    /// Shows a strike by the first ally, and returns how far the camera moves after it.
    float MeasureMoveAfterStrike(const AttackParticipants& participants) {
        ShowStrike(participants);
        app.RunFor(1.5);
        const Vector3 initialPosition = CameraTransform().WorldPosition();
        FinishStrike(Body(GetAlly(0)));
        app.RunFor(0.5);
        return glm::distance(CameraTransform().WorldPosition(), initialPosition);
    }
    static AttackParticipants MakeRangedAttack(CharacterControl& attacker,
                                               CharacterControl& target) {
        return {.attackers = {{&attacker, std::nullopt, &target}}, .targets = {&target}};
    }
    void PlayUltraIntro(const ZeqCharacter& attacker) {
        CharacterControl& body = Body(attacker);
        Cameras().PlayUltraClip(body, MakeRangedAttack(body, Body(GetEnemy(1))));
        app.AdvanceFrame();
    }
    std::vector<float> GetAllyOpacities() {
        return {GetOpacity(Body(GetAlly(0))), GetOpacity(Body(GetAlly(1))),
                GetOpacity(Body(GetAlly(2)))};
    }
    /// Shows only the first enemy.
    void ShowTarget() {
        Cameras().PlayAttackClip({.attackers = {}, .targets = {&Body(GetEnemy(0))}});
        app.RunFor(0.5);
    }
    /// Shows only the first enemy, as if the given creature weren't on the battlefield yet.
    void ShowTargetWithout(host::ModelRenderer& creature) {
        creature.SetEnabled(false);
        ShowTarget();
        creature.SetEnabled(true);
    }
    /// Lets all allies strike the first enemy. `animation` must outlive the attack.
    void StartGroupAttack(const RuvoAnimStaticData& animation) {
        CharacterControl& target = Body(GetEnemy(0));
        AttackParticipants participants{.attackers = {}, .targets = {&target}};
        for (const ZeqCharacter* const ally : battle->selfTeam.AllCharacters()) {
            CharacterControl& attacker = Body(*ally);
            EXPECT_TRUE(attacker.AttackAnimMgr().PlayAttackAnim(animation, GetEnemy(0), attack));
            const auto strikePosition =
                attacker.AttackAnimMgr().CurrentAnimHandler()->StrikePosition();
            participants.attackers.push_back({&attacker, strikePosition, &target});
        }
        Cameras().PlayAttackClip(std::move(participants));
    }
    /// Adds a tree at the left edge of the screen.
    static host::ModelRenderer& AddTree(float distance) {
        host::Node& tree =
            host::CreateNode<host::ModelRenderer>("Tree", Cameras().GetNode().Parent());
        tree.Get<host::ModelRenderer>()->SetModel(host::LoadModel("Stages/Cherry"));
        tree.transform.SetWorldPosition(CameraToWorld({-0.5f * distance - 1, 0, distance}));
        return *tree.Get<host::ModelRenderer>();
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
    /// The time from the start of a buff until the camera shows its targets, in seconds.
    static constexpr double untilBuffTargetsAreShown = 1.1;
};

TEST_F(BattleCamera, OpeningShowsPlayersTeamAfterEnemies) {
    Cameras().PlayGameStartClip([] {});
    constexpr double enemyShot = 1.1;
    app.RunFor(enemyShot + 0.5);
    for (const ZeqCharacter* const ally : battle->selfTeam.AllCharacters()) {
        ExpectVisible(Body(*ally), 0);
    }
}

TEST_F(BattleCamera, OverviewIgnoresBreathing) {
    ShowOverviewAbovePanels();
    const float initialPitch = CameraTransform().Forward().y;
    for (int i = 0; i < 30; ++i) {
        app.RunFor(0.1);
        EXPECT_NEAR(CameraTransform().Forward().y, initialPitch, 0.001f);
    }
}

TEST_F(BattleCamera, OverviewMovesIntoFreedSpaceWithoutOvershooting) {
    ShowOverviewAbovePanels();
    // The camera is already swaying when the panels disappear.
    app.RunFor(3);
    const float initialHeight = GetHeightOnScreen(GetAlly(0));
    HidePanels();
    float lowestHeight = initialHeight;
    for (int frame = 0; frame < 60; ++frame) {
        app.AdvanceFrame();
        lowestHeight = std::min(lowestHeight, GetHeightOnScreen(GetAlly(0)));
    }
    const float finalHeight = GetHeightOnScreen(GetAlly(0));
    EXPECT_LT(finalHeight, initialHeight - 0.1f) << "the creature should be shown further down";
    EXPECT_NEAR(lowestHeight, finalHeight, 0.005f) << "it shouldn't overshoot";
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
    // Panels cover the lower half of the window, and a sixth at its upper edge.
    constexpr float bottom = 0.5f, top = 0.83f, tolerance = 0.02f;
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
            EXPECT_GT(area.min.y, bottom - tolerance);
            EXPECT_LT(area.max.y, top + tolerance);
        }
    }
}

TEST_F(BattleCamera, OverviewIncludesFeverCloud) {
    Service<host::Screen>().Resize({1366, 720});
    PlayFever();
    app.RunFor(1.5);
    constexpr Vector3 cloudTop(0, 4, 0);
    const float heightOnScreen = 2 * Cameras().MainCam().WorldToViewport(cloudTop).y - 1;
    EXPECT_LT(heightOnScreen, Cameras().clear.max.y) << "panels shouldn't cover the cloud";
}

TEST_F(BattleCamera, ShowsBothFightersCloseUp) {
    ForEachRandomStrike([&](const CharacterBody& attacker, const CharacterBody& target) {
        FinishCameraMove();
        const Rect attackerArea = GetScreenArea(attacker);
        const Rect targetArea = GetScreenArea(target);
        for (const Rect& area : {attackerArea, targetArea}) {
            EXPECT_THAT(area.Center().x, IsBetween(0.1f, 0.9f));
            EXPECT_THAT(area.Center().y, IsBetween(0.15f, 0.85f));
        }
        EXPECT_GT(attackerArea.Width() + targetArea.Width(), 0.55f) << "of the screen's width";
    });
}

TEST_F(BattleCamera, FewAttacksAreShownFromAboveOrBehind) {
    int fromAboveCount = 0, fromBehindCount = 0;
    ForEachRandomStrike([&](const CharacterBody&, const CharacterBody& target) {
        app.AdvanceFrame();
        const Vector3 view = CameraTransform().Forward();
        if (view.y < -0.5f) ++fromAboveCount;
        if (glm::dot(view, target.GetNode().transform.Forward()) > 0) ++fromBehindCount;
    });
    // In some of the 81 attacks, both fighters can't be seen from any other side.
    constexpr int maxCount = 27;
    EXPECT_LE(fromAboveCount, maxCount);
    EXPECT_LE(fromBehindCount, maxCount);
}

TEST_F(BattleCamera, ShowsRangedHitCloseUp) {
    Service<host::Screen>().Resize({720, 960});
    // If the camera showed all of this attacker, its target would be tiny.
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
    EXPECT_EQ(sides.size(), 1) << "the camera shouldn't change sides";
}

TEST_F(BattleCamera, HeadsAreVisibleWhenGroupAttackHits) {
    const RuvoAnimStaticData animation = MakeAnimation(SkillAnimType::Melee);
    StartGroupAttack(animation);
    RunUntil([&] { return !attack.events.empty(); });

    // The target is more important than its attackers.
    constexpr float targetLimit = 0.45f, attackerLimit = 0.75f;
    EXPECT_LT(GetCurrentHiddenHeadFraction(GetEnemy(0)), targetLimit);
    for (int i = 0; i < 3; ++i) {
        EXPECT_LT(GetCurrentHiddenHeadFraction(GetAlly(i)), attackerLimit) << "attacker " << i;
    }
}

TEST_F(BattleCamera, ShowsMutualHitsInOverview) {
    ShowStrike(MakeMutualHits());
    app.RunFor(1);
    FinishStrike(Body(GetAlly(0)));

    // A close-up would show nothing but the ground between the two creatures that were hit.
    for (const CharacterBody* const body : GetBodies()) ExpectVisible(*body, 0.1f);
}

TEST_F(BattleCamera, StaysStillIfAnotherAttackFollows) {
    AttackParticipants mutualHits = MakeMutualHits();
    EXPECT_GT(MeasureMoveAfterStrike(mutualHits), 1)
        << "it should return to the overview if no attack follows";
    mutualHits.hasFollowUp = true;
    EXPECT_LT(MeasureMoveAfterStrike(mutualHits), 0.1f);
}

TEST_F(BattleCamera, BystandersDoNotFadeDuringAttacks) {
    for (const auto& [attacker, target] : GetOpponents()) {
        ShowStrike(MakeMeleeAttack(*attacker, *target));
        const auto initialOpacities = GetOpacitiesExcept(*attacker);
        app.RunFor(0.5);
        Cameras().StopFramingAttacker(*attacker);
        app.RunFor(jumpBack);
        EXPECT_EQ(GetOpacitiesExcept(*attacker), initialOpacities)
            << GetName(*attacker) << " attacks " << GetName(*target);
        ReturnToSlot(*attacker);
    }
}

TEST_F(BattleCamera, BuffStartsWithCasterInCentre) {
    CastTeamBuff();
    EXPECT_NEAR(GetScreenArea(Body(GetAlly(0))).Center().x, 0.5f, 0.1f);
}

TEST_F(BattleCamera, MovesStraightBackFromCasterToTargets) {
    CastTeamBuff();
    const float initialDistance = GetDistance(GetAlly(0));
    const Vector3 initialDirection = CameraTransform().Forward();
    app.RunFor(untilBuffTargetsAreShown);
    EXPECT_GT(GetDistance(GetAlly(0)), 1.2f * initialDistance);
    host::ExpectNear(CameraTransform().Forward(), initialDirection, 0.1f);
}

TEST_F(BattleCamera, ShowsOnlyCasterAndTargetsOfBuff) {
    CastTeamBuff();
    app.RunFor(untilBuffTargetsAreShown);
    for (const ZeqCharacter* const ally : battle->selfTeam.AllCharacters()) {
        ExpectVisible(Body(*ally), 0.1f);
    }
    for (const ZeqCharacter* const enemy : battle->enemyTeam.AllCharacters()) {
        EXPECT_EQ(GetOpacity(Body(*enemy)), 0) << enemy->ModelName();
    }
}

TEST_F(BattleCamera, CreaturesBlockingTheViewFadeTemporarily) {
    host::Node& blocker = Body(GetAlly(0)).GetNode();
    auto& renderer = *blocker.Get<host::ModelRenderer>();
    ShowTargetWithout(renderer);
    blocker.transform.SetWorldPosition(CameraToWorld({0, 0, 2}));

    constexpr double halfOfFade = 0.08;
    app.RunFor(halfOfFade);
    EXPECT_THAT(renderer.opacity, IsBetween(0, 1));
    app.RunFor(0.2);
    EXPECT_EQ(renderer.opacity, 0);

    Cameras().PlayGameNormalClip();
    EXPECT_EQ(renderer.opacity, 1);
}

/// A fixture with a creature at the lower edge of the visible area, while the camera shows the
/// first enemy.
struct CreatureAtEdge : BattleCamera {
    /// Places the creature so that the given fraction of its height is below the edge.
    void PlaceAtEdge(float hiddenFraction) {
        constexpr float distance = 20;
        const float edge =
            Cameras().clear.min.y * Cameras().MainCam().VisibleHeightAt(distance) / 2;
        const float height = 2 * GetBounds(creature).halfSize.y;
        creature.GetNode().transform.SetWorldPosition(
            CameraToWorld({2.5f, edge - hiddenFraction * height, distance}));
        app.RunFor(0.4);
    }

    void ShowAttackByCreature() {
        CharacterControl& target = Body(GetEnemy(0));
        Cameras().PlayAttackClip(
            {.attackers = {{&creature, GetPosition(GetEnemy(0))}}, .targets = {&target}});
        Cameras().StopFramingAttacker(creature);
        app.RunFor(0.8);
    }

    /// Fractions of the creature's height. If it is completely visible, there is a gap below it.
    static constexpr float completelyVisible = -0.15f, partlyVisible = 0.25f;
    CharacterControl& creature = Body(GetAlly(2));
    host::ModelRenderer& renderer = *creature.GetNode().Get<host::ModelRenderer>();
};

TEST_F(CreatureAtEdge, PartlyVisibleBystanderIsHidden) {
    ShowTargetWithout(renderer);
    PlaceAtEdge(completelyVisible);
    EXPECT_EQ(renderer.opacity, 1);
    PlaceAtEdge(partlyVisible);
    EXPECT_EQ(renderer.opacity, 0);
}

TEST_F(CreatureAtEdge, PartlyVisibleAttackerStaysVisible) {
    ShowTargetWithout(renderer);
    PlaceAtEdge(partlyVisible);
    EXPECT_EQ(renderer.opacity, 0) << "it should be hidden before its attack";

    ShowAttackByCreature();
    PlaceAtEdge(partlyVisible);
    EXPECT_EQ(renderer.opacity, 1);
}

TEST_F(BattleCamera, HidesSceneryUpToTarget) {
    ShowTarget();
    const float targetDistance =
        glm::distance(CameraTransform().WorldPosition(), GetPosition(GetEnemy(0)));
    const host::ModelRenderer& treeBeforeTarget = AddTree(0.5f * targetDistance);
    const host::ModelRenderer& treeBesideTarget = AddTree(1.1f * targetDistance);
    const host::ModelRenderer& treeFarBehindTarget = AddTree(5 * targetDistance);
    app.RunFor(0.3);
    EXPECT_EQ(treeBeforeTarget.opacity, 0);
    EXPECT_EQ(treeBesideTarget.opacity, 0);
    EXPECT_EQ(treeFarBehindTarget.opacity, 1);
}

TEST_F(BattleCamera, UltraIntroHidesAttackersTeammates) {
    PlayUltraIntro(GetAlly(0));
    EXPECT_THAT(GetAllyOpacities(), ElementsAre(1, 0, 0));
    PlayUltraIntro(GetAlly(1));
    EXPECT_THAT(GetAllyOpacities(), ElementsAre(0, 1, 0));
    PlayUltraIntro(GetAlly(2));
    EXPECT_THAT(GetAllyOpacities(), ElementsAre(0, 0, 1));
}

}  // namespace
}  // namespace ruvo
