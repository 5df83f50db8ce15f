#pragma once

#include <array>
#include <memory>
#include <random>
#include <vector>

#include "creatures/model/Ruvo.h"

/// Battles of the story against the practice server's enemies, played by people who play well or
/// badly.
namespace ruvo {

struct DungeonLevelData;

enum class Hand { Mashing, AnyBalls, Commands, Careful, Auto };

struct Habit {
    Hand hand{};
    const char* name = "";
    double secondsPerTap = 0;
};
constexpr std::array<Habit, 5> habits = {{{Hand::Mashing, "Mashing", 1.0 / 6},
                                          {Hand::AnyBalls, "Any balls", 0.6},
                                          {Hand::Commands, "Commands", 0.6},
                                          {Hand::Careful, "Careful", 0.7},
                                          {Hand::Auto, "Auto play", 1}}};

struct StoryOutcome {
    bool isWon = false;
    int32_t rounds = 0, fallen = 0;
};

/// `chance` decides about the battle, and about what those tap who don't think.
StoryOutcome PlayStoryBattle(const DungeonLevelData& level, const RuvoList& team,
                             const Habit& habit, std::mt19937& chance);

}  // namespace ruvo
