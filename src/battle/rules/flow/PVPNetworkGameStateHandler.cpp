#include "battle/rules/flow/PVPNetworkGameStateHandler.h"

#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/flow/RivalWatch.h"

namespace ruvo {

PVPNetworkGameStateHandler::PVPNetworkGameStateHandler(MainGameMgr& mainGameMgr)
    : GameStateHandler(mainGameMgr),
      subscription(Service<RivalWatch>().OnLeft.Subscribe([this] { OnPlayerDisconnected(); })),
      isDisconnected(Service<RivalWatch>().HasLeft()) {}

void PVPNetworkGameStateHandler::OnMainGameStateChanged(NetState state, const BattleRequest& data) {
    const bool isEnd = state == NetState::net_next_round && mainGameMgr.GetBattle().IsGameEnd();
    if (isDisconnected || isEnd) return GameStateHandler::OnMainGameStateChanged(state, data);
    mainGameMgr.Outside().Send(data);
}

void PVPNetworkGameStateHandler::OnPlayerDisconnected() {
    if (std::exchange(isDisconnected, true)) return;
    mainGameMgr.OnRivalLeft();
}

void PVPNetworkGameStateHandler::OnFrame(float seconds) {
    const float before = silence;
    if (!mainGameMgr.IsWaitingForServer()) {
        if (before >= calm) mainGameMgr.DisplayUI().StopAsking();
        silence = 0;
        return;
    }
    silence += seconds;
    if (before < calm && silence >= calm) mainGameMgr.DisplayUI().ShowWaiting();
    if (before >= patience || silence < patience) return;
    mainGameMgr.DisplayUI().AskToWaitOn([this, battle = host::Ref(&mainGameMgr)](bool waitOn) {
        if (!battle) return;
        silence = 0;
        if (!waitOn) mainGameMgr.Outside().Disconnect();
    });
}

}  // namespace ruvo
