#pragma once

#include <optional>

#include "battle/rules/flow/BattleMessages.h"

namespace ruvo {

class Battle;
class MainGameMgr;

/// The steps of a battle that `IMainGameStateHandler` handles.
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
    /// Called every frame with the unscaled delta time in seconds.
    virtual void OnFrame(float) {}
    /// Returns true if the opponent has left and been replaced by the AI.
    virtual bool IsEnemyDisconnected() const { return false; }
    /// Returns true if the battle's result has been sent to the server.
    virtual bool IsResultReported() const { return false; }
};

/// Completes each step locally, as if the opponent had responded immediately.
class GameStateHandler : public IMainGameStateHandler {
public:
    explicit GameStateHandler(MainGameMgr& mainGameMgr) : mainGameMgr(mainGameMgr) {}

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;
    bool IsResultReported() const override { return isSendEnd; }

protected:
    /// Sends the battle's result to the server. Does nothing if the battle isn't over or the result
    /// has already been sent. If sending fails, the next call retries the original request.
    void ReportResult(const BattleRequest& request);

    MainGameMgr& mainGameMgr;

private:
    std::optional<BattleRequest> resultRequest;
    bool isSendEnd = false;
};

/// The state handler for battles against the AI: dungeons, invasions and rescues.
class PVEGameStateHandler : public GameStateHandler {
public:
    using GameStateHandler::GameStateHandler;

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;

private:
    static BattleRequest CreateResultRequest(const Battle& battle, NetFinishStatus status,
                                             const NullableList<int32_t>& hp);
};

}  // namespace ruvo
