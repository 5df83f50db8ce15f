#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Functions that parse ball definitions from text, one definition per line. Invalid lines are
/// ignored.
namespace ruvo::DefinitionParser {

/// A pattern definition, such as "1 + 2 + 3 = 7".
struct PatternDefinition {
    /// The balls to the left of the equals sign, in reverse order.
    std::vector<int32_t> pattern;
    int32_t result = 0;
};

/// A combat definition, such as "@5 = {1, 3, 2}".
struct CombatDefinition {
    int32_t ball = 0, type1 = 0, type2 = 0, type3 = 0;

    /// Returns the 1-based index of the type with the highest value, or 0 if there is a tie.
    int32_t Prop() const;
    int32_t SumValue() const { return type1 + type2 + type3; }
};

std::vector<PatternDefinition> ParsePatternDefinitions(const std::string& source);
std::vector<CombatDefinition> ParseCombatDefinitions(const std::string& source);

}  // namespace ruvo::DefinitionParser
