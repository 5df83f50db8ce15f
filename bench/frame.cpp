#include <benchmark/benchmark.h>

#include <chrono>
#include <vector>

#include "host/Application.h"
#include "host/objects/Lifecycle.h"
#include "host/objects/Node.h"

namespace ruvo::host {
namespace {

struct Counter : Component {
    void OnFrame() override { ++frameCount; }
    int64_t frameCount = 0;
};

double MeasureSeconds(const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Measures the frame hooks of many components. `ratio` is relative to a plain loop of virtual
/// calls, and must not exceed 1.5.
void FrameHooks(benchmark::State& state) {
    Application app;
    std::vector<Component*> components;
    for (int64_t i = 0; i < state.range(0); ++i)
        components.push_back(&CreateNode("n").Add<Counter>());
    app.AdvanceFrame();
    auto& lifecycle = Service<Lifecycle>();
    double hookSeconds = 0;
    double loopSeconds = 0;
    for (auto _ : state) {
        loopSeconds += MeasureSeconds([&] {
            for (Component* component : components) component->OnFrame();
        });
        const double seconds = MeasureSeconds([&] { lifecycle.RunFrameHooks(); });
        hookSeconds += seconds;
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = hookSeconds / loopSeconds;
}
BENCHMARK(FrameHooks)->Arg(1000)->Arg(100'000)->UseManualTime();

/// Measures a frame while many coroutines are suspended. Their number must not affect the result.
void SuspendedRoutines(benchmark::State& state) {
    Application app;
    Counter& owner = CreateNode("n").Add<Counter>();
    const auto wait = []() -> Coroutine { co_await Seconds(1e9); };
    for (int64_t i = 0; i < state.range(0); ++i) owner.Start(wait());
    for (auto _ : state) app.AdvanceFrame();
}
BENCHMARK(SuspendedRoutines)->Arg(0)->Arg(100'000);

}  // namespace
}  // namespace ruvo::host
