#include "definitions/CoupleCostCalculator.h"

#include <algorithm>
#include <string>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo::CoupleCostCalculator {

namespace {

int32_t GetFee(const std::string& setting) {
    // Prevents the sum of all fees from overflowing if a setting is invalid.
    constexpr int32_t maxFee = 100'000'000;
    return std::clamp(Truncate(Service<StaticDataContainer>().GetGMSetting(setting)), -maxFee,
                      maxFee);
}

/// Returns the fee for locking `count` skills or attributes. Each count has its own setting.
int32_t GetLockFee(const std::string& setting, int32_t count) {
    return count >= 1 ? GetFee(setting + std::to_string(count)) : 0;
}

}  // namespace

int32_t GetCoupleCostCoin(int32_t trend, int32_t skillCount, int32_t attributeCount) {
    return GetFee("CoupleCoinFee") +
           GetFee("CoupleCoinFee_everykeep") * ((trend != 0 ? 1 : 0) + skillCount + attributeCount);
}

int32_t GetCoupleCostGem(int32_t, int32_t skillCount, int32_t attributeCount) {
    return GetLockFee("CoupleGemFee_skillkeep_sum", skillCount) +
           GetLockFee("CoupleGemFee_statkeep", attributeCount);
}

std::optional<int32_t> GetRerollCostGem(int32_t trend, int32_t skillCount, int32_t attributeCount) {
    const auto factor = Service<StaticDataContainer>().FindPositiveGMSetting("RerollGemFee_factor");
    if (!factor) return std::nullopt;
    const int32_t sum = GetCoupleCostGem(trend, skillCount, attributeCount) +
                        (trend == 1 ? GetFee("CoupleGemFee_ruvokeep") : 0) +
                        skillCount * GetFee("CoupleGemFee_skillkeep_each") +
                        attributeCount * GetFee("CoupleGemFee_statkeep_each");
    return std::max(GetFee("RerollGemFee_min"), Ceil(static_cast<float>(sum) / *factor));
}

}  // namespace ruvo::CoupleCostCalculator
