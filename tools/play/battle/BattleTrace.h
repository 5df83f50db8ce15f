#pragma once

#include <string>

#include "battle/rules/playback/BattleActionMgr.h"
#include "tools/play/battle/BattleSample.h"

namespace ruvo {

/// A JSON log of a battle, with a line for each round and one for the result.
class BattleTrace {
public:
    /// Adds a battle step to the current round. The next call to `WriteRound` writes it.
    void AddStep(BattleDisplayDetailData record) { records.push_back(std::move(record)); }
    void WriteRound(const Battle& battle, const std::vector<BattleActionClipData>& queue);
    void WriteResult(const BattleOutcome& outcome);

    const std::string& Text() const { return text; }

private:
    std::vector<BattleDisplayDetailData> records;
    std::string text;
};

}  // namespace ruvo
