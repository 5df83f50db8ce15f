#pragma once

#include "battle/rules/flow/BattleServices.h"
#include "wire/messages/PendingRequests.h"

namespace ruvo {

/// Connects a battle to the server, the device settings and the player's progress.
class GameBattleServices : public BattleServices {
public:
    /// `dungeonId` is only used for dungeons.
    GameBattleServices(Def::GameBattleMode mode, int32_t dungeonId);

    bool Send(const BattleRequest& request) override;
    void Disconnect() override;
    /// True if the player chose to leave rather than keep waiting.
    bool HasPlayerLeft() const { return hasPlayerLeft; }

    bool BattleAuto() const override;
    void SetBattleAuto(bool value) override;
    bool ActiveBattleSpeedUp() const override;
    void SetActiveBattleSpeedUp(bool value) override;
    float RandomStartOffset() override;

    bool IsTutorialFinished() const override;
    bool CanPause() const override;
    void OnInputShown() override;
    void OnInputEnd() override;
    std::optional<std::vector<int32_t>> GetInitBallPool() const override;
    bool IsClickCorrectBall(const BattleBallData& ball) override;
    void HandleInput_CountDownStart(BattleTimer& timer) override;
    void OnResultShown() override;

    bool IsAIStopped() const override { return isAIStopped && isAIStopped(); }
    void OnGameEnd(const BattleResultData& result) override;

    /// Called for each failed request.
    std::function<void(const RequestFailure&)> onFailure;
    /// Returns whether the debug panel has disabled the AI players. Null if there is no debug
    /// panel.
    std::function<bool()> isAIStopped;

private:
    const Def::GameBattleMode mode;
    const int32_t dungeonId;
    bool hasPlayerLeft = false;
};

}  // namespace ruvo
