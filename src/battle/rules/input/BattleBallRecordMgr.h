#pragma once

#include <cstdint>
#include <vector>

#include "base/Event.h"

namespace ruvo {

/// Records the balls of the command being entered. A completed command is kept until the next ball
/// is added.
class BattleBallRecordMgr {
public:
    static constexpr int32_t defaultMaxRecord = 4;

    void AddBall(int32_t ballId);
    void Clear();
    /// Sets the command length, in balls. Raises `OnRecordFull` if this completes the current
    /// command.
    void ChangeMaxRecord(int32_t max);

    int32_t MaxRecord() const { return maxRecord; }
    const std::vector<int32_t>& GetRecord() const { return record; }
    /// Returns the number of balls entered since the start of the battle.
    int32_t TotalBallCount() const { return totalBallCount; }

    /// Raised when a ball is added. Passes the ball's index in the command and its colour.
    Event<int32_t, int32_t> OnRecordChanged;
    /// Raised when a command is complete. Passes the colours of its balls.
    Event<const std::vector<int32_t>&> OnRecordFull;
    Event<> OnRecordClear;
    Event<int32_t> OnMaxRecordChange;

private:
    void NotifyIfFull();

    std::vector<int32_t> record;
    int32_t maxRecord = defaultMaxRecord;
    int32_t totalBallCount = 0;
    bool hasNotifiedFull = false;
};

}  // namespace ruvo
