#pragma once

#include <array>
#include <span>

#include "creatures/model/RuvoManager.h"

/// Helpers for creatures and teams in battles.
namespace ruvo {

class Player;

/// Attribute multipliers in the server's order: HP, attack, defence, ability attack, ability
/// defence.
using StatMultipliers = std::array<float, 5>;

/// Multiplies the creature's attributes and rounds the results up.
void MultiplyStats(Character& creature, const StatMultipliers& multipliers);

namespace Def {

Character RuvoToCharacter(const Ruvo& ruvo, const StatMultipliers& allianceSkill = {1, 1, 1, 1, 1});

/// Returns the attribute with the highest shift. If several are equal, returns the first.
RuvoAttributeType FindHighestUV(const Ruvo& ruvo);

/// Return the power of a creature, or the total power of a list. The list may contain null.
int32_t GetBattleValue(const Ruvo& ruvo);
int32_t GetBattleValue(const RuvoList& ruvos);

/// Looks up the player's creatures by UID, e.g. the members of a team. The result contains null for
/// UIDs that are empty or unknown.
RuvoList ToRuvos(const RuvoManager& owned, std::span<const std::string> uids);

/// Returns the members of the team that is selected for battles. Empty if there is no such team.
RuvoList GetSelectedRuvos(const Player& player);

// The following functions also accept lists that contain null.

/// Returns the creatures without life points.
RuvoList GetZeroLpRuvos(const RuvoList& ruvos);
bool IsAnyZeroLpRuvo(const RuvoList& ruvos);
bool IsAnyKidnappedRuvo(const RuvoList& ruvos);
/// True if no team can fight, because every team is empty or has a kidnapped member.
bool IsAllTeamHaveKidnap(const RuvoManager& owned, const TeamManager& teams);

}  // namespace Def
}  // namespace ruvo
