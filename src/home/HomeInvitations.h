#pragma once

#include <set>
#include <string>
#include <vector>

#include "ui/popups/HUD.h"

namespace ruvo {

struct NetLobbyInvitation;

/// Tells the player at home who would like to have a duel: a friend, or anybody.
class HomeInvitations final : public host::Component {
public:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void AskAbout(const NetLobbyInvitation& invitation);
    /// The questions about friends who don't wait any more.
    void CloseOldQuestions();
    void OnReceivedBoardcastBattle() const;

    struct Question {
        std::string uuid;
        host::Ref<HUD> popup;
    };
    /// What the player is asked, by the friends who invite.
    std::vector<Question> questions;
    /// The friends who have invited while the player had a rival.
    std::set<std::string> postponed;
};

}  // namespace ruvo
