#pragma once

#include <filesystem>
#include <string>

#include "battle/rules/Battle.h"

namespace ruvo {

/// A battle between two computer-controlled teams, loaded from a sample file.
struct BattleSample {
    BattleSetup setup;
    /// An additional delay before each command of the player's team, in seconds.
    float startOffset = 0;
    /// The round limit. The battle stops after this round, even if neither team has won.
    int32_t maxRounds = 100;
};

/// Loads a battle sample and, unless static data is already loaded, the file's static data. Throws
/// if the file is invalid.
BattleSample LoadBattleSample(const std::filesystem::path& file);

struct BattleOutcome {
    Battle::ResultState result{};
    int32_t completedRounds = 0;
    /// The number of random numbers that the battle has generated.
    int32_t randomNumberCount = 0;
    /// The final report to the server, uncompressed.
    std::vector<uint8_t> report;
};

/// Specifies when the headless implementations invoke their callbacks.
enum class CallbackTiming { NextTick, Immediate };

/// Simulates a battle in virtual time. If `trace` isn't null, appends a line of JSON for each round
/// and one for the result.
BattleOutcome PlayBattle(const BattleSample& sample, std::string* trace = nullptr,
                         CallbackTiming timing = CallbackTiming::NextTick);

}  // namespace ruvo
