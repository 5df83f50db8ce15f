#include "battle/rules/ExternalBuffMgr.h"

#include <algorithm>

#include "base/Numbers.h"

namespace ruvo {

void ExternalBuffMgr::Add(int32_t id, ExtBuffData buffdata) {
    auto& buffs = buffDataList[id];
    const auto same = std::ranges::find(buffs, buffdata.type, &ExtBuffData::type);
    if (same == buffs.end()) {
        buffs.push_back(buffdata);
    } else {
        *same = buffdata;
    }
}

float ExternalBuffMgr::GetRatio(int32_t ruvoID, Def::SkillBuffAttribute type) const {
    const auto found = buffDataList.find(ruvoID);
    if (found == buffDataList.end()) return 0;
    float sum = 0;
    for (const ExtBuffData& buff : found->second) sum += buff.type == type ? buff.ratio : 0;
    return sum;
}

void ExternalBuffMgr::executeBuff(int32_t& value, int32_t ruvoID,
                                  Def::SkillBuffAttribute type) const {
    value = Ceil((1 + GetRatio(ruvoID, type)) * static_cast<float>(value));
}

}  // namespace ruvo
