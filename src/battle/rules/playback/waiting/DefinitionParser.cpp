#include "battle/rules/playback/waiting/DefinitionParser.h"

#include <algorithm>
#include <charconv>
#include <regex>

namespace ruvo::DefinitionParser {

namespace {

/// Returns all integers in a text. Out-of-range values become 0.
std::vector<int32_t> ParseIntegers(const std::string& text) {
    static const std::regex digits(R"(\d+)");
    std::vector<int32_t> numbers;
    for (std::sregex_iterator number(text.begin(), text.end(), digits), end; number != end;
         ++number) {
        const std::string found = number->str();
        std::from_chars(found.data(), found.data() + found.size(), numbers.emplace_back(0));
    }
    return numbers;
}

template <class Use>
void ForEachMatch(const std::string& source, const std::regex& pattern, Use use) {
    for (std::sregex_iterator match(source.begin(), source.end(), pattern), end; match != end;
         ++match) {
        use(ParseIntegers(match->str()));
    }
}

}  // namespace

int32_t CombatDefinition::Prop() const {
    if (type1 > std::max(type2, type3)) return 1;
    if (type2 > std::max(type1, type3)) return 2;
    return type3 > std::max(type1, type2) ? 3 : 0;
}

std::vector<PatternDefinition> ParsePatternDefinitions(const std::string& source) {
    static const std::regex patternMatch(R"(^\s*(\d+(?:\s*\+\s*\d+)*)\s*=\s*(\d+))",
                                         std::regex::ECMAScript | std::regex::multiline);
    std::vector<PatternDefinition> definitions;
    ForEachMatch(source, patternMatch, [&](std::vector<int32_t> numbers) {
        const int32_t result = numbers.back();
        numbers.pop_back();
        std::ranges::reverse(numbers);
        definitions.push_back({std::move(numbers), result});
    });
    return definitions;
}

std::vector<CombatDefinition> ParseCombatDefinitions(const std::string& source) {
    static const std::regex combatMatch(
        R"(^\s*@(\d+)\s*=\s*\{\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*\})",
        std::regex::ECMAScript | std::regex::multiline);
    std::vector<CombatDefinition> definitions;
    ForEachMatch(source, combatMatch, [&](const std::vector<int32_t>& numbers) {
        definitions.push_back({numbers[0], numbers[1], numbers[2], numbers[3]});
    });
    return definitions;
}

}  // namespace ruvo::DefinitionParser
