#include "battle/rules/input/BattleBallRecordMgr.h"

namespace ruvo {

void BattleBallRecordMgr::Add(int32_t ballId) {
    if (isReported) Clear();
    record.push_back(ballId);
    OnRecordChanged(static_cast<int32_t>(record.size()) - 1, ballId);
    ReportIfFull();
    ++totalBallCount;
}

void BattleBallRecordMgr::Clear() {
    record.clear();
    isReported = false;
    OnRecordClear();
}

void BattleBallRecordMgr::ChangeMaxRecord(int32_t max) {
    maxRecord = max;
    OnMaxRecordChange(max);
    ReportIfFull();
}

void BattleBallRecordMgr::ReportIfFull() {
    if (isReported || record.empty() || std::ssize(record) < maxRecord) return;
    isReported = true;
    OnRecordFull(record);
}

}  // namespace ruvo
