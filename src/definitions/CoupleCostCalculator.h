#pragma once

#include <cstdint>
#include <optional>

/// What breeding costs besides its stones. A fee without a setting is 0.
///
/// `trend` is 1 when one parent decides about the species, else 0; the counts are those of locked
/// skills and attributes.
namespace ruvo::CoupleCostCalculator {

int32_t GetCoupleCostCoin(int32_t trend, int32_t skillCount, int32_t attrCount);
int32_t GetCoupleCostGem(int32_t trend, int32_t skillCount, int32_t attrCount);
/// For other attributes of the same egg; none without the setting that it is divided by.
std::optional<int32_t> GetRerollCostGem(int32_t trend, int32_t skillCount, int32_t attrCount);

}  // namespace ruvo::CoupleCostCalculator
