#pragma once

#include <filesystem>
#include <string>

#include "battle/rules/Battle.h"

namespace ruvo {

/// A battle between two computer-played sides, described completely in one file.
struct BattleSample {
    BattleSetup setup;
    /// How late the player's side enters each command.
    float startOffset = 0;
    /// The battle stops after this many rounds if nothing has decided it.
    int32_t maxRounds = 100;
};

/// Reads a sample and fills the program's static tables with its own. A program reads one. Fails
/// with an exception that says what is wrong.
BattleSample LoadBattleSample(const std::filesystem::path& file);

struct BattleOutcome {
    Battle::ResultState result{};
    int32_t rounds = 0;
    /// Numbers taken from the battle's random source.
    int32_t draws = 0;
    /// The end report to the server, before it is compressed.
    std::vector<uint8_t> report;
};

/// When those who show a battle say that they are done.
enum class Answers { OnNextTick, InsideTheCall };

/// Plays a sample in virtual time. `trace` gets one line for each round and one for the result.
BattleOutcome PlayBattle(const BattleSample& sample, std::string* trace = nullptr,
                         Answers answers = Answers::OnNextTick);

}  // namespace ruvo
