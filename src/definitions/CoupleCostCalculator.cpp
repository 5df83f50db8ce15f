#include "definitions/CoupleCostCalculator.h"

#include <algorithm>
#include <string>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo::CoupleCostCalculator {

namespace {

std::optional<int32_t> Fee(const std::string& setting) {
    const auto value = Service<StaticDataContainer>().FindGMSetting(setting);
    if (!value) return std::nullopt;
    // However wrong a setting is, all fees together are still a number.
    constexpr int32_t most = 100'000'000;
    return std::clamp(Truncate(*value), -most, most);
}

/// The fee for locking so many, which has a setting for each count.
std::optional<int32_t> LockFee(const std::string& setting, int32_t count) {
    return count >= 1 ? Fee(setting + std::to_string(count)) : 0;
}

}  // namespace

std::optional<int32_t> GetCoupleCostCoin(int32_t trend, int32_t skillCount, int32_t attrCount) {
    const auto basic = Fee("CoupleCoinFee"), each = Fee("CoupleCoinFee_everykeep");
    if (!basic || !each) return std::nullopt;
    return *basic + *each * ((trend != 0 ? 1 : 0) + skillCount + attrCount);
}

std::optional<int32_t> GetCoupleCostGem(int32_t, int32_t skillCount, int32_t attrCount) {
    const auto skills = LockFee("CoupleGemFee_skillkeep_sum", skillCount);
    const auto attributes = LockFee("CoupleGemFee_statkeep", attrCount);
    if (!skills || !attributes) return std::nullopt;
    return *skills + *attributes;
}

std::optional<int32_t> GetRerollCostGem(int32_t trend, int32_t skillCount, int32_t attrCount) {
    const auto locks = GetCoupleCostGem(trend, skillCount, attrCount);
    const auto species = trend == 1 ? Fee("CoupleGemFee_ruvokeep") : 0;
    const auto eachSkill = Fee("CoupleGemFee_skillkeep_each");
    const auto eachAttribute = Fee("CoupleGemFee_statkeep_each");
    const auto least = Fee("RerollGemFee_min");
    const auto factor = Service<StaticDataContainer>().FindGMDivisor("RerollGemFee_factor");
    if (!locks || !species || !eachSkill || !eachAttribute || !least || !factor) {
        return std::nullopt;
    }
    const int32_t sum = *locks + *species + skillCount * *eachSkill + attrCount * *eachAttribute;
    return std::max(*least, Ceil(static_cast<float>(sum) / *factor));
}

}  // namespace ruvo::CoupleCostCalculator
