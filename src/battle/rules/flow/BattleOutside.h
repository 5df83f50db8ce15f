#pragma once

#include <optional>
#include <vector>

#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/input/BallPoolMgr.h"

namespace ruvo {

struct BattleRequest;
class BattleTimer;

/// The rest of the game as the rules see it: server, settings, tutorial.
class BattleOutside {
public:
    virtual ~BattleOutside() = default;

    /// Whether the connection took the request.
    virtual bool Send(const BattleRequest& request) = 0;
    /// The player leaves a real-time battle. The connection ends, and that leads home.
    virtual void Disconnect() {}

    // Settings of the device

    virtual bool BattleAuto() const = 0;
    virtual void SetBattleAuto(bool value) = 0;
    virtual bool ActiveBattleSpeedUp() const = 0;
    virtual void SetActiveBattleSpeedUp(bool value) = 0;

    /// How late the player's computer player enters each command: 0.1 to 1 seconds, drawn apart
    /// from the battle's random source.
    virtual float DrawStartOffset() = 0;
    /// The makers of the game can let computer players do nothing.
    virtual bool DebugStopAI() const { return false; }

    // The tutorial

    virtual bool IsTutorialFinished() const = 0;
    virtual bool MayPause() const { return true; }
    virtual void OnInputShown() {}
    virtual void OnInputEnd() {}
    /// The colours of a new pool; none when they are left to chance.
    virtual std::optional<std::vector<int32_t>> GetInitBallPool() const { return std::nullopt; }
    virtual bool IsClickCorrectBall(const BattleBallData&) { return true; }
    /// Until it is finished, the tutorial starts the countdown.
    virtual void HandleInput_CountDownStart(BattleTimer&) {}
    virtual void OnResultShown() {}

    /// Music, records and progress follow the end of the battle.
    virtual void OnGameEnd(const BattleResultData&) {}
};

}  // namespace ruvo
