#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>
#include <new>
#include <vector>

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace {
std::atomic<int64_t> allocations = 0;
}

void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

namespace ruvo {
namespace {

/// Posts a text to as many listeners as the argument says. `allocations` must stay 0.
void Post(benchmark::State& state) {
    NotificationHelper bus;
    std::vector<Subscription> places(static_cast<std::size_t>(state.range(0)));
    std::size_t received = 0;
    for (Subscription& place : places) {
        bus.register_(NotificationDef::kEventSocketOnError, place,
                      [&](const AnyRef& data) { received += data.As<std::string>()->size(); });
    }
    const std::string text = "a text too long to be kept without memory of its own";
    const int64_t before = allocations;
    for (auto _ : state) bus.notice(NotificationDef::kEventSocketOnError, text);
    state.counters["allocations"] = static_cast<double>(allocations - before);
    benchmark::DoNotOptimize(received);
}
BENCHMARK(Post)->Arg(0)->Arg(1)->Arg(3)->Arg(100);

}  // namespace
}  // namespace ruvo
