#pragma once

#include "connection/model/answers/SocialAnswers.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// Tells the player at home who would like to have a duel: a friend, or anybody.
class HomeInvitations final : public host::Component {
public:
    void OnCreated() override;

private:
    /// None takes the last one back.
    void OnReceivedPVPInvitation(const NetLobbyInvitation* card);
    void OnReceivedBoardcastBattle() const;

    host::Ref<HUD> invitationFdHUD;
};

}  // namespace ruvo
