#pragma once

#include <array>
#include <memory>
#include <random>
#include <vector>

#include "creatures/model/Ruvo.h"

/// Simulates story battles for players of different skill, against the practice server's enemies.
namespace ruvo {

struct DungeonLevelData;

/// How a simulated player chooses the balls to tap.
enum class TapStrategy { FastRandom, SlowRandom, RandomCommands, BestCommands, AutoPlay };

struct PlayStyle {
    TapStrategy hand{};
    const char* name = "";
    double secondsPerTap = 0;
};
constexpr std::array<PlayStyle, 5> playStyles = {{{TapStrategy::FastRandom, "Mashing", 1.0 / 6},
                                                  {TapStrategy::SlowRandom, "Any balls", 0.6},
                                                  {TapStrategy::RandomCommands, "Commands", 0.6},
                                                  {TapStrategy::BestCommands, "Careful", 0.7},
                                                  {TapStrategy::AutoPlay, "Auto play", 1}}};

struct StoryOutcome {
    bool isWon = false;
    int32_t rounds = 0, deaths = 0;
};

/// Simulates a battle in a dungeon level. The random number generator provides the battle's seed
/// and the random taps.
StoryOutcome PlayStoryBattle(const DungeonLevelData& level, const RuvoList& team,
                             const PlayStyle& style, std::mt19937& randomEngine);

}  // namespace ruvo
