#pragma once

#include <filesystem>
#include <string>

#include "battle/rules/Battle.h"

namespace ruvo {

/// A battle between two computer-controlled teams, loaded from a sample file.
struct BattleSample {
    BattleSetup setup;
    /// The delay before each command of the player's side, in seconds.
    float startOffset = 0;
    /// The number of rounds after which the battle stops, even if neither team has won.
    int32_t maxRounds = 100;
};

/// Reads a sample, and replaces the static data with the sample's own. Can only be called once per
/// application. Throws if the file is invalid.
BattleSample LoadBattleSample(const std::filesystem::path& file);

struct BattleOutcome {
    Battle::ResultState result{};
    int32_t rounds = 0;
    /// The number of random numbers that the battle has generated.
    int32_t generatedCount = 0;
    /// The final report to the server, before compression.
    std::vector<uint8_t> report;
};

/// When the simulated presentation calls its callbacks.
enum class CallbackTiming { OnNextTick, Immediate };

/// Plays a sample in virtual time. Appends a line for each round and one for the result to `trace`.
BattleOutcome PlayBattle(const BattleSample& sample, std::string* trace = nullptr,
                         CallbackTiming timing = CallbackTiming::OnNextTick);

}  // namespace ruvo
