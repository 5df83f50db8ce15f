#pragma once

#include <cstdint>
#include <optional>

/// Calculates the breeding fees in coins and gems. The required stones are a separate cost. Fees
/// are 0 if their setting is missing.
///
/// `trend` is 1 if the player has chosen which parent the egg takes after, otherwise 0.
/// `skillCount` and `attrCount` are the numbers of locked skills and attributes.
namespace ruvo::CoupleCostCalculator {

int32_t GetCoupleCostCoin(int32_t trend, int32_t skillCount, int32_t attrCount);
int32_t GetCoupleCostGem(int32_t trend, int32_t skillCount, int32_t attrCount);
/// Returns the price of rerolling an egg's attributes, or `std::nullopt` if the required setting is
/// missing or invalid.
std::optional<int32_t> GetRerollCostGem(int32_t trend, int32_t skillCount, int32_t attrCount);

}  // namespace ruvo::CoupleCostCalculator
