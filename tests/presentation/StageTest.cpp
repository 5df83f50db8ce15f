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

struct Stage : host::Interface {
    Stage() {
        RegisterComponents();
        LoadGameData();
        cameras = host::CreateFromTemplate("Prefab/Battle/BattleCamera").Get<CameraMotionMgr>();
    }
    Vector3 Eye() const { return cameras->MainCam().GetNode().transform.WorldPosition(); }

    CameraMotionMgr* cameras;
};

TEST_F(Stage, OpeningShotShowsBothTeams) {
    std::vector<Def::TeamSide> ready;
    const auto heard =
        cameras->OnGameInReadyStatus.Subscribe([&](Def::TeamSide side) { ready.push_back(side); });
    int ends = 0;
    cameras->PlayGameStartClip([&] { ++ends; });
    app.AdvanceFrame();
    // Another call restarts the fly-over and replaces the callback.
    cameras->PlayGameStartClip([&] { ++ends; });
    app.RunFor(6);
    EXPECT_EQ(ends, 1);
    EXPECT_THAT(ready, ElementsAre(Enemy, Player));
    EXPECT_EQ(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Normal);
}

TEST_F(Stage, CameraEasesToAnAttack) {
    cameras->PlayGameNormalClip();
    app.RunFor(0.1);
    const Vector3 before = Eye();
    // No row matches a clip without attackers. It uses camera 0, which eases to its target.
    cameras->PlayAttackClip({});
    EXPECT_EQ(cameras->CurrentCamClip()->ClipType(), Def::CameraMotionType::Attack);
    app.AdvanceFrame();
    app.AdvanceFrame();
    const Vector3 goal =
        cameras->CurrentCamClip()->CameraPositionTarget()->transform.WorldPosition();
    EXPECT_LT(glm::distance(Eye(), before), glm::distance(goal, before) / 10);
    app.RunFor(1);
    EXPECT_LT(glm::distance(Eye(), goal), 0.01f);
}

TEST_F(Stage, CameraCanEaseToInactiveClip) {
    cameras->PlayGameNormalClip();
    app.RunFor(0.1);
    const Vector3 before = Eye();
    auto& clip = *cameras->GetNode().GetInChildren<BattleAttackCamClip>();
    const Vector3 goal = clip.CameraPositionTarget()->transform.WorldPosition();
    LerpCamera(*cameras, clip);
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_LT(glm::distance(Eye(), before), glm::distance(goal, before) / 10);
    app.RunFor(1);
    EXPECT_LT(glm::distance(Eye(), goal), 0.01f);
    EXPECT_FALSE(clip.IsPlaying());
}

TEST_F(Stage, CameraSwayIsIndependentOfFrameRate) {
    cameras->PlayGameNormalClip();
    const auto& clip = cameras->GetNode().GetInChildren<NormalCamClip>()->GetNode().transform;
    const auto sway = [&](double frame) {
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
    EXPECT_NEAR(sway(1.0 / 30), sway(1.0 / 240), 0.1);
}

TEST_F(Stage, CameraShakeEndsAndRespectsPause) {
    const auto& tilt = cameras->MainCam().GetNode().Parent()->transform;
    const host::Quaternion level{1, 0, 0, 0};
    for (const int32_t none : {0, -1, 99}) cameras->PlayShakeCam(none);
    app.AdvanceFrame();
    EXPECT_EQ(tilt.Rotation(), level);
    cameras->PlayShakeCam(2);
    app.RunFor(0.1);
    const host::Quaternion tilted = tilt.Rotation();
    EXPECT_NE(tilted, level);
    Service<host::Clock>().SetTimeScale(0);
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(tilt.Rotation(), tilted);
    Service<host::Clock>().SetTimeScale(1);
    app.RunFor(0.5);
    EXPECT_EQ(tilt.Rotation(), level);
}

TEST_F(Stage, OnlyOneStageIsActive) {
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

TEST_F(Stage, RiverBanksScrollEndlessly) {
    auto& mgr = MainGameBackgroundMgr::Instance();
    mgr.Init(19);
    const auto banks = mgr.GetCurrentEnv()->GetNode().GetAllInChildren<BattleEnv19Side>();
    ASSERT_EQ(banks.size(), 2u);
    for (int i = 0; i < 30; ++i) {
        app.RunFor(3);
        for (const BattleEnv19Side* const bank : banks) {
            const auto placeOf = [](const BattleEnv19Template* prop) {
                return prop->GetNode().transform.Position().x;
            };
            const auto& props = bank->Objects();
            EXPECT_GE(placeOf(props.back()), 0);
            for (std::size_t next = 1; next < props.size(); ++next) {
                EXPECT_NEAR(placeOf(props[next]) - placeOf(props[next - 1]), bank->ObjDistance(),
                            0.01f);
            }
        }
    }
}

TEST_F(Stage, BannerReportsItsEnd) {
    const Node& node = host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &canvas);
    auto& banner = *node.Get<GameStartAnimation>();
    const auto& group = *node.Get<host::CanvasGroup>();
    for (const auto type : {BattleBanner::Start, BattleBanner::Draw, BattleBanner::Victory,
                            BattleBanner::Lose, BattleBanner::Start}) {
        int ends = 0;
        banner.PlayAnimation(type, 3, [&] { ++ends; });
        app.RunFor(0.6);
        EXPECT_EQ(ends, 0);
        EXPECT_EQ(group.Alpha(), 1);
        app.RunFor(2.5);
        EXPECT_EQ(ends, 1) << static_cast<int>(type);
        // The banner of a result stays behind the result popup.
        EXPECT_EQ(group.BlocksRaycasts(), type != BattleBanner::Start);
    }
}

TEST_F(Stage, ATapSkipsABannerOnce) {
    auto& banner = *host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &canvas)
                        .Get<GameStartAnimation>();
    auto& input = Service<host::Input>();
    for (const auto type : {BattleBanner::Start, BattleBanner::Victory, BattleBanner::Start}) {
        int ends = 0;
        banner.PlayAnimation(type, 3, [&] { ++ends; });
        app.RunFor(0.5);
        input.Press({10, 10});
        app.RunFor(0.05);
        EXPECT_EQ(ends, 1);
        input.Release({10, 10});
        app.RunFor(2.5);
        EXPECT_EQ(ends, 1);
    }
}

TEST_F(Stage, EveryDataRowHasItsAssets) {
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
        const bool rushes = row.skillAnimType == Def::SkillAnimType::Rush ||
                            row.skillAnimType == Def::SkillAnimType::RushThrough;
        EXPECT_TRUE(!rushes || !row.loopData.empty()) << row.id << " has no loop data";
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

/// A fixture with the health bars of a battle that waits for the player's input.
struct Bars : Stage {
    Bars() {
        Node& hud = host::CreateFromTemplate("UILayer/BattleHUD", &canvas);
        gui = hud.Get<CharacterGUI>();
        arena.Add(Player);
        for (int i = 0; i < 2; ++i) arena.Add(Enemy);
    }
    Battle& Begin() {
        display.gui = gui;
        game.Init(arena.setup, {stage, display, outside});
        gui->Init(game);
        Battle& battle = game.GetBattle();
        for (const auto* const team : battle.Teams()) {
            for (const ZeqCharacter* const one : team->AllCharacters())
                gui->InitStateDisplay(*one, one->HP());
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
    HeadlessServices outside;
    Arena arena;
    CharacterGUI* gui;
    MainGameMgr& game = MainGameMgr::Instance();
};

TEST_F(Bars, HpBarEasesToTheFinalValue) {
    const Node& node = host::CreateFromTemplate("Pieces/fighter", &canvas);
    auto& bar = *node.Get<CharStateDisplay>();
    const auto after = [&](int frames) {
        std::vector<float> values;
        while (frames-- > 0) {
            app.AdvanceFrame(0.125);
            values.push_back(bar.CurrentHP());
        }
        return values;
    };
    bar.Init(300, true, 1);
    bar.ChangeHp_ByDamage(100);
    EXPECT_THAT(after(2), ElementsAre(275, 250));
    bar.ChangeHp_ByDamage(50);
    EXPECT_THAT(after(5), ElementsAre(225, 200, 175, 150, 150));
    bar.ChangeHp_ByDamage(1000);
    bar.Init(200, true, 1);
    EXPECT_THAT(after(2), ElementsAre(200, 200))
        << "the previous creature's animation must not continue";
    bar.SetActive(false);
    bar.ChangeHp_ByDamage(50);
    EXPECT_THAT(after(2), ElementsAre(200, 200));
    bar.Init(0, true, 1);
    bar.ChangeHp_ByDamage(10);
    EXPECT_THAT(after(1), ElementsAre(0));
    EXPECT_EQ(node.Find("hpBG/hpBar")->Get<host::Image>()->FillAmount(), 1);
}

TEST_F(Bars, BuffIconsAlternate) {
    const Node& node = host::CreateFromTemplate("Pieces/fighter", &canvas);
    auto& bar = *node.Get<CharStateDisplay>();
    bar.Init(300, true, 1);
    const Node& row = *node.Find("Buff");
    const auto shown = [&] { return row.Find("Containner/txtLv")->Get<host::Text>()->GetText(); };
    constexpr int32_t poison = 7, shield = 17, attack = 33;
    bar.CharacterAddBuffOrUpdate({poison, 3, 1});
    EXPECT_TRUE(node.Find("BuffStatus")->IsActive() && !row.IsActive());
    bar.CharacterAddBuffOrUpdate({shield, 3, 1});
    app.RunFor(3);
    EXPECT_EQ(shown(), "3");
    EXPECT_EQ(row.Find("Containner")->Get<host::CanvasGroup>()->Alpha(), 1);
    bar.CharacterAddBuffOrUpdate({attack, 2, -2});
    app.RunFor(1.5);
    EXPECT_EQ(shown(), "2");
    bar.CharacterAddBuffOrUpdate({attack, 0, 0});
    EXPECT_EQ(shown(), "3");
    bar.CharacterAddBuffOrUpdate({shield, 0, 0});
    EXPECT_FALSE(row.IsActive());
}

TEST_F(Bars, DefeatAndRevivalUpdateTheBar) {
    Battle& battle = Begin();
    for (const auto* const team : battle.Teams()) {
        ZeqCharacter& one = *team->AllCharacters()[0];
        const CharStateDisplay& bar = gui->GetDisplay(one);
        const Node& buffs = *bar.GetNode().Find("Buff");
        constexpr int32_t shield = 17;
        gui->AddOrUpdateBuffDisplay(one, {shield, 3, 1});
        EXPECT_TRUE(buffs.IsActive());
        // The rules complete a step before it is shown.
        one.OnHurt(100);
        gui->ChangeHpBarValue(one, 100);
        gui->AddOrUpdateBuffDisplay(one, {shield, 2, 1});
        app.RunFor(2);
        EXPECT_FALSE(buffs.IsActive());
        EXPECT_EQ(bar.CurrentHP(), 0);

        one.OnResurrect(50);
        EXPECT_EQ(bar.CurrentHP(), 0);
        gui->ChangeHpBarValue(one, -50);
        app.RunFor(2);
        EXPECT_EQ(bar.CurrentHP(), 50);
    }
}

TEST_F(Bars, TappingEnemyBarSelectsTarget) {
    Battle& battle = Begin();
    const auto& first = *battle.enemyTeam.AllCharacters()[0];
    const auto& second = *battle.enemyTeam.AllCharacters()[1];
    const auto tap = [&](const ZeqCharacter& character) {
        host::Finger().Tap(gui->GetDisplay(character).GetNode());
    };
    const auto isMarked = [&](const ZeqCharacter& character) {
        return gui->GetDisplay(character).GetNode().Find("imgSelecting")->IsActive();
    };
    tap(second);
    EXPECT_FALSE(isMarked(second)) << "targets can't be selected yet";
    for (int i = 0; i < 100 && game.CurrentGameState() != MainGameMgr::GameState::Input; ++i) {
        ticks.Run();
        app.AdvanceFrame();
    }
    tap(second);
    EXPECT_TRUE(isMarked(second));
    EXPECT_EQ(battle.selfTeam.GetTarget(), &second);
    tap(first);
    EXPECT_TRUE(isMarked(first) && !isMarked(second));
    tap(first);
    EXPECT_FALSE(isMarked(first));
}

TEST_F(Bars, BarSpacingAdaptsToNeighbours) {
    Battle& battle = Begin();
    const auto mid = Def::MainGameTeamLocator::Mid, left = Def::MainGameTeamLocator::Left;
    const auto distance = [&] {
        const auto x = [&](auto slot) {
            return host::RectTransform::Of(&gui->GetDisplay(Enemy, slot).GetNode())
                ->AnchoredPosition()
                .x;
        };
        return x(mid) - x(left);
    };
    ZeqCharacter* const one = battle.enemyTeam.GetCharacterByPos(mid);
    ASSERT_TRUE(one);
    const float wide = distance();
    gui->RemoveCharState(*one);
    EXPECT_LT(distance(), wide);
    gui->InitStateDisplay(*one, one->HP());
    EXPECT_EQ(distance(), wide);
}

TEST_F(Bars, BossHasItsOwnBar) {
    arena.setup.enemyData.resize(1);
    arena.setup.enemyData[0].isBoss = true;
    Battle& battle = Begin();
    const CharStateDisplay& bar = gui->GetDisplay(*battle.enemyTeam.AllCharacters()[0]);
    EXPECT_EQ(bar.GetNode().Name(), "Boss");
    EXPECT_TRUE(bar.GetNode().IsActive());
    EXPECT_FALSE(gui->GetDisplay(Enemy, Def::MainGameTeamLocator::Mid).GetNode().IsActive());
}

TEST_F(Bars, DamageNumbersAppearAboveTheirCreature) {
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
    const auto& hit = *number(0).Find("txt")->Get<host::Text>();
    EXPECT_EQ(hit.GetText(), "250");
    EXPECT_EQ(hit.FontSize(), 160);
    const auto& heal = *number(1).Find("txt")->Get<host::Text>();
    EXPECT_EQ(heal.GetText(), "+35");
    EXPECT_EQ(heal.FontSize(), 75);
    EXPECT_EQ(heal.GetColor(), (host::Color{0, 1, 0, 1}));
    EXPECT_TRUE(number(2).Find("imgGuard")->IsActive() && !number(2).Find("txt")->IsActive());
    EXPECT_TRUE(!number(3).Find("imgGuard")->IsActive() && number(3).Find("txt")->IsActive());
    for (const auto [one, other] : {std::pair(0, 1), std::pair(0, 2), std::pair(1, 2)}) {
        const auto a = number(one).Get<DamageTextDisplay>()->GetBounds();
        const auto b = number(other).Get<DamageTextDisplay>()->GetBounds();
        EXPECT_LE(a->Intersect(*b).Width(), 1) << one << " and " << other;
    }
    const Vector3 seen = cameras->MainCam().ToScreen(point);
    const Vector2 shown = host::RectTransform::Of(&number(0))->ToScreen();
    EXPECT_NEAR(shown.x, seen.x, 1);
    EXPECT_GT(shown.y, seen.y);

    // The camera may cut to another place late in a frame.
    const auto cut = app.Subscribe(host::FramePhase::Animators, [&] {
        cameras->MainCam().GetNode().transform.SetPosition({1, 0, 0});
    });
    app.AdvanceFrame();
    EXPECT_NEAR(host::RectTransform::Of(&number(0))->ToScreen().x,
                cameras->MainCam().ToScreen(point).x, 1);

    app.RunFor(1);
    EXPECT_FALSE(number(0).IsActive());
    layer.ShowDamage({1, false, true}, point);
    EXPECT_TRUE(number(0).IsActive()) << "a faded number is reused";
    EXPECT_EQ(layer.GetNode().ChildCount(), 5);

    auto& body = host::CreateNode<host::ModelRenderer>("Body");
    layer.ShowDamage({2, false, true}, point, body.Get<host::ModelRenderer>());
    EXPECT_EQ(number(1).transform.Scale().x, 1);
    const float x = number(1).transform.Position().x;
    body.transform.SetPosition({0, 0, 1});
    app.AdvanceFrame();
    EXPECT_NE(number(1).transform.Position().x, x) << "the number follows the creature";
    body.Get<host::ModelRenderer>()->opacity = 0;
    app.AdvanceFrame();
    EXPECT_EQ(number(1).transform.Scale().x, 0) << "hidden creatures have no numbers";
}

}  // namespace
}  // namespace ruvo
