#include "home/developer/DuelButton.h"

#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/Team.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

void DuelButton::OnCreated() {
    button->Show();
    Listen(button->Clicked, [this] { WaitForRival(!isWaitingForRival); });
    Listen(Service<LobbyController>().OnLobbyReceivedRival, [this](const std::shared_ptr<Friend>&) {
        if (!isWaitingForRival) return;
        Service<ServerLink>().send(
            C2SBattleReady::Build(Service<ProfileManager>().Me().Teams().LastSelectedTeam()));
    });
    // A rival who leaves before the battle begins makes room for the next one.
    Listen(NotificationHelper::Instance().getNotificationEventList(
               NotificationDef::kEventBattlePlayerBecomeDisconnect),
           [this](const AnyRef&) {
               if (isWaitingForRival) WaitForRival(true);
           });
}

void DuelButton::WaitForRival(bool value) {
    isWaitingForRival = value;
    button->setText(value ? "Stop waiting" : "Duel");
    auto& lobby = Service<LobbyController>();
    value ? lobby.EnterLobby(LobbyController::LobbyMode::Random, {}, false) : lobby.QuitLobby();
}

}  // namespace ruvo
