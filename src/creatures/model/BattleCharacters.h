#pragma once

#include <array>
#include <span>

#include "creatures/model/RuvoManager.h"

/// Battle-related helper functions for creatures and teams.
namespace ruvo {

class Player;

/// Attribute multipliers in the server's order: HP, attack, defence, ability attack, ability
/// defence.
using StatMultipliers = std::array<float, 5>;

/// Multiplies the creature's attributes by `multipliers`, rounding up.
void MultiplyStats(Character& creature, const StatMultipliers& multipliers);

namespace Def {

Character RuvoToCharacter(const Ruvo& ruvo, const StatMultipliers& allianceSkill = {1, 1, 1, 1, 1});

/// Returns the attribute with the highest shift (innate bonus). Ties go to the first one in
/// `RuvoAttributeType` order.
RuvoAttributeType FindHighestUV(const Ruvo& ruvo);

/// Returns a creature's battle power.
int32_t GetBattleValue(const Ruvo& ruvo);
/// Returns the creatures' total battle power. Null entries are ignored.
int32_t GetBattleValue(const RuvoList& ruvos);

/// Returns the player's creatures with the given UIDs. Entries for empty and unknown UIDs are null.
RuvoList ToRuvos(const RuvoManager& ownedRuvos, std::span<const std::string> uids);

/// Returns the team selected for battle (null for empty slots), or an empty list if there is none.
RuvoList GetSelectedTeamMembers(const Player& player);

// The following functions also accept lists that contain null.

/// Returns the creatures with no life points left.
RuvoList GetZeroLpRuvos(const RuvoList& ruvos);
bool IsAnyZeroLpRuvo(const RuvoList& ruvos);
bool IsAnyKidnappedRuvo(const RuvoList& ruvos);
/// Returns true if every team is empty or has a captured member.
bool IsAllTeamHaveKidnap(const RuvoManager& ownedRuvos, const TeamManager& teams);

}  // namespace Def
}  // namespace ruvo
