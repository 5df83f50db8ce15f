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
            return mainGameMgr.qte.OnReceiveResultEnd();
        case NetState::net_next_round:
        case NetState::net_send_retire:
            return ReportEnd(data);
        case NetState::net_send_skill:
        case NetState::none:
            break;
    }
}

void GameStateHandler::ReportEnd(const BattleRequest& report) {
    if (!mainGameMgr.GetBattle().IsGameEnd() || isSendEnd) return;
    if (!endReport) endReport = report;
    isSendEnd = mainGameMgr.GetServices().Send(*endReport);
}

void PVEGameStateHandler::OnMainGameStateChanged(NetState state, const BattleRequest& data) {
    const Battle& battle = mainGameMgr.GetBattle();
    if (state == NetState::net_send_retire) {
        ReportEnd(CreateEndReport(battle, NetFinishStatus::Retire, {{0, 0, 0}}));
    } else if (state == NetState::net_next_round) {
        const bool isWin = battle.Result() == Battle::ResultState::Victory;
        ReportEnd(CreateEndReport(battle, isWin ? NetFinishStatus::Win : NetFinishStatus::Lose,
                                  std::get<C2SBattleRoundNext>(data).hp));
    } else {
        GameStateHandler::OnMainGameStateChanged(state, data);
    }
}

BattleRequest PVEGameStateHandler::CreateEndReport(const Battle& battle, NetFinishStatus win,
                                                   const NullableList<int32_t>& hp) {
    using enum Def::GameBattleMode;
    if (battle.gameMode == PVPAggression) return C2SFinishAggressionRequest::Build(win, *hp);
    if (battle.gameMode == PVPRescue) return C2SFinishResqueRequest::Build(win, *hp);
    if (win == NetFinishStatus::Retire) {
        return C2SFinishDungeonRequest::Build(win, *hp, 0, 0, 0, 0);
    }
    return C2SFinishDungeonRequest::Build(
        win, *hp, static_cast<int32_t>(battle.MissionRewardMask()), battle.combos.RoundMaxCombo(),
        battle.extraCoin, battle.extraExp);
}

}  // namespace ruvo
