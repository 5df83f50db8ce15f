#include <gmock/gmock.h>

#include "creatures/SkillDetailHUD.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "definitions/rows/Skills.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A screen that records which team is shown, and which slot was tapped last.
struct TeamScreen : TeamViewBaseLayer {
    void OnTeamIdxChanged(int32_t idx) override {
        TeamViewBaseLayer::OnTeamIdxChanged(idx);
        shownTeams.push_back(idx);
    }
    void select(int32_t idx) override { tappedSlotIndex = idx; }
    const RuvoList& Members() const { return currentRuvos; }

    std::vector<int32_t> shownTeams;
    int32_t tappedSlotIndex = -1;
};

struct TeamWidgets : GameWithData {
    Player& player = SignIn();
    TeamScreen& screen = MakeNode<>("Screen", &canvas, {704, 1254}).Add<TeamScreen>();
    host::Finger finger;
};

TEST_F(TeamWidgets, PagerWrapsAroundAllTeams) {
    player.Teams().SetTeam(std::vector<Team>(5, Team(0)));
    const host::Node& node = host::CreateFromTemplate("Pieces/teamPager", &screen.GetNode());
    auto& pager = *node.Get<TeamEditTeamIdx>();
    pager.Init(screen, 0);
    EXPECT_THAT(screen.shownTeams, IsEmpty()) << "the first team was already selected";

    pager.Init(screen, 3);
    for (const char* button : {"btnNext", "btnNext", "btnPre", "IdxGroup/idx (1)"}) {
        finger.Tap(*node.Find(button));
    }
    EXPECT_THAT(screen.shownTeams, ElementsAre(3, 4, 0, 4, 1));
}

/// A fixture with a team of a healthy creature, an empty slot, and a creature without life points.
struct TeamSlots : TeamWidgets {
    TeamSlots() {
        constexpr int32_t teamIndex = 2;
        std::vector<Team> teams(5, Team(0));
        teams[teamIndex].UpdateMember({"r1", "gone", "r2"});
        player.Teams().SetTeam(teams);
        player.Ruvos().ChangeLP("r2", 0);
        screen.OnTeamIdxChanged(teamIndex);
        group.Init(screen, screen.Members());
    }
    const host::Node& FindNode(int slot, const std::string& path) const {
        return *group.GetNode().Find("CharacterSlot (" + std::to_string(slot) + ")/" + path);
    }
    std::string GetTextAt(int slot, const std::string& path) const {
        return FindNode(slot, path).Get<UIText>()->GetText();
    }
    /// Returns the slots in which the given part is visible.
    std::vector<int> FindSlotsWith(const std::string& path) const {
        std::vector<int> slots;
        for (const int slot : {healthy, empty, tired}) {
            if (FindNode(slot, path).IsActive()) slots.push_back(slot);
        }
        return slots;
    }

    static constexpr int healthy = 1, empty = 2, tired = 3;
    const std::string card = "CharPreviewLocator/CharPreview/",
                      details = "CharAttribute/Bg/RuvoDetail/";
    TeamEditMemberGroup& group =
        *host::CreateFromTemplate("Pieces/teamSlots", &screen.GetNode()).Get<TeamEditMemberGroup>();
};

TEST_F(TeamSlots, MissingCreatureLeavesItsSlotEmpty) {
    EXPECT_THAT(screen.Members(),
                ElementsAre(player.Ruvos().getRuvo("r1"), nullptr, player.Ruvos().getRuvo("r2")));
    EXPECT_THAT(FindSlotsWith(card + "Border/Free"), ElementsAre(empty));
    EXPECT_THAT(FindSlotsWith(details + "ImgUnknown"), ElementsAre(empty));
}

TEST_F(TeamSlots, WarnWhenEmptyOrTired) {
    const auto warning = card + "Border/TxtWarning";
    EXPECT_THAT(FindSlotsWith(warning), ElementsAre(empty, tired));
    EXPECT_EQ(GetTextAt(empty, warning), "Empty slot");
    EXPECT_EQ(GetTextAt(tired, warning), "Very tired");
}

TEST_F(TeamSlots, CapturedMemberIsLockedButKeepsItsDetails) {
    const auto lock = card + "Border/Lock";
    EXPECT_THAT(FindSlotsWith(lock), IsEmpty());

    Ruvo& member = *screen.Members()[0];
    member.SetStatus(RuvoStatus::kKidnapped);
    group.UpdateMember(screen.Members());

    EXPECT_THAT(FindSlotsWith(lock), ElementsAre(healthy));
    EXPECT_THAT(FindSlotsWith(details + "ImgUnknown"), ElementsAre(empty));
    EXPECT_EQ(GetTextAt(healthy, card + "LvBg/TxtLv"), "Lv " + std::to_string(member.Level()));
}

TEST_F(TeamSlots, TapSelectsSlot) {
    finger.Tap(FindNode(empty, "CharPreviewLocator/CharPreview"));
    constexpr int32_t secondSlot = 1;
    EXPECT_EQ(screen.tappedSlotIndex, secondSlot);
}

TEST_F(TeamSlots, TappedSkillIsExplained) {
    finger.Tap(FindNode(tired, details + "SkillGroup/1"));
    const auto* const bubble = HUDController::Instance().findHUD<SkillDetailHUD>();
    ASSERT_TRUE(bubble);
    const int32_t secondSkill = screen.Members()[2]->SkillList()[1];
    EXPECT_EQ(bubble->GetNode().Find("Bg/Image/Disc")->Get<UIText>()->GetText(),
              Service<StaticDataContainer>().SkillData()[secondSkill].GetSkillLang());
}

}  // namespace
}  // namespace ruvo
