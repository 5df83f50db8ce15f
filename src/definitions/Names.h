#pragma once

#include <cstdint>
#include <string>

#include "definitions/AllianceRole.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Social.h"
#include "definitions/rows/Dungeons.h"

/// Functions that return localised names and descriptions. If a string is missing, they return its
/// key or an empty string.
namespace ruvo::Def {

std::string GetRuvoName(int32_t species);
std::string GetEggName(int32_t grade);
std::string GetAttributeLabel(RuvoAttributeType attribute);
/// Returns a team's power with a localised label.
std::string GetTeamPowerText(int32_t power);

std::string GetItemName(int32_t itemId);
std::string GetItemDescription(int32_t itemId);
std::string GetShopItemName(int32_t shopId);
std::string GetCurrencyName(CurrencyType currency);

std::string GetAllianceSkillName(AllianceSkillType skill);
std::string GetAllianceRole(AllianceRole role);
std::string GetAllianceStatus(AllianceInviteMode mode);

/// Returns the description of a dungeon mission.
std::string GetDungeonWinConditionText(const DungeonMission& mission);

}  // namespace ruvo::Def
