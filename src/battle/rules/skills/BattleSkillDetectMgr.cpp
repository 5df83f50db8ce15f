#include "battle/rules/skills/BattleSkillDetectMgr.h"

#include "definitions/rows/Skills.h"

namespace ruvo {

BattleSkillDetectMgr::BattleSkillDetectMgr(const StaticDataContainer& data,
                                           std::span<const NetBattleData> team)
    : data(data) {
    for (const NetBattleData& entry : team) {
        for (const int32_t id : entry.enermy.skillList) {
            if (const auto* skill = data.SkillData().Find(id)) {
                skillTree.addKey(skill->Command(), id);
            }
        }
    }
}

std::vector<const RuvoSkillData*> BattleSkillDetectMgr::DetectSkill(
    std::span<const int32_t> ballList) const {
    std::vector<const RuvoSkillData*> skills;
    for (const int32_t id : skillTree.search(ballList)) skills.push_back(data.SkillData().Find(id));
    return skills;
}

}  // namespace ruvo
