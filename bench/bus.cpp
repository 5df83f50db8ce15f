#include <benchmark/benchmark.h>

#include <vector>

#include "bench/Allocations.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {
namespace {

/// Measures the time to notify all listeners. The `allocations` counter must be 0.
void Post(benchmark::State& state) {
    NotificationHelper bus;
    std::vector<Subscription> subscriptions(static_cast<std::size_t>(state.range(0)));
    std::size_t receivedBytes = 0;
    for (Subscription& subscription : subscriptions) {
        bus.register_(NotificationDef::kEventSocketOnError, subscription,
                      [&](const AnyRef& data) { receivedBytes += data.As<std::string>()->size(); });
    }
    const std::string text = "a text too long to be kept without memory of its own";
    const int64_t initialCount = allocationCount;
    for (auto _ : state) bus.notice(NotificationDef::kEventSocketOnError, text);
    state.counters["allocations"] = static_cast<double>(allocationCount - initialCount);
    benchmark::DoNotOptimize(receivedBytes);
}
BENCHMARK(Post)->Arg(0)->Arg(1)->Arg(3)->Arg(100);

}  // namespace
}  // namespace ruvo
