#pragma once

#include <set>
#include <string>
#include <vector>

#include "ui/popups/HUD.h"

namespace ruvo {

struct NetLobbyInvitation;

/// A component that shows duel invitations in the home scene, both from friends and from players
/// looking for a random rival.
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
    /// The open popups, and the UIDs of the friends who sent the invitations.
    std::vector<InvitationPopup> invitationPopups;
    /// The UIDs of friends whose invitations are postponed while the player has another rival.
    std::set<std::string> postponedFriendUids;
};

}  // namespace ruvo
