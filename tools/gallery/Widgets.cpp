#include "tools/gallery/Widgets.h"

#include "creatures/AttributeInfoHUD.h"
#include "creatures/GameCharacterName.h"
#include "creatures/GameCharacterSkillCell.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/waiting/RuvoDetails.h"
#include "definitions/def/Screens.h"
#include "tests/ui/GameData.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

/// Signs in a player with four teams. One member has no life points, and one slot is free.
void SignInWithTeams() {
    Player& player = SignIn();
    int32_t shift = 0;
    for (const auto& ruvo : player.Ruvos().GetAllRuvo()) {
        RuvoValues values = ruvo->Values();
        const auto next = [&shift] { return shift = (shift + 7) % 33; };
        values.attributeShifts = {next(), next(), next(), next(), next()};
        ruvo->UpdateRuvo(values);
    }
    player.Ruvos().ChangeLP("r6", 0);
    std::vector<Team> teams;
    for (int32_t i = 0; i < Def::MaxTeamCount; ++i) {
        const auto uid = [i](int32_t index) { return "r" + std::to_string(i * 3 + index); };
        teams.emplace_back(i).UpdateMember({uid(1), i == 2 ? "" : uid(2), uid(3)});
    }
    player.Teams().SetTeam(teams);
}

class TeamWidgets : public TeamViewBaseLayer {
public:
    void OnCreated() override {
        TeamViewBaseLayer::OnCreated();
        Listen(helpButton->Clicked, [] { OpenPopup<AttributeInfoHUD>(); });
        InitCurrentRuvo();
        group->Init(*this, currentRuvos);
        teamSelector->Init(*this, CurrentTeamIdx());
        select(0);
    }
    void OnTeamIdxChanged(int32_t idx) override {
        TeamViewBaseLayer::OnTeamIdxChanged(idx);
        group->UpdateMember(currentRuvos);
    }
    void select(int32_t idx) override {
        const auto& ruvo = currentRuvos.at(static_cast<std::size_t>(idx));
        if (!ruvo) return;
        icon->SetRuvo(ruvo->SpeciesId());
        name->setRuvo(*ruvo, true);
        attributes->setRuvo(ruvo);
        skills->UpdateView(ruvo->SkillList());
        grid->setAttribute(ruvo.get());
        newRuvo->SetAttribute(*ruvo);
        detail->SetRuvo(ruvo.get());
        infos->setAttribute(*ruvo);
        levelUp->SetLevelUpAttributes(*ruvo, std::array{12, 3, 2, 4, 1});
    }

private:
    host::Part<TeamEditTeamIdx> teamSelector{this, "Content/Pager"};
    host::Part<TeamEditMemberGroup> group{this, "Content/Slots"};
    host::Part<GameCharacterBigIcon> icon{this, "Content/Chosen/Icon"};
    host::Part<GameCharacterName> name{this, "Content/Chosen/Name"};
    host::Part<UIButton> helpButton{this, "Content/Chosen/Help"};
    host::Part<GameCharacterAttributeContent> attributes{this, "Content/RuvoDetail"};
    host::Part<GameCharacterSkillContent> skills{this, "Content/Skills"};
    host::Part<RuvoAttributeCommonUI> grid{this, "Content/Grid/Values"};
    host::Part<RuvoDetailNewCharacter> newRuvo{this, "Content/New"};
    host::Part<RuvoDetailWithIcon> detail{this, "Content/Detail"};
    host::Part<GameCharacterAttributeInfoGroup> infos{this, "Content/Infos"};
    host::Part<GameCharacterAttributeInfoGroup> levelUp{this, "Content/LevelUp"};
};

}  // namespace

void InitWidgetsPage(host::Node& page) {
    SignInWithTeams();
    page.Add<TeamWidgets>();
}

}  // namespace ruvo
