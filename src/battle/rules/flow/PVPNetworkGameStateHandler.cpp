#include "battle/rules/flow/PVPNetworkGameStateHandler.h"

#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/flow/OpponentMonitor.h"

namespace ruvo {

PVPNetworkGameStateHandler::PVPNetworkGameStateHandler(MainGameMgr& mainGameMgr)
    : GameStateHandler(mainGameMgr),
      subscription(Service<OpponentMonitor>().OnOpponentLeft.Subscribe(
          [this] { OnOpponentDisconnected(); })),
      isDisconnected(Service<OpponentMonitor>().HasLeft()) {}

void PVPNetworkGameStateHandler::OnMainGameStateChanged(NetState state, const BattleRequest& data) {
    const bool isEnd = state == NetState::net_next_round && mainGameMgr.GetBattle().IsGameEnd();
    if (isDisconnected || isEnd) return GameStateHandler::OnMainGameStateChanged(state, data);
    mainGameMgr.GetServices().Send(data);
}

void PVPNetworkGameStateHandler::OnOpponentDisconnected() {
    if (std::exchange(isDisconnected, true)) return;
    mainGameMgr.OnOpponentLeft();
}

void PVPNetworkGameStateHandler::OnFrame(float seconds) {
    const float previousWaitingTime = waitingTime;
    if (!mainGameMgr.IsWaitingForServer()) {
        if (previousWaitingTime >= waitingPopupDelay) mainGameMgr.GetUI().CloseWaitingPopups();
        waitingTime = 0;
        return;
    }
    waitingTime += seconds;
    if (previousWaitingTime < waitingPopupDelay && waitingTime >= waitingPopupDelay)
        mainGameMgr.GetUI().ShowWaitingPopup();
    if (previousWaitingTime >= waitingConfirmationDelay || waitingTime < waitingConfirmationDelay)
        return;
    mainGameMgr.GetUI().ShowKeepWaitingConfirmation(
        [this, battle = host::Ref(&mainGameMgr)](bool shouldKeepWaiting) {
            if (!battle) return;
            waitingTime = 0;
            if (!shouldKeepWaiting) mainGameMgr.GetServices().Disconnect();
        });
}

}  // namespace ruvo
