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

/// A fixture with the camera of a battle.
struct BattleStageTest : host::UiTest {
    BattleStageTest() {
        RegisterComponents();
        // Reading the file for each test would take longer than most tests.
        static const Json tables = ReadStaticData();
        Service<StaticDataContainer>().Load(tables);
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
            << "the camera shouldn't jump";
        app.RunFor(1);
        host::ExpectNear(GetCameraPosition(), target);
    }
    /// Waits until the swaying camera reaches this angle, and returns how many seconds that took.
    double SwayTo(float degrees, int frameRate) {
        const auto& view = cameras->GetNode().GetInChildren<NormalCamClip>()->GetNode().transform;
        int frames = 0;
        while (std::abs(view.EulerAngles().y - degrees) > 0.01f &&
               frames < swayTimeout * frameRate) {
            app.AdvanceFrame(1.0 / frameRate);
            ++frames;
        }
        return static_cast<double>(frames) / frameRate;
    }
    /// Returns how far the camera is currently tilted by a shake, in degrees.
    float GetShakeAngle() const {
        const host::Node& shaker = *cameras->MainCam().GetNode().Parent();
        return glm::degrees(glm::angle(shaker.transform.Rotation()));
    }

    /// The maximum duration of the opening shot, in seconds.
    static constexpr double openingShot = 6;
    static constexpr double swayTimeout = 9;
    static constexpr int32_t strongShake = 2;
    /// IDs of stages.
    static constexpr int32_t firstStage = 1, woodStage = 2;

    CameraMotionMgr* cameras;
    MainGameBackgroundMgr& stages = MainGameBackgroundMgr::Instance();
};

TEST_F(BattleStageTest, OpeningShotReadiesEnemiesBeforePlayersTeam) {
    std::vector<std::string> readyTeams;
    const auto subscription = cameras->OnGameInReadyStatus.Subscribe(
        [&](Def::TeamSide side) { readyTeams.emplace_back(side == Enemy ? "enemies" : "player"); });
    cameras->PlayGameStartClip([] {});
    app.RunFor(openingShot);
    EXPECT_THAT(readyTeams, ElementsAre("enemies", "player"));
}

TEST_F(BattleStageTest, OpeningShotEndsInOverview) {
    bool hasEnded = false;
    cameras->PlayGameStartClip([&] { hasEnded = true; });
    EXPECT_NE(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Normal);
    app.RunFor(openingShot);
    EXPECT_TRUE(hasEnded);
    EXPECT_EQ(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Normal);
}

TEST_F(BattleStageTest, RestartedOpeningShotEndsOnce) {
    std::vector<std::string> endedShots;
    cameras->PlayGameStartClip([&] { endedShots.emplace_back("first"); });
    app.AdvanceFrame();
    cameras->PlayGameStartClip([&] { endedShots.emplace_back("second"); });
    app.RunFor(openingShot);
    EXPECT_THAT(endedShots, ElementsAre("second"));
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
    constexpr float leftmost = 85, rightmost = 95;
    SwayTo(leftmost, 30);
    const double seconds = SwayTo(rightmost, 30);
    EXPECT_LT(seconds, swayTimeout) << "the camera should sway";
    SwayTo(leftmost, 240);
    EXPECT_NEAR(SwayTo(rightmost, 240), seconds, 0.1);
}

TEST_F(BattleStageTest, CameraShakeEnds) {
    cameras->PlayShakeCam(strongShake);
    app.RunFor(0.1);
    EXPECT_GT(GetShakeAngle(), 0);
    app.RunFor(0.5);
    EXPECT_EQ(GetShakeAngle(), 0);
}

TEST_F(BattleStageTest, PauseStopsCameraShake) {
    cameras->PlayShakeCam(strongShake);
    app.RunFor(0.1);
    const float angle = GetShakeAngle();
    EXPECT_GT(angle, 0);

    Service<host::Clock>().SetTimeScale(0);
    app.RunFor(1);
    EXPECT_EQ(GetShakeAngle(), angle);
}

TEST_F(BattleStageTest, UnknownCameraShakesAreIgnored) {
    for (const int32_t id : {0, -1, 99}) cameras->PlayShakeCam(id);
    app.AdvanceFrame();
    EXPECT_EQ(GetShakeAngle(), 0);
}

TEST_F(BattleStageTest, UnknownStageIsReplacedByFirstOne) {
    constexpr int32_t unknownStage = 77;
    stages.Init(unknownStage);
    EXPECT_EQ(stages.GetCurrentEnv()->GetNode().Name(), "battleenv_1");
}

TEST_F(BattleStageTest, UltraStageReplacesStageTemporarily) {
    constexpr double fade = 0.3;
    stages.Init(firstStage);
    const Node& stage = stages.GetCurrentEnv()->GetNode();
    stages.ActiveUltraEnv(woodStage, {});
    const Node& ultraStage = stages.GetUltraEnv()->GetNode();
    app.RunFor(fade);
    EXPECT_TRUE(ultraStage.IsActive());
    EXPECT_FALSE(stage.IsActive());

    stages.DeactiveCurrentUltraEnv();
    app.RunFor(fade);
    EXPECT_FALSE(ultraStage.IsActive());
    EXPECT_TRUE(stage.IsActive());
    EXPECT_FALSE(stages.GetUltraEnv());
}

TEST_F(BattleStageTest, UltraStageAppearsAroundAttacker) {
    const Vector3 attackerPosition(1, 0, 2);
    stages.ActiveUltraEnv(woodStage, attackerPosition);
    const Node& podium = *stages.GetUltraEnv()->GetNode().Find("character_stage");
    host::ExpectNear(podium.transform.WorldPosition(), attackerPosition);
}

TEST_F(BattleStageTest, SkillWithoutUltraStageKeepsCurrentStage) {
    constexpr int32_t noStage = 0;
    stages.Init(firstStage);
    stages.ActiveUltraEnv(noStage, {});
    app.RunFor(1);
    EXPECT_FALSE(stages.GetUltraEnv());
    EXPECT_TRUE(stages.GetCurrentEnv()->GetNode().IsActive());
}

/// A fixture with a stage on a river. The props on its banks scroll past the fighters.
struct RiverStage : BattleStageTest {
    RiverStage() {
        constexpr int32_t river = 19;
        stages.Init(river);
        banks = stages.GetCurrentEnv()->GetNode().GetAllInChildren<BattleEnv19Side>();
    }
    static float GetX(const BattleEnv19Template* prop) {
        return prop->GetNode().transform.Position().x;
    }
    std::vector<BattleEnv19Side*> banks;
};

TEST_F(RiverStage, BothBanksMove) {
    ASSERT_EQ(banks.size(), 2u);
    for (const BattleEnv19Side* const bank : banks) {
        const BattleEnv19Template* const prop = bank->Objects().back();
        const float initialX = GetX(prop);
        app.AdvanceFrame();
        EXPECT_LT(GetX(prop), initialX);
    }
}

TEST_F(RiverStage, BanksNeverEnd) {
    for (int i = 0; i < 30; ++i) {
        app.RunFor(3);
        for (const BattleEnv19Side* const bank : banks) {
            EXPECT_GE(GetX(bank->Objects().back()), 0)
                << "the last prop shouldn't have passed the fighters";
        }
    }
}

TEST_F(RiverStage, PropsStayEvenlySpaced) {
    constexpr double untilAllPropsAreNew = 90;
    app.RunFor(untilAllPropsAreNew);
    for (const BattleEnv19Side* const bank : banks) {
        const auto& props = bank->Objects();
        for (std::size_t i = 1; i < props.size(); ++i) {
            EXPECT_NEAR(GetX(props[i]) - GetX(props[i - 1]), bank->ObjDistance(), 0.01f);
        }
    }
}

/// A fixture that checks the references in the game's data.
struct BattleData : host::UiTest {
    BattleData() { LoadGameData(); }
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

TEST_F(BattleData, SkillAnimationsHaveValidReferences) {
    for (const RuvoAnimStaticData& row : data.RuvoAnimData()) {
        SCOPED_TRACE("skill animation " + std::to_string(row.id));
        for (const int32_t curve : row.curveId) EXPECT_TRUE(IsValidCurve(curve)) << curve;
        for (const auto& [event, object] : row.effectList) {
            EXPECT_TRUE(IsValidEffect(object.objectId)) << object.objectId;
            EXPECT_LT(object.shakeCamType, data.ShakeCamData().Count());
        }
    }
}

TEST_F(BattleData, EveryRushHasALoop) {
    using enum Def::SkillAnimType;
    const auto isRush = [](const RuvoAnimStaticData& row) {
        return row.skillAnimType == Rush || row.skillAnimType == RushThrough;
    };
    for (const RuvoAnimStaticData& rush : data.RuvoAnimData() | std::views::filter(isRush)) {
        EXPECT_FALSE(rush.loopData.empty()) << "skill animation " << rush.id;
    }
}

TEST_F(BattleData, SkillTypesHaveValidReferences) {
    for (const SkillTypeData& row : data.SkillTypeDataList()) {
        SCOPED_TRACE("skill type " + std::to_string(row.id));
        EXPECT_TRUE(IsValidEffect(row.effectID)) << row.effectID;
        EXPECT_TRUE(row.icon.empty() || Service<CCSpriteController>().CheckNameExist(row.icon))
            << row.icon;
    }
}

TEST_F(BattleData, CamerasExistForAnyNumberOfAttackers) {
    constexpr int32_t maxAttackers = 6;
    for (int32_t attackerCount = 1; attackerCount <= maxAttackers; ++attackerCount) {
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
        endCount = 0;
        constexpr int32_t round = 3;
        banner.PlayAnimation(type, round, [this] { ++endCount; });
    }

    /// The times until the banner is visible and until its animation ends, in seconds.
    static constexpr double fadeIn = 0.6, animation = 2.5;
    const Node& node = host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &canvas);
    const host::CanvasGroup& group = *node.Get<host::CanvasGroup>();
    GameStartAnimation& banner = *node.Get<GameStartAnimation>();
    /// How often the end of the current banner has been reported.
    int endCount = 0;
};

TEST_F(BattleBanners, RoundBannerDisappearsAtItsEnd) {
    Show(BattleBanner::Start);
    app.RunFor(fadeIn);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_EQ(endCount, 0);
    app.RunFor(animation);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_EQ(endCount, 1);
}

TEST_F(BattleBanners, RoundBannerDisappearsEvenAfterResult) {
    Show(BattleBanner::Victory);
    app.RunFor(animation);
    Show(BattleBanner::Start);
    app.RunFor(fadeIn + animation);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_FALSE(group.BlocksRaycasts());
}

TEST_F(BattleBanners, ResultStaysVisibleAfterItsEnd) {
    for (const auto& [name, type] :
         {std::pair("draw", BattleBanner::Draw), std::pair("victory", BattleBanner::Victory),
          std::pair("defeat", BattleBanner::Lose)}) {
        SCOPED_TRACE(name);
        Show(type);
        app.RunFor(fadeIn);
        EXPECT_EQ(endCount, 0);
        app.RunFor(animation);
        EXPECT_EQ(endCount, 1);
        EXPECT_EQ(group.Alpha(), 1);
        EXPECT_TRUE(group.BlocksRaycasts());
    }
}

TEST_F(BattleBanners, TapEndsBannerEarly) {
    constexpr Vector2 anywhere(10, 10);
    host::Finger finger;
    for (const auto& [name, type] :
         {std::pair("round", BattleBanner::Start), std::pair("result", BattleBanner::Victory),
          std::pair("round after a result", BattleBanner::Start)}) {
        SCOPED_TRACE(name);
        Show(type);
        app.RunFor(fadeIn);
        finger.Press(anywhere);
        EXPECT_EQ(endCount, 1);

        finger.Release();
        app.RunFor(animation);
        EXPECT_EQ(endCount, 1) << "the skipped animation shouldn't end again";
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
    // A full bar takes 1.5 seconds to become empty, which is 12 frames of 25 HP each.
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

TEST_F(BuffIcons, SingleIconStaysVisible) {
    bar.CharacterAddBuffOrUpdate(shield);
    app.RunFor(3);
    EXPECT_EQ(icons.Find("Containner")->Get<host::CanvasGroup>()->Alpha(), 1);
}

TEST_F(BuffIcons, SeveralIconsAlternate) {
    bar.CharacterAddBuffOrUpdate(shield);
    bar.CharacterAddBuffOrUpdate(weakness);
    EXPECT_EQ(GetNumber(), "3") << "the duration of the shield";
    constexpr double fadeInAndOut = 2;
    app.RunFor(fadeInAndOut + 0.5);
    EXPECT_EQ(GetNumber(), "2") << "the level of the weakness";
}

TEST_F(BuffIcons, DisappearWhenBuffsEnd) {
    bar.CharacterAddBuffOrUpdate(weakness);
    bar.CharacterAddBuffOrUpdate(shield);
    EndBuff(weakness);
    EXPECT_EQ(GetNumber(), "3") << "only the shield should be left";
    EndBuff(shield);
    EXPECT_FALSE(icons.IsActive());
}

TEST_F(BuffIcons, RemainingIconIsShownWhenDisplayedBuffEnds) {
    bar.CharacterAddBuffOrUpdate(shield);
    bar.CharacterAddBuffOrUpdate(weakness);
    constexpr double fadeInAndOut = 2;
    app.RunFor(fadeInAndOut + 0.5);
    EXPECT_EQ(GetNumber(), "2") << "the level of the weakness";
    EndBuff(weakness);
    EXPECT_EQ(GetNumber(), "3") << "the duration of the shield";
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
    /// Shows that the creature loses HP. The rules have already changed them.
    void ShowDamage(ZeqCharacter& character, float hp) {
        gui->ChangeHpBarValue(character, hp);
        app.RunFor(2);
    }
    void ShowHeal(ZeqCharacter& character, float hp) { ShowDamage(character, -hp); }
    void TapBar(const ZeqCharacter& character) const {
        host::Finger().Tap(gui->GetDisplay(character).GetNode());
    }
    /// Returns the distance between the bars of two enemies.
    float GetDistance(Def::MainGameTeamLocator left, Def::MainGameTeamLocator right) const {
        const auto getX = [&](Def::MainGameTeamLocator position) {
            const Node& bar = gui->GetDisplay(Enemy, position).GetNode();
            return host::RectTransform::Of(&bar)->AnchoredPosition().x;
        };
        return getX(right) - getX(left);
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
        ShowDamage(character, fullHp);
        EXPECT_EQ(bar.CurrentHP(), 0);

        constexpr float revivedHp = 50;
        character.OnResurrect(revivedHp);
        EXPECT_EQ(bar.CurrentHP(), 0) << "it should stay empty until the revival is shown";
        ShowHeal(character, revivedHp);
        EXPECT_EQ(bar.CurrentHP(), revivedHp);
    }
}

TEST_F(HpBars, TappingEnemyBarSelectsTarget) {
    Battle& battle = StartBattle();
    PlayToInput();
    const ZeqCharacter& first = *battle.enemyTeam.AllCharacters()[0];
    const ZeqCharacter& second = *battle.enemyTeam.AllCharacters()[1];
    TapBar(second);
    EXPECT_EQ(battle.selfTeam.GetTarget(), &second);
    EXPECT_TRUE(IsMarked(second));

    TapBar(first);
    EXPECT_EQ(battle.selfTeam.GetTarget(), &first);
    EXPECT_TRUE(IsMarked(first));
    EXPECT_FALSE(IsMarked(second));
}

TEST_F(HpBars, TappingTargetAgainCancelsSelection) {
    const ZeqCharacter& enemy = *StartBattle().enemyTeam.AllCharacters()[0];
    PlayToInput();
    TapBar(enemy);
    EXPECT_TRUE(IsMarked(enemy));
    TapBar(enemy);
    EXPECT_FALSE(IsMarked(enemy));
}

TEST_F(HpBars, TargetsCannotBeSelectedBeforeInput) {
    const ZeqCharacter& enemy = *StartBattle().enemyTeam.AllCharacters()[1];
    TapBar(enemy);
    EXPECT_FALSE(IsMarked(enemy));
}

TEST_F(HpBars, RemovedBarTakesUpLessSpace) {
    using enum Def::MainGameTeamLocator;
    ZeqCharacter* const character = StartBattle().enemyTeam.GetCharacterByPos(Mid);
    ASSERT_TRUE(character);
    const float initialDistance = GetDistance(Left, Mid);
    gui->RemoveCharState(*character);
    EXPECT_LT(GetDistance(Left, Mid), initialDistance);
    gui->InitStateDisplay(*character, character->HP());
    EXPECT_EQ(GetDistance(Left, Mid), initialDistance);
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
    DamageNumbers() {
        cameras->PlayGameNormalClip();
        app.AdvanceFrame();
        app.AdvanceFrame();
    }
    void ShowHit(float damage, const host::ModelRenderer* creature = nullptr) {
        layer.ShowDamage({damage, isCritical, true}, creaturePosition, creature);
    }
    void ShowHeal(float hp) { ShowHit(-hp); }
    void ShowMiss() { ShowDirectDamage(0); }
    /// Shows damage without an attack. It never misses, so it isn't marked as a hit.
    void ShowDirectDamage(float damage) {
        layer.ShowDamage({damage, isCritical, false}, creaturePosition, nullptr);
    }
    /// Returns a number by its order of appearance. The layer's first child is their template.
    Node& GetNumber(int i) const { return layer.GetNode().Child(i + 1); }
    const host::Text& GetText(int i) const { return *GetNumber(i).Find("txt")->Get<host::Text>(); }
    Vector2 WorldToScreen(Vector3 point) const { return cameras->MainCam().WorldToScreen(point); }

    static constexpr bool isCritical = false;
    const Vector3 creaturePosition{0, 1, 0};
    BattleDamageGUI& layer =
        *host::CreateFromTemplate("Prefab/Battle/BattleDamageGUI", &canvas).Get<BattleDamageGUI>();
};

TEST_F(DamageNumbers, GrowWithAmount) {
    constexpr int minSize = 40, maxSize = 160;
    ShowHit(20);
    ShowHeal(35);
    ShowHit(250);
    EXPECT_EQ(GetText(0).FontSize(), minSize + 20);
    EXPECT_EQ(GetText(1).FontSize(), minSize + 35);
    EXPECT_EQ(GetText(2).FontSize(), maxSize);
}

TEST_F(DamageNumbers, HavePlusSignForHeals) {
    ShowHit(250);
    EXPECT_EQ(GetText(0).GetText(), "250");
    ShowHeal(35);
    EXPECT_EQ(GetText(1).GetText(), "+35");
}

TEST_F(DamageNumbers, AreGreenForHeals) {
    ShowHit(35);
    EXPECT_EQ(GetText(0).GetColor(), host::white);
    ShowHeal(35);
    EXPECT_EQ(GetText(1).GetColor(), (host::Color{0, 1, 0, 1}));
}

TEST_F(DamageNumbers, AreReplacedByShieldForMisses) {
    ShowMiss();
    EXPECT_TRUE(GetNumber(0).Find("imgGuard")->IsActive());
    EXPECT_FALSE(GetText(0).GetNode().IsActive());
}

TEST_F(DamageNumbers, AreShownForDirectDamage) {
    ShowDirectDamage(15);
    EXPECT_FALSE(GetNumber(0).Find("imgGuard")->IsActive());
    EXPECT_TRUE(GetText(0).GetNode().IsActive());
}

TEST_F(DamageNumbers, DoNotOverlap) {
    ShowHit(250);
    ShowHeal(35);
    ShowMiss();
    const auto getBounds = [&](int i) {
        return GetNumber(i).Get<DamageTextDisplay>()->GetBounds().value();
    };
    for (const auto [first, second] : {std::pair(0, 1), std::pair(0, 2), std::pair(1, 2)}) {
        EXPECT_LE(getBounds(first).Intersect(getBounds(second)).Width(), 1)
            << "numbers " << first << " and " << second;
    }
}

TEST_F(DamageNumbers, AppearAboveCreature) {
    ShowHit(250);
    app.RunFor(0.3);
    const Vector2 position = host::Finger::GetCenter(GetNumber(0));
    EXPECT_NEAR(position.x, WorldToScreen(creaturePosition).x, 1);
    EXPECT_GT(position.y, WorldToScreen(creaturePosition).y);
}

TEST_F(DamageNumbers, FollowCameraThatMovesLateInFrame) {
    ShowHit(250);
    const auto subscription = app.Subscribe(host::FramePhase::Animators, [&] {
        cameras->MainCam().GetNode().transform.SetPosition({1, 0, 0});
    });
    app.AdvanceFrame();
    EXPECT_NEAR(host::Finger::GetCenter(GetNumber(0)).x, WorldToScreen(creaturePosition).x, 1);
}

TEST_F(DamageNumbers, FollowCreature) {
    Node& creature = host::CreateNode<host::ModelRenderer>("Creature");
    creature.transform.SetPosition(creaturePosition);
    ShowHit(2, creature.Get<host::ModelRenderer>());
    // The camera looks along the x axis.
    const Vector3 newPosition = creaturePosition + Vector3(0, 0, 1);
    ASSERT_GT(std::abs(WorldToScreen(newPosition).x - WorldToScreen(creaturePosition).x), 10);
    creature.transform.SetPosition(newPosition);
    app.AdvanceFrame();
    EXPECT_NEAR(host::Finger::GetCenter(GetNumber(0)).x, WorldToScreen(newPosition).x, 1);
}

TEST_F(DamageNumbers, AreHiddenWithCreature) {
    auto& creature = *host::CreateNode<host::ModelRenderer>("Creature").Get<host::ModelRenderer>();
    ShowHit(2, &creature);
    app.AdvanceFrame();
    EXPECT_EQ(GetNumber(0).transform.Scale().x, 1);

    creature.opacity = 0;
    app.AdvanceFrame();
    EXPECT_EQ(GetNumber(0).transform.Scale().x, 0);
}

TEST_F(DamageNumbers, AreReusedAfterFading) {
    ShowHit(250);
    app.RunFor(1.3);
    EXPECT_FALSE(GetNumber(0).IsActive());

    ShowHit(1);
    EXPECT_TRUE(GetNumber(0).IsActive());
    EXPECT_EQ(layer.GetNode().ChildCount(), 2)
        << "there should be one number, besides the template";
}

}  // namespace
}  // namespace ruvo
