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
        arena.AddCreature(Player).id = cindle;
        arena.AddCreature(Player).id = toastoise;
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
    /// Shows one action for each entry. The first one happens when 20 seconds are left, and the
    /// others follow one second apart.
    void Play(const std::vector<Def::TeamSide>& sides,
              std::vector<std::vector<int32_t>> mergedGroups = {}) {
        std::vector<BattleActionClipData> queue;
        for (const Def::TeamSide side : sides) {
            queue.push_back(MakeAction(static_cast<float>(20 - queue.size()), side));
        }
        bar->Reset();
        bar->CacheData(queue, std::move(mergedGroups));
        bar->PlayAddAction();
    }
    void Highlight(std::initializer_list<BattleActionClipData> actions) {
        BattleActionGroupData group;
        for (const BattleActionClipData& action : actions) group.group.push_back(action);
        bar->HighlightActions(group);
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

    static constexpr int32_t cindle = 1, toastoise = 2;
    /// The scales of icons.
    static constexpr float normal = 0.6f, enlarged = 0.8f;

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    Arena arena;
    BattleUIActionQ* bar;
    Listener* listener;
};

TEST_F(ActionOrder, ActionsAreEvenlySpacedAlongTheBar) {
    // The bar has room for at least five icons, from 2.5% to 97.5% of its height.
    Play({Player, Enemy, Player});
    EXPECT_THAT(GetRelativePositions(),
                testing::Pointwise(FloatNear(1e-5f), {0.025f, 0.2625f, 0.5f}));
    EXPECT_EQ(listener->endCount, 1) << "no icons are merged";

    Play({Player, Enemy, Player, Enemy, Player, Enemy, Player, Enemy, Player});
    EXPECT_NEAR(GetRelativePositions()[1], 0.14375f, 1e-5f);
    EXPECT_NEAR(GetRelativePositions()[8], 0.975f, 1e-5f);
}

TEST_F(ActionOrder, LivingCreatureRepresentsItsTeam) {
    const auto getFirstIcon = [&] {
        Play({Player});
        return GetVisibleIcons()[0]->Find("mask/Image")->Get<host::Image>()->GetSprite();
    };
    EXPECT_EQ(getFirstIcon(), Def::GetBattleRuvoIcon(cindle));
    MainGameMgr::Instance().GetBattle().selfTeam.AllCharacters()[0]->OnHurt(100);
    EXPECT_EQ(getFirstIcon(), Def::GetBattleRuvoIcon(toastoise));
}

TEST_F(ActionOrder, ConsecutiveActionsOfOneTeamAreMerged) {
    Play({Player, Enemy, Player, Player, Player, Enemy}, {{2, 3, 4}});
    constexpr double pause = 1;
    app.RunFor(pause);
    EXPECT_EQ(GetVisibleIcons().size(), 6u);
    constexpr double merge = 0.4;
    app.RunFor(merge);
    EXPECT_EQ(GetVisibleIcons().size(), 4u);
    EXPECT_EQ(listener->endCount, 0);
    constexpr double pulse = 0.2;
    app.RunFor(pulse);
    EXPECT_EQ(listener->endCount, 1);
}

TEST_F(ActionOrder, InterruptedRoundHasNoEffectOnNextOne) {
    Play({Player, Player, Player}, {{0, 1, 2}});
    constexpr double middleOfMerge = 1.1;
    app.RunFor(middleOfMerge);

    Play({Player, Enemy, Player, Enemy, Player, Enemy});
    EXPECT_EQ(listener->endCount, 1);
    app.RunFor(1);
    EXPECT_EQ(GetVisibleIcons().size(), 6u);
    EXPECT_EQ(listener->endCount, 1);
}

TEST_F(ActionOrder, CurrentActionsAreEnlarged) {
    // The first two actions share an icon.
    Play({Player, Player, Enemy, Player}, {{0, 1}});
    app.RunFor(2);
    Highlight({MakeAction(20, Player), MakeAction(18, Enemy)});
    EXPECT_THAT(GetScales(), ElementsAre(enlarged, enlarged, normal));
    Highlight({MakeAction(17, Player)});
    EXPECT_THAT(GetScales(), ElementsAre(normal, normal, enlarged));

    // In the next round, both teams act at the same time.
    const BattleActionClipData playerAction = MakeAction(5, Player);
    const BattleActionClipData enemyAction = MakeAction(5, Enemy);
    bar->Reset();
    bar->CacheData({playerAction, enemyAction}, {});
    bar->PlayAddAction();
    Highlight({playerAction, enemyAction});
    EXPECT_THAT(GetScales(), ElementsAre(enlarged, enlarged));
}

struct QtePanel : HudPanels {
    /// What the winner of a QTE receives.
    struct Reward {
        int32_t resultId, skillId;
    };

    QtePanel() : node(host::CreateFromTemplate("Pieces/versus", &canvas)) {
        panel = node.Get<UIBattleQTEGroup>();
    }
    /// Announces a QTE. At the end of the animation, `endCount` increases.
    void StartQte() {
        node.SetActive(true);
        BattleQTEData data;
        data.type = 1;
        panel->SetCallback([this] { ++endCount; });
        constexpr int32_t cindle = 1, willowump = 5;
        panel->SetData(data, cindle, willowump);
        app.RunFor(2);
    }
    /// Shows the result of the QTE. At the end of the animation, `endCount` increases.
    void ShowResult(QTEResult result, Reward reward) {
        panel->SetCallback([this] { ++endCount; });
        panel->SetResult(result, reward.resultId, reward.skillId);
    }
    float GetPosition(const char* childName) const {
        return host::RectTransform::Of(node.Find(childName))->AnchoredPosition().x;
    }
    std::string GetSkillText(const char* childName) const {
        const std::string group = "ResultGroupAnimator/ResultGroup/SkillText/";
        return node.Find(group + childName)->Get<host::Text>()->GetText();
    }

    /// `tailwind` affects a whole team, `surpriseAttack` a single creature.
    static constexpr Reward tailwind{2, 17}, surpriseAttack{1, 39}, missingReward{99, -3};
    /// The time after which the result has been shown, in seconds.
    static constexpr double resultAnimation = 3.3;

    Node& node;
    UIBattleQTEGroup* panel;
    int endCount = 0;
};

TEST_F(QtePanel, AnnouncementShowsTask) {
    StartQte();
    EXPECT_EQ(endCount, 1);
    EXPECT_EQ(node.Find("QTECondition/UIText")->Get<host::Text>()->GetText(),
              "Tap the right orbs!");

    panel->Hide();
    app.RunFor(1);
    EXPECT_FALSE(node.IsActive());
}

TEST_F(QtePanel, WinnerGetsMoreSpaceInResult) {
    struct Case {
        const char* name;
        QTEResult result;
        float leftPosition, rightPosition;
    };
    for (const auto& [name, result, leftPosition, rightPosition] :
         {Case{"victory", QTEResult::Win, -157, 449}, Case{"defeat", QTEResult::Lose, -449, 157},
          Case{"draw", QTEResult::Draw, -303, 303}}) {
        SCOPED_TRACE(name);
        endCount = 0;
        StartQte();
        ShowResult(result, tailwind);
        app.RunFor(1);
        EXPECT_NEAR(GetPosition("VsIconL"), leftPosition, 1);
        EXPECT_NEAR(GetPosition("VsIconR"), rightPosition, 1);
        EXPECT_EQ(endCount, 1) << "the result is still shown";

        app.RunFor(resultAnimation);
        EXPECT_EQ(endCount, 2);
    }
}

TEST_F(QtePanel, PanelFillsTabletWidth) {
    constexpr float width = 941;
    Service<host::Screen>().Resize({width, 1254});
    for (const auto& [name, result] :
         {std::pair("victory", QTEResult::Win), std::pair("defeat", QTEResult::Lose)}) {
        SCOPED_TRACE(name);
        StartQte();
        ShowResult(result, tailwind);
        app.RunFor(1);
        EXPECT_LT(ScreenBounds(*node.Find("VsIconL/Ground")).min.x, 0);
        EXPECT_GT(ScreenBounds(*node.Find("VsIconR/Ground")).max.x, width);
    }
}

TEST_F(QtePanel, ResultDescribesTheSkillsTarget) {
    struct Case {
        QTEResult result;
        Reward reward;
        const char *title, *description;
    };
    for (const auto& [result, reward, title, description] : {
             Case{QTEResult::Win, tailwind, "Tailwind", "Your team takes less damage."},
             Case{QTEResult::Lose, tailwind, "Tailwind", "The rival team takes less damage."},
             Case{QTEResult::Win, surpriseAttack, "Surprise attack", "A rival takes a hit."},
             Case{QTEResult::Lose, surpriseAttack, "Surprise attack", "Your Ruvo takes a hit."},
             Case{QTEResult::Draw, surpriseAttack, "", ""},
             Case{QTEResult::Win, missingReward, "", ""},
         }) {
        endCount = 0;
        StartQte();
        ShowResult(result, reward);
        EXPECT_EQ(GetSkillText("txtTitle"), title) << "skill " << reward.skillId;
        EXPECT_EQ(GetSkillText("txtDes"), description) << "skill " << reward.skillId;
        app.RunFor(resultAnimation);
        EXPECT_EQ(endCount, 2);
    }
}

/// A fixture with two balls and a layer for their effects.
struct BallEffects : HudPanels {
    BallEffects() {
        RegisterWaitingComponents();
        layer = MakeNode<BattleUIParticleMgr>("Effects", &canvas, {700, 1200})
                    .Get<BattleUIParticleMgr>();
        ball = &MakeBall({-200, -300});
        target = &MakeBall({150, 200});
    }
    BallUIHandler& MakeBall(Vector2 position) {
        return *MakeNode<host::Image, BallUIHandler>("Ball", &canvas, {60, 60}, position)
                    .Get<BallUIHandler>();
    }
    /// Creates a copy of the ball, which will fly to the target.
    BattleUITransportCommand& CreateFlight() const {
        auto& flight = dynamic_cast<BattleUITransportCommand&>(
            *layer->PlaceBallParticle(*ball, BattleUIParticleMgr::eff_BattleTransportCommand));
        flight.SetTarget(*target);
        return flight;
    }

    BattleUIParticleMgr* layer;
    const BallUIHandler* ball;
    const BallUIHandler* target;
};

TEST_F(BallEffects, CopyFliesToTargetAndDisappears) {
    BattleUITransportCommand& flight = CreateFlight();
    int arrivalCount = 0;
    flight.OnArrived = [&] { ++arrivalCount; };
    flight.Play();
    app.RunFor(0.5);
    EXPECT_EQ(arrivalCount, 1);
    host::ExpectNear(flight.GetNode().transform.WorldPosition(),
                     target->GetNode().transform.WorldPosition(), 0.1f);

    app.RunFor(0.3);
    EXPECT_FALSE(flight.GetNode().IsActive());
    EXPECT_EQ(arrivalCount, 1);
}

TEST_F(BallEffects, EndedEffectsAreReused) {
    BattleUITransportCommand& flight = CreateFlight();
    EXPECT_NE(&CreateFlight(), &flight) << "it is still in use";
    flight.Play();
    app.RunFor(1);
    EXPECT_EQ(&CreateFlight(), &flight);
}

TEST_F(BallEffects, OtherEffectsEndByThemselves) {
    for (const auto path : {BattleUIParticleMgr::eff_BattleClickCommand,
                            BattleUIParticleMgr::eff_BattleSkillCommand}) {
        BattleUIParticleBase& effect = *layer->PlaceBallParticle(*ball, path);
        effect.Play();
        app.RunFor(0.4);
        EXPECT_TRUE(effect.GetNode().IsActive()) << path;
        app.RunFor(0.3);
        EXPECT_FALSE(effect.GetNode().IsActive()) << path;
    }
}

}  // namespace
}  // namespace ruvo
