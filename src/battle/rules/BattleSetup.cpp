#include "battle/rules/BattleSetup.h"

#include <algorithm>

#include "battle/rules/ExternalBuffMgr.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/rows/Dungeons.h"

namespace ruvo {

std::optional<BattleSceneData> ReadBattleSceneData(const Dictionary& data) {
    if (!data.Contains("battleData")) return std::nullopt;
    BattleSceneData scene;
    ForEachField<BattleSceneData>([&](const auto& field) {
        auto& member = scene.*field.member;
        if (auto value = data.Get<std::decay_t<decltype(member)>>(field.name)) member = *value;
    });
    return scene;
}

StatMultipliers AllianceMultipliers(const StaticDataContainer& data,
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

/// A challenge strengthens some species for players who have unlocked its group.
ExternalBuffMgr EventBonuses(const StaticDataContainer& data, int32_t dungeonId,
                             const std::vector<UnlockedEvent>& unlocked) {
    ExternalBuffMgr bonuses;
    const DungeonLevelData* level = data.GetDungeonLevelDataByID(dungeonId);
    const DungeonEventData* event = level ? data.GetDungeonEventData(level->chapter) : nullptr;
    if (!event || event->type != Def::DungeonEventType::Challenge) return bonuses;
    const auto group = std::ranges::find(unlocked, event->eventgroup, &UnlockedEvent::eventgroup);
    if (group == unlocked.end()) return bonuses;
    for (const DungeonEventRewardData& reward : event->rewards) {
        for (const int32_t id : reward.rewardIds) {
            bonuses.add(reward.dungeonId,
                        {static_cast<Def::SkillBuffAttribute>(id), group->droprate});
        }
    }
    return bonuses;
}

void Strengthen(Character& creature, const ExternalBuffMgr& bonuses) {
    using enum Def::SkillBuffAttribute;
    bonuses.executeBuff(creature.hp, creature.id, HP);
    bonuses.executeBuff(creature.attack, creature.id, AD);
    bonuses.executeBuff(creature.defense, creature.id, AR);
    bonuses.executeBuff(creature.abilityAttack, creature.id, AP);
    bonuses.executeBuff(creature.abilityDefense, creature.id, MR);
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
        const auto multipliers = AllianceMultipliers(data, bonuses.allianceSkills);
        for (auto& entry : setup.playerData) MultiplyStats(entry.enermy, multipliers);
    }
    if (setup.gameMode == Def::GameBattleMode::PVE) {
        const auto events = EventBonuses(data, setup.dungeonId, bonuses.unlockedEvents);
        for (auto& entry : setup.playerData) Strengthen(entry.enermy, events);
    }

    const auto multipliers = AllianceMultipliers(data, scene.enemyAllianceSkill);
    for (auto& entry : setup.enemyData) MultiplyStats(entry.enermy, multipliers);
    std::ranges::stable_sort(setup.enemyData, {}, &NetBattleData::order);
    return setup;
}

}  // namespace ruvo
