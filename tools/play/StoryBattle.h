#pragma once

#include <array>
#include <memory>
#include <random>
#include <vector>

#include "creatures/model/Ruvo.h"

/// Simulates story battles with players of different skill. Uses the practice server's enemies.
namespace ruvo {

struct DungeonLevelData;

/// How a simulated player chooses the balls to tap.
enum class TapStrategy { Mashing, AnyBalls, Commands, Careful, Auto };

struct PlayStyle {
    TapStrategy hand{};
    const char* name = "";
    double secondsPerTap = 0;
};
constexpr std::array<PlayStyle, 5> playStyles = {{{TapStrategy::Mashing, "Mashing", 1.0 / 6},
                                                  {TapStrategy::AnyBalls, "Any balls", 0.6},
                                                  {TapStrategy::Commands, "Commands", 0.6},
                                                  {TapStrategy::Careful, "Careful", 0.7},
                                                  {TapStrategy::Auto, "Auto play", 1}}};

struct StoryOutcome {
    bool isWon = false;
    int32_t rounds = 0, deaths = 0;
};

/// Simulates a battle in a level. `chance` provides the random numbers for the battle, and for
/// players who tap at random.
StoryOutcome PlayStoryBattle(const DungeonLevelData& level, const RuvoList& team,
                             const PlayStyle& style, std::mt19937& chance);

}  // namespace ruvo
