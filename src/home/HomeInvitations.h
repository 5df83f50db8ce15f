#pragma once

#include <string>
#include <vector>

#include "connection/model/answers/SocialAnswers.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// Tells the player at home who would like to have a duel: a friend, or anybody.
class HomeInvitations final : public host::Component {
public:
    void OnCreated() override;

private:
    /// None when some are no longer valid.
    void OnReceivedPVPInvitation(const NetLobbyInvitation* card);
    void OnReceivedBoardcastBattle() const;

    struct Question {
        std::string uuid;
        host::Ref<HUD> popup;
    };
    /// What the player is asked, by the friends who invite.
    std::vector<Question> questions;
};

}  // namespace ruvo
