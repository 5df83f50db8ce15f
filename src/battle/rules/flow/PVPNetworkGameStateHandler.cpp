#include "battle/rules/flow/PVPNetworkGameStateHandler.h"

#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/flow/RivalMonitor.h"

namespace ruvo {

PVPNetworkGameStateHandler::PVPNetworkGameStateHandler(MainGameMgr& mainGameMgr)
    : GameStateHandler(mainGameMgr),
      subscription(
          Service<RivalMonitor>().OnRivalLeft.Subscribe([this] { OnPlayerDisconnected(); })),
      isDisconnected(Service<RivalMonitor>().HasLeft()) {}

void PVPNetworkGameStateHandler::OnMainGameStateChanged(NetState state, const BattleRequest& data) {
    const bool isEnd = state == NetState::net_next_round && mainGameMgr.GetBattle().IsGameEnd();
    if (isDisconnected || isEnd) return GameStateHandler::OnMainGameStateChanged(state, data);
    mainGameMgr.GetServices().Send(data);
}

void PVPNetworkGameStateHandler::OnPlayerDisconnected() {
    if (std::exchange(isDisconnected, true)) return;
    mainGameMgr.OnRivalLeft();
}

void PVPNetworkGameStateHandler::OnFrame(float seconds) {
    const float before = waitingTime;
    if (!mainGameMgr.IsWaitingForServer()) {
        if (before >= waitingPopupDelay) mainGameMgr.DisplayUI().CloseWaitingPopups();
        waitingTime = 0;
        return;
    }
    waitingTime += seconds;
    if (before < waitingPopupDelay && waitingTime >= waitingPopupDelay)
        mainGameMgr.DisplayUI().ShowWaitingPopup();
    if (before >= waitingQuestionDelay || waitingTime < waitingQuestionDelay) return;
    mainGameMgr.DisplayUI().ShowKeepWaitingConfirmation(
        [this, battle = host::Ref(&mainGameMgr)](bool waitOn) {
            if (!battle) return;
            waitingTime = 0;
            if (!waitOn) mainGameMgr.GetServices().Disconnect();
        });
}

}  // namespace ruvo
