#pragma once

#include <cstdint>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/JsonSerializer.h"
#include "base/Log.h"

namespace ruvo {

/// Returns the neutral row, a default value for missing rows.
template <class Row>
const Row& DefaultRow() {
    static const Row row{};
    return row;
}

/// A table whose rows are indexed by ID. ID 0 means "none" and has a neutral row. In JSON, unused
/// IDs have the empty row {}.
///
/// Lookups accept any ID, so IDs from external data don't have to be checked. The first lookup of a
/// missing row is logged.
template <class Row>
class RowTable {
public:
    /// Returns null if there is no row with this ID.
    const Row* Find(int32_t id) const {
        const auto index = static_cast<std::size_t>(id);
        if (id > 0 && index < rows.size() && isInUse[index]) return &rows[index];
        if (id != 0 && reportedIds.insert(id).second) {
            Log::Warning(name + " has no row " + std::to_string(id));
        }
        return nullptr;
    }

    /// Returns the neutral row if there is no row with this ID.
    const Row& operator[](int32_t id) const {
        if (const Row* found = Find(id)) return *found;
        return rows.empty() ? DefaultRow<Row>() : rows.front();
    }

    // These functions include the neutral row and the rows of unused IDs.
    int32_t Count() const { return static_cast<int32_t>(rows.size()); }
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }
    auto begin() { return rows.begin(); }
    auto end() { return rows.end(); }

private:
    friend struct JsonSerializer<RowTable>;

    std::vector<Row> rows;
    std::vector<bool> isInUse;
    std::string name = "An empty table";
    mutable std::unordered_set<int32_t> reportedIds;
};

namespace detail {
std::vector<bool> FindRowsInUse(const Json& rows);
}

template <class Row>
struct JsonSerializer<RowTable<Row>> {
    static void Read(const Json& json, RowTable<Row>& table, const JsonPath& jsonPath) {
        table.name = jsonPath.Text();
        ReadJson(json, table.rows, jsonPath);
        table.isInUse = detail::FindRowsInUse(json);
        if constexpr (requires(Row row) { row.id = 0; }) CorrectIds(table);
    }
    static auto Write(const RowTable<Row>& table) { return WriteJson(table.rows); }

private:
    /// Corrects IDs that differ from their row's index, because lookups use the index.
    static void CorrectIds(RowTable<Row>& table) {
        for (std::size_t i = 0; i < table.rows.size(); ++i) {
            const auto id = static_cast<int32_t>(i);
            if (!table.isInUse[i] || table.rows[i].id == id) continue;
            Log::Error(table.name + "[" + std::to_string(id) + "].id is " +
                       std::to_string(table.rows[i].id) + ", which differs from its index");
            table.rows[i].id = id;
        }
    }
};

}  // namespace ruvo
