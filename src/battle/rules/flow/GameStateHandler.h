#pragma once

#include <optional>

#include "battle/rules/flow/BattleMessages.h"

namespace ruvo {

class Battle;
class MainGameMgr;

/// The steps that are synchronised between both clients of a real-time battle.
enum class NetState : int32_t {
    none = 0,
    net_init_finish = 1,
    net_send_skill = 2,
    net_next_round = 3,
    net_send_fever = 4,
    net_send_qte_input = 5,
    net_send_qte_finish = 6,
    net_send_retire = 7
};

/// Advances the battle from one step to the next, either locally or through the server.
class IMainGameStateHandler {
public:
    virtual ~IMainGameStateHandler() = default;

    virtual void OnMainGameStateChanged(NetState state, const BattleRequest& data) = 0;
    /// Called every frame with the unscaled frame time in seconds.
    virtual void OnFrame(float) {}
    /// True if the rival has left and been replaced by the AI.
    virtual bool IsEnemyDisconnected() const { return false; }
    /// True if the result has been sent to the server.
    virtual bool IsEndReported() const { return false; }
};

/// Completes each step locally, as if the rival had responded immediately.
class GameStateHandler : public IMainGameStateHandler {
public:
    explicit GameStateHandler(MainGameMgr& mainGameMgr) : mainGameMgr(mainGameMgr) {}

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;
    bool IsEndReported() const override { return isSendEnd; }

protected:
    /// Reports the result to the server once the battle is decided. Does nothing if the result has
    /// already been sent. If sending fails, the next call retries with the same report.
    void ReportEnd(const BattleRequest& report);

    MainGameMgr& mainGameMgr;

private:
    std::optional<BattleRequest> endReport;
    bool isSendEnd = false;
};

/// The handler for battles against the AI: dungeons, invasions and rescues.
class PVEGameStateHandler : public GameStateHandler {
public:
    using GameStateHandler::GameStateHandler;

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;

private:
    static BattleRequest CreateEndReport(const Battle& battle, NetFinishStatus win,
                                         const NullableList<int32_t>& hp);
};

}  // namespace ruvo
