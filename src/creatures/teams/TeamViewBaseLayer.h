#pragma once

#include <array>

#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A listener interface for taps on team slots.
class ISelectedTeamMember {
public:
    virtual ~ISelectedTeamMember() = default;
    virtual void select(int32_t idx) = 0;
};

/// Base class for screens that show one of the player's teams.
///
/// Derived classes must call `InitCurrentRuvo` or `OnTeamIdxChanged` when shown, because
/// `TeamEditTeamIdx::Init` only reports changes. Overrides of `OnTeamIdxChanged` must pass
/// `currentRuvos` to the `TeamEditMemberGroup`.
class TeamViewBaseLayer : public UIBaseView, public ISelectedTeamMember {
public:
    /// Loads the members of the current team into `currentRuvos`.
    void InitCurrentRuvo();
    virtual void OnTeamIdxChanged(int32_t idx);
    void select(int32_t) override {}

    int32_t CurrentTeamIdx() const { return currentTeamIdx; }

protected:
    /// The current team's members in slot order. Empty slots and creatures that no longer exist are
    /// null.
    RuvoList currentRuvos = RuvoList(Def::MaxTeamMemberCount);
    int32_t currentTeamIdx = 0;
};

/// A control for switching between the player's teams.
class TeamEditTeamIdx : public host::Component {
public:
    void OnCreated() override;

    /// Selects a team. Notifies `manager` if this changes the selection, and of later changes.
    void Init(TeamViewBaseLayer& manager, int32_t teamIdx);
    /// Moves the selection by `count` teams. Past either end, selects the team at the other end.
    void ChangeTeamIdx(int32_t count);

private:
    void OnToggleChanged(bool isOn, int32_t idx);

    host::Ref<TeamViewBaseLayer> manager;
    host::Part<UIButton> btnPre{this, "btnPre"};
    host::Part<UIButton> btnNext{this, "btnNext"};
    host::Part<host::Image> previousArrow{this, "btnPre/Image"};
    host::Part<host::Image> nextArrow{this, "btnNext/Image"};
    std::array<host::Part<host::Toggle>, Def::MaxTeamCount> toggles{{{this, "IdxGroup/idx (0)"},
                                                                     {this, "IdxGroup/idx (1)"},
                                                                     {this, "IdxGroup/idx (2)"},
                                                                     {this, "IdxGroup/idx (3)"},
                                                                     {this, "IdxGroup/idx (4)"}}};
};

}  // namespace ruvo
