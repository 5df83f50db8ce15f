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
    const std::size_t known = table.size();
    while (table.size() <= count) {
        Json row = table[1 + (table.size() - 1) % (known - 1)];
        row["id"] = table.size();
        table.push_back(std::move(row));
    }
}

const std::string& EnlargedTables() {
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
    const std::string& text = EnlargedTables();
    for (auto _ : state) benchmark::DoNotOptimize(Json::parse(text));
}
BENCHMARK(ParseJsonOnly)->Unit(benchmark::kMillisecond);

void ParseAndIndex(benchmark::State& state) {
    for (auto _ : state) {
        StaticDataContainer data;
        data.Load(ParseJson(EnlargedTables(), "data"));
        benchmark::DoNotOptimize(data);
    }
}
BENCHMARK(ParseAndIndex)->Unit(benchmark::kMillisecond);

void LookUpAttribute(benchmark::State& state) {
    StaticDataContainer data;
    data.Load(ParseJson(EnlargedTables(), "data"));
    int32_t species = 0;
    const int64_t before = allocationCount;
    for (auto _ : state) {
        species = species % 2'000 + 1;
        const RuvoData& row = data.GetRuvoData()[species];
        benchmark::DoNotOptimize(row.GetAttr(Def::RuvoAttributeType::AD, species * 50, 12));
    }
    state.counters["allocations"] = static_cast<double>(allocationCount - before);
}
BENCHMARK(LookUpAttribute);

}  // namespace
}  // namespace ruvo
