#pragma once

#include <optional>
#include <vector>

#include "alliance/model/AllianceSkill.h"
#include "core/Dictionary.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/AllianceRole.h"
#include "definitions/NetBattleData.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "player/model/ItemInstance.h"

namespace ruvo {

class Player;

/// The parameters of the battle scene. The field names are the keys in the scene's `Dictionary`.
struct BattleSceneData {
    std::vector<NetBattleData> battleData;
    int32_t battleDataSeed = 0;
    /// The dungeon level's ID, or 0 outside dungeons.
    int32_t dungeonid = 0;
    int32_t battleSelfTeamIdx = 0;
    int32_t battleBackgroundID = 1;
    Def::GameBattleMode battleGameMode{};
    std::vector<AllianceSkill> enemyAllianceSkill;
    /// The configuration of the enemy's AI.
    AIStageSetting aiSetting;
    std::vector<ItemInstance> kUseItems;

    static constexpr auto fields =
        Fields(Field("battleData", &BattleSceneData::battleData),
               Field("battleDataSeed", &BattleSceneData::battleDataSeed),
               Field("dungeonid", &BattleSceneData::dungeonid),
               Field("battleSelfTeamIdx", &BattleSceneData::battleSelfTeamIdx),
               Field("battleBackgroundID", &BattleSceneData::battleBackgroundID),
               Field("battleGameMode", &BattleSceneData::battleGameMode),
               Field("enemyAllianceSkill", &BattleSceneData::enemyAllianceSkill),
               Field("aiSetting", &BattleSceneData::aiSetting),
               Field("kUseItems", &BattleSceneData::kUseItems));
};

Dictionary WriteBattleSceneData(const BattleSceneData& scene);
/// Returns `std::nullopt` if `data` doesn't describe a battle.
std::optional<BattleSceneData> ReadBattleSceneData(const Dictionary& data);

/// An event group that the player has unlocked.
struct UnlockedEvent {
    int32_t eventgroup = 0;
    /// The attribute bonus granted by the events. 0.1 means +10%.
    float droprate = 0;

    static constexpr auto fields = Fields(Field("eventgroup", &UnlockedEvent::eventgroup),
                                          Field("Droprate", &UnlockedEvent::droprate));
};

/// Everything that grants bonuses to the player's creatures.
struct PlayerBonuses {
    AllianceRole allianceRole{};
    std::vector<AllianceSkill> allianceSkills;
    std::vector<UnlockedEvent> unlockedEvents;

    static constexpr auto fields = Fields(Field("allianceRole", &PlayerBonuses::allianceRole),
                                          Field("allianceSkills", &PlayerBonuses::allianceSkills),
                                          Field("unlockedEvents", &PlayerBonuses::unlockedEvents));
};

/// The initial state of a battle. Together with the players' input, it determines the outcome.
struct BattleSetup {
    Def::GameBattleMode gameMode{};
    int32_t dungeonId = 0;
    int32_t backgroundId = 1;
    int32_t seed = 0;
    /// Both teams in order of entry, with all bonuses applied.
    std::vector<NetBattleData> playerData, enemyData;
    AIStageSetting ai;
    std::vector<ItemInstance> useItems;
    /// The players' account IDs. Only used in real-time battles.
    std::string playerUuid, rivalUuid;
};

/// Returns the attribute multipliers granted by an alliance's skills.
StatMultipliers GetAllianceMultipliers(const StaticDataContainer& data,
                                       const std::vector<AllianceSkill>& skills);

/// Builds the setup and applies both teams' bonuses. `playerData` is the player's team without
/// bonuses.
BattleSetup PrepareBattle(const StaticDataContainer& data, const BattleSceneData& scene,
                          std::vector<NetBattleData> playerData, const PlayerBonuses& bonuses);
/// Builds the setup for the signed-in player. Throws MalformedData if the selected team is missing
/// or invalid.
BattleSetup PrepareBattle(const BattleSceneData& scene, Player& me, const std::string& rivalUuid);

}  // namespace ruvo
