#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Reads definitions of balls from texts, one a line. Other lines are skipped.
namespace ruvo::DefinitionParser {

/// "1 + 2 + 3 = 7"
struct PatternDefinition {
    /// The last ball comes first.
    std::vector<int32_t> pattern;
    int32_t result = 0;
};

/// "@5 = {1, 3, 2}"
struct CombatDefinition {
    int32_t ball = 0, type1 = 0, type2 = 0, type3 = 0;

    /// Which type is greater than both others, from 1; 0 when there is none.
    int32_t Prop() const;
    int32_t SumValue() const { return type1 + type2 + type3; }
};

std::vector<PatternDefinition> ParsePatternDefinitions(const std::string& source);
std::vector<CombatDefinition> ParseCombatDefinitions(const std::string& source);

}  // namespace ruvo::DefinitionParser
