#pragma once

#include "practice-server/Account.h"
#include "wire/records/BattleRecords.h"
#include "wire/records/DungeonRecords.h"

/// Prepares teams for battles and applies the results.
namespace ruvo::practice {

/// Calculates the creature's battle values in the same way as the client.
MPCharacterStruct MakeFighter(const MPRuvoStruct& ruvo);
/// Returns the creature's power.
int32_t CalculatePower(const MPCharacterStruct& fighter);

/// Returns the UIDs of a team's members, or an empty list if the team doesn't exist.
std::vector<NullableText> TeamMembers(const Account& account, int32_t teamIndex);
/// Returns the team members that are at home, with their battle values.
std::vector<MPBattleData> FindFighters(const Account& account, int32_t teamIndex);
/// Like `FindFighters`, but throws a `RequestError` if the team is empty or a member isn't at home.
std::vector<MPBattleData> GetFighters(const Account& account, int32_t teamIndex);
/// Returns the power of the player's first team, which also defends against invasions.
int32_t TeamScore(const Account& account);

/// Returns the AI settings for computer-controlled teams.
MPAIStruct GetAISettings();

std::vector<MPBattleData> Enemies(const DungeonLevelData& dungeon);
int32_t NewSeed();

/// Adds experience to the team after a battle. Creatures with no HP left lose a life point.
std::vector<MPRuvoExpStruct> ApplyBattleResult(Account& account, int32_t teamIndex,
                                               const NullableList<int32_t>& hp, int32_t exp);

}  // namespace ruvo::practice
