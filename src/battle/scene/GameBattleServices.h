#pragma once

#include "battle/rules/flow/BattleServices.h"
#include "wire/messages/PendingRequests.h"

namespace ruvo {

/// Implements `BattleServices` using the game server, the local settings and the player's progress.
class GameBattleServices : public BattleServices {
public:
    /// Creates the services for a battle and registers the tutorial battle's handler. `dungeonId`
    /// is only used for dungeon battles.
    GameBattleServices(Def::GameBattleMode mode, int32_t dungeonId);

    bool Send(const BattleRequest& request) override;
    void Disconnect() override;
    /// Returns true if the player left the battle instead of continuing to wait for the server.
    bool HasPlayerLeft() const { return hasPlayerLeft; }

    bool BattleAuto() const override;
    void SetAutoBattle(bool value) override;
    bool ActiveBattleSpeedUp() const override;
    void SetBattleSpeedUp(bool value) override;
    float GetRandomCommandDelay() override;

    bool IsTutorialFinished() const override;
    bool CanPause() const override;
    void OnInputPanelShown() override;
    void OnInputEnd() override;
    std::optional<std::vector<int32_t>> GetInitBallPool() const override;
    bool IsClickCorrectBall(const BattleBallData& ball) override;
    void HandleInput_CountDownStart(BattleTimer& timer) override;
    void OnResultShown() override;

    bool IsAIStopped() const override { return isAIStopped && isAIStopped(); }
    void OnGameEnd(const BattleResultData& result) override;

    /// Called when a request fails.
    std::function<void(const RequestFailure&)> onFailure;
    /// Returns true if the AI is disabled in the debug panel. Empty if there is no debug panel.
    std::function<bool()> isAIStopped;

private:
    const Def::GameBattleMode mode;
    const int32_t dungeonId;
    bool hasPlayerLeft = false;
};

}  // namespace ruvo
