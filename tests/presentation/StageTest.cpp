#include <gmock/gmock.h>

#include <glm/gtc/quaternion.hpp>

#include "app/Components.h"
#include "battle/hud/BattleDamageGUI.h"
#include "battle/hud/CharacterGUI.h"
#include "battle/presentation/BattleEnv19.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/GameStartAnimation.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "battle/presentation/waiting/LerpCamera.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"
#include "host/time/Clock.h"
#include "tests/battle/Arena.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {
namespace {

using host::Node;
using testing::ElementsAre;
using enum Def::TeamSide;

struct BattleStageTest : host::UiTest {
    BattleStageTest() {
        RegisterComponents();
        LoadGameData();
        cameras = host::CreateFromTemplate("Prefab/Battle/BattleCamera").Get<CameraMotionMgr>();
    }
    Vector3 GetCameraPosition() const {
        return cameras->MainCam().GetNode().transform.WorldPosition();
    }
    /// Shows the whole battlefield, and returns the camera's position.
    Vector3 ShowOverview() {
        cameras->PlayGameNormalClip();
        app.RunFor(0.1);
        return GetCameraPosition();
    }
    /// Checks that the camera moves from `start` to the clip's position without a jump.
    void ExpectSmoothMove(Vector3 start, const BaseCameraClip& clip) {
        const Vector3 target = clip.CameraPositionTarget()->transform.WorldPosition();
        app.AdvanceFrame();
        app.AdvanceFrame();
        EXPECT_LT(glm::distance(GetCameraPosition(), start), glm::distance(target, start) / 10)
            << "the camera has jumped";
        app.RunFor(1);
        host::ExpectNear(GetCameraPosition(), target);
    }
    /// Returns how far the camera is currently tilted by a shake, in degrees.
    float GetShakeAngle() const {
        const host::Node& shaker = *cameras->MainCam().GetNode().Parent();
        return glm::degrees(glm::angle(shaker.transform.Rotation()));
    }

    CameraMotionMgr* cameras;
};

TEST_F(BattleStageTest, OpeningShotReadiesBothTeams) {
    std::vector<std::string> readyTeams;
    const auto subscription = cameras->OnGameInReadyStatus.Subscribe(
        [&](Def::TeamSide side) { readyTeams.emplace_back(side == Enemy ? "enemies" : "player"); });
    cameras->PlayGameStartClip([] { ADD_FAILURE() << "the second call replaces this callback"; });
    app.AdvanceFrame();
    int endCount = 0;
    cameras->PlayGameStartClip([&] { ++endCount; });

    constexpr double maxDuration = 6;
    app.RunFor(maxDuration);

    EXPECT_THAT(readyTeams, ElementsAre("enemies", "player"));
    EXPECT_EQ(endCount, 1);
    EXPECT_EQ(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Normal);
}

TEST_F(BattleStageTest, CameraEasesTowardsAttack) {
    const Vector3 overviewPosition = ShowOverview();
    // A clip without participants uses camera 0, which eases to its target.
    cameras->PlayAttackClip({});
    EXPECT_EQ(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Attack);
    ExpectSmoothMove(overviewPosition, *cameras->CurrentCamClip());
}

TEST_F(BattleStageTest, CameraCanEaseToInactiveClip) {
    const Vector3 overviewPosition = ShowOverview();
    auto& clip = *cameras->GetNode().GetInChildren<BattleAttackCamClip>();
    LerpCamera(*cameras, clip);
    ExpectSmoothMove(overviewPosition, clip);
    EXPECT_FALSE(clip.IsPlaying());
}

TEST_F(BattleStageTest, CameraSwayIsIndependentOfFrameRate) {
    cameras->PlayGameNormalClip();
    const auto& view = cameras->GetNode().GetInChildren<NormalCamClip>()->GetNode().transform;
    constexpr double timeout = 9;
    const auto waitForAngle = [&](float degrees, double frameTime) {
        double seconds = 0;
        while (std::abs(view.EulerAngles().y - degrees) > 0.01f && seconds < timeout) {
            app.AdvanceFrame(frameTime);
            seconds += frameTime;
        }
        return seconds;
    };
    const auto measureSway = [&](double frameTime) {
        constexpr float leftmost = 85, rightmost = 95;
        waitForAngle(leftmost, frameTime);
        return waitForAngle(rightmost, frameTime);
    };
    const double secondsAtLowRate = measureSway(1.0 / 30);
    EXPECT_LT(secondsAtLowRate, timeout) << "the camera doesn't sway";
    EXPECT_NEAR(measureSway(1.0 / 240), secondsAtLowRate, 0.1);
}

TEST_F(BattleStageTest, CameraShakeEndsAndRespectsPause) {
    constexpr int32_t strongShake = 2;
    cameras->PlayShakeCam(strongShake);
    app.RunFor(0.1);
    const float angle = GetShakeAngle();
    EXPECT_GT(angle, 0);

    Service<host::Clock>().SetTimeScale(0);
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(GetShakeAngle(), angle) << "the camera moves during a pause";

    Service<host::Clock>().SetTimeScale(1);
    app.RunFor(0.5);
    EXPECT_EQ(GetShakeAngle(), 0);
}

TEST_F(BattleStageTest, UnknownCameraShakesAreIgnored) {
    for (const int32_t id : {0, -1, 99}) cameras->PlayShakeCam(id);
    app.AdvanceFrame();
    EXPECT_EQ(GetShakeAngle(), 0);
}

TEST_F(BattleStageTest, UltraStageReplacesStageTemporarily) {
    constexpr double fadeSeconds = 0.3;
    auto& stages = MainGameBackgroundMgr::Instance();
    // The first stage replaces one that doesn't exist.
    constexpr int32_t unknownStage = 77;
    stages.Init(unknownStage);
    const Node& stage = stages.GetCurrentEnv()->GetNode();

    constexpr int32_t woodStage = 2;
    const Vector3 attackerPosition(1, 0, 2);
    stages.ActiveUltraEnv(woodStage, attackerPosition);
    const Node& ultraStage = stages.GetUltraEnv()->GetNode();
    host::ExpectNear(ultraStage.Find("character_stage")->transform.WorldPosition(),
                     attackerPosition);
    app.RunFor(fadeSeconds);
    EXPECT_TRUE(ultraStage.IsActive());
    EXPECT_FALSE(stage.IsActive());

    stages.DeactiveCurrentUltraEnv();
    app.RunFor(fadeSeconds);
    EXPECT_TRUE(stage.IsActive());
    EXPECT_FALSE(ultraStage.IsActive());
    EXPECT_FALSE(stages.GetUltraEnv());
}

TEST_F(BattleStageTest, MostSkillsKeepCurrentStage) {
    constexpr int32_t noStage = 0;
    auto& stages = MainGameBackgroundMgr::Instance();
    stages.ActiveUltraEnv(noStage, {});
    EXPECT_FALSE(stages.GetUltraEnv());
}

TEST_F(BattleStageTest, RiverBanksScrollEndlessly) {
    constexpr int32_t river = 19;
    auto& stages = MainGameBackgroundMgr::Instance();
    stages.Init(river);
    const auto banks = stages.GetCurrentEnv()->GetNode().GetAllInChildren<BattleEnv19Side>();
    ASSERT_EQ(banks.size(), 2u);
    const auto getX = [](const BattleEnv19Template* prop) {
        return prop->GetNode().transform.Position().x;
    };
    for (const BattleEnv19Side* const bank : banks) {
        const BattleEnv19Template* const prop = bank->Objects().back();
        const float initialX = getX(prop);
        app.AdvanceFrame();
        EXPECT_LT(getX(prop), initialX) << "the bank doesn't move";
    }

    for (int i = 0; i < 30; ++i) {
        app.RunFor(3);
        for (const BattleEnv19Side* const bank : banks) {
            const auto& props = bank->Objects();
            EXPECT_GE(getX(props.back()), 0) << "the bank ends too early";
            for (std::size_t next = 1; next < props.size(); ++next) {
                EXPECT_NEAR(getX(props[next]) - getX(props[next - 1]), bank->ObjDistance(), 0.01f);
            }
        }
    }
}

/// A fixture that checks the references in the game's data.
struct BattleData : BattleStageTest {
    /// The ID 0 stands for no effect.
    bool IsValidEffect(int32_t id) const {
        const EffectData* const row = data.GetEffectData().Find(id);
        return id == 0 ||
               (row && Service<host::Templates>().Exists("Prefab/effect/" + row->effectName));
    }
    /// The ID 0 stands for no curve.
    bool IsValidCurve(int32_t id) const {
        // Each segment of a curve adds three points to the first one.
        const std::size_t pointCount = data.GetMotionPath(id).size();
        return id == 0 || (pointCount >= 4 && pointCount % 3 == 1);
    }

    const StaticDataContainer& data = Service<StaticDataContainer>();
};

TEST_F(BattleData, SkillAnimationsAreComplete) {
    for (const RuvoAnimStaticData& row : data.RuvoAnimData()) {
        SCOPED_TRACE("skill animation " + std::to_string(row.id));
        for (const int32_t curve : row.curveId) EXPECT_TRUE(IsValidCurve(curve)) << curve;
        for (const auto& [event, object] : row.effectList) {
            EXPECT_TRUE(IsValidEffect(object.objectId)) << object.objectId;
            EXPECT_LT(object.shakeCamType, data.ShakeCamData().Count());
        }
        const bool isRush = row.skillAnimType == Def::SkillAnimType::Rush ||
                            row.skillAnimType == Def::SkillAnimType::RushThrough;
        if (isRush) EXPECT_FALSE(row.loopData.empty()) << "a rush needs a loop";
    }
}

TEST_F(BattleData, SkillTypesHaveEffectsAndIcons) {
    for (const SkillTypeData& row : data.SkillTypeDataList()) {
        SCOPED_TRACE("skill type " + std::to_string(row.id));
        EXPECT_TRUE(IsValidEffect(row.effectID)) << row.effectID;
        EXPECT_TRUE(row.icon.empty() || Service<CCSpriteController>().CheckNameExist(row.icon))
            << row.icon;
    }
}

TEST_F(BattleData, CamerasExistForAnyNumberOfAttackers) {
    for (int32_t attackerCount = 1; attackerCount <= 6; ++attackerCount) {
        const BattleCameraStaticData* const cameraData = data.GetBattleCameraData(attackerCount);
        ASSERT_TRUE(cameraData) << attackerCount << " attackers";
        for (const int32_t id : cameraData->camIDs) {
            EXPECT_TRUE(data.CameraData().Find(id)) << "camera " << id;
        }
    }
}

/// A fixture with the banner that announces rounds and results.
struct BattleBanners : BattleStageTest {
    void Show(BattleBanner type) {
        constexpr int32_t round = 3;
        endCount = 0;
        banner.PlayAnimation(type, round, [this] { ++endCount; });
    }

    const Node& node = host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &canvas);
    GameStartAnimation& banner = *node.Get<GameStartAnimation>();
    int endCount = 0;
};

TEST_F(BattleBanners, OnlyResultsStayVisible) {
    const auto& group = *node.Get<host::CanvasGroup>();
    struct Case {
        const char* name;
        BattleBanner type;
        bool stays;
    };
    for (const auto& [name, type, stays] :
         {Case{"first round", BattleBanner::Start, false}, Case{"draw", BattleBanner::Draw, true},
          Case{"victory", BattleBanner::Victory, true}, Case{"defeat", BattleBanner::Lose, true},
          Case{"round after a result", BattleBanner::Start, false}}) {
        SCOPED_TRACE(name);
        Show(type);
        app.RunFor(0.6);
        EXPECT_EQ(endCount, 0);
        EXPECT_EQ(group.Alpha(), 1);

        app.RunFor(2.5);
        EXPECT_EQ(endCount, 1);
        // The banner of a result stays behind the result popup.
        EXPECT_EQ(group.BlocksRaycasts(), stays);
    }
}

TEST_F(BattleBanners, TapSkipsBannerOnce) {
    constexpr Vector2 anywhere(10, 10);
    host::Finger finger;
    for (const auto type : {BattleBanner::Start, BattleBanner::Victory, BattleBanner::Start}) {
        Show(type);
        app.RunFor(0.5);
        finger.Press(anywhere);
        EXPECT_EQ(endCount, 1);

        finger.Release();
        app.RunFor(2.5);
        EXPECT_EQ(endCount, 1) << "the skipped animation has ended again";
    }
}

/// A fixture with the HP bar of a single creature.
struct SingleHpBar : BattleStageTest {
    void ShowCreature(float fullHp) {
        constexpr bool isVisible = true;
        constexpr int32_t anySpecies = 1;
        bar.Init(fullHp, isVisible, anySpecies);
    }
    /// Returns the HP shown in each of the next frames. A frame takes an eighth of a second.
    std::vector<float> GetHpInNextFrames(int frameCount) {
        std::vector<float> hp;
        for (int i = 0; i < frameCount; ++i) {
            app.AdvanceFrame(0.125);
            hp.push_back(bar.CurrentHP());
        }
        return hp;
    }

    const Node& node = host::CreateFromTemplate("Pieces/fighter", &canvas);
    CharStateDisplay& bar = *node.Get<CharStateDisplay>();
};

TEST_F(SingleHpBar, AddsUpDamageDuringAnimation) {
    // The bar would take 1.5 seconds to become empty, so it moves by 25 HP per frame.
    ShowCreature(300);
    bar.ChangeHp_ByDamage(100);
    EXPECT_THAT(GetHpInNextFrames(2), ElementsAre(275, 250));

    bar.ChangeHp_ByDamage(50);
    EXPECT_THAT(GetHpInNextFrames(5), ElementsAre(225, 200, 175, 150, 150));
}

TEST_F(SingleHpBar, StopsAnimationForNewCreature) {
    ShowCreature(300);
    bar.ChangeHp_ByDamage(300);
    ShowCreature(200);
    EXPECT_THAT(GetHpInNextFrames(2), ElementsAre(200, 200));
}

TEST_F(SingleHpBar, IgnoresDamageWhileHidden) {
    ShowCreature(200);
    bar.SetActive(false);
    bar.ChangeHp_ByDamage(50);
    EXPECT_THAT(GetHpInNextFrames(2), ElementsAre(200, 200));
}

TEST_F(SingleHpBar, IsFullIfCreatureHasNoHp) {
    ShowCreature(0);
    bar.ChangeHp_ByDamage(10);
    EXPECT_THAT(GetHpInNextFrames(1), ElementsAre(0));
    EXPECT_EQ(node.Find("hpBG/hpBar")->Get<host::Image>()->FillAmount(), 1);
}

/// A fixture with the buff icons of a creature. Each icon has a number.
struct BuffIcons : SingleHpBar {
    BuffIcons() { ShowCreature(300); }
    void EndBuff(const BattleDisplayBuff& buff) const {
        bar.CharacterAddBuffOrUpdate({.skillTypeId = buff.skillTypeId});
    }
    std::string GetNumber() const {
        return icons.Find("Containner/txtLv")->Get<host::Text>()->GetText();
    }

    static constexpr BattleDisplayBuff poison{.skillTypeId = 7, .duration = 3, .level = 1};
    static constexpr BattleDisplayBuff shield{.skillTypeId = 17, .duration = 3, .level = 1};
    static constexpr BattleDisplayBuff weakness{.skillTypeId = 33, .duration = 5, .level = -2};
    const Node& icons = *node.Find("Buff");
};

TEST_F(BuffIcons, PoisonIsShownSeparately) {
    bar.CharacterAddBuffOrUpdate(poison);
    EXPECT_TRUE(node.Find("BuffStatus")->IsActive());
    EXPECT_FALSE(icons.IsActive());
}

TEST_F(BuffIcons, IconsAlternateIfThereAreSeveral) {
    bar.CharacterAddBuffOrUpdate(shield);
    app.RunFor(3);
    EXPECT_EQ(GetNumber(), "3") << "the duration of the shield";
    EXPECT_EQ(icons.Find("Containner")->Get<host::CanvasGroup>()->Alpha(), 1)
        << "a single icon stays visible";

    bar.CharacterAddBuffOrUpdate(weakness);
    constexpr double fade = 1;
    app.RunFor(fade + 0.5);
    EXPECT_EQ(GetNumber(), "2") << "the level of the weakness";

    EndBuff(weakness);
    EXPECT_EQ(GetNumber(), "3") << "only the shield is left";
    EndBuff(shield);
    EXPECT_FALSE(icons.IsActive());
}

/// A fixture with the HP bars of a battle.
struct HpBars : BattleStageTest {
    HpBars() {
        Node& hud = host::CreateFromTemplate("UILayer/BattleHUD", &canvas);
        gui = hud.Get<CharacterGUI>();
        arena.AddCreature(Player);
        for (int i = 0; i < 2; ++i) arena.AddCreature(Enemy);
    }
    Battle& StartBattle() {
        display.gui = gui;
        game.Init(arena.setup, {stage, display, services});
        gui->Init(game);
        Battle& battle = game.GetBattle();
        for (const auto* const team : battle.Teams()) {
            for (const ZeqCharacter* const character : team->AllCharacters())
                gui->InitStateDisplay(*character, character->HP());
        }
        gui->ShowAllCharState(true);
        gui->SetActiveAllCharState();
        return battle;
    }
    void PlayToInput() {
        for (int i = 0; i < 100 && game.CurrentGameState() != MainGameMgr::GameState::Input; ++i) {
            ticks.RunDue();
            app.AdvanceFrame();
        }
    }
    void TapBar(const ZeqCharacter& character) const {
        host::Finger().Tap(gui->GetDisplay(character).GetNode());
    }
    /// Whether the creature is marked as the player's target.
    bool IsMarked(const ZeqCharacter& character) const {
        return gui->GetDisplay(character).GetNode().Find("imgSelecting")->IsActive();
    }

    struct Display : HeadlessUI {
        using HeadlessUI::HeadlessUI;
        void UpdateSelectTarget(ZeqCharacter* character) override {
            gui->UpdateSelectTarget(character);
        }
        void InitStateDisplay(ZeqCharacter& character, float hp) override {
            gui->InitStateDisplay(character, hp);
        }
        void RemoveCharState(ZeqCharacter& character) override { gui->RemoveCharState(character); }
        CharacterGUI* gui = nullptr;
    };

    static constexpr float fullHp = 100;

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    Display display{ticks};
    HeadlessServices services;
    Arena arena;
    CharacterGUI* gui;
    MainGameMgr& game = MainGameMgr::Instance();
};

TEST_F(HpBars, DefeatedCreaturesHaveNoBuffs) {
    for (const auto* const team : StartBattle().Teams()) {
        ZeqCharacter& character = *team->AllCharacters()[0];
        const Node& buffs = *gui->GetDisplay(character).GetNode().Find("Buff");
        gui->AddOrUpdateBuffDisplay(character, BuffIcons::shield);
        EXPECT_TRUE(buffs.IsActive());

        // The rules complete a step before it is shown. This one defeats the creature and renews
        // its shield.
        character.OnHurt(fullHp);
        gui->ChangeHpBarValue(character, fullHp);
        gui->AddOrUpdateBuffDisplay(character, BuffIcons::shield);
        EXPECT_FALSE(buffs.IsActive());
    }
}

TEST_F(HpBars, RevivalRefillsBarWhenItIsShown) {
    for (const auto* const team : StartBattle().Teams()) {
        ZeqCharacter& character = *team->AllCharacters()[0];
        const CharStateDisplay& bar = gui->GetDisplay(character);
        character.OnHurt(fullHp);
        gui->ChangeHpBarValue(character, fullHp);
        app.RunFor(2);
        EXPECT_EQ(bar.CurrentHP(), 0);

        constexpr float revivedHp = 50;
        character.OnResurrect(revivedHp);
        EXPECT_EQ(bar.CurrentHP(), 0) << "the revival isn't shown yet";
        gui->ChangeHpBarValue(character, -revivedHp);
        app.RunFor(2);
        EXPECT_EQ(bar.CurrentHP(), revivedHp);
    }
}

TEST_F(HpBars, TappingEnemyBarSelectsTarget) {
    Battle& battle = StartBattle();
    PlayToInput();
    const ZeqCharacter& first = *battle.enemyTeam.AllCharacters()[0];
    const ZeqCharacter& second = *battle.enemyTeam.AllCharacters()[1];
    TapBar(second);
    EXPECT_TRUE(IsMarked(second));
    EXPECT_EQ(battle.selfTeam.GetTarget(), &second);

    TapBar(first);
    EXPECT_TRUE(IsMarked(first));
    EXPECT_FALSE(IsMarked(second));

    TapBar(first);
    EXPECT_FALSE(IsMarked(first)) << "another tap cancels the selection";
}

TEST_F(HpBars, TargetsCannotBeSelectedBeforeInput) {
    const ZeqCharacter& enemy = *StartBattle().enemyTeam.AllCharacters()[1];
    TapBar(enemy);
    EXPECT_FALSE(IsMarked(enemy));
}

TEST_F(HpBars, RemovedBarTakesUpLessSpace) {
    using Slot = Def::MainGameTeamLocator;
    Battle& battle = StartBattle();
    const auto getX = [&](Slot slot) {
        const Node& bar = gui->GetDisplay(Enemy, slot).GetNode();
        return host::RectTransform::Of(&bar)->AnchoredPosition().x;
    };
    const auto getDistance = [&] { return getX(Slot::Mid) - getX(Slot::Left); };
    ZeqCharacter* const character = battle.enemyTeam.GetCharacterByPos(Slot::Mid);
    ASSERT_TRUE(character);
    const float initialDistance = getDistance();

    gui->RemoveCharState(*character);
    EXPECT_LT(getDistance(), initialDistance);

    gui->InitStateDisplay(*character, character->HP());
    EXPECT_EQ(getDistance(), initialDistance);
}

TEST_F(HpBars, BossHasItsOwnBar) {
    arena.setup.enemyData.resize(1);
    arena.setup.enemyData[0].isBoss = true;
    Battle& battle = StartBattle();
    const CharStateDisplay& bar = gui->GetDisplay(*battle.enemyTeam.AllCharacters()[0]);
    EXPECT_EQ(bar.GetNode().Name(), "Boss");
    EXPECT_TRUE(bar.GetNode().IsActive());
    EXPECT_FALSE(gui->GetDisplay(Enemy, Def::MainGameTeamLocator::Mid).GetNode().IsActive());
}

/// A fixture with the numbers that attacks and heals show above a creature.
struct DamageNumbers : BattleStageTest {
    static constexpr bool hit = true, missed = false;

    DamageNumbers() {
        cameras->PlayGameNormalClip();
        app.AdvanceFrame();
        app.AdvanceFrame();
    }
    /// Shows the result of an attack or, if `damage` is negative, of a heal.
    void Show(float damage, bool isHit, const host::ModelRenderer* creature = nullptr) {
        constexpr bool isCritical = false;
        layer.ShowDamage({damage, isCritical, isHit}, creaturePosition, creature);
    }
    /// Returns a number by its order of appearance. The layer's first child is their template.
    Node& GetNumber(int i) const { return layer.GetNode().Child(i + 1); }
    Vector2 WorldToScreen(Vector3 point) const { return cameras->MainCam().WorldToScreen(point); }

    const Vector3 creaturePosition{0, 1, 0};
    BattleDamageGUI& layer =
        *host::CreateFromTemplate("Prefab/Battle/BattleDamageGUI", &canvas).Get<BattleDamageGUI>();
};

TEST_F(DamageNumbers, HaveLimitedSize) {
    Show(250, hit);
    const auto& text = *GetNumber(0).Find("txt")->Get<host::Text>();
    EXPECT_EQ(text.GetText(), "250");
    EXPECT_EQ(text.FontSize(), 160) << "the maximum";
}

TEST_F(DamageNumbers, AreGreenForHeals) {
    Show(-35, hit);
    const auto& text = *GetNumber(0).Find("txt")->Get<host::Text>();
    EXPECT_EQ(text.GetText(), "+35");
    EXPECT_EQ(text.FontSize(), 75) << "35 + 40";
    EXPECT_EQ(text.GetColor(), (host::Color{0, 1, 0, 1}));
}

TEST_F(DamageNumbers, AreReplacedByShieldForMisses) {
    Show(0, missed);
    EXPECT_TRUE(GetNumber(0).Find("imgGuard")->IsActive());
    EXPECT_FALSE(GetNumber(0).Find("txt")->IsActive());

    constexpr float directDamage = 15;
    Show(directDamage, missed);
    EXPECT_FALSE(GetNumber(1).Find("imgGuard")->IsActive()) << "direct damage never misses";
    EXPECT_TRUE(GetNumber(1).Find("txt")->IsActive());
}

TEST_F(DamageNumbers, DoNotOverlap) {
    Show(250, hit);
    Show(-35, hit);
    Show(0, missed);
    const auto getBounds = [&](int i) {
        return GetNumber(i).Get<DamageTextDisplay>()->GetBounds().value();
    };
    for (const auto [first, second] : {std::pair(0, 1), std::pair(0, 2), std::pair(1, 2)}) {
        EXPECT_LE(getBounds(first).Intersect(getBounds(second)).Width(), 1)
            << "numbers " << first << " and " << second;
    }
}

TEST_F(DamageNumbers, AppearAboveCreature) {
    Show(250, hit);
    app.RunFor(0.3);
    const Vector2 position = host::Finger::GetCenter(GetNumber(0));
    EXPECT_NEAR(position.x, WorldToScreen(creaturePosition).x, 1);
    EXPECT_GT(position.y, WorldToScreen(creaturePosition).y);
}

TEST_F(DamageNumbers, FollowCameraThatMovesLateInFrame) {
    Show(250, hit);
    const auto subscription = app.Subscribe(host::FramePhase::Animators, [&] {
        cameras->MainCam().GetNode().transform.SetPosition({1, 0, 0});
    });
    app.AdvanceFrame();
    EXPECT_NEAR(host::Finger::GetCenter(GetNumber(0)).x, WorldToScreen(creaturePosition).x, 1);
}

TEST_F(DamageNumbers, FollowCreatureUntilItIsHidden) {
    Node& creature = host::CreateNode<host::ModelRenderer>("Creature");
    auto& renderer = *creature.Get<host::ModelRenderer>();
    Show(2, hit, &renderer);
    const Vector3 movement(0, 0, 1);
    creature.transform.SetPosition(movement);
    app.AdvanceFrame();
    EXPECT_NEAR(host::Finger::GetCenter(GetNumber(0)).x,
                WorldToScreen(creaturePosition + movement).x, 1);
    EXPECT_EQ(GetNumber(0).transform.Scale().x, 1);

    renderer.opacity = 0;
    app.AdvanceFrame();
    EXPECT_EQ(GetNumber(0).transform.Scale().x, 0);
}

TEST_F(DamageNumbers, AreReusedAfterFading) {
    Show(250, hit);
    app.RunFor(1.3);
    EXPECT_FALSE(GetNumber(0).IsActive());

    Show(1, hit);
    EXPECT_TRUE(GetNumber(0).IsActive());
    EXPECT_EQ(layer.GetNode().ChildCount(), 2) << "the template and a single number";
}

}  // namespace
}  // namespace ruvo
