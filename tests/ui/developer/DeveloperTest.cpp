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

struct DeveloperTools : Game {
    DeveloperTools() {
        arena.AddCreature(Def::TeamSide::Player, {1, 2});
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

TEST_F(DeveloperTools, PanelSwitchesWorkOnlyWhileShown) {
    host::Node& node = host::CreateFromTemplate("Prefab/Developer/DebugBattleMgr", &canvas);
    auto& panel = *node.Get<DebugBattleMgr>();
    panel.Init(battle);
    EXPECT_FALSE(panel.IsAIStopped());
    panel.Active(true);
    EXPECT_TRUE(panel.IsAIStopped());
    EXPECT_FALSE(panel.AreAttacksForcedToMiss());
    app.AdvanceFrame();
    finger.Tap(*node.Find("Switches/AllMiss"));
    EXPECT_TRUE(panel.AreAttacksForcedToMiss());
    finger.Tap(*node.Find("Buttons/Button (1)"));
    finger.Tap(*node.Find("Buttons/Button (2)"));
    EXPECT_THAT(panel.SelectedCommandIds(), ElementsAre(2)) << "the third button has no ball";
    EXPECT_EQ(node.Find("Input")->Get<host::Text>()->GetText(), "Input List:\n2\n");
    EXPECT_TRUE(node.Find("Pool")->Get<host::Text>()->GetText().starts_with("pool:"));
    panel.Clear();
    EXPECT_THAT(panel.SelectedCommandIds(), ElementsAre());
}

TEST_F(DeveloperTools, LogButtonAdvancesTheBattle) {
    host::Node& node = host::CreateFromTemplate("Prefab/Developer/DebugLogDetail", &canvas);
    auto& log = *node.Get<DebugLogDetail>();
    log.AddLine("one");
    log.AddLine("two");
    app.AdvanceFrame();
    finger.Tap(*node.Find("BtnNext"));
    EXPECT_EQ(battle.CurrentGameState(), MainGameMgr::GameState::RoundStart);
    log.AddLine("three");
    log.Show();
    app.AdvanceFrame();
    auto& grid = *node.Find("UI_GridView")->Get<GridView>();
    EXPECT_EQ(log.numberOfItems(grid), 1);
    EXPECT_EQ(grid.GetCell(0)->GetComp<host::Text>("Text")->GetText(), "three");
}

TEST_F(DeveloperTools, ObjectRotatesTowardsTarget) {
    RegisterWaitingComponents();
    const host::Node& from = *Load(R"({
        "/From": {"position": [1, 1, 1]}, "/To": {"position": [4, 5, 1]},
        "TestRuntimeLookAt": {"from": "From", "lookAt": "To"}})")
                                  .Find("From");
    const Vector3 forward = from.transform.WorldRotation() * Vector3(0, 0, 1);
    EXPECT_NEAR(forward.x, 0.6f, 0.001f);
    EXPECT_NEAR(forward.y, 0.8f, 0.001f);
}

}  // namespace
}  // namespace ruvo

#endif
