#include <gmock/gmock.h>

#include "app/Components.h"
#include "app/waiting/Components.h"
#include "battle/hud/BattleUIActionQ.h"
#include "battle/hud/UIBattleQTEGroup.h"
#include "battle/hud/waiting/BattleUIParticleMgr.h"
#include "definitions/Icons.h"
#include "definitions/rows/Battles.h"
#include "tests/battle/Arena.h"
#include "tests/host_ui/Fixture.h"
#include "tests/screens/Seen.h"
#include "tests/ui/GameData.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {
namespace {

using host::Node;
using testing::ElementsAre;
using testing::FloatNear;
using enum Def::TeamSide;

struct Hud : host::Interface {
    Hud() {
        RegisterComponents();
        LoadGameData();
    }
};

struct ActionOrder : Hud {
    struct Listener : host::Component, IBattleUIActionQ {
        void OnAddActionEnd() override { bar->PlayCombineAction(); }
        void OnCombineActionEnd() override { ++ends; }
        BattleUIActionQ* bar = nullptr;
        int ends = 0;
    };

    ActionOrder() {
        arena.Add(Player);
        arena.Add(Player).id = 2;
        arena.Add(Enemy);
        MainGameMgr::Instance().Init(arena.setup, {stage, display, outside});
        Node& node = host::CreateFromTemplate("Prefab/Battle/ActionQ", &canvas);
        node.SetActive(true);
        bar = node.Get<BattleUIActionQ>();
        listener = &canvas.Add<Listener>();
        listener->bar = bar;
        bar->SetHandler(listener);
    }

    static BattleActionClipData Clip(float time, Def::TeamSide side) {
        BattleActionClipData clip;
        clip.time = time;
        clip.side = side;
        return clip;
    }
    /// Plays one action for each letter, one second apart: P for the player, E for the enemy.
    void Play(std::string_view sides, std::vector<std::vector<int32_t>> joined = {}) {
        std::vector<BattleActionClipData> queue;
        for (const char side : sides) {
            const auto time = static_cast<float>(20 - queue.size());
            queue.push_back(Clip(time, side == 'P' ? Player : Enemy));
        }
        bar->Reset();
        bar->CacheData(queue, std::move(joined));
        bar->PlayAddAction();
    }
    /// Returns the visible icons from top to bottom.
    std::vector<const Node*> Shown() const {
        std::vector<const Node*> icons;
        const Node& container = *bar->GetNode().Find("Containner");
        for (int i = 0; i < container.ChildCount(); ++i) {
            if (container.Child(i).IsActive()) icons.push_back(&container.Child(i));
        }
        std::ranges::sort(icons, std::greater(), HeightOf);
        return icons;
    }
    static float HeightOf(const Node* icon) {
        return host::RectTransform::Of(icon)->AnchoredPosition().y;
    }
    /// Returns the icons' positions as fractions of the height.
    std::vector<float> Places() const {
        const float height = host::RectTransform::Of(bar->GetNode().Find("Containner"))->Height();
        std::vector<float> places;
        for (const Node* icon : Shown()) places.push_back(-HeightOf(icon) / height);
        return places;
    }
    std::vector<float> Scales() const {
        std::vector<float> scales;
        for (const Node* icon : Shown()) scales.push_back(icon->transform.Scale().x);
        return scales;
    }

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices outside;
    Arena arena;
    BattleUIActionQ* bar;
    Listener* listener;
};

TEST_F(ActionOrder, ActionsSpreadOverTheBar) {
    Play("PEP");
    EXPECT_THAT(Places(), ElementsAre(FloatNear(0.025f, 1e-5f), FloatNear(0.2625f, 1e-5f),
                                      FloatNear(0.5f, 1e-5f)));
    EXPECT_EQ(listener->ends, 1) << "no icons are merged";
    Play("PEPEPEPEP");
    EXPECT_NEAR(Places()[8], 0.975f, 1e-5f);
    EXPECT_NEAR(Places()[1], 0.14375f, 1e-5f);
}

TEST_F(ActionOrder, LivingCreatureRepresentsItsSide) {
    const auto face = [&] {
        Play("P");
        return Shown()[0]->Find("mask/Image")->Get<host::Image>()->GetSprite();
    };
    EXPECT_EQ(face(), Def::GetBattleRuvoIcon(1));
    MainGameMgr::Instance().GetBattle().selfTeam.AllCharacters()[0]->OnHurt(100);
    EXPECT_EQ(face(), Def::GetBattleRuvoIcon(2));
}

TEST_F(ActionOrder, ConsecutiveActionsOfOneSideMerge) {
    Play("PEPPPE", {{2, 3, 4}});
    app.RunFor(1);
    EXPECT_EQ(Shown().size(), 6u);
    app.RunFor(0.4);
    EXPECT_EQ(Shown().size(), 4u);
    EXPECT_EQ(listener->ends, 0);
    app.RunFor(0.2);
    EXPECT_EQ(listener->ends, 1);

    // An interrupted round has no effect on the next one.
    Play("PPP", {{0, 1, 2}});
    app.RunFor(1.1);
    Play("PEPEPE");
    EXPECT_EQ(listener->ends, 2);
    app.RunFor(1);
    EXPECT_EQ(Shown().size(), 6u);
    EXPECT_EQ(listener->ends, 2);
}

TEST_F(ActionOrder, CurrentActionsAreEnlarged) {
    Play("PPEP", {{0, 1}});
    app.RunFor(2);
    BattleActionGroupData both, one;
    both.group.push_back(Clip(20, Player));
    both.group.push_back(Clip(18, Enemy));
    one.group.push_back(Clip(17, Player));
    bar->HighlightActions(both);
    EXPECT_THAT(Scales(), ElementsAre(0.8f, 0.8f, 0.6f));
    bar->HighlightActions(one);
    EXPECT_THAT(Scales(), ElementsAre(0.6f, 0.6f, 0.8f));

    // Both actions happen at the same time.
    bar->Reset();
    bar->CacheData({Clip(5, Player), Clip(5, Enemy)}, {});
    bar->PlayAddAction();
    BattleActionGroupData tie;
    tie.group.push_back(Clip(5, Player));
    tie.group.push_back(Clip(5, Enemy));
    bar->HighlightActions(tie);
    EXPECT_THAT(Scales(), ElementsAre(0.8f, 0.8f));
}

struct QtePanel : Hud {
    QtePanel() : node(host::CreateFromTemplate("Pieces/versus", &canvas)) {
        panel = node.Get<UIBattleQTEGroup>();
    }
    void Begin(int32_t type) {
        node.SetActive(true);
        BattleQTEData data;
        data.type = type;
        panel->SetCallback([this] { ++ends; });
        panel->SetData(data, 1, 5);
        app.RunFor(2);
    }
    float PlaceOf(const char* part) const {
        return host::RectTransform::Of(node.Find(part))->AnchoredPosition().x;
    }
    std::string TextOf(const char* part) const {
        const std::string group = "ResultGroupAnimator/ResultGroup/SkillText/";
        return node.Find(group + part)->Get<host::Text>()->GetText();
    }

    Node& node;
    UIBattleQTEGroup* panel;
    int ends = 0;
};

TEST_F(QtePanel, PanelAppearsShowsResultAndDisappears) {
    for (const auto& [result, left, right] :
         {std::tuple(QTEResult::Win, -157, 449), std::tuple(QTEResult::Lose, -449, 157),
          std::tuple(QTEResult::Draw, -303, 303)}) {
        ends = 0;
        Begin(1);
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(node.Find("QTECondition/UIText")->Get<host::Text>()->GetText(),
                  "Tap the right orbs!");
        panel->SetCallback([this] { ++ends; });
        panel->SetResult(result, 2, 17);
        app.RunFor(1);
        EXPECT_EQ(ends, 1);
        EXPECT_NEAR(PlaceOf("VsIconL"), left, 1);
        EXPECT_NEAR(PlaceOf("VsIconR"), right, 1);
        app.RunFor(2.3);
        EXPECT_EQ(ends, 2);
        panel->Hide();
        app.RunFor(1);
        EXPECT_FALSE(node.IsActive());
    }
}

TEST_F(QtePanel, PanelFillsTabletWidth) {
    constexpr float width = 941;
    Service<host::Screen>().Resize({width, 1254});
    for (const QTEResult result : {QTEResult::Win, QTEResult::Lose}) {
        Begin(1);
        panel->SetResult(result, 2, 17);
        app.RunFor(1);
        EXPECT_LT(ScreenBounds(*node.Find("VsIconL/Ground")).min.x, 0);
        EXPECT_GT(ScreenBounds(*node.Find("VsIconR/Ground")).max.x, width);
    }
}

TEST_F(QtePanel, ResultDescribesTheSkillsTarget) {
    struct Case {
        QTEResult result;
        int32_t resultId, skillId;
        const char *title, *description;
    };
    // Skill 17 affects a whole team, skill 39 a single creature.
    for (const Case& one : {
             Case{QTEResult::Win, 2, 17, "Tailwind", "Your team takes less damage."},
             Case{QTEResult::Lose, 2, 17, "Tailwind", "The rival team takes less damage."},
             Case{QTEResult::Win, 1, 39, "Surprise attack", "A rival takes a hit."},
             Case{QTEResult::Lose, 1, 39, "Surprise attack", "Your Ruvo takes a hit."},
             Case{QTEResult::Draw, 1, 39, "", ""},
             Case{QTEResult::Win, 99, -3, "", ""},
         }) {
        ends = 0;
        Begin(0);
        panel->SetCallback([this] { ++ends; });
        panel->SetResult(one.result, one.resultId, one.skillId);
        EXPECT_EQ(TextOf("txtTitle"), one.title);
        EXPECT_EQ(TextOf("txtDes"), one.description);
        app.RunFor(3.3);
        EXPECT_EQ(ends, 2);
    }
}

TEST_F(Hud, PanelEffectsAreReused) {
    RegisterWaitingComponents();
    auto& layer = Make<BattleUIParticleMgr>("Effects", &canvas, {700, 1200});
    auto& manager = *layer.Get<BattleUIParticleMgr>();
    const auto makeBall = [&](Vector2 place) -> BallUIHandler& {
        return *Make<host::Image, BallUIHandler>("Ball", &canvas, {60, 60}, place)
                    .Get<BallUIHandler>();
    };
    const BallUIHandler &from = makeBall({-200, -300}), &to = makeBall({150, 200});
    const auto fly = [&]() -> BattleUITransportCommand& {
        return dynamic_cast<BattleUITransportCommand&>(
            *manager.PlayBallParticle(from, BattleUIParticleMgr::eff_BattleTransportCommand));
    };
    BattleUITransportCommand& flight = fly();
    EXPECT_NE(&flight, &fly()) << "the first effect is still in use";
    int arrivals = 0;
    flight.OnArrived = [&] { ++arrivals; };
    flight.SetTarget(to);
    flight.Play();
    app.RunFor(0.5);
    EXPECT_EQ(arrivals, 1);
    const Vector3 place = flight.GetNode().transform.WorldPosition();
    EXPECT_LT(glm::distance(place, to.GetNode().transform.WorldPosition()), 0.1f);
    app.RunFor(0.3);
    EXPECT_FALSE(flight.GetNode().IsActive());
    EXPECT_EQ(arrivals, 1);
    EXPECT_EQ(&flight, &fly());

    for (const auto path : {BattleUIParticleMgr::eff_BattleClickCommand,
                            BattleUIParticleMgr::eff_BattleSkillCommand}) {
        BattleUIParticleBase& effect = *manager.PlayBallParticle(from, path);
        effect.Play();
        app.RunFor(0.4);
        EXPECT_TRUE(effect.GetNode().IsActive());
        app.RunFor(0.3);
        EXPECT_FALSE(effect.GetNode().IsActive()) << path;
    }
}

}  // namespace
}  // namespace ruvo
