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

/// What the battle scene is entered with. The names are its keys in the scene's data.
struct BattleSceneData {
    std::vector<NetBattleData> battleData;
    int32_t battleDataSeed = 0;
    /// The level of a dungeon battle.
    int32_t dungeonid = 0;
    int32_t battleSelfTeamIdx = 0;
    int32_t battleBackgroundID = 1;
    Def::GameBattleMode battleGameMode{};
    /// Those of the enemy.
    std::vector<AllianceSkill> enemyAllianceSkill;
    /// How the computer plays the enemy's side.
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
/// None when the scene was entered without a battle.
std::optional<BattleSceneData> ReadBattleSceneData(const Dictionary& data);

/// A group of events that the player may take part in.
struct UnlockedEvent {
    int32_t eventgroup = 0;
    float droprate = 0;

    static constexpr auto fields = Fields(Field("eventgroup", &UnlockedEvent::eventgroup),
                                          Field("Droprate", &UnlockedEvent::droprate));
};

/// What strengthens the player's creatures.
struct PlayerBonuses {
    AllianceRole allianceRole{};
    std::vector<AllianceSkill> allianceSkills;
    std::vector<UnlockedEvent> unlockedEvents;

    static constexpr auto fields = Fields(Field("allianceRole", &PlayerBonuses::allianceRole),
                                          Field("allianceSkills", &PlayerBonuses::allianceSkills),
                                          Field("unlockedEvents", &PlayerBonuses::unlockedEvents));
};

/// Everything that decides how a battle goes.
struct BattleSetup {
    Def::GameBattleMode gameMode{};
    int32_t dungeonId = 0;
    int32_t backgroundId = 1;
    int32_t seed = 0;
    /// Both sides in their order, with all that strengthens them.
    std::vector<NetBattleData> playerData, enemyData;
    AIStageSetting ai;
    std::vector<ItemInstance> useItems;
    /// The accounts of a real-time battle.
    std::string playerUuid, rivalUuid;
};

/// The multipliers that an alliance's skills give, in the server's order of attributes.
StatMultipliers AllianceMultipliers(const StaticDataContainer& data,
                                    const std::vector<AllianceSkill>& skills);

/// Strengthens both sides. `playerData` is the player's team as it is outside of battles.
BattleSetup PrepareBattle(const StaticDataContainer& data, const BattleSceneData& scene,
                          std::vector<NetBattleData> playerData, const PlayerBonuses& bonuses);
/// For the player who has signed in. Fails with MalformedData when there is no such team.
BattleSetup PrepareBattle(const BattleSceneData& scene, Player& me, const std::string& rivalUuid);

}  // namespace ruvo
