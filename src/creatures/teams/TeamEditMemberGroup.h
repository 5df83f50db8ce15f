#pragma once

#include <array>

#include "creatures/teams/TeamCharPreview.h"
#include "creatures/teams/TeamEditMemberDetail.h"
#include "creatures/teams/TeamViewBaseLayer.h"

namespace ruvo {

/// A team slot with its member's card. Some templates also include the member's details.
class TeamEditMemberInfo : public host::Component {
public:
    void OnCreated() override;

    void setRuvo(const Ruvo& ruvo);
    /// If false, shows a free slot.
    void SetActive(bool active);
    /// Sets the tap listener.
    void SetSelectedCallback(ISelectedTeamMember* callback) { iISelectedCallback = callback; }
    TeamCharPreview& CharPreview() const { return *charPreview; }

private:
    host::Part<host::RectTransform> locator{this, "CharPreviewLocator"};
    host::Part<TeamEditMemberDetail> attributes{this, "CharAttribute/Bg/RuvoDetail",
                                                host::Need::Optional};
    host::Ref<TeamCharPreview> charPreview;
    host::Ref<ISelectedTeamMember> iISelectedCallback;
    int32_t idx = 0;

public:
    static constexpr auto fields = Fields(Field("idx", &TeamEditMemberInfo::idx));
};

/// The three slots of a team.
class TeamEditMemberGroup : public host::Component {
public:
    void Init(TeamViewBaseLayer& manager, const RuvoList& list);
    /// Shows the members of a team in slot order. Null clears a slot.
    void UpdateMember(const RuvoList& list);

private:
    host::Ref<TeamViewBaseLayer> manager;
    std::array<host::Part<TeamEditMemberInfo>, Def::MaxTeamMemberCount> members{
        {{this, "CharacterSlot (1)"}, {this, "CharacterSlot (2)"}, {this, "CharacterSlot (3)"}}};
};

}  // namespace ruvo
