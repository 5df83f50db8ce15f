#pragma once

#include <gmock/gmock.h>

#include <map>
#include <ranges>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "definitions/StaticTables.h"
#include "tests/StaticData.h"

/// Access to the game's tables, for tests that check whether they are consistent.
namespace ruvo {

/// A fixture that adds the name of the tables' file to each failure, so messages only need to name
/// the row.
class GameData : public testing::Test {
    const testing::ScopedTrace file{__FILE__, __LINE__, "assets/bundles/staticdata/data.json~"};
};

const StaticTables& Tables();

/// Returns the rows of a table, except the placeholders for unused IDs.
auto Rows(const auto& table) {
    return table | std::views::filter([](const auto& row) { return row.id > 0; });
}

/// Returns the dungeon levels of all chapters.
inline auto AllLevels() {
    return Tables().dungeonChapterData | std::views::transform(&DungeonChapterData::levels) |
           std::views::join;
}

std::vector<ItemData> GetRewardItems(const std::vector<int32_t>& rewardIds);

/// Returns the values of a member in all rows.
template <class Row, class Value>
std::set<Value> GetValues(auto&& rows, Value Row::* member) {
    std::set<Value> values;
    for (const Row& row : rows) values.insert(row.*member);
    return values;
}

struct TableValue {
    /// The row and the member, such as "ruvoDatas[1].skillList[0]".
    std::string place;
    Json value;
};

/// Returns the values at a path such as "ruvoDatas.skillList", which are in all rows and elements
/// of arrays. If only the path's last member is missing, its value is 0.
std::vector<TableValue> FindValues(std::string_view path);

/// Whether a row is the placeholder for an unused ID.
bool IsPlaceholder(const Json& row);

/// Returns the names of an enumeration's values, except `None` and `Total`. Reads them from
/// `src/definitions/def`, so that the tests include new values.
std::map<int32_t, std::string> GetEnumerators(const std::string& enumeration);

/// A key that the code or a template uses, and the file that contains it.
struct KeyReference {
    std::string key, file;
};

/// Returns the string literals that the code passes as the first argument to functions with the
/// given name, or with a longer name that ends with it. Throws if there are none.
std::vector<KeyReference> FindArguments(const std::string& function);

}  // namespace ruvo
