#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Parses ball definitions, one per line. Ignores all other lines.
namespace ruvo::DefinitionParser {

/// A definition such as "1 + 2 + 3 = 7".
struct PatternDefinition {
    /// The balls in reverse order.
    std::vector<int32_t> pattern;
    int32_t result = 0;
};

/// A definition such as "@5 = {1, 3, 2}".
struct CombatDefinition {
    int32_t ball = 0, type1 = 0, type2 = 0, type3 = 0;

    /// Returns the number (1 to 3) of the highest type, or 0 if several types share the highest
    /// value.
    int32_t Prop() const;
    int32_t SumValue() const { return type1 + type2 + type3; }
};

std::vector<PatternDefinition> ParsePatternDefinitions(const std::string& source);
std::vector<CombatDefinition> ParseCombatDefinitions(const std::string& source);

}  // namespace ruvo::DefinitionParser
