#pragma once

#include <set>
#include <string>
#include <vector>

#include "ui/popups/HUD.h"

namespace ruvo {

struct NetLobbyInvitation;

/// Shows incoming duel invitations in the home scene.
class HomeInvitations final : public host::Component {
public:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void ShowInvitation(const NetLobbyInvitation& invitation);
    /// Closes the popups for withdrawn invitations.
    void CloseWithdrawnInvitations();
    void OnReceivedBoardcastBattle() const;

    struct InvitationPopup {
        std::string uuid;
        host::Ref<HUD> popup;
    };
    /// The open invitation popups, each with the UID of the friend who sent the invitation.
    std::vector<InvitationPopup> invitationPopups;
    /// UIDs of friends whose invitations are postponed while the player is paired with another
    /// opponent.
    std::set<std::string> postponedFriendUids;
};

}  // namespace ruvo
