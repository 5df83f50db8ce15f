#include <gmock/gmock.h>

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
#include "host/Random.h"
#include "host/device/Input.h"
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

    CameraMotionMgr* cameras;
};

TEST_F(BattleStageTest, OpeningShotShowsBothTeams) {
    std::vector<Def::TeamSide> ready;
    const auto subscription =
        cameras->OnGameInReadyStatus.Subscribe([&](Def::TeamSide side) { ready.push_back(side); });
    int endCount = 0;
    cameras->PlayGameStartClip([&] { ++endCount; });
    app.AdvanceFrame();
    // Another call restarts the fly-over and replaces the callback.
    cameras->PlayGameStartClip([&] { ++endCount; });
    app.RunFor(6);
    EXPECT_EQ(endCount, 1);
    EXPECT_THAT(ready, ElementsAre(Enemy, Player));
    EXPECT_EQ(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Normal);
}

TEST_F(BattleStageTest, CameraEasesTowardsAttack) {
    cameras->PlayGameNormalClip();
    app.RunFor(0.1);
    const Vector3 initialPosition = GetCameraPosition();
    // No row matches a clip without attackers. It uses camera 0, which eases to its target.
    cameras->PlayAttackClip({});
    EXPECT_EQ(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Attack);
    app.AdvanceFrame();
    app.AdvanceFrame();
    const Vector3 targetPosition =
        cameras->CurrentCamClip()->CameraPositionTarget()->transform.WorldPosition();
    EXPECT_LT(glm::distance(GetCameraPosition(), initialPosition),
              glm::distance(targetPosition, initialPosition) / 10);
    app.RunFor(1);
    EXPECT_LT(glm::distance(GetCameraPosition(), targetPosition), 0.01f);
}

TEST_F(BattleStageTest, CameraCanEaseToInactiveClip) {
    cameras->PlayGameNormalClip();
    app.RunFor(0.1);
    const Vector3 initialPosition = GetCameraPosition();
    auto& clip = *cameras->GetNode().GetInChildren<BattleAttackCamClip>();
    const Vector3 targetPosition = clip.CameraPositionTarget()->transform.WorldPosition();
    LerpCamera(*cameras, clip);
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_LT(glm::distance(GetCameraPosition(), initialPosition),
              glm::distance(targetPosition, initialPosition) / 10);
    app.RunFor(1);
    EXPECT_LT(glm::distance(GetCameraPosition(), targetPosition), 0.01f);
    EXPECT_FALSE(clip.IsPlaying());
}

TEST_F(BattleStageTest, CameraSwayIsIndependentOfFrameRate) {
    cameras->PlayGameNormalClip();
    const auto& clip = cameras->GetNode().GetInChildren<NormalCamClip>()->GetNode().transform;
    const auto measureSway = [&](double frame) {
        const auto playTo = [&](float degrees) {
            double seconds = 0;
            for (; std::abs(clip.EulerAngles().y - degrees) > 0.01f && seconds < 9;
                 seconds += frame) {
                app.AdvanceFrame(frame);
            }
            return seconds;
        };
        playTo(85);
        return playTo(95);
    };
    EXPECT_NEAR(measureSway(1.0 / 30), measureSway(1.0 / 240), 0.1);
}

TEST_F(BattleStageTest, CameraShakeEndsAndRespectsPause) {
    const auto& cameraRig = cameras->MainCam().GetNode().Parent()->transform;
    const host::Quaternion level{1, 0, 0, 0};
    for (const int32_t none : {0, -1, 99}) cameras->PlayShakeCam(none);
    app.AdvanceFrame();
    EXPECT_EQ(cameraRig.Rotation(), level);
    cameras->PlayShakeCam(2);
    app.RunFor(0.1);
    const host::Quaternion tilted = cameraRig.Rotation();
    EXPECT_NE(tilted, level);
    Service<host::Clock>().SetTimeScale(0);
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(cameraRig.Rotation(), tilted);
    Service<host::Clock>().SetTimeScale(1);
    app.RunFor(0.5);
    EXPECT_EQ(cameraRig.Rotation(), level);
}

TEST_F(BattleStageTest, OnlyOneStageIsActive) {
    auto& mgr = MainGameBackgroundMgr::Instance();
    mgr.Init(77);
    const Node& stage = mgr.GetCurrentEnv()->GetNode();
    mgr.ActiveUltraEnv(0, {});
    EXPECT_FALSE(mgr.GetUltraEnv());
    mgr.ActiveUltraEnv(2, {1, 0, 2});
    EXPECT_EQ(mgr.GetUltraEnv()->GetNode().Find("character_stage")->transform.WorldPosition(),
              Vector3(1, 0, 2));
    app.RunFor(0.3);
    const Node& ultra = mgr.GetUltraEnv()->GetNode();
    EXPECT_TRUE(ultra.IsActive() && !stage.IsActive());
    mgr.DeactiveCurrentUltraEnv();
    app.RunFor(0.3);
    EXPECT_TRUE(stage.IsActive() && !ultra.IsActive());
    EXPECT_FALSE(mgr.GetUltraEnv());
}

TEST_F(BattleStageTest, RiverBanksScrollEndlessly) {
    auto& mgr = MainGameBackgroundMgr::Instance();
    mgr.Init(19);
    const auto banks = mgr.GetCurrentEnv()->GetNode().GetAllInChildren<BattleEnv19Side>();
    ASSERT_EQ(banks.size(), 2u);
    for (int i = 0; i < 30; ++i) {
        app.RunFor(3);
        for (const BattleEnv19Side* const bank : banks) {
            const auto getX = [](const BattleEnv19Template* prop) {
                return prop->GetNode().transform.Position().x;
            };
            const auto& props = bank->Objects();
            EXPECT_GE(getX(props.back()), 0);
            for (std::size_t next = 1; next < props.size(); ++next) {
                EXPECT_NEAR(getX(props[next]) - getX(props[next - 1]), bank->ObjDistance(), 0.01f);
            }
        }
    }
}

TEST_F(BattleStageTest, BannerReportsItsEnd) {
    const Node& node = host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &canvas);
    auto& banner = *node.Get<GameStartAnimation>();
    const auto& group = *node.Get<host::CanvasGroup>();
    for (const auto type : {BattleBanner::Start, BattleBanner::Draw, BattleBanner::Victory,
                            BattleBanner::Lose, BattleBanner::Start}) {
        int endCount = 0;
        banner.PlayAnimation(type, 3, [&] { ++endCount; });
        app.RunFor(0.6);
        EXPECT_EQ(endCount, 0);
        EXPECT_EQ(group.Alpha(), 1);
        app.RunFor(2.5);
        EXPECT_EQ(endCount, 1) << static_cast<int>(type);
        // The banner of a result stays behind the result popup.
        EXPECT_EQ(group.BlocksRaycasts(), type != BattleBanner::Start);
    }
}

TEST_F(BattleStageTest, TapSkipsBannerOnce) {
    auto& banner = *host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &canvas)
                        .Get<GameStartAnimation>();
    auto& input = Service<host::Input>();
    for (const auto type : {BattleBanner::Start, BattleBanner::Victory, BattleBanner::Start}) {
        int endCount = 0;
        banner.PlayAnimation(type, 3, [&] { ++endCount; });
        app.RunFor(0.5);
        input.Press({10, 10});
        app.RunFor(0.05);
        EXPECT_EQ(endCount, 1);
        input.Release({10, 10});
        app.RunFor(2.5);
        EXPECT_EQ(endCount, 1);
    }
}

TEST_F(BattleStageTest, EveryDataRowHasItsAssets) {
    const auto& data = Service<StaticDataContainer>();
    const auto hasEffect = [&](int32_t id) {
        const EffectData* const row = data.GetEffectData().Find(id);
        return row && Service<host::Templates>().Exists("Prefab/effect/" + row->effectName);
    };
    for (const RuvoAnimStaticData& row : data.RuvoAnimData()) {
        for (const int32_t curve : row.curveId) {
            const std::size_t points = data.GetMotionPath(curve).size();
            EXPECT_TRUE(curve == 0 || (points >= 4 && points % 3 == 1)) << "way " << curve;
        }
        for (const auto& [event, object] : row.effectList) {
            EXPECT_TRUE(object.objectId == 0 || hasEffect(object.objectId))
                << "effect " << object.objectId << " of " << row.id;
            EXPECT_LT(object.shakeCamType, data.ShakeCamData().Count());
        }
        const bool isRush = row.skillAnimType == Def::SkillAnimType::Rush ||
                            row.skillAnimType == Def::SkillAnimType::RushThrough;
        EXPECT_TRUE(!isRush || !row.loopData.empty()) << row.id << " has no loop data";
    }
    for (const SkillTypeData& row : data.SkillTypeDataList()) {
        EXPECT_TRUE(row.effectID == 0 || hasEffect(row.effectID)) << row.id;
        EXPECT_TRUE(row.icon.empty() || Service<CCSpriteController>().CheckNameExist(row.icon))
            << row.icon;
    }
    for (int32_t count = 1; count <= 6; ++count) {
        ASSERT_TRUE(data.GetBattleCameraData(count)) << count;
        for (const int32_t id : data.GetBattleCameraData(count)->camIDs) {
            EXPECT_TRUE(data.CameraData().Find(id)) << id;
        }
    }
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

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    Display display{ticks};
    HeadlessServices services;
    Arena arena;
    CharacterGUI* gui;
    MainGameMgr& game = MainGameMgr::Instance();
};

TEST_F(HpBars, HpBarAnimatesToFinalValue) {
    const Node& node = host::CreateFromTemplate("Pieces/fighter", &canvas);
    auto& bar = *node.Get<CharStateDisplay>();
    const auto getValuesAfter = [&](int frames) {
        std::vector<float> values;
        while (frames-- > 0) {
            app.AdvanceFrame(0.125);
            values.push_back(bar.CurrentHP());
        }
        return values;
    };
    bar.Init(300, true, 1);
    bar.ChangeHp_ByDamage(100);
    EXPECT_THAT(getValuesAfter(2), ElementsAre(275, 250));
    bar.ChangeHp_ByDamage(50);
    EXPECT_THAT(getValuesAfter(5), ElementsAre(225, 200, 175, 150, 150));
    bar.ChangeHp_ByDamage(1000);
    bar.Init(200, true, 1);
    EXPECT_THAT(getValuesAfter(2), ElementsAre(200, 200))
        << "the previous creature's animation must not continue";
    bar.SetActive(false);
    bar.ChangeHp_ByDamage(50);
    EXPECT_THAT(getValuesAfter(2), ElementsAre(200, 200));
    bar.Init(0, true, 1);
    bar.ChangeHp_ByDamage(10);
    EXPECT_THAT(getValuesAfter(1), ElementsAre(0));
    EXPECT_EQ(node.Find("hpBG/hpBar")->Get<host::Image>()->FillAmount(), 1);
}

TEST_F(HpBars, BuffIconsAlternate) {
    const Node& node = host::CreateFromTemplate("Pieces/fighter", &canvas);
    auto& bar = *node.Get<CharStateDisplay>();
    bar.Init(300, true, 1);
    const Node& row = *node.Find("Buff");
    const auto getDisplayedRounds = [&] {
        return row.Find("Containner/txtLv")->Get<host::Text>()->GetText();
    };
    constexpr int32_t poison = 7, shield = 17, attack = 33;
    bar.CharacterAddBuffOrUpdate({poison, 3, 1});
    EXPECT_TRUE(node.Find("BuffStatus")->IsActive() && !row.IsActive());
    bar.CharacterAddBuffOrUpdate({shield, 3, 1});
    app.RunFor(3);
    EXPECT_EQ(getDisplayedRounds(), "3");
    EXPECT_EQ(row.Find("Containner")->Get<host::CanvasGroup>()->Alpha(), 1);
    bar.CharacterAddBuffOrUpdate({attack, 2, -2});
    app.RunFor(1.5);
    EXPECT_EQ(getDisplayedRounds(), "2");
    bar.CharacterAddBuffOrUpdate({attack, 0, 0});
    EXPECT_EQ(getDisplayedRounds(), "3");
    bar.CharacterAddBuffOrUpdate({shield, 0, 0});
    EXPECT_FALSE(row.IsActive());
}

TEST_F(HpBars, DefeatAndRevivalUpdateHpBar) {
    Battle& battle = StartBattle();
    for (const auto* const team : battle.Teams()) {
        ZeqCharacter& character = *team->AllCharacters()[0];
        const CharStateDisplay& bar = gui->GetDisplay(character);
        const Node& buffs = *bar.GetNode().Find("Buff");
        constexpr int32_t shield = 17;
        gui->AddOrUpdateBuffDisplay(character, {shield, 3, 1});
        EXPECT_TRUE(buffs.IsActive());
        // The rules complete a step before it is shown.
        character.OnHurt(100);
        gui->ChangeHpBarValue(character, 100);
        gui->AddOrUpdateBuffDisplay(character, {shield, 2, 1});
        app.RunFor(2);
        EXPECT_FALSE(buffs.IsActive());
        EXPECT_EQ(bar.CurrentHP(), 0);

        character.OnResurrect(50);
        EXPECT_EQ(bar.CurrentHP(), 0);
        gui->ChangeHpBarValue(character, -50);
        app.RunFor(2);
        EXPECT_EQ(bar.CurrentHP(), 50);
    }
}

TEST_F(HpBars, TappingEnemyBarSelectsTarget) {
    Battle& battle = StartBattle();
    const auto& firstEnemy = *battle.enemyTeam.AllCharacters()[0];
    const auto& second = *battle.enemyTeam.AllCharacters()[1];
    const auto tapBar = [&](const ZeqCharacter& character) {
        host::Finger().Tap(gui->GetDisplay(character).GetNode());
    };
    const auto isMarked = [&](const ZeqCharacter& character) {
        return gui->GetDisplay(character).GetNode().Find("imgSelecting")->IsActive();
    };
    tapBar(second);
    EXPECT_FALSE(isMarked(second)) << "targets can't be selected yet";
    for (int i = 0; i < 100 && game.CurrentGameState() != MainGameMgr::GameState::Input; ++i) {
        ticks.RunDue();
        app.AdvanceFrame();
    }
    tapBar(second);
    EXPECT_TRUE(isMarked(second));
    EXPECT_EQ(battle.selfTeam.GetTarget(), &second);
    tapBar(firstEnemy);
    EXPECT_TRUE(isMarked(firstEnemy) && !isMarked(second));
    tapBar(firstEnemy);
    EXPECT_FALSE(isMarked(firstEnemy));
}

TEST_F(HpBars, BarSpacingAdaptsToNeighbours) {
    Battle& battle = StartBattle();
    const auto middleSlot = Def::MainGameTeamLocator::Mid, left = Def::MainGameTeamLocator::Left;
    const auto distance = [&] {
        const auto x = [&](auto slot) {
            return host::RectTransform::Of(&gui->GetDisplay(Enemy, slot).GetNode())
                ->AnchoredPosition()
                .x;
        };
        return x(middleSlot) - x(left);
    };
    ZeqCharacter* const character = battle.enemyTeam.GetCharacterByPos(middleSlot);
    ASSERT_TRUE(character);
    const float initialDistance = distance();
    gui->RemoveCharState(*character);
    EXPECT_LT(distance(), initialDistance);
    gui->InitStateDisplay(*character, character->HP());
    EXPECT_EQ(distance(), initialDistance);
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

TEST_F(HpBars, DamageNumbersAppearAboveTheirCreature) {
    cameras->PlayGameNormalClip();
    app.AdvanceFrame();
    app.AdvanceFrame();
    auto& layer = BattleDamageGUI::Instance();
    const Vector3 point(0, 1, 0);
    layer.ShowDamage({250, false, true}, point);
    layer.ShowDamage({-35, false, true}, point);
    layer.ShowDamage({0, false, false}, point);
    layer.ShowDamage({15, false, false}, point);
    app.RunFor(0.3);
    const auto number = [&](int i) -> Node& { return layer.GetNode().Child(i + 1); };
    const auto& damageText = *number(0).Find("txt")->Get<host::Text>();
    EXPECT_EQ(damageText.GetText(), "250");
    EXPECT_EQ(damageText.FontSize(), 160);
    const auto& healingText = *number(1).Find("txt")->Get<host::Text>();
    EXPECT_EQ(healingText.GetText(), "+35");
    EXPECT_EQ(healingText.FontSize(), 75);
    EXPECT_EQ(healingText.GetColor(), (host::Color{0, 1, 0, 1}));
    EXPECT_TRUE(number(2).Find("imgGuard")->IsActive() && !number(2).Find("txt")->IsActive());
    EXPECT_TRUE(!number(3).Find("imgGuard")->IsActive() && number(3).Find("txt")->IsActive());
    for (const auto [character, other] : {std::pair(0, 1), std::pair(0, 2), std::pair(1, 2)}) {
        const auto firstBounds = number(character).Get<DamageTextDisplay>()->GetBounds();
        const auto secondBounds = number(other).Get<DamageTextDisplay>()->GetBounds();
        EXPECT_LE(firstBounds->Intersect(*secondBounds).Width(), 1)
            << character << " and " << other;
    }
    const Vector3 creaturePosition = cameras->MainCam().WorldToScreen(point);
    const Vector2 numberPosition = host::RectTransform::Of(&number(0))->LocalToScreen();
    EXPECT_NEAR(numberPosition.x, creaturePosition.x, 1);
    EXPECT_GT(numberPosition.y, creaturePosition.y);

    // The camera may cut to another place late in a frame.
    const auto subscription = app.Subscribe(host::FramePhase::Animators, [&] {
        cameras->MainCam().GetNode().transform.SetPosition({1, 0, 0});
    });
    app.AdvanceFrame();
    EXPECT_NEAR(host::RectTransform::Of(&number(0))->LocalToScreen().x,
                cameras->MainCam().WorldToScreen(point).x, 1);

    app.RunFor(1);
    EXPECT_FALSE(number(0).IsActive());
    layer.ShowDamage({1, false, true}, point);
    EXPECT_TRUE(number(0).IsActive()) << "a faded number is reused";
    EXPECT_EQ(layer.GetNode().ChildCount(), 5);

    auto& creature = host::CreateNode<host::ModelRenderer>("Body");
    layer.ShowDamage({2, false, true}, point, creature.Get<host::ModelRenderer>());
    EXPECT_EQ(number(1).transform.Scale().x, 1);
    const float x = number(1).transform.Position().x;
    creature.transform.SetPosition({0, 0, 1});
    app.AdvanceFrame();
    EXPECT_NE(number(1).transform.Position().x, x) << "the number follows the creature";
    creature.Get<host::ModelRenderer>()->opacity = 0;
    app.AdvanceFrame();
    EXPECT_EQ(number(1).transform.Scale().x, 0) << "hidden creatures have no numbers";
}

}  // namespace
}  // namespace ruvo
