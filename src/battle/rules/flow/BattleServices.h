#pragma once

#include <optional>
#include <vector>

#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/input/BallPoolMgr.h"

namespace ruvo {

struct BattleRequest;
class BattleTimer;

/// A battle's interface to the server, the settings and the tutorial.
class BattleServices {
public:
    virtual ~BattleServices() = default;

    /// Sends a request to the server. Returns false if the request couldn't be sent.
    virtual bool Send(const BattleRequest& request) = 0;
    /// Leaves a real-time battle by closing the connection, and returns to the home scene.
    virtual void Disconnect() {}

    // Device settings

    virtual bool BattleAuto() const = 0;
    virtual void SetAutoBattle(bool value) = 0;
    virtual bool ActiveBattleSpeedUp() const = 0;
    virtual void SetBattleSpeedUp(bool value) = 0;

    /// Returns the random delay before each command of the player's AI, from 0.1 to 1 seconds.
    ///
    /// Implementations must not use the battle's random number generator.
    virtual float GetRandomCommandDelay() = 0;
    /// Returns true if the AI players are disabled for debugging.
    virtual bool IsAIStopped() const { return false; }

    // Tutorial

    virtual bool IsTutorialFinished() const = 0;
    virtual bool CanPause() const { return true; }
    virtual void OnInputPanelShown() {}
    virtual void OnInputEnd() {}
    /// Returns the ball colours that the tutorial specifies for a new pool, or `std::nullopt` to
    /// pick them at random.
    virtual std::optional<std::vector<int32_t>> GetInitBallPool() const { return std::nullopt; }
    virtual bool IsClickCorrectBall(const BattleBallData&) { return true; }
    /// Starts the input countdown, and may pause it. Only called during the tutorial.
    virtual void HandleInput_CountDownStart(BattleTimer&) {}
    virtual void OnResultShown() {}

    /// Updates music, analytics and progress at the end of a battle.
    virtual void OnGameEnd(const BattleResultData&) {}
};

}  // namespace ruvo
