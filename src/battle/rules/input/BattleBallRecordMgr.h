#pragma once

#include <cstdint>
#include <vector>

#include "base/Event.h"

namespace ruvo {

/// The command being entered, as a sequence of balls. A full command is kept until the next ball is
/// added.
class BattleBallRecordMgr {
public:
    static constexpr int32_t defaultMaxRecord = 4;

    void Add(int32_t ballId);
    void Clear();
    /// Sets the number of balls in a full command. If the current command already has enough balls,
    /// it becomes full immediately.
    void ChangeMaxRecord(int32_t max);

    int32_t MaxRecord() const { return maxRecord; }
    const std::vector<int32_t>& GetRecord() const { return record; }
    /// The number of balls entered during the whole battle.
    int32_t TotalBallCount() const { return totalBallCount; }

    /// Raised for each ball, with its index in the command and its colour.
    Event<int32_t, int32_t> OnRecordChanged;
    /// Raised once for each full command.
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
