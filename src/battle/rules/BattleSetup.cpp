#include "battle/rules/BattleSetup.h"

#include <algorithm>

#include "alliance/model/AllianceManager.h"
#include "base/Errors.h"
#include "base/Services.h"
#include "battle/rules/ExternalBuffMgr.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "player/model/Player.h"

namespace ruvo {

namespace {

template <class T>
DataKey<T> GetKey(const Field<BattleSceneData, T>& field) {
    return {field.name};
}

}  // namespace

Dictionary ToDictionary(const BattleSceneData& sceneData) {
    Dictionary data;
    ForEachField<BattleSceneData>(
        [&](const auto& field) { data.Set(GetKey(field), sceneData.*field.member); });
    return data;
}

std::optional<BattleSceneData> ParseBattleSceneData(const Dictionary& data) {
    constexpr DataKey<std::vector<NetBattleData>> enemyDataKey{"battleData"};
    if (!data.Contains(enemyDataKey)) return std::nullopt;
    BattleSceneData sceneData;
    ForEachField<BattleSceneData>([&](const auto& field) {
        if (auto value = data.Get(GetKey(field))) sceneData.*field.member = std::move(*value);
    });
    return sceneData;
}

StatMultipliers GetAllianceMultipliers(const StaticDataContainer& data,
                                       const std::vector<AllianceSkill>& skills) {
    StatMultipliers multipliers{1, 1, 1, 1, 1};
    constexpr auto firstId = static_cast<int32_t>(Def::AllianceSkillType::HP);
    for (const AllianceSkill& skill : skills) {
        if (skill.id < firstId || skill.id >= firstId + std::ssize(multipliers)) continue;
        const auto type = static_cast<Def::AllianceSkillType>(skill.id);
        multipliers[static_cast<std::size_t>(skill.id - firstId)] =
            1 + data.GetAllianceSkillMultiFromExp(skill.exp, type);
    }
    return multipliers;
}

namespace {

/// Returns the attribute bonuses that a challenge event grants to certain species. Empty if the
/// player hasn't unlocked the event group.
ExternalBuffMgr GetEventBonuses(const StaticDataContainer& data, int32_t dungeonId,
                                const std::vector<UnlockedEvent>& unlockedEvents) {
    ExternalBuffMgr bonuses;
    const DungeonLevelData* level = data.GetDungeonLevelDataByID(dungeonId);
    const DungeonEventData* event = level ? data.GetDungeonEventData(level->chapter) : nullptr;
    if (!event || event->type != Def::DungeonEventType::Challenge) return bonuses;
    const auto group =
        std::ranges::find(unlockedEvents, event->eventgroup, &UnlockedEvent::eventgroup);
    if (group == unlockedEvents.end()) return bonuses;
    for (const DungeonEventRewardData& reward : event->rewards) {
        for (const int32_t id : reward.rewardIds) {
            bonuses.Add(reward.dungeonId,
                        {static_cast<Def::SkillBuffAttribute>(id), group->droprate});
        }
    }
    return bonuses;
}

void ApplyBonuses(Character& creature, const ExternalBuffMgr& bonuses) {
    using enum Def::SkillBuffAttribute;
    bonuses.executeBuff(creature.hp, creature.id, HP);
    bonuses.executeBuff(creature.attack, creature.id, AD);
    bonuses.executeBuff(creature.defense, creature.id, AR);
    bonuses.executeBuff(creature.abilityAttack, creature.id, AP);
    bonuses.executeBuff(creature.abilityDefense, creature.id, MR);
}

/// Returns the player's team, without any bonuses applied.
std::vector<NetBattleData> GetTeamData(const Player& player, int32_t teamIndex) {
    const Team* const team = player.Teams().GetTeam(teamIndex);
    if (!team) throw MalformedDataError("the player has no team " + std::to_string(teamIndex));
    std::vector<NetBattleData> entries;
    for (int32_t slot = 0; slot < Def::MaxTeamMemberCount; ++slot) {
        const std::string& uid = team->GetMember(slot);
        if (uid.empty()) continue;
        const auto ruvo = player.Ruvos().getRuvo(uid);
        if (!ruvo)
            throw MalformedDataError("the team contains a creature that the player doesn't own");
        entries.push_back(
            {slot, Def::MainGameTeamLocator{slot}, 1, false, Def::RuvoToCharacter(*ruvo)});
    }
    return entries;
}

PlayerBonuses GetBonuses(Player& player) {
    PlayerBonuses bonuses;
    bonuses.allianceRole = player.Alliance().AllianceRole();
    if (const auto alliance = player.Alliance().GetFullInfo()) {
        for (const auto& [id, skill] : alliance->skills) bonuses.allianceSkills.push_back(skill);
    }
    for (const auto& event : Service<StaticDataContainer>().DungeonEventDataList()) {
        const auto* const group = player.CompleteDungeon().GetUnlockEventData(event.eventgroup);
        if (group) bonuses.unlockedEvents.push_back({group->eventId, group->droprate});
    }
    return bonuses;
}

}  // namespace

BattleSetup CreateBattleSetup(const StaticDataContainer& data, const BattleSceneData& sceneData,
                              std::vector<NetBattleData> playerData, const PlayerBonuses& bonuses) {
    BattleSetup setup;
    setup.gameMode = sceneData.gameMode;
    setup.dungeonId = sceneData.dungeonid;
    setup.backgroundId = sceneData.backgroundId;
    setup.seed = sceneData.seed;
    setup.playerData = std::move(playerData);
    setup.enemyData = sceneData.enemyData;
    setup.enemyAi = sceneData.aiSetting;
    setup.useItems = sceneData.usedItems;

    if (bonuses.allianceRole > AllianceRole::kAInReivew) {
        const auto multipliers = GetAllianceMultipliers(data, bonuses.allianceSkills);
        for (auto& entry : setup.playerData) MultiplyStats(entry.enermy, multipliers);
    }
    if (setup.gameMode == Def::GameBattleMode::PVE) {
        const auto eventBonuses = GetEventBonuses(data, setup.dungeonId, bonuses.unlockedEvents);
        for (auto& entry : setup.playerData) ApplyBonuses(entry.enermy, eventBonuses);
    }

    const auto multipliers = GetAllianceMultipliers(data, sceneData.enemyAllianceSkills);
    for (auto& entry : setup.enemyData) MultiplyStats(entry.enermy, multipliers);
    std::ranges::stable_sort(setup.enemyData, {}, &NetBattleData::order);
    return setup;
}

BattleSetup CreateBattleSetup(const BattleSceneData& sceneData, Player& player,
                              const std::string& opponentUuid) {
    BattleSetup setup =
        CreateBattleSetup(Service<StaticDataContainer>(), sceneData,
                          GetTeamData(player, sceneData.playerTeamIndex), GetBonuses(player));
    setup.playerUuid = player.UniqueIdentitifer();
    setup.opponentUuid = opponentUuid;
    return setup;
}

}  // namespace ruvo
