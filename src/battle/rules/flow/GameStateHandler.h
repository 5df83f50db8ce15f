#pragma once

#include <optional>

#include "battle/rules/flow/BattleMessages.h"

namespace ruvo {

class Battle;
class MainGameMgr;

/// The steps that the players of a real-time battle take together.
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

/// Decides what a step means: an answer at once, or a wait for the server.
class IMainGameStateHandler {
public:
    virtual ~IMainGameStateHandler() = default;

    virtual void OnMainGameStateChanged(NetState state, const BattleRequest& data) = 0;
    /// Every frame, with real time.
    virtual void OnFrame(float) {}
    /// The rival has left, and the computer plays in their place.
    virtual bool IsEnemyDisconnected() const { return false; }
    /// The server knows how the battle ended.
    virtual bool IsEndReported() const { return false; }
};

/// Gives every step its local answer.
class GameStateHandler : public IMainGameStateHandler {
public:
    explicit GameStateHandler(MainGameMgr& mainGameMgr) : mainGameMgr(mainGameMgr) {}

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;
    bool IsEndReported() const override { return isSendEnd; }

protected:
    /// Tells the server once how a decided battle ended. Until the connection has taken the first
    /// report, further calls repeat that.
    void ReportEnd(const BattleRequest& report);

    MainGameMgr& mainGameMgr;

private:
    std::optional<BattleRequest> endReport;
    bool isSendEnd = false;
};

/// Against the computer: in dungeons, invasions and rescues.
class PVEGameStateHandler : public GameStateHandler {
public:
    using GameStateHandler::GameStateHandler;

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;

private:
    static BattleRequest EndReport(const Battle& battle, NetFinishStatus win,
                                   const NullableList<int32_t>& hp);
};

}  // namespace ruvo
