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

Dictionary WriteBattleSceneData(const BattleSceneData& scene) {
    Dictionary data;
    ForEachField<BattleSceneData>(
        [&](const auto& field) { data.Set(GetKey(field), scene.*field.member); });
    return data;
}

std::optional<BattleSceneData> ReadBattleSceneData(const Dictionary& data) {
    constexpr DataKey<std::vector<NetBattleData>> fighters{"battleData"};
    if (!data.Contains(fighters)) return std::nullopt;
    BattleSceneData scene;
    ForEachField<BattleSceneData>([&](const auto& field) {
        if (auto value = data.Get(GetKey(field))) scene.*field.member = std::move(*value);
    });
    return scene;
}

StatMultipliers GetAllianceMultipliers(const StaticDataContainer& data,
                                       const std::vector<AllianceSkill>& skills) {
    StatMultipliers multipliers{1, 1, 1, 1, 1};
    constexpr auto first = static_cast<int32_t>(Def::AllianceSkillType::HP);
    for (const AllianceSkill& skill : skills) {
        if (skill.id < first || skill.id >= first + std::ssize(multipliers)) continue;
        const auto type = static_cast<Def::AllianceSkillType>(skill.id);
        multipliers[static_cast<std::size_t>(skill.id - first)] =
            1 + data.GetAllianceSkillMultiFromExp(skill.exp, type);
    }
    return multipliers;
}

namespace {

/// Returns the attribute bonuses that a challenge event grants to certain species. Empty if the
/// player hasn't unlocked the event group.
ExternalBuffMgr GetEventBonuses(const StaticDataContainer& data, int32_t dungeonId,
                                const std::vector<UnlockedEvent>& unlocked) {
    ExternalBuffMgr bonuses;
    const DungeonLevelData* level = data.GetDungeonLevelDataByID(dungeonId);
    const DungeonEventData* event = level ? data.GetDungeonEventData(level->chapter) : nullptr;
    if (!event || event->type != Def::DungeonEventType::Challenge) return bonuses;
    const auto group = std::ranges::find(unlocked, event->eventgroup, &UnlockedEvent::eventgroup);
    if (group == unlocked.end()) return bonuses;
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
std::vector<NetBattleData> GetTeamData(const Player& me, int32_t teamIndex) {
    const Team* const team = me.Teams().GetTeam(teamIndex);
    if (!team) throw MalformedDataError("the player has no team " + std::to_string(teamIndex));
    std::vector<NetBattleData> entries;
    for (int32_t slot = 0; slot < Def::MaxTeamMemberCount; ++slot) {
        const std::string& uid = team->GetMember(slot);
        if (uid.empty()) continue;
        const auto ruvo = me.Ruvos().getRuvo(uid);
        if (!ruvo)
            throw MalformedDataError("the team contains a creature that the player doesn't own");
        entries.push_back(
            {slot, Def::MainGameTeamLocator{slot}, 1, false, Def::RuvoToCharacter(*ruvo)});
    }
    return entries;
}

PlayerBonuses GetBonuses(Player& me) {
    PlayerBonuses bonuses;
    bonuses.allianceRole = me.Alliance().AllianceRole();
    if (const auto alliance = me.Alliance().FullInfo()) {
        for (const auto& [id, skill] : alliance->skills) bonuses.allianceSkills.push_back(skill);
    }
    for (const auto& event : Service<StaticDataContainer>().DungeonEventDataList()) {
        const auto* const group = me.CompleteDungeon().GetUnlockEventData(event.eventgroup);
        if (group) bonuses.unlockedEvents.push_back({group->eventId, group->droprate});
    }
    return bonuses;
}

}  // namespace

BattleSetup PrepareBattle(const StaticDataContainer& data, const BattleSceneData& scene,
                          std::vector<NetBattleData> playerData, const PlayerBonuses& bonuses) {
    BattleSetup setup;
    setup.gameMode = scene.battleGameMode;
    setup.dungeonId = scene.dungeonid;
    setup.backgroundId = scene.battleBackgroundID;
    setup.seed = scene.battleDataSeed;
    setup.playerData = std::move(playerData);
    setup.enemyData = scene.battleData;
    setup.ai = scene.aiSetting;
    setup.useItems = scene.kUseItems;

    if (bonuses.allianceRole > AllianceRole::kAInReivew) {
        const auto multipliers = GetAllianceMultipliers(data, bonuses.allianceSkills);
        for (auto& entry : setup.playerData) MultiplyStats(entry.enermy, multipliers);
    }
    if (setup.gameMode == Def::GameBattleMode::PVE) {
        const auto events = GetEventBonuses(data, setup.dungeonId, bonuses.unlockedEvents);
        for (auto& entry : setup.playerData) ApplyBonuses(entry.enermy, events);
    }

    const auto multipliers = GetAllianceMultipliers(data, scene.enemyAllianceSkill);
    for (auto& entry : setup.enemyData) MultiplyStats(entry.enermy, multipliers);
    std::ranges::stable_sort(setup.enemyData, {}, &NetBattleData::order);
    return setup;
}

BattleSetup PrepareBattle(const BattleSceneData& scene, Player& me, const std::string& rivalUuid) {
    BattleSetup setup = PrepareBattle(Service<StaticDataContainer>(), scene,
                                      GetTeamData(me, scene.battleSelfTeamIdx), GetBonuses(me));
    setup.playerUuid = me.UniqueIdentitifer();
    setup.rivalUuid = rivalUuid;
    return setup;
}

}  // namespace ruvo
