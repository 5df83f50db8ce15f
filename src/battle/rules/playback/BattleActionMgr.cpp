#include "battle/rules/playback/BattleActionMgr.h"

#include <algorithm>

#include "battle/rules/Battle.h"
#include "creatures/model/Team.h"

namespace ruvo {

int32_t BattleActionClipData::CountPlayableSkills() const {
    const auto isPlayed = [](auto* skill) {
        return GetDisplayType(skill->SkillType()).has_value();
    };
    return static_cast<int32_t>(std::ranges::count_if(skills, isPlayed));
}

std::optional<DisplayType> GetDisplayType(const SkillTypeData& skill) {
    switch (skill.triggerTime) {
        case Def::SkillAddTime::Input:
            return std::nullopt;
        case Def::SkillAddTime::Buff:
            return DisplayType::Buff;
        case Def::SkillAddTime::Debuff:
            return DisplayType::Debuff;
        case Def::SkillAddTime::Attack:
            break;
    }
    if (skill.triggerTime != Def::SkillAddTime::Attack) return std::nullopt;
    switch (skill.targetCount) {
        case Def::SkillTargetCount::Single:
            return DisplayType::SingleAttack;
        case Def::SkillTargetCount::AOE:
            return DisplayType::AOE;
    }
    return std::nullopt;
}

void BattleActionMgr::Clear() {
    attackQueue.clear();
    actionGroup.clear();
}

void BattleActionMgr::EnqueueActionQueue(Def::TeamSide side, BattleActivedSkillData batch) {
    attackQueue.push_back(
        {batch.time, side, batch.isFever, batch.feverValue, std::move(batch.activedSkills)});
}

void BattleActionMgr::GenerateAttackQueue(Battle& battle, Batches player, Batches enemy,
                                          const std::optional<BattleActivedSkillData>& playerFever,
                                          const std::optional<BattleActivedSkillData>& enemyFever) {
    Clear();
    attackQueue.reserve(player.size() + enemy.size() + 2);
    struct Source {
        Def::TeamSide side;
        Batches& batches;
        const std::optional<BattleActivedSkillData>& fever;
        std::size_t next = 0;

        bool IsExhausted() const { return next == batches.size(); }
        float Time() const { return batches[next].time; }
    };
    Source own{Def::TeamSide::Player, player, playerFever};
    Source rival{Def::TeamSide::Enemy, enemy, enemyFever};
    const bool isOwnFirst = battle.Teams().front()->Side() == own.side;
    Source& first = isOwnFirst ? own : rival;
    Source& second = isOwnFirst ? rival : own;
    const auto shouldTakeSecond = [&] {
        if (first.IsExhausted() || second.IsExhausted()) return first.IsExhausted();
        if (first.Time() != second.Time()) return first.Time() < second.Time();
        return battle.random.RandomRange(0, 2) == 1;
    };
    while (!first.IsExhausted() || !second.IsExhausted()) {
        Source& source = shouldTakeSecond() ? second : first;
        EnqueueActionQueue(source.side, std::move(source.batches[source.next++]));
    }
    for (const Source* source : {&first, &second}) {
        if (source->fever) EnqueueActionQueue(source->side, *source->fever);
    }
}

std::vector<std::vector<int32_t>> BattleActionMgr::GroupAction() {
    std::vector<std::vector<int32_t>> joinedIndices;
    for (std::size_t i = 0; i < attackQueue.size(); ++i) {
        const BattleActionClipData& entry = attackQueue[i];
        auto* group = actionGroup.empty() ? nullptr : &actionGroup.back().group;
        if (group && !entry.isFever && !group->back().isFever && group->back().side == entry.side) {
            const auto index = static_cast<int32_t>(i);
            if (joinedIndices.empty() || joinedIndices.back().back() != index - 1)
                joinedIndices.push_back({index - 1});
            joinedIndices.back().push_back(index);
            auto& skills = group->back().skills;
            skills.insert(skills.end(), entry.skills.begin(), entry.skills.end());
            continue;
        }
        const bool isResponse = group && group->size() == 1 && group->back().side != entry.side &&
                                group->back().isFever == entry.isFever;
        if (!isResponse) group = &actionGroup.emplace_back().group;
        group->push_back(entry);
    }
    return joinedIndices;
}

}  // namespace ruvo
