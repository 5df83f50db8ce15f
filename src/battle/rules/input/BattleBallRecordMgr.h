#pragma once

#include <cstdint>
#include <vector>

#include "base/Event.h"

namespace ruvo {

/// The balls of the command that is being entered. A full command stands until the next ball.
class BattleBallRecordMgr {
public:
    static constexpr int32_t defaultMaxRecord = 4;

    void Add(int32_t ballId);
    void Clear();
    /// How many balls make a command. One that has enough of them is full at once.
    void ChangeMaxRecord(int32_t max);

    int32_t MaxRecord() const { return maxRecord; }
    const std::vector<int32_t>& GetRecord() const { return record; }
    /// Those of the whole battle.
    int32_t TotalBallCount() const { return totalBallCount; }

    /// The ball's place in the command, and its colour.
    Event<int32_t, int32_t> OnRecordChanged;
    /// Once for every command.
    Event<const std::vector<int32_t>&> OnRecordFull;
    Event<> OnRecordClear;
    Event<int32_t> OnMaxRecordChange;

private:
    void ReportIfFull();

    std::vector<int32_t> record;
    int32_t maxRecord = defaultMaxRecord;
    int32_t totalBallCount = 0;
    bool isReported = false;
};

}  // namespace ruvo
