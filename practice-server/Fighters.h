#pragma once

#include "practice-server/Account.h"
#include "wire/records/BattleRecords.h"
#include "wire/records/DungeonRecords.h"

/// Teams as they enter a battle, and what a battle does to them.
namespace ruvo::practice {

/// The values as its owner's program computes them.
MPCharacterStruct Fighter(const MPRuvoStruct& ruvo);
/// One number for how strong a creature is.
int32_t BattleValue(const MPCharacterStruct& fighter);

/// Nobody for a team that there isn't, or isn't any more.
std::vector<NullableText> TeamMembers(const Account& account, int32_t teamIndex);
/// The creatures of a team that are at home.
std::vector<MPBattleData> FindFighters(const Account& account, int32_t teamIndex);
/// Refuses a team without creatures, or with one that is elsewhere.
std::vector<MPBattleData> Fighters(const Account& account, int32_t teamIndex);
/// The strength of the first team, which also defends.
int32_t TeamScore(const Account& account);

/// How the computer plays.
MPAIStruct ComputerPlayer();

std::vector<MPBattleData> Enemies(const DungeonLevelData& dungeon);
int32_t NewSeed();

/// The team learns; who fell loses a life point.
std::vector<MPRuvoExpStruct> EndFight(Account& account, int32_t teamIndex,
                                      const NullableList<int32_t>& hp, int32_t exp);

}  // namespace ruvo::practice
