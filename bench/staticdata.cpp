#include <benchmark/benchmark.h>

#include "base/Json.h"
#include "bench/Allocations.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "host/device/Files.h"

/// The game's tables, blown up to 2,000 species and 10,000 skills: reading them against the JSON
/// library's parsing alone, and what a lookup costs. Runs in the project's folder.

namespace ruvo {
namespace {

/// Repeats the rows of a table behind its placeholder, each with its own id.
void Fill(Json& table, std::size_t count) {
    const std::size_t known = table.size();
    while (table.size() <= count) {
        Json row = table[1 + (table.size() - 1) % (known - 1)];
        row["id"] = table.size();
        table.push_back(std::move(row));
    }
}

const std::string& BigTables() {
    static const std::string text = [] {
        const std::string path = "assets/bundles/staticdata/data.json~";
        Json data = ParseJson(host::ReadFile(path).value(), path);
        Fill(data["ruvoDatas"], 2'000);
        Fill(data["skillDatas"], 10'000);
        return data.dump(2);
    }();
    return text;
}

void ParseWithTheLibraryAlone(benchmark::State& state) {
    const std::string& text = BigTables();
    for (auto _ : state) benchmark::DoNotOptimize(Json::parse(text));
}
BENCHMARK(ParseWithTheLibraryAlone)->Unit(benchmark::kMillisecond);

void ReadWithIndexes(benchmark::State& state) {
    for (auto _ : state) {
        StaticDataContainer data;
        data.Load(ParseJson(BigTables(), "data"));
        benchmark::DoNotOptimize(data);
    }
}
BENCHMARK(ReadWithIndexes)->Unit(benchmark::kMillisecond);

void LookUpAnAttribute(benchmark::State& state) {
    StaticDataContainer data;
    data.Load(ParseJson(BigTables(), "data"));
    int32_t species = 0;
    const int64_t before = allocations;
    for (auto _ : state) {
        species = species % 2'000 + 1;
        const RuvoData& row = data.GetRuvoData()[species];
        benchmark::DoNotOptimize(row.GetAttr(Def::RuvoAttributeType::AD, species * 50, 12));
    }
    state.counters["allocations"] = static_cast<double>(allocations - before);
}
BENCHMARK(LookUpAnAttribute);

}  // namespace
}  // namespace ruvo
