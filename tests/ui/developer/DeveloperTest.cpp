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
using testing::StartsWith;

/// A fixture with a battle in which the player's creature has two skills.
struct DeveloperTools : Game {
    DeveloperTools() {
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

    DebugBattleMgr& panel =
        *host::CreateFromTemplate("Prefab/Developer/DebugBattleMgr", &canvas).Get<DebugBattleMgr>();
    const host::Node& node = panel.GetNode();
};

TEST_F(DebugPanel, StopsAIOnlyWhileShown) {
    EXPECT_FALSE(panel.IsAIStopped());
    Show();
    EXPECT_TRUE(panel.IsAIStopped()) << "this switch is on by default";
}

TEST_F(DebugPanel, SwitchForcesAttacksToMiss) {
    Show();
    EXPECT_FALSE(panel.AreAttacksForcedToMiss());
    finger.Tap(*node.Find("Switches/AllMiss"));
    EXPECT_TRUE(panel.AreAttacksForcedToMiss());
}

TEST_F(DebugPanel, ListsSelectedSkills) {
    Show();
    const host::Node& secondSkill = *node.Find("Buttons/Button (1)");
    const host::Node& missingSkill = *node.Find("Buttons/Button (2)");
    finger.Tap(secondSkill);
    finger.Tap(missingSkill);
    EXPECT_THAT(panel.SelectedCommandIds(), ElementsAre(Arena::firstSkill));
    EXPECT_EQ(node.Find("Input")->Get<host::Text>()->GetText(), "Input List:\n2\n");
    EXPECT_THAT(node.Find("Pool")->Get<host::Text>()->GetText(), StartsWith("pool:"));

    panel.Clear();
    EXPECT_THAT(panel.SelectedCommandIds(), IsEmpty());
}

struct DebugLog : DeveloperTools {
    DebugLog() {
        log.AddLine("one");
        app.AdvanceFrame();
    }
    const host::Node& node = host::CreateFromTemplate("Prefab/Developer/DebugLogDetail", &canvas);
    DebugLogDetail& log = *node.Get<DebugLogDetail>();
    GridView& grid = *node.Find("UI_GridView")->Get<GridView>();
};

TEST_F(DebugLog, ShowsItsLines) {
    log.Show();
    app.AdvanceFrame();
    EXPECT_EQ(grid.GetCell(0)->GetComp<host::Text>("Text")->GetText(), "one");
}

TEST_F(DebugLog, ButtonAdvancesTheBattleAndClearsTheLog) {
    finger.Tap(*node.Find("BtnNext"));
    EXPECT_EQ(battle.CurrentGameState(), MainGameMgr::GameState::RoundStart);
    EXPECT_EQ(log.numberOfItems(grid), 0);
}

TEST_F(DeveloperTools, ObjectRotatesTowardsTarget) {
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
