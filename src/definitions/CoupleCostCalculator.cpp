#include "definitions/CoupleCostCalculator.h"

#include <algorithm>
#include <string>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo::CoupleCostCalculator {

namespace {

int32_t Fee(const std::string& setting) {
    // However wrong a setting is, all fees together are still a number.
    constexpr int32_t most = 100'000'000;
    return std::clamp(Truncate(Service<StaticDataContainer>().GetGMSetting(setting)), -most, most);
}

/// The fee for locking so many, which has a setting for each count.
int32_t LockFee(const std::string& setting, int32_t count) {
    return count >= 1 ? Fee(setting + std::to_string(count)) : 0;
}

}  // namespace

int32_t GetCoupleCostCoin(int32_t trend, int32_t skillCount, int32_t attrCount) {
    return Fee("CoupleCoinFee") +
           Fee("CoupleCoinFee_everykeep") * ((trend != 0 ? 1 : 0) + skillCount + attrCount);
}

int32_t GetCoupleCostGem(int32_t, int32_t skillCount, int32_t attrCount) {
    return LockFee("CoupleGemFee_skillkeep_sum", skillCount) +
           LockFee("CoupleGemFee_statkeep", attrCount);
}

std::optional<int32_t> GetRerollCostGem(int32_t trend, int32_t skillCount, int32_t attrCount) {
    const auto factor = Service<StaticDataContainer>().FindGMDivisor("RerollGemFee_factor");
    if (!factor) return std::nullopt;
    const int32_t sum = GetCoupleCostGem(trend, skillCount, attrCount) +
                        (trend == 1 ? Fee("CoupleGemFee_ruvokeep") : 0) +
                        skillCount * Fee("CoupleGemFee_skillkeep_each") +
                        attrCount * Fee("CoupleGemFee_statkeep_each");
    return std::max(Fee("RerollGemFee_min"), Ceil(static_cast<float>(sum) / *factor));
}

}  // namespace ruvo::CoupleCostCalculator
