#pragma once

#include <array>
#include <span>

#include "creatures/model/RuvoManager.h"

/// Creatures and teams as battles see them.
namespace ruvo {

class Player;

/// Factors on HP, attack, defence, ability attack and ability defence, the server's order.
using StatMultipliers = std::array<float, 5>;

/// Each attribute times its factor, rounded up.
void MultiplyStats(Character& creature, const StatMultipliers& multipliers);

namespace Def {

Character RuvoToCharacter(const Ruvo& ruvo, const StatMultipliers& allianceSkill = {1, 1, 1, 1, 1});

/// The attribute with the highest shift; the first of equal ones.
RuvoAttributeType FindHighestUV(const Ruvo& ruvo);

/// The power of one creature or of a list, in which entries may be missing.
int32_t GetBattleValue(const Ruvo& ruvo);
int32_t GetBattleValue(const RuvoList& ruvos);

/// The player's creature for each uid, such as the members of a team; none for a free slot.
RuvoList ToRuvos(const RuvoManager& owned, std::span<const std::string> uids);

/// The team with which the player fights; none without one.
RuvoList GetSelectedRuvos(const Player& player);

// In these lists, too, entries may be missing.

/// Those that have no life points left.
RuvoList GetZeroLpRuvos(const RuvoList& ruvos);
bool IsAnyZeroLpRuvo(const RuvoList& ruvos);
bool IsAnyKidnappedRuvo(const RuvoList& ruvos);
/// No team can fight: each is empty or lacks a captured member.
bool IsAllTeamHaveKidnap(const RuvoManager& owned, const TeamManager& teams);

}  // namespace Def
}  // namespace ruvo
