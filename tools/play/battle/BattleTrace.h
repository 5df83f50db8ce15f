#pragma once

#include <string>

#include "battle/rules/playback/BattleActionMgr.h"
#include "tools/play/battle/BattleSample.h"

namespace ruvo {

/// Writes down what happens in a battle, one line of JSON for each round and one for the result.
class BattleTrace {
public:
    /// Notes what a step did; it belongs to the next round line.
    void Add(BattleDisplayDetailData record) { records.push_back(std::move(record)); }
    void WriteRound(const Battle& battle, const std::vector<BattleActionClipData>& queue);
    void WriteResult(const BattleOutcome& outcome);

    const std::string& Text() const { return text; }

private:
    std::vector<BattleDisplayDetailData> records;
    std::string text;
};

}  // namespace ruvo
