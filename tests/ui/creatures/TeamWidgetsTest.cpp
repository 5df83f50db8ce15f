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

/// A fixture with a pager for five teams.
struct TeamPager : TeamWidgets {
    TeamPager() { player.Teams().SetTeam(std::vector<Team>(5, Team(0))); }
    void Tap(const char* button) { finger.Tap(*node.Find(button)); }

    static constexpr auto previousButton = "btnPre", nextButton = "btnNext";
    const host::Node& node = host::CreateFromTemplate("Pieces/teamPager", &screen.GetNode());
    TeamEditTeamIdx& pager = *node.Get<TeamEditTeamIdx>();
};

TEST_F(TeamPager, OpensWithGivenTeam) {
    pager.Init(screen, 3);
    EXPECT_THAT(screen.shownTeams, ElementsAre(3));
}

TEST_F(TeamPager, DoesNotReportFirstTeamWhenOpened) {
    pager.Init(screen, 0);
    EXPECT_THAT(screen.shownTeams, IsEmpty());
    Tap(nextButton);
    EXPECT_THAT(screen.shownTeams, ElementsAre(1));
}

TEST_F(TeamPager, ArrowsWrapAround) {
    constexpr int32_t lastTeam = 4;
    pager.Init(screen, lastTeam);
    Tap(nextButton);
    Tap(previousButton);
    Tap(previousButton);
    EXPECT_THAT(screen.shownTeams, ElementsAre(lastTeam, 0, lastTeam, 3));
}

TEST_F(TeamPager, ShowsTappedTeam) {
    pager.Init(screen, 0);
    Tap("IdxGroup/idx (2)");
    EXPECT_THAT(screen.shownTeams, ElementsAre(2));
}

/// A fixture with a team of a healthy creature, an empty slot, and a creature without life points.
struct TeamSlots : TeamWidgets {
    TeamSlots() {
        player.Ruvos().ChangeLP("r2", 0);
        ShowTeam({"r1", "", "r2"});
    }
    /// Shows a team of the creatures with these UIDs.
    void ShowTeam(const std::vector<std::string>& members) {
        constexpr int32_t teamIndex = 2;
        std::vector<Team> teams(5, Team(0));
        teams[teamIndex].UpdateMember(members);
        player.Teams().SetTeam(teams);
        screen.OnTeamIdxChanged(teamIndex);
        group.Init(screen, screen.Members());
    }
    const host::Node& FindNode(int slot, const std::string& path) const {
        return *group.GetNode().Find("CharacterSlot (" + std::to_string(slot) + ")/" + path);
    }
    std::string GetTextAt(int slot, const std::string& path) const {
        return FindNode(slot, path).Get<UIText>()->GetText();
    }
    /// Returns the text of the open bubble, or "" if there is none.
    static std::string GetExplanation() {
        const auto* const bubble = HUDController::Instance().findHUD<SkillDetailHUD>();
        return bubble ? bubble->GetNode().Find("Bg/Image/Disc")->Get<UIText>()->GetText() : "";
    }
    void CaptureHealthyMember() {
        screen.Members()[0]->SetStatus(RuvoStatus::kKidnapped);
        group.UpdateMember(screen.Members());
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
    const std::string card = "CharPreviewLocator/CharPreview", emptyCard = card + "/Border/Free",
                      warning = card + "/Border/TxtWarning", lock = card + "/Border/Lock",
                      level = card + "/LvBg/TxtLv", details = "CharAttribute/Bg/RuvoDetail",
                      unknownDetails = details + "/ImgUnknown";
    TeamEditMemberGroup& group =
        *host::CreateFromTemplate("Pieces/teamSlots", &screen.GetNode()).Get<TeamEditMemberGroup>();
};

TEST_F(TeamSlots, MissingCreatureLeavesItsSlotEmpty) {
    ShowTeam({"r1", "r2", "gone"});
    EXPECT_THAT(screen.Members(),
                ElementsAre(player.Ruvos().getRuvo("r1"), player.Ruvos().getRuvo("r2"), nullptr));
    constexpr int lastSlot = 3;
    EXPECT_THAT(FindSlotsWith(emptyCard), ElementsAre(lastSlot));
}

TEST_F(TeamSlots, EmptySlotHasNoDetails) {
    EXPECT_THAT(FindSlotsWith(emptyCard), ElementsAre(empty));
    EXPECT_THAT(FindSlotsWith(unknownDetails), ElementsAre(empty));
}

TEST_F(TeamSlots, WarnWhenEmptyOrTired) {
    EXPECT_THAT(FindSlotsWith(warning), ElementsAre(empty, tired));
    EXPECT_EQ(GetTextAt(empty, warning), "Empty slot");
    EXPECT_EQ(GetTextAt(tired, warning), "Very tired");
}

TEST_F(TeamSlots, CapturedMemberIsLocked) {
    EXPECT_THAT(FindSlotsWith(lock), IsEmpty());
    CaptureHealthyMember();
    EXPECT_THAT(FindSlotsWith(lock), ElementsAre(healthy));
}

TEST_F(TeamSlots, CapturedMemberKeepsItsDetails) {
    CaptureHealthyMember();
    EXPECT_THAT(FindSlotsWith(unknownDetails), ElementsAre(empty));
    EXPECT_EQ(GetTextAt(healthy, level), "Lv " + std::to_string(screen.Members()[0]->Level()));
}

TEST_F(TeamSlots, TapSelectsSlot) {
    finger.Tap(FindNode(empty, card));
    constexpr int32_t indexOfEmptySlot = 1;
    EXPECT_EQ(screen.tappedSlotIndex, indexOfEmptySlot);
}

TEST_F(TeamSlots, TappedSkillIsExplained) {
    const int32_t secondSkill = screen.Members()[0]->SkillList()[1];
    finger.Tap(FindNode(healthy, details + "/SkillGroup/1"));
    EXPECT_EQ(GetExplanation(),
              Service<StaticDataContainer>().SkillData()[secondSkill].GetSkillLang());
}

}  // namespace
}  // namespace ruvo
