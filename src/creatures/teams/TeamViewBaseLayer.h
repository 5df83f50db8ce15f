#pragma once

#include <array>

#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A listener for taps on team slots.
class ISelectedTeamMember {
public:
    virtual ~ISelectedTeamMember() = default;
    virtual void select(int32_t idx) = 0;
};

/// The base class of screens that show one of the player's teams.
///
/// Derived classes must call `InitCurrentRuvo` or `OnTeamIdxChanged`, and then pass themselves to
/// `TeamEditTeamIdx::Init`. Their `OnTeamIdxChanged` must pass `currentRuvos` to the
/// `TeamEditMemberGroup`.
class TeamViewBaseLayer : public UIBaseView, public ISelectedTeamMember {
public:
    /// Loads the members of the current team.
    void InitCurrentRuvo();
    virtual void OnTeamIdxChanged(int32_t idx);
    void select(int32_t) override {}

    int32_t CurrentTeamIdx() const { return currentTeamIdx; }

protected:
    /// The members in slot order. Null for free slots and for creatures that no longer exist.
    RuvoList currentRuvos = RuvoList(Def::MaxTeamMemberCount);
    int32_t currentTeamIdx = 0;
};

/// A control for paging through the teams.
class TeamEditTeamIdx : public host::Component {
public:
    void OnCreated() override;

    /// Selects a team. Notifies `manager` if the visible team changes.
    void Init(TeamViewBaseLayer& manager, int32_t teamIdx);
    /// Moves by `count` teams and wraps around at either end.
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
