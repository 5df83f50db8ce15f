#include "battle/rules/skills/BattleSkillMgr.h"

#include "battle/rules/Battle.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

BattleSkillMgr::BattleSkillMgr(const StaticDataContainer& data,
                               std::span<const NetBattleData> opponentTeam)
    : data(data) {
    for (const NetBattleData& entry : opponentTeam) {
        opponentSkillIds.insert(entry.enermy.skillList.begin(), entry.enermy.skillList.end());
    }
}

void BattleSkillMgr::AddBatch(Def::TeamSide side, Skills list, float time) {
    if (list.empty()) return;
    Batches& batches = side == Def::TeamSide::Enemy ? activeSkill_Enemy : activeSkill;
    batches.push_back({time, list, false, 0});
    for (const RuvoSkillData* skill : list) OnActiveSkill(side, *skill);
}

void BattleSkillMgr::OnDetectSkill(Skills list, float time) {
    AddBatch(Def::TeamSide::Player, std::move(list), time);
}

void BattleSkillMgr::OnDetectSkill_Enemy(std::span<const int32_t> skillIds, float time) {
    Skills list;
    for (const int32_t id : skillIds) {
        const RuvoSkillData* const skill = data.SkillData().Find(id);
        if (skill && opponentSkillIds.contains(id)) list.push_back(skill);
    }
    AddBatch(Def::TeamSide::Enemy, std::move(list), time);
}

int32_t BattleSkillMgr::GetActiveSkillCount() const {
    std::size_t count = 0;
    for (const BattleActivedSkillData& batch : activeSkill) count += batch.activedSkills.size();
    return static_cast<int32_t>(count);
}

void BattleSkillMgr::Clear() {
    activeSkill.clear();
    activeSkill_Enemy.clear();
}

std::optional<QTESkillGroup> CreateQTESkillGroupData(Battle& battle, int32_t skillId,
                                                     Def::TeamSide winnerSide) {
    const RuvoSkillData* skill = battle.data.SkillData().Find(skillId);
    if (!skill) return std::nullopt;
    const bool isResurrection = skill->SkillType().group == Def::SkillTypeGroup::Resurrect;
    if (isResurrection && battle.GetTeam(winnerSide).GetAllDeadCharacters().empty()) {
        return std::nullopt;
    }
    const DisplayType type = GetDisplayType(skill->SkillType()).value_or(DisplayType::Buff);
    BattleActionClipData clip;
    clip.side = winnerSide;
    clip.skills.push_back(skill);
    QTESkillGroup skillGroup{{}, type};
    skillGroup.group.group.push_back(std::move(clip));
    return skillGroup;
}

}  // namespace ruvo
