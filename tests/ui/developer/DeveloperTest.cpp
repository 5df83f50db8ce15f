#ifdef RUVO_DEVELOPER

#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "battle/hud/developer/DebugBattleMgr.h"
#include "battle/hud/developer/DebugLogDetail.h"
#include "battle/hud/waiting/TestScripts.h"
#include "host/ui/Finger.h"
#include "tests/battle/Arena.h"
#include "tests/ui/Game.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A fixture with a battle in which the player's creature has two skills.
struct DeveloperTools : host::UiTest {
    DeveloperTools() {
        RegisterComponents();
        arena.AddCreature(Def::TeamSide::Player, {Arena::basicAttack, Arena::firstSkill});
        arena.FillEmptyTeams();
        Service<StaticDataContainer>().Load(arena.tables, "the arena");
        battle.Init(arena.setup, {stage, displayUI, services});
    }
    Arena arena{{{Def::SkillTypeGroup::ATK, {1}}}};
    TickQueue ticks{false};
    HeadlessStage stage{ticks};
    HeadlessUI displayUI{ticks};
    HeadlessServices services;
    MainGameMgr& battle = MainGameMgr::Instance();
    host::Finger finger;
};

struct DebugPanel : DeveloperTools {
    DebugPanel() { panel.Init(battle); }
    void Show() {
        panel.Active(true);
        app.AdvanceFrame();
    }
    void Tap(const char* button) { finger.Tap(*node.Find(button)); }

    DebugBattleMgr& panel =
        *host::CreateFromTemplate("Prefab/Developer/DebugBattleMgr", &canvas).Get<DebugBattleMgr>();
    const host::Node& node = panel.GetNode();
    static constexpr auto buttonWithSkill = "Buttons/Button (1)",
                          buttonWithoutSkill = "Buttons/Button (2)";
};

TEST_F(DebugPanel, StopsAIOnlyWhileShown) {
    EXPECT_FALSE(panel.IsAIStopped());
    Show();
    EXPECT_TRUE(panel.IsAIStopped());
    panel.Active(false);
    EXPECT_FALSE(panel.IsAIStopped());
}

TEST_F(DebugPanel, SwitchForcesAttacksToMiss) {
    Show();
    EXPECT_FALSE(panel.AreAttacksForcedToMiss());
    Tap("Switches/AllMiss");
    EXPECT_TRUE(panel.AreAttacksForcedToMiss());
}

TEST_F(DebugPanel, ListsTappedSkills) {
    Show();
    Tap(buttonWithSkill);
    EXPECT_EQ(node.Find("Input")->Get<host::Text>()->GetText(),
              "Input List:\n" + std::to_string(Arena::firstSkill) + "\n");
}

TEST_F(DebugPanel, ForgetsTappedSkillsWhenCleared) {
    Show();
    Tap(buttonWithSkill);
    EXPECT_THAT(panel.SelectedCommandIds(), ElementsAre(Arena::firstSkill));
    panel.Clear();
    EXPECT_THAT(panel.SelectedCommandIds(), IsEmpty());
}

TEST_F(DebugPanel, IgnoresButtonsWithoutSkill) {
    Show();
    Tap(buttonWithoutSkill);
    Tap(buttonWithSkill);
    EXPECT_THAT(panel.SelectedCommandIds(), ElementsAre(Arena::firstSkill));
}

TEST_F(DebugPanel, ListsOrbsInPool) {
    // Each colour of orbs has a number from 1 to 6.
    EXPECT_THAT(node.Find("Pool")->Get<host::Text>()->GetText(),
                testing::MatchesRegex("pool:([1-6],)+"));
}

struct DebugLog : DeveloperTools {
    std::string GetLine(int index) const {
        const auto* const cell = grid.GetCell(index);
        return cell ? cell->GetComp<host::Text>("Text")->GetText() : "no cell";
    }

    const host::Node& node = host::CreateFromTemplate("Prefab/Developer/DebugLogDetail", &canvas);
    DebugLogDetail& log = *node.Get<DebugLogDetail>();
    GridView& grid = *node.Find("UI_GridView")->Get<GridView>();
    static constexpr auto button = "BtnNext";
};

TEST_F(DebugLog, ShowsItsLines) {
    log.AddLine("first");
    log.AddLine("second");
    log.Show();
    app.AdvanceFrame();
    EXPECT_EQ(GetLine(0), "first");
    EXPECT_EQ(GetLine(1), "second");
}

TEST_F(DebugLog, ButtonSkipsBattleState) {
    EXPECT_EQ(battle.CurrentGameState(), MainGameMgr::GameState::Opening);
    finger.Tap(*node.Find(button));
    EXPECT_EQ(battle.CurrentGameState(), MainGameMgr::GameState::RoundStart);
}

TEST_F(DebugLog, ButtonClearsLog) {
    log.AddLine("old");
    EXPECT_EQ(log.numberOfItems(grid), 1);
    finger.Tap(*node.Find(button));
    EXPECT_EQ(log.numberOfItems(grid), 0);
}

struct TestScripts : host::TemplateFiles {};

TEST_F(TestScripts, ObjectFacesTarget) {
    RegisterWaitingComponents();
    const host::Node& node = Load(R"({
        "/From": {"position": [1, 1, 1]}, "/To": {"position": [4, 5, 1]},
        "TestRuntimeLookAt": {"from": "From", "lookAt": "To"}})");
    const Vector3 forward = node.Find("From")->transform.WorldRotation() * Vector3(0, 0, 1);
    // The target is 5 units away: 3 to the right and 4 up.
    host::ExpectNear(forward, {3 / 5.0f, 4 / 5.0f, 0}, 0.001f);
}

}  // namespace
}  // namespace ruvo

#endif
