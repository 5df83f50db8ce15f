#pragma once

#include <optional>
#include <vector>

#include "battle/rules/flow/BattleResultData.h"
#include "battle/rules/input/BallPoolMgr.h"

namespace ruvo {

struct BattleRequest;
class BattleTimer;

/// The interface through which the rules access the server, the settings and the tutorial.
class BattleServices {
public:
    virtual ~BattleServices() = default;

    /// Returns false if the request couldn't be sent.
    virtual bool Send(const BattleRequest& request) = 0;
    /// Leaves a real-time battle by closing the connection. This also returns the player to the
    /// home scene.
    virtual void Disconnect() {}

    // Device settings

    virtual bool BattleAuto() const = 0;
    virtual void SetBattleAuto(bool value) = 0;
    virtual bool ActiveBattleSpeedUp() const = 0;
    virtual void SetActiveBattleSpeedUp(bool value) = 0;

    /// Returns a random delay of 0.1 to 1 seconds for each command of the player's AI. Must not use
    /// the battle's random generator.
    virtual float RandomStartOffset() = 0;
    /// True if the AI players are disabled for debugging.
    virtual bool IsAIStopped() const { return false; }

    // Tutorial

    virtual bool IsTutorialFinished() const = 0;
    virtual bool CanPause() const { return true; }
    virtual void OnInputShown() {}
    virtual void OnInputEnd() {}
    /// Returns the tutorial's ball colours for a new pool, or `std::nullopt` to pick them at
    /// random.
    virtual std::optional<std::vector<int32_t>> GetInitBallPool() const { return std::nullopt; }
    virtual bool IsClickCorrectBall(const BattleBallData&) { return true; }
    /// Starts the countdown during the tutorial. The tutorial may pause it.
    virtual void HandleInput_CountDownStart(BattleTimer&) {}
    virtual void OnResultShown() {}

    /// Updates music, analytics and progress at the end of a battle.
    virtual void OnGameEnd(const BattleResultData&) {}
};

}  // namespace ruvo
