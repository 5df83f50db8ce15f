#include <benchmark/benchmark.h>

#include <vector>

#include "bench/Allocations.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {
namespace {

/// Measures the time to notify all listeners. `allocationCount` must stay 0.
void Post(benchmark::State& state) {
    NotificationHelper bus;
    std::vector<Subscription> places(static_cast<std::size_t>(state.range(0)));
    std::size_t received = 0;
    for (Subscription& place : places) {
        bus.register_(NotificationDef::kEventSocketOnError, place,
                      [&](const AnyRef& data) { received += data.As<std::string>()->size(); });
    }
    const std::string text = "a text too long to be kept without memory of its own";
    const int64_t before = allocationCount;
    for (auto _ : state) bus.notice(NotificationDef::kEventSocketOnError, text);
    state.counters["allocations"] = static_cast<double>(allocationCount - before);
    benchmark::DoNotOptimize(received);
}
BENCHMARK(Post)->Arg(0)->Arg(1)->Arg(3)->Arg(100);

}  // namespace
}  // namespace ruvo
