#include "battle/rules/input/BattleBallRecordMgr.h"

namespace ruvo {

void BattleBallRecordMgr::AddBall(int32_t ballId) {
    if (hasNotifiedFull) Clear();
    record.push_back(ballId);
    OnRecordChanged(static_cast<int32_t>(record.size()) - 1, ballId);
    NotifyIfFull();
    ++totalBallCount;
}

void BattleBallRecordMgr::Clear() {
    record.clear();
    hasNotifiedFull = false;
    OnRecordClear();
}

void BattleBallRecordMgr::ChangeMaxRecord(int32_t max) {
    maxRecord = max;
    OnMaxRecordChange(max);
    NotifyIfFull();
}

void BattleBallRecordMgr::NotifyIfFull() {
    if (hasNotifiedFull || record.empty() || std::ssize(record) < maxRecord) return;
    hasNotifiedFull = true;
    OnRecordFull(record);
}

}  // namespace ruvo
