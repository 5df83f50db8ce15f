/*
 * Reads the game's tables, enumerations and source files from disk and turns them into values that
 * tests can loop over. Typed rows come from one parsed copy of the static data, while FindValues
 * walks the raw JSON by path. Enumerators and function arguments are found by searching the text
 * of the code. What is read here stays in static variables, so later calls share it. The folders
 * are relative, so the working directory must contain them.
 */
#include "tests/definitions/GameTables.h"

#include <filesystem>
#include <regex>
#include <stdexcept>

#include "host/device/Files.h"

namespace ruvo {

namespace {

// Each call on an object uses up one member of the path. Arrays use up none, so nested arrays are
// flattened, and an array at the end of the path yields its elements instead of itself.
void CollectValues(const Json& json, std::string_view path, const std::string& place,
                   std::vector<TableValue>& values) {
    if (json.is_array()) {
        for (std::size_t i = 0; i < json.size(); ++i) {
            // Without this, a placeholder would yield a 0 for its missing member. The index still
            // counts it, so places match the file.
            if (IsPlaceholder(json[i])) continue;
            CollectValues(json[i], path, place + "[" + std::to_string(i) + "]", values);
        }
        return;
    }
    if (path.empty()) {
        values.push_back({place, json});
        return;
    }
    const std::string member(path.substr(0, path.find('.')));
    // The last member has no dot after it: for "type", position 5 is past the end and substr would
    // throw, so min picks 4 and the rest is empty.
    const std::string_view rest = path.substr(std::min(member.size() + 1, path.size()));
    const std::string memberPlace = place.empty() ? member : place + "." + member;
    if (json.contains(member)) {
        CollectValues(json[member], rest, memberPlace, values);
    } else if (rest.empty()) {
        values.push_back({memberPlace, 0});
    }
}

/// Returns the contents of all source files, keyed by path.
const std::map<std::string, std::string>& SourceFiles() {
    static const auto files = [] {
        std::map<std::string, std::string> sources;
        for (const char* const folder : {"src", "practice-server"}) {
            for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
                const auto type = file.path().extension();
                if (type == ".h" || type == ".cpp")
                    sources[file.path()] = host::ReadFile(file.path()).value();
            }
        }
        return sources;
    }();
    return files;
}

std::string ReadEnumerations() {
    std::string headers;
    for (const auto& file : std::filesystem::directory_iterator("src/definitions/def")) {
        headers += host::ReadFile(file.path()).value();
    }
    return headers;
}

}  // namespace

const StaticTables& Tables() {
    static const auto tables = [] {
        StaticTables parsed;
        ReadJson(GetStaticData(), parsed, JsonPath("data.json~"));
        return parsed;
    }();
    return tables;
}

std::vector<ItemData> GetRewardItems(const std::vector<int32_t>& rewardIds) {
    std::vector<ItemData> items;
    for (const int32_t id : rewardIds) items.push_back(Tables().rewards[id].items);
    return items;
}

std::vector<TableValue> FindValues(std::string_view path) {
    std::vector<TableValue> values;
    CollectValues(GetStaticData(), path, "", values);
    return values;
}

bool IsPlaceholder(const Json& row) {
    return row.is_object() && row.empty();
}

std::map<int32_t, std::string> GetEnumerators(const std::string& enumeration) {
    static const std::string headers = ReadEnumerations();
    // The space after the name keeps "Item" from finding "enum class ItemCategory".
    const std::size_t start = headers.find("enum class " + enumeration + " ");
    if (start == headers.npos)
        throw std::runtime_error("Can't find the enumeration " + enumeration);
    const std::string definition = headers.substr(start, headers.find('}', start) - start);

    static const std::regex enumerator("(\\w+) = (-?\\d+)");
    std::map<int32_t, std::string> names;
    // Only enumerators with an explicit number match: "Red = 2" becomes the entry 2, "Red". If two
    // names share a number, the later one replaces the earlier.
    for (std::sregex_iterator i(definition.begin(), definition.end(), enumerator), end; i != end;
         ++i) {
        const std::string name = (*i)[1];
        if (name != "None" && name != "Total") names[std::stoi((*i)[2])] = name;
    }
    return names;
}

std::vector<KeyReference> FindArguments(const std::string& function) {
    const std::string call = function + "(";
    std::vector<KeyReference> arguments;
    for (const auto& [file, source] : SourceFiles()) {
        for (std::size_t i = source.find(call); i != source.npos; i = source.find(call, i + 1)) {
            const std::size_t quote = source.find_first_not_of(" \n", i + call.size());
            // Skips calls that start with a variable or another expression, and declarations.
            if (quote == source.npos || source[quote] != '"') continue;
            const std::size_t start = quote + 1;
            arguments.push_back({source.substr(start, source.find('"', start) - start), file});
        }
    }
    // An empty result would let a test that loops over it pass without checking anything.
    if (arguments.empty()) throw std::runtime_error("No file passes a string to " + function);
    return arguments;
}

}  // namespace ruvo
