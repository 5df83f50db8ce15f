#pragma once

#include <cstdint>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/JsonSerializer.h"
#include "base/Log.h"

namespace ruvo {

/// Returns a shared default-constructed row, used in place of missing rows.
template <class Row>
const Row& DefaultRow() {
    static const Row defaultRow{};
    return defaultRow;
}

/// A table of rows indexed by ID. Row 0 is the default row, which `operator[]` returns for missing
/// IDs. In JSON, an empty object (`{}`) marks an unused ID.
///
/// Lookups accept any ID, so IDs from external data needn't be validated. The first lookup of each
/// missing row is logged.
template <class Row>
class RowTable {
public:
    /// Returns the row with this ID, or null if there is none.
    const Row* Find(int32_t id) const {
        const auto index = static_cast<std::size_t>(id);
        if (id > 0 && index < rows.size() && rowsInUse[index]) return &rows[index];
        if (id != 0 && reportedMissingIds.insert(id).second) {
            Log::Warning(name + " has no row " + std::to_string(id));
        }
        return nullptr;
    }

    /// Returns the row with this ID, or the default row if there is none.
    const Row& operator[](int32_t id) const {
        if (const Row* found = Find(id)) return *found;
        return rows.empty() ? DefaultRow<Row>() : rows.front();
    }

    // Unlike lookups, the following functions include the default row and the rows of unused IDs.
    int32_t Count() const { return static_cast<int32_t>(rows.size()); }
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }
    auto begin() { return rows.begin(); }
    auto end() { return rows.end(); }

private:
    friend struct JsonSerializer<RowTable>;

    std::vector<Row> rows;
    std::vector<bool> rowsInUse;
    std::string name = "An empty table";
    mutable std::unordered_set<int32_t> reportedMissingIds;
};

namespace detail {
std::vector<bool> FindRowsInUse(const Json& rows);
}

template <class Row>
struct JsonSerializer<RowTable<Row>> {
    static void Read(const Json& json, RowTable<Row>& table, const JsonPath& jsonPath) {
        table.name = jsonPath.Text();
        ReadJson(json, table.rows, jsonPath);
        table.rowsInUse = detail::FindRowsInUse(json);
        if constexpr (requires(Row row) { row.id = 0; }) CorrectIds(table);
    }
    static auto Write(const RowTable<Row>& table) { return WriteJson(table.rows); }

private:
    /// Corrects row IDs that differ from the row's index, and logs an error for each.
    static void CorrectIds(RowTable<Row>& table) {
        for (std::size_t i = 0; i < table.rows.size(); ++i) {
            const auto id = static_cast<int32_t>(i);
            if (!table.rowsInUse[i] || table.rows[i].id == id) continue;
            Log::Error(table.name + "[" + std::to_string(id) + "].id is " +
                       std::to_string(table.rows[i].id) + ", which differs from its index");
            table.rows[i].id = id;
        }
    }
};

}  // namespace ruvo
