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
using testing::Pointwise;
using enum Def::TeamSide;

struct HudPanels : host::UiTest {
    HudPanels() {
        RegisterComponents();
        LoadGameData();
    }
};

/// A fixture with the bar that shows the order of the actions in a round. The player's team
/// consists of Cindle and Toastoise.
struct ActionOrder : HudPanels {
    struct Listener : host::Component, IBattleUIActionQ {
        void OnAddActionEnd() override { bar->PlayCombineAction(); }
        void OnCombineActionEnd() override { ++endCount; }
        BattleUIActionQ* bar = nullptr;
        int endCount = 0;
    };
    using Actions = std::vector<BattleActionClipData>;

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

    /// Returns one action for each entry, one second apart.
    static Actions MakeActions(const std::vector<Def::TeamSide>& sides) {
        Actions actions(sides.size());
        for (std::size_t i = 0; i < sides.size(); ++i) {
            actions[i].side = sides[i];
            actions[i].time = static_cast<float>(20 - i);
        }
        return actions;
    }
    /// Shows a round. `mergedGroups` contains the indices of the actions that share an icon.
    void Play(const Actions& actions, std::vector<std::vector<int32_t>> mergedGroups = {}) {
        bar->Reset();
        bar->CacheData(actions, std::move(mergedGroups));
        bar->PlayAddAction();
    }
    void Highlight(const Actions& actions) {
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
    /// Returns the icons' positions, from 0 for the first place to 1 for the last. The bar has
    /// margins of 2.5% of its height.
    std::vector<float> GetPositions() const {
        constexpr float margin = 0.025f;
        const float height = host::RectTransform::Of(bar->GetNode().Find("Containner"))->Height();
        std::vector<float> positions;
        for (const Node* icon : GetVisibleIcons()) {
            positions.push_back((-GetHeight(icon) / height - margin) / (1 - 2 * margin));
        }
        return positions;
    }
    std::vector<float> GetScales() const {
        std::vector<float> scales;
        for (const Node* icon : GetVisibleIcons()) scales.push_back(icon->transform.Scale().x);
        return scales;
    }
    host::SpritePtr GetFirstPortrait() const {
        return GetVisibleIcons().at(0)->Find("mask/Image")->Get<host::Image>()->GetSprite();
    }

    static constexpr int32_t cindle = 1, toastoise = 2;
    /// The scales of icons.
    static constexpr float normal = 0.6f, enlarged = 0.8f;
    /// The phases in which icons merge, in seconds.
    static constexpr double pause = 1, merge = 0.3, pulse = 0.2;

    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI display{ticks};
    HeadlessServices services;
    Arena arena;
    BattleUIActionQ* bar;
    Listener* listener;
};

TEST_F(ActionOrder, BarHasRoomForAtLeastFiveActions) {
    Play(MakeActions({Player, Enemy, Player}));
    EXPECT_THAT(GetPositions(), Pointwise(FloatNear(1e-5f), {0.0f, 0.25f, 0.5f}));
}

TEST_F(ActionOrder, MoreThanFiveActionsFillTheBar) {
    Play(MakeActions({Player, Enemy, Player, Enemy, Player, Enemy}));
    EXPECT_THAT(GetPositions(), Pointwise(FloatNear(1e-5f), {0.0f, 0.2f, 0.4f, 0.6f, 0.8f, 1.0f}));
}

TEST_F(ActionOrder, FirstLivingCreatureRepresentsItsTeam) {
    Play(MakeActions({Player}));
    EXPECT_EQ(GetFirstPortrait(), Def::GetBattleRuvoIcon(cindle));

    ZeqCharacter& leader = *MainGameMgr::Instance().GetBattle().selfTeam.AllCharacters()[0];
    leader.OnHurt(leader.HP());
    Play(MakeActions({Player}));
    EXPECT_EQ(GetFirstPortrait(), Def::GetBattleRuvoIcon(toastoise));
}

TEST_F(ActionOrder, ConsecutiveActionsOfOneTeamAreMerged) {
    Play(MakeActions({Player, Enemy, Player, Player, Player, Enemy}), {{2, 3, 4}});
    app.RunFor(pause);
    EXPECT_EQ(GetVisibleIcons().size(), 6u);
    app.RunFor(merge + 0.1);
    EXPECT_EQ(GetVisibleIcons().size(), 4u);
}

TEST_F(ActionOrder, EndIsReportedAfterMerging) {
    Play(MakeActions({Player, Player}), {{0, 1}});
    app.RunFor(pause + merge);
    EXPECT_EQ(listener->endCount, 0);
    app.RunFor(pulse + 0.1);
    EXPECT_EQ(listener->endCount, 1);
}

TEST_F(ActionOrder, EndIsReportedAtOnceIfNothingIsMerged) {
    Play(MakeActions({Player, Enemy}));
    EXPECT_EQ(listener->endCount, 1);
}

TEST_F(ActionOrder, InterruptedMergeDoesNotAffectNextRound) {
    Play(MakeActions({Player, Player, Player}), {{0, 1, 2}});
    app.RunFor(pause + merge / 2);

    Play(MakeActions({Player, Enemy, Player, Enemy, Player, Enemy}));
    app.RunFor(merge + pulse);
    EXPECT_EQ(GetVisibleIcons().size(), 6u);
    EXPECT_EQ(listener->endCount, 1) << "only the second round should end";
}

TEST_F(ActionOrder, OnlyCurrentActionsAreEnlarged) {
    const Actions actions = MakeActions({Player, Enemy, Player});
    Play(actions);
    Highlight({actions[0], actions[1]});
    EXPECT_THAT(GetScales(), ElementsAre(enlarged, enlarged, normal));
    Highlight({actions[2]});
    EXPECT_THAT(GetScales(), ElementsAre(normal, normal, enlarged));
}

TEST_F(ActionOrder, MergedIconIsEnlargedForItsFirstAction) {
    const Actions actions = MakeActions({Player, Player, Enemy});
    Play(actions, {{0, 1}});
    app.RunFor(pause + merge + pulse + 0.1);
    Highlight({actions[0]});
    EXPECT_THAT(GetScales(), ElementsAre(enlarged, normal));
}

TEST_F(ActionOrder, SimultaneousActionsAreBothEnlarged) {
    Actions actions = MakeActions({Player, Enemy});
    actions[1].time = actions[0].time;
    Play(actions);
    Highlight(actions);
    EXPECT_THAT(GetScales(), ElementsAre(enlarged, enlarged));
}

/// A fixture with the panel that announces a QTE and its result.
struct QtePanel : HudPanels {
    /// What the winner of a QTE receives.
    struct Reward {
        int32_t resultId, skillId;
    };

    QtePanel() : node(host::CreateFromTemplate("Pieces/versus", &canvas)) {
        panel = node.Get<UIBattleQTEGroup>();
    }
    /// Announces a QTE, and waits until the animation has ended.
    void Announce() {
        node.SetActive(true);
        BattleQTEData data;
        data.type = 1;
        panel->SetCallback([this] { hasAnnouncementEnded = true; });
        constexpr int32_t cindle = 1, willowump = 5;
        panel->SetData(data, cindle, willowump);
        app.RunFor(2);
    }
    /// Announces a QTE and shows its result.
    void ShowResult(QTEResult result, Reward reward = tailwind) {
        Announce();
        hasResultEnded = false;
        panel->SetCallback([this] { hasResultEnded = true; });
        panel->SetResult(result, reward.resultId, reward.skillId);
        app.RunFor(portraitSlide);
    }
    float GetPosition(const char* childName) const {
        return host::RectTransform::Of(node.Find(childName))->AnchoredPosition().x;
    }
    /// Returns the position of the border between the portraits, relative to the centre.
    float GetBorder() const { return (GetPosition("VsIconL") + GetPosition("VsIconR")) / 2; }
    std::string GetRewardText(const char* childName) const {
        const std::string group = "ResultGroupAnimator/ResultGroup/SkillText/";
        return node.Find(group + childName)->Get<host::Text>()->GetText();
    }

    /// `tailwind` affects a whole team, `surpriseAttack` a single creature.
    static constexpr Reward tailwind{2, 17}, surpriseAttack{1, 39}, missingReward{99, -3};
    /// The time after which both portraits are in their places, in seconds.
    static constexpr double portraitSlide = 0.6;

    Node& node;
    UIBattleQTEGroup* panel;
    bool hasAnnouncementEnded = false, hasResultEnded = false;
};

TEST_F(QtePanel, AnnouncementShowsTask) {
    Announce();
    EXPECT_TRUE(hasAnnouncementEnded);
    EXPECT_EQ(node.Find("QTECondition/UIText")->Get<host::Text>()->GetText(),
              "Tap the right orbs!");
}

TEST_F(QtePanel, CanBeHiddenAfterAnnouncement) {
    Announce();
    EXPECT_TRUE(node.IsActive());
    panel->Hide();
    app.RunFor(1);
    EXPECT_FALSE(node.IsActive());
}

TEST_F(QtePanel, WinnerGetsMoreSpaceInResult) {
    constexpr float extraSpace = 146;
    ShowResult(QTEResult::Win);
    EXPECT_NEAR(GetBorder(), extraSpace, 1);
    ShowResult(QTEResult::Lose);
    EXPECT_NEAR(GetBorder(), -extraSpace, 1);
    ShowResult(QTEResult::Draw);
    EXPECT_NEAR(GetBorder(), 0, 1);
}

TEST_F(QtePanel, ResultFillsTabletWidth) {
    constexpr float width = 941;
    Service<host::Screen>().Resize({width, 1254});
    for (const auto& [name, result] :
         {std::pair("victory", QTEResult::Win), std::pair("defeat", QTEResult::Lose)}) {
        ShowResult(result);
        EXPECT_LT(ScreenBounds(*node.Find("VsIconL/Ground")).min.x, 0) << name;
        EXPECT_GT(ScreenBounds(*node.Find("VsIconR/Ground")).max.x, width) << name;
    }
}

TEST_F(QtePanel, ResultDescribesTargetOfReward) {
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
         }) {
        ShowResult(result, reward);
        EXPECT_EQ(GetRewardText("txtTitle"), title);
        EXPECT_EQ(GetRewardText("txtDes"), description);
    }
}

TEST_F(QtePanel, DrawHasNoReward) {
    ShowResult(QTEResult::Win, surpriseAttack);
    EXPECT_EQ(GetRewardText("txtTitle"), "Surprise attack");
    EXPECT_EQ(GetRewardText("txtDes"), "A rival takes a hit.");
    ShowResult(QTEResult::Draw, surpriseAttack);
    EXPECT_EQ(GetRewardText("txtTitle"), "");
    EXPECT_EQ(GetRewardText("txtDes"), "");
}

TEST_F(QtePanel, MissingRewardHasNoDescription) {
    ShowResult(QTEResult::Win, surpriseAttack);
    EXPECT_EQ(GetRewardText("txtTitle"), "Surprise attack");
    EXPECT_EQ(GetRewardText("txtDes"), "A rival takes a hit.");
    ShowResult(QTEResult::Win, missingReward);
    EXPECT_EQ(GetRewardText("txtTitle"), "");
    EXPECT_EQ(GetRewardText("txtDes"), "");
}

TEST_F(QtePanel, EveryResultEnds) {
    struct Case {
        const char* name;
        QTEResult result;
        Reward reward;
    };
    for (const auto& [name, result, reward] :
         {Case{"victory", QTEResult::Win, tailwind}, Case{"defeat", QTEResult::Lose, tailwind},
          Case{"draw", QTEResult::Draw, tailwind},
          Case{"missing reward", QTEResult::Win, missingReward}}) {
        ShowResult(result, reward);
        EXPECT_FALSE(hasResultEnded) << name;
        app.RunFor(3);
        EXPECT_TRUE(hasResultEnded) << name;
    }
}

/// A fixture with two balls and a layer for their effects.
struct BallEffects : host::UiTest {
    BallEffects() {
        RegisterComponents();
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
    BattleUITransportCommand& CreateFlight() {
        auto& flight = dynamic_cast<BattleUITransportCommand&>(
            *layer->PlaceBallParticle(*ball, BattleUIParticleMgr::eff_BattleTransportCommand));
        flight.SetTarget(*target);
        flight.OnArrived = [this] { ++arrivalCount; };
        return flight;
    }

    /// The duration of a flight, in seconds.
    static constexpr double flightTime = 0.4;
    BattleUIParticleMgr* layer;
    const BallUIHandler* ball;
    const BallUIHandler* target;
    int arrivalCount = 0;
};

TEST_F(BallEffects, CopyFliesToTarget) {
    BattleUITransportCommand& flight = CreateFlight();
    flight.Play();
    app.RunFor(flightTime / 2);
    EXPECT_EQ(arrivalCount, 0);
    app.RunFor(flightTime / 2 + 0.1);
    EXPECT_EQ(arrivalCount, 1);
    host::ExpectNear(flight.GetNode().transform.WorldPosition(),
                     target->GetNode().transform.WorldPosition(), 0.1f);
}

TEST_F(BallEffects, CopyDisappearsAfterArrival) {
    BattleUITransportCommand& flight = CreateFlight();
    flight.Play();
    app.RunFor(flightTime + 0.1);
    EXPECT_TRUE(flight.GetNode().IsActive());
    app.RunFor(0.3);
    EXPECT_FALSE(flight.GetNode().IsActive());
    EXPECT_EQ(arrivalCount, 1);
}

TEST_F(BallEffects, EndedEffectsAreReused) {
    BattleUITransportCommand& flight = CreateFlight();
    EXPECT_NE(&CreateFlight(), &flight) << "it should be in use";
    flight.Play();
    app.RunFor(1);
    EXPECT_EQ(&CreateFlight(), &flight);
}

TEST_F(BallEffects, TapAndSkillEffectsEndByThemselves) {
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
