#pragma once

#include <cstdint>
#include <string>

#include "definitions/AllianceRole.h"
#include "definitions/def/Creatures.h"
#include "definitions/def/Items.h"
#include "definitions/def/Social.h"
#include "definitions/rows/Dungeons.h"

/// What things are called in the current language. What has no name gives an empty text, or the key
/// under which its name was looked for.
namespace ruvo::Def {

std::string GetRuvoName(int32_t species);
std::string GetEggName(int32_t grade);
std::string GetAttributeLabel(RuvoAttributeType attribute);
/// With its name in front of it.
std::string GetTeamPowerText(int32_t power);

std::string GetItemName(int32_t itemId);
/// What it does for players.
std::string GetItemPurpose(int32_t itemId);
std::string GetShopItemName(int32_t shopId);
std::string GetCurrencyName(CurrencyType currency);

std::string GetAllianceSkillName(AllianceSkillType skill);
std::string GetAllianceRole(AllianceRole role);
std::string GetAllianceStatus(AllianceInviteMode mode);

/// What a star of a dungeon asks for.
std::string GetDungeonWinConditionText(const DungeonMission& mission);

}  // namespace ruvo::Def
