#pragma once

#include <array>

#include "creatures/teams/TeamCharPreview.h"
#include "creatures/teams/TeamEditMemberDetail.h"
#include "creatures/teams/TeamViewBaseLayer.h"

namespace ruvo {

/// Displays a team member's card and, if the template supports it, the member's details.
class TeamEditMemberInfo : public host::Component {
public:
    void OnCreated() override;

    void setRuvo(const Ruvo& ruvo);
    /// Shows the team member if `active` is true, or an empty slot if it is false.
    void SetActive(bool active);
    void SetTapListener(ISelectedTeamMember* callback) { iISelectedCallback = callback; }
    TeamCharPreview& PreviewCard() const { return *charPreview; }

private:
    host::Part<host::RectTransform> locator{this, "CharPreviewLocator"};
    host::Part<TeamEditMemberDetail> attributes{this, "CharAttribute/Bg/RuvoDetail",
                                                host::Presence::Optional};
    host::Ref<TeamCharPreview> charPreview;
    host::Ref<ISelectedTeamMember> iISelectedCallback;
    int32_t slotIndex = 0;

public:
    static constexpr auto fields = Fields(Field("idx", &TeamEditMemberInfo::slotIndex));
};

/// Displays the three slots of a team.
class TeamEditMemberGroup : public host::Component {
public:
    void Init(TeamViewBaseLayer& manager, const RuvoList& list);
    /// Shows the given team members in slot order. Null entries clear their slots.
    void UpdateMember(const RuvoList& list);

private:
    host::Ref<TeamViewBaseLayer> manager;
    std::array<host::Part<TeamEditMemberInfo>, Def::MaxTeamMemberCount> members{
        {{this, "CharacterSlot (1)"}, {this, "CharacterSlot (2)"}, {this, "CharacterSlot (3)"}}};
};

}  // namespace ruvo
