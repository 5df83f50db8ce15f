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

struct HudPanels : host::UiTest {
    HudPanels() {
        RegisterComponents();
        LoadGameData();
    }
};

struct ActionOrder : HudPanels {
    struct Listener : host::Component, IBattleUIActionQ {
        void OnAddActionEnd() override { bar->PlayCombineAction(); }
        void OnCombineActionEnd() override { ++endCount; }
        BattleUIActionQ* bar = nullptr;
        int endCount = 0;
    };

    ActionOrder() {
        arena.AddCreature(Player);
        arena.AddCreature(Player).id = 2;
        arena.AddCreature(Enemy);
        MainGameMgr::Instance().Init(arena.setup, {stage, display, services});
        Node& node = host::CreateFromTemplate("Prefab/Battle/ActionQ", &canvas);
        node.SetActive(true);
        bar = node.Get<BattleUIActionQ>();
        listener = &canvas.Add<Listener>();
        listener->bar = bar;
        bar->SetHandler(listener);
    }

    static BattleActionClipData MakeAction(float time, Def::TeamSide side) {
        BattleActionClipData clip;
        clip.time = time;
        clip.side = side;
        return clip;
    }
    /// Plays one action for each letter, one second apart: P for the player, E for the enemy.
    void Play(std::string_view sides, std::vector<std::vector<int32_t>> mergedGroups = {}) {
        std::vector<BattleActionClipData> queue;
        for (const char side : sides) {
            const auto time = static_cast<float>(20 - queue.size());
            queue.push_back(MakeAction(time, side == 'P' ? Player : Enemy));
        }
        bar->Reset();
        bar->CacheData(queue, std::move(mergedGroups));
        bar->PlayAddAction();
    }
    /// Returns the visible icons from top to bottom.
    std::vector<const Node*> GetVisibleIcons() const {
        std::vector<const Node*> icons;
        const Node& container = *bar->GetNode().Find("Containner");
        for (int i = 0; i < container.ChildCount(); ++i) {
            if (container.Child(i).IsActive()) icons.push_back(&container.Child(i));
        }
        std::ranges::sort(icons, std::greater(), GetHeight);
        return icons;
    }
    static float GetHeight(const Node* icon) {
        return host::RectTransform::Of(icon)->AnchoredPosition().y;
    }
    /// Returns the icons' vertical positions as fractions of the bar's height.
    std::vector<float> GetRelativePositions() const {
        const float height = host::RectTransform::Of(bar->GetNode().Find("Containner"))->Height();
        std::vector<float> positions;
        for (const Node* icon : GetVisibleIcons()) positions.push_back(-GetHeight(icon) / height);
        return positions;
    }
    std::vector<float> GetScales() const {
        std::vector<float> scales;
        for (const Node* icon : GetVisibleIcons()) scales.push_back(icon->transform.Scale().x);
        return scales;
    }

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    Arena arena;
    BattleUIActionQ* bar;
    Listener* listener;
};

TEST_F(ActionOrder, ActionsAreEvenlySpacedAlongTheBar) {
    Play("PEP");
    EXPECT_THAT(
        GetRelativePositions(),
        ElementsAre(FloatNear(0.025f, 1e-5f), FloatNear(0.2625f, 1e-5f), FloatNear(0.5f, 1e-5f)));
    EXPECT_EQ(listener->endCount, 1) << "no icons are merged";
    Play("PEPEPEPEP");
    EXPECT_NEAR(GetRelativePositions()[8], 0.975f, 1e-5f);
    EXPECT_NEAR(GetRelativePositions()[1], 0.14375f, 1e-5f);
}

TEST_F(ActionOrder, LivingCreatureRepresentsItsTeam) {
    const auto getFirstIcon = [&] {
        Play("P");
        return GetVisibleIcons()[0]->Find("mask/Image")->Get<host::Image>()->GetSprite();
    };
    EXPECT_EQ(getFirstIcon(), Def::GetBattleRuvoIcon(1));
    MainGameMgr::Instance().GetBattle().selfTeam.AllCharacters()[0]->OnHurt(100);
    EXPECT_EQ(getFirstIcon(), Def::GetBattleRuvoIcon(2));
}

TEST_F(ActionOrder, ConsecutiveActionsOfOneTeamAreMerged) {
    Play("PEPPPE", {{2, 3, 4}});
    app.RunFor(1);
    EXPECT_EQ(GetVisibleIcons().size(), 6u);
    app.RunFor(0.4);
    EXPECT_EQ(GetVisibleIcons().size(), 4u);
    EXPECT_EQ(listener->endCount, 0);
    app.RunFor(0.2);
    EXPECT_EQ(listener->endCount, 1);

    // An interrupted round has no effect on the next one.
    Play("PPP", {{0, 1, 2}});
    app.RunFor(1.1);
    Play("PEPEPE");
    EXPECT_EQ(listener->endCount, 2);
    app.RunFor(1);
    EXPECT_EQ(GetVisibleIcons().size(), 6u);
    EXPECT_EQ(listener->endCount, 2);
}

TEST_F(ActionOrder, CurrentActionsAreEnlarged) {
    Play("PPEP", {{0, 1}});
    app.RunFor(2);
    BattleActionGroupData simultaneousActions, singleAction;
    simultaneousActions.group.push_back(MakeAction(20, Player));
    simultaneousActions.group.push_back(MakeAction(18, Enemy));
    singleAction.group.push_back(MakeAction(17, Player));
    bar->HighlightActions(simultaneousActions);
    EXPECT_THAT(GetScales(), ElementsAre(0.8f, 0.8f, 0.6f));
    bar->HighlightActions(singleAction);
    EXPECT_THAT(GetScales(), ElementsAre(0.6f, 0.6f, 0.8f));

    // Both actions happen at the same time.
    bar->Reset();
    bar->CacheData({MakeAction(5, Player), MakeAction(5, Enemy)}, {});
    bar->PlayAddAction();
    BattleActionGroupData tiedActions;
    tiedActions.group.push_back(MakeAction(5, Player));
    tiedActions.group.push_back(MakeAction(5, Enemy));
    bar->HighlightActions(tiedActions);
    EXPECT_THAT(GetScales(), ElementsAre(0.8f, 0.8f));
}

struct QtePanel : HudPanels {
    QtePanel() : node(host::CreateFromTemplate("Pieces/versus", &canvas)) {
        panel = node.Get<UIBattleQTEGroup>();
    }
    void StartQte(int32_t type) {
        node.SetActive(true);
        BattleQTEData data;
        data.type = type;
        panel->SetCallback([this] { ++endCount; });
        panel->SetData(data, 1, 5);
        app.RunFor(2);
    }
    float GetPosition(const char* childName) const {
        return host::RectTransform::Of(node.Find(childName))->AnchoredPosition().x;
    }
    std::string GetSkillText(const char* childName) const {
        const std::string group = "ResultGroupAnimator/ResultGroup/SkillText/";
        return node.Find(group + childName)->Get<host::Text>()->GetText();
    }

    Node& node;
    UIBattleQTEGroup* panel;
    int endCount = 0;
};

TEST_F(QtePanel, PanelAppearsShowsResultAndDisappears) {
    for (const auto& [result, left, right] :
         {std::tuple(QTEResult::Win, -157, 449), std::tuple(QTEResult::Lose, -449, 157),
          std::tuple(QTEResult::Draw, -303, 303)}) {
        endCount = 0;
        StartQte(1);
        EXPECT_EQ(endCount, 1);
        EXPECT_EQ(node.Find("QTECondition/UIText")->Get<host::Text>()->GetText(),
                  "Tap the right orbs!");
        panel->SetCallback([this] { ++endCount; });
        panel->SetResult(result, 2, 17);
        app.RunFor(1);
        EXPECT_EQ(endCount, 1);
        EXPECT_NEAR(GetPosition("VsIconL"), left, 1);
        EXPECT_NEAR(GetPosition("VsIconR"), right, 1);
        app.RunFor(2.3);
        EXPECT_EQ(endCount, 2);
        panel->Hide();
        app.RunFor(1);
        EXPECT_FALSE(node.IsActive());
    }
}

TEST_F(QtePanel, PanelFillsTabletWidth) {
    constexpr float width = 941;
    Service<host::Screen>().Resize({width, 1254});
    for (const QTEResult result : {QTEResult::Win, QTEResult::Lose}) {
        StartQte(1);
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
    for (const Case& testCase : {
             Case{QTEResult::Win, 2, 17, "Tailwind", "Your team takes less damage."},
             Case{QTEResult::Lose, 2, 17, "Tailwind", "The rival team takes less damage."},
             Case{QTEResult::Win, 1, 39, "Surprise attack", "A rival takes a hit."},
             Case{QTEResult::Lose, 1, 39, "Surprise attack", "Your Ruvo takes a hit."},
             Case{QTEResult::Draw, 1, 39, "", ""},
             Case{QTEResult::Win, 99, -3, "", ""},
         }) {
        endCount = 0;
        StartQte(0);
        panel->SetCallback([this] { ++endCount; });
        panel->SetResult(testCase.result, testCase.resultId, testCase.skillId);
        EXPECT_EQ(GetSkillText("txtTitle"), testCase.title);
        EXPECT_EQ(GetSkillText("txtDes"), testCase.description);
        app.RunFor(3.3);
        EXPECT_EQ(endCount, 2);
    }
}

TEST_F(HudPanels, PanelEffectsAreReused) {
    RegisterWaitingComponents();
    auto& layer = MakeNode<BattleUIParticleMgr>("Effects", &canvas, {700, 1200});
    auto& manager = *layer.Get<BattleUIParticleMgr>();
    const auto makeBall = [&](Vector2 position) -> BallUIHandler& {
        return *MakeNode<host::Image, BallUIHandler>("Ball", &canvas, {60, 60}, position)
                    .Get<BallUIHandler>();
    };
    const BallUIHandler &from = makeBall({-200, -300}), &target = makeBall({150, 200});
    const auto createFlight = [&]() -> BattleUITransportCommand& {
        return dynamic_cast<BattleUITransportCommand&>(
            *manager.PlaceBallParticle(from, BattleUIParticleMgr::eff_BattleTransportCommand));
    };
    BattleUITransportCommand& flight = createFlight();
    EXPECT_NE(&flight, &createFlight()) << "the first effect is still in use";
    int arrivalCount = 0;
    flight.OnArrived = [&] { ++arrivalCount; };
    flight.SetTarget(target);
    flight.Play();
    app.RunFor(0.5);
    EXPECT_EQ(arrivalCount, 1);
    const Vector3 flightPosition = flight.GetNode().transform.WorldPosition();
    EXPECT_LT(glm::distance(flightPosition, target.GetNode().transform.WorldPosition()), 0.1f);
    app.RunFor(0.3);
    EXPECT_FALSE(flight.GetNode().IsActive());
    EXPECT_EQ(arrivalCount, 1);
    EXPECT_EQ(&flight, &createFlight());

    for (const auto path : {BattleUIParticleMgr::eff_BattleClickCommand,
                            BattleUIParticleMgr::eff_BattleSkillCommand}) {
        BattleUIParticleBase& effect = *manager.PlaceBallParticle(from, path);
        effect.Play();
        app.RunFor(0.4);
        EXPECT_TRUE(effect.GetNode().IsActive());
        app.RunFor(0.3);
        EXPECT_FALSE(effect.GetNode().IsActive()) << path;
    }
}

}  // namespace
}  // namespace ruvo
