#pragma once

#include "practice-server/Account.h"
#include "wire/records/BattleRecords.h"
#include "wire/records/DungeonRecords.h"

/// Functions that prepare teams for battle and apply battle results.
namespace ruvo::practice {

/// Calculates a creature's battle attributes, using the same formulas as the client. They are all 1
/// if the creature has no life points left.
MPCharacterStruct MakeFighter(const MPRuvoStruct& ruvo);
/// Returns a power rating calculated from the creature's battle attributes.
int32_t CalculatePower(const MPCharacterStruct& fighter);

/// Returns the UID in each slot of a team, or an empty list if the team doesn't exist. Empty slots
/// have an empty UID.
std::vector<NullableText> GetTeamSlotUids(const Account& account, int32_t teamIndex);
/// Returns the battle data for a team. Skips unavailable creatures, such as captives.
std::vector<MPBattleData> FindAvailableFighters(const Account& account, int32_t teamIndex);
/// Returns the battle data for a team. Throws a `RequestError` if the team is empty or any member
/// is unavailable.
std::vector<MPBattleData> GetFighters(const Account& account, int32_t teamIndex);
/// Returns the power rating of the player's first team, which also defends against invasions.
int32_t TeamScore(const Account& account);

/// Returns the AI settings for computer-controlled teams.
MPAIStruct GetAISettings();

std::vector<MPBattleData> Enemies(const DungeonLevelData& dungeon);
int32_t GenerateSeed();

/// Grants `exp` to each team member and deducts a life point from each member with no HP left. `hp`
/// contains the HP in each slot. Missing values count as 0. Returns all members' new experience and
/// life points.
std::vector<MPRuvoExpStruct> ApplyBattleResult(Account& account, int32_t teamIndex,
                                               const NullableList<int32_t>& hp, int32_t exp);

}  // namespace ruvo::practice
