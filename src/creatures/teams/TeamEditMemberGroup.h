#pragma once

#include <array>

#include "creatures/teams/TeamCharPreview.h"
#include "creatures/teams/TeamEditMemberDetail.h"
#include "creatures/teams/TeamViewBaseLayer.h"

namespace ruvo {

/// A slot of a team, with the card of its member and, where there is room, the member's details.
class TeamEditMemberInfo : public host::Component {
public:
    void OnCreated() override;

    void setRuvo(const Ruvo& ruvo);
    /// False is a free slot.
    void SetActive(bool active);
    /// Hears of taps.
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
    /// By the slots; none for a free one.
    void UpdateMember(const RuvoList& list);

private:
    host::Ref<TeamViewBaseLayer> manager;
    std::array<host::Part<TeamEditMemberInfo>, Def::MaxTeamMemberCount> members{
        {{this, "CharacterSlot (1)"}, {this, "CharacterSlot (2)"}, {this, "CharacterSlot (3)"}}};
};

}  // namespace ruvo
