#pragma once

#include <cstdint>
#include <optional>

/// Functions that calculate breeding fees in coins and gems. Stones consumed by breeding aren't
/// included. Missing settings count as 0.
///
/// `trend` is 1 if the player has chosen which parent the egg takes after, otherwise 0.
/// `skillCount` and `attributeCount` are the numbers of locked skills and attributes.
namespace ruvo::CoupleCostCalculator {

int32_t GetCoupleCostCoin(int32_t trend, int32_t skillCount, int32_t attributeCount);
int32_t GetCoupleCostGem(int32_t trend, int32_t skillCount, int32_t attributeCount);
/// Returns the gem cost of rerolling an egg's attributes, or `std::nullopt` if the required setting
/// is missing or invalid.
std::optional<int32_t> GetRerollCostGem(int32_t trend, int32_t skillCount, int32_t attributeCount);

}  // namespace ruvo::CoupleCostCalculator
