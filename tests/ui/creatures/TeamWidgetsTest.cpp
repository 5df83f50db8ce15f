#include "creatures/SkillDetailHUD.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "definitions/rows/Skills.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct TeamScreen : TeamViewBaseLayer {
    void OnTeamIdxChanged(int32_t idx) override {
        TeamViewBaseLayer::OnTeamIdxChanged(idx);
        changes.push_back(idx);
    }
    void select(int32_t idx) override { selected = idx; }
    const RuvoList& Members() const { return currentRuvos; }

    std::vector<int32_t> changes;
    int32_t selected = -1;
};

struct TeamWidgets : GameWithData {
    TeamWidgets() {
        std::vector<Team> teams(5, Team(0));
        teams[2].UpdateMember({"r1", "gone", "r2"});
        player.Teams().SetTeam(teams);
    }

    Player& player = SignIn();
    TeamScreen& screen = MakeNode<>("Screen", &canvas, {704, 1254}).Add<TeamScreen>();
};

TEST_F(TeamWidgets, PagerWrapsAroundAllTeams) {
    auto& node = host::CreateFromTemplate("Pieces/teamPager", &screen.GetNode());
    auto& pager = *node.Get<TeamEditTeamIdx>();
    pager.Init(screen, 0);
    EXPECT_EQ(screen.changes, std::vector<int32_t>{});
    pager.Init(screen, 2);
    host::Finger finger;
    for (const char* button : {"btnNext", "btnNext", "btnNext", "btnPre", "IdxGroup/idx (1)"}) {
        finger.Tap(*node.Find(button));
    }
    EXPECT_EQ(screen.changes, (std::vector{2, 3, 4, 0, 4, 1}));
}

TEST_F(TeamWidgets, EachSlotShowsItsMember) {
    auto& node = host::CreateFromTemplate("Pieces/teamSlots", &screen.GetNode());
    auto& group = *node.Get<TeamEditMemberGroup>();
    player.Ruvos().ChangeLP("r2", 0);
    screen.OnTeamIdxChanged(2);
    EXPECT_EQ(screen.Members(),
              (RuvoList{player.Ruvos().getRuvo("r1"), nullptr, player.Ruvos().getRuvo("r2")}));
    group.Init(screen, screen.Members());
    const auto findNode = [&](int slot, const char* path) -> const host::Node& {
        return *node.Find("CharacterSlot (" + std::to_string(slot) + ")")->Find(path);
    };
    const auto getWarning = [&](int slot) {
        const host::Node& text = findNode(slot, "CharPreviewLocator/CharPreview/Border/TxtWarning");
        return text.IsActive() ? text.Get<UIText>()->GetText() : "";
    };
    EXPECT_EQ(getWarning(1), "");
    EXPECT_EQ(getWarning(2), "Empty slot");
    EXPECT_EQ(getWarning(3), "Very tired");
    const auto isFree = [&](int slot) {
        return findNode(slot, "CharPreviewLocator/CharPreview/Border/Free").IsActive();
    };
    EXPECT_TRUE(!isFree(1) && isFree(2) && !isFree(3));
    const auto isLocked = [&](int slot) {
        return findNode(slot, "CharPreviewLocator/CharPreview/Border/Lock").IsActive();
    };
    EXPECT_FALSE(isLocked(1) || isLocked(2) || isLocked(3));
    screen.Members()[0]->SetStatus(RuvoStatus::kKidnapped);
    group.UpdateMember(screen.Members());
    EXPECT_TRUE(isLocked(1));
    const char* const details = "CharAttribute/Bg/RuvoDetail/ImgUnknown";
    EXPECT_TRUE(!findNode(1, details).IsActive() && findNode(2, details).IsActive());
    EXPECT_EQ(findNode(1, "CharPreviewLocator/CharPreview/LvBg/TxtLv").Get<UIText>()->GetText(),
              "Lv " + std::to_string(screen.Members()[0]->Level()));

    host::Finger finger;
    finger.Tap(findNode(2, "CharPreviewLocator/CharPreview"));
    EXPECT_EQ(screen.selected, 1);
    const auto skills = screen.Members()[2]->SkillList();
    finger.Tap(findNode(3, "CharAttribute/Bg/RuvoDetail/SkillGroup/1"));
    const auto* const bubble = HUDController::Instance().findHUD<SkillDetailHUD>();
    ASSERT_TRUE(bubble);
    EXPECT_EQ(bubble->GetNode().Find("Bg/Image/Disc")->Get<UIText>()->GetText(),
              Service<StaticDataContainer>().SkillData()[skills[1]].GetSkillLang());
}

}  // namespace
}  // namespace ruvo
