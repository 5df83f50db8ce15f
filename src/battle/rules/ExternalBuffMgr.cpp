#include "battle/rules/ExternalBuffMgr.h"

#include <algorithm>

#include "base/Numbers.h"

namespace ruvo {

void ExternalBuffMgr::Add(int32_t id, ExtBuffData bonus) {
    auto& buffs = buffDataList[id];
    const auto existing = std::ranges::find(buffs, bonus.type, &ExtBuffData::type);
    if (existing == buffs.end()) {
        buffs.push_back(bonus);
    } else {
        *existing = bonus;
    }
}

float ExternalBuffMgr::GetBonusRatio(int32_t ruvoID, Def::SkillBuffAttribute type) const {
    const auto found = buffDataList.find(ruvoID);
    if (found == buffDataList.end()) return 0;
    float sum = 0;
    for (const ExtBuffData& buff : found->second) sum += buff.type == type ? buff.ratio : 0;
    return sum;
}

void ExternalBuffMgr::executeBuff(int32_t& value, int32_t ruvoID,
                                  Def::SkillBuffAttribute type) const {
    value = Ceil((1 + GetBonusRatio(ruvoID, type)) * static_cast<float>(value));
}

}  // namespace ruvo
