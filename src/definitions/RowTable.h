#pragma once

#include <cstdint>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/JsonForm.h"
#include "base/Log.h"

namespace ruvo {

/// What stands for a row that does not exist.
template <class Row>
const Row& NeutralRow() {
    static const Row row{};
    return row;
}

/// A table whose rows stand at the index of their id. Id 0 stands for nothing; its row is neutral.
/// A row stored as {} only keeps the place of an id that is not in use.
///
/// Ids from outside are safe here: one without a row is logged once.
template <class Row>
class RowTable {
public:
    /// The row, or none.
    const Row* Find(int32_t id) const {
        const auto place = static_cast<std::size_t>(id);
        if (id > 0 && place < rows.size() && isInUse[place]) return &rows[place];
        if (id != 0 && reported.insert(id).second) {
            Log::Warning(name + " has no row " + std::to_string(id));
        }
        return nullptr;
    }

    /// The row, or the neutral one.
    const Row& operator[](int32_t id) const {
        if (const Row* found = Find(id)) return *found;
        return rows.empty() ? NeutralRow<Row>() : rows.front();
    }

    // These include the neutral row and those that are not in use.
    int32_t Count() const { return static_cast<int32_t>(rows.size()); }
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }
    auto begin() { return rows.begin(); }
    auto end() { return rows.end(); }

private:
    friend struct JsonForm<RowTable>;

    std::vector<Row> rows;
    std::vector<bool> isInUse;
    std::string name = "An empty table";
    mutable std::unordered_set<int32_t> reported;
};

namespace detail {
std::vector<bool> FindRowsInUse(const Json& rows);
}

template <class Row>
struct JsonForm<RowTable<Row>> {
    static void Read(const Json& json, RowTable<Row>& table, const JsonPlace& place) {
        table.name = place.Text();
        ReadJson(json, table.rows, place);
        table.isInUse = detail::FindRowsInUse(json);
        if constexpr (requires(Row row) { row.id = 0; }) CorrectIds(table);
    }
    static auto Write(const RowTable<Row>& table) { return WriteJson(table.rows); }

private:
    /// A row is found by its place, and others name it by its id: both must be the same.
    static void CorrectIds(RowTable<Row>& table) {
        for (std::size_t i = 0; i < table.rows.size(); ++i) {
            const auto id = static_cast<int32_t>(i);
            if (!table.isInUse[i] || table.rows[i].id == id) continue;
            Log::Error(table.name + "[" + std::to_string(id) + "].id is " +
                       std::to_string(table.rows[i].id) + ", which is not its place.");
            table.rows[i].id = id;
        }
    }
};

}  // namespace ruvo
