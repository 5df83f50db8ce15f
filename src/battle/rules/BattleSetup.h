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

/// The parameters of the battle scene. `fields` lists their dictionary keys.
struct BattleSceneData {
    std::vector<NetBattleData> enemyData;
    int32_t seed = 0;
    /// The dungeon level's ID, or 0 outside dungeons.
    int32_t dungeonid = 0;
    int32_t playerTeamIndex = 0;
    int32_t backgroundId = 1;
    Def::GameBattleMode gameMode{};
    std::vector<AllianceSkill> enemyAllianceSkills;
    /// The enemy AI's settings.
    AIStageSetting aiSetting;
    std::vector<ItemInstance> usedItems;

    static constexpr auto fields =
        Fields(Field("battleData", &BattleSceneData::enemyData),
               Field("battleDataSeed", &BattleSceneData::seed),
               Field("dungeonid", &BattleSceneData::dungeonid),
               Field("battleSelfTeamIdx", &BattleSceneData::playerTeamIndex),
               Field("battleBackgroundID", &BattleSceneData::backgroundId),
               Field("battleGameMode", &BattleSceneData::gameMode),
               Field("enemyAllianceSkill", &BattleSceneData::enemyAllianceSkills),
               Field("aiSetting", &BattleSceneData::aiSetting),
               Field("kUseItems", &BattleSceneData::usedItems));
};

Dictionary ToDictionary(const BattleSceneData& sceneData);
/// Reads the battle parameters from the dictionary passed to the scene. Returns `std::nullopt` if
/// `data` doesn't describe a battle.
std::optional<BattleSceneData> ParseBattleSceneData(const Dictionary& data);

/// A group of in-game events unlocked by the player.
struct UnlockedEvent {
    int32_t eventgroup = 0;
    /// The attribute bonus from these events (not a drop rate, despite the name). 0.1 means +10%.
    float droprate = 0;

    static constexpr auto fields = Fields(Field("eventgroup", &UnlockedEvent::eventgroup),
                                          Field("Droprate", &UnlockedEvent::droprate));
};

/// The sources of attribute bonuses for the player's creatures.
struct PlayerBonuses {
    AllianceRole allianceRole{};
    std::vector<AllianceSkill> allianceSkills;
    std::vector<UnlockedEvent> unlockedEvents;

    static constexpr auto fields = Fields(Field("allianceRole", &PlayerBonuses::allianceRole),
                                          Field("allianceSkills", &PlayerBonuses::allianceSkills),
                                          Field("unlockedEvents", &PlayerBonuses::unlockedEvents));
};

/// The initial state of a battle.
struct BattleSetup {
    Def::GameBattleMode gameMode{};
    int32_t dungeonId = 0;
    int32_t backgroundId = 1;
    int32_t seed = 0;
    /// Both teams' creatures with all bonuses applied, in order of priority for entering the field.
    std::vector<NetBattleData> playerData, enemyData;
    AIStageSetting enemyAi;
    std::vector<ItemInstance> useItems;
    /// The players' account IDs, used only in real-time battles.
    std::string playerUuid, opponentUuid;
};

/// Returns the attribute multipliers granted by alliance skills.
StatMultipliers GetAllianceMultipliers(const StaticDataContainer& data,
                                       const std::vector<AllianceSkill>& skills);

/// Creates a battle setup and applies both teams' bonuses. `playerData` is the player's team before
/// bonuses.
BattleSetup CreateBattleSetup(const StaticDataContainer& data, const BattleSceneData& sceneData,
                              std::vector<NetBattleData> playerData, const PlayerBonuses& bonuses);
/// Creates a battle setup for the signed-in player. Throws `MalformedDataError` if the selected
/// team is missing or invalid.
BattleSetup CreateBattleSetup(const BattleSceneData& sceneData, Player& player,
                              const std::string& opponentUuid);

}  // namespace ruvo
