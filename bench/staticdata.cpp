#include <benchmark/benchmark.h>

#include "base/Json.h"
#include "bench/Allocations.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "host/device/Files.h"

/// Measures loading the game's data tables, parsing only their JSON, and looking up a row. The
/// tables are enlarged to 2,000 species and 10,000 skills. Run this in the project's root
/// directory.

namespace ruvo {
namespace {

/// Enlarges a table to `count` rows by copying its rows with new IDs. The first row is a
/// placeholder, which is neither copied nor counted.
void EnlargeTable(Json& table, std::size_t count) {
    const std::size_t originalCount = table.size();
    while (table.size() <= count) {
        Json row = table[1 + (table.size() - 1) % (originalCount - 1)];
        row["id"] = table.size();
        table.push_back(std::move(row));
    }
}

const std::string& GetEnlargedTables() {
    static const std::string text = [] {
        const std::string path = "assets/bundles/staticdata/data.json~";
        Json data = ParseJson(host::ReadFile(path).value(), path);
        EnlargeTable(data["ruvoDatas"], 2'000);
        EnlargeTable(data["skillDatas"], 10'000);
        return data.dump(2);
    }();
    return text;
}

void ParseJsonOnly(benchmark::State& state) {
    const std::string& text = GetEnlargedTables();
    for (auto _ : state) benchmark::DoNotOptimize(Json::parse(text));
}
BENCHMARK(ParseJsonOnly)->Unit(benchmark::kMillisecond);

void ParseAndIndex(benchmark::State& state) {
    for (auto _ : state) {
        StaticDataContainer data;
        data.Load(ParseJson(GetEnlargedTables(), "data"));
        benchmark::DoNotOptimize(data);
    }
}
BENCHMARK(ParseAndIndex)->Unit(benchmark::kMillisecond);

void LookUpAttribute(benchmark::State& state) {
    StaticDataContainer data;
    data.Load(ParseJson(GetEnlargedTables(), "data"));
    int32_t speciesId = 0;
    const int64_t initialCount = allocationCount;
    for (auto _ : state) {
        speciesId = speciesId % 2'000 + 1;
        const RuvoData& row = data.GetRuvoData()[speciesId];
        benchmark::DoNotOptimize(row.GetAttr(Def::RuvoAttributeType::AD, speciesId * 50, 12));
    }
    state.counters["allocations"] = static_cast<double>(allocationCount - initialCount);
}
BENCHMARK(LookUpAttribute);

}  // namespace
}  // namespace ruvo
