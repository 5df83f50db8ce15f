#pragma once

#include <array>

#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Hears which slot of a team was tapped.
class ISelectedTeamMember {
public:
    virtual ~ISelectedTeamMember() = default;
    virtual void select(int32_t idx) = 0;
};

/// What the screens have in common that show one of the player's teams.
///
/// They start with `InitCurrentRuvo` or `OnTeamIdxChanged`, give themselves to their
/// `TeamEditTeamIdx`, and hand `currentRuvos` to their `TeamEditMemberGroup` whenever
/// `OnTeamIdxChanged` tells of another team.
class TeamViewBaseLayer : public UIBaseView, public ISelectedTeamMember {
public:
    /// Takes the members of the current team from the player's.
    void InitCurrentRuvo();
    virtual void OnTeamIdxChanged(int32_t idx);
    void select(int32_t) override {}

    int32_t CurrentTeamIdx() const { return currentTeamIdx; }

protected:
    /// By their slots. None for a free one, and for a creature that is gone.
    RuvoList currentRuvos = RuvoList(Def::MaxTeamMemberCount);
    int32_t currentTeamIdx = 0;
};

/// Turns the pages from team to team.
class TeamEditTeamIdx : public host::Component {
public:
    void OnCreated() override;

    /// Tells the manager when this is another team than the one shown before.
    void Init(TeamViewBaseLayer& manager, int32_t teamIdx);
    /// So many teams further; the first one follows the last.
    void ChangeTeamIdx(int32_t count);

private:
    void OnToggleChange(bool isOn, int32_t idx);

    host::Ref<TeamViewBaseLayer> manager;
    host::Part<UIButton> btnPre{this, "btnPre"};
    host::Part<UIButton> btnNext{this, "btnNext"};
    host::Part<host::Image> imgPre{this, "btnPre/Image"};
    host::Part<host::Image> imgNext{this, "btnNext/Image"};
    std::array<host::Part<host::Toggle>, Def::MaxTeamCount> toggles{{{this, "IdxGroup/idx (0)"},
                                                                     {this, "IdxGroup/idx (1)"},
                                                                     {this, "IdxGroup/idx (2)"},
                                                                     {this, "IdxGroup/idx (3)"},
                                                                     {this, "IdxGroup/idx (4)"}}};
};

}  // namespace ruvo
