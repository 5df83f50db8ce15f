#include "battle/rules/flow/GameStateHandler.h"

#include "battle/rules/flow/MainGameMgr.h"

namespace ruvo {

void GameStateHandler::OnMainGameStateChanged(NetState state, const BattleRequest& data) {
    switch (state) {
        case NetState::net_init_finish:
            return mainGameMgr.roundStart.OnInitFinish();
        case NetState::net_send_fever:
            return mainGameMgr.input.OnReceiveInputEnd(0);
        case NetState::net_send_qte_input:
            return mainGameMgr.qte.OnReceiveInputEnd(0);
        case NetState::net_send_qte_finish:
            return mainGameMgr.qte.OnOpponentFinished();
        case NetState::net_next_round:
        case NetState::net_send_retire:
            return ReportResult(data);
        case NetState::net_send_skill:
        case NetState::none:
            break;
    }
}

void GameStateHandler::ReportResult(const BattleRequest& request) {
    if (!mainGameMgr.GetBattle().IsGameEnd() || isSendEnd) return;
    if (!resultRequest) resultRequest = request;
    isSendEnd = mainGameMgr.GetServices().Send(*resultRequest);
}

void PVEGameStateHandler::OnMainGameStateChanged(NetState state, const BattleRequest& data) {
    const Battle& battle = mainGameMgr.GetBattle();
    if (state == NetState::net_send_retire) {
        ReportResult(CreateResultRequest(battle, NetFinishStatus::Retire, {{0, 0, 0}}));
    } else if (state == NetState::net_next_round) {
        const bool isWin = battle.Result() == Battle::ResultState::Victory;
        ReportResult(CreateResultRequest(battle,
                                         isWin ? NetFinishStatus::Win : NetFinishStatus::Lose,
                                         std::get<C2SBattleRoundNext>(data).hp));
    } else {
        GameStateHandler::OnMainGameStateChanged(state, data);
    }
}

BattleRequest PVEGameStateHandler::CreateResultRequest(const Battle& battle, NetFinishStatus status,
                                                       const NullableList<int32_t>& hp) {
    using enum Def::GameBattleMode;
    if (battle.gameMode == PVPAggression) return C2SFinishAggressionRequest::Build(status, *hp);
    if (battle.gameMode == PVPRescue) return C2SFinishResqueRequest::Build(status, *hp);
    if (status == NetFinishStatus::Retire) {
        return C2SFinishDungeonRequest::Build(status, *hp, 0, 0, 0, 0);
    }
    return C2SFinishDungeonRequest::Build(
        status, *hp, static_cast<int32_t>(battle.MissionRewardMask()),
        battle.comboCounter.RoundMaxCombo(), battle.extraCoin, battle.extraExp);
}

}  // namespace ruvo
