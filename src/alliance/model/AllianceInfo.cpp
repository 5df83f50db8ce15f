#include "alliance/model/AllianceInfo.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Social.h"

namespace ruvo {

int32_t SimpleAllianceInfo::Level() const {
    const auto& data = Service<StaticDataContainer>();
    const int32_t level = data.GetLevel(exp, Def::ExpType::Alliance);
    return std::clamp(level, 1, std::max(1, data.GetAllianceMaxLevel()));
}

const AllianceData& SimpleAllianceInfo::GetLevelData() const {
    return Service<StaticDataContainer>().GetAllianceData()[Level()];
}

int32_t SimpleAllianceInfo::GetExpToNextLevel() const {
    const auto& data = Service<StaticDataContainer>();
    if (Level() >= data.GetAllianceMaxLevel()) return 0;
    return std::max(
        0, SaturatingSubtract(data.GetRequiredExp(Level() + 1, Def::ExpType::Alliance), exp));
}

std::shared_ptr<Ruvo> AllianceInfo::GetEgg(std::string_view eggUid) const {
    const auto found =
        std::ranges::find_if(eggs, [&](const auto& egg) { return egg->UID() == eggUid; });
    return found == eggs.end() ? nullptr : *found;
}

}  // namespace ruvo
