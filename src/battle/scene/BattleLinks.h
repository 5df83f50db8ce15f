#pragma once

#include "battle/rules/flow/BattleOutside.h"
#include "wire/messages/RequestsUnderWay.h"

namespace ruvo {

/// Connects a battle with the server, the device's settings and the player's progress.
class BattleLinks : public BattleOutside {
public:
    /// `dungeonId` counts in dungeons only.
    BattleLinks(Def::GameBattleMode mode, int32_t dungeonId);

    bool Send(const BattleRequest& request) override;
    void Disconnect() override;
    /// Whether the player no longer wanted to wait.
    bool IsGivenUp() const { return isGivenUp; }

    bool BattleAuto() const override;
    void SetBattleAuto(bool value) override;
    bool ActiveBattleSpeedUp() const override;
    void SetActiveBattleSpeedUp(bool value) override;
    float DrawStartOffset() override;

    bool IsTutorialFinished() const override;
    bool MayPause() const override;
    void OnInputShown() override;
    void OnInputEnd() override;
    std::optional<std::vector<int32_t>> GetInitBallPool() const override;
    bool IsClickCorrectBall(const BattleBallData& ball) override;
    void HandleInput_CountDownStart(BattleTimer& timer) override;
    void OnResultShown() override;

    bool DebugStopAI() const override { return isAIStopped && isAIStopped(); }
    void OnGameEnd(const BattleResultData& result) override;

    /// Hears of every request that was sent and comes to nothing.
    std::function<void(const Refusal&)> whenRefused;
    /// The developers' panel may have a switch for it.
    std::function<bool()> isAIStopped;

private:
    const Def::GameBattleMode mode;
    const int32_t dungeonId;
    bool isGivenUp = false;
};

}  // namespace ruvo
